#include "gamedata/MonsterCharacter.h"

#include "combat/Buff.h"
#include "core/Amounts.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "entities/DamageInfo.h"
#include "gamedata/AimPosition.h"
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

const CharacterStatsIncremental& MonsterCharacter::Stats() const { return Neutral<const CharacterStatsIncremental>(); }
const std::vector<AttributeIncremental>& MonsterCharacter::Attributes() const {
  return Neutral<const std::vector<AttributeIncremental>>();
}
const std::vector<ResistanceIncremental>& MonsterCharacter::Resistances() const {
  return Neutral<const std::vector<ResistanceIncremental>>();
}
const std::vector<ArmorIncremental>& MonsterCharacter::Armors() const {
  return Neutral<const std::vector<ArmorIncremental>>();
}
const DamageIncremental& MonsterCharacter::DamageAmount() const { return Neutral<const DamageIncremental>(); }
const IncrementalMinMaxInt& MonsterCharacter::AdjustedRandomExp() const {
  return Neutral<const IncrementalMinMaxInt>();
}
const IncrementalMinMaxInt& MonsterCharacter::AdjustedRandomGold() const {
  return Neutral<const IncrementalMinMaxInt>();
}
const SkillMap& MonsterCharacter::CacheSkillLevels() const { return Neutral<const SkillMap>(); }
bool MonsterCharacter::Validate() { return Unbuilt(); }
void MonsterCharacter::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
