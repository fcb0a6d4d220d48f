// The characters of a game without a server: each is a file named by its id. It contains a private key, with which the
// player's program signs the challenges of LAN hosts (engine/base/Signatures.h). The key is stored nowhere else and
// never shown. The id is derived from the public key, so no other player can use it; ids of old characters aren't.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora::PlayerCharacterDataExtension {

void SavePersistentCharacterData(const IPlayerCharacterData& character);  // nothing for one without an id
// False, with a line in the log, when there is a file that can't be read. Without a file the character stays as it is.
[[nodiscard]] bool LoadPersistentCharacterDataById(IPlayerCharacterData& character, const std::string& id);
// As its file has it now, if another program has played with it since.
void UpdatePersistentCharacterData(IPlayerCharacterData& character);
void TakePersistentCharacterData(const IPlayerCharacterData& character);  // another program that plays it saves no more
// Those that can't be read are left out; damaged gets the paths of their files.
std::vector<std::shared_ptr<PlayerCharacterData>> LoadAllPersistentCharacterData(
    std::vector<std::string>* damaged = nullptr);
std::string NewCharacterId();  // for one that is about to begin
std::string CharacterIdOf(std::string_view publicKey);
std::string SecretOf(const IPlayerCharacterData& character);  // which is saved, if its file has none yet
// The game in which it was a guest when it was saved last, named by that host's challenge. Empty: it played at home.
std::string LastGameOf(const IPlayerCharacterData& character);
void SetCurrentGame(const IPlayerCharacterData& character, const std::string& game);  // is saved with it from now on
void DeletePersistentCharacterData(const std::string& id);  // its storage and its creatures' buffs stay
void DeletePersistentCharacterData(const IPlayerCharacterData* character);

}  // namespace Kalvora::PlayerCharacterDataExtension
