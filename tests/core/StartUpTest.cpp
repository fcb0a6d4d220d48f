// The start of the game, from its first scene to the home scene, with different game data.
#include "core/GameDatabase.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/NpcDialog.h"
#include "tests/kit/TestGame.h"
#include "ui/framework/UISceneLoading.h"

using namespace Kalvora;

static TestFiles Game(const std::string& settings, TestFiles data = {}) {
  data.insert(
      data.end(),
      {{"scenes/init", R"({ "objects": [ { "name": "Game", "GameInstance": { "homeScene": { "sceneName": "Home" })" +
                           settings + " } } ] }"},
       {"scenes/Home", R"({ "objects": [ { "name": "Welcome" } ] })"}});
  return data;
}
static std::vector<std::string> Names(const auto& table) {
  std::vector<std::string> names;
  for (const auto& [key, value] : table) names.push_back(value->Name());
  return names;
}
using testing::ElementsAre;

TEST(StartUp, TheGameOpensItsHomeSceneWithoutAWarning) {
  engine::LogCapture log;
  TestApp app({}, {.assets = std::filesystem::path(KALVORA_SOURCE_DIR) / "assets"});
  ASSERT_TRUE(app.scenes.LoadNow("init"));
  for (int i = 0; i < 600 && app.scenes.Active().Name() != GameInstance::Singleton()->HomeSceneName(); ++i) app.Frame();
  app.Seconds(1);
  EXPECT_EQ(app.scenes.Active().Name(), GameInstance::Singleton()->HomeSceneName());
  EXPECT_FALSE(UISceneLoading::Singleton()->rootObject->IsActive());
  EXPECT_THAT(log.Lines(), ElementsAre());
}

TEST(StartUp, TheNetworkMayStandBeforeTheGame) {
  TestApp app({{"scenes/init", R"({ "objects": [ { "DadEzuNetworkManager": {}, "GridManager": {} },
                                                 { "GameInstance": { "homeScene": { "sceneName": "Home" } } } ] })"},
               {"scenes/Home", R"({ "objects": [ { "name": "Welcome" } ] })"}});
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_EQ(app.scenes.Active().Name(), "Home");
}

TEST(StartUp, ABrokenAssetIsNamedAndTheRestLoads) {
  engine::LogCapture log;
  TestApp app(Game("", {{"items/Axe", R"({ "class": "JunkItem" })"},
                        {"items/Bow", R"({ "class": "JunkItem", "weight": )"},
                        {"items/Cup", R"({ "class": "JunkItem", "weight": "heavy", "sellPrice": 3 })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_EQ(app.scenes.Active().Name(), "Home");
  EXPECT_THAT(Names(GameInstance::Items()), ElementsAre("Axe", "Cup", "<DEFAULT_WEAPON>"));
  EXPECT_EQ(GameInstance::Items().Get(BaseGameData::MakeDataId("Cup"))->sellPrice, 3);
  EXPECT_TRUE(log.Has("items/Bow.json:1"));
  EXPECT_TRUE(log.Has("items/Cup.json:1"));
}

TEST(StartUp, AmmunitionIsFoundByWhatShootsIt) {
  TestApp app(Game("", {{"Arrows", R"({ "class": "AmmoType" })"},
                        {"Arrow", R"({ "class": "AmmoItem", "ammoType": "Arrows" })"},
                        {"Bolt", R"({ "class": "AmmoItem", "ammoType": "Arrows" })"},
                        {"Pebble", R"({ "class": "AmmoItem" })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  ASSERT_EQ(GameInstance::ItemsByAmmoType().Count(), 1u);
  EXPECT_THAT(Names(GameInstance::ItemsByAmmoType().begin()->second), ElementsAre("Arrow", "Bolt"));
}

// Goods of the cash shop must be registered, even if no other list contains them.
TEST(StartUp, WhatTheShopSellsIsKnown) {
  TestApp app(Game(
      R"(, "gameDatabase": "Data", "cashShopDatabase": "Shop")",
      {{"Data", R"({ "class": "GameDatabase" })"},
       {"Shop", R"({ "class": "CashShopDatabase", "cashStopItems": ["Offer"] })"},
       {"Offer", R"({ "class": "CashShopItem", "receiveItems": [ { "item": "Cup", "amount": 1 } ] })"},
       {"Cup",
        R"({ "class": "AmmoItem", "ammoType": "Cups", "cashShopItemGeneratingList": [ { "amount": 2 }, { "amount": 9 } ] })"},
       {"Cups", R"({ "class": "AmmoType" })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_THAT(Names(GameInstance::Items()), ElementsAre("<DEFAULT_WEAPON>", "Cup"));
  EXPECT_EQ(GameInstance::ItemsByAmmoType().Count(), 1u);
  EXPECT_THAT(Names(GameInstance::CashShopItems()),
              ElementsAre("Offer", "<CASHSHOPITEM_Cup_0>", "<CASHSHOPITEM_Cup_1>"));
}

// So must the items that heroes begin with and monsters drop.
TEST(StartUp, WhatPeopleBringIsKnown) {
  TestApp app(
      Game(R"(, "gameDatabase": "Data", "startItems": [ { "item": "Cup", "amount": 1 } ])",
           {{"Data", R"({ "class": "GameDatabase", "playerCharacters": ["Mage"], "monsterCharacters": ["Magpie"] })"},
            {"Mage", R"({ "class": "PlayerCharacter", "startItems": [ { "item": "Hat", "amount": 1 } ] })"},
            {"Magpie", R"({ "class": "MonsterCharacter",
                            "randomCurrencies": [ { "currency": "Acorn", "minAmount": 1, "maxAmount": 2 } ] })"},
            {"Cup", R"({ "class": "JunkItem" })"},
            {"Hat", R"({ "class": "JunkItem" })"},
            {"Acorn", R"({ "class": "Currency" })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_THAT(Names(GameInstance::Items()), ElementsAre("Hat", "<DEFAULT_WEAPON>", "Cup"));
  EXPECT_THAT(Names(GameInstance::Currencies()), ElementsAre("Acorn"));
}

TEST(StartUp, TheFirstInstanceStays) {
  TestApp app(Game("", {{"Axe", R"({ "class": "JunkItem" })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  GameInstance* first = GameInstance::Singleton();
  first->loadHomeScenePreventions["test"] = true;  // would let a second start show
  first->onGameDataLoaded.Add(first, [] { ADD_FAILURE() << "the data is loaded again"; });
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_EQ(GameInstance::Singleton(), first);
  EXPECT_EQ(app.scenes.FindAll<GameInstance>(true).size(), 1u);
  EXPECT_EQ(Names(GameInstance::Items()).front(), "Axe");
}

TEST(StartUp, TheHomeSceneCanBeHeldBack) {
  TestApp app(Game(""));
  app.scenes.LoadNow("init");
  GameInstance& game = *GameInstance::Singleton();
  game.loadHomeScenePreventions["news"] = true;
  int loaded = 0;
  game.onGameDataLoaded.Add(nullptr, [&] { ++loaded; });
  app.Frames(10);
  EXPECT_EQ(loaded, 1);
  EXPECT_EQ(app.scenes.Active().Name(), "init");
  game.LoadHomeScene();
  app.Frames(3);
  EXPECT_EQ(app.scenes.Active().Name(), "Home");
}

TEST(StartUp, MonstersHaveTheStockWeaponWhateverPlayersHave) {
  const TestFiles data = {{"Fists", R"({ "class": "WeaponItem" })"}, {"Cup", R"({ "class": "JunkItem" })"}};
  for (const auto& [setting, weapon] : {std::pair{"", "<DEFAULT_WEAPON>"},
                                        {R"(, "defaultWeaponItem": "Cup")", "<DEFAULT_WEAPON>"},
                                        {R"(, "defaultWeaponItem": "Fists")", "Fists"}}) {
    TestApp app(Game(setting, data));
    app.scenes.LoadNow("init");
    app.Frames(5);
    const GameInstance& game = *GameInstance::Singleton();
    EXPECT_EQ(game.defaultWeaponItem->Name(), weapon);
    EXPECT_EQ(game.monsterWeaponItem->Name(), "<DEFAULT_WEAPON>");
    EXPECT_EQ(game.defaultWeaponItem == game.monsterWeaponItem, game.defaultWeaponItem->Name() == "<DEFAULT_WEAPON>");
    EXPECT_THAT(Names(GameInstance::Items()), testing::Contains("<DEFAULT_WEAPON>").Times(1));
  }
}

TEST(StartUp, PhonesHaveTheirOwnHomeSceneAndPace) {
  TestApp app(Game(R"(, "homeMobileScene": { "sceneName": "SmallHome" }, "testInEditorMode": "Mobile")"));
  auto& input = engine::Input::Current();
  app.scenes.LoadNow("init");
  const GameInstance& game = *GameInstance::Singleton();
  EXPECT_EQ(app.targetFrameRate, 30);  // because nothing is drawn
  for (const auto& [platform, home] : {std::pair{engine::Platform::Desktop, "Home"},
                                       {engine::Platform::Mobile, "SmallHome"},
                                       {engine::Platform::Editor, "SmallHome"}}) {
    input.platform = platform;
    EXPECT_EQ(game.HomeSceneName(), home);
  }
}

// ---------------------------------------------------------------- lists filled by hand

TEST(GameDatabase, RegistersWhatItsEntriesReferTo) {
  TestApp app(
      Game(R"(, "gameDatabase": "Data")", {{"Data", R"({ "class": "GameDatabase", "items": ["Bow"] })"},
                                           {"Bow", R"({ "class": "WeaponItem", "weaponType": "Bows" })"},
                                           {"Bows", R"({ "class": "WeaponType", "requireAmmoType": "Arrows" })"},
                                           {"Arrows", R"({ "class": "AmmoType" })"},
                                           {"Cup", R"({ "class": "JunkItem" })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  EXPECT_THAT(Names(GameInstance::Items()), ElementsAre("Bow", "<DEFAULT_WEAPON>"));
  EXPECT_THAT(Names(GameInstance::AmmoTypes()), ElementsAre("Arrows"));
}

TEST(GameDatabase, CompletesItsLists) {
  TestGame game;
  auto &spear = game.Make<WeaponItem>("Spear"), &dirk = game.Make<WeaponItem>("Dirk");
  spear.weaponType = &game.Make<WeaponType>("Long");
  dirk.weaponType = &game.Make<WeaponType>("Light");
  auto& database = game.Make<GameDatabase>("Data");
  database.items = {&spear, &dirk, nullptr};
  database.LoadReferredData();
  EXPECT_THAT(database.items, ElementsAre(&dirk, &spear));
  EXPECT_THAT(database.weaponTypes, ElementsAre(dirk.weaponType, spear.weaponType));
}

// Dialogs are identified by a number made from their name, and a graph renames its dialogs.
TEST(StartUp, DialogsAreStoredUnderTheNamesTheirGraphGivesThem) {
  TestApp app(Game("", {{"Hello", R"({ "class": "NpcDialog" })"},
                        {"Smith", R"({ "class": "NpcDialogGraph", "nodes": ["Hello"] })"}}));
  app.scenes.LoadNow("init");
  app.Frames(5);
  ASSERT_EQ(GameInstance::NpcDialogs().Count(), 1u);
  EXPECT_EQ(GameInstance::NpcDialogs().begin()->first, GameInstance::NpcDialogs().begin()->second->DataId());
}
