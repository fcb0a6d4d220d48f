#include "combat/Buff.h"

#include "character/CharacterStats.h"
#include "core/Amounts.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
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

void Buff::PrepareRelatesData() const { Unbuilt(); }
AttributeMap BuffExtension::GetIncreaseAttributes(const Buff& buff, int16_t level) { return Unbuilt(); }
AttributeMap BuffExtension::GetIncreaseAttributesRate(const Buff& buff, int16_t level) { return Unbuilt(); }
ElementMap BuffExtension::GetIncreaseResistances(const Buff& buff, int16_t level) { return Unbuilt(); }
ElementMap BuffExtension::GetIncreaseArmors(const Buff& buff, int16_t level) { return Unbuilt(); }
DamageMap BuffExtension::GetIncreaseDamages(const Buff& buff, int16_t level) { return Unbuilt(); }
DamageMap BuffExtension::GetDamageOverTimes(const Buff& buff, int16_t level) { return Unbuilt(); }
void BuffExtension::ApplySelfStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  Unbuilt();
}
void BuffExtension::ApplyEnemyStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                         BaseCharacterEntity* target) {
  Unbuilt();
}
void BuffExtension::ApplySelfStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                       BaseCharacterEntity* target) {
  Unbuilt();
}
void BuffExtension::ApplyEnemyStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  Unbuilt();
}

}  // namespace Kalvora
