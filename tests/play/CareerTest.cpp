// Careers from level 1 to 20, one for each class: tests/play/career CLASS. They take many minutes, so the usual tests
// leave them out.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <iostream>

#include "character/CharacterRecords.h"
#include "tests/play/Career.h"

using engine::Str;

static std::string Setting(const char* name, const char* otherwise) {
  const char* value = std::getenv(name);
  return value ? value : otherwise;
}
// Where a hero of a class is kept as it was when it reached a level.
static std::filesystem::path Saved(const std::string& who, const std::string& level) {
  return std::filesystem::path(Setting("KALVORA_CAREERS", "build/careers")) / who / level;
}

// KALVORA_CAREER names the class, KALVORA_CAREER_FROM the level it begins with, as it was saved by an earlier one;
// KALVORA_CAREERS is the folder where each new level is saved.
TEST(Career, DISABLED_FromOneToTwenty) {
  const std::string who = Setting("KALVORA_CAREER", "Warrior"), from = Setting("KALVORA_CAREER_FROM", "1");
  HomeFriends friends;
  friends.frame = 1.0 / 30;
  const std::filesystem::path data = friends.folder.path / "0";
  if (from != "1") std::filesystem::copy(Saved(who, from), data, std::filesystem::copy_options::recursive);
  const auto begun = std::chrono::steady_clock::now();
  Career career(friends, who);
  career.onLevel = [&](int level) {
    const std::filesystem::path saved = Saved(who, Str(level));
    std::error_code wasWritten;
    career.Wait(3);  // until it is saved
    do {             // which takes real time; the game's stands still, so that careers of one seed are alike
      std::filesystem::remove_all(saved);
      std::filesystem::create_directories(saved.parent_path());
      std::filesystem::copy(data, saved, std::filesystem::copy_options::recursive, wasWritten);
    } while (wasWritten);
    const double real = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
    std::cout << career.Table() << static_cast<int>(career.game.time.unscaledTime / real) << " times as fast as life"
              << std::endl;
  };
  career.game.random = engine::Random(std::stoull(Setting("KALVORA_CAREER_SEED", "1")));
  if (from == "1") career.Begin();
  else career.game.Click("Single player"), career.GoOn();
  career.LiveUntil(static_cast<int16_t>(std::stoi(Setting("KALVORA_CAREER_TO", "20"))));
  std::cout << career.Table();
}

// Old Grumblestone, by one hero whose career has been played.
TEST(Mountain, DISABLED_CanBeBeatenAlone) {
  const std::string who = Setting("KALVORA_CAREER", "Warrior");
  HomeFriends friends;
  friends.frame = 1.0 / 30;
  std::filesystem::copy(Saved(who, "20"), friends.folder.path / "0", std::filesystem::copy_options::recursive);
  Career career(friends, who);
  career.game.Click("Single player");
  career.GoOn();
  int wins = 0;
  for (int times = 0; times < 5; ++times) {
    if (career.Challenge("OldGrumblestone")) ++wins;
    else career.ComeBack();
    career.Wait(200);  // until the hero stands there again, and another drink works
  }
  EXPECT_GT(wins, 0);
}

// Castle Neverfell, by three heroes of KALVORA_CAREER_FROM whose careers were played before.
TEST(Castle, DISABLED_IsForThree) {
  constexpr double EVENING = 3600;  // seconds
  const std::string level = Setting("KALVORA_CAREER_FROM", "14");
  HomeFriends friends;
  friends.frame = 1.0 / 30;
  std::vector<std::unique_ptr<Career>> party;
  for (const char* who : {"Warrior", "Ranger", "Mage"}) {
    std::filesystem::copy(Saved(who, level), friends.folder.path / Str(party.size()),
                          std::filesystem::copy_options::recursive);
    party.push_back(std::make_unique<Career>(friends, who));
    if (party.size() > 1) party.back()->Join(*party[0]);
    else party[0]->game.Click("Host a game"), party[0]->GoOn();
  }
  Career& leader = *party[0];
  const double begun = leader.game.time.unscaledTime;
  const auto seconds = [&] { return leader.game.time.unscaledTime - begun; };
  std::map<std::string, int> kills;
  while (kills["TheLastButler"] == 0 && seconds() < EVENING) {
    if (HomeFriends::PlaceOf(leader.game) != "Neverfell") ASSERT_TRUE(leader.Travel("Neverfell"));
    ASSERT_TRUE(friends.Until(
        [&] { return std::ranges::all_of(party, [](const auto& each) { return HomeFriends::HeroOf(each->game); }); }));
    for (const auto& each : party)
      if (each->Hero().IsDead()) each->ComeBack();
    const auto enemy = leader.Nearest<Career::Monster>([](const Career::Monster& each) { return !each.IsDead(); });
    if (!enemy) {
      leader.Wait(1);
      continue;
    }
    const std::string kind = enemy->characterDatabase->Id();
    const uint32_t id = enemy->ObjectId();
    for (const auto& each : party) each->TryToGo(enemy ? enemy->transform->Position() : engine::Vector3(), 11);
    while (enemy && !enemy->IsDead() && seconds() < EVENING &&
           std::ranges::any_of(party, [](const auto& each) { return !each->Hero().IsDead(); })) {
      for (const auto& each : party) each->Help(id);
      leader.Wait(0.2);
    }
    if (!enemy || enemy->IsDead()) ++kills[kind];
    std::cout << static_cast<int>(seconds() / 60) << " min: " << kind << " " << (enemy ? enemy->CurrentHp() : 0);
    for (const auto& each : party) std::cout << ", " << each->Hero().CurrentHp() << " of " << each->Hero().MaxHp();
    std::cout << std::endl;
  }
  for (const auto& each : party) std::cout << each->Table();
  EXPECT_EQ(kills["TheLastButler"], 1);
}
