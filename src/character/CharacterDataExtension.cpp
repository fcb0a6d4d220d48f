#include "character/CharacterDataExtension.h"

#include "core/Unbuilt.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/AimPosition.h"

namespace Kalvora::CharacterDataExtension {

Ref<BaseCharacterEntity> GetEntityPrefab(const ICharacterData& character) { return Unbuilt(); }
BaseCharacterModel* InstantiateModel(const ICharacterData& character, GameObject* parent) { return Unbuilt(); }
int32_t GetNextLevelExp(const ICharacterData& character) { return Unbuilt(); }
void FillWeaponSetsIfNeeded(ICharacterData& character, uint8_t equipWeaponSet) { Unbuilt(); }
void ApplyStatusEffect(const std::vector<StatusEffectApplying>& statusEffects, int16_t level, const EntityInfo& applier,
                       BaseCharacterEntity* target) {
  Unbuilt();
}
OrderedMap<int32_t, int16_t> ToAttributeAmountDictionary(const RecordList<CharacterAttributePtr>& list) {
  return Unbuilt();
}
OrderedMap<int32_t, int16_t> ToSkillLevelDictionary(const RecordList<CharacterSkillPtr>& list) { return Unbuilt(); }
std::vector<CharacterAttributePtr> ToCharacterAttributes(const OrderedMap<int32_t, int16_t>& amounts) {
  return Unbuilt();
}
std::vector<CharacterSkillPtr> ToCharacterSkills(const OrderedMap<int32_t, int16_t>& levels) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
