#include "inventory/CharacterSaveFiles.h"

#include <algorithm>
#include <unordered_map>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/object/App.h"
#include "inventory/KeptCharacter.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"

namespace Kalvora::PlayerCharacterDataExtension {

static constexpr std::string_view TAG = "PlayerCharacterData", ENDING = ".sav", SECRET = "secret", GAME = "guestIn";

struct CharacterSecrets {
  std::unordered_map<std::string, std::string> byId;
};
struct CharacterGames {
  std::unordered_map<std::string, std::string> byId;
};

// What the character's file keeps beside the character itself. Empty: nothing under that name.
static std::string SavedText(const std::string& id, std::string_view name) {
  std::string text;
  (void)SaveFiles().Read(id + std::string(ENDING), [&](const engine::SaveRecord& saved) {
    if (const auto* kept = saved.Get<std::string>(name)) text = *kept;
    return std::string();
  });
  return text;
}
static std::string& KnownSecret(const std::string& id) {  // its file is looked into once
  std::string& secret = engine::App::Current().Shared<CharacterSecrets>().byId[id];
  if (secret.empty()) secret = SavedText(id, SECRET);
  return secret;
}

std::string CharacterIdOf(std::string_view publicKey) {
  constexpr size_t LENGTH = 12;
  return engine::KeyFingerprint(publicKey, LENGTH, GenericUtils::ID_LETTERS);
}
std::string NewCharacterId() {
  const std::string secret = engine::NewSecret(), id = CharacterIdOf(engine::PublicKeyOf(secret));
  engine::App::Current().Shared<CharacterSecrets>().byId[id] = secret;  // until it is saved
  return id;
}

std::string SecretOf(const IPlayerCharacterData& character) {
  if (character.Id().empty()) return {};
  if (KnownSecret(character.Id()).empty()) SavePersistentCharacterData(character);
  return KnownSecret(character.Id());
}

std::string LastGameOf(const IPlayerCharacterData& character) { return SavedText(character.Id(), GAME); }
void SetCurrentGame(const IPlayerCharacterData& character, const std::string& game) {
  engine::App::Current().Shared<CharacterGames>().byId[character.Id()] = game;
}

void SavePersistentCharacterData(const IPlayerCharacterData& character) {
  if (character.Id().empty()) return;
  const std::string name = character.Id() + std::string(ENDING), path = SaveFiles().PathOf(name).native();
  engine::LogDebug(TAG, "Character Saving to: " + path);
  std::string& secret = KnownSecret(character.Id());
  if (secret.empty()) secret = engine::NewSecret();
  const auto record = ToSaveRecord(*AsItIsNow(character));
  record->Add(std::string(SECRET), secret);
  const std::string& game = engine::App::Current().Shared<CharacterGames>().byId[character.Id()];
  if (!game.empty()) record->Add(std::string(GAME), game);
  SaveFiles().Write(
      name, [record] { return record; }, [path] { engine::LogDebug(TAG, "Character Saved to: " + path); });
}

// Whether there is such a file, and it could be read.
static std::expected<bool, std::string> Load(IPlayerCharacterData& character, const std::string& name) {
  return SaveFiles().Read(name, [&character](const engine::SaveRecord& saved) {
    PlayerCharacterData read;
    std::string problem = FromSaveRecord(saved, read);
    if (problem.empty()) CloneTo(read, character);
    return problem;
  });
}

bool LoadPersistentCharacterDataById(IPlayerCharacterData& character, const std::string& id) {
  return Load(character, id + std::string(ENDING)).has_value();
}

void UpdatePersistentCharacterData(IPlayerCharacterData& character) {
  if (character.Id().empty() || character.LastUpdate() == 0) return;  // it begins here
  PlayerCharacterData saved;
  const bool isSaved = Load(saved, character.Id() + std::string(ENDING)).value_or(false);
  if (isSaved && saved.LastUpdate() != character.LastUpdate()) CloneTo(saved, character);
}
void TakePersistentCharacterData(const IPlayerCharacterData& character) {
  if (!character.Id().empty()) SaveFiles().Take(character.Id() + std::string(ENDING));
}

static bool IsCharacterFile(std::string_view name) {
  return name.size() > ENDING.size() && !name.contains("_world_") && !name.contains("_storage") &&
         !name.contains("_summon_buffs") && !name.contains("_people");
}

// Whether a file is the one that its character would be saved to, or no other one is. A copied file may have the id of
// another file's character: playing it would overwrite that file, and deleting it delete the other one.
static bool HasItsOwnFile(const IPlayerCharacterData& character, const std::string& name,
                          const std::vector<std::string>& names) {
  const std::string own = character.Id() + std::string(ENDING);
  return name == own || (IsCharacterFile(own) && !std::ranges::binary_search(names, own));
}

std::vector<std::shared_ptr<PlayerCharacterData>> LoadAllPersistentCharacterData(std::vector<std::string>* damaged) {
  const std::string folder = SaveFiles().PathOf("").native();
  engine::LogInfo(TAG, "Characters loading from: " + folder);
  std::vector<std::shared_ptr<PlayerCharacterData>> characters;
  const std::vector<std::string> names = SaveFiles().Names();
  for (const std::string& name : names) {
    if (!IsCharacterFile(name)) continue;
    auto character = std::make_shared<PlayerCharacterData>();
    const auto isLoaded = Load(*character, name);
    if (!isLoaded && damaged) damaged->push_back(SaveFiles().PathOf(name).native());
    if (!isLoaded.value_or(false)) continue;
    if (HasItsOwnFile(*character, name, names)) characters.push_back(std::move(character));
    else engine::LogInfo(TAG, engine::Str(name, " is left out: another file has the name of its character"));
  }
  engine::LogInfo(TAG, "Characters loaded from: " + folder);
  return characters;
}

void DeletePersistentCharacterData(const std::string& id) {
  if (id.empty()) return engine::LogWarning(TAG, "Cannot delete character: character id is empty");
  SaveFiles().Delete(id + std::string(ENDING));
  engine::App::Current().Shared<CharacterSecrets>().byId.erase(id);
}

void DeletePersistentCharacterData(const IPlayerCharacterData* character) {
  if (!character) return engine::LogWarning(TAG, "Cannot delete character: character data is empty");
  DeletePersistentCharacterData(character->Id());
}

}  // namespace Kalvora::PlayerCharacterDataExtension
