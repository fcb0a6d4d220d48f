// Skills aimed at a place on the ground: damage there, blessings there, or a jump to it.
#pragma once

#include "gamedata/SkillAttackPart.h"

namespace Kalvora {

class BaseAreaSkill : public Described<BaseAreaSkill, BaseSkill> {
 public:
  static void Describe(ClassBuilder<BaseAreaSkill>& skill);
  IncrementalFloat castDistance;
  IncrementalFloat areaDuration;       // seconds the area stays
  IncrementalFloat applyDuration;      // seconds between two effects
  Ref<GameObject> targetObjectPrefab;  // marks the ground while aiming

  enum SkillType SkillType() const override { return SkillType::Active; }
  float GetCastDistance(const BaseCharacterEntity&, int16_t level, bool) const override {
    return castDistance.GetAmount(level);
  }
  float GetCastFov(const BaseCharacterEntity&, int16_t, bool) const override { return 360; }
  bool HasCustomAimControls() const override { return true; }
  AimPosition UpdateAimControls(const Vector2& aimAxes, int16_t level) override;
  void FinishAimControls(bool isCancel) override;

 protected:
  // Where the server lets it happen: inside the reach of its user, whatever the request says.
  Vector3 AllowedPosition(const SkillUse& use) const;

 private:
  GameObject* TargetObject();
  Ref<GameObject> targetObject_;
};

class SimpleAreaAttackSkill : public Described<SimpleAreaAttackSkill, BaseAreaSkill>, public SkillAttackPart {
 public:
  enum class SkillAttackType : uint8_t { Normal, BasedOnWeapon };

  static void Describe(ClassBuilder<SimpleAreaAttackSkill>& skill);
  Ref<AreaDamageEntity> areaDamageEntity;
  SkillAttackType skillAttackType = SkillAttackType::Normal;
  bool isWarpToAimPosition = false;

  bool IsAttack() const override { return true; }
  bool IsDebuff() const override { return isDebuff; }
  const struct Buff& Debuff() const override { return isDebuff ? debuff : Buff::Empty; }
  HarvestType GetHarvestType() const override { return harvestType; }
  IncrementalMinMaxFloat GetHarvestDamageAmount() const override { return harvestDamageAmount; }
  bool IsIncreaseAttackDamageAmountsWithBuffs(const ICharacterData&, int16_t) const override {
    return increaseDamageAmountsWithBuffs;
  }
  std::pair<DamageElement*, MinMaxFloat> GetBaseAttackDamageAmount(const ICharacterData& skillUser, int16_t level,
                                                                   bool isLeftHand) const override;
  ElementMap GetAttackWeaponDamageInflictions(const ICharacterData& skillUser, int16_t level) const override;
  DamageMap GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser, int16_t level) const override;
  void ApplySkillImplement(const SkillUse& use) override;
  void PrepareRelatesData() override;
};

class SimpleAreaBuffSkill : public Described<SimpleAreaBuffSkill, BaseAreaSkill> {
 public:
  static void Describe(ClassBuilder<SimpleAreaBuffSkill>& skill);
  Ref<AreaBuffEntity> areaBuffEntity;
  struct Buff buff;
  bool isWarpToAimPosition = false;

  bool IsBuff() const override { return true; }
  const struct Buff& Buff() const override { return buff; }
  void ApplySkillImplement(const SkillUse& use) override;
  void PrepareRelatesData() override;
};

class SimpleWarpToTargetSkill : public Described<SimpleWarpToTargetSkill, BaseAreaSkill> {
 public:
  void ApplySkillImplement(const SkillUse& use) override;
};

// Finds the ground that the player aims at, by finger, mouse or the middle of the screen.
class AreaSkillControls {
 public:
  static constexpr float GROUND_DETECTION_DISTANCE = 30;

  static bool IsMobile();
  static AimPosition UpdateAimControls(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                       GameObject* targetObject);
  static AimPosition UpdateAimControls_Mobile(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                              GameObject* targetObject);
  static AimPosition UpdateAimControls_PC(const Vector3& cursorPosition, const BaseAreaSkill& skill, int16_t level,
                                          GameObject* targetObject);
  static AimPosition UpdateAimControls_Shooter(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                               GameObject* targetObject);
};

}  // namespace Kalvora
