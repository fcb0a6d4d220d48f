#include <algorithm>

#include "engine/object/App.h"
#include "online/database/DatabaseStore.h"
#include "online/database/StoredRecords.h"

namespace Kalvora::MMO {

static double Now() { return engine::App::Current().time.realTime; }

// ---------------------------------------------------------------- heartbeats of map servers

void DatabaseStore::Awake() { awakeSince_ = Now(); }
void DatabaseStore::Hear(const std::string& session) { sessions_[session].heardAt = Now(); }

bool DatabaseStore::IsSilent(const std::string& session) const {
  const auto found = sessions_.find(session);
  const double heardAt = found == sessions_.end() ? 0 : found->second.heardAt;
  return Now() - std::max(heardAt, awakeSince_) > TAKEN_SECONDS;
}

DatabaseStore::Session& DatabaseStore::FindSession(const SaveTransaction& asked) {
  if (asked.Session.empty() || asked.Number < 1) throw StoreRefusal("the request names no caller");
  Session& session = sessions_[asked.Session];
  if (!session.isKnown) {  // since the service began
    RowsReader rows = Run("SELECT answeredBelow FROM sessions WHERE id = ?", {asked.Session});
    if (rows.Read()) session.answeredBelow = session.forgottenBelow = rows.GetInt64(0);
    session.isKnown = true;
  }
  session.answeredBelow = std::max(session.answeredBelow, asked.AnsweredBelow);
  if (asked.Number < session.answeredBelow) throw StoreRefusal("it has been answered long ago");
  return session;
}

void DatabaseStore::ForgetAnswers(const SaveTransaction& asked) {
  Session& session = sessions_[asked.Session];
  constexpr int64_t AT_ONCE = 64;
  if (session.answeredBelow < session.forgottenBelow + AT_ONCE) return;
  session.forgottenBelow = session.answeredBelow;
  Run("DELETE FROM answers WHERE session = ? AND number < ?", {asked.Session, session.answeredBelow});
  Run("REPLACE INTO sessions (id, answeredBelow, lastDay) VALUES (?, ?, ?)",
      {asked.Session, session.answeredBelow, Today()});
}

// ---------------------------------------------------------------- idempotent requests

bool DatabaseStore::Do(const Together& together, ByteWriter& answer, PendingGrant& given) {
  const SaveTransaction& asked = together.asked;
  FindSession(asked);
  RowsReader done = Run("SELECT answer FROM answers WHERE session = ? AND number = ?", {asked.Session, asked.Number});
  if (done.Read()) {
    if (std::holds_alternative<std::monostate>(done.GetObject(0))) return together.again(answer);
    engine::ByteReader remembered(done.GetBlob(0));
    engine::ReadWire(remembered, given);
    answer.WriteBytes(remembered.ReadBytes(remembered.Left()));
    return true;
  }

  struct Doing {
    explicit Doing(DatabaseStore& store) : store(store) {}
    ~Doing() { store.together_ = nullptr, store.given_ = nullptr; }
    DatabaseStore& store;
  } const doing(*this);
  together_ = &asked;
  TakeAndSave(asked);
  given = asked.Gives;
  if (!given.CharacterId.empty()) given_ = &given;
  if (!together.work(answer)) return false;
  if (given_) WriteDue(asked, given);
  for (const std::string& id : asked.Leaves)
    Run("UPDATE characters SET keeper = '' WHERE id = ? AND keeper = ?", {id, asked.Session});
  if (asked.LeavesAll) {
    Run("UPDATE characters SET keeper = '' WHERE keeper = ?", {asked.Session});
    Run("UPDATE maps SET keeper = '' WHERE keeper = ?", {asked.Session});
  }

  if (together.again && asked.ChangesNothing()) return true;  // idempotent anyway: needs no write
  SqlValue remembered;
  if (!together.again) {
    ByteWriter writer;
    engine::WriteWire(writer, given);
    writer.WriteBytes(answer.Bytes());
    remembered = writer.Take();
  }
  Run("INSERT INTO answers (session, number, answer, lastDay) VALUES (?, ?, ?, ?)",
      {asked.Session, asked.Number, remembered, Today()});
  ForgetAnswers(asked);
  return true;
}

bool DatabaseStore::SaveAll(const std::vector<const SaveTransaction*>& saves) {
  std::vector<SqlRow> answers;
  for (const SaveTransaction* asked : saves) {
    FindSession(*asked);
    answers.push_back({asked->Session, asked->Number, Today()});
  }
  database_.RunForEach("INSERT INTO answers (session, number, lastDay) VALUES (?, ?, ?)", answers);
  if (!SaveCharacters(saves)) return false;
  for (const SaveTransaction* asked : saves) ForgetAnswers(*asked);
  return true;
}

void DatabaseStore::TakeAndSave(const SaveTransaction& asked) {
  std::vector<std::string> taken;
  for (const std::string& id : asked.Takes) TakeCharacter(id, taken);
  if (!asked.TakesMap.empty()) TakeMap(asked.TakesMap, taken);
  for (const PlayerCharacterPtr& character : asked.Characters) SaveCharacter(*character, taken);
  for (const SavedSummonBuffs& each : asked.SummonBuffs) SaveSummonBuffs(each, taken);
  if (!asked.MapName.empty()) SaveMap(asked, taken);
  else if (!asked.Buildings.empty() || !asked.GoneBuildings.empty() || !asked.Storages.empty() ||
           !asked.ForOwners.empty())
    throw StoreRefusal("it doesn't say on which map these buildings are");
  if (const std::string& id = asked.Gives.CharacterId; !id.empty() && !Sent(id)) {
    const std::string leaseHolder = Find("character", "SELECT keeper FROM characters WHERE id = ?", {id}).GetString(0);
    if (leaseHolder != asked.Session) taken.push_back("character:" + id);
  }
  std::ranges::sort(taken);
  const auto [rest, end] = std::ranges::unique(taken);
  taken.erase(rest, end);
  if (!taken.empty()) throw StoreRefusal(taken);
  for (const int64_t number : asked.Received)
    Run("DELETE FROM dues WHERE session = ? AND number = ?", {asked.Session, number});
}

const PlayerCharacterData* DatabaseStore::Sent(const std::string& characterId) const {
  for (const PlayerCharacterPtr& character : together_->Characters)
    if (character->Id() == characterId) return character.get();
  return nullptr;
}

// ---------------------------------------------------------------- pending grants

void DatabaseStore::WriteDue(const SaveTransaction& asked, const PendingGrant& due) {
  if (due.Gold == 0 && due.Items.empty() && due.Currencies.empty()) return;
  Run("INSERT INTO dues (session, number, characterId, gold, items, currencies) VALUES (?, ?, ?, ?, ?, ?)",
      {asked.Session, asked.Number, due.CharacterId, due.Gold, Pack(due.Items), Pack(due.Currencies)});
}

void DatabaseStore::PutDuesInto(const std::string& characterId) {
  RowsReader rows = Run("SELECT gold, items, currencies FROM dues WHERE characterId = ?", {characterId});
  if (!rows.HasRows()) return;
  const PlayerCharacterPtr character = Character(Find("character", "SELECT * FROM heroes WHERE id = ?", {characterId}));
  while (rows.Read()) {
    PendingGrant due{.Gold = rows.GetInt32("gold")};
    if (!Unpack(rows.GetBlob("items"), due.Items) || !Unpack(rows.GetBlob("currencies"), due.Currencies))
      throw DatabaseError(engine::Str("what character ", characterId, " has to get is damaged"));
    PutInto(*character, due);
  }
  Run("UPDATE characters SET data = ? WHERE id = ?", {Pack(*character), characterId});
  Run("DELETE FROM dues WHERE characterId = ?", {characterId});
}

// ---------------------------------------------------------------- leases

void DatabaseStore::TakeCharacter(const std::string& characterId, std::vector<std::string>& taken) {
  const RowsReader row = Find("character", "SELECT keeper FROM characters WHERE id = ?", {characterId});
  if (!MayTake(row.GetString(0))) return taken.push_back("character:" + characterId);
  Run("UPDATE characters SET keeper = ? WHERE id = ?", {CallerSession(), characterId});
  PutDuesInto(characterId);
}

void DatabaseStore::TakeMap(const std::string& mapName, std::vector<std::string>& taken) {
  RowsReader rows = Run("SELECT keeper FROM maps WHERE mapName = ?", {mapName});
  if (rows.Read() && !MayTake(rows.GetString(0))) return taken.push_back("map:" + mapName);
  Run("REPLACE INTO maps (mapName, keeper) VALUES (?, ?)", {mapName, CallerSession()});
}

void DatabaseStore::SaveMap(const SaveTransaction& asked, std::vector<std::string>& taken) {
  if (!Run("SELECT mapName FROM maps WHERE mapName = ? AND keeper = ?", {asked.MapName, asked.Session}).HasRows())
    return taken.push_back("map:" + asked.MapName);
  for (const BuildingSaveData& building : asked.Buildings) SaveBuilding(asked.MapName, building);
  for (const std::string& id : asked.GoneBuildings) RemoveBuilding(asked.MapName, id);
  for (const SavedStorage& storage : asked.Storages) {
    Find("building", "SELECT id FROM buildings WHERE mapName = ? AND id = ?", {asked.MapName, storage.BuildingId});
    SaveStorageItems(StorageType::Building, storage.BuildingId, storage.Items);
  }
  for (const ReturnedItems& each : asked.ForOwners) SendBack(each);
}

}  // namespace Kalvora::MMO
