#include "tests/kit/RandomPlayer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientSocialActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/OddValues.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;
using Consts = GameNetworkingConsts;

BaseGameNetworkManager& RandomPlayer::Manager() { return *BaseGameNetworkManager::Singleton(); }
BasePlayerCharacterEntity* RandomPlayer::Me() { return GameInstance::PlayingCharacterEntity(); }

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
  constexpr size_t MAX_LINES = 80, MAX_BYTES = 40;
  Gang::Deed& deed = gang_.deeds_[what];
  ++deed.tried;
  std::string line = Str(Me() ? Me()->CharacterName() : "", ": ", what, " |");
  for (const uint8_t byte : how.first(std::min(how.size(), MAX_BYTES))) line += Str(' ', int{byte});
  gang_.lately_.push_back(std::move(line));
  if (gang_.lately_.size() > MAX_LINES) gang_.lately_.pop_front();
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
      return;  // lets others act first
    default:
      return Call();
  }
}

static bool HasOneOf(std::string_view name, std::initializer_list<const char*> parts) {
  return std::ranges::any_of(parts, [&](const char* part) { return name.find(part) != std::string_view::npos; });
}
// Such requests and calls are sent less often, or no party, trade or guild would last long enough to be tried.
bool RandomPlayer::IsEnding(std::string_view name) {
  return HasOneOf(name, {"Cancel", "Decline", "Exit", "Hide", "UnSummon", "Interrupt", "Destroy", "Leave", "Delete",
                         "RemoveFriend", "CloseStorage"});
}
// Limits how often it asks others for something: a server ignores players who do that too much
// (entities/PlayerRateLimits.h).
bool RandomPlayer::MayAsk(std::string_view name) {
  constexpr double BETWEEN_QUESTIONS = 3;  // seconds
  if (!HasOneOf(name, {"CreateParty", "CreateGuild", "SendParty", "SendGuild", "SendFriend", "SendDealing"}))
    return true;
  const double now = engine::App::Current().time.unscaledTime;
  const auto [asked, isFirst] = askedAt_.try_emplace(std::string(name), now);
  if (!isFirst && std::abs(now - asked->second) < BETWEEN_QUESTIONS) return false;
  asked->second = now;
  return true;
}

// ---------------------------------------------------------------- what it knows

void RandomPlayer::Look() {
  if (OneIn(20)) gang_.topic_ = Any(0, 1000);
  objects_.clear(), people_.clear(), places_.clear(), numbers_.clear();
  texts_ = {"", "1", "2", "Moon"};
  ids_ = {""}, carried_ = equipment_ = {0};
  storages_.clear(), friends_.clear(), friendsGuilds_.clear(), npcs_.clear(), skills_.clear(), gems_.clear();
  const BasePlayerCharacterEntity* me = Me();
  if (me) gang_.names_.insert(me->CharacterName());
  std::vector<int32_t> groups{0, 1, 2, 3};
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
      groups.insert(groups.end(), {player->GuildId(), player->PartyId()});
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
  know(IdsOf(GameInstance::ItemCraftFormulas())), know(IdsOf(GameInstance::Items())), know(groups);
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
  isAsked_ = false;  // a question to trade holds until the next look
  NoteWhatItIs();
}

// Notes who invites it into parties and guilds, and what people say in the chat.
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
  if (OneIn(50)) return AnyOf(std::array{MIN_INT64, MAX_INT64, int64_t{-1}});
  if (bytes >= 4 && !numbers_.empty()) return AnyOf(AnyOf(numbers_));
  if (bytes == 2 && OneIn(3)) return 1;  // most amounts are 1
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
      if (const auto* movement = me.ActiveMovement())  // sends it even if this program would refuse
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
