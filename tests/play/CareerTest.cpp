// Careers from level 1 to 20, one for each class: tests/play/career CLASS. They take many minutes, so the usual tests
// leave them out.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <iostream>

#include "character/CharacterRecords.h"
#include "tests/play/Career.h"

using engine::Str;

// KALVORA_CAREER names the class, KALVORA_CAREER_FROM the level it begins with, as it was saved by an earlier one;
// KALVORA_CAREERS is the folder where each new level is saved.
TEST(Career, DISABLED_FromOneToTwenty) {
  const auto setting = [](const char* name, const char* otherwise) {
    const char* value = std::getenv(name);
    return std::string(value ? value : otherwise);
  };
  const std::string who = setting("KALVORA_CAREER", "Warrior"), from = setting("KALVORA_CAREER_FROM", "1");
  const std::filesystem::path saved = std::filesystem::path(setting("KALVORA_CAREERS", "/tmp/careers")) / who;

  HomeFriends friends;
  friends.frame = 1.0 / 30;
  const std::filesystem::path data = friends.folder.path / "0";
  if (from != "1") std::filesystem::copy(saved / from, data, std::filesystem::copy_options::recursive);
  const auto begun = std::chrono::steady_clock::now();
  Career career(friends, who);
  career.onLevel = [&](int level) {
    std::error_code wasWritten;
    do {
      career.Wait(3);  // until it is saved
      std::filesystem::remove_all(saved / Str(level));
      std::filesystem::create_directories(saved);
      std::filesystem::copy(data, saved / Str(level), std::filesystem::copy_options::recursive, wasWritten);
    } while (wasWritten);
    const double real = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
    std::cout << career.Table() << static_cast<int>(career.game.time.unscaledTime / real) << " times as fast as life"
              << std::endl;
  };
  career.game.random = engine::Random(std::stoull(setting("KALVORA_CAREER_SEED", "1")));
  if (from == "1") career.Begin();
  else career.game.Click("Single player"), career.GoOn();
  career.LiveUntil(static_cast<int16_t>(std::stoi(setting("KALVORA_CAREER_TO", "20"))));
  std::cout << career.Table();
}
