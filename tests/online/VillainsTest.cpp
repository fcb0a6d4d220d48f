// Attackers with changed programs (RandomPlayer.h) send anything that fits, in any order: in the lobby and on all maps,
// as several characters of several accounts, while they travel, lose their connections and return. Ada stands among
// them and does nothing, Ben uses bank and storage. The price of all that exists may not grow (Bazaar.h), Ada must
// keep what is hers, and Ben must be served.
//
//   VILLAINS=200 SEED=3 build/check/kalvora_tests --gtest_filter='Villains.*'     a longer run, with a report
#include <cstdlib>
#include <ctime>
#include <iostream>

#include "engine/base/Log.h"
#include "entities/OwnershipTransfer.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/online/Bazaar.h"
#include "tests/online/SeededIds.h"
#include "tests/online/map/SavedTown.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"

using namespace Kalvora;
using engine::AckCode;
using engine::SERVER_CONNECTION;
using engine::Str;
using engine::Task;
using Consts = GameNetworkingConsts;
using MMO::MMORequestTypes;

namespace {

const int SEED = Setting("SEED", 1);

class Villains : SeededIds, public testing::Test, public SavedTown {
 protected:
  struct Villain {
    Villain(Gang& gang, std::string name, std::string userId, int seed)
        : name(std::move(name)), userId(std::move(userId)), mind(gang, seed) {}
    std::string name, userId;
    RandomPlayer mind;
    Player* program = nullptr;
    int patience = 0;  // the frame of the next restart
  };
  Villains() : SeededIds(static_cast<uint64_t>(SEED)), SavedTown(MakeGame) {
    int seed = SEED * 10;
    for (const char* name : {"Cat", "Dan", "Eve"}) {
      Forget(LogIn(name));
      villains_.emplace_back(gang_, name, Str("user ", name), ++seed);
    }
    villains_.emplace_back(gang_, "Eve again", "user Eve", ++seed);
    EXPECT_EQ(Ask("Ada", Consts::CREATE_PARTY), "done");
    EXPECT_EQ(Ask("Ada", Consts::CREATE_GUILD, {.guildName = "Wolves"}), "done");
    InVillage([&] {
      BuildingSaveData coffer;
      coffer.id = "Ada's coffer";
      coffer.entityId = static_cast<int32_t>(engine::NameHash("Coffer"));
      coffer.currentHp = 2'000'000'000;  // too tough to be destroyed in time
      coffer.creatorId = Hero("Ada").Id();
      At("Village").manager.CreateBuildingEntity(coffer, false);
      Fill(GameInstance::ServerStorageHandlers()->GetStorageItems(COFFER), "Apple*5 Gem Sword");
    });
    Mail letter;
    letter.title = "Your inheritance";
    letter.gold = 70;
    central->Run([&] { central->manager.database->SendMailAsync({"user Ada", letter}).Forget(); });
    database->Run([&] { database->manager.database->Run("UPDATE users SET gold = 500, cash = 500"); });
    Seconds(4);
    database->Run([&] {
      const int64_t inCoffer = 5 * 4 + 10 + 40, kit = 20;
      given_ = 500 * 2 * 5 + letter.gold + inCoffer + kit;
    });
    InVillage([&] {
      OnOwnershipTransfer().Add(nullptr, [&](const BaseGameEntity& from, const BaseGameEntity& to) {
        ++gang_.became[Str("a thing went from ", from.Class().name, " to ", to.Class().name)];
      });
    });
    adas_ = WhatAdaHas();
    adasRows_ = RowsOfAda();
  }

  // With every other seed, bags and storages have few places, and the dead drop everything.
  static void MakeGame() {
    Bazaar::Make();
    if (SEED % 2 != 0) return;
    GameInstance& game = *GameInstance::Singleton();
    game.inventorySystem = InventorySystem::LimitSlots;
    game.playerStorage.slotLimit = game.guildStorage.slotLimit = 12;
    for (const auto& [id, kind] : GameInstance::PlayerCharacters()) kind->stats.baseStats.slotLimit = 40;
    for (const auto& [id, each] : GameInstance::MapInfos()) {
      auto& map = dynamic_cast<MapInfo&>(*each);
      map.playerDeadDropsEquipWeapons = map.playerDeadDropsEquipItems = map.playerDeadDropsNonEquipItems = true;
    }
    if (SEED % 4 != 0) return;
    engine::GameObject& corpse = engine::App::Current().assets.CreateTemplate("Corpse");
    corpse.AddComponent<engine::SphereCollider>().SetTrigger(true);
    game.playerCorpsePrefab = &corpse.AddComponent<ItemsContainerEntity>();
    game.playerDeadDropItemMode = DeadDropItemMode::CorpseLooting;
    game.playerCorpseAppearDuration = game.itemAppearDuration;
  }

  // ---------------------------------------------------------------- a moment, and a rest

  void Moment() {
    const std::clock_t start = std::clock();
    const size_t playing = servers.size();
    auto resting = databaseRests_ > 0 ? std::move(database) : nullptr;
    Frame();
    if (resting) database = std::move(resting);
    const double ms = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    if (servers.size() == playing) slowest_ = std::max(slowest_, std::pair(ms, gang_.Last()));
    ++frame_;
    Audit();
    const std::string now = WhatAdaHas();
    EXPECT_EQ(now, adas_) << gang_.Lately();
  }
  void Attack(int frames) {
    if (!Person("Ben").Run([&] { return std::exchange(isBenBusy_, true); }))
      Person("Ben").Run([&] { GoAboutBusiness().Forget(); });
    for (const int until = frame_ + frames; frame_ < until && !HasFailure();) {
      if (frame_ % 30 == 0) TellAllIds();
      for (Villain& villain : villains_) Live(villain);
      HauntTheForest();
      LetFateRule();
      Moment();
    }
  }
  void TellAllIds() {
    database->Run([&] {
      gang_.texts.assign(1, GameInstance::GetGameMapIds());
      for (const char* sql :
           {"SELECT id FROM characters", "SELECT characterName FROM characters", "SELECT id FROM users",
            "SELECT id FROM mails", "SELECT id FROM buildings", "SELECT id FROM guilds", "SELECT id FROM parties"}) {
        std::vector<std::string> texts;
        for (auto rows = database->manager.database->Run(sql); rows.Read();) texts.push_back(rows.GetString(0));
        if (!texts.empty()) gang_.texts.push_back(std::move(texts));
      }
    });
  }
  // What happens to heroes in a long game: they learn, their swords wear out, they die, they are moved. And the
  // database pauses at times, so that attacks also meet heroes whose save is under way.
  void LetFateRule() {
    constexpr int BETWEEN_STROKES = 150, BETWEEN_RESTS = 100;  // frames
    if (databaseRests_ > 0) --databaseRests_;
    else if (dice_.OneIn(BETWEEN_RESTS)) databaseRests_ = dice_.Any(5, 25);
    for (const auto& server : servers)
      server->Run([&] {
        for (OnlineTown::Hero* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>()) {
          if (hero->UserId() == "user Ada" || hero->UserId() == "user Ben" || !dice_.OneIn(BETWEEN_STROKES)) continue;
          hero->SetStatPoint(hero->StatPoint() + 2);
          hero->SetSkillPoint(hero->SkillPoint() + 1);
          for (int i = 0; i < hero->NonEquipItems().Count(); ++i) {
            const CharacterItemPtr& item = hero->NonEquipItems()[i];
            if (item->durability > 1) item->durability = 1, hero->NonEquipItems().Dirty(i);
          }
          if (const EquipWeaponsPtr hands = hero->EquipWeapons(); NotEmptySlot(hands->rightHand)) {
            hands->rightHand->durability = 1;
            hero->SetEquipWeapons(hands);
          }
          if (hero->IsDead()) continue;
          if (!dice_.OneIn(3)) {
            Carry(server->manager, *hero);
            continue;
          }
          hero->SetCurrentHp(0);
          hero->Killed(EntityInfo::Empty);
        }
      });
  }
  void Carry(MapManager& map, OnlineTown::Hero& hero) {
    const auto horses = engine::App::Current().scenes.FindAll<VehicleEntity>();
    const bool rides = !horses.empty() && dice_.OneIn(2) && hero.EnterVehicle(dice_.AnyOf(horses), 1);
    if (!rides) map.WarpCharacter(hero, dice_.OneIn(2) ? "Forest" : "Village", {}, false, {});
  }
  // Kills the forest's map server, which starts again when somebody goes there, or cuts its connection to the database.
  // Neither Ada nor Ben ever goes there.
  void HauntTheForest() {
    constexpr int BETWEEN_DEATHS = 700, BETWEEN_CUTS = 200;  // frames
    MapServer* forest = Find("Forest");                      // null while it starts
    if (forest && dice_.OneIn(BETWEEN_CUTS)) forest->Run([&] { forest->manager.database->client.Stop(); });
    if (forest && dice_.OneIn(BETWEEN_DEATHS)) Kill("Forest");
  }
  // Waits until all is saved. Then what has been lost or used up can't be found anywhere any more.
  void Rest() {
    databaseRests_ = 0;
    mayBenGoOn_ = false;
    EXPECT_TRUE(Until(
        [&] {  // asks for the forest, so that its server is started
          central->Run([&] { central->manager.Cluster().GetMapServer({.mapId = "Forest"}).Forget(); });
          return Find("Forest") && At("Forest").manager.IsReadyToInstantiatePlayers();
        },
        60));
    for (const auto& server : servers)
      server->Run([] {  // crafting could go on for hours
        for (auto* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>())
          hero->Crafting().QueueItems().Clear();
        for (auto* bench : engine::App::Current().scenes.FindAll<QueuedWorkbenchEntity>()) bench->queueItems.Clear();
      });
    constexpr int FRAMES = 200;
    for (int left = FRAMES; (left > 0 || isBenBusy_) && left > -FRAMES && !HasFailure(); --left) Moment();
    mayBenGoOn_ = true;
    EXPECT_FALSE(isBenBusy_) << "Ben isn't served" << gang_.Lately();
    EXPECT_EQ(RowsOfAda(), adasRows_) << gang_.Lately();
    for (const auto& server : servers) server->Run([&] { LookWhetherAllIsSaved(); });
    Bazaar::Goods all = Unsaved();
    for (const auto& [name, count] : goods_) all[name] += count;
    const int64_t lost = Allowed() - database->Run([&] { return all.Price(); });
    EXPECT_GE(lost, 0) << "made from nothing: " << all.ChangesSince(before_) << '\n'
                       << places_.ChangesSince(placesBefore_) << gang_.Lately();
    lost_ += lost;
    before_ = all;
    placesBefore_ = places_;
  }

  // ---------------------------------------------------------------- what there is

  int64_t Allowed() const { return given_ + newcomer_ * std::ssize(characters_) - lost_; }
  // Counts all that the database holds: what would be left if every server died now.
  void Audit() {
    database->Run([&] {
      MMO::BaseDatabase& tables = *database->manager.database;
      auto changes = tables.Run("SELECT total_changes()");
      if (!changes.Read() || std::exchange(changes_, changes.GetInt64(0)) == changes.GetInt64(0)) return;
      const SavedThings all(tables);
      goods_ = {{{"gold", all.gold}, {"cash", all.cash}, {"Shard", all.currencies}}};
      places_.clear();
      for (const auto& [owner, item] : all.things) {
        goods_.Add(item);
        places_[Str(item->GetItem()->Id(), " of ", owner)] += item->amount;
      }
      for (auto rows = tables.Run("SELECT data FROM buildings"); rows.Read();) {
        BuildingSaveData building;
        EXPECT_TRUE(MMO::Unpack(rows.GetBlob(0), building));
        const auto& kind = GameInstance::BuildingEntities().Get(building.entityId);
        goods_.Add(*kind);
        if (!kind->droppingItems.empty())
          ++places_[Str(kind->droppingItems.front().item->Id(), " built as ", building.id)];
      }
      for (auto rows = tables.Run("SELECT id FROM characters"); rows.Read();) characters_.insert(rows.GetString(0));
      newcomer_ = Bazaar::PriceOfNewcomer();
      EXPECT_LE(goods_.Price(), Allowed()) << "made from nothing: " << goods_.ChangesSince(before_) << gang_.Lately();
    });
  }
  // Counts what lies on the ground, and all that stands in instances.
  Bazaar::Goods Unsaved() {
    Bazaar::Goods all;
    for (const auto& server : servers)
      server->Run([&] {
        const std::string here = server->manager.AppExtra();
        for (const ItemDropEntity* drop : engine::App::Current().scenes.FindAll<ItemDropEntity>())
          for (const CharacterItemPtr& item : drop->DropItems()) {
            all.Add(item);
            places_[Str(item->GetItem()->Id(), " on the ground of ", here, ' ', drop->ObjectId())] += item->amount;
          }
        for (const ItemsContainerEntity* corpse : engine::App::Current().scenes.FindAll<ItemsContainerEntity>())
          for (const CharacterItemPtr& item : corpse->items) all.Add(item);
        if (!server->manager.IsInstanceMap()) return;
        for (const BuildingEntity* building : GameInstance::ServerBuildingHandlers()->GetBuildings()) {
          all.Add(*building);
          ++places_[Str(building->Name(), " stands in ", here, ' ', building->Id())];
        }
        for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems())
          for (const CharacterItemPtr& item : items)
            if (id.storageType == StorageType::Building) all.Add(item);
      });
    return all;
  }
  static std::string BelongingsOf(const IPlayerCharacterData& character) {
    std::string text = Str(character.Gold(), " | ", character.Currencies().Count(), " | ",
                           Show(character.NonEquipItems()), " | ", Show(character.EquipItems()));
    for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
      text += Str(" | ", Show(hands->leftHand), ' ', Show(hands->rightHand));
    return text;
  }
  void LookWhetherAllIsSaved() {
    std::set<std::string> standing, stored;
    for (const BuildingEntity* building : GameInstance::ServerBuildingHandlers()->GetBuildings())
      standing.insert(building->Id());
    const std::string map = GameInstance::Singleton() ? BaseGameNetworkManager::CurrentMapInfo()->Id() : "";
    database->Run([&] {
      for (auto rows = database->manager.database->Run("SELECT id FROM buildings WHERE mapName = ?", {map});
           rows.Read();)
        stored.insert(rows.GetString(0));
    });
    if (map != "Cave") EXPECT_EQ(stored, standing) << "buildings of " << map << gang_.Lately();
    for (const OnlineTown::Hero* hero : GameInstance::ServerUserHandlers()->GetPlayerCharacters()) {
      const std::string has = BelongingsOf(*hero), id = hero->Id();
      database->Run([&] {
        auto row = database->manager.database->Run("SELECT data FROM characters WHERE id = ?", {id});
        PlayerCharacterData character;
        EXPECT_TRUE(row.Read() && MMO::Unpack(row.GetBlob("data"), character));
        EXPECT_EQ(BelongingsOf(character), has) << "isn't saved" << gang_.Lately();
      });
    }
  }

  // ---------------------------------------------------------------- Ada

  std::string WhatAdaHas() {
    return InVillage([&]() -> std::string {
      const auto* ada = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterByName("Ada");
      const auto* coffer = GameInstance::ServerBuildingHandlers()->TryGetBuilding(COFFER.storageOwnerId);
      if (!ada || !coffer) return "no Ada, or no coffer";
      std::string text = Str(BelongingsOf(*ada), '\n', ada->ObjectId(), ' ', ada->Level(), ' ', ada->CurrentHp(), ' ',
                             ada->Buffs().Count(), ' ', Distance(ada->transform->Position(), {}), ' ', ada->UserGold(),
                             ' ', ada->UserCash(), '\n', coffer->IsLocked(), ' ',
                             Show(GameInstance::ServerStorageHandlers()->GetStorageItems(COFFER)), '\n');
      const GuildData* guild = GameInstance::ServerGuildHandlers()->TryGetGuild(ada->GuildId());
      const PartyData* party = GameInstance::ServerPartyHandlers()->TryGetParty(ada->PartyId());
      if (!guild || !party) return text + "no guild, or no party";
      text += Str(guild->guildName, ' ', guild->leaderId, ' ', guild->gold, guild->guildMessage, guild->guildMessage2,
                  guild->options, guild->autoAcceptRequests, party->leaderId, party->shareExp, party->shareItem);
      for (const GuildRoleData& role : guild->roles) text += Str(' ', role.roleName, role.canInvite, role.canKick);
      for (const SocialGroupData* group : std::initializer_list<const SocialGroupData*>{guild, party})
        for (const auto& [id, member] : group->members) text += ' ' + member.characterName;
      return text;
    });
  }
  std::string RowsOfAda() {
    return database->Run([&] {
      std::string text;
      for (const char* sql :
           {"SELECT gold, cash, unbanTime, userLevel, accessToken, password FROM users WHERE id = 'user Ada'",
            "SELECT unmuteTime, userId, characterName FROM characters WHERE userId = 'user Ada'",
            "SELECT friendId FROM friendships JOIN characters ON characterId = id WHERE userId = 'user Ada'",
            "SELECT title, gold, readTimestamp, claimTimestamp FROM mails WHERE title = 'Your inheritance'"})
        for (auto rows = database->manager.database->Run(sql); rows.Read(); text += '\n')
          for (int column = 0; column < rows.FieldCount; ++column) text += rows.GetString(column) + ' ';
      return text;
    });
  }

  // ---------------------------------------------------------------- Ben

  Task<> GoAboutBusiness() {
    while (mayBenGoOn_) {
      co_await Does(Consts::DEPOSIT_USER_GOLD, {{.gold = 10}});
      co_await Does(Consts::MOVE_ITEM_TO_STORAGE, {.storageType = StorageType::Player,
                                                   .storageOwnerId = "user Ben",
                                                   .inventoryItemIndex = 0,
                                                   .inventoryItemAmount = 1});
      co_await Does(Consts::MOVE_ITEM_FROM_STORAGE, {.storageType = StorageType::Player,
                                                     .storageOwnerId = "user Ben",
                                                     .storageItemIndex = 0,
                                                     .storageItemAmount = 1});
      co_await Does(Consts::WITHDRAW_USER_GOLD, {{.gold = 10}});
      co_await engine::Delay(1000);
    }
    isBenBusy_ = false;
  }
  template <class Asked, class Answered>
  Task<> Does(engine::Request<Asked, Answered> request, std::type_identity_t<Asked> asked) {
    constexpr int PATIENCE = 60;  // frames
    const int since = frame_;
    const auto answer = co_await Person("Ben").manager.client.Ask(SERVER_CONNECTION, request, asked);
    EXPECT_EQ(answer.code, AckCode::Success)
        << "Ben is refused " << request.id << ": " << engine::EnumName(answer.response.message) << gang_.Lately();
    EXPECT_LT(frame_ - since, PATIENCE) << "Ben waits for " << request.id << gang_.Lately();
    longestWait_ = std::max(longestWait_, frame_ - since);
  }

  // ---------------------------------------------------------------- villains come

  void Live(Villain& villain) {
    constexpr int PATIENCE = 450, BETWEEN_LOST_LINES = 400;  // frames
    if (villain.program && (frame_ > villain.patience || dice_.OneIn(BETWEEN_LOST_LINES)))
      Forget(*std::exchange(villain.program, nullptr));
    if (!villain.program) {
      villain.program = &GoToLobby(villain.name);
      villain.patience = frame_ + PATIENCE;
      const std::string token = Str("token of ", villain.name, ' ', frame_);
      central->Run([&] { central->manager.database->UpdateAccessTokenAsync({villain.userId, token}).Forget(); });
      villain.program->Run([&] { ComeIn(villain.userId, *villain.program, villain.mind, token).Forget(); });
    }
    if (!villain.program->Me()) return;
    villain.patience = frame_ + PATIENCE;
    villain.program->Run([&] {
      for (int deeds = 6; deeds > 0; --deeds) villain.mind.Act();
    });
  }
  Task<> ComeIn(std::string userId, Player& player, RandomPlayer& mind, std::string token) {
    engine::NetworkLink& lobby = player.instance->centralNetworkManager->client;
    while (!lobby.IsConnected()) co_await engine::NextFrame();
    const auto in = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestValidateAccessToken, {userId, token});
    GameInstance::UserId() = userId;
    GameInstance::UserToken() = in.response.accessToken;
    for (int left = dice_.Any(0, 12); left > 0; --left) {
      mind.AskLobby(lobby);
      co_await engine::NextFrame();
    }
    const auto found = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestCharacters);
    const auto& characters = found.response.characters;
    const std::string chosen = characters.empty() ? "" : dice_.AnyOf(characters)->Id();
    if (characters.size() > 1 && dice_.OneIn(10))
      co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestDeleteCharacter, {dice_.AnyOf(characters)->Id()});
    if (characters.empty() || dice_.OneIn(6))
      co_await lobby.Ask(
          SERVER_CONNECTION, MMORequestTypes::RequestCreateCharacter,
          {Str("Rogue ", frame_), static_cast<int32_t>(engine::NameHash("Body")), BaseGameData::MakeDataId("Bard"), 0});
    if (characters.empty()) co_return;
    GameInstance::SelectedCharacterId() = chosen;
    const auto map = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestSelectCharacter,
                                        {GameInstance::SelectedCharacterId()});
    if (map.code == AckCode::Success)
      player.instance->StartMapClient(map.response.sceneName, player.house, map.response.networkPort);
  }

  const StorageId COFFER{StorageType::Building, "Ada's coffer"};
  Dice dice_{SEED};
  Gang gang_;
  std::deque<Villain> villains_;
  int frame_ = 0, databaseRests_ = 0;

  int64_t given_ = 0, newcomer_ = 0, lost_ = 0, changes_ = -1;
  Bazaar::Goods places_, placesBefore_;
  Bazaar::Goods goods_, before_;      // goods_: in the database; before_: everything, at the last rest
  std::set<std::string> characters_;  // all that ever existed
  std::string adas_, adasRows_;
  bool isBenBusy_ = false, mayBenGoOn_ = true;
  int longestWait_ = 0;
  std::pair<double, std::string> slowest_;  // the slowest frame in ms, and the attack before it
};

}  // namespace

TEST_F(Villains, GainNothingAndHarmNobody) {
  const engine::LogCapture log;
  for (int round = Setting("VILLAINS", 1); round > 0 && !HasFailure(); --round) {
    Attack(Setting("FRAMES", 400));
    Rest();
  }
  if (!std::getenv("VILLAINS")) return;
  std::cout << gang_.Deeds() << characters_.size() << " characters, " << lost_ << " lost, Ben waited " << longestWait_
            << " frames, the slowest took " << slowest_.first << " ms, after " << slowest_.second << '\n';
  std::map<std::string, int> lines;
  for (const std::string& line : log.Lines()) ++lines[line.substr(0, 150)];
  for (const auto& [line, count] : lines) std::cout << count << " times " << line << '\n';
}
