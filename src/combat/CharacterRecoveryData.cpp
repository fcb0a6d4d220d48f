#include "combat/CharacterRecoveryData.h"

#include "character/CharacterBuff.h"
#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

void CharacterRecoveryData::Setup(const CharacterBuff& buff) {
  const CharacterBuff::Cache& gives = buff.MakeCache();
  const CharacterDataCache& caches = characterEntity_.Caches();
  totalDamageOverTime = 0;
  damageOverTimes = gives.damageOverTimes;
  for (const auto& [element, amount] : damageOverTimes) {
    const float rolled = amount.Random(engine::App::Current().random.Range(0, 255));
    DamageElement& hurts = element ? *element : *GameInstance::Singleton()->defaultDamageElement;
    totalDamageOverTime += hurts.GetDamageReducedByResistance(caches.resistances, caches.armors, rolled);
  }
  const auto add = [](int32_t amount, float& recoverying, float& decreasing) {
    (amount > 0 ? recoverying : decreasing) += std::abs(static_cast<float>(amount));
  };
  add(gives.recoveryHp, recoveryingHp, decreasingHp);
  add(gives.recoveryMp, recoveryingMp, decreasingMp);
  add(gives.recoveryStamina, recoveryingStamina, decreasingStamina);
  add(gives.recoveryFood, recoveryingFood, decreasingFood);
  add(gives.recoveryWater, recoveryingWater, decreasingWater);
}

// Takes the whole points out of what has gathered. Parts of a total add up to it, rounding errors notwithstanding.
static int32_t TakeWhole(float& gathered) {
  constexpr float ALMOST = 1e-3f;
  const int32_t whole = std::max(0, engine::ToInt(gathered + ALMOST));
  gathered -= static_cast<float>(whole);
  return whole;
}

void CharacterRecoveryData::Apply(float rate) {
  BaseCharacterEntity& character = characterEntity_;
  float* next = gathered_;
  // Nothing gathers while a vital is full, or empty.
  const auto flow = [&](bool isOpen, float amount, void (BaseCharacterEntity::*tell)(const EntityInfo&, int32_t)) {
    float& gathered = *next++;
    if (!isOpen) return;
    gathered = std::max(0.0f, gathered + amount * rate);  // a curse on recovery leaves no debt behind
    if (const int32_t whole = TakeWhole(gathered)) (character.*tell)(instigator_, whole);
  };
  using Character = BaseCharacterEntity;
  flow(character.CurrentHp() < character.MaxHp(), recoveryingHp, &Character::OnBuffHpRecovery);
  flow(character.CurrentHp() > 0, decreasingHp, &Character::OnBuffHpDecrease);
  flow(character.CurrentMp() < character.MaxMp(), recoveryingMp, &Character::OnBuffMpRecovery);
  flow(character.CurrentMp() > 0, decreasingMp, &Character::OnBuffMpDecrease);
  flow(character.CurrentStamina() < character.MaxStamina(), recoveryingStamina, &Character::OnBuffStaminaRecovery);
  flow(character.CurrentStamina() > 0, decreasingStamina, &Character::OnBuffStaminaDecrease);
  flow(character.CurrentFood() < character.MaxFood(), recoveryingFood, &Character::OnBuffFoodRecovery);
  flow(character.CurrentFood() > 0, decreasingFood, &Character::OnBuffFoodDecrease);
  flow(character.CurrentWater() < character.MaxWater(), recoveryingWater, &Character::OnBuffWaterRecovery);
  flow(character.CurrentWater() > 0, decreasingWater, &Character::OnBuffWaterDecrease);
  character.ValidateRecovery(instigator_);
  if (character.IsDead()) return;

  float& gathered = *next;
  gathered += totalDamageOverTime * rate;
  const int32_t damage = TakeWhole(gathered);
  if (damage == 0) return;
  character.SetCurrentHp(character.CurrentHp() - damage);
  character.ReceivedDamage(character.transform->Position(), instigator_, &damageOverTimes,
                           CombatAmountType::NormalDamage, damage, {});
}

}  // namespace Kalvora
