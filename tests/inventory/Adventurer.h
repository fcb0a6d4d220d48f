// A player whose bag has limited slots, and items of every kind.
#pragma once

#include "character/CharacterData.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "inventory/CharacterInventoryExtension.h"
#include "tests/kit/ItemLists.h"
#include "tests/kit/TestGame.h"

class Adventurer : public testing::Test {
 protected:
  Adventurer() { LimitSlots(6); }

  void LimitSlots(int16_t slots) {
    game.instance.inventorySystem = Kalvora::InventorySystem::LimitSlots;
    game.instance.baseSlotLimit = slots;
  }

  template <class T>
  T& Make(const char* name, int16_t maxStack = 1) {
    T& item = game.Make<T>(name);
    item.maxStack = maxStack;
    Kalvora::GameInstance::AddItems({&item});
    return item;
  }
  Kalvora::WeaponItem& MakeWeapon(const char* name, Kalvora::WeaponItemEquipType equipType) {
    auto& weapon = Make<Kalvora::WeaponItem>(name);
    weapon.weaponType = &game.Make<Kalvora::WeaponType>(std::string(name) + "Type");
    weapon.weaponType->equipType = equipType;
    return weapon;
  }
  Kalvora::ArmorItem& MakeArmor(const char* name, const char* type, uint8_t slots) {
    auto& armor = Make<Kalvora::ArmorItem>(name);
    armor.armorType = &game.Make<Kalvora::ArmorType>(type);
    armor.armorType->equippableSlots = slots;
    return armor;
  }

  std::string Hands(int set = 0) const {
    if (!hero.SelectableWeaponSets().HasIndex(set)) return "- -";
    const auto& hands = *hero.SelectableWeaponSets()[set];
    return Show(hands.rightHand) + " " + Show(hands.leftHand);
  }
  void Hold(const std::string& text, int set = 0) {
    Kalvora::CharacterItemList both;
    Fill(both, text);
    auto& sets = hero.SelectableWeaponSets();
    while (sets.Count() <= set) sets.Add(std::make_shared<Kalvora::EquipWeapons>());
    sets[set]->rightHand = both[0];
    sets[set]->leftHand = both[1];
    sets.Set(set, sets[set]);
  }

  TestGame game;
  Kalvora::WeaponItem& axe = MakeWeapon("Axe", Kalvora::WeaponItemEquipType::MainHandOnly);
  Kalvora::WeaponItem& dagger = MakeWeapon("Dagger", Kalvora::WeaponItemEquipType::DualWieldable);
  Kalvora::WeaponItem& rapier = MakeWeapon("Rapier", Kalvora::WeaponItemEquipType::DualWieldable);
  Kalvora::WeaponItem& claymore = MakeWeapon("Claymore", Kalvora::WeaponItemEquipType::TwoHand);
  Kalvora::WeaponItem& claw = MakeWeapon("Claw", Kalvora::WeaponItemEquipType::OffHandOnly);
  Kalvora::ShieldItem& shield = Make<Kalvora::ShieldItem>("Shield");
  Kalvora::ArmorItem& helmet = MakeArmor("Helmet", "Head", 1);
  Kalvora::ArmorItem& ring = MakeArmor("Ring", "Finger", 4);
  Kalvora::JunkItem& potion = Make<Kalvora::JunkItem>("Potion", 20);
  Kalvora::JunkItem& iron = Make<Kalvora::JunkItem>("Iron", 20);

  Kalvora::PlayerCharacterData hero;
  Kalvora::CharacterItemList& carried = hero.NonEquipItems();
  Kalvora::CharacterItemList& worn = hero.EquipItems();
  Kalvora::UITextKeys message = Kalvora::UITextKeys::NONE;
};
