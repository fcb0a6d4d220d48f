// Three players trade, drop and pick up items, use storages and banks, leave and return with the characters that their
// programs saved, all at random. Nothing may double or vanish, and each program must show what the server has.
#include "character/CharacterData.h"
#include "character/PlayerCharacterDataExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/BankMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/server/Asker.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class Market : public Asker {
 protected:
  static constexpr size_t FRIENDS = 3;

  Market() {
    town.network.SetLine({.delayMs = 20, .jitterMs = 20, .loss = 0.01f});
    OnServer([&] {
      engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({100, 0.01f, 100});
      GuildData guild(GUILD, "Wolves", SocialCharacterData{.id = "hero0"});
      guild.gold = 500;
      GameInstance::ServerGuildHandlers()->SetGuild(GUILD, guild);
      ben.transform->SetPosition({0.5f, 0, 0});
    });
    Build("chest", true);
    town.Join();
    town.heroes.push_back(nullptr);
    EXPECT_TRUE(town.Until([&] { return town.ReadyPlayers() == FRIENDS + 1; }));
    Appear(2, [](Town::Hero& cid) {
      cid.SetCharacterName("Cid");
      cid.SetDataId(BaseGameData::MakeDataId("Villager"));
      cid.SetLevel(1);
      cid.SetCurrentHp(100);
    });
    for (size_t who = 0; who < FRIENDS; ++who) Listen(who);
    SetRules(town.host);
    OnServer([&] {
      for (Town::Hero* hero : town.heroes) {
        if (!hero->gameObject->GetComponent<engine::Collider>())
          hero->gameObject->AddComponent<engine::SphereCollider>();
        hero->SetGuildId(GUILD);
        hero->SetGold(1000);
        Fill(hero->NonEquipItems(), "Apple*7 Axe Apple*9 Axe Pear*10 Apple*3");
        CharacterDataExtension::FillEmptySlots(*hero);
      }
    });
    town.Seconds(0.5);
  }

  static void SetRules(auto& program) {
    program.Run([] {
      GameInstance& game = *GameInstance::Singleton();
      game.inventorySystem = InventorySystem::LimitSlots;
      game.baseSlotLimit = 12;
      game.playerStorage.slotLimit = 10;
      game.itemAppearDuration = 1e6f;
    });
  }
  void Listen(size_t who) {
    SetRules(*town.clients[who]);
    town.At(who, [&] {
      ClientStorageActions::OnNotifyStorageItemsUpdated().Add(
          nullptr, [this, who](const std::vector<CharacterItemPtr>& items) { seen[who] = List(items); });
    });
  }

  // ---- coming and going
  template <class Fill>
  void Appear(size_t who, const Fill& fill) {
    Town::Hero& hero = town.Spawn<Town::Hero>("Hero", who, [&](Town::Hero& made) {
      fill(made);
      made.SetId(engine::Str("hero", who));
      made.SetUserId(made.Id());
      made.transform->SetPosition({0.5f, 0, 0.5f});
    });
    town.heroes[who] = &hero;
    OnServer([&] {
      hero.gameObject->AddComponent<engine::SphereCollider>();
      town.host.manager.RegisterPlayerCharacter(hero.ConnectionId(), hero);
    });
  }
  void LeaveAndReturn(size_t who) {
    Compare();
    ByteWriter kept;
    town.At(who, [&] {
      PlayerCharacterDataExtension::SerializeCharacterData(*GameInstance::PlayingCharacterEntity(), kept);
    });
    const engine::ConnectionId connection = town.heroes[who]->ConnectionId();
    town.At(who, [&] { town.clients[who]->manager.StopClient(); });
    EXPECT_TRUE(town.Until([&] { return town.ReadyPlayers() == FRIENDS; }));
    OnServer([&] { town.host.manager.UnregisterPlayerCharacter(connection); });
    town.Join();
    std::swap(town.clients[who], town.clients.back());
    town.clients.pop_back();
    Listen(who);
    EXPECT_TRUE(town.Until([&] { return town.ReadyPlayers() == FRIENDS + 1; }));
    Appear(who, [&](Town::Hero& hero) {
      ByteReader reader(kept.Bytes());
      EXPECT_TRUE(PlayerCharacterDataExtension::DeserializeCharacterData(hero, reader));
    });
    EXPECT_TRUE(town.Until([&] { return town.At(who, [] { return GameInstance::PlayingCharacterEntity().Get(); }); }));
  }

  // ---- requests that players' programs send
  int32_t Any(int32_t from, int32_t to) { return random.Next(from, to + 1); }
  int16_t AnyPlace() { return static_cast<int16_t>(Any(-1, 12)); }
  int16_t AnyAmount() { return static_cast<int16_t>(Any(-1, 11)); }
  template <class Asked, class Answered>
  void Send(size_t who, const engine::Request<Asked, Answered>& request, const std::type_identity_t<Asked>& asked) {
    town.At(who, [&] { (void)town.clients[who]->manager.client.Ask(engine::SERVER_CONNECTION, request, asked); });
  }

  void Step() {
    const auto who = static_cast<size_t>(Any(0, FRIENDS - 1));
    const std::pair<StorageType, std::string> storages[] = {{StorageType::Player, engine::Str("hero", who)},
                                                            {StorageType::Guild, engine::Str(GUILD)},
                                                            {StorageType::Building, "chest"}};
    const auto& [type, owner] = storages[(static_cast<size_t>(++steps) / 200 + who) % 3];  // for 200 steps each
    Town::Hero& me = *town.At(who, [] { return GameInstance::PlayingCharacterEntity().Get(); });
    switch (Any(0, 18)) {
      case 0:
        if (type != StorageType::Building) Send(who, Consts::OPEN_STORAGE, {type});
        else
          OnServer([&] {
            Town::Hero& hero = *town.heroes[who];
            GameInstance::ServerStorageHandlers()->OpenStorage(hero.ConnectionId(), hero, {type, owner});
          });
        break;
      case 1:
      case 2:
      case 3:
        Send(who, Consts::MOVE_ITEM_TO_STORAGE,
             {.storageType = type,
              .storageOwnerId = owner,
              .inventoryItemIndex = AnyPlace(),
              .inventoryItemAmount = AnyAmount(),
              .storageItemIndex = AnyPlace()});
        break;
      case 4:
      case 5:
      case 6:
        Send(who, Consts::MOVE_ITEM_FROM_STORAGE,
             {.storageType = type,
              .storageOwnerId = owner,
              .storageItemIndex = AnyPlace(),
              .storageItemAmount = AnyAmount(),
              .inventoryItemIndex = AnyPlace()});
        break;
      case 7:
        Send(who, Consts::SWAP_OR_MERGE_STORAGE_ITEM, {type, owner, AnyPlace(), AnyPlace()});
        break;
      case 8:
        Send(who, Consts::SWAP_OR_MERGE_ITEM, {AnyPlace(), AnyPlace()});
        break;
      case 9:
        if (Any(0, 1)) Send(who, Consts::DEPOSIT_USER_GOLD, {{Any(-10, 300)}});
        else Send(who, Consts::WITHDRAW_USER_GOLD, {{Any(-10, 300)}});
        break;
      case 10:
        if (Any(0, 1)) Send(who, Consts::DEPOSIT_GUILD_GOLD, {{Any(-10, 300)}});
        else Send(who, Consts::WITHDRAW_GUILD_GOLD, {{Any(-10, 300)}});
        break;
      case 11:
        town.At(who, [&] { me.CallServerDropItem(AnyPlace(), static_cast<int16_t>(Any(0, 2))); });
        break;
      case 12:
        town.At(who, [&] { me.CallServerPickupNearbyItems(); });
        break;
      default:
        town.At(who, [&] { Deal(who, me.Dealing()); });
    }
  }
  // Takes the next step towards the end of a trade, most of the time.
  void Deal(size_t who, PlayerCharacterDealingComponent& table) {
    const PlayerCharacterDealingComponent& now = town.heroes[who]->Dealing();  // the server's copy
    const Town::Hero* other = OnServer([&] { return now.DealingCharacter(); });
    trades += now.DealingState() == DealingState::LockDealing && other &&
              other->Dealing().DealingState() == DealingState::ConfirmDealing;
    if (Any(0, 20) == 0) table.CallServerCancelDealing();
    else if (now.DealingState() >= DealingState::LockDealing) table.CallServerConfirmDealing();
    else if (now.DealingState() == DealingState::Dealing && Any(0, 1)) table.CallServerLockDealing();
    else if (now.DealingState() == DealingState::Dealing && Any(0, 1)) table.CallServerSetDealingGold(Any(-10, 300));
    else if (now.DealingState() == DealingState::Dealing) table.CallServerSetDealingItem(AnyPlace(), AnyAmount());
    else if (other) table.CallServerAcceptDealingRequest();
    else if (Any(0, 4) == 0)
      table.CallServerSendDealingRequest(town.heroes[static_cast<size_t>(Any(0, FRIENDS - 1))]->ObjectId());
  }

  // ---- what everybody has
  static std::string List(const std::vector<CharacterItemPtr>& items) {
    std::string text;
    for (const CharacterItemPtr& item : items) text += Show(item) + ' ';
    return text;
  }
  std::string Sum() {
    std::map<std::string, int64_t> sum;
    const auto add = [&](const auto& items) {
      for (const CharacterItemPtr& item : items)
        if (NotEmptySlot(item)) sum[item->GetItem()->Id()] += item->amount;
    };
    OnServer([&] {
      for (const Town::Hero* hero : town.heroes) {
        add(hero->NonEquipItems());
        sum["gold"] += int64_t{hero->Gold()} + hero->UserGold();
        Count("bags", Show(hero->NonEquipItems()));
        Count("banks", engine::Str(hero->UserGold()));
      }
      const int32_t guildGold = GameInstance::ServerGuildHandlers()->TryGetGuild(GUILD)->gold;
      sum["gold"] += guildGold;
      Count("guild's purse", engine::Str(guildGold));
      for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems()) {
        add(items);
        Count(id.GetId(), Show(items));
      }
      size_t lying = 0;
      for (const engine::NetworkObject* object : town.host.manager.SpawnedObjects())
        if (const auto* drop = object->gameObject->GetComponent<ItemDropEntity>()) add(drop->DropItems()), ++lying;
      Count("ground", engine::Str(lying));
    });
    std::string text;
    for (const auto& [what, amount] : sum) text += engine::Str(amount, ' ', what, ' ');
    return text;
  }
  void Count(const std::string& place, const std::string& content) { contents[place].insert(content); }

  // Waits until each player's program shows the same as the server has.
  void Compare() {
    town.Seconds(0.5);
    const auto describe = [](const Town::Hero& hero) {
      return engine::Str(Show(hero.NonEquipItems()), " | ", hero.Gold(), ' ', hero.UserGold());
    };
    for (size_t who = 0; who < FRIENDS; ++who) {
      std::string server, client;
      EXPECT_TRUE(town.Until(
          [&] {
            server = OnServer([&] {
              const auto open =
                  GameInstance::ServerStorageHandlers()->TryGetOpenedStorageId(town.heroes[who]->ConnectionId());
              const auto& all = GameInstance::ServerStorageHandlers()->GetAllStorageItems();
              return describe(*town.heroes[who]) + " | " + (open ? List(all.Find(*open)->Items()) : seen[who]);
            });
            client =
                town.At(who, [&] { return describe(*GameInstance::PlayingCharacterEntity()); }) + " | " + seen[who];
            return server == client;
          },
          2))
          << "hero" << who << "\n"
          << server << "\n"
          << client;
    }
  }

  static constexpr int32_t GUILD = 7;
  int steps = 0, trades = 0;                              // trades: those that both were about to confirm
  std::array<std::string, FRIENDS> seen;                  // what each player's program shows of the open storage
  std::map<std::string, std::set<std::string>> contents;  // the different contents that each place has had
  engine::SeededRandom random{21};
};

}  // namespace

TEST_F(Market, NothingIsDoubledOrLost) {
  const std::string sum = Sum();
  for (int step = 1; step <= 10'000; ++step) {
    Step();
    if (step % 3 == 0) {
      town.Frame();
      ASSERT_EQ(Sum(), sum) << "after " << step << " steps";
    }
    if (step % 500 == 0) LeaveAndReturn(static_cast<size_t>(step / 500) % FRIENDS);
    if (HasFailure()) break;
  }
  EXPECT_EQ(contents.size(), 9u);
  for (const auto& [place, had] : contents) EXPECT_GT(had.size(), place == "ground" ? 1u : 4u) << place;
  EXPECT_GT(trades, 20);
}
