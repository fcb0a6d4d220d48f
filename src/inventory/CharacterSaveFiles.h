// The characters of a game without a server: each is a file named by its id.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora::PlayerCharacterDataExtension {

void SavePersistentCharacterData(const IPlayerCharacterData& character);  // nothing for one without an id
// False, with a line in the log, when there is a file that can't be read. Without a file the character stays as it is.
[[nodiscard]] bool LoadPersistentCharacterDataById(IPlayerCharacterData& character, const std::string& id);
std::vector<std::shared_ptr<PlayerCharacterData>> LoadAllPersistentCharacterData();  // but those that can't be read
void DeletePersistentCharacterData(const std::string& id);  // its storage and its creatures' buffs stay
void DeletePersistentCharacterData(const IPlayerCharacterData* character);

}  // namespace Kalvora::PlayerCharacterDataExtension
