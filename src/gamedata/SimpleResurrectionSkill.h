// Brings a dead player back where it lies, with a share of its strength and a blessing.
#pragma once

#include "engine/object/Component.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora {

// The position of a player's last resurrection. A player that dies there again may be away from the keyboard, and loses
// no more experience.
class WokenPlayer : public Described<WokenPlayer, Component> {
 public:
  Vector3 at;
};

class SimpleResurrectionSkill : public Described<SimpleResurrectionSkill, BaseSkill> {
 public:
  static void Describe(ClassBuilder<SimpleResurrectionSkill>& skill);
  IncrementalFloat buffDistance;
  struct Buff buff;
  float resurrectHpRate = 0.1f;
  float resurrectMpRate = 0.1f;
  float resurrectStaminaRate = 0.1f;
  float resurrectFoodRate = 0.1f;
  float resurrectWaterRate = 0.1f;

  enum SkillType SkillType() const override { return SkillType::Active; }
  bool IsBuff() const override { return true; }
  bool RequiredTarget() const override { return true; }
  const struct Buff& Buff() const override { return buff; }
  float GetCastDistance(const BaseCharacterEntity&, int16_t level, bool) const override {
    return buffDistance.GetAmount(level);
  }
  float GetCastFov(const BaseCharacterEntity&, int16_t, bool) const override { return 360; }
  bool CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
              UITextKeys& gameMessage, bool isItem = false) const override;
  void ApplySkillImplement(const SkillUse& use) override;
};

}  // namespace Kalvora
