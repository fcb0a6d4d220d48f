// The schema of the online game, as migrations. A column ending in "Key" has a normalised name; blobs are those of
// StoredRecords.h.
//
// Each statement is executed once per database. So add later changes as new ones at the end: "ALTER TABLE users ADD
// COLUMN ...".
#include "engine/base/Utf8.h"
#include "engine/object/App.h"
#include "online/database/DatabaseStore.h"
#include "online/database/LeaderElection.h"

namespace Kalvora::MMO {

static constexpr const char* COUNTERS =
    "CREATE TABLE IF NOT EXISTS counters (name VARCHAR(50) NOT NULL PRIMARY KEY, lastNumber INTEGER NOT NULL)";
static constexpr const char* TABLES[] = {
    // ---- accounts
    "CREATE TABLE IF NOT EXISTS users ("
    "id VARCHAR(50) NOT NULL PRIMARY KEY, username VARCHAR(150) NOT NULL, usernameKey VARCHAR(150) NOT NULL UNIQUE, "
    "password VARCHAR(255) NOT NULL, email VARCHAR(255) NOT NULL, emailKey VARCHAR(255) UNIQUE, "
    "isEmailVerified INTEGER NOT NULL DEFAULT 0, userLevel INTEGER NOT NULL DEFAULT 0, "
    "gold INTEGER NOT NULL DEFAULT 0, cash INTEGER NOT NULL DEFAULT 0, accessToken VARCHAR(255) NOT NULL, "
    "unbanTime BIGINT NOT NULL DEFAULT 0)",
    "CREATE INDEX IF NOT EXISTS usersByVerified ON users (isEmailVerified)",
    "CREATE INDEX IF NOT EXISTS usersByName ON users (username)",  // for the web page of docs/hosting.md

    // ---- characters: what others change about one stands in a column, and in its record it counts for nothing
    "CREATE TABLE IF NOT EXISTS characters ("
    "id VARCHAR(50) NOT NULL PRIMARY KEY, userId VARCHAR(50) NOT NULL, characterName VARCHAR(150) NOT NULL, "
    "nameKey VARCHAR(150) NOT NULL UNIQUE, dataId INTEGER NOT NULL, level INTEGER NOT NULL, "
    "factionId INTEGER NOT NULL, currentHp INTEGER NOT NULL, currentMp INTEGER NOT NULL, "
    "partyId INTEGER NOT NULL DEFAULT 0, guildId INTEGER NOT NULL DEFAULT 0, guildRole INTEGER NOT NULL DEFAULT 0, "
    "unmuteTime BIGINT NOT NULL DEFAULT 0, keeper VARCHAR(150) NOT NULL, data LONGBLOB NOT NULL, "
    "summonBuffs LONGBLOB NOT NULL)",
    "CREATE INDEX IF NOT EXISTS charactersOfUser ON characters (userId)",
    "CREATE INDEX IF NOT EXISTS charactersOfParty ON characters (partyId)",
    "CREATE INDEX IF NOT EXISTS charactersOfGuild ON characters (guildId)",
    "CREATE INDEX IF NOT EXISTS charactersOfKeeper ON characters (keeper)",
    "CREATE INDEX IF NOT EXISTS charactersByName ON characters (characterName)",  // all are read at each start
    "CREATE VIEW IF NOT EXISTS heroes AS SELECT characters.id AS id, userId, partyId, guildId, guildRole, unmuteTime, "
    "data, gold, cash FROM characters JOIN users ON users.id = characters.userId",
    "CREATE VIEW IF NOT EXISTS people AS SELECT id, userId, characterName, nameKey, dataId, level, factionId, partyId, "
    "guildId, guildRole, currentHp, currentMp FROM characters",
    // Deleted characters: their buildings still stand, and the account of the last one of a name can be banned by it.
    "CREATE TABLE IF NOT EXISTS formerCharacters ("
    "id VARCHAR(50) NOT NULL PRIMARY KEY, userId VARCHAR(50) NOT NULL)",
    "CREATE TABLE IF NOT EXISTS formerNames (nameKey VARCHAR(150) NOT NULL PRIMARY KEY, userId VARCHAR(50) NOT NULL)",

    // ---- friends: requests, and whether they were accepted
    "CREATE TABLE IF NOT EXISTS friendships ("
    "characterId VARCHAR(50) NOT NULL, friendId VARCHAR(50) NOT NULL, isAnswered INTEGER NOT NULL, "
    "PRIMARY KEY (characterId, friendId))",
    "CREATE INDEX IF NOT EXISTS friendshipsOfOne ON friendships (characterId, isAnswered)",
    "CREATE INDEX IF NOT EXISTS friendshipsOfOther ON friendships (friendId, isAnswered)",

    // ---- parties and guilds
    "CREATE TABLE IF NOT EXISTS parties ("
    "id INTEGER NOT NULL PRIMARY KEY, shareExp INTEGER NOT NULL, shareItem INTEGER NOT NULL, "
    "leaderId VARCHAR(50) NOT NULL)",
    "CREATE TABLE IF NOT EXISTS guilds ("
    "id INTEGER NOT NULL PRIMARY KEY, guildName VARCHAR(150) NOT NULL, nameKey VARCHAR(150) NOT NULL UNIQUE, "
    "leaderId VARCHAR(50) NOT NULL, guildLevel INTEGER NOT NULL DEFAULT 1, exp INTEGER NOT NULL DEFAULT 0, "
    "skillPoint INTEGER NOT NULL DEFAULT 0, guildMessage LONGTEXT NOT NULL, guildMessage2 LONGTEXT NOT NULL, "
    "gold INTEGER NOT NULL DEFAULT 0, score INTEGER NOT NULL DEFAULT 0, guildOptions LONGTEXT NOT NULL, "
    "autoAcceptRequests INTEGER NOT NULL DEFAULT 0, guildRank INTEGER NOT NULL DEFAULT 0)",
    "CREATE INDEX IF NOT EXISTS guildsByName ON guilds (guildName)",
    "CREATE TABLE IF NOT EXISTS guildroles ("
    "guildId INTEGER NOT NULL, guildRole INTEGER NOT NULL, roleName VARCHAR(150) NOT NULL, canInvite INTEGER NOT NULL, "
    "canKick INTEGER NOT NULL, shareExpPercentage INTEGER NOT NULL, PRIMARY KEY (guildId, guildRole))",
    "CREATE TABLE IF NOT EXISTS guildskills ("
    "guildId INTEGER NOT NULL, skillId INTEGER NOT NULL, skillLevel INTEGER NOT NULL, PRIMARY KEY (guildId, skillId))",

    // ---- items
    "CREATE TABLE IF NOT EXISTS storages ("
    "storageType INTEGER NOT NULL, ownerId VARCHAR(50) NOT NULL, items LONGBLOB NOT NULL, "
    "PRIMARY KEY (storageType, ownerId))",
    "CREATE TABLE IF NOT EXISTS buildings ("
    "mapName VARCHAR(150) NOT NULL, id VARCHAR(50) NOT NULL, data LONGBLOB NOT NULL, PRIMARY KEY (mapName, id))",

    // ---- letters: an account may have tens of thousands, and only those shown are read
    "CREATE TABLE IF NOT EXISTS mails ("
    "id VARCHAR(50) NOT NULL PRIMARY KEY, receiverId VARCHAR(50) NOT NULL, eventId VARCHAR(150) NOT NULL, "
    "senderId VARCHAR(50) NOT NULL, senderName VARCHAR(150) NOT NULL, title LONGTEXT NOT NULL, "
    "content LONGTEXT NOT NULL, gold INTEGER NOT NULL, cash INTEGER NOT NULL, currencies LONGBLOB NOT NULL, "
    "items LONGBLOB NOT NULL, hasItems INTEGER NOT NULL, sentTimestamp BIGINT NOT NULL, "
    "readTimestamp BIGINT NOT NULL DEFAULT 0, claimTimestamp BIGINT NOT NULL DEFAULT 0, "
    "deleteTimestamp BIGINT NOT NULL DEFAULT 0)",
    "CREATE INDEX IF NOT EXISTS mailsOfUser ON mails (receiverId, sentTimestamp)",
    "CREATE INDEX IF NOT EXISTS mailsByItems ON mails (receiverId, hasItems, sentTimestamp)",
    "CREATE INDEX IF NOT EXISTS mailsOfSender ON mails (receiverId, senderId)",

    // ---- leases (keeper: the session of the map server that has it), and save transactions: Store_Together.cpp
    "CREATE TABLE IF NOT EXISTS maps (mapName VARCHAR(150) NOT NULL PRIMARY KEY, keeper VARCHAR(150) NOT NULL)",
    "CREATE TABLE IF NOT EXISTS sessions ("
    "id VARCHAR(150) NOT NULL PRIMARY KEY, answeredBelow BIGINT NOT NULL, lastDay INTEGER NOT NULL)",
    "CREATE TABLE IF NOT EXISTS answers ("
    "session VARCHAR(150) NOT NULL, number BIGINT NOT NULL, answer LONGBLOB, lastDay INTEGER NOT NULL, "
    "PRIMARY KEY (session, number))",
    "CREATE TABLE IF NOT EXISTS dues ("
    "session VARCHAR(150) NOT NULL, number BIGINT NOT NULL, characterId VARCHAR(50) NOT NULL, gold INTEGER NOT NULL, "
    "items LONGBLOB NOT NULL, currencies LONGBLOB NOT NULL, PRIMARY KEY (session, number))",
    "CREATE INDEX IF NOT EXISTS duesOfCharacter ON dues (characterId)",

    // ---- known addresses of accounts: FailedLogins.h
    "CREATE TABLE IF NOT EXISTS openings (opened VARCHAR(150) NOT NULL PRIMARY KEY, lastDay INTEGER NOT NULL)",
};

void DatabaseStore::MakeTables() {
  database_.SetPatient(true);
  Run(COUNTERS);
  Run(LeaderElection::TABLE);
  RowsReader rows = Run("SELECT lastNumber FROM counters WHERE name = 'statements'");
  for (int32_t done = rows.Read() ? rows.GetInt32(0) : 0; done < std::ssize(TABLES);) {
    Run(TABLES[done]);
    Run("REPLACE INTO counters (name, lastNumber) VALUES ('statements', ?)", {++done});
  }
  FinishFirstTables();
  // The rest may take longer than the heartbeat timeout. No other service takes over while this one locks that row.
  database_.Begin();
  Run("UPDATE inCharge SET number = number + 1");
  constexpr int64_t WEEK = 7, MONTH = 30;
  ForgetOlder("answers", WEEK);  // no request is retried after a week
  ForgetOlder("sessions", WEEK);
  ForgetOlder("openings", MONTH);
  ReadNames();
  ReadLooks();
  database_.Commit();
  database_.SetPatient(false);
}

// Deletes rows that are older than that. The clock may have been set since they were written, or another machine has
// another date. So if even the newest row seems to be that old, or is dated in the future, all dates are moved until it
// is from yesterday. Not from today: a server that is started once a month would never delete any.
void DatabaseStore::ForgetOlder(const std::string& table, int64_t days) {
  const int64_t today = Today();
  RowsReader row = Run("SELECT COALESCE(MAX(lastDay), 0) FROM " + table);
  const int64_t newest = row.Read() ? row.GetInt64(0) : 0;
  if (newest <= today - days || newest > today)
    Run("UPDATE " + table + " SET lastDay = lastDay + ?", {today - 1 - newest});
  Run("DELETE FROM " + table + " WHERE lastDay < ?", {today - days});
}

// ---------------------------------------------------------------- shared helpers

RowsReader DatabaseStore::Find(const char* what, std::string_view sql, std::initializer_list<SqlValue> values) {
  RowsReader rows = Run(sql, values);
  if (!rows.Read()) throw StoreRefusal(engine::Str("there is no such ", what));
  return rows;
}

void DatabaseStore::Change(const char* what, std::string_view sql, std::initializer_list<SqlValue> values) {
  if (Run(sql, values).changedRows == 0) throw StoreRefusal(engine::Str("there is no such ", what));
}

int64_t DatabaseStore::Today() { return engine::App::Current().time.UnixSeconds() / 86400; }

int32_t DatabaseStore::NewNumber(const char* counter) {
  if (Run("UPDATE counters SET lastNumber = lastNumber + 1 WHERE name = ?", {counter}).changedRows == 0)
    Run("INSERT INTO counters (name, lastNumber) VALUES (?, 1)", {counter});
  return Find("counter", "SELECT lastNumber FROM counters WHERE name = ?", {counter}).GetInt32(0);
}

std::string DatabaseStore::KeyOf(const std::string& name) {
  constexpr size_t MAX_BYTES =
      1000;  // far longer than any name: anyone can send names, and long ones are slow to normalise
  return engine::FoldCase(engine::Trim(name).substr(0, MAX_BYTES));
}

}  // namespace Kalvora::MMO
