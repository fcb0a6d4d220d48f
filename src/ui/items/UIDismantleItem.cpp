#include "ui/items/UIDismantleItem.h"

#include "character/CharacterItem.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/messages/InventoryMessages.h"
#include "ui/character/UIAmountLists.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<UIDismantleItem> registered;

void UIDismantleItem::Describe(ClassBuilder<UIDismantleItem>& dialog) {
  using Self = UIDismantleItem;
  dialog
      .Fields<&Self::formatKeyReturnGold, &Self::formatKeyDismantleAmount, &Self::uiReturnItems,
              &Self::uiTextReturnGold, &Self::uiTextDismantleAmount, &Self::buttonDismantle, &Self::buttonSetAmount>()
      .Methods<&Self::OnClickDismantle, &Self::OnClickSetDismantleAmount>();
}

void UIDismantleItem::OnUpdateCharacterItems() {
  const CharacterItemPtr item = CharacterItem();
  const BaseItem* data = item ? item->GetItem() : nullptr;
  dismantleAmount_ = std::min(dismantleAmount_, Amount());  // some of it may have gone
  WriteText(uiTextDismantleAmount, formatKeyDismantleAmount, FormatNumber(dismantleAmount_, "N0"));

  ItemMap returned;
  GameDataHelpers::CombineItems(returned, BaseItem::GetDismantleReturnItems(item, dismantleAmount_));
  if (uiReturnItems) {
    uiReturnItems->displayType = UIItemAmounts::DisplayType::Simple;
    uiReturnItems->SetData(returned);
    uiReturnItems->SetVisible(!returned.Empty());
  }
  const int64_t gold = data ? int64_t{data->dismantleReturnGold} * dismantleAmount_ : 0;
  WriteText(uiTextReturnGold, formatKeyReturnGold, FormatNumber(gold, "N0"));

  if (!data || CanDismantle()) Refuse(UITextKeys::NONE);
  else if (InventoryType() != InventoryType::NonEquipItems)
    Refuse(LanguageManager::GetText("UI_LABEL_TAKE_IT_OFF_FIRST"));
  else Refuse(LanguageManager::GetText("UI_LABEL_CANT_BE_TAKEN_APART"));
}

bool UIDismantleItem::CanDismantle() const {
  return InventoryType() == InventoryType::NonEquipItems &&
         GameInstance::Singleton()->dismantleFilter.Filter(CharacterItem());
}

void UIDismantleItem::ShowButtons() {
  if (buttonDismantle) buttonDismantle->SetInteractable(CanDismantle() && !IsBusy());
  ShowWhen(Amount() > 1, buttonSetAmount);
}

// ---------------------------------------------------------------- how many

void UIDismantleItem::OnClickSetDismantleAmount() {
  const int16_t amount = Amount();
  if (amount < 2) return OnDismantleItemAmountConfirmed(amount);
  const auto confirm = [this, id = CharacterItem()->id](int32_t wanted) {
    const CharacterItemPtr item = CharacterItem();
    if (item && item->id == id) OnDismantleItemAmountConfirmed(wanted);  // the question was about this one
  };
  UISceneGlobal::ShowInputDialog(
      LanguageManager::GetText(UITextKeys::UI_DISMANTLE_ITEM),
      LanguageManager::GetText(UITextKeys::UI_DISMANTLE_ITEM_DESCRIPTION),
      IntegerRequest{
          .onConfirmInteger = {this, confirm}, .minAmount = 1, .maxAmount = amount, .defaultAmount = amount});
}
void UIDismantleItem::OnDismantleItemAmountConfirmed(int32_t amount) {
  dismantleAmount_ = static_cast<int16_t>(std::clamp<int32_t>(amount, 0, Amount()));
  OnUpdateCharacterItems();
}

void UIDismantleItem::OnClickDismantle() {
  if (InventoryType() == InventoryType::NonEquipItems && dismantleAmount_ > 0)
    Ask(GameInstance::ClientInventoryHandlers()->RequestDismantleItem,
        RequestDismantleItemMessage{{static_cast<int16_t>(IndexOfData()), dismantleAmount_}}, "UI_LABEL_TAKEN_APART");
}

}  // namespace Kalvora
