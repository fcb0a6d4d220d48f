// The fields that several classes of items share, each with the answers it gives: BaseEquipmentItem and the all-in-one
// Item are put together from these.
#pragma once

#include <optional>

#include "gamedata/IItem.h"
#include "gamedata/ItemRandomBonus.h"

namespace Kalvora {

// Holds four lists of status effects, split by who receives them and by whether the bearer attacks
// or is attacked. The lists share one type, so mixing them up still compiles: field, accessor,
// description and registration have to be kept in step by hand.
class StatusEffectsPart : public virtual IStatusEffectSource {
 public:
  std::vector<StatusEffectApplying> selfStatusEffectsWhenAttacking;
  std::vector<StatusEffectApplying> enemyStatusEffectsWhenAttacking;
  std::vector<StatusEffectApplying> selfStatusEffectsWhenAttacked;
  std::vector<StatusEffectApplying> enemyStatusEffectsWhenAttacked;

  // Returns a reference into the item, so the caller must not keep it beyond the item's life or
  // across a change to the list.
  const std::vector<StatusEffectApplying>& SelfStatusEffectsWhenAttacking() const override {
    return selfStatusEffectsWhenAttacking;
  }
  const std::vector<StatusEffectApplying>& EnemyStatusEffectsWhenAttacking() const override {
    return enemyStatusEffectsWhenAttacking;
  }
  const std::vector<StatusEffectApplying>& SelfStatusEffectsWhenAttacked() const override {
    return selfStatusEffectsWhenAttacked;
  }
  const std::vector<StatusEffectApplying>& EnemyStatusEffectsWhenAttacked() const override {
    return enemyStatusEffectsWhenAttacked;
  }

  // T is the item class that inherits this part. The member pointers are formed through T because
  // the builder is made for T, not for this part, which is not itself a described class.
  template <class T>
  static void DescribeStatusEffects(ClassBuilder<T>& item) {
    item.template Fields<&T::selfStatusEffectsWhenAttacking, &T::enemyStatusEffectsWhenAttacking,
                         &T::selfStatusEffectsWhenAttacked, &T::enemyStatusEffectsWhenAttacked>();
  }
  // Passes all four lists to GameInstance. Equipment gets this through RegisterEquipmentRelates
  // and needs no call of its own.
  void RegisterStatusEffects() const;
};

// Stores the equipment fields and implements the IEquipmentItem accessors on them, so that an item
// class gets both by inheriting. The interface is a virtual base: when a class reaches it by
// several routes there is one shared copy, and the overrides here answer for it. The part is not
// an item itself, so the inheriting class must call DescribeEquipment and
// RegisterEquipmentRelates.
class EquipmentPart : public virtual IEquipmentItem, public StatusEffectsPart {
 public:
  std::vector<EquipmentModel> equipmentModels;
  EquipmentRequirement requirement;
  // The class keyword keeps the type reachable although the accessor below has the same name.
  class EquipmentSet* equipmentSet = nullptr;
  float maxDurability = 0;
  bool destroyIfBroken = false;
  // One unsigned byte, so the range is 0 to 255.
  uint8_t maxSocket = 0;
  CharacterStatsIncremental increaseStats;
  // Has the same type as increaseStats, so swapping the flat and the rate values would compile
  // unnoticed. The same holds for the two attribute lists below.
  CharacterStatsIncremental increaseStatsRate;
  std::vector<AttributeIncremental> increaseAttributes;
  std::vector<AttributeIncremental> increaseAttributesRate;
  std::vector<ResistanceIncremental> increaseResistances;
  std::vector<ArmorIncremental> increaseArmors;
  std::vector<DamageIncremental> increaseDamages;
  std::vector<SkillLevel> increaseSkillLevels;
  // Brings its own references, which it registers itself when RegisterEquipmentRelates calls its
  // PrepareRelatesData.
  ItemRandomBonus randomBonus;

  const EquipmentRequirement& Requirement() const override { return requirement; }
  const AttributeMap& RequireAttributeAmounts() const override;  // summed when first asked for
  class EquipmentSet* EquipmentSet() const override { return equipmentSet; }
  float MaxDurability() const override { return maxDurability; }
  bool DestroyIfBroken() const override { return destroyIfBroken; }
  uint8_t MaxSocket() const override { return maxSocket; }
  const std::vector<EquipmentModel>& EquipmentModels() const override { return equipmentModels; }
  const CharacterStatsIncremental& IncreaseStats() const override { return increaseStats; }
  const CharacterStatsIncremental& IncreaseStatsRate() const override { return increaseStatsRate; }
  const std::vector<AttributeIncremental>& IncreaseAttributes() const override { return increaseAttributes; }
  const std::vector<AttributeIncremental>& IncreaseAttributesRate() const override { return increaseAttributesRate; }
  const std::vector<ResistanceIncremental>& IncreaseResistances() const override { return increaseResistances; }
  const std::vector<ArmorIncremental>& IncreaseArmors() const override { return increaseArmors; }
  const std::vector<DamageIncremental>& IncreaseDamages() const override { return increaseDamages; }
  const std::vector<SkillLevel>& IncreaseSkillLevels() const override { return increaseSkillLevels; }
  const ItemRandomBonus& RandomBonus() const override { return randomBonus; }

  // A new field of this part has to be added here as well, or the builder is not told of it. One
  // that refers to other game data also needs a line in RegisterEquipmentRelates.
  template <class T>
  static void DescribeEquipment(ClassBuilder<T>& item) {
    item.template Fields<&T::equipmentModels, &T::requirement, &T::equipmentSet, &T::maxDurability, &T::destroyIfBroken,
                         &T::maxSocket, &T::increaseStats, &T::increaseStatsRate, &T::increaseAttributes,
                         &T::increaseAttributesRate, &T::increaseResistances, &T::increaseArmors, &T::increaseDamages,
                         &T::increaseSkillLevels, &T::randomBonus>();
    // Includes the status effects, so a class that calls DescribeEquipment must not call
    // DescribeStatusEffects too, or those four fields would be named twice.
    T::DescribeStatusEffects(item);
  }
  void RegisterEquipmentRelates() const;  // what a piece of equipment refers to

 private:
  // Empty until RequireAttributeAmounts() is first called; mutable because that accessor is const.
  // Nothing here resets it.
  mutable std::optional<AttributeMap> requireAttributeAmounts_;
};

// Holds the figures of a weapon alone, with no equipment fields: WeaponItem adds those through
// BaseEquipmentItem. Registration is also left to the inheriting class, as
// WeaponItem::PrepareRelatesData does for the weapon type and the damage element.
class WeaponPart : public virtual IWeaponItem {
 public:
  class WeaponType* weaponType = nullptr;
  DamageIncremental damageAmount;
  IncrementalMinMaxFloat harvestDamageAmount;
  float moveSpeedRateWhileReloading = 1;
  float moveSpeedRateWhileCharging = 1;
  // Starts at 0, unlike the two rates above, so a weapon that leaves it unset reports 0 while
  // attacking and 1 while reloading or charging.
  float moveSpeedRateWhileAttacking = 0;
  int16_t ammoCapacity = 0;  // 0 or less: each shot takes its ammunition from the inventory
  BaseWeaponAbility* weaponAbility = nullptr;
  // The struct keyword tells the type from the accessor of the same name; enum does so for
  // fireType.
  struct CrosshairSetting crosshairSetting;
  enum FireType fireType = FireType::SingleFire;
  Vector2 fireStagger;     // each projectile is turned by up to this much
  uint8_t fireSpread = 0;  // further projectiles with each shot
  bool destroyImmediatelyAfterFired = false;

  class WeaponType* WeaponType() const override { return weaponType; }
  const DamageIncremental& DamageAmount() const override { return damageAmount; }
  const IncrementalMinMaxFloat& HarvestDamageAmount() const override { return harvestDamageAmount; }
  float MoveSpeedRateWhileReloading() const override { return moveSpeedRateWhileReloading; }
  float MoveSpeedRateWhileCharging() const override { return moveSpeedRateWhileCharging; }
  float MoveSpeedRateWhileAttacking() const override { return moveSpeedRateWhileAttacking; }
  int16_t AmmoCapacity() const override { return ammoCapacity; }
  BaseWeaponAbility* WeaponAbility() const override { return weaponAbility; }
  const struct CrosshairSetting& CrosshairSetting() const override { return crosshairSetting; }
  enum FireType FireType() const override { return fireType; }
  Vector2 FireStagger() const override { return fireStagger; }
  uint8_t FireSpread() const override { return fireSpread; }
  bool DestroyImmediatelyAfterFired() const override { return destroyImmediatelyAfterFired; }

  // Works like DescribeEquipment: T must inherit WeaponPart, and its Describe has to make the
  // call.
  template <class T>
  static void DescribeWeapon(ClassBuilder<T>& item) {
    item.template Fields<&T::weaponType, &T::damageAmount, &T::harvestDamageAmount, &T::moveSpeedRateWhileReloading,
                         &T::moveSpeedRateWhileCharging, &T::moveSpeedRateWhileAttacking, &T::ammoCapacity,
                         &T::weaponAbility, &T::crosshairSetting, &T::fireType, &T::fireStagger, &T::fireSpread,
                         &T::destroyImmediatelyAfterFired>();
  }
};

}  // namespace Kalvora
