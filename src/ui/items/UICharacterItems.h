// Lists items: one entry each, in the order of their source, without those that the filters refuse. The chosen one is
// explained by uiDialog, whose buttons act on it; it is found again by its id when the list has changed.
//
//   UpdateData(character, container->items.Items());      what is filled by hand
//
// UINonEquipItems lists what the player carries by itself.
#pragma once

#include "character/CharacterRef.h"
#include "core/Amounts.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/UIListWindow.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

enum class ItemType : uint8_t;

class UICharacterItems
    : public Described<UICharacterItems, UIListWindow<UICharacterItem, UICharacterItemSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UICharacterItems>& list);

  std::vector<std::string> filterCategories;  // empty: all
  std::vector<ItemType> filterItemTypes;      // the same
  bool doNotShowEmptySlots = false;           // where bags have slots
  InventoryType inventoryType{};              // where the items lie

  virtual CharacterRef Character() const { return character_; }
  virtual void SetCharacter(const CharacterRef& character) { character_ = character; }
  const std::vector<CharacterItemPtr>& LoadedList() const { return loadedList_; }

  virtual void UpdateData(const CharacterRef& character, const std::vector<CharacterItemPtr>& characterItems);
  // One new piece for each, as rewards and recipes are shown.
  void UpdateData(const CharacterRef& character, const ItemMap& items);
  void UpdateData(const CharacterRef& character, const OrderedMap<int32_t, int16_t>& items);  // by data ids
  void UpdateData(const CharacterRef& character, const std::vector<ItemAmount>& items);
  virtual void GenerateList();                        // anew from LoadedList, as after a change of the filters
  void ShowOnly(const std::vector<ItemType>& types);  // for tabs; without any, all

  void OnEnable() override;
  void Update() override;

 protected:
  void ForgetSelection() override;
  void SelectAgain(UICharacterItem& entry) override;
  void OnSelect(UICharacterItem& entry) override;
  void OnDeselect(UICharacterItem& entry) override;

 private:
  bool IsListed(const CharacterItemPtr& record) const;

  CharacterRef character_;
  std::vector<CharacterItemPtr> loadedList_;
  UISelectionMode dirtySelectionMode_ = UISelectionMode::SelectSingle;
  bool isSelectedAgain_ = false;  // by the list, not by a click
};

// What the player's character carries, kept up to date.
class UINonEquipItems : public Described<UINonEquipItems, FollowsPlayingCharacter<UICharacterItems>> {
 public:
  using UICharacterItems::UpdateData;
  void UpdateData(ICharacterData* character);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
};

}  // namespace Kalvora
