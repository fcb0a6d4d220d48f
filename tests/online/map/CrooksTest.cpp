// Two players send many requests at once, while they change maps, lose their connections and return. The sum of all
// gold and items must never change. CROOKS=500 SEED=3 makes a longer run.
#include <cstdlib>

#include "engine/base/Random.h"
#include "inventory/ItemStacks.h"
#include "net/messages/BankMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "tests/online/map/SocialTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

int Setting(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : otherwise;
}

class Crooks : public testing::Test {
 protected:
  static constexpr std::array NAMES{"Ada", "Ben"};

  Crooks() {
    town.MakeGuild("Ada", "Wolves");
    guild_ = engine::Str(town.GuildId());
    town.Forget(town.Person("Ben"));
    town.Seconds(8);
    town.database->Run([&] {
      town.database->manager.database->Run("UPDATE characters SET guildId = ? WHERE nameKey = 'ben'", {town.GuildId()});
    });
    town.Join("Ben");
    for (const char* name : NAMES)
      town.As(name, [](auto& hero) {
        for (const char* item : {"Cap", "Hood"})
          CharacterDataExtension::IncreaseItems(
              hero, CharacterItem::Create(*GameInstance::Items().Get(BaseGameData::MakeDataId(item)), 1, 1));
      });
    town.Seconds(4);
  }

  int Draw(int count) { return random_.Next(0, count); }
  OnlineTown::MapServer* MapOf(const std::string& name) {  // null: on the way to another map
    for (const auto& server : town.servers)
      if (town.HeroAt(server->Run([&] { return server->manager.AppExtra(); }), name)) return server.get();
    return nullptr;
  }
  template <class Work>
  void With(const std::string& name, const Work& work) {
    OnlineTown::MapServer* server = MapOf(name);
    if (!server) return;
    const std::string map = server->Run([&] { return server->manager.AppExtra(); });
    OnlineTown::Hero& hero = *town.HeroAt(map, name);
    server->Run([&] { work(server->manager, hero); });
  }

  void Ask(const std::string& name) {
    const auto ask = [&](const auto& request, const auto& asked) { (void)town.Begin(name, request, asked); };
    const auto type = static_cast<StorageType>(1 + Draw(3));
    const std::string owner = type == StorageType::Player  ? "user " + name
                              : type == StorageType::Guild ? guild_
                                                           : "chest";
    const auto number = [&] { return static_cast<int16_t>(Draw(6) - 1); };
    const auto where = static_cast<InventoryType>(Draw(4));
    const int32_t gold = Draw(70) - 3;
    switch (Draw(14)) {
      case 0:
        return ask(Consts::DEPOSIT_USER_GOLD, RequestDepositUserGoldMessage{{.gold = gold}});
      case 1:
        return ask(Consts::WITHDRAW_USER_GOLD, RequestWithdrawUserGoldMessage{{.gold = gold}});
      case 2:
        return ask(Consts::DEPOSIT_GUILD_GOLD, RequestDepositGuildGoldMessage{{.gold = gold}});
      case 3:
        return ask(Consts::WITHDRAW_GUILD_GOLD, RequestWithdrawGuildGoldMessage{{.gold = gold}});
      case 4:
        return ask(Consts::SEND_MAIL, RequestSendMailMessage{.receiverName = NAMES[Draw(2)], .gold = gold});
      case 5:
        return ask(Consts::CLAIM_ALL_MAILS_ITEMS, engine::EmptyMessage());
      case 6:
      case 7:
        return ask(Consts::MOVE_ITEM_TO_STORAGE,
                   RequestMoveItemToStorageMessage{type, owner, number(), number(), number(), where, 0});
      case 8:
      case 9:
        return ask(Consts::MOVE_ITEM_FROM_STORAGE,
                   RequestMoveItemFromStorageMessage{type, owner, number(), number(), number(), where, 0});
      case 10:
        return ask(Consts::SWAP_OR_MERGE_STORAGE_ITEM,
                   RequestSwapOrMergeStorageItemMessage{type, owner, number(), number()});
      case 11:
        return ask(Consts::SWAP_OR_MERGE_ITEM, RequestSwapOrMergeItemMessage{number(), number()});
      case 12:
        return ask(Consts::EQUIP_ARMOR, RequestEquipArmorMessage{number(), 0});
      default:
        return ask(Consts::UN_EQUIP_ARMOR, RequestUnEquipArmorMessage{0, number()});
    }
  }
  void OpenChest(const std::string& name) {
    With(name, [&](auto& manager, auto& hero) {
      if (manager.AppExtra() != "Village") return;
      if (!GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest")) {
        BuildingSaveData chest;
        chest.id = "chest";
        chest.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
        chest.currentHp = 100;
        manager.CreateBuildingEntity(chest, false);
      }
      GameInstance::ServerStorageHandlers()->OpenStorage(hero.ConnectionId(), hero, {StorageType::Building, "chest"});
    });
  }
  void Go(const std::string& name) {
    With(name, [&](auto& manager, auto& hero) {
      if (Draw(3) == 0) manager.WarpCharacterToInstance(hero, "Cave", {}, false, {});
      else manager.WarpCharacter(hero, Draw(2) ? "Village" : "Forest", {}, false, {});
    });
  }
  void ComeAgain(const std::string& name) {
    town.Forget(town.Person(name));
    town.Join(name);
  }

  SocialTown town;

 private:
  engine::SeededRandom random_{Setting("SEED", 1)};
  std::string guild_;
};

}  // namespace

TEST_F(Crooks, GainNothing) {
  const std::string world = town.Saved();
  const auto isAllThere = [&] { return town.Saved() == world; };
  for (int round = Setting("CROOKS", 3); round > 0; --round) {
    constexpr int BUSY_FRAMES = 14;
    for (const char* name : NAMES) OpenChest(name);
    const int goes[] = {Draw(BUSY_FRAMES), Draw(BUSY_FRAMES)}, dies = Draw(5 * BUSY_FRAMES),
              cut = Draw(4 * BUSY_FRAMES);
    for (int frame = 0; frame < 120; ++frame) {
      for (size_t i = 0; i < NAMES.size() && frame < BUSY_FRAMES; ++i) {
        for (int left = Draw(4); left > 0; --left) Ask(NAMES[i]);
        if (frame == goes[i]) Go(NAMES[i]);
      }
      if (frame == dies) ComeAgain(NAMES[Draw(2)]);
      if (frame == cut)
        for (const auto& server : town.servers) server->Run([&] { server->manager.database->client.Stop(); });
      town.Frame();
      ASSERT_TRUE(isAllThere()) << town.Saved() << " instead of " << world << ", frame " << frame;
    }
    for (const char* name : NAMES)
      if (!town.Until([&] { return town.Person(name).Me() != nullptr; }, 15)) ComeAgain(name);
  }
  town.Seconds(5);
  EXPECT_TRUE(isAllThere());
  for (const char* name : NAMES)
    With(name, [&](auto&, auto& hero) { EXPECT_EQ(hero.Gold(), town.SavedGoldOf(name)) << name; });
}
