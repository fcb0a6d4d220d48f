// The creatures that a skill calls, and those that an add-on makes.
#pragma once

#include "core/Ranges.h"

namespace Kalvora {

// What a skill calls, by its level.
struct SkillSummon {
  Ref<BaseMonsterCharacterEntity> monsterEntity;
  IncrementalFloat duration;
  IncrementalInt amountEachTime;
  IncrementalInt maxStack;
  IncrementalShort level;
  static void Describe(ClassBuilder<SkillSummon>& summon);
  static const SkillSummon Empty;
};

// Creatures that an add-on makes.
class ICustomSummonManager {
 public:
  virtual ~ICustomSummonManager() = default;
  virtual Ref<BaseMonsterCharacterEntity> GetPrefab(int32_t dataId) = 0;
  virtual void UnSummon(CharacterSummon& summon) = 0;
};

}  // namespace Kalvora
