// How a hit travels: swung, flown, shot, thrown, or in a way of its own. Weapon types, skills and monsters each carry
// one.
#pragma once

#include <optional>
#include <unordered_set>

#include "core/Ranges.h"
#include "engine/object/Assets.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

enum class DamageType : uint8_t { Melee, Missile, Raycast, Throwable, Custom = 254 };

enum class CombatAmountType : uint8_t {
  Miss,
  NormalDamage,
  CriticalDamage,
  BlockedDamage,
  HpRecovery,
  MpRecovery,
  StaminaRecovery,
  FoodRecovery,
  WaterRecovery,
  HpDecrease,
  MpDecrease,
  StaminaDecrease,
  FoodDecrease,
  WaterDecrease
};

// One shot: attacker, weapon, damage, direction.
struct DamageLaunch {
  BaseCharacterEntity* attacker = nullptr;
  bool isLeftHand = false;
  CharacterItemPtr weapon;
  const DamageMap* damageAmounts = nullptr;
  BaseSkill* skill = nullptr;
  int16_t skillLevel = 0;
  int32_t randomSeed = 0;
  AimPosition aimPosition;
  Vector3 stagger;              // degrees about each axis
  std::optional<int64_t> time;  // the server's milliseconds at which it was launched
};
using DamageHitObjects = std::unordered_set<DamageHitObjectInfo>;

class IDamageInfo {
 public:
  virtual ~IDamageInfo() = default;
  virtual void LaunchDamageEntity(const DamageLaunch& launch, DamageHitObjects& hitObjects) const = 0;
  virtual engine::Transform& GetDamageTransform(const BaseCharacterEntity& attacker, bool isLeftHand) const = 0;
  virtual float GetDistance() const = 0;
  virtual float GetFov() const = 0;
};

class BaseCustomDamageInfo : public Described<BaseCustomDamageInfo, Asset>, public virtual IDamageInfo {
 public:
  virtual void PrepareRelatesData() {}
};

struct DamageInfo : IDamageInfo {
  DamageType damageType = DamageType::Melee;
  bool hitOnlySelectedTarget = false;
  float hitDistance = 0;      // melee
  float hitFov = 0;           // melee, degrees
  float missileDistance = 0;  // missile and ray
  float missileSpeed = 0;
  Ref<MissileDamageEntity> missileDamageEntity;
  Ref<ProjectileEffect> projectileEffect;
  uint8_t pierceThroughEntities = 0;  // how many more a ray may go through
  ImpactEffects* impactEffects = nullptr;
  float throwForce = 0;
  float throwableLifeTime = 0;
  Ref<ThrowableDamageEntity> throwableDamageEntity;
  BaseCustomDamageInfo* customDamageInfo = nullptr;
  static void Describe(ClassBuilder<DamageInfo>& info);

  void LaunchDamageEntity(const DamageLaunch& launch, DamageHitObjects& hitObjects) const override;
  engine::Transform& GetDamageTransform(const BaseCharacterEntity& attacker, bool isLeftHand) const override;
  float GetDistance() const override;
  float GetFov() const override;
  void PrepareRelatesData() const;
};

}  // namespace Kalvora
