// The characters of a game without a server: each is a file named by its id. With it stands a secret, by which its
// player proves to friends who host games that it is his (engine/base/Signatures.h). Nothing else ever holds or shows
// it. The id follows from its public key, so no other player can take it; only ids of old characters don't.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora::PlayerCharacterDataExtension {

void SavePersistentCharacterData(const IPlayerCharacterData& character);  // nothing for one without an id
// False, with a line in the log, when there is a file that can't be read. Without a file the character stays as it is.
[[nodiscard]] bool LoadPersistentCharacterDataById(IPlayerCharacterData& character, const std::string& id);
// As its file has it now, if another program has played with it since.
void UpdatePersistentCharacterData(IPlayerCharacterData& character);
void TakePersistentCharacterData(const IPlayerCharacterData& character);  // another program that plays it saves no more
std::vector<std::shared_ptr<PlayerCharacterData>> LoadAllPersistentCharacterData();  // but those that can't be read
std::string NewCharacterId();                                                        // for one that is about to begin
std::string CharacterIdOf(std::string_view publicKey);
std::string SecretOf(const IPlayerCharacterData& character);  // which is saved, if its file has none yet
void DeletePersistentCharacterData(const std::string& id);    // its storage and its creatures' buffs stay
void DeletePersistentCharacterData(const IPlayerCharacterData* character);

}  // namespace Kalvora::PlayerCharacterDataExtension
