// The skill that does most things: attack, buff, summon, mount, craft, or lend its bonuses for ever.
#pragma once

#include "gamedata/DamageInfo.h"
#include "gamedata/SkillAttackPart.h"

namespace Kalvora {

class Skill : public Described<Skill, BaseSkill>, public SkillAttackPart {
 public:
  enum class SkillAttackType : uint8_t { None, Normal, BasedOnWeapon };
  enum class SkillBuffType : uint8_t {
    None,
    BuffToUser,
    BuffToNearbyAllies,
    BuffToNearbyCharacters,
    BuffToTarget,
    Toggle
  };

  static void Describe(ClassBuilder<Skill>& skill);
  enum SkillType skillType = SkillType::Active;
  SkillAttackType skillAttackType = SkillAttackType::None;
  DamageInfo damageInfo;
  SkillBuffType skillBuffType = SkillBuffType::None;
  IncrementalFloat buffDistance;  // also how far skills without an attack reach
  struct Buff buff;
  SkillSummon summon;
  SkillMount mount;
  struct ItemCraft itemCraft;

  enum SkillType SkillType() const override { return skillType; }
  bool IsAttack() const override { return skillAttackType != SkillAttackType::None; }
  bool IsBuff() const override { return skillType == SkillType::Passive || skillBuffType != SkillBuffType::None; }
  bool IsDebuff() const override { return IsAttack() && isDebuff; }
  bool RequiredTarget() const override { return skillBuffType == SkillBuffType::BuffToTarget; }
  const struct Buff& Buff() const override { return IsBuff() ? buff : Buff::Empty; }
  const struct Buff& Debuff() const override { return IsDebuff() ? debuff : Buff::Empty; }
  const SkillSummon& Summon() const override { return summon; }
  const SkillMount& Mount() const override { return mount; }
  const struct ItemCraft& ItemCraft() const override { return itemCraft; }
  HarvestType GetHarvestType() const override { return harvestType; }
  IncrementalMinMaxFloat GetHarvestDamageAmount() const override { return harvestDamageAmount; }
  bool IsIncreaseAttackDamageAmountsWithBuffs(const ICharacterData&, int16_t) const override {
    return increaseDamageAmountsWithBuffs;
  }

  const DamageInfo& GetDamageInfo(const BaseCharacterEntity& skillUser, bool isLeftHand) const;
  float GetCastDistance(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const override;
  float GetCastFov(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const override;
  std::pair<DamageElement*, MinMaxFloat> GetBaseAttackDamageAmount(const ICharacterData& skillUser, int16_t level,
                                                                   bool isLeftHand) const override;
  ElementMap GetAttackWeaponDamageInflictions(const ICharacterData& skillUser, int16_t level) const override;
  DamageMap GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser, int16_t level) const override;
  engine::Transform& GetApplyTransform(const BaseCharacterEntity& skillUser, bool isLeftHand) const override;
  void PrepareRelatesData() override;

  // ---- taking effect: Skill_Apply.cpp
  bool CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
              UITextKeys& gameMessage, bool isItem = false) const override;
  void ApplySkillImplement(const SkillUse& use) override;

 protected:
  void ApplySkillBuff(const SkillUse& use);
  void ApplySkillSummon(const SkillUse& use);
  void ApplySkillMount(const SkillUse& use);
};

}  // namespace Kalvora
