// A database from before the first release still works, with all that is in it. Remove this test together with
// Store_FirstTables.cpp.
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;

namespace {

std::string Friends(ServedDatabase& database) {
  std::string friends;
  for (const char* id : {"Wolf", "Bear", "lena", "asking:lena"}) {
    friends += engine::Str(id, ": ");
    for (const auto& each : database.Ask(Types::RequestReadFriends, {id}).response.List) friends += each.id + ' ';
  }
  return friends;
}

}  // namespace

ON_BOTH_KINDS(FirstTables);
TEST_P(FirstTables, GoOnWithAllThatTheyHave) {
  for (const bool isOlder : {false, true}) {
    ServedDatabase database;
    database.GoBackTo("tests/online/database/first-tables.sql");
    if (isOlder) {  // from before there was a table of friendships
      for (const char* later : {"friendships", "places", "formerCharacters", "formerNames", "characterLooks"})
        database.RunByHand(engine::Str("DROP TABLE ", later));
      database.RunByHand(
          "INSERT INTO friends (characterId, friendId) VALUES ('Bear', 'Wolf'), ('Wolf', 'Bear'), ('Bear', 'lena')");
      database.RunByHand("UPDATE counters SET lastNumber = 23 WHERE name = 'tables'");
    }
    for (int starts = 0; starts < 2; ++starts) {
      database.Restart();
      ASSERT_TRUE(database.Until([&] { return database.Ask(Types::RequestFindUsername, {"Ada"}).Succeeded(); }));
      EXPECT_EQ(Friends(database), "Wolf: Bear Bear: Wolf lena: asking:lena: Bear ");
    }
    const std::string ada = database.Ask(Types::RequestValidateUserLogin, {"Ada", "secret"}).response.UserId;
    EXPECT_EQ(database.Read(ada, "Wolf")->CharacterName(), "Wolf");
    EXPECT_EQ(database.Ask(Types::RequestMailList, {ada, true}).response.List.size(), 1);
    EXPECT_TRUE(database.Ask(Types::RequestReadGuild, {1}).response.GuildData.IsLeader("Wolf"));
    EXPECT_EQ(database.Ask(Types::RequestFindCharacterName, {"Iena"}).response.FoundAmount, 1);
    if (!isOlder)
      EXPECT_FALSE(
          database.Ask(Types::RequestGetUserIdByCharacterName, {engine::Str(FORMER, "gone")}).response.UserId.empty());
    EXPECT_TRUE(database.Ask(Types::RequestDeleteCharacter, {ada, "Wolf"}).Succeeded());
  }
}
