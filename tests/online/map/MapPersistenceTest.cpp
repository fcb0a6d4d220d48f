// A map server saves players and what passes between them. Nothing is lost or doubled, whatever dies at whichever
// moment.
#include "entities/OwnershipTransfer.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "inventory/KeptCharacter.h"
#include "net/messages/BankMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerStorages.h"
#include "tests/kit/Speed.h"
#include "tests/online/map/SocialTown.h"
#include "world/buildings/BuildingEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

constexpr const char* WORLD = "200 gold, 6 apples";

class Saving : public testing::Test {
 protected:
  // Ada gives Ben 10 gold. The map server must save both together.
  void Trade() {
    town.InVillage([&] {
      town.Hero("Ada").SetGold(town.Hero("Ada").Gold() - 10);
      town.Hero("Ben").SetGold(town.Hero("Ben").Gold() + 10);
      OnOwnershipTransfer().Raise(town.Hero("Ada"), town.Hero("Ben"));
    });
  }
  struct Deed {
    const char* name;
    std::function<void()> begin;
    std::function<void()> undo = {};
  };
  const std::vector<Deed> deeds{
      {"gold to the bank and back", [this] { (void)town.Begin("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}}); },
       [this] { (void)town.Begin("Ada", Consts::WITHDRAW_USER_GOLD, {{.gold = 10}}); }},
      {"apples to the storage and back",
       [this] {
         (void)town.Begin("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                          {.storageType = StorageType::Player, .storageOwnerId = "user Ada", .inventoryItemAmount = 2});
       },
       [this] {
         (void)town.Begin("Ada", Consts::MOVE_ITEM_FROM_STORAGE,
                          {.storageType = StorageType::Player, .storageOwnerId = "user Ada", .storageItemAmount = 2});
       }},
      {"gold by mail",
       [this] { (void)town.Begin("Ada", Consts::SEND_MAIL, {.receiverName = "Ben", .title = "Here", .gold = 10}); },
       [this] { (void)town.Begin("Ben", Consts::CLAIM_ALL_MAILS_ITEMS); }},
      {"apples into a chest and back",
       [this] {
         (void)town.Begin("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                          {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 1});
       },
       [this] {
         (void)town.Begin("Ada", Consts::MOVE_ITEM_FROM_STORAGE,
                          {.storageType = StorageType::Building, .storageOwnerId = "chest", .storageItemAmount = 1});
       }},
      {"a trade", [this] { Trade(); }, [this] { Trade(); }},
  };
  // Steps frame by frame and checks the database after each.
  void Watch(int frames, const std::string& what) {
    for (int i = 0; i < frames && !HasFailure(); ++i) {
      town.Frame();
      EXPECT_EQ(town.Saved(), WORLD) << what;
    }
  }
  // The village's server hangs for so long that the forest's may take its player. Then it goes on.
  MMO::PlayerCharacterPtr TakeInForest(const std::string& id) {
    auto frozen = std::move(town.servers[0]);
    EXPECT_EQ(frozen->manager.AppExtra(), "Village");
    town.servers.erase(town.servers.begin());
    town.Seconds(MMO::TAKEN_SECONDS + 1);
    auto& forest = town.At("Forest");
    const auto taken = forest.Run([&] { return forest.manager.Persistence().Take("user Ada", id); });
    const bool isDone = town.Until([&] { return taken.IsDone(); });
    town.servers.insert(town.servers.begin(), std::move(frozen));
    return isDone ? taken.Result().character : nullptr;
  }
  bool IsQuiet() {
    return town.InVillage([&] {
      return !town.Persistence().IsBusy(town.Hero("Ada").Id()) && !town.Persistence().IsBusy(town.Hero("Ben").Id());
    });
  }
  // Opens a chest that everybody may use for this player, and builds it if needed.
  void OpenChest(const char* who = "Ada") {
    town.InVillage([&] {
      if (!GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest")) {
        BuildingSaveData chest;
        chest.id = "chest";
        chest.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
        chest.currentHp = 100;
        ASSERT_TRUE(town.At("Village").manager.CreateBuildingEntity(chest, false));
      }
      OnlineTown::Hero& hero = town.Hero(who);
      GameInstance::ServerStorageHandlers()->OpenStorage(hero.ConnectionId(), hero, {StorageType::Building, "chest"});
    });
  }
  int32_t GoldOf(const char* name) {
    return town.InVillage([&] { return town.Hero(name).Gold(); });
  }

  SavedTown town;
};

// Changes 24 letters of a record so that std::hash gives it this number. Attackers can compute that.
constexpr size_t BLOCK = sizeof(uint64_t);
std::string Forge(std::string record, size_t letters, uint64_t number) {
  constexpr uint64_t TIMES = 0xc6a4a7935bd1e995, BACK = 0x5f7a0ea7e59b19bd, SEED = 0xc70f6907;
  static_assert(TIMES * BACK == 1);
  const auto fold = [](uint64_t value) { return value ^ (value >> 47); };
  const auto mix = [&](uint64_t value, uint64_t times) { return fold(value * times) * times; };
  const auto block = [&](size_t at) {
    uint64_t value = 0;
    std::memcpy(&value, &record[at], std::min(BLOCK, record.size() - at));
    return record.size() - at < BLOCK ? value : mix(value, TIMES);
  };
  const size_t first = (letters + BLOCK - 1) / BLOCK * BLOCK, second = first + BLOCK;
  uint64_t before = SEED ^ (record.size() * TIMES), after = fold(fold(number) * BACK);
  for (size_t at = 0; at < first; at += BLOCK) before = (before ^ block(at)) * TIMES;
  for (size_t at = (record.size() - 1) / BLOCK * BLOCK; at > second; at -= BLOCK) after = (after * BACK) ^ block(at);
  const auto isReadable = [](char letter) { return letter >= ' ' && letter <= '~'; };
  for (int tries = 10'000'000; tries == 10'000'000 || !std::ranges::all_of(record.substr(second, BLOCK), isReadable);
       ++tries) {
    std::memcpy(&record[first], std::to_string(tries).data(), BLOCK);
    const uint64_t rest = mix((after * BACK) ^ ((before ^ block(first)) * TIMES), BACK);
    std::memcpy(&record[second], &rest, BLOCK);
  }
  return record;
}

}  // namespace

// Ben has traded with Ada, so they are saved together. Her many requests must not delay his.
TEST_F(Saving, NobodyWaitsForAllThatAnotherOneAsks) {
  Trade();
  for (int i = 0; i < 100; ++i) (void)town.Begin("Ada", Consts::WITHDRAW_USER_GOLD, {{.gold = 1000}});  // refused
  for (int i = 0; i < 10; ++i) town.Frame();
  const auto saved = town.Begin("Ben", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}});
  EXPECT_TRUE(town.Until([&] { return saved.IsDone(); }, 1));
}

// A refused request isn't saved, and neither are the characters sent with it. All who traded with her must be saved
// soon all the same.
TEST_F(Saving, WhoAsksInVainKeepsNobodyElseFromBeingSaved) {
  Trade();
  for (int i = 0; i < 100; ++i) (void)town.Begin("Ada", Consts::WITHDRAW_USER_GOLD, {{.gold = 1000}});  // refused
  town.Seconds(4);
  EXPECT_EQ(town.SavedGoldOf("Ben"), 110);
}

// A hundred players have traded in a chain and wait for each other's saves. Finding whose turn it is must stay quick.
TEST_F(Saving, ACrowdThatWaitsForEachOtherHoldsUpNobody) {
  auto& village = town.At("Village");
  std::vector<engine::Task<bool>> turns;
  town.InVillage([&] {
    const BasePlayerCharacterEntity* body = GameInstance::PlayerCharacterEntities().begin()->second;
    town.Persistence().Ask(&town.Hero("Ada"), MMO::DatabaseRequestTypes::RequestGetSummonBuffs, {}).Forget();
    OnlineTown::Hero* before = &town.Hero("Ada");
    for (int i = 0; i < 100; ++i) {
      auto* made = village.manager.Instantiate(body->gameObject->TemplateHash(), {}, {});
      auto* hero = made->gameObject->GetComponent<OnlineTown::Hero>();
      hero->SetId(engine::Str("somebody ", i));
      town.Persistence().Add(*hero);
      OnOwnershipTransfer().Raise(*std::exchange(before, hero), *hero);
      turns.push_back(town.Persistence().Turn(hero));
    }
  });
  // The database hasn't answered yet: they all wait in each frame.
  EXPECT_TRUE(StaysBelow(0.1, [&] { return SecondsOf([&] { village.app.Step(1.0 / 30); }); }));
}

// A new building is saved without going through all others.
TEST_F(Saving, WhoBuildsIsNoReasonToLookAtEverything) {
  struct Counting : engine::Described<Counting, DefaultServerBuildingHandlers> {
    std::vector<BuildingEntity*> GetBuildings() const override {
      ++looks;
      return DefaultServerBuildingHandlers::GetBuildings();
    }
    mutable int looks = 0;
  };
  town.InVillage([&] {
    auto& counting = engine::CreateObject("Counting").AddComponent<Counting>();
    const auto before = std::exchange(GameInstance::ServerBuildingHandlers(), &counting);
    for (const char* id : {"hers", "hers too"}) {
      BuildingSaveData record;
      record.id = id, record.entityId = static_cast<int32_t>(engine::NameHash("Chest")), record.currentHp = 100;
      auto& chest = dynamic_cast<BuildingEntity&>(*town.At("Village").manager.CreateBuildingEntity(record, false));
      counting.AddBuilding(id, chest);
      OnOwnershipTransfer().Raise(town.Hero("Ada"), chest);
      EXPECT_TRUE(town.Persistence().SendToBuilder(chest, {})) << "it is known at once";
    }
    GameInstance::ServerBuildingHandlers() = before;
    EXPECT_EQ(counting.looks, 0);
  });
}

// Saving many buildings in one frame must not go through all that was dropped on the map for each of them.
TEST_F(Saving, WhatACrowdDropsIsNotLookedAtForEachWall) {
  auto& village = town.At("Village");
  const std::string ada = town.InVillage([&] {
    for (int i = 0; i < 1000; ++i) {
      BuildingSaveData record;
      record.id = engine::Str("wall ", i), record.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
      record.currentHp = 100;
      village.manager.CreateBuildingEntity(record, false);
    }
    return MMO::MapPersistence::OwnerOf(town.Hero("Ada"));
  });
  town.Seconds(6);
  std::vector<double> frames;
  for (int i = 0; i < 10; ++i) {
    town.InVillage([&] {
      for (int thing = 0; thing < 5000; ++thing)
        town.Persistence().PassedOn(ada, engine::Str("loot:", 1'000'000 + thing));
    });
    frames.push_back(SecondsOf([&] { village.app.Step(1.0 / 30); }));
  }
  std::ranges::sort(frames);
  EXPECT_LT(frames[frames.size() / 2], 0.03);
}

// What Ada gives away is saved together with her request. A save of Ben's in between must not contain it yet.
TEST_F(Saving, NothingIsGivenBeforeItsTurn) {
  for (const Deed& deed : deeds)
    for (const auto& step : {deed.begin, deed.undo}) {
      Trade();
      for (int i = 0; i < 5; ++i) (void)town.Begin("Ben", Consts::MAIL_NOTIFICATION);
      step();
      for (int i = 0; i < 15; ++i) {
        Watch(1, deed.name);
        Trade();
      }
    }
}

// The connection to the database breaks, and the request or its answer is lost. The map server repeats it, and it is
// done exactly once.
TEST_F(Saving, ALostAnswerIsAskedForAgain) {
  ASSERT_EQ(town.Saved(), WORLD);
  OpenChest();
  for (const Deed& deed : deeds)
    for (const int moment : {1, 2, 3, 4, 5}) {
      const std::string what = engine::Str(deed.name, ", cut after ", moment, " frames");
      for (const auto& step : {deed.begin, deed.undo}) {
        step();
        Watch(moment, what);
        town.InVillage([&] { town.At("Village").manager.database->client.Stop(); });
        Watch(30, what);
        ASSERT_TRUE(town.Until([&] { return IsQuiet(); })) << what;
      }
      ASSERT_FALSE(HasFailure());
    }
  Watch(90, "the end");
  for (const char* name : {"Ada", "Ben"}) EXPECT_EQ(town.SavedGoldOf(name), GoldOf(name)) << name;
}

// Buildings that only stand there aren't looked at. Whatever changes one later is saved all the same.
TEST_F(Saving, WhatHasRestedIsSavedWhenItChanges) {
  OpenChest();
  const struct {
    const char* what;
    void (*change)(StorageEntity& chest);
  } changes[] = {{"damage", [](StorageEntity& chest) { chest.SetCurrentHp(50); }},
                 {"a password", [](StorageEntity& chest) { chest.SetLockPassword("1234"); }},
                 {"its place", [](StorageEntity& chest) { chest.SetPosition({1, 0, 2}); }},
                 {"its direction", [](StorageEntity& chest) { chest.SetRotation(Quaternion::Euler(0, 90, 0)); }},
                 {"its content", [](StorageEntity& chest) {
                    const CharacterItemPtr apple = CharacterItem::Create(BaseGameData::MakeDataId("Apple"));
                    GameInstance::ServerStorageHandlers()->IncreaseStorageItems(chest.StorageId(), apple).Forget();
                  }}};
  const auto saved = [&] {
    return town.database->Run([&] {
      std::vector<std::vector<uint8_t>> all;
      for (const char* sql : {"SELECT data FROM buildings", "SELECT items AS data FROM storages"})
        for (auto rows = town.database->manager.database->Run(sql); rows.Read();) all.push_back(rows.GetBlob("data"));
      return all;
    });
  };
  for (const auto& [what, change] : changes) {
    town.Seconds(5);
    const auto before = saved();
    town.InVillage([&] {
      change(dynamic_cast<StorageEntity&>(*GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest")));
    });
    town.Seconds(3);
    EXPECT_NE(saved(), before) << what;
  }
}

// A destroyed building is deleted from the database, even if it is gone before its save begins. Its contents go to the
// owner.
TEST_F(Saving, WhatIsTornDownDoesntComeBack) {
  OpenChest();
  (void)town.Ask("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                 {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 2});
  Watch(90, "until the chest is saved");
  const auto count = [&] {
    return town.database->Run([&] {
      auto rows = town.database->manager.database->Run("SELECT COUNT(*) FROM buildings");
      return rows.Read() ? rows.GetInt64(0) : -1;
    });
  };
  EXPECT_EQ(count(), 1);
  town.InVillage([&] {
    auto& chest = dynamic_cast<StorageEntity&>(*GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest"));
    chest.destroyDelay = 0;
    chest.canUseByEveryone = false;
    chest.SetCreatorId(town.Hero("Ada").Id());
    chest.Destroy();
  });
  Watch(90, "until that is saved");
  EXPECT_EQ(count(), 0);
}

// Somebody destroys a chest while its owner is away. Nothing drops: she gets the contents by letter.
TEST_F(Saving, WhatWasInHerChestWaitsForWhoIsAway) {
  OpenChest();
  (void)town.Ask("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                 {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 2});
  const std::string ada = town.InVillage([&] { return town.Hero("Ada").Id(); });
  town.Forget(town.Person("Ada"));
  ASSERT_TRUE(town.Until([&] { return !town.HeroAt("Village", "Ada"); }));
  town.InVillage([&] {
    auto& chest = dynamic_cast<StorageEntity&>(*GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest"));
    chest.destroyDelay = 0;
    chest.canUseByEveryone = false;
    chest.SetCreatorId(ada);
    chest.Destroy();
  });
  Watch(90, "until that is saved");
  town.InVillage([] { EXPECT_TRUE(engine::App::Current().scenes.FindAll<ItemDropEntity>().empty()); });
  town.Join("Ada");
  EXPECT_EQ(town.Ask("Ada", Consts::CLAIM_ALL_MAILS_ITEMS), "done");
  EXPECT_EQ(town.InVillage([&] { return town.Hero("Ada").NonEquipItems()[0]->amount; }), 3);
  Watch(90, "the end");
}

// After the death, players return with what the database holds.
TEST_F(Saving, AMapServerDies) {
  OpenChest();
  Watch(90, "until the chest is saved");
  for (const Deed& deed : deeds)
    for (const int moment : {2, 4}) {
      const std::string what = engine::Str(deed.name, ", killed after ", moment, " frames");
      deed.begin();
      Watch(moment, what);
      town.Kill("Village");
      town.players.clear();
      ASSERT_TRUE(town.Until([&] { return !town.IsPlayed("Village"); }));
      const int32_t saved = town.SavedGoldOf("Ada");
      town.Add("Village");
      ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Village"); }));
      for (const char* name : {"Ada", "Ben"}) town.Join(name);
      EXPECT_TRUE(town.InVillage([] { return GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest"); }))
          << what;
      OpenChest();
      EXPECT_EQ(GoldOf("Ada"), saved) << what;
      Watch(30, what);
      ASSERT_FALSE(HasFailure());
    }
}

// Chests are loaded in several requests. One request for thousands could take longer than it may, and the map would
// never begin.
TEST_F(Saving, AMapFullOfChestsBegins) {
  constexpr int CHESTS = 400;
  town.Kill("Village");
  town.players.clear();
  town.database->Run([&] {
    BuildingSaveData chest;
    chest.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
    chest.currentHp = 100;
    for (int i = 0; i < CHESTS; ++i) {
      chest.id = engine::Str("chest", i);
      town.database->manager.database->Run("INSERT INTO buildings (mapName, id, data) VALUES ('Village', ?, ?)",
                                           {chest.id, MMO::Pack(chest)});
    }
  });
  ASSERT_TRUE(town.Until([&] { return !town.IsPlayed("Village"); }));
  const auto& village = town.Add("Village");
  int mostAtOnce = 0;
  ASSERT_TRUE(town.Until([&] {
    mostAtOnce = std::max(mostAtOnce, village.manager.database->client.PendingRequests());
    return town.IsPlayed("Village");
  }));
  EXPECT_EQ(town.InVillage([] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); }), CHESTS);
  EXPECT_LE(mostAtOnce, 110);
}

// A server that was silent for too long loses players to another server. It must also drop those who traded with them
// since: all return to what was saved.
TEST_F(Saving, WhoIsTakenGoesWithThoseWhoDealtWithHim) {
  const std::string id = town.Hero("Ada").Id();
  Trade();
  const MMO::PlayerCharacterPtr taken = TakeInForest(id);
  ASSERT_TRUE(taken);
  EXPECT_EQ(taken->Gold(), 100) << "the trade never happened";
  Watch(150, "back");
  EXPECT_FALSE(town.HeroAt("Village", "Ada"));
  EXPECT_FALSE(town.HeroAt("Village", "Ben"));
}

// The village loses Ada to another server, and loads again what she had changed since. The chest must be saved as
// before from then on.
TEST_F(Saving, AChestOfWhoWasTakenIsStillSaved) {
  OpenChest();
  Watch(90, "until the chest is saved");
  const std::string id = town.InVillage([&] {
    CharacterDataExtension::DecreaseItemsByIndex(town.Hero("Ada"), 0, 1);
    GameInstance::ServerStorageHandlers()
        ->GetStorageItems({StorageType::Building, "chest"})
        .Add(CharacterItem::Create(BaseGameData::MakeDataId("Apple")));
    OnOwnershipTransfer().Raise(
        town.Hero("Ada"),
        dynamic_cast<BuildingEntity&>(*GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest")));
    return town.Hero("Ada").Id();
  });
  ASSERT_TRUE(TakeInForest(id));
  ASSERT_TRUE(town.Until([&] { return !town.HeroAt("Village", "Ada"); }));

  OpenChest("Ben");
  EXPECT_EQ(town.Ask("Ben", Consts::MOVE_ITEM_TO_STORAGE,
                     {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 1}),
            "done");
  Watch(90, "with what is in the chest");
}

// A map server that ends saves everybody as they are at that moment. Players' requests must not delay that.
TEST_F(Saving, NobodyHoldsUpTheEnd) {
  town.InVillage([] {
    Mail mail;
    mail.receiverId = "user Ben";
    mail.gold = 1;
    for (int i = 0; i < 50; ++i) GameInstance::ServerMailHandlers()->SendMail(mail).Forget();
  });
  town.Seconds(2);
  town.database->Run([&] { town.database->manager.database->Run("UPDATE mails SET readTimestamp = 1"); });
  for (int i = 0; i < 20; ++i) (void)town.Begin("Ben", Consts::DELETE_ALL_MAILS);
  for (int i = 0; i < 10; ++i) town.Frame();
  const auto saved = town.InVillage([&] {
    town.Hero("Ada").SetGold(7);
    return town.At("Village").manager.SaveAll();
  });
  const auto isSaved = [&] {  // while new requests arrive
    town.InVillage([&] { town.Persistence().Ask({}, MMO::DatabaseRequestTypes::RequestGetUserLevel, {}).Forget(); });
    return saved.IsDone();
  };
  EXPECT_TRUE(town.Until(isSaved, 1));
  EXPECT_TRUE(town.Until([&] { return saved.IsDone(); }, 60) && saved.Result());
  EXPECT_EQ(town.SavedGoldOf("Ada"), 7);
}

// A map server that ends releases its leases: the next one needn't wait until they run out, and finds all that was
// saved.
TEST_F(Saving, AfterARestartNobodyWaits) {
  const auto restart = [&] {
    const auto saved = town.InVillage([&] { return town.At("Village").manager.SaveAll(); });
    EXPECT_TRUE(town.Until([&] { return saved.IsDone(); }) && saved.Result());
    town.Kill("Village");
    town.players.clear();
    EXPECT_TRUE(town.Until([&] { return !town.IsPlayed("Village"); }));
    town.Add("Village");
  };
  OpenChest();
  EXPECT_EQ(town.Ask("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                     {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 1}),
            "done");
  town.InVillage([&] { town.Hero("Ada").SetGold(7); });
  restart();
  ASSERT_TRUE(town.Until([&] { return town.Persistence().HasMap(); }, 1));
  restart();  // while it loads
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Village"); }, 1));
  OnlineTown::Player& ada = town.LogIn("Ada");
  town.Enter(ada);
  ASSERT_TRUE(town.Until([&] { return ada.Me() != nullptr; }, 1));
  EXPECT_EQ(GoldOf("Ada"), 7);
  const StorageId chest{StorageType::Building, "chest"};
  EXPECT_EQ(town.InVillage([&] { return Show(GameInstance::ServerStorageHandlers()->GetStorageItems(chest)); }),
            "Apple");
}

TEST_F(Saving, WithNothingToSaveTheEndNeedsNoDatabase) {
  town.KillDatabase();
  town.KillCentral();
  auto& cave = town.Add({.mapId = "Cave", .instanceId = "Cave/party/1"});
  town.Seconds(2);
  const auto saved = cave.Run([&] { return cave.manager.SaveAll(); });
  EXPECT_TRUE(town.Until([&] { return saved.IsDone(); }, 1) && saved.Result());
}

// Everybody plays on while the database is away, and all is saved when it is back.
TEST_F(Saving, TheDatabaseIsAway) {
  auto& tables = static_cast<MMO::SQLiteDatabase&>(*town.database->manager.database);
  town.database->Run([&] { tables.Run("PRAGMA query_only = 1"); });
  const auto answer = town.Begin("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}});
  Trade();
  Watch(90, "away");
  EXPECT_FALSE(answer.IsDone());
  EXPECT_EQ(GoldOf("Ada"), 80);
  town.database->Run([&] { tables.Run("PRAGMA query_only = 0"); });
  ASSERT_TRUE(town.Until([&] { return answer.IsDone() && IsQuiet(); }));
  EXPECT_EQ(answer.Result().code, engine::AckCode::Success);
  Watch(90, "back");
  EXPECT_EQ(GoldOf("Ada"), 80);
}

// Ada gives gold away, and changes another value so that std::hash of her record stays the same. The server must still
// notice that she has changed.
TEST_F(Saving, NobodyHidesWhatHeHasGivenAway) {
  std::string text(3 * BLOCK, 'a');
  const auto write = [&] {
    auto hotkey = std::make_shared<CharacterHotkey>();
    hotkey->relateId = text;
    town.Hero("Ada").Hotkeys().Assign({hotkey});
  };
  const auto record = [&] {
    const auto ada = PlayerCharacterDataExtension::AsItIsNow(town.Hero("Ada"));
    ada->SetLastUpdate(0);
    ByteWriter writer;
    engine::WriteWire(writer, *ada);
    return std::string(writer.Bytes().begin(), writer.Bytes().end());
  };
  town.InVillage(write);
  Watch(90, "as it was");
  const size_t number = std::hash<std::string>()(town.InVillage(record));
  Trade();
  town.InVillage([&] {
    const std::string now = record();
    text = Forge(now, now.find(text), number).substr(now.find(text), text.size());
    write();
    ASSERT_EQ(std::hash<std::string>()(record()), number);
  });
  Watch(90, "hidden");
}

// A chest in an instance vanishes with it, so it isn't saved. But items pass through it, so whoever takes one out is
// saved together with whoever put it in.
TEST(SavingInstances, AChestIsNobodys) {
  SocialTown town;
  town.MakeParty("Ada", {"Ben"});
  const std::string cave = engine::Str("Cave/party/", town.PartyId()), world = town.Saved();
  town.InVillage([&] { town.At("Village").manager.WarpCharacterToInstance(town.Hero("Ada"), "Cave", {}, false, {}); });
  ASSERT_TRUE(town.Until([&] { return town.Find(cave) && town.HeroAt(cave, "Ada") && town.HeroAt(cave, "Ben"); }));
  town.Seconds(3);
  OnlineTown::Hero &ada = *town.HeroAt(cave, "Ada"), &ben = *town.HeroAt(cave, "Ben");
  for (int i = 0; i < 3; ++i) {
    town.At(cave).Run([&] {
      BuildingSaveData saved;
      saved.id = engine::Str("chest", i);
      saved.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
      saved.currentHp = 100;
      const auto* chest = dynamic_cast<BuildingEntity*>(town.At(cave).manager.CreateBuildingEntity(saved, false));
      ASSERT_TRUE(chest);
      ada.SetGold(ada.Gold() - 10);
      OnOwnershipTransfer().Raise(ada, *chest);
      ben.SetGold(ben.Gold() + 10);
      OnOwnershipTransfer().Raise(*chest, ben);
    });
    for (int frame = 0; frame < 70; ++frame) {
      town.Frame();
      ASSERT_EQ(town.Saved(), world) << "after " << frame << " frames";
    }
  }
}

// An instance ends half a minute after the last player has left, with all that was built there.
TEST(SavingInstances, NobodyBuildsThere) {
  SavedTown town;
  const auto builds = [&](const std::string& map) {
    OnlineTown::Hero& ada = *town.HeroAt(map, "Ada");
    town.At(map).Run([&] {
      auto& kit = engine::App::Current().assets.Create<BuildingItem>("Kit");
      kit.buildingEntity = GameInstance::BuildingEntities().Get(static_cast<int32_t>(engine::NameHash("Chest")));
      GameInstance::AddItems({&kit});
      ada.NonEquipItems().Add(CharacterItem::Create(kit.DataId()));
    });
    town.Seconds(0.5);
    town.Person("Ada").Run([&] {
      OnlineTown::Hero& me = *GameInstance::PlayingCharacterEntity();
      me.Building().CallServerConstructBuilding(static_cast<int16_t>(ada.NonEquipItems().Count() - 1),
                                                me.transform->Position() + Vector3{0, 0, 3}, {}, 0);
    });
    town.Seconds(0.5);
    return town.At(map).Run([] { return !GameInstance::ServerBuildingHandlers()->GetBuildings().empty(); });
  };
  EXPECT_TRUE(builds("Village"));
  town.InVillage([&] { town.At("Village").manager.WarpCharacterToInstance(town.Hero("Ada"), "Cave", {}, false, {}); });
  const auto cave = [&] {
    for (const auto& server : town.servers)
      if (const std::string map = server->Run([&] { return server->manager.AppExtra(); }); map.starts_with("Cave"))
        return map;
    return std::string();
  };
  ASSERT_TRUE(town.Until([&] { return town.HeroAt(cave(), "Ada") && town.Person("Ada").Me(); }));
  town.Seconds(1);
  EXPECT_FALSE(builds(cave()));
}
