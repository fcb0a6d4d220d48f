#include "ui/items/UIRepairItem.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemRefine.h"
#include "net/messages/InventoryMessages.h"

namespace Kalvora {

static const engine::Register<UIRepairItem> registered;

void UIRepairItem::Describe(ClassBuilder<UIRepairItem>& dialog) {
  using Self = UIRepairItem;
  DescribeRequiredGold(dialog);
  dialog.Fields<&Self::formatKeyDurability, &Self::uiTextDurability, &Self::buttonRepair>()
      .Methods<&Self::OnClickRepair>();
}

void UIRepairItem::OnUpdateCharacterItems() {
  const IPlayerCharacterData* player = PlayingCharacter();
  const CharacterItemPtr item = CharacterItem();
  const BaseItem* data = item ? item->GetItem() : nullptr;
  const float durability = item ? item->durability : 0;
  float maxDurability = 0;
  ItemRepairPrice price;
  UITextKeys refusal = UITextKeys::NONE;
  canRepair_ = player && data && data->CanRepair(*player, durability, maxDurability, price, refusal);
  isDamaged_ = durability < maxDurability;
  if (canRepair_ && !isDamaged_) Refuse(OneRequest::ResultText(true, UITextKeys::NONE, "UI_LABEL_AS_GOOD_AS_NEW"));
  else Refuse(canRepair_ ? UITextKeys::NONE : refusal);

  const bool wears = maxDurability > 0;
  ShowRequiredGold(wears ? std::optional<int64_t>(price.requireGold) : std::nullopt);
  WriteText(uiTextDurability, formatKeyDurability, FormatNumber(wears ? durability : 0, "N0"),
            FormatNumber(maxDurability, "N0"));
}

void UIRepairItem::ShowButtons() {
  if (buttonRepair) buttonRepair->SetInteractable(canRepair_ && isDamaged_ && EquipmentItem() && !IsBusy());
}

void UIRepairItem::OnClickRepair() {
  if (Amount() > 0)
    Ask(GameInstance::ClientInventoryHandlers()->RequestRepairItem,
        RequestRepairItemMessage{InventoryType(), static_cast<int16_t>(IndexOfData())});
}

}  // namespace Kalvora
