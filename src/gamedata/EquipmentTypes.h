// The classes that equipment is sorted by: which armour goes where, which hands hold a weapon, what it shoots, what its
// damage is made of, and which pieces belong together.
#pragma once

#include "core/BaseGameData.h"
#include "gamedata/Bonus.h"
#include "gamedata/DamageInfo.h"
#include "gamedata/Equipment.h"

namespace Kalvora {

class ArmorType : public Described<ArmorType, BaseGameData> {
 public:
  static void Describe(ClassBuilder<ArmorType>& type);
  uint8_t equippableSlots = 1;  // how many pieces of it are worn at once
  std::string equipPosition;    // empty: the type's id

  std::string EquipPosition() const;  // in upper case
  ArmorType& GenerateDefaultArmorType();
};

class AmmoType : public Described<AmmoType, BaseGameData> {};

enum class WeaponItemEquipType : uint8_t { MainHandOnly, DualWieldable, TwoHand, OffHandOnly };

class WeaponType : public Described<WeaponType, BaseGameData> {
 public:
  static void Describe(ClassBuilder<WeaponType>& type);
  WeaponItemEquipType equipType = WeaponItemEquipType::MainHandOnly;
  DamageInfo damageInfo;
  std::vector<DamageEffectivenessAttribute> effectivenessAttributes;
  AmmoType* requireAmmoType = nullptr;

  const AttributeMap& CacheEffectivenessAttributes() const;
  WeaponType& GenerateDefaultWeaponType();
  void PrepareRelatesData() override;

 private:
  mutable std::optional<AttributeMap> effectiveness_;
};

class DamageElement : public Described<DamageElement, BaseGameData> {
 public:
  static void Describe(ClassBuilder<DamageElement>& element);
  float maxResistanceAmount = 1;
  std::vector<Ref<GameEffect>> damageHitEffects;

  float GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors, float damageAmount);
  DamageElement& GenerateDefaultDamageElement(const std::vector<Ref<GameEffect>>& defaultDamageHitEffects);
  void PrepareRelatesData() override;
};

// Entry i is what i + 2 worn pieces bring; all reached entries add up.
class EquipmentSet : public Described<EquipmentSet, BaseGameData> {
 public:
  static void Describe(ClassBuilder<EquipmentSet>& set);
  std::vector<EquipmentBonus> effects;

  const std::vector<Gift>& CacheEffects() const;  // the same, worked out once
  void PrepareRelatesData() override;

 private:
  mutable std::vector<Gift> cacheEffects_;
};

}  // namespace Kalvora
