// A timed effect as designers describe it, good or bad: of a skill, a potion, a guild skill, a status effect. On a
// character it is a CharacterBuff. Every amount grows with the buff's level.
#pragma once

#include <map>

#include "core/EntityInfo.h"
#include "gamedata/Bonus.h"

namespace Kalvora {

enum class AilmentPresets : uint8_t { None, Stun, Mute, Freeze };

struct Buff {
  IncrementalFloat duration;  // seconds; 0 or less: at once
  IncrementalInt recoveryHp;  // over the whole duration; negative takes away
  IncrementalInt recoveryMp;
  IncrementalInt recoveryStamina;
  IncrementalInt recoveryFood;
  IncrementalInt recoveryWater;
  CharacterStatsIncremental increaseStats;
  CharacterStatsIncremental increaseStatsRate;
  std::vector<AttributeIncremental> increaseAttributes;
  std::vector<AttributeIncremental> increaseAttributesRate;
  std::vector<ResistanceIncremental> increaseResistances;
  std::vector<ArmorIncremental> increaseArmors;
  std::vector<DamageIncremental> increaseDamages;
  std::vector<DamageIncremental> damageOverTimes;
  AilmentPresets ailment = AilmentPresets::None;
  bool disallowMove = false;
  bool disallowAttack = false;
  bool disallowUseSkill = false;
  bool disallowUseItem = false;
  bool freezeAnimation = false;
  bool isHide = false;
  bool muteFootstepSound = false;
  std::vector<StatusEffectApplying> selfStatusEffectsWhenAttacking;
  std::vector<StatusEffectApplying> enemyStatusEffectsWhenAttacking;
  std::vector<StatusEffectApplying> selfStatusEffectsWhenAttacked;
  std::vector<StatusEffectApplying> enemyStatusEffectsWhenAttacked;
  std::vector<Ref<GameEffect>> effects;
  bool isExtendDuration = false;  // given again it lasts longer, instead of stacking
  IncrementalInt maxStack;
  bool doNotRemoveOnDead = false;
  mutable std::map<int16_t, Gift> gifts;  // by level: BuffExtension::GetGift
  static void Describe(ClassBuilder<Buff>& buff);

  static const Buff Empty;
  void PrepareRelatesData() const;
};

// What a buff comes to at a level.
class BuffExtension {
 public:
  static Bonus GetIncreases(const Buff& buff, int16_t level);
  static const Gift& GetGift(const Buff& buff, int16_t level);  // the same, for totals; worked out once
  static float GetDuration(const Buff& buff, int16_t level) { return buff.duration.GetAmount(level); }
  static int32_t GetRecoveryHp(const Buff& buff, int16_t level) { return buff.recoveryHp.GetAmount(level); }
  static int32_t GetRecoveryMp(const Buff& buff, int16_t level) { return buff.recoveryMp.GetAmount(level); }
  static int32_t GetRecoveryStamina(const Buff& buff, int16_t level) { return buff.recoveryStamina.GetAmount(level); }
  static int32_t GetRecoveryFood(const Buff& buff, int16_t level) { return buff.recoveryFood.GetAmount(level); }
  static int32_t GetRecoveryWater(const Buff& buff, int16_t level) { return buff.recoveryWater.GetAmount(level); }
  static int32_t GetMaxStack(const Buff& buff, int16_t level) { return buff.maxStack.GetAmount(level); }
  static DamageMap GetDamageOverTimes(const Buff& buff, int16_t level);

  static void ApplySelfStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
  static void ApplyEnemyStatusEffectsWhenAttacking(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                   BaseCharacterEntity* target);
  static void ApplySelfStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                 BaseCharacterEntity* target);
  static void ApplyEnemyStatusEffectsWhenAttacked(const Buff& buff, int16_t level, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
};

}  // namespace Kalvora
