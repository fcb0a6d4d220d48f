// What a changed program may say, drawn at random: every request of a table, every call that an object of its player
// receives, lines of chat. Values are what the world knows, the player's own ids more often than others', and now and
// then what nobody expects. What was done once is tried again with something else in it: so they get deep.
#pragma once

#include <cmath>
#include <deque>
#include <iostream>

#include "engine/net/Outbox.h"
#include "net/messages/GameMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/online/OnlineTown.h"
#include "tests/server/EveryRequest.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

class Mischief {
 protected:
  using Consts = Kalvora::GameNetworkingConsts;
  explicit Mischief(int seed) : random_(seed) {}
  int frame_ = 0;

  int Draw(size_t count) { return random_.Next(0, static_cast<int32_t>(count)); }
  template <class List>
  auto& OneOf(List&& list) {
    return list[static_cast<size_t>(Draw(std::size(list)))];
  }

  // ---------------------------------------------------------------- what is known

  // In the database's program, now and then.
  void Listen(Kalvora::MMO::BaseDatabase& tables) {
    using Kalvora::GameInstance;
    texts_.assign(1, GameInstance::GetGameMapIds());
    groupIds_ = {0};
    for (const char* sql :
         {"SELECT id FROM characters", "SELECT characterName FROM characters", "SELECT id FROM users",
          "SELECT id FROM mails", "SELECT id FROM buildings", "SELECT id FROM guilds", "SELECT id FROM parties"}) {
      std::vector<std::string>& texts = texts_.emplace_back();
      for (auto rows = tables.Run(sql); rows.Read();) {
        texts.push_back(rows.GetString(0));
        if (const auto number = engine::ParseNumber<int32_t>(texts.back())) groupIds_.push_back(*number);
      }
    }
    std::erase_if(texts_, [](const auto& texts) { return texts.empty(); });
    letters_.clear();
    for (auto rows = tables.Run("SELECT receiverId, id FROM mails WHERE claimTimestamp = 0"); rows.Read();)
      letters_[rows.GetString(0)].push_back(rows.GetString(1));
    dataIds_.clear();
    const auto add = [&](const auto&... table) {
      const auto addOne = [&](const auto& all) {
        auto& ids = dataIds_.emplace_back();
        for (const auto& [id, data] : all) ids.push_back(id);
      };
      (addOne(table), ...);
    };
    add(GameInstance::Items(), GameInstance::ItemCraftFormulas(), GameInstance::Quests(), GameInstance::CashShopItems(),
        GameInstance::CharacterEntities(), GameInstance::PlayerCharacters());
  }

  // What honest programs ask, for a start: the rest is found out. Texts name what is the player's own.
  void Teach(const std::vector<std::string>& names) {
    const auto teach = [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request,
                                                        const std::type_identity_t<Asked>& asked) {
      engine::ByteWriter writer;
      engine::WriteWire(writer, asked);
      deeds_[NameOf(request)].done.push_back({writer.Take(), {"user", "hero", "guild", "storage", "letter"}});
    };
    const auto id = [](const char* name) { return Kalvora::BaseGameData::MakeDataId(name); };
    using enum Kalvora::StorageType;
    for (const auto& [type, owner] : {std::pair{Player, "user"}, {Guild, "guild"}, {Building, "storage"}}) {
      teach(Consts::MOVE_ITEM_TO_STORAGE, {.storageType = type, .storageOwnerId = owner, .inventoryItemAmount = 1});
      teach(Consts::MOVE_ITEM_FROM_STORAGE, {.storageType = type, .storageOwnerId = owner, .storageItemAmount = 1});
      teach(Consts::SWAP_OR_MERGE_STORAGE_ITEM, {.storageType = type, .storageOwnerId = owner, .toIndex = 1});
    }
    teach(Consts::READ_MAIL, {"letter"});
    teach(Consts::CLAIM_MAIL_ITEMS, {"letter"});
    teach(Consts::DELETE_MAIL, {"letter"});
    for (const std::string& name : names) teach(Consts::SEND_MAIL, {name, "Hello", "", 7});
    teach(Consts::CASH_SHOP_BUY, {id("Apple and gold"), {}, 1});
    teach(Consts::ENHANCE_SOCKET_ITEM, {.index = 2, .enhancerId = id("Gem")});
    teach(Consts::REMOVE_ENHANCER_FROM_ITEM, {.index = 2, .socketIndex = 0});
    teach(Consts::EQUIP_ARMOR, {.nonEquipIndex = 1});
    teach(Consts::EQUIP_WEAPON, {.nonEquipIndex = 2});
    teach(Consts::SELL_ITEM, {{.index = 0, .amount = 1}});
  }

  // ---------------------------------------------------------------- what is said

  // In the player's program.
  void DoAnything(OnlineTown::MapManager& manager, OnlineTown::Hero& me) {
    objects_ = {0, 1};
    std::vector<engine::NetworkObject*> own, others;
    for (engine::NetworkObject* object : manager.SpawnedObjects()) {
      objects_.push_back(object->ObjectId());
      (object->IsOwnerClient() ? own : others).push_back(object);
    }
    for (int left = Draw(5); left > 0; --left) AskAnything(REQUESTS, manager.client);
    for (int left = Draw(9); left > 0; --left)
      CallAnything(manager, *OneOf(others.empty() || Draw(50) > 0 ? own : others), me.transform->Position());
    if (Draw(30) == 0) SayAnything(manager.client);
    if (Draw(2) == 0) Conspire(manager.client, me);
  }
  // What takes two nobody does by chance: villains ask each other, and agree.
  void Conspire(engine::NetworkLink& server, OnlineTown::Hero& me) {
    std::vector<OnlineTown::Hero*> others = engine::App::Current().scenes.FindAll<OnlineTown::Hero>();
    std::erase_if(others, [&](const auto* each) { return each == &me || HONEST.contains(each->CharacterName()); });
    if (others.empty()) return;
    const OnlineTown::Hero& other = *OneOf(others);
    const auto ask = [&](const auto& request, const auto& asked) {
      (void)server.Ask(engine::SERVER_CONNECTION, request, asked);
    };
    auto& dealing = me.Dealing();
    switch (Draw(10)) {
      case 0:
        return void(dealing.CallServerSendDealingRequest(other.ObjectId()));
      case 1:
        return void(dealing.CallServerAcceptDealingRequest());
      case 2:
        return void(dealing.CallServerSetDealingItem(Any<int16_t>(), 1));
      case 3:
        return void(dealing.CallServerSetDealingGold(Draw(20)));
      case 4:
        return void(dealing.CallServerLockDealing());
      case 5:
        return void(dealing.CallServerConfirmDealing());
      case 6:
        return ask(Consts::SEND_PARTY_INVITATION, Kalvora::RequestSendPartyInvitationMessage{other.Id()});
      case 7:
        return ask(Consts::SEND_GUILD_INVITATION, Kalvora::RequestSendGuildInvitationMessage{other.Id()});
      case 8:
        return ask(Consts::ACCEPT_PARTY_INVITATION, Kalvora::RequestAcceptPartyInvitationMessage{OneOf(groupIds_)});
      default:
        return ask(Consts::ACCEPT_GUILD_INVITATION, Kalvora::RequestAcceptGuildInvitationMessage{OneOf(groupIds_)});
    }
  }
  void SayAnything(engine::NetworkLink& server) {
    Kalvora::ChatMessage line{.channel = static_cast<Kalvora::ChatChannel>(Draw(7)), .channelId = Any<int32_t>()};
    for (std::string* text : {&line.message, &line.sender, &line.receiver}) *text = Any<std::string>();
    if (Draw(3) == 0) line.message = OneOf(std::array{"/ban Ada 9", "/kick Ada", "/kill Ada", "/mute Ada 9"});
    server.Send(engine::SERVER_CONNECTION, Consts::CHAT, line);
    server.Send(engine::SERVER_CONNECTION, Consts::REQUEST_ONLINE_CHARACTER, {Any<std::string>()});
  }
  template <class... Requests>
  void AskAnything(const std::tuple<Requests...>& requests, engine::NetworkLink& link) {
    const int wanted = Draw(sizeof...(Requests));
    int at = 0;
    std::apply([&](const auto&... each) { ((at++ == wanted ? TryOut(link, each) : void()), ...); }, requests);
  }

  // ---------------------------------------------------------------- for who reads a complaint

  void Count(const std::string& what) { ++counts_[what]; }
  void Note(const std::string& what) {
    constexpr size_t MOST = 150;
    recent_.push_back(engine::Str(frame_, ": ", what));
    if (recent_.size() > MOST) recent_.pop_front();
  }
  std::string Last() const { return recent_.empty() ? "" : recent_.back(); }
  std::string Recent() const {
    std::string text = "\n";
    for (const std::string& line : recent_) text += line + '\n';
    return text;
  }
  void TellCounts() const {
    for (const auto& [name, deeds] : deeds_) std::cout << name << ": " << deeds.count << " of " << deeds.tried << '\n';
    for (const auto& [name, count] : counts_) std::cout << name << ": " << count << '\n';
  }

 private:
  // What belongs to a player: his account, his character, his guild, the storage he looks into, a letter.
  using Ids = std::array<std::string, 5>;
  struct Deeds {  // of one request
    int tried = 0, count = 0;
    std::vector<std::pair<std::vector<uint8_t>, Ids>> done;  // some, as they travelled, and whose they were
  };

  Ids Own() {
    using Kalvora::GameInstance;
    const auto& letters = letters_[GameInstance::UserId()];
    const int32_t guildId = GameInstance::JoinedGuild() ? GameInstance::JoinedGuild()->id : 0;
    return {GameInstance::UserId(), GameInstance::SelectedCharacterId(), engine::Str(guildId),
            GameInstance::OpenedStorageOwnerId(), letters.empty() ? "" : OneOf(letters)};
  }

  // ---------------------------------------------------------------- values

  template <class T>
  T Any() {
    using Limits = std::numeric_limits<T>;
    const bool isOdd = Draw(15) == 0;
    if constexpr (std::same_as<T, std::string>) {
      if (isOdd) return OneOf(std::array<std::string, 5>{"", "%", "'; --", "\xff\xfe", std::string(3000, 'a')});
      return Draw(3) == 0 ? OneOf(Own()) : OneOf(OneOf(texts_));
    } else if constexpr (std::is_enum_v<T>) {
      return static_cast<T>(Any<std::underlying_type_t<T>>());
    } else if constexpr (std::same_as<T, bool>) {
      return Draw(2) == 0;
    } else if constexpr (std::is_floating_point_v<T>) {
      return isOdd ? OneOf(std::array{HUGE_VALF, NAN, 1e30f}) : 0;
    } else {
      if (isOdd) return OneOf(std::array{Limits::min(), Limits::max(), static_cast<T>(-1), static_cast<T>(1000)});
      constexpr bool IS_ID = sizeof(T) == sizeof(int32_t);
      const int kind = IS_ID ? Draw(5) : 0;
      const Kalvora::IPlayerCharacterData* me = Kalvora::GameInstance::PlayingCharacter();
      if (kind == 1) return static_cast<T>(OneOf(groupIds_));
      if (kind == 2) return static_cast<T>(OneOf(OneOf(dataIds_)));
      if (kind == 3 && me && !me->NonEquipItems().Empty())
        return static_cast<T>(OneOf(me->NonEquipItems().Items())->dataId);
      return static_cast<T>(Draw(Draw(2) ? 3 : 9));
    }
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

  // ---------------------------------------------------------------- requests

  template <class Asked, class Answered>
  static std::string NameOf(const engine::Request<Asked, Answered>& request) {
    return engine::Str(engine::detail::TypeName<Asked>(), ' ', request.id);
  }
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
    if (isKnown) {  // done by somebody else, he does it with his own
      const auto& [bytes, whose] = OneOf(deeds.done);
      engine::ByteReader reader(bytes);
      engine::ReadWire(reader, asked);
      others_ = whose;
    }
    Guess(asked, isKnown ? 4 : 1 + Draw(2));
    engine::ByteWriter writer;
    engine::WriteWire(writer, asked);
    Learn(link.Ask(engine::SERVER_CONNECTION, request, asked), deeds, request.id, {writer.Take(), Own()}).Forget();
  }
  template <class Answer>
  engine::Task<> Learn(engine::Task<Answer> asking, Deeds& deeds, uint32_t id,
                       std::pair<std::vector<uint8_t>, Ids> asked) {
    const Answer answer = co_await asking;
    if (answer.code != engine::AckCode::Success) co_return;
    constexpr size_t MOST = 20;
    Note(engine::Str(Kalvora::GameInstance::UserId(), " has done ", id));
    if (deeds.done.size() < MOST) deeds.done.push_back(std::move(asked));
    else if (deeds.count % 10 == 0) OneOf(deeds.done) = std::move(asked);
    ++deeds.count;
  }

  // ---------------------------------------------------------------- calls

  void CallAnything(OnlineTown::MapManager& manager, engine::NetworkObject& object, const engine::Vector3& here) {
    const auto behaviours = object.gameObject->GetComponents<engine::NetworkBehaviour>();
    std::vector<std::pair<uint8_t, const engine::RemoteCallInfo*>> calls;
    for (size_t i = 0; i < behaviours.size(); ++i)
      for (const engine::RemoteCallInfo& call : behaviours[i]->Class().remoteCalls)
        if (call.to != engine::To::One && call.from == engine::From::OwnerClient)
          calls.emplace_back(static_cast<uint8_t>(i), &call);
    if (calls.empty()) return;
    const auto [index, call] = OneOf(calls);
    const auto undoes = [&](const char* part) { return call->name.find(part) != std::string_view::npos; };
    if ((undoes("Cancel") || undoes("Decline") || undoes("Hide")) && Draw(8) > 0) return;
    const auto arguments = ArgumentsOf(*call, here);
    if (!arguments) return;
    Count(std::string(call->name));
    Note(engine::Str(Kalvora::GameInstance::UserId(), " calls ", call->name));
    manager.client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL, call->options.delivery,
                             call->options.channel, [&](engine::ByteWriter& frame) {
                               frame.WritePackedUInt(object.ObjectId());
                               frame.Write(index);
                               frame.WritePackedUInt(call->index);
                               frame.WriteBytes(*arguments);
                             });
  }
  // Some that the receiver can read. None: no luck.
  std::optional<std::vector<uint8_t>> ArgumentsOf(const engine::RemoteCallInfo& call, const engine::Vector3& here) {
    constexpr int ATTEMPTS = 300;
    engine::ByteWriter writer;
    if (call.name == "ServerConstructBuilding") {  // nobody hits upon that by chance
      writer.Write(Any<int16_t>()), writer.Write(here), writer.Write(engine::Vector3{}), writer.Write(OneOf(objects_));
      return writer.Take();
    }
    for (int left = ATTEMPTS; left > 0; --left) {
      writer.Clear();
      for (int values = Draw(5); values > 0; --values) WriteAnything(writer, here);
      engine::ByteReader reader(writer.Bytes());
      if (call.fits(reader) && reader.Left() == 0) return writer.Take();
    }
    return std::nullopt;
  }
  void WriteAnything(engine::ByteWriter& writer, const engine::Vector3& here) {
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
        return writer.Write(here + engine::Vector3{Any<float>(), 0, Any<float>()});
    }
  }

  const std::set<std::string> HONEST{"Ada", "Ben"};
  engine::SeededRandom random_;
  std::map<std::string, Deeds> deeds_;
  std::map<std::string, int> counts_;
  std::deque<std::string> recent_;
  std::vector<std::vector<std::string>> texts_;              // of each kind
  std::map<std::string, std::vector<std::string>> letters_;  // by account
  std::vector<std::vector<int32_t>> dataIds_;                // of each kind
  std::vector<int32_t> groupIds_;
  std::vector<uint32_t> objects_;
  Ids others_;  // whose deed is repeated now
};
