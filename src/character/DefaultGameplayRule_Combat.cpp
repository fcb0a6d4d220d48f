#include "character/DefaultGameplayRule.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool DefaultGameplayRule::RandomAttackHitOccurs(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                                                BaseCharacterEntity& damageReceiver, const DamageMap& damageAmounts,
                                                const HitWith& with, int32_t randomSeed, bool& isCritical,
                                                bool& isBlocked) {
  return Unbuilt();
}
float DefaultGameplayRule::RandomAttackDamage(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                                              BaseCharacterEntity& damageReceiver, DamageElement* damageElement,
                                              MinMaxFloat damageAmount, const HitWith& with, int32_t randomSeed) {
  return Unbuilt();
}
float DefaultGameplayRule::GetHitChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) {
  return Unbuilt();
}
float DefaultGameplayRule::GetCriticalChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) {
  return Unbuilt();
}
float DefaultGameplayRule::GetCriticalDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver,
                                             float damage) {
  return Unbuilt();
}
float DefaultGameplayRule::GetBlockChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) {
  return Unbuilt();
}
float DefaultGameplayRule::GetBlockDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver,
                                          float damage) {
  return Unbuilt();
}
float DefaultGameplayRule::GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors,
                                                        float damageAmount, DamageElement* damageElement) {
  return Unbuilt();
}
int32_t DefaultGameplayRule::GetTotalDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                            DamageableEntity& damageReceiver, float totalDamage, const HitWith& with) {
  return Unbuilt();
}
void DefaultGameplayRule::OnCharacterReceivedDamage(BaseCharacterEntity* attacker, BaseCharacterEntity& damageReceiver,
                                                    CombatAmountType combatAmountType, int32_t damage,
                                                    const HitWith& with) {
  Unbuilt();
}
void DefaultGameplayRule::OnHarvestableReceivedDamage(BaseCharacterEntity* attacker, HarvestableEntity& damageReceiver,
                                                      CombatAmountType combatAmountType, int32_t damage,
                                                      const HitWith& with) {
  Unbuilt();
}
void DefaultGameplayRule::ApplyFallDamage(BaseCharacterEntity& character, const Vector3& lastGroundedPosition) {
  Unbuilt();
}

}  // namespace Kalvora
