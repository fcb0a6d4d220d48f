#include "ui/hud/UIQuestRewardItemSelection.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIQuestRewardItemSelection> registered;

void UIQuestRewardItemSelection::Describe(ClassBuilder<UIQuestRewardItemSelection>& list) {
  list.Methods<&UIQuestRewardItemSelection::OnClickSelectRewardItem>();
}

void UIQuestRewardItemSelection::OnEnable() {
  UICharacterItems::OnEnable();
  CacheSelectionManager().selectionMode = UISelectionMode::Toggle;
}
// It may have been filled before it was shown.
void UIQuestRewardItemSelection::OnShow() {
  if (!CacheSelectionManager().SelectedUI()) CacheSelectionManager().Select(0);
}

void UIQuestRewardItemSelection::UpdateData(int32_t questDataId) {
  UpdateData(GameInstance::Quests().Get(questDataId));
}
void UIQuestRewardItemSelection::UpdateData(const Quest* quest) {
  if (!quest) return;
  inventoryType = InventoryType::Unknow;
  doNotShowEmptySlots = true;
  std::vector<CharacterItemPtr> items;  // each in its place: that is what the server is told
  for (const ItemAmount& each : quest->selectableRewardItems)
    items.push_back(each.item ? CharacterItem::Create(*each.item, 1, each.amount) : CharacterItem::CreateEmptySlot());
  UpdateData(PlayingCharacter(), items);
}

void UIQuestRewardItemSelection::OnClickSelectRewardItem() {
  const UICharacterItem* selected = CacheSelectionManager().SelectedUI();
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!selected || !player) return;
  player->NpcAction().CallServerSelectQuestRewardItem(static_cast<uint8_t>(selected->IndexOfData()));
  Hide();
}

}  // namespace Kalvora
