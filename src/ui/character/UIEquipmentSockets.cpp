/*
 * Writes a line for each socket up to maxSocket, numbered from 1, into one text that is hidden
 * when there are no sockets.
 */
#include "ui/character/UIEquipmentSockets.h"

#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"

namespace Kalvora {

static const engine::Register<UIEquipmentSockets> registered;

void UIEquipmentSockets::Describe(ClassBuilder<UIEquipmentSockets>& view) {
  view.Fields<&UIEquipmentSockets::formatKeySocketFilled, &UIEquipmentSockets::formatKeySocketEmpty>();
}

void UIEquipmentSockets::UpdateData() {
  std::string lines;
  for (int32_t i = 0; i < Data().maxSocket; ++i) {
    const auto at = static_cast<size_t>(i);
    // The list may be shorter than maxSocket: with one id and 3 sockets, the last two find no item
    // and are written as empty. So is an item that isn't a socket enhancer.
    const BaseItem* item = at < Data().sockets.size() ? GameInstance::Items().Get(Data().sockets[at]) : nullptr;
    const auto* enhancer = engine::Cast<ISocketEnhancerItem>(item);
    AddLine(lines, enhancer && item->ItemType() == ItemType::SocketEnhancer
                       ? FormatText(formatKeySocketFilled, i + 1, TitleOf(item),
                                    Marked{GetEquipmentBonusText(enhancer->SocketEnhanceEffect())})
                       : FormatText(formatKeySocketEmpty, i + 1));
  }
  WriteTextOrHide(uiTextAllBonus, lines);
}

}  // namespace Kalvora
