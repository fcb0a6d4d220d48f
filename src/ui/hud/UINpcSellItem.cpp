#include "ui/hud/UINpcSellItem.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterItem.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "ui/character/UIAmountLists.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/UICharacterItem.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UINpcSellItem, UINpcSellItemSelectionManager> registered;

void UINpcSellItem::Describe(ClassBuilder<UINpcSellItem>& entry) {
  entry
      .Fields<&UINpcSellItem::formatKeySellPrice, &UINpcSellItem::uiCharacterItem, &UINpcSellItem::uiTextSellPrice,
              &UINpcSellItem::uiSellPrices, &UINpcSellItem::inactiveSellPriceIfZero, &UINpcSellItem::notEnoughObjects,
              &UINpcSellItem::buttonBuy, &UINpcSellItem::cantWearObjects, &UINpcSellItem::uiTextCantWear>()
      .Methods<&UINpcSellItem::OnClickBuy>();
}

void UINpcSellItem::Setup(const NpcSellItem& data, int32_t indexOfData) {
  indexOfData_ = indexOfData;
  SetData(data);
}
void UINpcSellItem::ShowSameAs(const UISelectionEntry& other) {
  Setup(other.Data(), static_cast<const UINpcSellItem&>(other).indexOfData_);
}

void UINpcSellItem::UpdateData() {
  if (uiCharacterItem) {
    if (Data().item)
      uiCharacterItem->Setup({SampleOf(*Data().item), InventoryType::NonEquipItems}, PlayingCharacter(), -1);
    uiCharacterItem->SetVisible(Data().item != nullptr);
  }
  WriteText(uiTextSellPrice, formatKeySellPrice, FormatNumber(Data().sellPrice, "N0"));
  ShowWhen(!inactiveSellPriceIfZero || Data().sellPrice != 0, uiTextSellPrice);
  if (uiSellPrices) {
    uiSellPrices->displayType = UICurrencyAmounts::DisplayType::Simple;
    uiSellPrices->isBonus = false;
    CurrencyMap prices;
    uiSellPrices->SetData(GameDataHelpers::CombineCurrencies(prices, Data().sellPrices));
  }
}

void UINpcSellItem::UpdateUI() {
  const IPlayerCharacterData* player = PlayingCharacter();
  const bool isEnough =
      player && GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToBuyItem(*player, Data(), 1);
  ShowWhen(!isEnough, notEnoughObjects);
  if (buttonBuy) buttonBuy->SetInteractable(isEnough);
  ShowWhetherWearable();
}

void UINpcSellItem::ShowWhetherWearable() {
  const IPlayerCharacterData* player = PlayingCharacter();
  const IEquipmentItem* gear = uiCharacterItem ? uiCharacterItem->EquipmentItem() : nullptr;
  UITextKeys refusal = UITextKeys::NONE;
  const bool canWear = !player || !gear || ItemExtension::CanEquip(gear, *player, refusal);
  ShowWhen(!canWear, cantWearObjects);
  WriteTextOrHide(uiTextCantWear, canWear ? "" : LanguageManager::GetText(refusal));
}

void UINpcSellItem::OnClickBuy() {
  if (!Data().item) return engine::LogWarning("UINpcSellItem", "Cannot buy item, the item data is empty");
  if (Data().item->maxStack == 1) return OnBuyAmountConfirmed(1);
  UISceneGlobal::ShowInputDialog(LanguageManager::GetText(UITextKeys::UI_BUY_ITEM),
                                 LanguageManager::GetText(UITextKeys::UI_BUY_ITEM_DESCRIPTION),
                                 {.onConfirmInteger = {this,
                                                       [this, item = Data().item](int32_t amount) {
                                                         // The player may be in another shop by now.
                                                         if (Data().item == item && gameObject->IsActiveInHierarchy())
                                                           OnBuyAmountConfirmed(amount);
                                                       }},
                                  .minAmount = 1,
                                  .maxAmount = Data().item->maxStack,
                                  .defaultAmount = 1});
}
void UINpcSellItem::OnBuyAmountConfirmed(int32_t amount) {
  if (const BasePlayerCharacterEntity* player = PlayingCharacterEntity())
    player->NpcAction().CallServerBuyNpcItem(static_cast<int16_t>(indexOfData_), static_cast<int16_t>(amount));
}

}  // namespace Kalvora
