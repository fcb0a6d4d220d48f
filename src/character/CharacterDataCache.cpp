#include "character/CharacterDataCache.h"

#include "core/Ranges.h"
#include "core/Unbuilt.h"

namespace Kalvora {

void CharacterDataCache::MakeCache(const ICharacterData& character) { Unbuilt(); }
void CharacterDataCache::UpdateAppliedAilments(const Buff& buff) { Unbuilt(); }
float CharacterDataCache::GetAttribute(int32_t dataId) const { return Unbuilt(); }
int16_t CharacterDataCache::GetSkill(int32_t dataId) const { return Unbuilt(); }
float CharacterDataCache::GetResistance(int32_t dataId) const { return Unbuilt(); }
float CharacterDataCache::GetArmor(int32_t dataId) const { return Unbuilt(); }
MinMaxFloat CharacterDataCache::GetIncreaseDamage(int32_t dataId) const { return Unbuilt(); }
int32_t CharacterDataCache::GetEquipmentSet(int32_t dataId) const { return Unbuilt(); }
float CharacterDataCache::GetAttribute(std::string_view id) const { return Unbuilt(); }
int16_t CharacterDataCache::GetSkill(std::string_view id) const { return Unbuilt(); }
float CharacterDataCache::GetResistance(std::string_view id) const { return Unbuilt(); }
float CharacterDataCache::GetArmor(std::string_view id) const { return Unbuilt(); }
MinMaxFloat CharacterDataCache::GetIncreaseDamage(std::string_view id) const { return Unbuilt(); }
int32_t CharacterDataCache::GetEquipmentSet(std::string_view id) const { return Unbuilt(); }

// ---------------------------------------------------------------------------------------------- the cache of a
// character

CharacterDataCache& CharacterDataCacheManager::GetCaches(const ICharacterData& character) {
  if (!character.dataCache_) character.dataCache_ = std::make_shared<CharacterDataCache>();
  character.dataCache_->MakeCache(character);
  return *character.dataCache_;
}

void CharacterDataCacheManager::MarkToMakeCaches(const ICharacterData& character) {
  if (character.dataCache_) character.dataCache_->isRecaching = true;
}

}  // namespace Kalvora
