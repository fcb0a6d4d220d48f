#include "gamedata/MapInfo.h"

#include "character/CharacterData.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "gamedata/Attributes.h"
#include "gamedata/MonsterCharacter.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

using Player = BasePlayerCharacterEntity;
using Monster = BaseMonsterCharacterEntity;

class FriendOrFoe : public testing::Test {
 protected:
  FriendOrFoe() { BaseGameNetworkManager::SetCurrentMapInfo(&map); }
  Player& AddPlayer(const char* id) {
    auto& player = game.Spawn<Player>(id);
    player.SetId(id);
    return player;
  }
  Monster& AddMonster(MonsterCharacter& kind, BaseCharacterEntity* summoner = nullptr) {
    auto& monster = game.Spawn<Monster>(kind.Name());
    monster.characterDatabase = &kind;
    if (summoner) monster.Summon(*summoner, SummonType::PetItem, 1);
    return monster;
  }
  MonsterCharacter& AddKind(const char* name, uint16_t allyId) {
    auto& kind = game.Make<MonsterCharacter>(name);
    kind.allyId = allyId;
    GameInstance::AddCharacters({&kind});
    return kind;
  }
  // Returns "ally", "enemy" or "neither".
  static std::string Judge(const BaseCharacterEntity& judge, const EntityInfo& target) {
    const bool ally = judge.IsAlly(target), enemy = judge.IsEnemy(target);
    return ally && enemy ? "both" : ally ? "ally" : enemy ? "enemy" : "neither";
  }
  static std::string Judge(const BaseCharacterEntity& judge, const BaseCharacterEntity& target) {
    return Judge(judge, target.GetInfo());
  }

  TestGame game;
  MapInfo& map = game.Make<MapInfo>("Plain");
  Player &hero = AddPlayer("hero"), &other = AddPlayer("other");
};

}  // namespace

TEST_F(FriendOrFoe, PlayersBySideOfTheMapsMode) {
  const auto setSide = [](Player& player, MapInfo::PvpMode mode, int32_t side) {
    player.SetPartyId(mode == MapInfo::PvpMode::Pvp ? side : 0);
    player.SetFactionId(mode == MapInfo::PvpMode::FactionPvp ? side : 0);
    player.SetGuildId(mode == MapInfo::PvpMode::GuildPvp ? side : 0);
  };
  EXPECT_EQ(Judge(hero, other), "ally") << "in peace, whatever their sides";
  for (const auto mode : {MapInfo::PvpMode::Pvp, MapInfo::PvpMode::FactionPvp, MapInfo::PvpMode::GuildPvp}) {
    map.pvpMode = mode;
    const struct {
      int32_t mine, theirs;
      const char* verdict;
    } cases[] = {{0, 0, "enemy"}, {0, 5, "enemy"}, {5, 0, "enemy"}, {5, 6, "enemy"}, {5, 5, "ally"}};
    for (const auto& each : cases) {
      setSide(hero, mode, each.mine);
      setSide(other, mode, each.theirs);
      EXPECT_EQ(Judge(hero, other), each.verdict) << each.mine << " " << each.theirs;
      EXPECT_EQ(Judge(hero, hero), "ally");
    }
  }
}

TEST_F(FriendOrFoe, MonstersByTheirSummonerAndTheirKind) {
  MonsterCharacter &wolf = AddKind("Wolf", 1), &bear = AddKind("Bear", 1), &boar = AddKind("Boar", 2);
  Monster &wild = AddMonster(wolf), &wildBear = AddMonster(bear), &wildBoar = AddMonster(boar);
  Monster &pet = AddMonster(wolf, &hero), &othersPet = AddMonster(wolf, &other);
  const EntityInfo tree{.type = "BuildingEntity", .id = "tree"}, nobody{.type = std::string(EntityTypes::Player)};
  for (const bool isPeace : {true, false}) {
    SCOPED_TRACE(isPeace);
    map.pvpMode = isPeace ? MapInfo::PvpMode::None : MapInfo::PvpMode::Pvp;
    const std::string others = isPeace ? "ally" : "enemy";
    EXPECT_EQ(Judge(hero, wild), "enemy");
    EXPECT_EQ(Judge(hero, pet), "ally");
    EXPECT_EQ(Judge(hero, othersPet), others);
    EXPECT_EQ(Judge(hero, tree), "neither");
    EXPECT_EQ(Judge(hero, nobody), "neither");

    EXPECT_EQ(Judge(pet, hero), "ally");
    EXPECT_EQ(Judge(pet, other), others);
    EXPECT_EQ(Judge(pet, othersPet), others);
    EXPECT_EQ(Judge(pet, wild), "enemy");

    EXPECT_EQ(Judge(wild, hero), "enemy");
    EXPECT_EQ(Judge(wild, wildBear), "ally") << "another kind with the same number";
    EXPECT_EQ(Judge(wild, wildBoar), "neither");
    EXPECT_EQ(Judge(wild, pet), "neither");
    EXPECT_EQ(Judge(wild, tree), "neither");
    EXPECT_EQ(Judge(wild, nobody), "neither");
  }
  engine::DestroyNow(*hero.gameObject);
  EXPECT_EQ(Judge(pet, other), "neither") << "it has nobody to fight for";
  EXPECT_EQ(Judge(pet, wild), "neither");
}

TEST(Maps, BringTheDeadBackWhereTheirFactionMeets) {
  TestGame game;
  auto &map = game.Make<MapInfo>("Plain"), &temple = game.Make<MapInfo>("Temple");
  auto& elves = game.Make<Faction>("Elves");
  PlayerCharacterData hero;
  hero.SetRespawnMapName("Town");
  hero.SetRespawnPosition({1, 2, 3});
  map.respawnPointsByCondition = {{.forFaction = &elves, .warpToMapInfo = &temple, .warpToPosition = {4, 5, 6}}};
  EXPECT_EQ(map.GetRespawnPoint(hero).mapName, "Town");
  EXPECT_EQ(map.GetRespawnPoint(hero).position, Vector3(1, 2, 3));
  hero.SetFactionId(elves.DataId());
  EXPECT_EQ(map.GetRespawnPoint(hero).mapName, "Temple");
  EXPECT_EQ(map.GetRespawnPoint(hero).position, Vector3(4, 5, 6));
  map.respawnPointsByCondition[0].warpToMapInfo = nullptr;
  EXPECT_EQ(map.GetRespawnPoint(hero).mapName, "");
}
