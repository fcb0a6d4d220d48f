// Characters at the database service: created, found, saved and deleted, and what others change about them.
#include "net/guildwar/GuildWarMapInfo.h"
#include "tests/kit/Speed.h"
#include "tests/online/database/ServedDatabase.h"
#include "world/buildings/StorageEntity.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using engine::AckCode;

ON_BOTH_KINDS(DatabaseCharacters);
TEST_P(DatabaseCharacters, BelongToOneAccount) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada"), ben = database.Register("Ben");
  ASSERT_TRUE(database.Create(ada, "Wolf"));
  EXPECT_EQ(database.Read(ada, "Wolf")->UserId(), ada);
  EXPECT_EQ(database.Ask(Types::RequestReadCharacter, {ben, "Wolf"}).code, AckCode::Error);
  EXPECT_EQ(database.Ask(Types::RequestDeleteCharacter, {ben, "Wolf"}).code, AckCode::Error);

  const auto other = std::make_shared<PlayerCharacterData>();
  for (const char* taken : {" WOLF ", "WoIf"}) {  // WoIf has a capital I
    other->SetCharacterName(taken);
    EXPECT_EQ(database.Ask(Types::RequestCreateCharacter, {ben, other}).code, AckCode::Error) << taken;
  }
  other->SetCharacterName("Bär");
  other->SetId("Wolf");
  EXPECT_EQ(database.Ask(Types::RequestCreateCharacter, {ben, other}).code, AckCode::Error) << "that is another's id";
  other->SetId("");
  const auto created = database.Ask(Types::RequestCreateCharacter, {ben, other}).response.CharacterData;
  EXPECT_FALSE(created->Id().empty());
  EXPECT_EQ(database.Ask(Types::RequestCreateCharacter, {"nobody", other}).code, AckCode::Error);

  EXPECT_EQ(database.Ask(Types::RequestFindCharacterName, {"BÄR"}).response.FoundAmount, 1);
  const auto alike = [&] { return database.Ask(Types::RequestFindCharacterName, {"WoIf"}).response.FoundAmount; };
  EXPECT_EQ(alike(), 1) << "with a capital I";
  EXPECT_EQ(database.Ask(Types::RequestGetIdByCharacterName, {"bär"}).response.Id, created->Id());
  EXPECT_EQ(database.Ask(Types::RequestGetUserIdByCharacterName, {"bär"}).response.UserId, ben);
  EXPECT_EQ(database.Ask(Types::RequestGetIdByCharacterName, {"Fox"}).response.Id, "");
  EXPECT_EQ(database.Ask(Types::RequestGetUserIdByCharacterName, {"WoIf"}).response.UserId, "");
  EXPECT_EQ(database.Ask(Types::RequestGetUserIdByCharacterName, {"seen\nWoIf"}).response.UserId, ada);
  EXPECT_TRUE(database.Ask(Types::RequestSetCharacterUnmuteTimeByName, {"seen\nWoIf", 99}).Succeeded());
  EXPECT_EQ(database.Read(ada, "Wolf")->UnmuteTime(), 99);
  EXPECT_EQ(database.Ask(Types::RequestReadCharacters, {ben}).response.List.size(), 1);
  EXPECT_TRUE(database.Ask(Types::RequestDeleteCharacter, {ada, "Wolf"}).Succeeded());
  EXPECT_TRUE(database.Ask(Types::RequestReadCharacters, {ada}).response.List.empty());
  EXPECT_EQ(alike(), 0);
}

TEST_P(DatabaseCharacters, KeepWhatOthersChangeAboutThem) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto wolf = database.Create(ada, "Wolf");
  EXPECT_TRUE(database.Ask(Types::RequestChangeGold, {ada, 40}).Succeeded());
  EXPECT_TRUE(database.Ask(Types::RequestSetCharacterUnmuteTimeByName, {"Wolf", 99}).Succeeded());
  const int32_t party = database.Ask(Types::RequestCreateParty, {true, false, "Wolf"}).response.PartyData.id;

  wolf->SetLevel(7);  // the map server doesn't know of the changes
  wolf->SetUserGold(1'000'000);
  const auto stored = database.Ask(Types::RequestUpdateCharacter, {wolf}).response.CharacterData;
  EXPECT_EQ(stored->Level(), 7);
  EXPECT_EQ(stored->UserGold(), 40);
  EXPECT_EQ(stored->UnmuteTime(), 99);
  EXPECT_EQ(stored->PartyId(), party);

  wolf->SetId("Fox");
  EXPECT_EQ(database.Ask(Types::RequestUpdateCharacter, {wolf}).code, AckCode::Error);
  wolf->SetId("");
  EXPECT_EQ(database.Ask(Types::RequestUpdateCharacter, {wolf}).code, AckCode::Error);
}

TEST_P(DatabaseCharacters, HaveFriendsWhoKnowIt) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  for (const char* name : {"Wolf", "Werewolf", "100%"}) database.Create(ada, name);
  const auto names = [](const SocialCharactersResp& answer) {
    std::vector<std::string> found;
    for (const SocialCharacterData& person : answer.List) found.push_back(person.characterName);
    return found;
  };
  using testing::ElementsAre;
  EXPECT_THAT(names(database.Ask(Types::RequestFindCharacters, {"WOLF"}).response), ElementsAre("Werewolf", "Wolf"));
  EXPECT_THAT(names(database.Ask(Types::RequestFindCharacters, {"%"}).response), ElementsAre("100%"));
  EXPECT_TRUE(database.Ask(Types::RequestCreateFriend, {"Wolf", "Werewolf"}).Succeeded());
  EXPECT_THAT(names(database.Ask(Types::RequestCreateFriend, {"Werewolf", "Wolf"}).response), ElementsAre("Wolf"));
  EXPECT_THAT(names(database.Ask(Types::RequestReadFriends, {"Wolf"}).response), ElementsAre("Werewolf"));
  EXPECT_EQ(database.Ask(Types::RequestCreateFriend, {"Wolf", "Fox"}).code, AckCode::Error);
  EXPECT_TRUE(database.Ask(Types::RequestDeleteFriend, {"Werewolf", "Wolf"}).response.List.empty());
  EXPECT_TRUE(database.Ask(Types::RequestReadFriends, {"Wolf"}).response.List.empty());

  EXPECT_TRUE(database.Ask(Types::RequestCreateGuild, {"Wolves", "Wolf"}).Succeeded());
  EXPECT_TRUE(database.Ask(Types::RequestCreateGuild, {"A wolves' den", "Werewolf"}).Succeeded());
  const auto guilds = database.Ask(Types::RequestFindGuilds, {.GuildName = "Wolves", .Take = 50}).response.List;
  ASSERT_EQ(guilds.size(), 2);
  EXPECT_EQ(guilds[0].guildName, "Wolves") << "players see the first 50";

  for (int i = 0; i < 60; ++i) database.Create(ada, engine::Str("A wolf ", i));
  const std::vector<std::string> many = names(database.Ask(Types::RequestFindCharacters, {"Wolf"}).response);
  EXPECT_LE(many.size(), 51u);
  EXPECT_THAT(many, testing::Contains("Wolf")) << "whose name it is, is found among however many who have it in theirs";
}

// Friends and requests to be friends are limited, or reading the list would hold up the database.
TEST_P(DatabaseCharacters, HaveNoMoreFriendsThanCanBeRead) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  for (const char* name : {"Wolf", "Fox"}) database.Create(ada, name);
  database.AddBeginners(520);
  database.RunByHand("BEGIN");
  for (int i = 0; i < 520; ++i) {
    database.RunByHand(engine::Str("INSERT INTO friendships (characterId, friendId, isAnswered) VALUES ('a", i,
                                   "', 'Wolf', 0), ('a", i, "', 'Fox', 1), ('Fox', 'a", i, "', 1)"));
  }
  database.RunByHand("COMMIT");
  const auto count = [&](const std::string& whose) {
    return database.Ask(Types::RequestReadFriends, {whose}).response.List.size();
  };
  EXPECT_EQ(count("Fox"), 500);
  EXPECT_EQ(count(engine::Str(ASKING, "Wolf")), 500);
  EXPECT_EQ(count("Wolf") + count(engine::Str(ASKING, "Fox")), 0);
}

// A request to be friends costs the same for a character with 10,000 friends as for one with none.
TEST_P(DatabaseCharacters, CostNoMoreHoweverManyFriendsTheyHave) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  for (const char* name : {"Wolf", "Fox", "Bear"}) database.Create(ada, name);
  database.AddBeginners(10'000);
  database.RunByHand("INSERT INTO friendships SELECT id, 'Fox', 1 FROM characters WHERE id LIKE 'a%'");
  database.RunByHand("INSERT INTO friendships SELECT 'Fox', id, 1 FROM characters WHERE id LIKE 'a%'");
  const auto cost = [&](const std::string& whose) {
    return SecondsOf([&] {
      for (int i = 0; i < 100; ++i) {
        EXPECT_TRUE(database.Ask(Types::RequestCreateFriend, {"Bear", whose}).Succeeded());
        EXPECT_TRUE(database.Ask(Types::RequestReadFriends, {engine::Str(ASKING, whose)}).Succeeded());
      }
    });
  };
  EXPECT_TRUE(StaysBelow(0.7, [&] { return cost("Fox") - cost("Wolf"); }));
}

TEST_P(DatabaseCharacters, AreSearchedWithoutKeepingOthersWaiting) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  database.Create(ada, "Wolf");
  std::vector<decltype(database.Begin(Types::RequestFindCharacters, {""}))> searches;
  for (int i = 0; i < 120; ++i) searches.push_back(database.Begin(Types::RequestFindCharacters, {"Wolf"}));
  EXPECT_TRUE(database.Ask(Types::RequestGetGold, {ada}).Succeeded());
  const auto answered = [&] { return std::ranges::count_if(searches, [](const auto& each) { return each.IsDone(); }); };
  EXPECT_LE(answered(), 30) << "those that were too many, and a few";
  EXPECT_TRUE(database.Until([&] { return answered() == 120; }));
  EXPECT_EQ(database.Wait(searches[50]).response.List.size(), 1);
}

// The service searches names in its memory: in the database it would take too long. Deleted characters must be gone
// there too.
TEST_P(DatabaseCharacters, AreFoundAmongThoseWhoAreThere) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto found = [&](const std::string& part) {
    std::string names;
    for (const auto& person : database.Ask(Types::RequestFindCharacters, {part}).response.List)
      names += person.characterName + ' ';
    return names;
  };
  for (int i = 0; i < 60; ++i) database.Create(ada, engine::Str("Wolf", i));
  for (int i = 0; i < 60; ++i) database.Ask(Types::RequestDeleteCharacter, {ada, engine::Str("Wolf", i)});
  for (const char* name : {"Werewolf", "Owl"}) database.Create(ada, name);
  for (int starts = 0; starts < 2; ++starts) {
    EXPECT_EQ(found("wol"), "Werewolf ") << "nobody is hidden behind those who have gone";
    EXPECT_EQ(found("o"), "Owl Werewolf ");
    EXPECT_EQ(found("f\nowl") + found("\n"), "");
    database.Restart();
    ASSERT_TRUE(database.Until([&] { return database.Ask(Types::RequestGetGold, {ada}).Succeeded(); }));
  }
}

// Castles and chests send letters in their own name. A player of that name could ask others for gold, and would be
// believed.
TEST_P(DatabaseCharacters, AreNotCalledLikeWhatWritesLetters) {
  ServedDatabase database([] {
    engine::Assets& assets = engine::App::Current().assets;
    auto& castle = assets.Create<GuildWar::GuildWarMapInfo>("Castle");
    castle.scene.sceneName = "scene of the castle";
    castle.defaultTitle = "Old Keep";
    castle.languageSpecificTitles = {{"DEU", "Alte Burg"}};
    GameInstance::AddMapInfos({&castle});
    auto& chest = assets.CreateTemplate("Coffer").AddComponent<StorageEntity>();
    chest.entityTitle = "Oak Chest";
    GameInstance::AddBuildingEntities({&chest});
  });
  const std::string ada = database.Register("Ada");
  for (const char* name : {"Old Keep", "OId_Keep", "alte burg", "Oak Chest"}) {
    EXPECT_EQ(database.Ask(Types::RequestFindCharacterName, {name}).response.FoundAmount, 1) << name;
    EXPECT_FALSE(database.Create(ada, name)) << name;
  }
  EXPECT_TRUE(database.Create(ada, "Oak"));
}
