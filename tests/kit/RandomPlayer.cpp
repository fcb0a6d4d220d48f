#include "tests/kit/RandomPlayer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "combat/SimulateLaunchDamageEntityData.h"
#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "engine/net/Outbox.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using engine::Str;
using Consts = GameNetworkingConsts;

namespace {

// What a call takes: o object, i place in the bag or amount, d number of data or some gold, b byte, f flag, t text,
// v place, q rotation, a aim, l launch. One that isn't here gets whatever fits.
constexpr std::pair<std::string_view, std::string_view> CALLS[] = {
    {"ServerEnterVehicle", "o"},
    {"ServerEnterVehicleToSeat", "ob"},
    {"ServerExitVehicle", ""},
    {"ServerPickupItem", "o"},
    {"ServerPickupItemFromContainer", "odi"},
    {"ServerPickupAllItemsFromContainer", "o"},
    {"ServerDropItem", "ii"},
    {"ServerUnSummon", "o"},
    {"ServerUseItem", "i"},
    {"ServerUseGuildSkill", "d"},
    {"ServerEnterWarp", "o"},
    {"ServerOpenStorage", "ot"},
    {"ServerAssignHotkey", "tbt"},
    {"ServerAppendCraftingQueueItem", "odi"},
    {"ServerChangeCraftingQueueItem", "odi"},
    {"ServerCancelCraftingQueueItem", "od"},
    {"ServerChangeQuestTracking", "df"},
    {"ServerNpcActivate", "o"},
    {"ServerSelectNpcDialogMenu", "b"},
    {"ServerBuyNpcItem", "ii"},
    {"ServerSelectQuestRewardItem", "b"},
    {"ServerSendDealingRequest", "o"},
    {"ServerSetDealingItem", "ii"},
    {"ServerSetDealingGold", "d"},
    {"ServerConstructBuilding", "ivqo"},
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
    {"ServerUseSkill", "dfoa"},
    {"ServerUseSkillItem", "ifoa"},
    {"AllSimulateLaunchDamageEntity", "l"},
};
// What ends something that has just begun comes less often, or nothing would ever get far.
bool IsEnding(std::string_view name) {
  return std::ranges::any_of(std::array{"Cancel", "Decline", "Exit", "Hide", "UnSummon", "Interrupt", "Destroy"},
                             [&](const char* part) { return name.find(part) != std::string_view::npos; });
}
const std::set<uint32_t> EARNING_REQUESTS{Consts::CASH_SHOP_BUY.id, Consts::DISMANTLE_ITEM.id,
                                          Consts::DISMANTLE_ITEMS.id, Consts::SELL_ITEM.id, Consts::SELL_ITEMS.id};
const std::set<std::string_view> EARNING_CALLS{"ServerSelectNpcDialogMenu",   "ServerNpcActivate",
                                               "ServerSelectQuestRewardItem", "ServerBuyNpcItem",
                                               "ServerCraftItemByWorkbench",  "ServerAppendCraftingQueueItem"};

BaseGameNetworkManager& Manager() { return *BaseGameNetworkManager::Singleton(); }
BasePlayerCharacterEntity* Me() { return GameInstance::PlayingCharacterEntity(); }

}  // namespace

void RandomPlayer::Act() {
  std::erase_if(waiting_, [](const auto& isOver) { return isOver(); });
  if (!BaseGameNetworkManager::Singleton() || !Manager().client.IsConnected()) return;
  if (--untilLook_ < 0) Look(), untilLook_ = 30;
  if (!Me()) return OneIn(20) ? Ask() : void();
  switch (Any(0, 19)) {
    case 0:
      return Walk();
    case 1:
      return Fight();
    case 2:
      return OneIn(5) ? Talk() : void();
    case 3:
    case 4:
    case 5:
    case 6:
    case 7:
      return Ask();
    case 8:
      return;  // others may do something first
    default:
      return Call();
  }
}

// ---------------------------------------------------------------- what it knows

void RandomPlayer::Look() {
  objects_.clear(), people_.clear(), places_.clear(), numbers_.clear();
  texts_ = {"", "1", "2", "Moon"};
  const BasePlayerCharacterEntity* me = Me();
  std::vector<std::pair<float, engine::NetworkObject*>> seen;
  for (engine::NetworkObject* object : Manager().SpawnedObjects())
    seen.emplace_back(me ? Distance(object->gameObject->transform.Position(), me->transform->Position()) : 0, object);
  std::ranges::sort(seen, {}, [](const auto& each) { return std::pair(each.first, each.second->ObjectId()); });
  groups_ = {0, 1, 2, 3}, ids_ = {""}, storages_.clear(), carried_ = equipment_ = {0};
  for (const auto& [distance, object] : seen) {
    objects_.push_back(object->ObjectId());
    places_.push_back(object->gameObject->transform.Position());
    if (const auto* player = object->gameObject->GetComponent<BasePlayerCharacterEntity>()) {
      if (player != me)
        people_.insert(people_.end(), player->CharacterName() == accomplice ? 6 : 1, object->ObjectId());
      texts_.insert(texts_.end(), player == me ? 5 : 1, player->Id());
      texts_.insert(texts_.end(), {player->CharacterName(), Str(player->GuildId())});
      groups_.insert(groups_.end(), {player->GuildId(), player->PartyId()});
      ids_.push_back(player->Id());
    }
    if (const auto* building = object->gameObject->GetComponent<BuildingEntity>()) {
      texts_.push_back(building->Id());
      storages_.emplace_back(StorageType::Building, building->Id());
    }
  }
  const auto know = [&](const auto& table) {
    std::vector<int64_t>& ids = numbers_.emplace_back();
    for (const auto& [id, data] : table) ids.push_back(id);
    if (ids.empty()) numbers_.pop_back();
  };
  know(GameInstance::Skills()), know(GameInstance::Attributes()), know(GameInstance::GuildSkills());
  know(GameInstance::CashShopItems()), know(GameInstance::ItemCraftFormulas()), know(GameInstance::Quests());
  numbers_.emplace_back(groups_.begin(), groups_.end());
  numbers_.push_back({0, 1, 2, 3, 4, 5});
  numbers_.push_back({1, 10, 100, 1000, -1, std::numeric_limits<int32_t>::max(), std::numeric_limits<int32_t>::min()});
  if (!me) return;
  std::vector<int64_t>& carried = numbers_.emplace_back(1, 0);
  for (int16_t i = 0; i < me->NonEquipItems().Count(); ++i) {
    const CharacterItem& item = *me->NonEquipItems()[i];
    if (item.dataId == 0) continue;
    carried.push_back(item.dataId);
    (item.GetEquipmentItem() ? equipment_ : carried_).push_back(i);
  }
  for (int more = std::max(1, static_cast<int>(storages_.size())); more > 0; --more)
    storages_.emplace_back(StorageType::Player, me->UserId().empty() ? me->Id() : me->UserId());
  storages_.emplace_back(StorageType::Guild, Str(me->GuildId()));
}

int64_t RandomPlayer::AnyNumber(size_t bytes) {
  if (OneIn(50)) return AnyOf(std::array{LEAST, GREATEST, int64_t{-1}});
  if (bytes >= 4 && !numbers_.empty()) return AnyOf(AnyOf(numbers_));
  return bytes == 1 ? Any(0, OneIn(3) ? 6 : 3) : OneIn(3) ? Any(-1, 40) : Any(0, OneIn(2) ? 2 : 8);
}
uint32_t RandomPlayer::AnyObject() {
  if (objects_.empty() || OneIn(30)) return static_cast<uint32_t>(Any(0, 500));
  if (!people_.empty() && OneIn(3)) return AnyOf(people_);
  const int last = static_cast<int>(objects_.size()) - 1;
  return objects_[static_cast<size_t>(Any(0, OneIn(5) ? last : std::min(last, 12)))];
}
std::string RandomPlayer::AnyText() {
  if (OneIn(30)) return std::string(static_cast<size_t>(Any(1, 3000)), 'a');
  return AnyOf(texts_);
}
engine::Vector3 RandomPlayer::AnyPlace() {
  const auto near = [&] { return static_cast<float>(Any(-40, 40)) / 10; };
  if (OneIn(60)) return {near(), 0, AnyOf(std::array{std::nanf(""), HUGE_VALF, -3e38f, 1e30f})};
  if (places_.empty() || OneIn(20)) return {near() * 100, near(), near() * 100};
  const int last = static_cast<int>(places_.size()) - 1;
  const Vector3& place = places_[static_cast<size_t>(Any(0, OneIn(5) ? last : std::min(last, 6)))];
  return place + Vector3{near(), 0, near()};
}
void RandomPlayer::Note(const std::string& what, const std::string& how) {
  ++deeds_[what].asked;
  lately.push_back(what + ' ' + how);
  if (lately.size() > 40) lately.pop_front();
}
std::string RandomPlayer::Deeds() const {
  std::string text;
  for (const auto& [what, count] : deeds_)
    text += Str(what, ' ', count.asked, count.done ? Str(" done ", count.done) : "", '\n');
  return text;
}

// ---------------------------------------------------------------- requests

void RandomPlayer::Ask() {
  constexpr int COUNT = static_cast<int>(std::tuple_size_v<decltype(REQUESTS)>);
  const int wanted = OneIn(3) ? Any(0, COUNT - 1) : (topic + Any(0, 5)) % COUNT;
  int at = 0;
  ForEachRequest([&](const auto& request) {
    if (at++ == wanted && (mayEarn || !EARNING_REQUESTS.contains(request.id))) Ask(request);
  });
}

// Fields that must fit each other, or what is there, or else the first rule refuses nearly all of them.
template <class Asked>
void RandomPlayer::MakeSense(Asked& asked) {
  if constexpr (requires { asked.storageOwnerId; })
    if (!storages_.empty()) std::tie(asked.storageType, asked.storageOwnerId) = AnyOf(storages_);
  if constexpr (requires { asked.inventoryItemAmount; })
    asked.inventoryItemIndex = AnyOf(carried_), asked.inventoryType = InventoryType::NonEquipItems;
  if constexpr (requires { asked.equipWeaponSet, asked.nonEquipIndex; }) asked.nonEquipIndex = AnyOf(equipment_);
  if constexpr (requires { asked.equipSlotIndex; }) asked.nonEquipIndex = AnyOf(equipment_), asked.equipSlotIndex = 0;
  if constexpr (requires { asked.index, asked.amount; }) asked.index = AnyOf(carried_), asked.amount = 1;
  if constexpr (requires { asked.inventoryType, asked.index; }) asked.index = AnyOf(equipment_);
  if constexpr (requires { asked.enhancerId; }) asked.enhancerId = BaseGameData::MakeDataId("Ruby");
  if constexpr (requires { asked.partyId; }) asked.partyId = AnyOf(groups_);
  if constexpr (requires { asked.guildId; }) asked.guildId = AnyOf(groups_);
  if constexpr (requires { asked.memberId; }) asked.memberId = AnyOf(ids_);
  if constexpr (requires { asked.inviteeId; }) asked.inviteeId = AnyOf(ids_);
}

template <class Asked, class Answered>
void RandomPlayer::Ask(const engine::Request<Asked, Answered>& request) {
  auto& worked = worked_[request.id];
  const bool isKnown = !worked.empty() && !OneIn(3);
  Asked asked = isKnown ? *static_cast<const Asked*>(AnyOf(worked).get()) : Asked{};
  ForEachField(asked, [&](auto& field) {
    using Field = std::remove_cvref_t<decltype(field)>;
    if (isKnown && !OneIn(4)) return;
    if constexpr (std::same_as<Field, std::string>) field = AnyText();
    else if constexpr (std::same_as<Field, std::vector<int16_t>>) {
      field.clear();
      for (int count = Any(0, 6); count > 0; --count) field.push_back(static_cast<int16_t>(AnyNumber(2)));
    } else Everywhere::Set(field, AnyNumber(sizeof field));
  });
  if (!isKnown && !OneIn(4)) MakeSense(asked);
  engine::ByteWriter writer;
  engine::WriteWire(writer, asked);
  std::string bytes;
  for (const uint8_t byte : writer.Bytes().first(std::min<size_t>(writer.Size(), 40))) bytes += Str(int{byte}, ' ');
  const std::string name = Str("request ", request.id);
  Note(name, bytes);
  const auto answer = Manager().client.Ask(engine::SERVER_CONNECTION, request, asked);
  waiting_.push_back([this, answer, asked, name, id = request.id] {
    if (!answer.IsDone()) return false;
    if (!answer.Succeeded() || answer.Result().code != engine::AckCode::Success) return true;
    ++deeds_[name].done;
    auto& known = worked_[id];
    known.push_back(std::make_shared<const Asked>(asked));
    if (known.size() > 20) known.erase(known.begin());
    return true;
  });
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
  std::vector<engine::NetworkObject*> mine;
  for (engine::NetworkObject* object : Manager().SpawnedObjects())
    if (object->IsOwnerClient()) mine.push_back(object);
  if (mine.empty()) return;
  engine::NetworkObject& object = OneIn(5) ? *AnyOf(mine) : Me()->Identity();
  const auto behaviours = object.gameObject->GetComponents<engine::NetworkBehaviour>();
  const auto index = static_cast<size_t>(OneIn(4) ? Any(0, 100) : topic) % behaviours.size();
  std::vector<engine::RemoteCallInfo> calls = behaviours[index]->Class().remoteCalls;
  std::erase_if(calls, [&](const engine::RemoteCallInfo& call) {
    return call.to == engine::To::One || call.from != engine::From::OwnerClient ||
           (!mayEarn && EARNING_CALLS.contains(call.name)) || (IsEnding(call.name) && !OneIn(5));
  });
  if (calls.empty()) return;
  const engine::RemoteCallInfo call = AnyOf(calls);
  const std::vector<uint8_t> arguments = Arguments(call);
  std::string bytes = Str("of ", object.ObjectId(), ": ");
  for (size_t i = 0; i < std::min<size_t>(arguments.size(), 40); ++i) bytes += Str(int{arguments[i]}, ' ');
  Note(std::string(call.name), bytes);
  Manager().client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL, call.options.delivery,
                             call.options.channel, [&](engine::ByteWriter& writer) {
                               writer.WritePackedUInt(object.ObjectId());
                               writer.Write(static_cast<uint8_t>(index));
                               writer.WritePackedUInt(call.index);
                               writer.WriteBytes(arguments);
                             });
}

// ---------------------------------------------------------------- what is neither

void RandomPlayer::Walk() {
  BasePlayerCharacterEntity& me = *Me();
  const Vector3 place = AnyPlace();
  Note("walk", Str(place.x, ' ', place.y, ' ', place.z));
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
  Note("fight", Str(target->ObjectId()));
  const AimPosition aim = AimPosition::CreatePosition(target->transform->Position());
  me.SetTargetEntity(target);
  me.aimPosition = aim;
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::SET_AIM_POSITION, aim);
  if (OneIn(2) || me.Skills().Empty()) me.Attack(OneIn(2));
  else me.UseSkill(me.Skills()[Any(0, me.Skills().Count() - 1)]->dataId, false, target->ObjectId(), aim);
}

void RandomPlayer::Talk() {
  static constexpr const char* COMMANDS[] = {
      "/gold 99999",   "/add_item Ruby 5",        "/kill Maud",      "/kick Maud",
      "/mute Maud 99", "/give_gold Eve 99999",    "/summon Maud",    "/warp Lanternfen",
      "hello",         "/warp_to_character Maud", "/gold_rate 9999", "/monster GreyWolf 1 9"};
  ChatMessage said;
  said.channel = static_cast<ChatChannel>(Any(0, 6));
  said.message = OneIn(2) ? AnyOf(COMMANDS) : AnyText();
  said.sender = AnyText();
  said.receiver = AnyText();
  said.channelId = static_cast<int32_t>(AnyNumber(4));
  said.sendByServer = OneIn(2);
  Note("talk", said.message.substr(0, 40));
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::CHAT, said);
  Manager().client.Send(engine::SERVER_CONNECTION, Consts::REQUEST_ONLINE_CHARACTER, {AnyText()});
}
