#include "ui/items/UIWeaponSets.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/ui/Toggle.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "ui/framework/FillWidgets.h"
#include "ui/hud/UIGameMessageHandler.h"
#include "ui/items/UICharacterItem.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIWeaponSet, UIWeaponSets, UIEquipWeaponsManager> registered;

// ---------------------------------------------------------------- the switcher

void UIWeaponSet::Describe(ClassBuilder<UIWeaponSet>& entry) {
  entry.Fields<&UIWeaponSet::uiRightHandItem, &UIWeaponSet::uiLeftHandItem>()
      .Methods<&UIWeaponSet::OnClickChangeWeaponSet>();
}

void UIWeaponSet::SetData(class UIWeaponSets& uiWeaponSets, uint8_t set, const EquipWeaponsPtr& equipWeapons) {
  uiWeaponSets_ = &uiWeaponSets;
  set_ = set;
  equipWeapons_ = equipWeapons;
  if (uiRightHandItem)
    uiRightHandItem->SetData(UICharacterItemData(equipWeapons->rightHand, InventoryType::EquipWeaponRight));
  if (uiLeftHandItem)
    uiLeftHandItem->SetData(UICharacterItemData(equipWeapons->leftHand, InventoryType::EquipWeaponLeft));
}
void UIWeaponSet::OnClickChangeWeaponSet() {
  if (uiWeaponSets_) uiWeaponSets_->ChangeWeaponSet(set_);
}

void UIWeaponSets::Describe(ClassBuilder<UIWeaponSets>& switcher) {
  switcher
      .Fields<&UIWeaponSets::currentWeaponSet, &UIWeaponSets::otherWeaponSets, &UIWeaponSets::messageHandler,
              &UIWeaponSets::wearMessagePrefab>()
      .Methods<&UIWeaponSets::ChangeWeaponSet>();
}

void UIWeaponSets::UpdateData(const IPlayerCharacterData& playerCharacter) {
  const uint8_t current = playerCharacter.EquipWeaponSet();
  const auto show = [&](const Ref<UIWeaponSet>& entry, uint8_t set) {
    if (!entry) return;
    const auto& sets = playerCharacter.SelectableWeaponSets();
    const EquipWeaponsPtr hands = sets.HasIndex(set) ? sets[set] : nullptr;
    entry->SetData(*this, set, hands ? hands : std::make_shared<EquipWeapons>());
    // an empty one isn't shown: a misplaced click would disarm the player in the middle of a fight
    ShowWhen(set == current || NotEmptyRightHandSlot(hands) || NotEmptyLeftHandSlot(hands), entry);
  };
  show(currentWeaponSet, current);
  auto other = otherWeaponSets.begin();
  for (uint8_t set = 0; set < GameInstance::Singleton()->maxEquipWeaponSet && other != otherWeaponSets.end(); ++set)
    if (set != current) show(*other++, set);
  if (currentWeaponSet && currentWeaponSet->EquipWeapons()) TellWhatWearsOut(*currentWeaponSet->EquipWeapons());
}

// Tells the player once when a weapon in the hands begins to give less: all monsters would seem to grow stronger.
void UIWeaponSets::TellWhatWearsOut(const EquipWeapons& hands) {
  if (!messageHandler || !wearMessagePrefab) return;
  for (const CharacterItemPtr& item : {hands.rightHand, hands.leftHand}) {
    if (!NotEmptySlot(item)) continue;
    if (item->GetEquipmentStatsRate() == 1) wornOut_.erase(item->id);
    else if (wornOut_.insert(item->id).second)
      messageHandler->AddMessage(*wearMessagePrefab)
          .SetText(engine::Format(LanguageManager::GetText("UI_LABEL_WEARS_OUT"), item->GetItem()->Title()));
  }
}

void UIWeaponSets::ChangeWeaponSet(uint8_t index) {
  ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(*GameInstance::ClientInventoryHandlers(), index);
}

void UIWeaponSets::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onEquipItemsOperation, entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation,
         entity.onNonEquipItemsOperation);
}

// ---------------------------------------------------------------- toggles and objects

void UIEquipWeaponsManager::ActivatingGameObjects::Describe(ClassBuilder<ActivatingGameObjects>& record) {
  record.Fields<&ActivatingGameObjects::equipWeaponSet, &ActivatingGameObjects::toggle,
                &ActivatingGameObjects::gameObjects>();
}
void UIEquipWeaponsManager::Describe(ClassBuilder<UIEquipWeaponsManager>& manager) {
  manager.Fields<&UIEquipWeaponsManager::activatingGameObjects>()
      .Methods<&UIEquipWeaponsManager::OnClickSwitchEquipWeaponSet>();
}

void UIEquipWeaponsManager::Awake() {
  for (const ActivatingGameObjects& each : activatingGameObjects)
    if (each.toggle)
      each.toggle->onValueChanged.Add(this, [this, set = each.equipWeaponSet](bool isOn) {
        if (isOn) OnClickSwitchEquipWeaponSet(set);
      });
}

// A toggle is on as soon as it is clicked; when the server refuses, it goes back. While another set is still on its
// way, as during a blow, the one in the hands is asked for as well: the last click counts.
void UIEquipWeaponsManager::OnClickSwitchEquipWeaponSet(uint8_t equipWeaponSet) {
  const ICharacterData* player = PlayingCharacter();
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  if (!player || (player->EquipWeaponSet() == equipWeaponSet && !(hero && hero->wishes.NeedHands()))) return;
  ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(
      *GameInstance::ClientInventoryHandlers(), equipWeaponSet,
      [self = Ref<UIEquipWeaponsManager>(this)](const engine::ResponseHandlerData&, engine::AckCode code,
                                                const ResponseSwitchEquipWeaponSetMessage&) {
        ClientRequests::ShowAnswer(code, UITextKeys::NONE, false);
        if (self && code != engine::AckCode::Success) self->dirtyEquipWeaponSet_.reset();
      });
}

void UIEquipWeaponsManager::UpdateActivatingGameObjects() {
  const ICharacterData* player = PlayingCharacter();
  if (!player) return;
  for (const ActivatingGameObjects& each : activatingGameObjects) {
    const bool isInHands = each.equipWeaponSet == player->EquipWeaponSet();
    if (each.toggle) each.toggle->SetOnSilently(isInHands);
    ShowWhen(isInHands, each.gameObjects);
  }
}

void UIEquipWeaponsManager::LateUpdate() {
  const ICharacterData* player = PlayingCharacter();
  if (!player || std::exchange(dirtyEquipWeaponSet_, player->EquipWeaponSet()) == player->EquipWeaponSet()) return;
  UpdateActivatingGameObjects();
}

}  // namespace Kalvora
