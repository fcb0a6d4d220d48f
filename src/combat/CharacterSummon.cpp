#include "combat/CharacterSummon.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"

namespace Kalvora {

const SkillSummon SkillSummon::Empty{};
const CharacterSummonPtr CharacterSummon::Empty = std::make_shared<CharacterSummon>();

void SkillSummon::Describe(ClassBuilder<SkillSummon>& summon) {
  summon.Fields<&SkillSummon::monsterEntity, &SkillSummon::duration, &SkillSummon::amountEachTime,
                &SkillSummon::maxStack, &SkillSummon::level>();
}

CharacterSummonPtr CharacterSummon::Create(SummonType type, int32_t dataId) { return Unbuilt(); }
void CharacterSummon::Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp) {
  Unbuilt();
}
void CharacterSummon::UnSummon(BaseCharacterEntity& summoner) { Unbuilt(); }
void CharacterSummon::Serialize(ByteWriter& writer) const { Unbuilt(); }
void CharacterSummon::Deserialize(ByteReader& reader) { Unbuilt(); }
const CharacterSummon::Cache& CharacterSummon::MakeCache() const { return Neutral<const CharacterSummon::Cache>(); }

}  // namespace Kalvora
