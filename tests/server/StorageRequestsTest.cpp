// Requests about storages: who may open them, and who is told of changes.
#include "net/client/ClientStorageActions.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/server/Asker.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

// Counts the bytes that players are sent.
class Meter : public Described<Meter, DefaultServerGameMessageHandlers> {
 public:
  size_t bytes = 0;

 protected:
  void SendTo(std::span<const ConnectionId> to, const engine::MessageType& type,
              const engine::PayloadWriter& write) override {
    engine::ByteWriter writer;
    write(writer);
    bytes += writer.Size();
    DefaultServerGameMessageHandlers::SendTo(to, type, write);
  }
};

class StorageAsks : public Asker {
 protected:
  static IServerStorageHandlers& Storages() { return *GameInstance::ServerStorageHandlers(); }
  std::string Stored(const StorageId& storage) {
    return OnServer([&] { return Show(Storages().GetStorageItems(storage)); });
  }
  void Store(const StorageId& storage, const std::string& items) {
    OnServer([&] { Fill(Storages().GetStorageItems(storage), items); });
  }
  const StorageId adas{StorageType::Player, "hero0"}, guilds{StorageType::Guild, "7"};
};

}  // namespace

TEST_F(StorageAsks, ToTidyUp) {
  const struct {
    const char* before;
    int16_t from, to, slots;
    const char *answer, *after;
  } cases[] = {
      {"Apple*7 Apple*8", 0, 1, 0, "done", "Apple*5 Apple*10"},
      {"Apple*3 Apple*4", 0, 1, 0, "done", "Apple*7"},
      {"Apple*3 Apple*4", 0, 1, 2, "done", "- Apple*7"},
      {"Apple*10 Apple*4", 0, 1, 0, "done", "Apple*4 Apple*10"},
      {"Apple*3 Pear", 0, 1, 0, "done", "Pear Apple*3"},
      {"Apple*3 -", 0, 1, 2, "done", "- Apple*3"},
      {"Apple*3 Pear", 1, 1, 0, "refused 37", "Apple*3 Pear"},
      {"Apple*3 Pear", -1, 1, 0, "refused 37", "Apple*3 Pear"},
      {"Apple*3 Pear", 0, 2, 0, "refused 37", "Apple*3 Pear"},
  };
  for (const auto& each : cases) {
    OnServer([&] { GameInstance::Singleton()->playerStorage.slotLimit = each.slots; });
    Store(adas, each.before);
    EXPECT_EQ(Ask(Consts::SWAP_OR_MERGE_STORAGE_ITEM, {StorageType::Player, "hero0", each.from, each.to}), each.answer);
    EXPECT_EQ(Stored(adas), each.after) << each.before << ": " << each.from << " to " << each.to;
  }
}

TEST_F(StorageAsks, ToPutAwayAndFetch) {
  OnServer([&] { GameInstance::Singleton()->playerStorage.slotLimit = 1; });
  Carry("Apple*7 Pear");
  const auto put = [&](int16_t index, int16_t amount) {
    return Ask(Consts::MOVE_ITEM_TO_STORAGE, {.storageType = StorageType::Player,
                                              .storageOwnerId = "hero0",
                                              .inventoryItemIndex = index,
                                              .inventoryItemAmount = amount});
  };
  EXPECT_EQ(put(0, 5), "done");
  EXPECT_EQ(put(1, 1), "refused 32");
  EXPECT_EQ(Carried() + " | " + Stored(adas), "Apple*2 Pear | Apple*5");
  EXPECT_EQ(Ask(Consts::MOVE_ITEM_FROM_STORAGE,
                {.storageType = StorageType::Player, .storageOwnerId = "hero0", .storageItemAmount = 4}),
            "done");
  EXPECT_EQ(Carried() + " | " + Stored(adas), "Apple*6 Pear | Apple");
}

// A player with an open storage is told of every change, until it is closed or another one opened.
TEST_F(StorageAsks, ToLookInside) {
  std::string heard[2];
  for (size_t i = 0; i < 2; ++i)
    town.At(i, [&] {
      ClientStorageActions::OnNotifyStorageItemsUpdated().Add(
          nullptr, [&, i](const std::vector<CharacterItemPtr>& items) { heard[i] += engine::Str(items.size(), ' '); });
      ClientStorageActions::OnNotifyStorageClosed().Add(nullptr, [&, i] { heard[i] += "shut "; });
      ClientGenericActions::OnClientReceiveGameMessage().Add(
          nullptr, [&, i](UITextKeys message) { heard[i] += engine::Str('!', static_cast<int>(message), ' '); });
    });
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Guild}), "refused 145");
  OnServer([&] {
    ada.SetGuildId(7);
    ben.SetGuildId(7);
  });
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Guild}), "done") << "what follows is told";
  town.Seconds(0.1);
  EXPECT_EQ(heard[0], "!144 ");

  heard[0].clear();
  OnServer([&] {
    const SocialCharacterData leader{.id = "hero0", .characterName = "Ada"};
    GuildData guild(7, "Wolves", leader);
    guild.AddMember({.id = "hero1"});
    GameInstance::ServerGuildHandlers()->SetGuild(7, guild);
  });
  Store(guilds, "Apple*3 Pear");
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Guild}), "done");
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Guild}, 1), "done");
  Carry("Axe");
  EXPECT_EQ(Ask(Consts::MOVE_ITEM_TO_STORAGE,
                {.storageType = StorageType::Guild, .storageOwnerId = "7", .inventoryItemAmount = 1}),
            "done");
  Store(adas, "Axe Axe Axe");
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  EXPECT_EQ(Ask(Consts::SWAP_OR_MERGE_STORAGE_ITEM, {StorageType::Guild, "7", 0, 1}), "refused 144");
  const auto add = [&](const char* item, int16_t amount) {
    return OnServer([&] {
      return Storages().IncreaseStorageItems(guilds, CharacterItem::Create(BaseGameData::MakeDataId(item), 1, amount));
    });
  };
  EXPECT_TRUE(add("Cap", 1).Result());
  EXPECT_EQ(Ask(Consts::CLOSE_STORAGE, {}, 1), "done");
  EXPECT_TRUE(add("Cap", 1).Result());
  town.Seconds(0.1);
  EXPECT_EQ(heard[0], "2 3 3 ");
  EXPECT_EQ(heard[1], "2 3 4 shut ");

  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Guild}, 1), "done");
  EXPECT_EQ(Ask(Consts::KICK_MEMBER_FROM_GUILD, {.memberId = "hero1"}), "done");
  EXPECT_TRUE(add("Cap", 1).Result());
  town.Seconds(0.1);
  EXPECT_EQ(heard[1], "2 3 4 shut 5 shut ") << "it isn't his guild's any more";
}

TEST_F(StorageAsks, NothingWhenTheGameTakesOut) {
  Store(guilds, "Apple*3 Pear Apple*4");
  const auto take = [&](int16_t amount) {
    return OnServer([&] { return Storages().DecreaseStorageItems(guilds, BaseGameData::MakeDataId("Apple"), amount); })
        .Result();
  };
  EXPECT_FALSE(take(8).isSuccess) << "all or nothing";
  const DecreaseStorageItemsResult taken = take(5);
  EXPECT_TRUE(taken.isSuccess);
  EXPECT_EQ(taken.decreasedItems, (OrderedMap<int32_t, int16_t>{{2, 4}, {0, 1}}));
  EXPECT_EQ(Stored(guilds), "Apple*2 Pear");
}

// A chest needs its password only for opening, and must be open and near to be used.
TEST_F(StorageAsks, BesideAChestThatIsOpen) {
  StorageId chest;
  OnServer([&] {
    const uint32_t objectId = Build("chest", true).ObjectId();
    EXPECT_TRUE(ServerStorageHandlersExtensions::GetStorageId(ben, StorageType::Building, objectId, chest));
  });
  Store(chest, "Apple*3");
  town.Seconds(0.1);
  const auto takeOne = [&] {
    return Ask(Consts::MOVE_ITEM_FROM_STORAGE,
               {.storageType = chest.storageType, .storageOwnerId = chest.storageOwnerId, .storageItemAmount = 1}, 1);
  };
  EXPECT_EQ(takeOne(), "refused 144");
  OnServer([&] { Storages().OpenStorage(ben.ConnectionId(), ben, chest); });
  EXPECT_EQ(takeOne(), "done");
  OnServer([&] { ben.transform->SetPosition({30, 0, 0}); });
  EXPECT_EQ(takeOne(), "refused 96");
  EXPECT_EQ(Stored(chest), "Apple*2");
}

TEST_F(StorageAsks, RarelyForAllThatIsInAFullOne) {
  OnServer([&] {
    CharacterItemList& full = Storages().GetStorageItems(adas);
    for (int i = 0; i < 6000; ++i) full.Add(CharacterItem::Create(BaseGameData::MakeDataId("Pear"), 1, 1));
  });
  int sent = 0;
  town.At(0, [&] { ClientStorageActions::OnNotifyStorageItemsUpdated().Add(nullptr, [&](const auto&) { ++sent; }); });
  OnServer([&] {
    for (int i = 0; i < 50; ++i) Storages().OpenStorage(ada.ConnectionId(), ada, adas);
  });
  town.Seconds(4);
  EXPECT_EQ(sent, 9);
  OnServer([&] { Storages().OpenStorage(ada.ConnectionId(), ada, adas); });
  town.Seconds(2);
  EXPECT_EQ(sent, 10) << "what was refused has cost nothing";
}

// Players get only the changes of an open storage, but their programs show all of it, also after changes by the game
// itself.
TEST_F(StorageAsks, ToFollowWhatHappens) {
  std::string seen;
  town.At(0, [&] {
    ClientStorageActions::OnNotifyStorageItemsUpdated().Add(nullptr, [&](const std::vector<CharacterItemPtr>& items) {
      seen.clear();
      for (const CharacterItemPtr& item : items) seen += (seen.empty() ? "" : " ") + Show(item);
    });
  });
  for (const int16_t slots : {0, 4}) {
    OnServer([&] { GameInstance::Singleton()->playerStorage.slotLimit = slots; });
    Carry("Apple*7 Pear Axe");
    Store(adas, "Pear*2 Apple*5 Cap");
    EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Player}), "done");
    const auto follows = [&](const std::string& answer) {
      EXPECT_EQ(answer, "done");
      town.Seconds(0.1);
      EXPECT_EQ(seen, Stored(adas));
    };
    const auto put = [&](int16_t from, int16_t amount) {
      return Ask(Consts::MOVE_ITEM_TO_STORAGE, {.storageType = StorageType::Player,
                                                .storageOwnerId = "hero0",
                                                .inventoryItemIndex = from,
                                                .inventoryItemAmount = amount});
    };
    const auto take = [&](int16_t index, int16_t amount) {
      return Ask(Consts::MOVE_ITEM_FROM_STORAGE, {.storageType = StorageType::Player,
                                                  .storageOwnerId = "hero0",
                                                  .storageItemIndex = index,
                                                  .storageItemAmount = amount});
    };
    follows(put(0, 7));
    follows(take(1, 10));
    follows(Ask(Consts::SWAP_OR_MERGE_STORAGE_ITEM, {StorageType::Player, "hero0", 0, 1}));
    Store(adas, "Apple Pear");
    follows(put(0, 1));
    follows(take(0, 1));
  }
}

TEST_F(StorageAsks, CostsWhatHasChangedNotWhatLiesThere) {
  Meter& meter = OnServer([&]() -> Meter& {
    auto& made = town.host.manager.gameObject->AddComponent<Meter>();
    GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(&made);
    return made;
  });
  std::string all = "Apple*3";
  for (int i = 0; i < 2000; ++i) all += " Cap";
  Store(adas, all);
  Carry("Apple*5");
  EXPECT_EQ(Ask(Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  EXPECT_GT(std::exchange(meter.bytes, 0), 2000u * 10);
  EXPECT_EQ(Ask(Consts::MOVE_ITEM_TO_STORAGE,
                {.storageType = StorageType::Player, .storageOwnerId = "hero0", .inventoryItemAmount = 1}),
            "done");
  EXPECT_GT(meter.bytes, 0u);
  EXPECT_LT(meter.bytes, 200u);
}
