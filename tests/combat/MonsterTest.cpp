#include "combat/MonsterSpawnArea.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Quest.h"
#include "gamedata/StatusEffect.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerUserHandlers.h"
#include "net/social/SocialGroups.h"
#include "tests/combat/Monsters.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

// Notes the experience that guilds get. Everybody is online.
class Guilds : public Described<Guilds, DefaultServerGuildHandlers> {
 public:
  void IncreaseGuildExp(IPlayerCharacterData&, int32_t exp) override { guildExp += exp; }
  int32_t guildExp = 0;
};

class MonsterEntities : public testing::Test, public Glade {
 protected:
  MonsterEntities() {
    kind.randomExp.baseAmount = {100, 100};
    kind.randomGold.baseAmount = {50, 50};
    GameInstance::ServerUserHandlers() = Ref<IServerUserHandlers>(&users);
    GameInstance::ServerPartyHandlers() = Ref<IServerPartyHandlers>(&parties);
    GameInstance::ServerGuildHandlers() = Ref<IServerGuildHandlers>(&guilds);
    for (Fighter* player : {&hero, &friendOfHero}) {
      player->SetCharacterName(player->Id());
      users.AddPlayerCharacter(users.PlayerCharactersCount(), *player);
    }
  }
  void HuntBoars(Fighter& player) {
    auto& quest = game.Make<Quest>("Boars");
    quest.tasks = {{.taskType = QuestTaskType::KillMonster, .monsterCharacterAmount = {&kind, 3}}};
    GameInstance::AddQuests({&quest});
    player.AcceptQuest(quest.DataId());
  }
  engine::GameObject& registries = engine::CreateObject("Registries");
  DefaultServerUserHandlers& users = registries.AddComponent<DefaultServerUserHandlers>();
  DefaultServerPartyHandlers& parties = registries.AddComponent<DefaultServerPartyHandlers>();
  Guilds& guilds = registries.AddComponent<Guilds>();
  Fighter& friendOfHero = MakeHero("Friend");
  MonsterCharacterEntity& boar = MakeMonster({});
};

}  // namespace

// ---------------------------------------------------------------- its life

TEST_F(MonsterEntities, BeginWhole) {
  EXPECT_EQ(boar.Level(), 1);
  EXPECT_EQ(boar.CurrentHp(), 100);
  EXPECT_EQ(boar.gameObject->tag, game.instance.monsterTag.tag);
  EXPECT_EQ(boar.Title(), kind.Title());
  kind.defaultLevel = 4;
  EXPECT_EQ(MakeMonster({}).Level(), 4);
}

TEST_F(MonsterEntities, StandStillWhileNobodySeesThem) {
  MonsterCharacterEntity& farAway = MakeMonster({.position = {500, 0, 0}});
  game.Seconds(3);
  EXPECT_FALSE(boar.gameObject->GetComponent<Paws>()->orders.empty());
  EXPECT_TRUE(farAway.gameObject->GetComponent<Paws>()->orders.empty());
  hero.transform->SetPosition({490, 0, 0});
  game.Seconds(3);
  EXPECT_FALSE(farAway.gameObject->GetComponent<Paws>()->orders.empty());
}

TEST_F(MonsterEntities, AreNotHiddenFromOthers) {
  const Vector3 hideout{200, 0, 0};
  boar.gameObject->GetComponent<Paws>()->isFree = false;
  const auto lead = [&](const Vector3& place) {
    hero.transform->SetPosition(place);
    boar.Teleport(place, {});
    game.Seconds(2);
    EXPECT_LT(Distance(boar.transform->Position(), place), 10);
  };
  for (const Vector3& place : {hideout, Vector3{0, 3, 0}}) {
    lead(place);
    hero.transform->SetPosition({-500, 0, 0});
    game.Seconds(2);
    EXPECT_EQ(boar.transform->Position(), Vector3()) << "left alone at " << place.y;
  }
  lead(hideout);
  game.time.unscaledTime += 300;
  game.Seconds(1);
  EXPECT_EQ(boar.transform->Position(), Vector3()) << "kept there";
}

TEST_F(MonsterEntities, ComeOutAgainWhenTheyHide) {
  auto& veil = game.Make<StatusEffect>("Veil");
  veil.buff.duration.baseAmount = 3;
  veil.buff.isHide = true;
  GameInstance::AddStatusEffects({&veil});
  game.Seconds(2);
  boar.ApplyBuff(veil.DataId(), BuffType::StatusEffect, 1, {});
  game.Seconds(1.5);
  EXPECT_EQ(boar.Identity().ObserverCount(), 0);
  game.Seconds(6);
  EXPECT_GT(boar.Identity().ObserverCount(), 0);
  EXPECT_FALSE(boar.IsHide());
}

// A monster dies when it falls far below its start. Where the start itself is deep, it must live.
TEST_F(MonsterEntities, HaveNotFallenToWhereTheyBegin) {
  MonsterCharacterEntity& deep = MakeMonster({.position = {0, -60, 0}});
  game.Frames(3);
  EXPECT_EQ(deep.CurrentHp(), 100);
}

// ---------------------------------------------------------------- rewards

TEST_F(MonsterEntities, GiveEachWhatItHasDone) {
  Hurt(boar, hero, 40);
  Hurt(boar, friendOfHero, 250);
  boar.Killed(hero.GetInfo());
  EXPECT_EQ(hero.Exp(), 40);
  EXPECT_EQ(hero.Gold(), 20);
  EXPECT_EQ(friendOfHero.Exp(), 100) << "never more than all of it";
  EXPECT_EQ(friendOfHero.Gold(), 50);
  boar.Killed(hero.GetInfo());
  Hurt(boar, hero, 100);
  EXPECT_EQ(hero.Exp(), 40) << "it has died already";
}

TEST_F(MonsterEntities, LeadToTheNextLevel) {
  game.instance.expTree = {100, 1000};
  int cheers = 0;
  hero.onLevelUp.Add(nullptr, [&] { ++cheers; });
  Hurt(boar, hero, 100);
  boar.Killed(hero.GetInfo());
  EXPECT_EQ(std::pair(hero.Level(), cheers), std::pair(int16_t{2}, 1));
}

TEST_F(MonsterEntities, CountForWhoeverCalledTheAttacker) {
  MonsterCharacterEntity& wolf = MakeMonster({.summoner = &hero});
  HuntBoars(hero);
  Hurt(boar, wolf, 100);
  boar.Killed(friendOfHero.GetInfo());  // the last blow takes nothing from who has hurt it
  EXPECT_EQ(hero.Exp(), 100);
  EXPECT_EQ(hero.Quests()[0]->CountKillMonster(kind.DataId()), 1);

  Hurt(wolf, friendOfHero, 100);
  wolf.Killed(friendOfHero.GetInfo());
  EXPECT_EQ(friendOfHero.Exp(), 0) << "nobody is paid for summoned ones";
}

TEST_F(MonsterEntities, CountForFriendsWhoShareTheReward) {
  HuntBoars(friendOfHero);
  for (const bool sharesExp : {false, true}) {
    PartyData party(3, sharesExp, false, "Hero");
    party.AddMember({.id = "Friend"});
    parties.SetParty(3, party);
    hero.SetPartyId(3);
    MonsterCharacterEntity& hunted = MakeMonster({});
    Hurt(hunted, hero, 100);
    hunted.Killed(hero.GetInfo());
    EXPECT_EQ(friendOfHero.Quests()[0]->CountKillMonster(kind.DataId()), sharesExp ? 1 : 0);
    EXPECT_EQ(friendOfHero.Exp(), sharesExp ? 50 : 0);
  }
}

TEST_F(MonsterEntities, RewardPartiesAndGuilds) {
  hero.SetPartyId(3);
  hero.SetGuildId(7);
  PartyData party(3, true, false, "Hero");
  party.AddMember({.id = "Friend"});
  party.AddMember({.id = "Asleep"});
  parties.SetParty(3, party);
  GuildData guild(7, "Wolves", "Hero");
  guild.SetRole(GuildData::LEADER_ROLE, {.roleName = "Master", .shareExpPercentage = 20});
  guilds.SetGuild(7, guild);
  Hurt(boar, hero, 100);
  boar.Killed(hero.GetInfo());
  EXPECT_EQ(guilds.guildExp, 20);
  EXPECT_EQ(hero.Exp(), 40);
  EXPECT_EQ(friendOfHero.Exp(), 40);
  EXPECT_EQ(hero.Gold(), 50);
  EXPECT_EQ(friendOfHero.Gold(), 0);

  parties.SetParty(3, {3, true, true, "Asleep"});
  MonsterCharacterEntity& next = MakeMonster({});
  Hurt(next, hero, 100);
  next.Killed(hero.GetInfo());
  EXPECT_EQ(hero.Exp(), 120) << "a party that nobody finds takes nothing away";

  party.shareItem = true;
  parties.SetParty(3, party);
  MonsterCharacterEntity& last = MakeMonster({});
  Hurt(last, hero, 100);
  last.Killed(hero.GetInfo());
  EXPECT_EQ(friendOfHero.Gold(), 25);
  EXPECT_EQ(hero.Gold(), 50 + 50 + 25);
}

TEST_F(MonsterEntities, HalfBelongsToThePet) {
  auto& pet = MakeMonster({.summoner = &hero});
  pet.Summon(hero, SummonType::PetItem, 1);
  const CharacterSummonPtr record = CharacterSummon::Create(SummonType::PetItem, 1);
  record->objectId = pet.ObjectId();
  hero.Summons().Add(record);
  boar.ApplyDamage({}, hero.GetInfo(), {}, {}, 0);
  EXPECT_EQ(pet.GetTargetEntity(), &boar) << "it joins in";
  Hurt(boar, hero, 100);
  boar.Killed(hero.GetInfo());
  EXPECT_EQ(hero.Exp(), 50);
  EXPECT_GT(pet.Exp(), 0);
}

// ---------------------------------------------------------------- what they leave

TEST_F(MonsterEntities, LeaveWhatTheyHadToTheBest) {
  auto& tusk = game.Make<JunkItem>("Tusk");
  GameInstance::AddItems({&tusk});
  auto& acorn = game.Make<Currency>("Acorn");
  GameInstance::AddCurrencies({&acorn});
  auto& magpie = game.Make<MonsterCharacter>("Magpie");
  magpie.randomItems = {{.item = &tusk, .minAmount = 1, .maxAmount = 9, .dropRate = 1}};
  tusk.maxStack = 1;
  magpie.randomCurrencies = {{.currency = &acorn, .minAmount = 4, .maxAmount = 5}};
  magpie.stats = kind.stats;
  GameInstance::AddCharacters({&magpie});
  game.instance.itemDropEntityPrefab = &game.assets.CreateTemplate("entities/Drop").AddComponent<ItemDropEntity>();
  game.instance.monsterCorpsePrefab =
      &game.assets.CreateTemplate("entities/Corpse").AddComponent<ItemsContainerEntity>();
  const auto kill = [&](MonsterCharacterEntity& monster) {
    monster.characterDatabase = &magpie;
    Hurt(monster, friendOfHero, 70);
    Hurt(monster, hero, 30);
    monster.Killed(hero.GetInfo());
  };
  const auto find = [&]<class T>(const T*) {
    std::vector<T*> found;
    for (const engine::NetworkObject* object : Host().SpawnedObjects())
      if (T* loot = object->gameObject->GetComponent<T>()) found.push_back(loot);
    return found;
  };
  kill(boar);
  const auto drops = find(static_cast<ItemDropEntity*>(nullptr));
  ASSERT_EQ(drops.size(), 1u);
  EXPECT_EQ(drops[0]->DropItems()[0]->amount, 1);
  EXPECT_FALSE(drops[0]->IsAbleToLoot(hero));
  EXPECT_TRUE(drops[0]->IsAbleToLoot(friendOfHero));
  EXPECT_EQ(hero.Currencies().Count(), 0);
  ASSERT_EQ(friendOfHero.Currencies().Count(), 1);
  EXPECT_EQ(friendOfHero.Currencies()[0]->amount, 4);

  game.instance.monsterDeadDropItemMode = DeadDropItemMode::CorpseLooting;
  kill(MakeMonster({}));
  const auto corpses = find(static_cast<ItemsContainerEntity*>(nullptr));
  ASSERT_EQ(corpses.size(), 1u);
  EXPECT_EQ(corpses[0]->items.Count(), 1);
  EXPECT_EQ(find(static_cast<ItemDropEntity*>(nullptr)).size(), 1u);
  EXPECT_FALSE(corpses[0]->IsAbleToLoot(hero));

  PartyData party(3, false, true, "Friend");
  party.AddMember({.id = "Hero"});
  parties.SetParty(3, party);
  friendOfHero.SetPartyId(3);
  kill(MakeMonster({}));
  for (const auto* corpse : find(static_cast<ItemsContainerEntity*>(nullptr)))
    if (corpse != corpses[0]) EXPECT_TRUE(corpse->IsAbleToLoot(hero)) << "a party that shares items";
}

// ---------------------------------------------------------------- friends

TEST_F(MonsterEntities, StandTogetherWhenTheyAreThatKind) {
  kind.characteristic = MonsterCharacteristic::Assist;
  MonsterCharacterEntity& sister = MakeMonster({.position = {3, 0, 0}});
  MonsterCharacterEntity& stranger = MakeMonster({.position = {30, 0, 0}});
  game.Frame();
  boar.NotifyEnemySpottedToAllies(hero);
  EXPECT_EQ(sister.GetTargetEntity(), &hero);
  EXPECT_EQ(stranger.GetTargetEntity(), nullptr);
  sister.SetAttackTarget(&friendOfHero);
  EXPECT_EQ(sister.GetTargetEntity(), &hero) << "one at a time";
  hero.SetCurrentHp(0);
  sister.SetAttackTarget(&friendOfHero);
  EXPECT_EQ(sister.GetTargetEntity(), &friendOfHero);
  sister.SetAttackTarget(&sister);
  EXPECT_EQ(sister.GetTargetEntity(), &friendOfHero);
}

TEST_F(MonsterEntities, FollowTheirSummonerWhereverItGoes) {
  const Ref<MonsterCharacterEntity> wolf = &MakeMonster({.summoner = &hero});
  hero.transform->SetPosition({8, 0, 0});
  game.Seconds(1);
  EXPECT_LT(Distance(wolf->transform->Position(), hero.transform->Position()), 5) << "on foot";
  wolf->gameObject->GetComponent<Paws>()->isFree = false;  // no way leads there
  game.Seconds(6);
  hero.transform->SetPosition({900, 0, 0});
  game.Seconds(1);
  EXPECT_LT(Distance(wolf->transform->Position(), hero.transform->Position()), 5);
  hero.SetCurrentHp(0);
  game.Frames(2);
  EXPECT_FALSE(wolf);
}
