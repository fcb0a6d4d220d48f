#include "online/map/MMOServerUserHandlers.h"

#include "engine/object/App.h"
#include "online/map/MapKeeper.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerUserHandlers> registered;

void MMOServerUserHandlers::Awake() { manager_ = gameObject->GetComponent<engine::WorldNetworkManager>(); }

static int64_t In(int32_t count, int64_t secondsEach) {  // Unix seconds
  return engine::App::Current().time.UnixSeconds() + std::max(0, count) * secondsEach;
}

bool MMOServerUserHandlers::SetUnbanTime(const std::string& characterName, int64_t time) {
  MapKeeper* keeper = gameObject->GetComponent<MapKeeper>();
  if (!keeper || !keeper->IsReady()) return false;
  keeper->Ask({}, Types::RequestSetUserUnbanTimeByCharacterName, {characterName, time}).Forget();
  return true;
}
bool MMOServerUserHandlers::BanUserByCharacterName(const std::string& characterName, int32_t days) {
  constexpr int64_t DAY = 86400;
  if (!SetUnbanTime(characterName, In(days, DAY))) return false;
  static constexpr std::string_view WHY = "UI_ERROR_USER_BANNED";
  if (const BasePlayerCharacterEntity* player = TryGetPlayerCharacterByName(characterName))
    Manager()->Kick(player->ConnectionId(), {reinterpret_cast<const uint8_t*>(WHY.data()), WHY.size()},
                    engine::DisconnectReason::ConnectionRejected);
  return true;
}
bool MMOServerUserHandlers::UnbanUserByCharacterName(const std::string& characterName) {
  return SetUnbanTime(characterName, 0);
}

bool MMOServerUserHandlers::SetUnmuteTime(const std::string& characterName, int64_t time) {
  MapKeeper* keeper = gameObject->GetComponent<MapKeeper>();
  if (!keeper || !keeper->IsReady()) return false;
  keeper->Ask({}, Types::RequestSetCharacterUnmuteTimeByName, {characterName, time}).Forget();
  if (BasePlayerCharacterEntity* player = TryGetPlayerCharacterByName(characterName)) player->SetUnmuteTime(time);
  return true;
}
bool MMOServerUserHandlers::MuteCharacterByName(const std::string& characterName, int32_t minutes) {
  constexpr int64_t MINUTE = 60;
  return SetUnmuteTime(characterName, In(minutes, MINUTE));
}
bool MMOServerUserHandlers::UnmuteCharacterByName(const std::string& characterName) {
  return SetUnmuteTime(characterName, 0);
}

}  // namespace Kalvora::MMO
