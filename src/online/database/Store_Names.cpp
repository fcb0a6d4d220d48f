// An in-memory index of all names of characters and guilds: a database scans 600,000 of them for up to 200 ms, and all
// requests wait.
#include "core/GameInstance.h"
#include "engine/base/NameRules.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "online/database/DatabaseStore.h"
#include "world/buildings/StorageEntity.h"

namespace Kalvora::MMO {

// ---------------------------------------------------------------- search by a part of the name: a line each

void DatabaseStore::ReadNames() {
  names_ = "\n";
  hasNames_ = true;
  for (std::string last;;) {
    RowsReader rows = Run("SELECT nameKey FROM characters WHERE nameKey > ? ORDER BY nameKey LIMIT 10000", {last});
    if (!rows.HasRows()) return;
    while (rows.Read()) names_ += (last = rows.GetString(0)) + '\n';
  }
}
void DatabaseStore::ForgetName(const std::string& nameKey) {
  if (const size_t at = names_.find(engine::Str('\n', nameKey, '\n')); at != std::string::npos)
    names_.erase(at, nameKey.size() + 1);
}

// ---------------------------------------------------------------- search for confusable names

void DatabaseStore::ReadLooks() {
  const auto read = [this](Looks& looks, std::string_view sql) {
    looks.clear();
    for (std::string last;;) {
      RowsReader rows = Run(sql, {last});
      if (!rows.HasRows()) return;
      while (rows.Read()) AddLook(looks, last = rows.GetString(0));
    }
  };
  read(characterLooks_,
       "SELECT characterName FROM characters WHERE characterName > ? ORDER BY characterName LIMIT 10000");
  read(guildLooks_, "SELECT guildName FROM guilds WHERE guildName > ? ORDER BY guildName LIMIT 10000");
}
void DatabaseStore::AddLook(Looks& looks, const std::string& name) {
  looks.emplace(engine::ConfusableSkeleton(name), KeyOf(name));
}

// The keys under which the tables may have the name itself and confusable ones. Some of them may have been deleted.
std::set<std::string> DatabaseStore::KeysLike(const Looks& looks, const std::string& name) {
  std::set<std::string> keys{KeyOf(name)};
  for (auto [at, end] = looks.equal_range(engine::ConfusableSkeleton(name)); at != end; ++at) keys.insert(at->second);
  return keys;
}

// Castles and chests send letters, too. A player with such a name could impersonate them.
static bool WritesLetters(const std::string& name) {
  const auto isCalledSo = [&](const std::string& title, const std::vector<LanguageData>& inOtherLanguages) {
    return engine::AreConfusable(name, title) || std::ranges::any_of(inOtherLanguages, [&](const LanguageData& other) {
             return engine::AreConfusable(name, other.value);
           });
  };
  for (const auto& [id, map] : GameInstance::MapInfos())
    if (engine::Cast<GuildWar::GuildWarMapInfo>(map) && isCalledSo(map->defaultTitle, map->languageSpecificTitles))
      return true;
  for (const auto& [id, building] : GameInstance::BuildingEntities())
    if (engine::Cast<StorageEntity>(building.Get()) && isCalledSo(building->entityTitle, building->entityTitles))
      return true;
  return false;
}

FindCharacterNameResp DatabaseStore::FindCharacterName(const FindCharacterNameReq& asked) {
  int64_t found = WritesLetters(asked.CharacterName);
  for (const std::string& key : KeysLike(characterLooks_, asked.CharacterName))
    found += Run("SELECT id FROM characters WHERE nameKey = ?", {key}).RowCount();
  return {found};
}
FindGuildNameResp DatabaseStore::FindGuildName(const FindGuildNameReq& asked) {
  int64_t found = 0;
  for (const std::string& key : KeysLike(guildLooks_, asked.GuildName))
    found += Run("SELECT id FROM guilds WHERE nameKey = ?", {key}).RowCount();
  return {found};
}

}  // namespace Kalvora::MMO
