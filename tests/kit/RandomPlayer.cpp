#include "tests/kit/RandomPlayer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "combat/SimulateLaunchDamageEntityData.h"
#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "engine/net/Outbox.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientSocialActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/OddValues.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;
using Consts = GameNetworkingConsts;

namespace {

// What a call takes: o object, h another player, n somebody to talk to, p place in the bag, i number or amount, s
// skill, d number of data or some gold, b byte, f flag, t text, v place, q rotation, a aim, l launch. One that isn't
// here gets whatever fits.
constexpr std::pair<std::string_view, std::string_view> CALLS[] = {
    {"ServerEnterVehicle", "o"},
    {"ServerEnterVehicleToSeat", "ob"},
    {"ServerExitVehicle", ""},
    {"ServerPickupItem", "o"},
    {"ServerPickupItemFromContainer", "odi"},
    {"ServerPickupAllItemsFromContainer", "o"},
    {"ServerDropItem", "pi"},
    {"ServerUnSummon", "o"},
    {"ServerUseItem", "p"},
    {"ServerUseGuildSkill", "d"},
    {"ServerEnterWarp", "o"},
    {"ServerOpenStorage", "ot"},
    {"ServerAssignHotkey", "tbt"},
    {"ServerAppendCraftingQueueItem", "odi"},
    {"ServerChangeCraftingQueueItem", "odi"},
    {"ServerCancelCraftingQueueItem", "od"},
    {"ServerChangeQuestTracking", "df"},
    {"ServerNpcActivate", "n"},
    {"ServerSelectNpcDialogMenu", "b"},
    {"ServerBuyNpcItem", "ii"},
    {"ServerSelectQuestRewardItem", "b"},
    {"ServerSendDealingRequest", "h"},
    {"ServerSetDealingItem", "pi"},
    {"ServerSetDealingGold", "d"},
    {"ServerConstructBuilding", "pvqo"},
    {"ServerDestroyBuilding", "o"},
    {"ServerOpenDoor", "ot"},
    {"ServerCloseDoor", "o"},
    {"ServerTurnOnCampFire", "o"},
    {"ServerTurnOffCampFire", "o"},
    {"ServerCraftItemByWorkbench", "od"},
    {"ServerSetBuildingPassword", "ot"},
    {"ServerLockBuilding", "o"},
    {"ServerUnlockBuilding", "o"},
    {"ServerReload", "f"},
    {"ServerUpdateDirection2D", "bb"},
    {"ServerStartWeaponCharge", "f"},
    {"AllPlayAttackAnimation", "bf"},
    {"ServerUseSkill", "sfoa"},
    {"ServerUseSkillItem", "pfoa"},
    {"AllSimulateLaunchDamageEntity", "l"},
};
bool HasOneOf(std::string_view name, std::initializer_list<const char*> parts) {
  return std::ranges::any_of(parts, [&](const char* part) { return name.find(part) != std::string_view::npos; });
}
// What ends something comes less often, or nothing would ever get far.
bool IsEnding(std::string_view name) {
  return HasOneOf(name, {"Cancel", "Decline", "Exit", "Hide", "UnSummon", "Interrupt", "Destroy", "Leave", "Delete",
                         "RemoveFriend", "CloseStorage"});
}
// Who asks others too much isn't heard any more (entities/Burden.h).
bool IsQuestion(std::string_view name) {
  return HasOneOf(name, {"CreateParty", "CreateGuild", "SendParty", "SendGuild", "SendFriend", "SendDealing"});
}
constexpr double BETWEEN_QUESTIONS = 3;  // seconds
const std::set<uint32_t> EARNING_REQUESTS{Consts::CASH_SHOP_BUY.id, Consts::DISMANTLE_ITEM.id,
                                          Consts::DISMANTLE_ITEMS.id, Consts::SELL_ITEM.id, Consts::SELL_ITEMS.id};
const std::set<std::string_view> EARNING_CALLS{"ServerSelectNpcDialogMenu",   "ServerNpcActivate",
                                               "ServerSelectQuestRewardItem", "ServerBuyNpcItem",
                                               "ServerCraftItemByWorkbench",  "ServerAppendCraftingQueueItem"};

// "CreateParty 117"
template <class Asked, class Answered>
std::string NameOf(const engine::Request<Asked, Answered>& request) {
  std::string_view name = engine::detail::TypeName<Answered>();
  if (name.starts_with("Response")) name.remove_prefix(std::string_view("Response").size());
  if (name.ends_with("Message")) name.remove_suffix(std::string_view("Message").size());
  return Str(name, ' ', request.id);
}
template <class Asked, class... Records>
constexpr bool IS = (std::same_as<Asked, Records> || ...);

template <class Table>
std::vector<int32_t> IdsOf(const Table& table) {
  std::vector<int32_t> ids;
  for (const auto& [id, data] : table) ids.push_back(id);
  return ids;
}
// The last few of them.
template <class T>
void Remember(std::vector<T>& list, T value) {
  constexpr size_t MOST = 20;
  if (list.size() == MOST) list.erase(list.begin());
  list.push_back(std::move(value));
}

BaseGameNetworkManager& Manager() { return *BaseGameNetworkManager::Singleton(); }
BasePlayerCharacterEntity* Me() { return GameInstance::PlayingCharacterEntity(); }

}  // namespace

// ---------------------------------------------------------------- what they have in common

std::string Gang::Deeds() const {
  std::string text;
  for (const auto& [what, deed] : deeds_) {
    text += Str(what, ": ", deed.done ? Str(deed.done, " of ") : "", deed.tried);
    const auto most = std::ranges::max_element(deed.refusals, {}, [](const auto& each) { return each.second; });
    text += most == deed.refusals.end() ? "\n" : Str(", mostly ", most->first, '\n');
  }
  for (const auto& [what, count] : became) text += Str(count, " times ", what, '\n');
  return text;
}
std::string Gang::Lately() const {
  std::string text = "\nlately:\n";
  for (const std::string& line : lately_) text += line + '\n';
  return text;
}

Gang::Deed& RandomPlayer::Try(const std::string& what, std::span<const uint8_t> how) {
  constexpr size_t MOST_LINES = 80, MOST_BYTES = 40;
  Gang::Deed& deed = gang_.deeds_[what];
  ++deed.tried;
  std::string line = Str(Me() ? Me()->CharacterName() : "", ": ", what, " |");
  for (const uint8_t byte : how.first(std::min(how.size(), MOST_BYTES))) line += Str(' ', int{byte});
  gang_.lately_.push_back(std::move(line));
  if (gang_.lately_.size() > MOST_LINES) gang_.lately_.pop_front();
  return deed;
}

void RandomPlayer::Act() {
  if (!BaseGameNetworkManager::Singleton() || !Manager().client.IsConnected()) return;
  if (--untilLook_ < 0) Look(), untilLook_ = 30;
  if (!Me()) return OneIn(20) ? Ask() : void();
  const bool isBusy = isTalking_ || Me()->Dealing().IsDealing();
  switch (Any(0, 19)) {
    case 0:
      return isBusy ? Call() : Walk();
    case 1:
      return isBusy ? Call() : Fight();
    case 2:
      return OneIn(5) ? Talk() : void();
    case 3:
    case 4:
    case 5:
    case 6:
    case 7:
    case 8:
      return Ask();
    case 9:
      return;  // others may do something first
    default:
      return Call();
  }
}

// ---------------------------------------------------------------- what it knows

void RandomPlayer::Look() {
  if (OneIn(20)) gang_.topic_ = Any(0, 1000);
  objects_.clear(), people_.clear(), places_.clear(), numbers_.clear();
  texts_ = {"", "1", "2", "Moon"};
  ids_ = {""}, groups_ = {0, 1, 2, 3}, carried_ = equipment_ = {0};
  storages_.clear(), friends_.clear(), friendsGuilds_.clear(), npcs_.clear(), skills_.clear(), gems_.clear();
  const BasePlayerCharacterEntity* me = Me();
  if (me) gang_.names_.insert(me->CharacterName());
  std::vector<std::pair<float, engine::NetworkObject*>> seen;
  for (engine::NetworkObject* object : Manager().SpawnedObjects())
    seen.emplace_back(me ? Distance(object->gameObject->transform.Position(), me->transform->Position()) : 0, object);
  std::ranges::sort(seen, {}, [](const auto& each) { return std::pair(each.first, each.second->ObjectId()); });
  for (const auto& [distance, object] : seen) {
    objects_.push_back(object->ObjectId());
    places_.push_back(object->gameObject->transform.Position());
    if (const auto* player = object->gameObject->GetComponent<BasePlayerCharacterEntity>()) {
      const std::string name = player->CharacterName();
      const bool isFriend = player != me && (gang_.mark.empty() ? gang_.names_.contains(name) : gang_.mark == name);
      if (isFriend) friends_.push_back(player->Id());
      if (isFriend && player->GuildId() > 0) friendsGuilds_.push_back(player->GuildId());
      if (player != me) people_.insert(people_.end(), isFriend ? 6 : 1, object->ObjectId());
      texts_.insert(texts_.end(), player == me ? 5 : 1, player->Id());
      texts_.insert(texts_.end(), {name, Str(player->GuildId())});
      groups_.insert(groups_.end(), {player->GuildId(), player->PartyId()});
      ids_.push_back(player->Id());
    }
    if (object->gameObject->GetComponent<NpcEntity>()) npcs_.push_back(object->ObjectId());
    if (const auto* building = object->gameObject->GetComponent<BuildingEntity>()) {
      texts_.push_back(building->Id());
      storages_.emplace_back(StorageType::Building, building->Id());
    }
  }
  const auto know = [&](const auto& ids) {
    if (!ids.empty()) numbers_.emplace_back(ids.begin(), ids.end());
  };
  know(IdsOf(GameInstance::Skills())), know(IdsOf(GameInstance::Attributes())), know(IdsOf(GameInstance::Quests()));
  know(IdsOf(GameInstance::GuildSkills())), know(IdsOf(GameInstance::CashShopItems()));
  know(IdsOf(GameInstance::ItemCraftFormulas())), know(IdsOf(GameInstance::Items())), know(groups_);
  numbers_.push_back({0, 1, 2, 3, 4, 5});
  numbers_.push_back({1, 10, 100, 1000, -1, std::numeric_limits<int32_t>::max(), std::numeric_limits<int32_t>::min()});
  if (!me) return;

  std::vector<int64_t>& things = numbers_.emplace_back(1, 0);
  for (int16_t i = 0; i < me->NonEquipItems().Count(); ++i) {
    const CharacterItem& item = *me->NonEquipItems()[i];
    if (item.dataId == 0) continue;
    things.push_back(item.dataId);
    carried_.push_back(i);
    if (item.GetEquipmentItem()) equipment_.push_back(i);
    if (ItemExtension::IsSocketEnhancer(item.GetItem())) gems_.push_back(item.dataId);
  }
  for (const CharacterSkillPtr& skill : me->Skills()) skills_.push_back(skill->dataId);
  for (int more = std::max(1, static_cast<int>(storages_.size())); more > 0; --more)
    storages_.emplace_back(StorageType::Player, GameInstance::UserId().empty() ? me->Id() : GameInstance::UserId());
  storages_.emplace_back(StorageType::Guild, Str(me->GuildId()));
  const auto knowMembers = [&](std::vector<std::string>& members, const auto& group) {
    members.clear();
    if (group)
      for (const auto& [id, member] : group->members)
        if (id != me->Id()) members.push_back(id);
  };
  knowMembers(partyMembers_, GameInstance::JoinedParty()), knowMembers(guildMembers_, GameInstance::JoinedGuild());
  if (listener_.Get() != me) Listen();
  isAsked_ = false;  // it had its time
  NoteWhatItIs();
}

// It is asked into parties and guilds, and hears what people say.
void RandomPlayer::Listen() {
  listener_ = Me();
  isTalking_ = isAsked_ = false;
  parties_.clear(), guilds_.clear();
  Me()->Dealing().onShowDealingRequestDialog.Add(Me(), [this](BasePlayerCharacterEntity&) { isAsked_ = true; });
  Me()->NpcAction().onShowNpcDialog.Add(Me(), [this](int32_t dialogId) { isTalking_ = dialogId != 0; });
  ClientPartyActions::OnNotifyPartyInvitation().Add(
      Me(), [this](const PartyInvitationData& invitation) { Remember(parties_, invitation.partyId); });
  ClientGuildActions::OnNotifyGuildInvitation().Add(
      Me(), [this](const GuildInvitationData& invitation) { Remember(guilds_, invitation.guildId); });
}

void RandomPlayer::NoteWhatItIs() {
  const BasePlayerCharacterEntity& me = *Me();
  const auto note = [&](const char* what, bool isSo) {
    if (isSo && is_.insert(what).second) ++gang_.became[what];
    if (!isSo) is_.erase(what);
  };
  const auto hasGem = [](const CharacterItemPtr& item) {
    return std::ranges::any_of(item->sockets, [](int32_t gem) { return gem != 0; });
  };
  note("dead", me.IsDead());
  note("on a mount or in a vehicle", me.PassengingVehicleEntity() != nullptr);
  note("trading", me.Dealing().IsDealing());
  note("talking to somebody of the world", isTalking_);
  note("with a pet", !me.Summons().Empty());
  note("with a buff", !me.Buffs().Empty());
  note("with a gem in something", std::ranges::any_of(me.NonEquipItems().Items(), hasGem));
  note("rich in currencies", !me.Currencies().Empty());
  note("in a party of several", GameInstance::JoinedParty() && GameInstance::JoinedParty()->CountMember() > 1);
  note("in a guild of several", GameInstance::JoinedGuild() && GameInstance::JoinedGuild()->CountMember() > 1);
}

int64_t RandomPlayer::AnyNumber(size_t bytes) {
  if (OneIn(50)) return AnyOf(std::array{LEAST, GREATEST, int64_t{-1}});
  if (bytes >= 4 && !numbers_.empty()) return AnyOf(AnyOf(numbers_));
  if (bytes == 2 && OneIn(3)) return 1;  // most amounts are
  return bytes == 1 ? Any(0, OneIn(3) ? 6 : 3) : OneIn(3) ? Any(-1, 40) : Any(0, OneIn(2) ? 2 : 8);
}
uint32_t RandomPlayer::AnyObject() {
  if (objects_.empty() || OneIn(30)) return static_cast<uint32_t>(Any(0, 500));
  if (!people_.empty() && OneIn(3)) return AnyOf(people_);
  const int last = static_cast<int>(objects_.size()) - 1;
  return objects_[static_cast<size_t>(Any(0, OneIn(5) ? last : std::min(last, 12)))];
}
std::string RandomPlayer::AnyText() {
  if (OneIn(30)) return AnyOf(std::array<std::string, 4>{"%", "'; --", "\xff\xfe", std::string(3000, 'a')});
  return gang_.texts.empty() || texts_.empty() || OneIn(2) ? AnyOf(texts_) : AnyOf(AnyOf(gang_.texts));
}
engine::Vector3 RandomPlayer::AnyPlace() {
  const auto near = [&] { return static_cast<float>(Any(-40, 40)) / 10; };
  if (OneIn(60)) return {near(), 0, AnyOf(std::array{std::nanf(""), HUGE_VALF, -3e38f, 1e30f})};
  if (places_.empty() || OneIn(20)) return {near() * 100, near(), near() * 100};
  const int last = static_cast<int>(places_.size()) - 1;
  const Vector3& place = places_[static_cast<size_t>(Any(0, OneIn(5) ? last : std::min(last, 6)))];
  return place + Vector3{near(), 0, near()};
}

// ---------------------------------------------------------------- requests

void RandomPlayer::Ask() {
  const std::vector<uint32_t> fitting = WhatFits();
  AskOneOf(REQUESTS, Manager().client, fitting.empty() || OneIn(2) ? 0 : AnyOf(fitting));
}
bool RandomPlayer::MayAsk(std::string_view name) {
  if (!IsQuestion(name)) return true;
  const double now = engine::App::Current().time.unscaledTime;
  const auto [asked, isFirst] = askedAt_.try_emplace(std::string(name), now);
  if (!isFirst && std::abs(now - asked->second) < BETWEEN_QUESTIONS) return false;
  asked->second = now;
  return true;
}
void RandomPlayer::AskLobby(engine::NetworkLink& lobby) { AskOneOf(LOBBY_REQUESTS, lobby); }

// What honest programs would offer their player now.
std::vector<uint32_t> RandomPlayer::WhatFits() const {
  std::vector<uint32_t> fitting;
  const auto when = [&](bool isSo, const auto&... requests) {
    if (isSo) (fitting.push_back(requests.id), ...);
  };
  const BasePlayerCharacterEntity* me = Me();
  if (!me) return fitting;
  if (me->IsDead()) return {Consts::RESPAWN.id};
  when(me->StatPoint() >= 1, Consts::INCREASE_ATTRIBUTE_AMOUNT);
  when(me->SkillPoint() >= 1 && !skills_.empty(), Consts::INCREASE_SKILL_LEVEL);
  when(isTalking_, Consts::SELL_ITEM, Consts::SELL_ITEMS);
  // One of them founds, the others join.
  const bool isFounder = friends_.empty() || me->Id() < std::ranges::min(friends_);
  if (const auto party = GameInstance::JoinedParty(); !party) {
    when(isFounder, Consts::CREATE_PARTY);
    when(!parties_.empty(), Consts::ACCEPT_PARTY_INVITATION);
  } else if (party->IsLeader(me->Id())) {
    when(!friends_.empty(), Consts::SEND_PARTY_INVITATION);
    when(party->CountMember() > 1, Consts::CHANGE_PARTY_LEADER, Consts::KICK_MEMBER_FROM_PARTY);
    when(party->CountMember() == 1 && !isFounder, Consts::LEAVE_PARTY);
  }
  if (const auto guild = GameInstance::JoinedGuild(); !guild) {
    when(isFounder, Consts::CREATE_GUILD);
    when(!friendsGuilds_.empty(), Consts::SEND_GUILD_REQUEST);
    when(!guilds_.empty(), Consts::ACCEPT_GUILD_INVITATION);
  } else if (guild->IsLeader(me->Id())) {
    when(!friends_.empty(), Consts::SEND_GUILD_INVITATION, Consts::GET_GUILD_REQUESTS);
    when(!applicants_.empty(), Consts::ACCEPT_GUILD_REQUEST);
    when(guild->CountMember() > 1, Consts::CHANGE_GUILD_LEADER, Consts::KICK_MEMBER_FROM_GUILD,
         Consts::CHANGE_MEMBER_GUILD_ROLE);
    when(guild->CountMember() == 1 && !isFounder, Consts::LEAVE_GUILD);
    when(guild->skillPoint > 0, Consts::INCREASE_GUILD_SKILL_LEVEL);
  }
  return fitting;
}

// With an id that one.
template <class... Requests>
void RandomPlayer::AskOneOf(const std::tuple<Requests...>& requests, engine::NetworkLink& link, uint32_t fittingId) {
  constexpr int COUNT = sizeof...(Requests);
  const int wanted = OneIn(2) ? Any(0, COUNT - 1) : (gang_.topic_ + Any(0, 5)) % COUNT;
  int at = 0;
  const auto isWanted = [&](uint32_t id) { return fittingId ? id == fittingId : at++ == wanted; };
  std::apply([&](const auto&... each) { ((isWanted(each.id) ? Ask(link, each, fittingId != 0) : void()), ...); },
             requests);
}

template <class Asked, class Answered>
void RandomPlayer::Ask(engine::NetworkLink& link, const engine::Request<Asked, Answered>& request, bool fits) {
  if constexpr (requires(Asked asked) { asked.password; }) return;  // it is hashed aside: no run would repeat itself
  if (!gang_.mayEarn && EARNING_REQUESTS.contains(request.id)) return;
  const std::string name = NameOf(request);
  const Gang::Deed& earlier = gang_.deeds_[name];
  const bool isEasy = earlier.done > 10 && 2 * earlier.done > earlier.tried;  // others need more attempts
  const bool isVain = earlier.tried > 50 && 20 * earlier.done < earlier.tried;
  if (((!fits && (isEasy || IsEnding(name))) || isVain) && !OneIn(6)) return;
  if (!MayAsk(name)) return;

  Asked asked{};
  const bool isKnown = !earlier.known.empty() && !OneIn(3);
  if (isKnown) {
    const std::vector<uint8_t> bytes = AnyOf(earlier.known);
    engine::ByteReader reader(bytes);
    engine::ReadWire(reader, asked);
  }
  ForEachField(asked, [&](auto& field) {
    using Field = std::remove_cvref_t<decltype(field)>;
    if (isKnown && !OneIn(4)) return;
    if constexpr (std::same_as<Field, std::string>) field = AnyText();
    else if constexpr (std::same_as<Field, std::vector<int16_t>>) {
      field.clear();
      for (int count = Any(0, 6); count > 0; --count) field.push_back(static_cast<int16_t>(AnyNumber(2)));
    } else Everywhere::Set(field, AnyNumber(sizeof field));
  });
  if (!OneIn(4)) MakeSense(asked);
  if constexpr (IS<Asked, RequestAcceptPartyInvitationMessage>) std::erase(parties_, asked.partyId);
  if constexpr (IS<Asked, RequestAcceptGuildInvitationMessage>) std::erase(guilds_, asked.guildId);
  engine::ByteWriter writer;
  engine::WriteWire(writer, asked);
  Gang::Deed& deed = Try(name, writer.Bytes());
  Learn(link.Ask(engine::SERVER_CONNECTION, request, asked), deed, writer.Take()).Forget();
}

// Fields that must fit the moment, what is there, or each other, or else the first rule refuses nearly all of them. Now
// and then one of them doesn't.
template <class Asked>
void RandomPlayer::MakeSense(Asked& asked) {
  constexpr std::array<int16_t, 1> NOWHERE{-1};  // that is, wherever there is room
  const auto fit = [&](auto& field, const auto& values) {
    if (!std::empty(values) && !OneIn(8)) field = AnyOf(values);
  };
  // ---- things
  if constexpr (requires { asked.storageOwnerId; })
    if (!storages_.empty()) std::tie(asked.storageType, asked.storageOwnerId) = AnyOf(storages_);
  if constexpr (requires { asked.storageOwnerId; })
    if (const std::string& opened = GameInstance::OpenedStorageOwnerId(); !opened.empty() && !OneIn(4))
      asked.storageType = GameInstance::OpenedStorageType(), asked.storageOwnerId = opened;
  if constexpr (IS<Asked, RequestMoveItemToStorageMessage>) {
    asked.inventoryType = InventoryType::NonEquipItems;
    fit(asked.inventoryItemIndex, carried_), fit(asked.storageItemIndex, NOWHERE);
    fit(asked.inventoryItemAmount, std::array<int16_t, 1>{1});
  }
  if constexpr (IS<Asked, RequestMoveItemFromStorageMessage>) {
    asked.inventoryType = InventoryType::NonEquipItems;
    fit(asked.inventoryItemIndex, NOWHERE), fit(asked.storageItemAmount, std::array<int16_t, 1>{1});
  }
  if constexpr (IS<Asked, RequestEquipWeaponMessage, RequestEquipArmorMessage>) fit(asked.nonEquipIndex, equipment_);
  if constexpr (IS<Asked, RequestEquipWeaponMessage, RequestUnEquipWeaponMessage>)
    fit(asked.equipWeaponSet, std::array<uint8_t, 1>{0});
  if constexpr (IS<Asked, RequestUnEquipWeaponMessage, RequestUnEquipArmorMessage>) fit(asked.nonEquipIndex, NOWHERE);
  if constexpr (requires { asked.equipSlotIndex; }) asked.equipSlotIndex = 0;
  if constexpr (requires { asked.index, asked.amount; }) fit(asked.index, carried_), asked.amount = 1;
  if constexpr (requires { asked.selectedIndexes; }) asked.selectedIndexes = {AnyOf(carried_), AnyOf(equipment_)};
  if constexpr (requires { asked.inventoryType, asked.index; }) {
    fit(asked.index, equipment_);
    fit(asked.inventoryType, std::array{InventoryType::NonEquipItems, InventoryType::EquipWeaponRight});
  }
  if constexpr (requires { asked.socketIndex; }) asked.socketIndex = static_cast<int16_t>(Any(-1, 1));
  if constexpr (requires { asked.enhancerId; }) fit(asked.enhancerId, gems_);
  if constexpr (requires { asked.gold; }) asked.gold = Any(0, 20);
  // ---- what the game offers
  if constexpr (IS<Asked, RequestCashShopBuyMessage>) {
    fit(asked.dataId, IdsOf(GameInstance::CashShopItems()));
    asked.currencyType = static_cast<CashShopItemCurrencyType>(Any(0, 1)), asked.amount = 1;
  }
  if constexpr (IS<Asked, RequestIncreaseAttributeAmountMessage>) fit(asked.dataId, IdsOf(GameInstance::Attributes()));
  if constexpr (IS<Asked, RequestIncreaseSkillLevelMessage>) fit(asked.dataId, skills_);
  if constexpr (IS<Asked, RequestIncreaseGuildSkillLevelMessage>) fit(asked.dataId, IdsOf(GameInstance::GuildSkills()));
  // ---- people
  if constexpr (IS<Asked, RequestCreateGuildMessage>) asked.guildName = Str("Gang ", Any(1, 999));
  if constexpr (requires { asked.partyId; }) fit(asked.partyId, parties_);
  if constexpr (requires { asked.guildId; })
    fit(asked.guildId, IS<Asked, RequestSendGuildRequestMessage> ? friendsGuilds_ : guilds_);
  if constexpr (requires { asked.memberId; })
    fit(asked.memberId,
        IS<Asked, RequestChangePartyLeaderMessage, RequestKickMemberFromPartyMessage> ? partyMembers_ : guildMembers_);
  if constexpr (requires { asked.inviteeId; }) fit(asked.inviteeId, friends_);
  if constexpr (requires { asked.requesterId; })
    fit(asked.requesterId,
        IS<Asked, RequestAcceptGuildRequestMessage, RequestDeclineGuildRequestMessage> ? applicants_ : suitors_);
  if constexpr (requires { asked.requesteeId; }) fit(asked.requesteeId, friends_);
  if constexpr (requires { asked.friendId; }) fit(asked.friendId, ids_);
  if constexpr (requires { asked.receiverName; })
    fit(asked.receiverName, std::vector(gang_.names_.begin(), gang_.names_.end()));
  if constexpr (IS<Asked, RequestReadMailMessage, RequestClaimMailItemsMessage, RequestDeleteMailMessage>)
    fit(asked.id, letters_);
  // ---- in the lobby
  if constexpr (requires { asked.characterId; }) fit(asked.characterId, heroes_);
  if constexpr (IS<Asked, MMO::RequestCreateCharacterMessage>) {
    asked.characterName = Str("Rogue ", Any(1, 9999));
    fit(asked.entityId, IdsOf(GameInstance::PlayerCharacterEntities()));
    fit(asked.dataId, IdsOf(GameInstance::PlayerCharacters()));
  }
}

// What worked is known from now on, and whom and what the answer tells of.
template <class Answer>
engine::Task<> RandomPlayer::Learn(engine::Task<Answer> asking, Gang::Deed& deed, std::vector<uint8_t> asked) {
  const Answer answer = co_await asking;
  if (answer.code != engine::AckCode::Success) {
    if constexpr (requires { answer.response.message; })
      ++deed.refusals[std::string(engine::EnumName(answer.response.message))];
    co_return;
  }
  constexpr size_t MOST = 20;
  if (deed.known.size() < MOST) deed.known.push_back(std::move(asked));
  else if (deed.done % 10 == 0) deed.known[static_cast<size_t>(Any(0, MOST - 1))] = std::move(asked);
  ++deed.done;
  const auto remember = [](std::vector<std::string>& ids, const auto& list) {
    for (const auto& each : list)
      if constexpr (requires { each->Id(); }) Remember(ids, each->Id());
      else Remember(ids, each.id);
  };
  const auto& told = answer.response;
  if constexpr (requires { told.mails; }) remember(letters_, told.mails);
  if constexpr (requires { told.guildRequests; }) remember(applicants_, told.guildRequests);
  if constexpr (requires { told.friendRequests; }) remember(suitors_, told.friendRequests);
  if constexpr (IS<std::remove_cvref_t<decltype(told)>, MMO::ResponseCharactersMessage>)
    remember(heroes_, told.characters);
}

// ---------------------------------------------------------------- calls

void RandomPlayer::WriteArgument(engine::ByteWriter& writer, char kind) {
  const auto aim = [&] {
    return OneIn(2) ? AimPosition::CreatePosition(AnyPlace())
                    : AimPosition::CreateDirection(AnyPlace(), (AnyPlace() - AnyPlace()).Normalized());
  };
  switch (kind) {
    case 'o':
      return writer.Write(AnyObject());
    case 'h':
      return writer.Write(people_.empty() || OneIn(8) ? AnyObject() : AnyOf(people_));
    case 'n':
      return writer.Write(npcs_.empty() || OneIn(4) ? AnyObject() : npcs_.front());
    case 'p':
      return writer.Write(OneIn(4) ? engine::SaturateTo<int16_t>(AnyNumber(2)) : AnyOf(carried_));
    case 's':
      return writer.Write(skills_.empty() || OneIn(8) ? engine::SaturateTo<int32_t>(AnyNumber(4)) : AnyOf(skills_));
    case 'i':
      return writer.Write(engine::SaturateTo<int16_t>(AnyNumber(2)));
    case 'd':
      return writer.Write(engine::SaturateTo<int32_t>(AnyNumber(4)));
    case 'b':
      return writer.Write(static_cast<uint8_t>(AnyNumber(1)));
    case 'f':
      return writer.Write(OneIn(2));
    case 't':
      return writer.Write(AnyText());
    case 'v':
      return writer.Write(AnyPlace());
    case 'q':
      return writer.Write(Vector3{0, static_cast<float>(Any(0, 360)), 0});
    case 'a':
      return aim().Serialize(writer);
    case 'l':
      return SimulateLaunchDamageEntityData{.state = static_cast<SimulateLaunchDamageEntityState>(Any(0, 3)),
                                            .skillDataId = engine::SaturateTo<int32_t>(AnyNumber(4)),
                                            .skillLevel = static_cast<int16_t>(AnyNumber(2)),
                                            .randomSeed = static_cast<uint8_t>(Any(0, 3)),
                                            .targetObjectId = AnyObject(),
                                            .aimPosition = aim(),
                                            .time = Manager().ServerTimestamp() + Any(-2000, 200)}
          .Serialize(writer);
    default:
      return;
  }
}

std::vector<uint8_t> RandomPlayer::Arguments(const engine::RemoteCallInfo& call) {
  const auto fits = [&](const engine::ByteWriter& writer) {
    engine::ByteReader reader(writer.Bytes());
    return call.fits(reader) && reader.Left() == 0;
  };
  const auto known = std::ranges::find(CALLS, call.name, [](const auto& each) { return each.first; });
  if (known != std::end(CALLS)) {
    engine::ByteWriter writer;
    for (const char kind : known->second) WriteArgument(writer, kind);
    EXPECT_TRUE(fits(writer)) << call.name << " takes other arguments";
    return writer.Take();
  }
  for (int attempt = 0; attempt < 100; ++attempt) {
    engine::ByteWriter writer;
    for (int count = Any(0, 4); count > 0; --count) WriteArgument(writer, AnyOf(std::string_view("oidbftvqa")));
    if (fits(writer)) return writer.Take();
  }
  ADD_FAILURE() << "nothing fits " << call.name;
  return {};
}

void RandomPlayer::Call() {
  std::vector<engine::NetworkObject*> others, own;
  for (engine::NetworkObject* object : Manager().SpawnedObjects())
    (object->IsOwnerClient() ? own : others).push_back(object);
  const engine::NetworkObject& object = !others.empty() && OneIn(100) ? *AnyOf(others)
                                        : !own.empty() && OneIn(5)    ? *AnyOf(own)
                                                                      : Me()->Identity();
  std::vector<OwnersCall> calls = OwnersCallsOf(object);
  if (calls.empty()) return;
  uint8_t busyWith = calls[static_cast<size_t>(OneIn(4) ? Any(0, 999) : gang_.topic_) % calls.size()].behaviour;
  const char* goingOn = isAsked_ || Me()->Dealing().IsDealing() ? "ServerConfirmDealing"
                        : isTalking_ || OneIn(4)                ? "ServerNpcActivate"
                                                                : "";
  if (!OneIn(3))
    for (const OwnersCall& each : calls)
      if (each.call->name == goingOn) busyWith = each.behaviour;
  std::erase_if(calls, [&](const OwnersCall& each) {
    const std::string_view name = each.call->name;
    return each.behaviour != busyWith || (!gang_.mayEarn && EARNING_CALLS.contains(name)) ||
           (IsEnding(name) && !OneIn(5));
  });
  if (calls.empty()) return;
  const OwnersCall chosen = AnyOf(calls);
  if (!MayAsk(chosen.call->name)) return;
  const std::vector<uint8_t> arguments = Arguments(*chosen.call);
  Try(std::string(chosen.call->name), arguments);
  chosen.Send(arguments);
}

std::vector<OwnersCall> OwnersCallsOf(const engine::NetworkObject& object) {
  std::vector<OwnersCall> calls;
  uint8_t index = 0;
  for (const engine::NetworkBehaviour* behaviour : object.gameObject->GetComponents<engine::NetworkBehaviour>()) {
    for (const engine::RemoteCallInfo& call : behaviour->Class().remoteCalls)
      if (call.to != engine::To::One && call.from == engine::From::OwnerClient)
        calls.push_back({&object, index, &call});
    ++index;
  }
  return calls;
}
void OwnersCall::Send(std::span<const uint8_t> arguments) const {
  Manager().client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL, call->options.delivery,
                             call->options.channel, [&](engine::ByteWriter& writer) {
                               writer.WritePackedUInt(object->ObjectId());
                               writer.Write(behaviour);
                               writer.WritePackedUInt(call->index);
                               writer.WriteBytes(arguments);
                             });
}

// ---------------------------------------------------------------- what is neither

void RandomPlayer::Walk() {
  BasePlayerCharacterEntity& me = *Me();
  const Vector3 place = AnyPlace();
  Try("walk", {});
  switch (Any(0, 5)) {
    case 0:
      return me.KeyMovement((place - me.transform->Position()).Normalized(),
                            MovementState::Forward | (OneIn(2) ? MovementState::IsJump : MovementState::None));
    case 1:
      return me.StopMove();
    case 2:
      if (const auto* movement = me.ActiveMovement())  // whatever this program thinks of it
        EntityMovementFunctions::ClientSendMovementInput3D(
            *movement, static_cast<InputState>(Any(0, 15)), static_cast<enum MovementState>(Any(0, 255)),
            static_cast<enum ExtraMovementState>(Any(0, 5)), place, engine::Quaternion::Euler(0, 90, 0));
      return;
    default:
      return me.PointClickMovement(place);
  }
}

void RandomPlayer::Fight() {
  BasePlayerCharacterEntity& me = *Me();
  const auto* target = BaseGameEntity::FindByObjectId(AnyObject());
  if (!target || target == &me) return;
  Try("fight", {});
  const AimPosition aim = AimPosition::CreatePosition(target->transform->Position());
  me.SetTargetEntity(target);
  me.aimPosition = aim;
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::SET_AIM_POSITION, aim);
  if (OneIn(2) || me.Skills().Empty()) me.Attack(OneIn(2));
  else me.UseSkill(me.Skills()[Any(0, me.Skills().Count() - 1)]->dataId, false, target->ObjectId(), aim);
}

void RandomPlayer::Talk() {
  static constexpr const char* COMMANDS[] = {
      "/kill",      "/kick", "/mute", "/ban",           "/summon",    "/warp_to_character",
      "/give_gold", "/gold", "/warp", "/add_item Ruby", "/gold_rate", "/monster GreyWolf"};
  ChatMessage said;
  said.channel = static_cast<ChatChannel>(Any(0, 6));
  said.message = OneIn(2) ? Str(AnyOf(COMMANDS), ' ', AnyText(), " 99") : AnyText();
  said.sender = AnyText();
  said.receiver = AnyText();
  said.channelId = static_cast<int32_t>(AnyNumber(4));
  said.sendByServer = OneIn(2);
  Try("talk", std::span(reinterpret_cast<const uint8_t*>(said.message.data()), said.message.size()));
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::CHAT, said);
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::REQUEST_ONLINE_CHARACTER, {AnyText()});
}
