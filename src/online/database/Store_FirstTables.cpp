// Migration of databases from before the first release, which made their tables step by step and counted the steps
// under "tables". Store_Tables.cpp has added missing columns; here their rows move to the present tables, once. Remove
// this file, its test and its call after the first release.
#include "online/database/DatabaseStore.h"

namespace Kalvora::MMO {

void DatabaseStore::FinishFirstTables() {
  if (!Run("SELECT lastNumber FROM counters WHERE name = 'tables'").HasRows()) return;
  for (const char* statement : {
           "DELETE FROM mails WHERE deleteTimestamp != 0",             // they were only marked
           "UPDATE mails SET hasItems = 0 WHERE claimTimestamp != 0",  // it says what is still in there
           "CREATE TABLE IF NOT EXISTS friends ("                      // the latest had none any more
           "characterId VARCHAR(50) NOT NULL, friendId VARCHAR(50) NOT NULL, PRIMARY KEY (characterId, friendId))",
           "REPLACE INTO friendships (characterId, friendId, isAnswered) SELECT characterId, friendId, EXISTS (SELECT "
           "* FROM friends AS back WHERE back.characterId = friends.friendId AND back.friendId = friends.characterId) "
           "FROM friends",
           "DROP TABLE friends",
           "DROP TABLE IF EXISTS places",
           "DROP TABLE IF EXISTS characterLooks",
           "DROP TABLE IF EXISTS guildLooks",
           "REPLACE INTO formerNames (nameKey, userId) SELECT REPLACE(nameKey, '_', ' '), userId FROM formerNames "
           "WHERE nameKey LIKE '%!_%' ESCAPE '!'",
           "DELETE FROM counters WHERE name = 'tables'",
       })
    Run(statement);
}

}  // namespace Kalvora::MMO
