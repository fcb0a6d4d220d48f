// The commands of game masters: their answers and effects.
#include "server/GMCommands.h"

#include "combat/MonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/DefaultServerUserHandlers.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

using Hero = BasePlayerCharacterEntity;

// Notes who was sent to which map.
class WarpingManager : public Described<WarpingManager, BaseGameNetworkManager> {
 public:
  std::string warped;
  using BaseGameNetworkManager::WarpCharacter;
  void WarpCharacter(Hero& character, const std::string& mapName, const engine::Vector3& position, bool,
                     const engine::Vector3&) override {
    warped =
        engine::Str(character.CharacterName(), " to ", mapName, " at ", position.x, ' ', position.y, ' ', position.z);
  }
};

// Ada is a game master on the map Green Hills, and Ben plays there.
class GMCommandsTest : public testing::Test {
 protected:
  GMCommandsTest() {
    auto& object = engine::CreateObject("Network");
    object.AddComponent<DefaultServerUserHandlers>();
    object.AddComponent<DefaultServerGameMessageHandlers>();
    object.AddComponent<DefaultServerChatHandlers>();
    manager = &object.AddComponent<WarpingManager>();
    Host();
    auto& map = game.Make<MapInfo>("Green Hills");
    map.scene.sceneName = "Hills";
    map.startPosition = {1, 2, 3};
    GameInstance::AddMapInfos({&map});
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
    for (const char* name : {"Pear", "Old Sword"}) {
      auto& item = game.Make<JunkItem>(name);
      item.defaultTitle = name;
      item.maxStack = name[0] == 'P' ? 10 : 1;
      GameInstance::AddItems({&item});
    }
    GameInstance::AddCharacterEntities(
        {&game.assets.CreateTemplate("entities/Mud Slime").AddComponent<MonsterCharacterEntity>()});
    ada = &Enter("Ada", 1);
    ben = &Enter("Ben", 2);
    cai = &Enter("Cai the Bold", 3);
    ben->transform->SetPosition({4, 0.5f, -6});
    ada->userLevel = 1;
  }
  Hero& Enter(const char* name, engine::ConnectionId connection) {
    auto& hero = game.Spawn<Hero>(name);
    hero.SetId(name);
    hero.SetCharacterName(name);
    hero.SetCurrentHp(10);
    GameInstance::ServerUserHandlers()->AddPlayerCharacter(connection, hero);
    return hero;
  }
  std::string Type(const std::string& text) { return game.instance.gmCommands->HandleGMCommand("Ada", ada, text); }
  size_t Monsters() const { return engine::App::Current().scenes.FindAll<BaseMonsterCharacterEntity>().size(); }

  TestGame game;
  WarpingManager* manager = nullptr;
  Hero *ada = nullptr, *ben = nullptr, *cai = nullptr;
};

}  // namespace

TEST_F(GMCommandsTest, AreAnswered) {
  const std::pair<const char*, const char*> cases[] = {
      {"/LEVEL 10", "Set character level to 10"},
      {"/level  10", ""},
      {"/level 0", "Wrong input data"},
      {"/level", ""},
      {"/statpoint 70000", "Set character statpoint to 70000"},
      {"/skillpoint 4", "Set character skillpoint to 4"},
      {"/gold 40000", "Wrong input data"},
      {"/gold 300", "Set character gold to 300"},
      {"/add_item Apple 1", "Cannot find the item"},
      {"/add_item Apple x", "Wrong input data"},
      {"/add_item Old_Sword 999", "Add item Old Swordx1 to character's inventory"},
      {"/give_gold Ben 500", "Add gold for character: Ben"},
      {"/give_gold Dora 500", ""},
      {"/give_item Ben Pear 3", "Add item Pearx3 to Ben's inventory"},
      {"/give_item Dora Pear 3", ""},
      {"/gold_rate nan", "Wrong input data"},
      {"/gold_rate 1.5", "Set gold rate to 1.5"},
      {"/exp_rate -1", "Wrong input data"},
      {"/exp_rate 0", "Set exp rate to 0"},
      {"/warp Nowhere", "Cannot find the map"},
      {"/warp Green_Hills", "Warping to: Green_Hills (1.00, 2.00, 3.00)"},
      {"/warp_character Ben Green_Hills 1 inf 3", "Wrong input data"},
      {"/warp_character Ben Green_Hills 1 1e30 3", "Wrong input data"},
      {"/warp_character Ben Green_Hills 1 900000 3", "Wrong input data"},  // too high: the player would fall for hours
      {"/warp_character Ben Nowhere 1 2 3", "Cannot find the map"},
      {"/monster Dragon x x", "Cannot find the monster"},
      {"/monster Mud_Slime x 1", "Wrong input data"},
      {"/monster Mud_Slime 5 0", ""},
      {"/kill Ben", "Kill character: Ben"},
      {"/kill Ben", "Character is already dead"},
      {"/suicide", "Suicided"},
      {"/suicide", "Suicided"},
      {"/mute Ben x", "Wrong input data"},
      {"/mute Ben 5", ""},  // only works with accounts
      {"/unmute Ben", ""},
      {"/ban Ben 5", ""},
      {"/unban Ben", ""},
      {"/kick Dora", "Cannot find the character"},
      {"/kick Ben", "Kick character: Ben"},
      {"/kick Cai_the_Bold", "Kick character: Cai_the_Bold"},
      {"/dance", ""},
      {"", ""},
  };
  for (const auto& [typed, reply] : cases) EXPECT_EQ(Type(typed), reply) << typed;
  EXPECT_EQ(ada->Level(), 10);
  EXPECT_EQ(ada->StatPoint(), 70000);
  EXPECT_EQ(ada->Gold(), 300);
  EXPECT_EQ(ben->Gold(), 500);
  EXPECT_EQ(ben->NonEquipItems()[0]->amount, 3);
  EXPECT_TRUE(ada->IsDead() && ben->IsDead());
  EXPECT_EQ(game.instance.gameplayRule->goldRate, 1.5f);
  EXPECT_EQ(Monsters(), 0);
  const std::string help = Type("/help me");
  EXPECT_EQ(std::ranges::count(help, '\n'), 21);
  EXPECT_TRUE(help.starts_with("/level {level} = Set character's level to {level} value.\n/statpoint ")) << help;
  manager->StopHost();
  EXPECT_EQ(game.instance.gameplayRule->goldRate, 1) << "in the next game";
}

TEST_F(GMCommandsTest, FindWhoeverIsCalledAsTyped) {
  Enter("KiIIer", 4);
  Enter("\u041C\u0410\u0420\u041A", 5);  // Russian letters
  EXPECT_EQ(Type("/kick Killer"), "Kick character: Killer");
  EXPECT_EQ(Type("/kick MAPK"), "Kick character: MAPK");
  Enter("Nick", 6);
  EXPECT_EQ(Type("/kick NIck_"), "Cannot find the character") << "that is somebody else, who may be on another map";
}

TEST_F(GMCommandsTest, MoveCharacters) {
  const std::pair<const char*, const char*> cases[] = {
      {"/warp Green_Hills", "Ada to Green Hills at 1 2 3"},
      {"/warp_character Ben Green_Hills 1 2 3.5", "Ben to Green Hills at 1 2 3.5"},
      {"/warp_to_character Ben", "Ada to Green Hills at 4 0.5 -6"},
      {"/warp_to_character Cai_the_Bold", "Ada to Green Hills at 0 0 0"},
      {"/summon Cai_the_Bold", "Cai the Bold to Green Hills at 0 0 0"},
      {"/summon Ben", "Ben to Green Hills at 0 0 0"},
      {"/summon Dora", ""},
      {"/warp_to_character Dora", ""},
  };
  for (const auto& [typed, warped] : cases) {
    manager->warped.clear();
    (void)Type(typed);
    EXPECT_EQ(manager->warped, warped) << typed;
  }
  game.instance.gmCommands->HandleGMCommand("Cai the Bold", cai, "/warp_to_character Ben");
  EXPECT_EQ(manager->warped, "Cai the Bold to Green Hills at 4 0.5 -6");
}

TEST_F(GMCommandsTest, SummonNoMoreMonstersThanTheGameCanTake) {
  const engine::LogCapture log;  // expects the complaint that they can't walk
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Type("/monster Mud_Slime 5 2000000000"), "");
  EXPECT_EQ(Monsters(), DefaultGMCommands::MAX_MONSTERS);
  EXPECT_EQ(engine::App::Current().scenes.FindAll<BaseMonsterCharacterEntity>()[0]->Level(), 5);
}

TEST_F(GMCommandsTest, KillOnce) {
  int died = 0;
  const auto dies = [&] { ++died; };
  ben->onDead.Add(nullptr, dies);
  ada->onDead.Add(nullptr, dies);
  EXPECT_EQ(Type("/kill Ben"), "Kill character: Ben");
  game.instance.gameplayRule->ApplyFallDamage(*ben, {4, 100, -6});  // the player was falling
  EXPECT_EQ(died, 1);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Type("/suicide"), "Suicided");
  EXPECT_EQ(died, 2);

  cai->SetCurrentHp(0);
  cai->CallAllOnDead();  // as for heroes who enter the world dead
  cai->onDead.Add(nullptr, dies);
  game.instance.gameplayRule->ApplyFallDamage(*cai, {0, 100, 0});
  EXPECT_EQ(died, 2);
}

TEST_F(GMCommandsTest, AreForGameMasters) {
  const BaseGMCommands& commands = *game.instance.gmCommands;
  std::string command;
  EXPECT_TRUE(commands.IsGMCommand("/Kill everybody", command));
  EXPECT_EQ(command, "/Kill");
  EXPECT_FALSE(commands.IsGMCommand("/killer", command));
  EXPECT_EQ(command, "");
  EXPECT_TRUE(commands.CanUseGMCommand(ada, "/kill"));
  EXPECT_FALSE(commands.CanUseGMCommand(ben, "/kill"));
  EXPECT_FALSE(commands.CanUseGMCommand(nullptr, "/kill"));
  EXPECT_EQ(game.instance.gmCommands->HandleGMCommand("", nullptr, "/level 3"), "") << "the server has no level";
}
