// Map servers send characters and buildings along with a request. All of it is saved exactly once or not at all,
// whatever dies in between.
#include "online/database/SaveTransaction.h"

#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using Result = SaveResult::Result;
using engine::AckCode;
using testing::ElementsAre;

namespace {

// Ada's heroes Wolf and Bear, both held by the map server "east".
struct Kept : ServedDatabase {
  Kept()
      : ServedDatabase([] {
          auto& sword = engine::App::Current().assets.Create<JunkItem>("Sword");
          GameInstance::AddItems({&sword});
        }) {
    for (const char* name : {"Wolf", "Bear"}) heroes.push_back(Create(ada, name));
    EXPECT_EQ(Take("east", "Wolf"), Result::Kept);
    EXPECT_EQ(Take("east", "Bear"), Result::Kept);
  }
  SaveTransaction Next(const std::string& session) { return {.Session = session, .Number = ++numbers[session]}; }
  Result Take(const std::string& session, const std::string& hero) {
    SaveTransaction together = Next(session);
    together.Takes = {hero};
    return Ask(Types::RequestReadCharacter, {ada, hero}, together).kept.result;
  }
  Result Save(const std::string& session, const std::vector<Hero>& saved, std::vector<int64_t> received = {}) {
    SaveTransaction together = Next(session);
    together.Characters = saved;
    together.Received = std::move(received);
    return Ask(Types::RequestGetGold, {ada}, together).kept.result;
  }
  int32_t Gold(const std::string& hero) { return Read(ada, hero)->Gold(); }
  int32_t Bank() { return Ask(Types::RequestGetGold, {ada}).response.Gold; }

  const std::string ada = Register("Ada");
  std::vector<Hero> heroes;
  std::map<std::string, int64_t> numbers;
};

}  // namespace

ON_BOTH_KINDS(DatabaseKeepsTogether);
TEST_P(DatabaseKeepsTogether, BothOrNone) {
  Kept kept;
  kept.heroes[0]->SetGold(30);
  kept.heroes[1]->SetGold(70);
  EXPECT_EQ(kept.Save("east", kept.heroes), Result::Kept);
  EXPECT_EQ(kept.Gold("Wolf"), 30);
  EXPECT_EQ(kept.Gold("Bear"), 70);

  kept.heroes[0]->SetGold(0);
  const auto stranger = std::make_shared<PlayerCharacterData>();
  EXPECT_EQ(kept.Save("east", {kept.heroes[0], stranger}), Result::Refused);
  stranger->SetId("Fox");
  EXPECT_EQ(kept.Save("east", {kept.heroes[0], stranger}), Result::Taken) << "who was deleted has to go there as well";
  EXPECT_EQ(kept.Gold("Wolf"), 30);
}

TEST_P(DatabaseKeepsTogether, ARequestAndWhatItCosts) {
  Kept kept;
  kept.heroes[0]->SetGold(100);
  EXPECT_EQ(kept.Save("east", {kept.heroes[0]}), Result::Kept);

  kept.heroes[0]->SetGold(60);  // 40 go to the bank with the request
  SaveTransaction together = kept.Next("east");
  together.Characters = {kept.heroes[0]};
  EXPECT_EQ(kept.Ask(Types::RequestChangeGold, {kept.ada, 40}, together).kept.result, Result::Kept);
  for (int again = 0; again < 2; ++again) {  // as if the answer had been lost
    const auto answer = kept.Ask(Types::RequestChangeGold, {kept.ada, 40}, together);
    EXPECT_EQ(answer.response.Gold, 40);
    EXPECT_EQ(answer.kept.result, Result::Kept);
    kept.Restart();
    ASSERT_TRUE(kept.Until([&] { return kept.Ask(Types::RequestGetGold, {kept.ada}).Succeeded(); }));
  }
  EXPECT_EQ(kept.Gold("Wolf"), 60);
  EXPECT_EQ(kept.Bank(), 40);

  kept.heroes[0]->SetGold(0);
  together = kept.Next("east");
  together.Characters = {kept.heroes[0]};
  const auto refused = kept.Ask(Types::RequestChangeGold, {kept.ada, -41}, together);
  EXPECT_EQ(refused.code, AckCode::Error);
  EXPECT_EQ(refused.kept.result, Result::Refused);
  EXPECT_EQ(kept.Gold("Wolf"), 60) << "kept, though what he paid for was refused";

  together = kept.Next("east");  // an old copy of a request arrives late
  together.AnsweredBelow = together.Number;
  EXPECT_EQ(kept.Ask(Types::RequestChangeGold, {kept.ada, 1}, together).kept.result, Result::Kept);
  together.Number = 1;
  EXPECT_EQ(kept.Ask(Types::RequestChangeGold, {kept.ada, 1}, together).kept.result, Result::Refused);
  EXPECT_EQ(kept.Bank(), 41);
}

TEST_P(DatabaseKeepsTogether, WhatIsGivenUntilItIsReceived) {
  Kept kept;
  EXPECT_TRUE(kept.Ask(Types::RequestChangeGold, {kept.ada, 100}).Succeeded());
  const auto withdraw = [&](int32_t amount) {
    SaveTransaction together = kept.Next("east");
    together.Gives = {.CharacterId = "Wolf", .Gold = amount};
    EXPECT_EQ(kept.Ask(Types::RequestChangeGold, {kept.ada, -amount}, together).kept.given.Gold, amount);
    return together.Number;
  };
  const int64_t first = withdraw(10);
  kept.heroes[0]->SetGold(10);
  EXPECT_EQ(kept.Save("east", {kept.heroes[0]}, {first}), Result::Kept);
  withdraw(20);
  withdraw(30);  // the map server dies before it has saved the character with that
  EXPECT_EQ(kept.Gold("Wolf"), 10);
  kept.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Kept);
  EXPECT_EQ(kept.Gold("Wolf"), 60);
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Kept);
  EXPECT_EQ(kept.Gold("Wolf"), 60);
}

TEST_P(DatabaseKeepsTogether, OneKeeperAtATime) {
  Kept kept;
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Taken);
  kept.Seconds(TAKEN_SECONDS - 2);
  EXPECT_EQ(kept.Save("east", {}), Result::Kept) << "it lives";
  kept.Seconds(TAKEN_SECONDS - 2);
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Taken);
  kept.Seconds(TAKEN_SECONDS - 2);
  kept.Restart();  // from now on, each map server has time to speak again
  ASSERT_TRUE(kept.Until([&] { return kept.Ask(Types::RequestGetGold, {kept.ada}).Succeeded(); }));
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Taken);
  kept.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Kept);

  kept.heroes[0]->SetGold(5);
  kept.heroes[1]->SetGold(5);
  SaveTransaction together = kept.Next("east");
  together.Characters = kept.heroes;
  const auto late = kept.Ask(Types::RequestGetGold, {kept.ada}, together);
  EXPECT_EQ(late.kept.result, Result::Taken);
  EXPECT_THAT(late.kept.taken, ElementsAre("character:Wolf"));
  EXPECT_EQ(kept.Gold("Bear"), 0) << "he dealt with somebody who counts no more";
  EXPECT_EQ(kept.Ask(Types::RequestDeleteCharacter, {kept.ada, "Wolf"}).code, AckCode::Error) << "he plays";

  together = kept.Next("west");
  together.Characters = {kept.heroes[0]};
  together.Leaves = {"Wolf"};
  EXPECT_EQ(kept.Ask(Types::RequestGetGold, {kept.ada}, together).kept.result, Result::Kept);
  EXPECT_EQ(kept.Save("west", {kept.heroes[0]}), Result::Taken) << "he was left";
  EXPECT_EQ(kept.Take("east", "Wolf"), Result::Kept) << "at once";
  EXPECT_EQ(kept.Gold("Wolf"), 5);
}

// Many saves arrive in one step. One that must be refused doesn't keep the others from being saved.
TEST_P(DatabaseKeepsTogether, EverybodyAtOnce) {
  Kept kept;
  const engine::LogCapture log;
  std::vector<SaveTransaction> saves;
  const auto add = [&](size_t hero, int32_t gold) {
    kept.heroes[hero]->SetGold(gold);
    saves.push_back(kept.Next("east"));
    saves.back().Characters = {kept.heroes[hero]};
  };
  const auto save = [&] {
    std::vector<engine::Task<engine::Answer<engine::EmptyMessage>>> answers;
    for (const SaveTransaction& each : saves) answers.push_back(kept.Begin(Types::RequestSave, {}, &each));
    std::vector<Result> results;
    for (const auto& answer : answers) results.push_back(kept.Wait(answer).kept.result);
    return results;
  };
  add(0, 10);
  kept.broken.losesAnswer = true;
  EXPECT_THAT(save(), ElementsAre(Result::NotNow)) << "it was kept, but nobody knows";
  add(1, 20);
  EXPECT_THAT(save(), ElementsAre(Result::Kept, Result::Kept));
  EXPECT_EQ(kept.Gold("Wolf"), 10);
  EXPECT_EQ(kept.Gold("Bear"), 20);
  for (int n = 1; n < 10; ++n) {  // at whichever statement it fails
    saves.clear();
    add(0, 10);
    add(1, 20 + n);
    kept.broken.failAt = n;
    save();
    kept.broken = {};
    EXPECT_THAT(save(), ElementsAre(Result::Kept, Result::Kept)) << n;
    EXPECT_EQ(kept.Gold("Bear"), 20 + n);
  }

  kept.Seconds(TAKEN_SECONDS + 1);
  EXPECT_EQ(kept.Take("west", "Wolf"), Result::Kept);
  saves.clear();
  add(0, 30);
  add(1, 40);
  EXPECT_THAT(save(), ElementsAre(Result::Taken, Result::Kept));
  EXPECT_EQ(kept.Gold("Wolf"), 10);
  EXPECT_EQ(kept.Gold("Bear"), 40);
}

TEST_P(DatabaseKeepsTogether, AMapWithWhatIsInItsBuildings) {
  Kept kept;
  const auto keep = [&](const std::string& session, SaveTransaction together) {
    together.Session = session;
    together.Number = ++kept.numbers[session];
    return kept.Ask(Types::RequestReadBuildings, {"Village"}, together);
  };
  const auto items = [&](const std::string& building) {
    return kept.Ask(Types::RequestReadStorageItems, {StorageType::Building, building}).response.StorageCharacterItems;
  };
  BuildingSaveData chest, hut;
  chest.id = "chest", hut.id = "hut";
  const auto swords = kept.AsCaller([] { return CharacterItem::Create(*GameInstance::Items().begin()->second, 1, 1); });
  const SaveTransaction all{.MapName = "Village", .Buildings = {chest, hut}, .Storages = {{"chest", {swords}}}};
  EXPECT_EQ(keep("east", all).kept.result, Result::Taken) << "the map wasn't taken";
  EXPECT_EQ(keep("east", {.TakesMap = "Village"}).kept.result, Result::Kept);
  EXPECT_EQ(keep("east", all).response.List.size(), 2);
  EXPECT_EQ(items("chest").size(), 1);
  EXPECT_THAT(keep("west", {.TakesMap = "Village"}).kept.taken, ElementsAre("map:Village"));
  EXPECT_EQ(keep("east", {.MapName = "Village", .Storages = {{"tower", {}}}}).kept.result, Result::Refused);

  // The chest's items still belong to her account, although the hero who built it is deleted.
  SaveTransaction left = kept.Next("east");
  left.Leaves = {"Wolf"};
  EXPECT_EQ(kept.Ask(Types::RequestGetGold, {kept.ada}, left).kept.result, Result::Kept);
  EXPECT_EQ(kept.Ask(Types::RequestDeleteCharacter, {kept.ada, "Wolf"}).code, AckCode::Success);
  const SaveTransaction smashed{.MapName = "Village",
                                .GoneBuildings = {"chest"},
                                .ForOwners = {{"Wolf", "Chest", std::vector<CharacterItemPtr>(6, swords)}}};
  EXPECT_EQ(keep("east", smashed).response.List.size(), 1);
  EXPECT_TRUE(items("chest").empty());
  EXPECT_EQ(kept.Ask(Types::RequestMailList, {kept.ada, true}).response.List.size(), 2);
}
