// What a character wears and wields: one place for each kind of armour and for each hand of each weapon set. The places
// stand in the layout; here they are filled, known by the equip position and the slot that they are for.
#pragma once

#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/UIListWindow.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

class ArmorType;

struct UIEquipWeaponsPair {
  uint8_t equipWeaponSetIndex = 0;
  Ref<UICharacterItem> rightHandSlot, leftHandSlot;
  static void Describe(ClassBuilder<UIEquipWeaponsPair>& pair);
};

struct UIEquipItemPair {
  class ArmorType* armorType = nullptr;
  uint8_t equipSlotIndex = 0;  // which of them, where several of a kind are worn
  Ref<UICharacterItem> ui;
  static void Describe(ClassBuilder<UIEquipItemPair>& pair);
};

class UIEquipItems
    : public Described<UIEquipItems,
                       FollowsPlayingCharacter<UIListWindow<UICharacterItem, UICharacterItemSelectionManager>>> {
 public:
  static void Describe(ClassBuilder<UIEquipItems>& panel);
  std::vector<UIEquipWeaponsPair> equipWeaponSlots;
  std::vector<UIEquipItemPair> otherEquipSlots;

  const CharacterRef& Character() const { return character_; }
  virtual void UpdateData(const CharacterRef& character);  // none: all places are empty

  using Slots = OrderedMap<std::string, Ref<UICharacterItem>>;
  const Slots& CacheEquipItemSlots();
  static std::string GetEquipPosition(std::string_view equipPosition, uint8_t equipSlotIndex);  // "HEAD:0"
  static uint8_t GetEquipSlotIndexFromEquipPosition(std::string_view key);
  static UICharacterItemData CreateEmptyUIData(InventoryType inventoryType);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
  void SelectAgain(UICharacterItem& slot) override;
  void OnSelect(UICharacterItem& slot) override;

 private:
  void AddSlot(std::string_view equipPosition, uint8_t equipSlotIndex, const Ref<UICharacterItem>& slot,
               InventoryType inventoryType);

  CharacterRef character_;
  std::optional<Slots> cacheEquipItemSlots_;
  bool isSelectedAgain_ = false;  // by the list, not by a click
};

}  // namespace Kalvora
