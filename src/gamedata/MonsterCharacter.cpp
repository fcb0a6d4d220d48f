#include "gamedata/MonsterCharacter.h"

#include <cmath>

#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/ItemDropTable.h"

namespace Kalvora {

static const engine::Register<MonsterCharacter> registered;

void MonsterCharacter::Describe(ClassBuilder<MonsterCharacter>& monster) {
  monster.Fields<&MonsterCharacter::defaultLevel, &MonsterCharacter::characteristic, &MonsterCharacter::allyId,
                 &MonsterCharacter::wanderMoveSpeed, &MonsterCharacter::visualRange, &MonsterCharacter::skills,
                 &MonsterCharacter::summonerBuff, &MonsterCharacter::damageInfo, &MonsterCharacter::damageAmount,
                 &MonsterCharacter::moveSpeedRateWhileAttacking, &MonsterCharacter::randomExp,
                 &MonsterCharacter::randomGold, &MonsterCharacter::randomCurrencies, &MonsterCharacter::randomItems,
                 &MonsterCharacter::itemDropTables, &MonsterCharacter::maxDropItems, &MonsterCharacter::randomExpMin,
                 &MonsterCharacter::randomExpMax, &MonsterCharacter::randomGoldMin, &MonsterCharacter::randomGoldMax,
                 &MonsterCharacter::itemDropTable>();
}

// ---------------------------------------------------------------- by level

// Moves the base from defaultLevel to level 1, where every amount by level begins.
const MonsterCharacter::Adjusted& MonsterCharacter::GetAdjusted() const {
  if (adjusted_) return *adjusted_;
  const auto levels = static_cast<float>(1 - defaultLevel);
  Adjusted& to =
      adjusted_.emplace(Adjusted{stats, attributes, resistances, armors, damageAmount, randomExp, randomGold});
  const auto adjust = [levels](auto& amount) {
    amount.baseAmount = amount.baseAmount + amount.amountIncreaseEachLevel * levels;
  };
  const auto adjustToWhole = [&adjust](IncrementalFloat& amount) {
    adjust(amount);
    amount.baseAmount = std::trunc(amount.baseAmount);
  };
  to.stats.baseStats += to.stats.statsIncreaseEachLevel * levels;
  for (AttributeIncremental& attribute : to.attributes) adjust(attribute.amount);
  for (ResistanceIncremental& resistance : to.resistances) adjustToWhole(resistance.amount);
  for (ArmorIncremental& armor : to.armors) adjustToWhole(armor.amount);
  adjust(to.damageAmount.amount);
  adjust(to.exp);
  adjust(to.gold);
  return to;
}

const CharacterStatsIncremental& MonsterCharacter::Stats() const { return IsAdjusted() ? GetAdjusted().stats : stats; }
const std::vector<AttributeIncremental>& MonsterCharacter::Attributes() const {
  return IsAdjusted() ? GetAdjusted().attributes : attributes;
}
const std::vector<ResistanceIncremental>& MonsterCharacter::Resistances() const {
  return IsAdjusted() ? GetAdjusted().resistances : resistances;
}
const std::vector<ArmorIncremental>& MonsterCharacter::Armors() const {
  return IsAdjusted() ? GetAdjusted().armors : armors;
}
const DamageIncremental& MonsterCharacter::DamageAmount() const {
  return IsAdjusted() ? GetAdjusted().damageAmount : damageAmount;
}
const IncrementalMinMaxInt& MonsterCharacter::AdjustedRandomExp() const {
  return IsAdjusted() ? GetAdjusted().exp : randomExp;
}
const IncrementalMinMaxInt& MonsterCharacter::AdjustedRandomGold() const {
  return IsAdjusted() ? GetAdjusted().gold : randomGold;
}

// ---------------------------------------------------------------- as game data

const SkillMap& MonsterCharacter::CacheSkillLevels() const {
  if (!skillLevels_) GameDataHelpers::CombineSkills(skillLevels_.emplace(), skills);
  return *skillLevels_;
}

bool MonsterCharacter::Validate() {
  bool hasChanges = BaseCharacter::Validate();
  const auto move = [&](int32_t& min, int32_t& max, IncrementalMinMaxInt& to) {
    if (min == 0 && max == 0) return;
    if (to.baseAmount == MinMaxInt{} && to.amountIncreaseEachLevel == MinMaxInt{}) to.baseAmount = {min, max};
    min = max = 0;
    hasChanges = true;
  };
  move(randomExpMin, randomExpMax, randomExp);
  move(randomGoldMin, randomGoldMax, randomGold);
  if (itemDropTable) {
    itemDropTables.push_back(std::exchange(itemDropTable, nullptr));
    hasChanges = true;
  }
  return hasChanges;
}

void MonsterCharacter::PrepareRelatesData() {
  BaseCharacter::PrepareRelatesData();
  damageInfo.PrepareRelatesData();
  GameInstance::AddItems(CacheRandomItems());
  GameInstance::AddCurrencies(CacheRandomCurrencies());
}

}  // namespace Kalvora
