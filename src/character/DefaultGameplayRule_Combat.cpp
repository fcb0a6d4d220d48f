// Does it hit, how hard, and what is left of it behind resistance and armour. What a hit leaves behind is in
// DefaultGameplayRule_AfterHit.cpp.
#include "character/CharacterDataCache.h"
#include "character/DefaultGameplayRule.h"
#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static constexpr float CERTAIN = 2;  // above every draw
static constexpr float MIN_HIT_CHANCE = 0.15f;
static constexpr float MAX_CRITICAL_DAMAGE_RATE = 3.75f;
static constexpr float MAX_BLOCKED_DAMAGE_RATE = 0.8f;

static const CharacterStats& StatsOf(const BaseCharacterEntity& character) {
  return CharacterDataCacheManager::GetCaches(character).stats;
}

// ---------------------------------------------------------------- the three draws

bool DefaultGameplayRule::RandomAttackHitOccurs(const Vector3&, BaseCharacterEntity* attacker,
                                                BaseCharacterEntity& damageReceiver, const DamageMap&, const HitWith&,
                                                int32_t, bool& isCritical, bool& isBlocked) {
  isCritical = isBlocked = false;
  if (!attacker) return true;
  engine::Random& random = engine::App::Current().random;
  isCritical = random.Value() <= GetCriticalChance(*attacker, damageReceiver);
  bool hits = random.Value() <= GetHitChance(*attacker, damageReceiver);
  if (!hits && isCritical) hits = alwaysHitWhenCriticalOccurs;
  isBlocked = random.Value() <= GetBlockChance(*attacker, damageReceiver);
  return hits;
}

float DefaultGameplayRule::GetHitChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) {
  const float accuracy = StatsOf(attacker).accuracy, evasion = StatsOf(damageReceiver).evasion;
  return accuracy == 0 || evasion == 0 ? CERTAIN : std::max((accuracy - evasion) / 100, MIN_HIT_CHANCE);
}
float DefaultGameplayRule::GetCriticalChance(BaseCharacterEntity& attacker, BaseCharacterEntity&) {
  return StatsOf(attacker).criRate;
}
float DefaultGameplayRule::GetBlockChance(BaseCharacterEntity&, BaseCharacterEntity& damageReceiver) {
  return StatsOf(damageReceiver).blockRate;
}

// ---------------------------------------------------------------- damage

float DefaultGameplayRule::RandomAttackDamage(const Vector3&, BaseCharacterEntity*, BaseCharacterEntity&,
                                              DamageElement*, MinMaxFloat damageAmount, const HitWith&,
                                              int32_t randomSeed) {
  return damageAmount.Random(randomSeed);
}
float DefaultGameplayRule::GetCriticalDamage(BaseCharacterEntity& attacker, BaseCharacterEntity&, float damage) {
  return damage * std::min(StatsOf(attacker).criDmgRate, MAX_CRITICAL_DAMAGE_RATE);
}
float DefaultGameplayRule::GetBlockDamage(BaseCharacterEntity&, BaseCharacterEntity& damageReceiver, float damage) {
  return damage - damage * std::min(StatsOf(damageReceiver).blockDmgRate, MAX_BLOCKED_DAMAGE_RATE);
}

float DefaultGameplayRule::GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors,
                                                        float damageAmount, DamageElement* damageElement) {
  if (!damageElement) damageElement = GameInstance::Singleton()->defaultDamageElement;
  if (!damageElement) return damageAmount;
  if (const float* resistance = resistances.Find(damageElement))
    damageAmount -= std::min(*resistance, damageElement->maxResistanceAmount) * damageAmount;
  // Armour of -100 and below would make it endless, or heal: a hundredfold is the most.
  if (const float* armor = armors.Find(damageElement)) damageAmount = damageAmount * 100 / std::max(*armor + 100, 1.0f);
  return damageAmount;
}

int32_t DefaultGameplayRule::GetTotalDamage(const Vector3&, const EntityInfo&, DamageableEntity&, float totalDamage,
                                            const HitWith&) {
  return engine::ToInt(totalDamage);
}

void DefaultGameplayRule::ApplyFallDamage(BaseCharacterEntity& character, const Vector3& lastGroundedPosition) {
  const Vector3 position = character.transform->Position();
  const float fallen = lastGroundedPosition.y - position.y;
  if (fallen <= 0 || fallen < fallDamageMinDistance || fallDamageMaxDistance <= 0) return;
  const auto maxHp = static_cast<float>(character.MaxHp());
  const float range = fallDamageMaxDistance - fallDamageMinDistance;
  // Without a range between harmless and deadly every such fall is deadly.
  const float damage = range == 0 ? maxHp : (fallen - fallDamageMinDistance) * maxHp / range;
  const int32_t totalDamage = std::max(0, engine::CeilToInt(damage));

  character.SetCurrentHp(engine::SaturateTo<int32_t>(int64_t{character.CurrentHp()} - totalDamage));
  character.ReceivedDamage(position, EntityInfo::Empty, nullptr, CombatAmountType::NormalDamage, totalDamage, {});
  if (character.IsDead()) character.ValidateRecovery(character.GetInfo());
}

}  // namespace Kalvora
