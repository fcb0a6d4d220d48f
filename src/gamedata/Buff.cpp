#include "gamedata/Buff.h"

#include "character/CharacterDataExtension.h"
#include "core/Amounts.h"
#include "core/CharacterStats.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/Ranges.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

const Buff Buff::Empty{};

void Buff::Describe(ClassBuilder<Buff>& buff) {
  buff.Fields<&Buff::duration, &Buff::recoveryHp, &Buff::recoveryMp, &Buff::recoveryStamina, &Buff::recoveryFood,
              &Buff::recoveryWater, &Buff::increaseStats, &Buff::increaseStatsRate, &Buff::increaseAttributes,
              &Buff::increaseAttributesRate, &Buff::increaseResistances, &Buff::increaseArmors, &Buff::increaseDamages,
              &Buff::damageOverTimes, &Buff::ailment, &Buff::disallowMove, &Buff::disallowAttack,
              &Buff::disallowUseSkill, &Buff::disallowUseItem, &Buff::freezeAnimation, &Buff::isHide,
              &Buff::muteFootstepSound, &Buff::selfStatusEffectsWhenAttacking, &Buff::enemyStatusEffectsWhenAttacking,
              &Buff::selfStatusEffectsWhenAttacked, &Buff::enemyStatusEffectsWhenAttacked, &Buff::effects,
              &Buff::isExtendDuration, &Buff::maxStack, &Buff::doNotRemoveOnDead>();
}

void Buff::PrepareRelatesData() const {
  GameInstance::AddAttributes(increaseAttributes);
  GameInstance::AddAttributes(increaseAttributesRate);
  GameInstance::AddDamageElements(increaseResistances);
  GameInstance::AddDamageElements(increaseArmors);
  GameInstance::AddDamageElements(increaseDamages);
  GameInstance::AddStatusEffects(selfStatusEffectsWhenAttacking);
  GameInstance::AddStatusEffects(enemyStatusEffectsWhenAttacking);
  GameInstance::AddStatusEffects(selfStatusEffectsWhenAttacked);
  GameInstance::AddStatusEffects(enemyStatusEffectsWhenAttacked);
  GameInstance::AddPoolingObjects(effects);
}

// ---------------------------------------------------------------- at a level

Bonus BuffExtension::GetIncreases(const Buff& buff, int16_t level) {
  return Bonus::AtLevel(level, buff.increaseStats, buff.increaseStatsRate, buff.increaseAttributes,
                        buff.increaseAttributesRate, buff.increaseResistances, buff.increaseArmors,
                        buff.increaseDamages);
}
const Gift& BuffExtension::GetGift(const Buff& buff, int16_t level) {
  const auto [known, isNew] = buff.gifts.try_emplace(level);
  if (isNew) {
    const Bonus increases = GetIncreases(buff, level);
    known->second = Gift({&increases});
  }
  return known->second;
}

DamageMap BuffExtension::GetDamageOverTimes(const Buff& buff, int16_t level) {
  DamageMap amounts;
  return GameDataHelpers::CombineDamages(amounts, buff.damageOverTimes, level);
}
void BuffExtension::ApplySelfStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  CharacterDataExtension::ApplyStatusEffect(buff.selfStatusEffectsWhenAttacking, level, applier, target);
}
void BuffExtension::ApplyEnemyStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                         BaseCharacterEntity* target) {
  CharacterDataExtension::ApplyStatusEffect(buff.enemyStatusEffectsWhenAttacking, level, applier, target);
}
void BuffExtension::ApplySelfStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                       BaseCharacterEntity* target) {
  CharacterDataExtension::ApplyStatusEffect(buff.selfStatusEffectsWhenAttacked, level, applier, target);
}
void BuffExtension::ApplyEnemyStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  CharacterDataExtension::ApplyStatusEffect(buff.enemyStatusEffectsWhenAttacked, level, applier, target);
}

}  // namespace Kalvora
