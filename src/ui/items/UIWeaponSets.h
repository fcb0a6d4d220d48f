// The character's weapon sets: the active one, and the others. A click on one switches to it.
#pragma once

#include <set>

#include "character/CharacterRecords.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/Wrappers.h"

namespace engine {
class Toggle;
}

namespace Kalvora {

class UICharacterItem;
class UIGameMessageHandler;
class UIWeaponSets;

class UIWeaponSet : public Described<UIWeaponSet, UIBase> {
 public:
  static void Describe(ClassBuilder<UIWeaponSet>& entry);
  Ref<UICharacterItem> uiRightHandItem, uiLeftHandItem;

  void SetData(UIWeaponSets& uiWeaponSets, uint8_t set, const EquipWeaponsPtr& equipWeapons);
  class UIWeaponSets* UIWeaponSets() const { return uiWeaponSets_; }
  uint8_t Set() const { return set_; }
  const EquipWeaponsPtr& EquipWeapons() const { return equipWeapons_; }
  void OnClickChangeWeaponSet();

 private:
  Ref<class UIWeaponSets> uiWeaponSets_;
  uint8_t set_ = 0;
  EquipWeaponsPtr equipWeapons_;
};

class UIWeaponSets : public Described<UIWeaponSets, FollowsPlayingCharacter<UIBase>> {
 public:
  static void Describe(ClassBuilder<UIWeaponSets>& switcher);
  Ref<UIWeaponSet> currentWeaponSet;
  std::vector<Ref<UIWeaponSet>> otherWeaponSets;  // in ascending order; what is empty or has no place isn't shown
  Ref<UIGameMessageHandler> messageHandler;       // is told which weapons in the hands wear out
  Ref<TextWrapper> wearMessagePrefab;

  void UpdateData(const IPlayerCharacterData& playerCharacter);
  void ChangeWeaponSet(uint8_t index);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override { UpdateData(character); }
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  void TellWhatWearsOut(const EquipWeapons& hands);
  std::set<std::string> wornOut_;  // ids of the weapons that the player was told of
};

// Keeps toggles and groups of objects in step with the weapon set in the character's hands. Turning a toggle on asks
// for its set.
class UIEquipWeaponsManager : public Described<UIEquipWeaponsManager, Component> {
 public:
  static void Describe(ClassBuilder<UIEquipWeaponsManager>& manager);
  struct ActivatingGameObjects {
    uint8_t equipWeaponSet = 0;
    Ref<engine::Toggle> toggle;
    std::vector<Ref<GameObject>> gameObjects;
    static void Describe(ClassBuilder<ActivatingGameObjects>& record);
  };
  std::vector<ActivatingGameObjects> activatingGameObjects;

  void OnClickSwitchEquipWeaponSet(uint8_t equipWeaponSet);
  void UpdateActivatingGameObjects();

  void Awake() override;
  void LateUpdate() override;

 private:
  std::optional<uint8_t> dirtyEquipWeaponSet_;  // what was shown last; none: it has to be shown again
};

}  // namespace Kalvora
