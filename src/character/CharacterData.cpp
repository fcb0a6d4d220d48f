#include "character/CharacterData.h"

#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"

namespace Kalvora {

CharacterData::CharacterData() : changed_([this] { MarkChanged(); }) {}

void CharacterData::MarkChanged() const { CharacterDataCacheManager::MarkListChange(*this); }

EquipWeaponsPtr CharacterData::EquipWeapons() const {
  return weaponSets_.HasIndex(weaponSet_) ? weaponSets_[weaponSet_] : std::make_shared<class EquipWeapons>();
}

void CharacterData::SetEquipWeapons(EquipWeaponsPtr weapons) {
  CharacterDataExtension::FillWeaponSetsIfNeeded(*this, weaponSet_);
  if (weaponSets_.HasIndex(weaponSet_))
    weaponSets_.Set(weaponSet_, std::move(weapons));  // else a client, which may not add it
}

void PlayerCharacterData::Serialize(ByteWriter& writer) const {
  PlayerCharacterDataExtension::SerializeCharacterData(*this, writer);
}
void PlayerCharacterData::Deserialize(ByteReader& reader) {
  PlayerCharacterDataExtension::DeserializeCharacterData(*this, reader);
}

}  // namespace Kalvora
