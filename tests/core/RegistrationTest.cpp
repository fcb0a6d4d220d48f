#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"
#include "presentation/models/GameEntityModel.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(Registration, TheFirstUnderAnIdStays) {
  TestGame game;
  auto& first = game.Make<Currency>("Silver");
  auto& second = game.Make<Currency>("Coin");
  second.id = "Silver";
  GameInstance::AddCurrencies({&first, &second, nullptr, &first});
  EXPECT_EQ(GameInstance::Currencies().Count(), 1u);
  EXPECT_EQ(GameInstance::Currencies().Get(GenericUtils::GenerateHashId("Silver")), &first);
}

// Data that refers to other data, which may refer back to it.
class Knot : public Described<Knot, Currency> {
 public:
  void PrepareRelatesData() override {
    ++prepared;
    GameInstance::AddCurrencies({other});
  }
  Currency* other = nullptr;
  int prepared = 0;
};

TEST(Registration, CirclesEnd) {
  TestGame game;
  auto &one = game.Make<Knot>("One"), &two = game.Make<Knot>("Two");
  one.other = &two;
  two.other = &one;
  for (int i = 0; i < 2; ++i) GameInstance::AddCurrencies({&one});
  EXPECT_EQ(GameInstance::Currencies().Count(), 2u);
  EXPECT_EQ(one.prepared + two.prepared, 2);
}

TEST(Registration, TwoIdsWithTheSameNumberAreReported) {
  TestGame game;
  auto &axe = game.Make<Currency>("Axe"), &other = game.Make<Currency>("FxB");
  ASSERT_EQ(axe.DataId(), other.DataId());
  const engine::LogCapture log;
  GameInstance::AddCurrencies({&axe, &other});
  EXPECT_EQ(GameInstance::Currencies().Get(axe.DataId()), &axe);
  EXPECT_TRUE(log.Has("\"FxB\" have the same number"));
}

TEST(Registration, WhatIsLeftOutIsReported) {
  TestGame game({{"money/Coin", R"({ "class": "Currency" })"},
                 {"old/Coin", R"({ "class": "Currency" })"},
                 {"maps/Moon", R"({ "class": "MapInfo" })"}});
  const engine::LogCapture log;
  for (int i = 0; i < 2; ++i) GameInstance::AddCurrencies(game.assets.LoadAll<Currency>("money"));
  EXPECT_FALSE(log.Has("Coin"));
  GameInstance::AddCurrencies(game.assets.LoadAll<Currency>("old"));
  EXPECT_TRUE(log.Has("old/Coin is left out: money/Coin has the same name"));
  GameInstance::AddMapInfos(game.assets.LoadAll<BaseMapInfo>());
  EXPECT_TRUE(log.Has("The map Moon is left out: it has no scene"));
}

TEST(Registration, ModelsOfATemplateGetNumbersOnce) {
  TestGame game;
  GameObject& hero = game.assets.CreateTemplate("Hero");
  auto& entity = hero.AddComponent<BasePlayerCharacterEntity>();
  std::vector<const GameEntityModel*> models{&hero.AddComponent<GameEntityModel>()};
  for (const char* part : {"Cape", "Hat"})
    models.push_back(&engine::CreateObject(part, &hero).AddComponent<GameEntityModel>());
  for (int i = 0; i < 2; ++i) GameInstance::AddCharacterEntities({&entity});
  for (int32_t i = 0; i < 3; ++i) EXPECT_EQ(models[static_cast<size_t>(i)]->Id(), i + 1);
  const GameObject& copy = engine::Instantiate(hero, {.active = true});
  EXPECT_EQ(copy.GetComponent<GameEntityModel>()->Id(), 1);
}
