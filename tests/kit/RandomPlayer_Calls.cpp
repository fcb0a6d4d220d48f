#include "tests/kit/RandomPlayer.h"

#include <gtest/gtest.h>

#include "combat/SimulateLaunchDamageEntityData.h"
#include "engine/net/Outbox.h"
#include "gamedata/AimPosition.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;

namespace {

// The arguments of each call: o object, h another player, n townsperson, p place in the bag, i number or amount, s
// skill, d number of data or some gold, b byte, f flag, t text, v place, q rotation, a aim, l launch. A call that isn't
// listed gets random bytes of the right types.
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
const std::set<std::string_view> EARNING_CALLS{"ServerSelectNpcDialogMenu",   "ServerNpcActivate",
                                               "ServerSelectQuestRewardItem", "ServerBuyNpcItem",
                                               "ServerCraftItemByWorkbench",  "ServerAppendCraftingQueueItem"};

}  // namespace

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
  engine::NetworkLink& server = BaseGameNetworkManager::Singleton()->client;
  server.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL, call->options.delivery,
                   call->options.channel, [&](engine::ByteWriter& writer) {
                     writer.WritePackedUInt(object->ObjectId());
                     writer.Write(behaviour);
                     writer.WritePackedUInt(call->index);
                     writer.WriteBytes(arguments);
                   });
}
