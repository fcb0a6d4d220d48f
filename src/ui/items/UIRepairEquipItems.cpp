#include "ui/items/UIRepairEquipItems.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemRefine.h"
#include "net/messages/InventoryMessages.h"
#include "world/player/AskWhenFree.h"

namespace Kalvora {

static const engine::Register<UIRepairEquipItems> registered;

void UIRepairEquipItems::Describe(ClassBuilder<UIRepairEquipItems>& panel) {
  using Self = UIRepairEquipItems;
  DescribeRequiredGold(panel);
  panel.Fields<&Self::uiTextRefusal, &Self::uiTextResult, &Self::buttonRepair>()
      .Methods<&Self::OnClickRepairEquipItems>();
}

void UIRepairEquipItems::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation, entity.onEquipItemsOperation,
         entity.onGoldChange);
}

// Adds up what is worn and in the hands: the weapons on the player's back are not repaired.
void UIRepairEquipItems::ShowPlayingCharacter(IPlayerCharacterData& character) {
  request_.ListsChanged();
  int64_t gold = 0;
  isAnyDamaged_ = false;
  const auto add = [&](const CharacterItemPtr& worn) {
    if (IsEmptySlot(worn)) return;
    float maxDurability = 0;
    gold += worn->GetItem()->GetRepairPrice(worn->durability, maxDurability).requireGold;
    isAnyDamaged_ |= worn->durability < maxDurability;
  };
  if (const EquipWeaponsPtr hands = character.EquipWeapons()) add(hands->rightHand), add(hands->leftHand);
  for (const CharacterItemPtr& worn : character.EquipItems()) add(worn);
  ShowRequiredGold(gold);
  WriteTextOrHide(uiTextRefusal, isAnyDamaged_ ? "" : LanguageManager::GetText("UI_LABEL_AS_GOOD_AS_NEW"));
}

void UIRepairEquipItems::Update() {
  if (language_.HasChanged()) UpdateOwningCharacterData();
  if (buttonRepair) buttonRepair->SetInteractable(isAnyDamaged_ && !request_.IsOut());
}

void UIRepairEquipItems::OnHide() { WriteTextOrHide(uiTextResult, {}); }

void UIRepairEquipItems::OnClickRepairEquipItems() {
  if (request_.IsOut()) return;
  const auto send = [](const engine::EmptyMessage& asked, auto answered) {
    AskWhenFree(GameInstance::ClientInventoryHandlers()->RequestRepairEquipItems, asked, answered);
  };
  request_.Send(*this, send, engine::EmptyMessage(), [this](bool isDone, UITextKeys message) {
    WriteTextOrHide(uiTextResult, OneRequest::ResultText(isDone, message, {}));
  });
}

}  // namespace Kalvora
