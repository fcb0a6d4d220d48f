// Villains with changed programs ask, call and say whatever a program can, in any order and with whatever fits: in the
// lobby and on all maps, as several characters of several accounts, while they travel, lose their lines and come again.
// Ada stands among them and does nothing, Ben goes about his business. Whatever they do, all that there is comes to no
// more than it did (Bazaar.h), Ada keeps what is hers, and Ben is served.
//
//   VILLAINS=200 SEED=3 build/check/kalvora_tests --gtest_filter='Villains.*'     more of it; says what was done
#include <cmath>
#include <cstdlib>
#include <iostream>

#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "entities/ChangedHands.h"
#include "net/messages/GameMessages.h"
#include "net/messages/SocialMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/online/Bazaar.h"
#include "tests/online/SeededIds.h"
#include "tests/online/map/Kept.h"
#include "tests/server/EveryRequest.h"
#include "world/player/PlayerCharacterCraftingComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::AckCode;
using engine::SERVER_CONNECTION;
using engine::Str;
using engine::Task;
using MMO::MMORequestTypes;

namespace {

int Setting(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : otherwise;
}

constexpr std::tuple LOBBY{MMORequestTypes::RequestValidateAccessToken, MMORequestTypes::RequestCharacters,
                           MMORequestTypes::RequestCreateCharacter,     MMORequestTypes::RequestDeleteCharacter,
                           MMORequestTypes::RequestSelectCharacter,     MMORequestTypes::RequestUserLogout};

class Villains : SeededIds, public testing::Test, public KeptTown {
 protected:
  struct Villain {
    std::string name, userId;
    Player* program = nullptr;
    int patience = 0;  // the frame in which he begins anew
  };
  struct Deeds {
    int tried = 0, count = 0;
    std::vector<std::pair<std::vector<uint8_t>, std::array<std::string, 5>>>
        done;  // some, as they travelled, and whose
  };

  Villains() : SeededIds(static_cast<uint64_t>(Setting("SEED", 1))), KeptTown(Bazaar::Make) {
    for (const char* name : {"Cat", "Dan", "Eve"}) {
      Forget(LogIn(name));
      villains_.push_back({name, Str("user ", name)});
    }
    villains_.push_back({"Eve again", "user Eve"});
    EXPECT_EQ(Ask("Ada", Consts::CREATE_PARTY), "done");
    EXPECT_EQ(Ask("Ada", Consts::CREATE_GUILD, {.guildName = "Wolves"}), "done");
    InVillage([&] {
      BuildingSaveData coffer;
      coffer.id = "Ada's coffer";
      coffer.entityId = static_cast<int32_t>(engine::NameHash("Coffer"));
      coffer.currentHp = 2'000'000'000;  // whoever is strong may smash it
      coffer.creatorId = Hero("Ada").Id();
      At("Village").manager.CreateBuildingEntity(coffer, false);
      Fill(GameInstance::ServerStorageHandlers()->GetStorageItems(COFFER), "Apple*5 Gem Sword");
    });
    Mail letter;
    letter.title = "Your inheritance";
    letter.gold = 70;
    central->Run([&] { central->manager.database->SendMailAsync({"user Ada", letter}).Forget(); });
    database->Run([&] {
      database->manager.database->Run("UPDATE users SET gold = 500, cash = 500");
      for (const auto& [id, map] : GameInstance::MapInfos()) texts_[0].push_back(id);
      const auto add = [&](const auto& table) {
        auto& ids = dataIds_.emplace_back();
        for (const auto& [id, data] : table) ids.push_back(id);
      };
      add(GameInstance::Items()), add(GameInstance::ItemCraftFormulas());
      add(GameInstance::Quests()), add(GameInstance::CashShopItems()), add(GameInstance::CharacterEntities());
      add(GameInstance::PlayerCharacters());
    });
    database->Run([&] { Teach(); });
    Seconds(4);
    database->Run([&] {
      const int64_t inCoffer = 5 * 4 + 10 + 40, kit = 20;
      given_ = 500 * 2 * 5 + letter.gold + inCoffer + kit;
    });
    InVillage([&] {
      OnChangedHands().Add(nullptr, [&](const BaseGameEntity& from, const BaseGameEntity& to) {
        ++calls_[Str("from ", from.Class().name, " to ", to.Class().name)];
      });
    });
    adas_ = WhatAdaHas();
    adasRows_ = RowsOfAda();
  }

  // ---------------------------------------------------------------- what fits

  int Draw(size_t count) { return random_.Next(0, static_cast<int32_t>(count)); }
  template <class List>
  auto& OneOf(List&& list) {
    return list[static_cast<size_t>(Draw(std::size(list)))];
  }
  template <class T>
  T Any() {
    using Limits = std::numeric_limits<T>;
    const bool isOdd = Draw(15) == 0;
    if constexpr (std::same_as<T, std::string>) {
      if (isOdd) return OneOf(std::array<std::string, 5>{"", "%", "'; --", "\xff\xfe", std::string(3000, 'a')});
      if (Draw(3) == 0) return OneOf(Own());
      const auto& texts = OneOf(texts_);
      return texts.empty() ? std::string() : OneOf(texts);
    } else if constexpr (std::is_enum_v<T>) {
      return static_cast<T>(Any<std::underlying_type_t<T>>());
    } else if constexpr (std::same_as<T, bool>) {
      return Draw(2) == 0;
    } else if constexpr (std::is_floating_point_v<T>) {
      return isOdd ? OneOf(std::array{HUGE_VALF, NAN, 1e30f}) : 0;
    } else {
      if (isOdd) return OneOf(std::array{Limits::min(), Limits::max(), static_cast<T>(-1), static_cast<T>(1000)});
      const IPlayerCharacterData* me = GameInstance::PlayingCharacter();
      if constexpr (sizeof(T) == sizeof(int32_t)) switch (Draw(5)) {
          case 0:
            return static_cast<T>(OneOf(groupIds_));
          case 1:
            return static_cast<T>(OneOf(OneOf(dataIds_)));
          case 2:
            if (me && !me->NonEquipItems().Empty()) return static_cast<T>(OneOf(me->NonEquipItems().Items())->dataId);
        }
      return static_cast<T>(Draw(Draw(2) ? 3 : 9));
    }
  }
  // What is his who is asking now. Whoever does what another one has done, does it with his own.
  using Ids = std::array<std::string, 5>;
  Ids Own() {
    const auto& letters = letters_[GameInstance::UserId()];
    return {GameInstance::UserId(), GameInstance::SelectedCharacterId(),
            Str(GameInstance::JoinedGuild() ? GameInstance::JoinedGuild()->id : 0),
            GameInstance::OpenedStorageOwnerId(), letters.empty() ? "" : OneOf(letters)};
  }
  // One of so many fields gets another value.
  template <class Record>
  void Guess(Record& record, int oneIn) {
    if constexpr (requires { record.WireFields(); })
      std::apply([&](auto&&... each) { (Guess(each, oneIn), ...); }, record.WireFields());
    else if constexpr (requires { record.value; }) Guess(record.value, oneIn);  // Packed
    else if constexpr (requires { record.selectedIndexes; })
      record.selectedIndexes = {Any<int16_t>(), Any<int16_t>(), Any<int16_t>()};
    else if constexpr (requires { record.fieldOptions; }) Guess(record.guildName, oneIn), Guess(record.take, oneIn);
    else if (Draw(static_cast<size_t>(oneIn)) == 0) record = Any<Record>();
    else if constexpr (std::same_as<Record, std::string>)
      if (const auto his = std::ranges::find(others_, record); his != others_.end() && !record.empty())
        record = Own()[static_cast<size_t>(his - others_.begin())];
  }
  void Listen() {
    database->Run([&] {
      size_t at = 1;
      groupIds_ = {0};
      for (const char* sql :
           {"SELECT id FROM characters", "SELECT characterName FROM characters", "SELECT id FROM users",
            "SELECT id FROM mails", "SELECT id FROM buildings", "SELECT id FROM guilds", "SELECT id FROM parties"}) {
        auto& texts = texts_[at++];
        texts.clear();
        for (auto rows = database->manager.database->Run(sql); rows.Read();) texts.push_back(rows.GetString(0));
        if (at > std::size(texts_) - 2)
          for (const std::string& id : texts) groupIds_.push_back(engine::ParseNumber<int32_t>(id).value_or(0));
      }
      letters_.clear();
      for (auto rows = database->manager.database->Run("SELECT receiverId, id FROM mails WHERE claimTimestamp = 0");
           rows.Read();)
        letters_[rows.GetString(0)].push_back(rows.GetString(1));
    });
  }

  // ---------------------------------------------------------------- a moment, and a rest

  void Moment() {
    Frame();
    ++frame_;
    Audit();
    const std::string now = WhatAdaHas();
    EXPECT_EQ(now, adas_) << Recent();
  }
  void Attack(int frames) {
    if (!Person("Ben").Run([&] { return std::exchange(isBenBusy_, true); }))
      Person("Ben").Run([&] { GoAboutBusiness().Forget(); });
    for (const int until = frame_ + frames; frame_ < until && !HasFailure();) {
      if (frame_ % 30 == 0) Listen();
      for (Villain& villain : villains_) Live(villain);
      Moment();
    }
  }
  // All is kept, and what has been lost or used up can't be there any more.
  void Rest() {
    mayBenGoOn_ = false;
    for (const auto& server : servers)
      server->Run([] {  // what is being made could go on for hours
        for (auto* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>())
          hero->Crafting().QueueItems().Clear();
        for (auto* bench : engine::App::Current().scenes.FindAll<QueuedWorkbenchEntity>()) bench->queueItems.Clear();
      });
    constexpr int FRAMES = 200;
    for (int left = FRAMES; (left > 0 || isBenBusy_) && left > -FRAMES && !HasFailure(); --left) Moment();
    mayBenGoOn_ = true;
    EXPECT_FALSE(isBenBusy_) << "Ben isn't served" << Recent();
    EXPECT_EQ(RowsOfAda(), adasRows_) << Recent();
    for (const auto& server : servers) server->Run([&] { LookWhetherAllIsKept(); });
    Bazaar::Goods all = Unkept();
    for (const auto& [name, count] : goods_) all[name] += count;
    const int64_t lost = Allowed() - database->Run([&] { return all.Price(); });
    EXPECT_GE(lost, 0) << "made from nothing: " << all.ChangesSince(before_) << '\n'
                       << places_.ChangesSince(placesBefore_) << Recent();
    lost_ += lost;
    before_ = all;
    placesBefore_ = places_;
  }

  // ---------------------------------------------------------------- what there is

  int64_t Allowed() const { return given_ + newcomer_ * std::ssize(characters_) - lost_; }
  // If every server died now, this would be left of it.
  void Audit() {
    database->Run([&] {
      MMO::BaseDatabase& tables = *database->manager.database;
      auto changes = tables.Run("SELECT total_changes()");
      if (!changes.Read() || std::exchange(changes_, changes.GetInt64(0)) == changes.GetInt64(0)) return;
      const KeptThings all(tables);
      goods_ = {{{"gold", all.gold}, {"cash", all.cash}}};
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
      EXPECT_LE(goods_.Price(), Allowed()) << "made from nothing: " << goods_.ChangesSince(before_) << Recent();
    });
  }
  // What lies on the ground, and all that stands in instances.
  Bazaar::Goods Unkept() {
    Bazaar::Goods all;
    for (const auto& server : servers)
      server->Run([&] {
        const std::string here = server->manager.AppExtra();
        for (const ItemDropEntity* drop : engine::App::Current().scenes.FindAll<ItemDropEntity>())
          for (const CharacterItemPtr& item : drop->DropItems()) {
            all.Add(item);
            places_[Str(item->GetItem()->Id(), " on the ground of ", here, ' ', drop->ObjectId())] += item->amount;
          }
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
    std::string text =
        Str(character.Gold(), " | ", Show(character.NonEquipItems()), " | ", Show(character.EquipItems()));
    for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
      text += Str(" | ", Show(hands->leftHand), ' ', Show(hands->rightHand));
    return text;
  }
  void LookWhetherAllIsKept() {
    std::set<std::string> standing, stored;
    for (const BuildingEntity* building : GameInstance::ServerBuildingHandlers()->GetBuildings())
      standing.insert(building->Id());
    const std::string map = GameInstance::Singleton() ? BaseGameNetworkManager::CurrentMapInfo()->Id() : "";
    database->Run([&] {
      for (auto rows = database->manager.database->Run("SELECT id FROM buildings WHERE mapName = ?", {map});
           rows.Read();)
        stored.insert(rows.GetString(0));
    });
    if (map != "Cave") EXPECT_EQ(stored, standing) << "buildings of " << map << Recent();
    for (const OnlineTown::Hero* hero : GameInstance::ServerUserHandlers()->GetPlayerCharacters()) {
      const std::string has = BelongingsOf(*hero), id = hero->Id();
      database->Run([&] {
        auto row = database->manager.database->Run("SELECT data FROM characters WHERE id = ?", {id});
        PlayerCharacterData character;
        EXPECT_TRUE(row.Read() && MMO::Unpack(row.GetBlob("data"), character));
        EXPECT_EQ(BelongingsOf(character), has) << "isn't kept" << Recent();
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
            "SELECT friendId FROM friends JOIN characters ON characterId = id WHERE userId = 'user Ada'",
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
        << "Ben is refused " << request.id << ": " << engine::EnumName(answer.response.message) << Recent();
    EXPECT_LT(frame_ - since, PATIENCE) << "Ben waits for " << request.id << Recent();
    longestWait_ = std::max(longestWait_, frame_ - since);
  }

  // ---------------------------------------------------------------- villains come

  void Live(Villain& villain) {
    constexpr int PATIENCE = 450, BETWEEN_LOST_LINES = 400;  // frames
    if (villain.program && (frame_ > villain.patience || Draw(BETWEEN_LOST_LINES) == 0))
      Forget(*std::exchange(villain.program, nullptr));
    if (!villain.program) {
      villain.program = &GoToLobby(villain.name);
      villain.patience = frame_ + PATIENCE;
      const std::string token = Str("token of ", villain.name, ' ', frame_);
      central->Run([&] { central->manager.database->UpdateAccessTokenAsync({villain.userId, token}).Forget(); });
      villain.program->Run([&] { ComeIn(villain.userId, *villain.program, token).Forget(); });
    }
    if (!villain.program->Me()) return;
    villain.patience = frame_ + PATIENCE;
    villain.program->Run([&] { DoAnything(villain.program->manager, *villain.program->Me()); });
  }
  Task<> ComeIn(std::string userId, Player& player, std::string token) {
    engine::NetworkLink& lobby = player.instance->centralNetworkManager->client;
    while (!lobby.IsConnected()) co_await engine::NextFrame();
    const auto in = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestValidateAccessToken, {userId, token});
    GameInstance::UserId() = userId;
    GameInstance::UserToken() = in.response.accessToken;
    for (int left = Draw(12); left > 0; --left) {
      AskAnything(LOBBY, lobby);
      co_await engine::NextFrame();
    }
    const auto found = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestCharacters);
    const auto& characters = found.response.characters;
    const std::string chosen = characters.empty() ? "" : OneOf(characters)->Id();
    if (characters.size() > 1 && Draw(10) == 0)
      co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestDeleteCharacter, {OneOf(characters)->Id()});
    if (characters.empty() || Draw(6) == 0)
      co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestCreateCharacter,
                         {Str("Rogue ", frame_), static_cast<int32_t>(engine::NameHash("Body")),
                          BaseGameData::MakeDataId("Knight"), 0});
    if (characters.empty()) co_return;
    GameInstance::SelectedCharacterId() = chosen;
    const auto map = co_await lobby.Ask(SERVER_CONNECTION, MMORequestTypes::RequestSelectCharacter,
                                        {GameInstance::SelectedCharacterId()});
    if (map.code == AckCode::Success)
      player.instance->StartMapClient(map.response.sceneName, player.house, map.response.networkPort);
  }

  // ---------------------------------------------------------------- and do anything

  void DoAnything(MapManager& manager, const OnlineTown::Hero& me) {
    objects_ = {0, 1};
    std::vector<engine::NetworkObject*> own, others;
    for (engine::NetworkObject* object : manager.SpawnedObjects()) {
      objects_.push_back(object->ObjectId());
      (object->IsOwnerClient() ? own : others).push_back(object);
    }
    for (int left = Draw(5); left > 0; --left) AskAnything(REQUESTS, manager.client);
    for (int left = Draw(9); left > 0; --left)
      CallAnything(manager, *OneOf(others.empty() || Draw(50) > 0 ? own : others), me.transform->Position());
    if (Draw(30) > 0) return;
    ChatMessage line{.channel = static_cast<ChatChannel>(Draw(7)), .channelId = Any<int32_t>()};
    for (std::string* text : {&line.message, &line.sender, &line.receiver}) *text = Any<std::string>();
    if (Draw(3) == 0) line.message = Str(OneOf(std::array{"/ban ", "/kick ", "/kill ", "/mute "}), "Ada 9");
    manager.client.Send(SERVER_CONNECTION, Consts::CHAT, line);
    manager.client.Send(SERVER_CONNECTION, Consts::REQUEST_ONLINE_CHARACTER, {Any<std::string>()});
  }

  template <class... Requests>
  void AskAnything(const std::tuple<Requests...>& requests, engine::NetworkLink& link) {
    const int wanted = Draw(sizeof...(Requests));
    int at = 0;
    std::apply([&](const auto&... each) { ((at++ == wanted ? TryOut(link, each) : void()), ...); }, requests);
  }
  // What was done once may be done again, with something else in one of its fields.
  template <class Asked, class Answered>
  void TryOut(engine::NetworkLink& link, const engine::Request<Asked, Answered>& request) {
    Deeds& deeds = deeds_[NameOf(request)];
    constexpr int EASY = 10;  // others need more attempts, and some things to build upon
    constexpr std::array SELDOM{Consts::LEAVE_PARTY.id, Consts::LEAVE_GUILD.id, Consts::DELETE_ALL_MAILS.id,
                                Consts::REMOVE_FRIEND.id, Consts::DECLINE_FRIEND_REQUEST.id};
    const bool isEasy = deeds.count > EASY && 2 * deeds.count > deeds.tried;
    if ((isEasy || std::ranges::count(SELDOM, request.id) > 0) && Draw(8) > 0) return;
    ++deeds.tried;
    Asked asked{};
    const bool isKnown = !deeds.done.empty() && Draw(4) > 0;
    others_ = {};
    if (isKnown) {
      const auto& [bytes, whose] = OneOf(deeds.done);
      engine::ByteReader reader(bytes);
      engine::ReadWire(reader, asked);
      others_ = whose;
    }
    Guess(asked, isKnown ? 4 : 1 + Draw(2));
    ByteWriter writer;
    engine::WriteWire(writer, asked);
    Learn(link.Ask(SERVER_CONNECTION, request, asked), deeds, request.id, {writer.Take(), Own()}).Forget();
  }
  // What honest programs ask, for a start: the rest is found out. Texts name what is one's own.
  void Teach() {
    const auto teach = [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request,
                                                        const std::type_identity_t<Asked>& asked) {
      ByteWriter writer;
      engine::WriteWire(writer, asked);
      deeds_[NameOf(request)].done.push_back({writer.Take(), {"user", "hero", "guild", "storage", "letter"}});
    };
    const auto id = [](const char* name) { return BaseGameData::MakeDataId(name); };
    for (const auto& [type, owner] :
         {std::pair{StorageType::Player, "user"}, {StorageType::Guild, "guild"}, {StorageType::Building, "storage"}}) {
      teach(Consts::MOVE_ITEM_TO_STORAGE, {.storageType = type, .storageOwnerId = owner, .inventoryItemAmount = 1});
      teach(Consts::MOVE_ITEM_FROM_STORAGE, {.storageType = type, .storageOwnerId = owner, .storageItemAmount = 1});
      teach(Consts::SWAP_OR_MERGE_STORAGE_ITEM, {.storageType = type, .storageOwnerId = owner, .toIndex = 1});
    }
    teach(Consts::READ_MAIL, {"letter"});
    teach(Consts::CLAIM_MAIL_ITEMS, {"letter"});
    teach(Consts::DELETE_MAIL, {"letter"});
    for (const Villain& villain : villains_) teach(Consts::SEND_MAIL, {villain.name, "Hello", "", 7});
    teach(Consts::CASH_SHOP_BUY, {id("Apple and gold"), {}, 1});
    teach(Consts::ENHANCE_SOCKET_ITEM, {.index = 2, .enhancerId = id("Gem")});
    teach(Consts::REMOVE_ENHANCER_FROM_ITEM, {.index = 2, .socketIndex = 0});
    teach(Consts::EQUIP_ARMOR, {.nonEquipIndex = 1});
    teach(Consts::EQUIP_WEAPON, {.nonEquipIndex = 2});
    teach(Consts::SELL_ITEM, {{.index = 0, .amount = 1}});
  }
  template <class Asked, class Answered>
  static std::string NameOf(const engine::Request<Asked, Answered>& request) {
    return Str(engine::detail::TypeName<Asked>(), ' ', request.id);
  }
  template <class Answer>
  Task<> Learn(Task<Answer> asking, Deeds& deeds, uint32_t id, std::pair<std::vector<uint8_t>, Ids> asked) {
    const Answer answer = co_await asking;
    if (answer.code != AckCode::Success) co_return;
    constexpr size_t MOST = 20;
    Note(Str(GameInstance::UserId(), " has done ", id));
    if (deeds.done.size() < MOST) deeds.done.push_back(std::move(asked));
    else if (deeds.count % 10 == 0) OneOf(deeds.done) = std::move(asked);
    ++deeds.count;
  }

  // One that its receiver can read.
  void CallAnything(MapManager& manager, engine::NetworkObject& object, const Vector3& here) {
    const auto behaviours = object.gameObject->GetComponents<engine::NetworkBehaviour>();
    std::vector<std::pair<uint8_t, const engine::RemoteCallInfo*>> calls;
    for (size_t i = 0; i < behaviours.size(); ++i)
      for (const engine::RemoteCallInfo& call : behaviours[i]->Class().remoteCalls)
        if (call.to != engine::To::One && call.from == engine::From::OwnerClient)
          calls.emplace_back(static_cast<uint8_t>(i), &call);
    if (calls.empty()) return;
    const auto [index, found] = OneOf(calls);
    const engine::RemoteCallInfo& call = *found;
    const auto undoes = [&](const char* part) { return call.name.find(part) != std::string_view::npos; };
    if ((undoes("Cancel") || undoes("Decline") || undoes("Hide")) && Draw(8) > 0) return;
    constexpr int ATTEMPTS = 300;
    ByteWriter writer;
    for (int left = ATTEMPTS; left > 0; --left) {
      writer.Clear();
      if (call.name == "ServerConstructBuilding") {  // nobody hits upon that by chance
        writer.Write(Any<int16_t>()), writer.Write(here), writer.Write(Vector3{}), writer.Write(OneOf(objects_));
        break;
      }
      for (int values = Draw(5); values > 0; --values) WriteAnything(writer, here);
      ByteReader reader(writer.Bytes());
      if (call.fits(reader) && reader.Left() == 0) break;
      if (left == 1) return;
    }
    ++calls_[std::string(call.name)];
    Note(Str(GameInstance::UserId(), " calls ", call.name));
    manager.client.SendFrame(std::array{SERVER_CONNECTION}, engine::frame::CALL, call.options.delivery,
                             call.options.channel, [&](ByteWriter& frame) {
                               frame.WritePackedUInt(object.ObjectId());
                               frame.Write(index);
                               frame.WritePackedUInt(call.index);
                               frame.WriteBytes(writer.Bytes());
                             });
  }
  void WriteAnything(ByteWriter& writer, const Vector3& here) {
    switch (Draw(7)) {
      case 0:
      case 1:
        return writer.Write(OneOf(objects_));
      case 2:
        return writer.Write(Any<int32_t>());
      case 3:
        return writer.Write(Any<int16_t>());
      case 4:
        return writer.Write(Any<uint8_t>());
      case 5:
        return writer.Write(Any<std::string>());
      default:
        return writer.Write(here + Vector3{Any<float>(), 0, Any<float>()});
    }
  }

  // ---------------------------------------------------------------- for who reads a complaint

  void Note(std::string what) {
    constexpr size_t MOST = 150;
    recent_.push_back(Str(frame_, ": ", what));
    if (recent_.size() > MOST) recent_.pop_front();
  }
  std::string Recent() const {
    std::string text = "\n";
    for (const std::string& line : recent_) text += line + '\n';
    return text;
  }
  void Tell() const {
    for (const auto& [name, deeds] : deeds_) std::cout << name << ": " << deeds.count << " of " << deeds.tried << '\n';
    for (const auto& [name, count] : calls_) std::cout << name << ": " << count << '\n';
    std::cout << characters_.size() << " characters, " << lost_ << " lost, Ben waited " << longestWait_ << " frames\n";
  }

  const StorageId COFFER{StorageType::Building, "Ada's coffer"};
  engine::SeededRandom random_{Setting("SEED", 1)};
  int frame_ = 0;
  std::deque<Villain> villains_;
  std::map<std::string, Deeds> deeds_;
  std::map<std::string, int> calls_;
  std::deque<std::string> recent_;

  std::array<std::vector<std::string>, 8> texts_;
  std::map<std::string, std::vector<std::string>> letters_;  // by account
  std::vector<std::vector<int32_t>> dataIds_;
  std::vector<int32_t> groupIds_{0};
  Ids others_;  // whose deed is repeated now
  std::vector<uint32_t> objects_;

  int64_t given_ = 0, newcomer_ = 0, lost_ = 0, changes_ = -1;
  Bazaar::Goods places_, placesBefore_;
  Bazaar::Goods goods_, before_;      // in the database, and all at the last rest
  std::set<std::string> characters_;  // whoever has been there
  std::string adas_, adasRows_;
  bool isBenBusy_ = false, mayBenGoOn_ = true;
  int longestWait_ = 0;
};

}  // namespace

TEST_F(Villains, GainNothingAndHarmNobody) {
  const engine::LogCapture log;
  for (int round = Setting("VILLAINS", 2); round > 0 && !HasFailure(); --round) {
    Attack(Setting("FRAMES", 600));
    Rest();
  }
  if (!std::getenv("VILLAINS")) return;
  Tell();
  std::map<std::string, int> lines;
  for (const std::string& line : log.Lines()) ++lines[line.substr(0, 150)];
  for (const auto& [line, count] : lines) std::cout << count << " times " << line << '\n';
}
