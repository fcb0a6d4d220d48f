// Map servers send characters and buildings along with a request. All of it is saved exactly once or not at all,
// whatever dies in between.
#include "online/database/SaveTransaction.h"

#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "tests/online/SavedThings.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using Result = SaveResult::Result;
using engine::AckCode;
using testing::ElementsAre;

namespace {

// Ada's heroes Wolf and Bear, both leased by the map server "east".
struct LeasedHeroes : ServedDatabase {
  LeasedHeroes()
      : ServedDatabase([] {
          auto& sword = engine::App::Current().assets.Create<JunkItem>("Sword");
          GameInstance::AddItems({&sword});
        }) {
    for (const char* name : {"Wolf", "Bear"}) heroes.push_back(Create(ada, name));
    EXPECT_EQ(Take("east", "Wolf"), Result::Committed);
    EXPECT_EQ(Take("east", "Bear"), Result::Committed);
  }
  SaveTransaction Next(const std::string& session) { return {.Session = session, .Number = ++numbers[session]}; }
  Result Take(const std::string& session, const std::string& hero) {
    SaveTransaction together = Next(session);
    together.Takes = {hero};
    return Ask(Types::RequestReadCharacter, {ada, hero}, together).saved.result;
  }
  Result Save(const std::string& session, const std::vector<Hero>& saved, std::vector<int64_t> received = {}) {
    SaveTransaction together = Next(session);
    together.Characters = saved;
    together.Received = std::move(received);
    return Ask(Types::RequestGetGold, {ada}, together).saved.result;
  }
  int32_t Gold(const std::string& hero) { return Read(ada, hero)->Gold(); }
  int32_t Bank() { return Ask(Types::RequestGetGold, {ada}).response.Gold; }

  const std::string ada = Register("Ada");
  std::vector<Hero> heroes;
  std::map<std::string, int64_t> numbers;
};

}  // namespace

ON_BOTH_KINDS(DatabaseSavesTogether);
TEST_P(DatabaseSavesTogether, BothOrNone) {
  LeasedHeroes leased;
  leased.heroes[0]->SetGold(30);
  leased.heroes[1]->SetGold(70);
  EXPECT_EQ(leased.Save("east", leased.heroes), Result::Committed);
  EXPECT_EQ(leased.Gold("Wolf"), 30);
  EXPECT_EQ(leased.Gold("Bear"), 70);

  leased.heroes[0]->SetGold(0);
  const auto stranger = std::make_shared<PlayerCharacterData>();
  EXPECT_EQ(leased.Save("east", {leased.heroes[0], stranger}), Result::Refused);
  stranger->SetId("Fox");
  EXPECT_EQ(leased.Save("east", {leased.heroes[0], stranger}), Result::Taken)
      << "who was deleted has to go there as well";
  EXPECT_EQ(leased.Gold("Wolf"), 30);
}

TEST_P(DatabaseSavesTogether, ARequestAndWhatItCosts) {
  LeasedHeroes leased;
  leased.heroes[0]->SetGold(100);
  EXPECT_EQ(leased.Save("east", {leased.heroes[0]}), Result::Committed);

  leased.heroes[0]->SetGold(60);  // 40 go to the bank with the request
  SaveTransaction together = leased.Next("east");
  together.Characters = {leased.heroes[0]};
  EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, 40}, together).saved.result, Result::Committed);
  for (int again = 0; again < 2; ++again) {  // as if the answer had been lost
    const auto answer = leased.Ask(Types::RequestChangeGold, {leased.ada, 40}, together);
    EXPECT_EQ(answer.response.Gold, 40);
    EXPECT_EQ(answer.saved.result, Result::Committed);
    leased.Restart();
    ASSERT_TRUE(leased.Until([&] { return leased.Ask(Types::RequestGetGold, {leased.ada}).Succeeded(); }));
  }
  EXPECT_EQ(leased.Gold("Wolf"), 60);
  EXPECT_EQ(leased.Bank(), 40);

  leased.heroes[0]->SetGold(0);
  together = leased.Next("east");
  together.Characters = {leased.heroes[0]};
  const auto refused = leased.Ask(Types::RequestChangeGold, {leased.ada, -41}, together);
  EXPECT_EQ(refused.code, AckCode::Error);
  EXPECT_EQ(refused.saved.result, Result::Refused);
  EXPECT_EQ(leased.Gold("Wolf"), 60) << "saved, though what he paid for was refused";

  together = leased.Next("east");  // an old copy of a request arrives late
  together.AnsweredBelow = together.Number;
  EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, 1}, together).saved.result, Result::Committed);
  together.Number = 1;
  EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, 1}, together).saved.result, Result::Refused);
  EXPECT_EQ(leased.Bank(), 41);
}

TEST_P(DatabaseSavesTogether, OnceThoughTheClockIsSet) {
  LeasedHeroes leased;
  const SaveTransaction together = leased.Next("east");
  EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, 40}, together).response.Gold, 40);
  for (const int64_t days : {365, 0, -365}) {
    leased.daysAhead = days;
    leased.Restart();
    ASSERT_TRUE(leased.Until([&] { return leased.Ask(Types::RequestGetGold, {leased.ada}).Succeeded(); }));
    EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, 40}, together).response.Gold, 40) << days;
  }
}

TEST_P(DatabaseSavesTogether, AndForgetsItAlsoWhereOnePlaysOnceAMonth) {
  LeasedHeroes leased;
  const auto kept = [&] {
    return leased.Look([](BaseDatabase& tables) { return tables.Run("SELECT number FROM answers").RowCount(); });
  };
  const auto before = kept();
  for (int month = 1; month <= 20; ++month) {
    leased.daysAhead = 30 * month;
    leased.Restart();
    ASSERT_TRUE(leased.Until([&] { return leased.Ask(Types::RequestGetGold, {leased.ada}).Succeeded(); }));
    const SaveTransaction together = leased.Next(engine::Str("month ", month));
    EXPECT_TRUE(leased.Ask(Types::RequestChangeGold, {leased.ada, 1}, together).Succeeded());
  }
  EXPECT_LT(kept(), before + 10);
}

TEST_P(DatabaseSavesTogether, WhatIsGivenUntilItIsReceived) {
  LeasedHeroes leased;
  EXPECT_TRUE(leased.Ask(Types::RequestChangeGold, {leased.ada, 100}).Succeeded());
  const auto withdraw = [&](int32_t amount) {
    SaveTransaction together = leased.Next("east");
    together.Gives = {.CharacterId = "Wolf", .Gold = amount};
    EXPECT_EQ(leased.Ask(Types::RequestChangeGold, {leased.ada, -amount}, together).saved.given.Gold, amount);
    return together.Number;
  };
  const int64_t first = withdraw(10);
  leased.heroes[0]->SetGold(10);
  EXPECT_EQ(leased.Save("east", {leased.heroes[0]}, {first}), Result::Committed);
  withdraw(20);
  withdraw(30);  // the map server dies before it has saved the character with that
  EXPECT_EQ(leased.Gold("Wolf"), 10);
  leased.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Committed);
  EXPECT_EQ(leased.Gold("Wolf"), 60);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Committed);
  EXPECT_EQ(leased.Gold("Wolf"), 60);
}

TEST_P(DatabaseSavesTogether, OneLeaseAtATime) {
  LeasedHeroes leased;
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Taken);
  leased.Seconds(TAKEN_SECONDS - 2);
  EXPECT_EQ(leased.Save("east", {}), Result::Committed) << "it lives";
  leased.Seconds(TAKEN_SECONDS - 2);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Taken);
  leased.Seconds(TAKEN_SECONDS - 2);
  leased.Restart();  // from now on, each map server has time to speak again
  ASSERT_TRUE(leased.Until([&] { return leased.Ask(Types::RequestGetGold, {leased.ada}).Succeeded(); }));
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Taken);
  leased.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Committed);

  leased.heroes[0]->SetGold(5);
  leased.heroes[1]->SetGold(5);
  SaveTransaction together = leased.Next("east");
  together.Characters = leased.heroes;
  const auto late = leased.Ask(Types::RequestGetGold, {leased.ada}, together);
  EXPECT_EQ(late.saved.result, Result::Taken);
  EXPECT_THAT(late.saved.taken, ElementsAre("character:Wolf"));
  EXPECT_EQ(leased.Gold("Bear"), 0) << "he dealt with somebody who counts no more";
  EXPECT_EQ(leased.Ask(Types::RequestDeleteCharacter, {leased.ada, "Wolf"}).code, AckCode::Error) << "he plays";

  together = leased.Next("west");
  together.Characters = {leased.heroes[0]};
  together.Leaves = {"Wolf"};
  EXPECT_EQ(leased.Ask(Types::RequestGetGold, {leased.ada}, together).saved.result, Result::Committed);
  EXPECT_EQ(leased.Save("west", {leased.heroes[0]}), Result::Taken) << "he was left";
  EXPECT_EQ(leased.Take("east", "Wolf"), Result::Committed) << "at once";
  EXPECT_EQ(leased.Gold("Wolf"), 5);
}

// A map server that ends releases its leases, but none that another one has taken meanwhile.
TEST_P(DatabaseSavesTogether, AllLeasesOfAServerThatEnds) {
  LeasedHeroes leased;
  const auto take = [&](const std::string& session, const std::string& map) {
    SaveTransaction together = leased.Next(session);
    together.TakesMap = map;
    return leased.Ask(Types::RequestGetGold, {leased.ada}, together).saved.result;
  };
  for (const char* map : {"Village", "Forest"}) EXPECT_EQ(take("east", map), Result::Committed);
  leased.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Committed);
  EXPECT_EQ(take("west", "Village"), Result::Committed);

  SaveTransaction end = leased.Next("east");
  end.LeavesAll = true;
  EXPECT_EQ(leased.Ask(Types::RequestSave, {}, end).saved.result, Result::Committed);
  EXPECT_EQ(leased.Take("north", "Bear"), Result::Committed) << "at once";
  EXPECT_EQ(take("north", "Forest"), Result::Committed);
  EXPECT_EQ(leased.Take("north", "Wolf"), Result::Taken);
  EXPECT_EQ(take("north", "Village"), Result::Taken);
}

// Many saves arrive in one step. One that must be refused doesn't keep the others from being saved.
TEST_P(DatabaseSavesTogether, EverybodyAtOnce) {
  LeasedHeroes leased;
  const engine::LogCapture log;
  std::vector<SaveTransaction> saves;
  const auto add = [&](size_t hero, int32_t gold) {
    leased.heroes[hero]->SetGold(gold);
    saves.push_back(leased.Next("east"));
    saves.back().Characters = {leased.heroes[hero]};
  };
  const auto save = [&] {
    std::vector<engine::Task<engine::Answer<engine::EmptyMessage>>> answers;
    for (const SaveTransaction& each : saves) answers.push_back(leased.Begin(Types::RequestSave, {}, &each));
    std::vector<Result> results;
    for (const auto& answer : answers) results.push_back(leased.Wait(answer).saved.result);
    return results;
  };
  add(0, 10);
  leased.broken.losesAnswer = true;
  EXPECT_THAT(save(), ElementsAre(Result::NotNow)) << "it was committed, but nobody knows";
  add(1, 20);
  EXPECT_THAT(save(), ElementsAre(Result::Committed, Result::Committed));
  EXPECT_EQ(leased.Gold("Wolf"), 10);
  EXPECT_EQ(leased.Gold("Bear"), 20);
  for (int n = 1; n < 10; ++n) {  // at whichever statement it fails
    saves.clear();
    add(0, 10);
    add(1, 20 + n);
    leased.broken.failAt = n;
    save();
    leased.broken = {};
    EXPECT_THAT(save(), ElementsAre(Result::Committed, Result::Committed)) << n;
    EXPECT_EQ(leased.Gold("Bear"), 20 + n);
  }

  leased.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(leased.Take("west", "Wolf"), Result::Committed);
  saves.clear();
  add(0, 30);
  add(1, 40);
  EXPECT_THAT(save(), ElementsAre(Result::Taken, Result::Committed));
  EXPECT_EQ(leased.Gold("Wolf"), 10);
  EXPECT_EQ(leased.Gold("Bear"), 40);
}

TEST_P(DatabaseSavesTogether, AMapWithWhatIsInItsBuildings) {
  LeasedHeroes leased;
  const auto save = [&](const std::string& session, SaveTransaction together) {
    together.Session = session;
    together.Number = ++leased.numbers[session];
    return leased.Ask(Types::RequestReadBuildings, {"Village"}, together);
  };
  const auto items = [&](const std::string& building) {
    return leased.Ask(Types::RequestReadStorageItems, {StorageType::Building, building}).response.StorageCharacterItems;
  };
  BuildingSaveData chest, hut;
  chest.id = "chest", hut.id = "hut";
  const auto swords =
      leased.AsCaller([] { return CharacterItem::Create(*GameInstance::Items().begin()->second, 1, 1); });
  const SaveTransaction all{.MapName = "Village", .Buildings = {chest, hut}, .Storages = {{"chest", {swords}}}};
  EXPECT_EQ(save("east", all).saved.result, Result::Taken) << "the map wasn't taken";
  EXPECT_EQ(save("east", {.TakesMap = "Village"}).saved.result, Result::Committed);
  EXPECT_EQ(save("east", all).response.List.size(), 2);
  EXPECT_EQ(items("chest").size(), 1);
  EXPECT_THAT(save("west", {.TakesMap = "Village"}).saved.taken, ElementsAre("map:Village"));
  EXPECT_EQ(save("east", {.MapName = "Village", .Storages = {{"tower", {}}}}).saved.result, Result::Refused);

  // The chest's items still belong to her account, although the hero who built it is deleted.
  SaveTransaction left = leased.Next("east");
  left.Leaves = {"Wolf"};
  EXPECT_EQ(leased.Ask(Types::RequestGetGold, {leased.ada}, left).saved.result, Result::Committed);
  EXPECT_EQ(leased.Ask(Types::RequestDeleteCharacter, {leased.ada, "Wolf"}).code, AckCode::Success);
  const SaveTransaction smashed{.MapName = "Village",
                                .GoneBuildings = {"chest"},
                                .ForOwners = {{"Wolf", "Chest", std::vector<CharacterItemPtr>(6, swords)}}};
  EXPECT_EQ(save("east", smashed).response.List.size(), 1);
  EXPECT_TRUE(items("chest").empty());
  EXPECT_EQ(leased.Ask(Types::RequestMailList, {leased.ada, true}).response.List.size(), 2);
  EXPECT_EQ(leased.Look([](auto& tables) { return SavedThings(tables).things.size(); }), 6)
      << "the second letter repeats none";
}
