// What players do with the items they carry, what they lose when they die, and what changes with time.
#include "character/CharacterRelatesDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/social/SocialGroups.h"
#include "server/DadEzuServerStorageHandlers.h"
#include "tests/combat/Monsters.h"
#include "tests/net/Town.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"
#include "world/player/SpawnProtection.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

// Notes who opens which storage.
class Keeper : public Described<Keeper, DadEzuServerStorageHandlers> {
 public:
  void OpenStorage(ConnectionId, IPlayerCharacterData& character, const StorageId& storageId) override {
    opened += character.Id() + " " + storageId.GetId() + "; ";
  }
  std::string opened;
};

class PlayerActions : public testing::Test, public Glade {
 protected:
  PlayerActions() {
    GameInstance::AddItems({&potion, &apple});
    potion.maxStack = apple.maxStack = 10;
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({100, 0.01f, 100});
  }
  template <class T>
  T& MakePrefab(const std::string& path) {
    GameObject& object = game.assets.CreateTemplate(path);
    object.AddComponent<engine::SphereCollider>().SetTrigger(true);
    return object.AddComponent<T>();
  }
  static CharacterItemPtr Some(const BaseItem& item, int16_t amount = 1) {
    return CharacterItem::Create(item, 1, amount);
  }
  int Carried(const BaseItem& item) const { return CharacterDataExtension::CountNonEquipItems(hero, item.DataId()); }

  PotionItem& potion = game.Make<PotionItem>("Potion");
  JunkItem& apple = game.Make<JunkItem>("Apple");
  CharacterItemList& bag = hero.NonEquipItems();
};

}  // namespace

TEST_F(PlayerActions, AUsedPotionLocksAllOfItsKindForAWhile) {
  potion.useItemCooldown = 3;
  for (const auto& item : {Some(potion, 10), Some(apple, 4), Some(potion, 2)}) bag.Add(item);
  game.Frame();
  EXPECT_FALSE(hero.CallServerUseItem(1)) << "nobody uses an apple";
  EXPECT_TRUE(hero.CallServerUseItem(0));
  game.Frames(3);
  EXPECT_EQ(Carried(potion), 11);
  EXPECT_TRUE(bag[0]->IsLock() && !bag[1]->IsLock() && bag[2]->IsLock());
  bag.Add(Some(potion));  // one more, as from a chest
  game.Seconds(0.3);
  EXPECT_TRUE(hero.CallServerUseItem(3));
  game.Frames(3);
  EXPECT_TRUE(Carried(potion) == 12 && bag[3]->IsLock());
  game.Seconds(1);
  EXPECT_FALSE(hero.CallServerUseItem(2));
  game.Seconds(3);
  EXPECT_TRUE(hero.CallServerUseItem(2));
  EXPECT_FALSE(hero.CallServerUseItem(2)) << "too soon";
  game.Frames(3);
  EXPECT_EQ(Carried(potion), 11);
  game.Seconds(4);
  hero.SetCurrentHp(0);
  EXPECT_FALSE(hero.CallServerUseItem(2)) << "dead";
}

// Listeners hear of the last change of a frame only: here of the arrow that leaves the bag while its owner drinks.
TEST_F(PlayerActions, ALockEndsWhateverElseChangesWithIt) {
  for (const auto& item : {Some(apple, 4), Some(potion, 10)}) bag.Add(item);
  game.Seconds(2.5);
  bag[1]->Lock(3);
  bag.Set(1, bag[1]);
  EXPECT_TRUE(CharacterDataExtension::DecreaseItems(hero, apple.DataId(), 1));
  game.Seconds(1);
  EXPECT_TRUE(bag[1]->IsLock());
  game.Seconds(4);
  EXPECT_FALSE(bag[1]->IsLock());
}

TEST_F(PlayerActions, WhatHasExpiredGoesButNotWhatIsWorn) {
  for (const bool isLimitSlot : {false, true}) {
    game.instance.inventorySystem = isLimitSlot ? InventorySystem::LimitSlots : InventorySystem::Simple;
    game.instance.baseSlotLimit = 3;
    CharacterDataCacheManager::MarkToMakeCaches(hero);
    bag.Clear();
    hero.EquipItems().Clear();
    hero.SetCurrentFood(hero.MaxFood()), hero.SetCurrentWater(hero.MaxWater()), hero.SetCurrentHp(hero.MaxHp());
    const int64_t now = game.time.UnixSeconds();
    for (const int64_t expireTime : {now + 3, int64_t{0}, now + 1000}) {
      bag.Add(Some(apple));
      bag[bag.Count() - 1]->expireTime = expireTime;
    }
    hero.EquipItems().Add(bag[0]->Clone());
    game.Seconds(1.5);
    EXPECT_EQ(Carried(apple), 3);
    game.Seconds(4);
    EXPECT_EQ(Carried(apple), 2);
    EXPECT_EQ(bag.Count(), isLimitSlot ? 3 : 2);
    EXPECT_EQ(IsEmptySlot(bag[0]), isLimitSlot);
    EXPECT_EQ(hero.EquipItems().Count(), 1);
  }
}

TEST_F(PlayerActions, NobodyOrdersFromTheHandsOfOthers) {
  auto& formula = game.Make<ItemCraftFormula>("Potions");
  formula.itemCraft.craftingItem = &potion;
  formula.itemCraft.craftRequirements = {{&apple, 2}};
  GameInstance::AddItemCraftFormulas(0, {&formula});
  bag.Add(Some(apple, 5));
  Fighter& other = MakeHero("Other");
  game.Frame();
  other.CallServerAppendCraftingQueueItem(hero.ObjectId(), formula.DataId(), 1);
  game.Frames(2);
  EXPECT_TRUE(hero.Crafting().queueItems.Empty());
  hero.CallServerAppendCraftingQueueItem(hero.ObjectId(), formula.DataId(), 5);
  game.Frames(2);
  hero.CallServerChangeCraftingQueueItem(hero.ObjectId(), 0, 2);
  game.Seconds(2.5);
  EXPECT_EQ(Carried(potion), 2);
  EXPECT_EQ(Carried(apple), 1);
}

TEST_F(PlayerActions, AChestOpensToWhoIsNearAndKnowsTheWord) {
  auto& keeper = engine::CreateObject("Keeper").AddComponent<Keeper>();
  GameInstance::ServerStorageHandlers() = Ref<IServerStorageHandlers>(&keeper);
  auto& chest = game.Spawn<StorageEntity>("Chest");
  chest.gameObject->AddComponent<engine::SphereCollider>();
  chest.SetId("oak");
  chest.lockable = true;
  const struct {
    float distance;
    bool isLocked;
    const char *word, *said;
    bool opens;
  } cases[] = {{2, false, "", "", true},         {2, false, "Moon", "", true}, {2, true, "Moon", "Moon", true},
               {2, true, "Moon", "moon", false}, {2, true, "Moon", "", false}, {2, true, "", "", false},
               {3, false, "", "", false}};
  for (const auto& [distance, isLocked, word, said, opens] : cases) {
    chest.transform->SetPosition({distance, 0, 0});
    chest.SetIsLocked(isLocked);
    chest.SetLockPassword(word);
    keeper.opened.clear();
    game.Frames(2);
    hero.CallServerOpenStorage(chest.ObjectId(), said);
    game.Frames(2);
    EXPECT_EQ(keeper.opened, opens ? "Hero 3_oak; " : "") << distance << " '" << word << "' '" << said << "'";
  }

  // A changed program asks for a chest behind a wall.
  struct Changed : BasePlayerCharacterEntity {
    using BasePlayerCharacterEntity::ServerOpenStorage;
  };
  auto& wall = game.Spawn<BuildingEntity>("Wall");
  wall.SetId("wall");
  wall.gameObject->AddComponent<engine::BoxCollider>().SetSize({0.2f, 4, 4});
  chest.transform->SetPosition({2, 0, 0});
  chest.SetIsLocked(false);
  for (const float far : {1.0f, 9.0f}) {
    wall.transform->SetPosition({far, 0, 0});
    keeper.opened.clear();
    game.Frames(2);
    (hero.*&Changed::ServerOpenStorage)(chest.ObjectId(), "");
    EXPECT_EQ(keeper.opened, far > 2 ? "Hero 3_oak; " : "");
  }
}

// ---------------------------------------------------------------- death

TEST_F(PlayerActions, WhoDiesLosesWhatTheMapSaysButNothingIsLost) {
  auto& map = *static_cast<MapInfo*>(BaseGameNetworkManager::CurrentMapInfo());
  const Ref<ItemDropEntity> drop = &MakePrefab<ItemDropEntity>("entities/Drop");
  const Ref<ItemsContainerEntity> corpse = &MakePrefab<ItemsContainerEntity>("entities/Corpse");
  using enum DeadDropItemMode;
  const struct {
    const char* name;
    DeadDropItemMode mode;
    bool hasDrop, hasCorpse;
    bool losesWeapons, losesEquipment, losesBag;
    int drops, inCorpse, kept;  // how many of six things end where
  } cases[] = {
      {"on the ground", DropOnGround, true, true, true, true, true, 5, 0, 0},
      {"in a corpse", CorpseLooting, true, true, true, true, true, 0, 5, 0},
      {"no corpse is made", CorpseLooting, true, false, true, true, true, 5, 0, 0},
      {"no drop is made", DropOnGround, false, true, true, true, true, 0, 5, 0},
      {"neither is made", DropOnGround, false, false, true, true, true, 0, 0, 5},
      {"only the bag", DropOnGround, true, true, false, false, true, 2, 0, 3},
      {"only what is worn", CorpseLooting, true, true, false, true, false, 0, 1, 4},
      {"nothing", CorpseLooting, true, true, false, false, false, 0, 0, 5},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    game.instance.playerDeadDropItemMode = each.mode;
    game.instance.itemDropEntityPrefab = each.hasDrop ? drop : nullptr;
    game.instance.playerCorpsePrefab = each.hasCorpse ? corpse : nullptr;
    map.playerDeadDropsEquipWeapons = each.losesWeapons;
    map.playerDeadDropsEquipItems = each.losesEquipment;
    map.playerDeadDropsNonEquipItems = each.losesBag;
    for (CharacterItemList* items : {&hero.EquipItems(), &bag}) items->Clear();
    hero.SelectableWeaponSets().Clear();
    const auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = Some(apple);
    hero.SelectableWeaponSets().Add(std::make_shared<EquipWeapons>(*hands));
    hands->rightHand = Some(apple);
    hero.SelectableWeaponSets().Add(hands);
    hero.EquipItems().Add(Some(apple));
    for (const auto& item : {Some(apple), CharacterItem::CreateEmptySlot(), Some(potion, 7)}) bag.Add(item);

    engine::LogCapture log;
    hero.SetCurrentHp(0);
    hero.ValidateRecovery({.id = "Killer"});
    EXPECT_EQ(log.Has("keeps the items of a dead player"), std::string_view(each.name) == "neither is made");
    int drops = 0, inCorpse = 0, kept = 0;
    for (engine::NetworkObject* object : std::vector(Host().SpawnedObjects())) {
      if (auto* lying = object->gameObject->GetComponent<ItemDropEntity>()) {
        drops += static_cast<int>(lying->DropItems().size());
        EXPECT_THAT(lying->Looters(), ElementsAre("Hero", "Killer"));
      } else if (auto* body = object->gameObject->GetComponent<ItemsContainerEntity>()) {
        inCorpse += body->items.Count();
      } else {
        continue;
      }
      object->NetworkDestroy();
    }
    for (const auto& weapons : hero.SelectableWeaponSets()) kept += NotEmptyRightHandSlot(weapons);
    for (const CharacterItemList* items : {&hero.EquipItems(), &bag})
      kept += static_cast<int>(std::ranges::count_if(*items, NotEmptySlot));
    EXPECT_EQ(std::tuple(drops, inCorpse, kept), std::tuple(each.drops, each.inCorpse, each.kept));
    hero.SetCurrentHp(100);
    game.Frame();
  }
}

// ---------------------------------------------------------------- with a guild

TEST(GuildSkills, WorkForAllMembersOnceAWhile) {
  const auto prepare = [] {
    engine::Assets& assets = engine::App::Current().assets;
    auto &hymn = assets.Create<GuildSkill>("Hymn"), &dirge = assets.Create<GuildSkill>("Dirge");
    hymn.maxLevel = dirge.maxLevel = 5;
    hymn.coolDownDuration.baseAmount = 5;
    hymn.buff.duration.baseAmount = 60;
    hymn.buff.increaseStats.baseStats.hp = 20;
    auto& calm = assets.Create<GuildSkill>("Calm");
    calm.skillType = GuildSkillType::Passive;
    calm.decreaseExpLostPercentage.baseAmount = 50;
    GameInstance::AddGuildSkills({&hymn, &dirge, &calm});
    GameInstance::Singleton()->expTree = {1000};
    auto& singer = assets.Create<PlayerCharacter>("Singer");
    singer.stats.baseStats.hp = 100;
    GameInstance::AddCharacters({&singer});
  };
  Town town({{"Ada", 0}, {"Ben", 50}, {"Cid", 1}}, prepare);
  std::vector<UITextKeys> told;
  town.At(0, [&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr,
                                                           [&](UITextKeys message) { told.push_back(message); });
  });
  const auto use = [&](const char* skill) {
    town.At(0,
            [&] { GameInstance::PlayingCharacterEntity()->CallServerUseGuildSkill(BaseGameData::MakeDataId(skill)); });
    town.Seconds(0.1);
  };
  town.host.Run([&] {
    for (Town::Hero* hero : town.heroes) {
      hero->SetDataId(BaseGameData::MakeDataId("Singer"));
      hero->SetCurrentHp(100);
    }
  });
  town.Seconds(0.3);
  use("Hymn");
  town.host.Run([&] {
    GuildData guild(7, "Wolves", "hero0");
    guild.AddMember({.id = "hero1"});
    guild.SetSkillLevel(BaseGameData::MakeDataId("Hymn"), 2);
    guild.SetSkillLevel(BaseGameData::MakeDataId("Calm"), 1);
    GameInstance::ServerGuildHandlers()->SetGuild(7, guild);
    for (const size_t member : {0u, 1u}) town.heroes[member]->SetGuildId(7);
  });
  for (const char* skill : {"Calm", "Song", "Dirge", "Hymn", "Hymn"}) use(skill);
  town.Seconds(2);
  use("Hymn");
  using enum UITextKeys;
  EXPECT_THAT(
      told, ElementsAre(UI_ERROR_NOT_JOINED_GUILD, UI_ERROR_INVALID_GUILD_SKILL_DATA, UI_ERROR_INVALID_GUILD_SKILL_DATA,
                        UI_ERROR_SKILL_LEVEL_IS_ZERO, UI_ERROR_SKILL_IS_COOLING_DOWN, UI_ERROR_SKILL_IS_COOLING_DOWN));
  for (const size_t who : {0u, 1u, 2u})
    town.host.Run([&] { EXPECT_EQ(town.heroes[who]->MaxHp(), who < 2 ? 120 : 100) << who; });

  // Dying costs 2 % of the next level's experience, and half of that with a guild skill that lowers it.
  town.host.Run([&] {
    for (const auto& [who, exp, left] : {std::tuple(0u, 30, 20), std::tuple(2u, 30, 10), std::tuple(2u, 15, 0)}) {
      town.heroes[who]->SetExp(exp);
      town.heroes[who]->Killed({});
      EXPECT_EQ(town.heroes[who]->Exp(), left);
    }
  });
}

// Its player may not see yet what is around it.
TEST(SpawnProtection, LastsInTheSaddleUntilTheHorseMoves) {
  TestGame game;
  Fighter& rider = MakeFighter(game, "Rider", {.hp = 10});
  GameObject &object = engine::CreateObject("Horse"), &saddle = engine::CreateObject("Saddle", &object);
  object.SetActive(false);
  saddle.transform.SetLocalPosition({0, 1.5f, 0});
  auto& horse = object.AddComponent<VehicleEntity>();
  horse.seats = {{.passengingTransform = &saddle}};
  object.SetActive(true);
  Host().Spawn(horse.Identity());
  ASSERT_TRUE(rider.EnterVehicle(&horse, 0));
  rider.gameObject->AddComponent<SpawnProtection>();
  for (const bool hasMoved : {false, true}) {
    if (hasMoved) horse.transform->SetPosition({0, 0, 2});
    game.Frames(3);
    EXPECT_EQ(rider.IsImmune(), !hasMoved);
  }
}

// A guest's own program refuses what it believes to be locked.
TEST(Potions, CanBeUsedAgainWhenTheirLockHasEnded) {
  Town town({{"Ada", 0}}, [] {
    engine::Assets& assets = engine::App::Current().assets;
    auto& potion = assets.Create<PotionItem>("Potion");
    potion.useItemCooldown = 3;
    GameInstance::AddItems({&potion});
    auto& drinker = assets.Create<PlayerCharacter>("Drinker");
    drinker.stats.baseStats.hp = 100;
    GameInstance::AddCharacters({&drinker});
  });
  town.host.Run([&] {
    town.heroes[0]->SetDataId(BaseGameData::MakeDataId("Drinker"));
    town.heroes[0]->SetCurrentHp(100);
    for (int i = 0; i < 3; ++i)
      town.heroes[0]->NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Potion")));
  });
  for (const auto& [seconds, isUsed] : {std::pair(0.5, true), {0.5, false}, {4, true}}) {
    town.Seconds(seconds);
    EXPECT_EQ(town.At(0, [] { return GameInstance::PlayingCharacterEntity()->CallServerUseItem(0); }), isUsed);
  }
}

// In a bag without slots, those behind a used one move up, and a guest hears of it later.
TEST(Potions, AreThoseThatWereClickedHoweverSlowTheLine) {
  constexpr std::array NAMES{"Red", "Scroll", "Blue", "Green"};
  Town town({{"Ada", 0}}, [&] {
    engine::Assets& assets = engine::App::Current().assets;
    for (const char* name : {"Red", "Blue", "Green"}) GameInstance::AddItems({&assets.Create<PotionItem>(name)});
    auto& scroll = assets.Create<SkillItem>("Scroll");
    scroll.usingSkill = &assets.Create<Skill>("Light");
    scroll.usingSkillLevel = 1;
    GameInstance::AddSkills({scroll.usingSkill});
    GameInstance::AddItems({&scroll});
    auto& drinker = assets.Create<PlayerCharacter>("Drinker");
    drinker.stats.baseStats.hp = 100;
    GameInstance::AddCharacters({&drinker});
  });
  Town::Hero& hero = *town.heroes[0];
  town.host.Run([&] {
    hero.SetDataId(BaseGameData::MakeDataId("Drinker"));
    hero.SetCurrentHp(100);
    for (const char* name : NAMES) hero.NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId(name)));
  });
  town.network.SetLine({.delayMs = 150});
  town.Seconds(3);
  const auto use = [&](const std::string& name) {
    return town.At(0, [&] {
      BasePlayerCharacterEntity& mine = *GameInstance::PlayingCharacterEntity();
      const int32_t index = CharacterDataExtension::IndexOfNonEquipItem(mine, BaseGameData::MakeDataId(name));
      const auto place = static_cast<int16_t>(index);
      return name == "Scroll" ? mine.UseSkillItem(place, false, 0, {}) : mine.CallServerUseItem(place);
    });
  };
  for (const char* name : {"Red", "Scroll", "Blue"}) EXPECT_TRUE(town.Until([&] { return use(name); }, 2));
  town.Seconds(1);
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_EQ(hero.NonEquipItems()[0]->dataId, BaseGameData::MakeDataId("Green"));
}

TEST(Hotkeys, AreKeptOncePerKey) {
  Town town({{"Ada", 0}});
  const auto assign = [&](const std::string& key, const std::string& id) {
    town.At(0, [&] { GameInstance::PlayingCharacterEntity()->CallServerAssignHotkey(key, HotkeyType::Skill, id); });
  };
  for (int i = 0; i < 300; ++i) assign(engine::Str("key", i), "Strike");
  assign("key0", "Parry");
  town.At(0, [] { GameInstance::PlayingCharacterEntity()->UnAssignHotkey("key1"); });
  town.Seconds(1);
  const auto& hotkeys = town.heroes[0]->Hotkeys();
  EXPECT_EQ(hotkeys.Count(), 255) << "as many as can be saved";
  EXPECT_EQ(hotkeys[0]->relateId, "Parry");
  EXPECT_EQ(hotkeys[1]->type, HotkeyType::None);
}

// The sum of all texts of a character's hotkeys is limited, since they are saved with the character and with everybody
// who trades with her.
TEST(Hotkeys, MakeNobodyHeavy) {
  Town town({{"Ada", 0}});
  town.At(0, [] {
    for (int i = 100; i < 355; ++i)
      GameInstance::PlayingCharacterEntity()->CallServerAssignHotkey(engine::Str(i, std::string(97, 'x')),
                                                                     HotkeyType::Skill, std::string(100, 'y'));
  });
  town.Seconds(1);
  EXPECT_EQ(town.heroes[0]->Hotkeys().Count(), 50);
}

// Items that expire together are removed one after the other, so that a full bag doesn't hold up the game.
TEST_F(PlayerActions, WhatExpiresTogetherGoesOneAfterTheOther) {
  game.instance.inventorySystem = InventorySystem::Simple;
  for (int i = 0; i < 300; ++i) {
    const CharacterItemPtr item = Some(apple);
    if (i != 150) item->expireTime = 1;
    bag.Add(item);
  }
  int most = 0;
  for (int frame = 0; frame < 180; ++frame) {
    const int before = bag.Count();
    game.Frame();
    most = std::max(most, before - bag.Count());
  }
  EXPECT_EQ(bag.Count(), 1);
  EXPECT_GT(most, 0);
  EXPECT_LE(most, 50);
}
