#include "gamedata/UsableItems.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/DefaultServerCharacterHandlers.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

namespace {

class Traveller : public Described<Traveller, BaseGameNetworkManager> {
 public:
  std::vector<std::string> journeys;
  void WarpCharacter(WarpPortalType, BasePlayerCharacterEntity&, const std::string& mapName, const Vector3& position,
                     bool, const Vector3&) override {
    journeys.push_back(engine::Str("\"", mapName, "\" ", position.x));
  }
};
class Home : public Described<Home, DefaultServerCharacterHandlers> {
 public:
  std::vector<std::string>* journeys = nullptr;
  void Respawn(int32_t option, IPlayerCharacterData&) override { journeys->push_back(engine::Str("home ", option)); }
};

class UsableItems : public testing::Test {
 protected:
  UsableItems() {
    auto& home = network.gameObject->AddComponent<Home>();
    home.journeys = &network.journeys;
    GameInstance::ServerCharacterHandlers() = Ref<IServerCharacterHandlers>(&home);
  }
  // Uses an item; returns how many are left.
  int Use(IUsableItem& item, BaseCharacterEntity& character, int16_t level = 1) {
    character.NonEquipItems().Clear();
    const CharacterItemPtr carried = CharacterItem::Create(item.DataId(), level);
    character.NonEquipItems().Add(carried);
    item.UseItem(character, 0, carried);
    return character.NonEquipItems().Count();
  }

  TestGame game;
  Traveller& network = engine::CreateObject("Network").AddComponent<Traveller>();
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 100});
};

TEST_F(UsableItems, OnlyTheLivingUseOnesThatHaveALevel) {
  auto& potion = game.Make<PotionItem>("Potion");
  GameInstance::AddItems({&potion});
  std::vector<int32_t> drunk;
  hero.onBuff = [&](int32_t dataId) { drunk.push_back(dataId); };
  EXPECT_EQ(Use(potion, hero, 0), 1);
  EXPECT_EQ(Use(potion, hero), 0);
  hero.SetCurrentHp(0);
  EXPECT_EQ(Use(potion, hero), 1);
  EXPECT_EQ(drunk, std::vector{potion.DataId()});
}

TEST_F(UsableItems, PlayersTravel) {
  auto& scroll = game.Make<WarpToMapItem>("Scroll");
  scroll.warpToPosition = {3, 0, 0};
  auto& stone = game.Make<WarpToRespawnPointItem>("Stone");
  GameInstance::AddItems({&scroll, &stone});
  EXPECT_EQ(Use(scroll, hero), 0);
  EXPECT_EQ(Use(stone, hero), 0);
  auto& map = game.Make<MapInfo>("Forest");
  scroll.warpToMapInfo = &map;
  Use(scroll, hero);

  auto& monster = game.Spawn<BaseMonsterCharacterEntity>("Monster");
  monster.SetCurrentHp(1);
  EXPECT_EQ(Use(scroll, monster), 1);
  hero.SetIsWarping(true);  // on the way to another map, the hero keeps both items
  EXPECT_EQ(Use(scroll, hero) + Use(stone, hero), 2);
  EXPECT_EQ(network.journeys, (std::vector<std::string>{"\"\" 3", "home 0", "\"Forest\" 3"}));
}

TEST_F(UsableItems, AMapThatKeepsTheFallenLetsReadersGoHome) {
  auto& camp = game.Make<MapInfo>("Camp");
  camp.respawnPointsByCondition = {{.warpToMapInfo = &camp}};
  GameInstance::AddMapInfos({&camp, &game.Make<MapInfo>("Village")});
  BaseGameNetworkManager::SetCurrentMapInfo(&camp);
  hero.SetRespawnMapName("Village");
  auto& handlers = network.gameObject->AddComponent<DefaultServerCharacterHandlers>();
  handlers.Respawn(0, hero);
  hero.SetCurrentHp(0);
  handlers.Respawn(0, hero);
  EXPECT_EQ(network.journeys, (std::vector<std::string>{"\"Village\" 0", "\"Camp\" 0"}));
}

}  // namespace
