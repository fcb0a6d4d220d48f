#include "online/map/MMOServerUserHandlers.h"

#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerUserHandlers> registered;

void MMOServerUserHandlers::Awake() { manager_ = gameObject->GetComponent<engine::WorldNetworkManager>(); }

static int64_t In(int32_t count, int64_t secondsEach) {  // Unix seconds
  return engine::App::Current().time.UnixSeconds() + std::max(0, count) * secondsEach;
}

template <class Asked>
bool MMOServerUserHandlers::Save(engine::Request<Asked, engine::EmptyMessage> request, Asked asked) {
  auto* map = engine::Cast<MapNetworkManager>(manager_.Get());
  if (!map || !map->Persistence().IsReady()) return false;
  SaveAndNotify(request, std::move(asked)).Forget();
  return true;
}
// Saves a ban or a mute, and announces it to all maps. The name may be typed with "_" in place of blanks, or with
// confusable letters; it may also be that of a deleted character.
template <class Asked>
engine::Task<> MMOServerUserHandlers::SaveAndNotify(engine::Request<Asked, engine::EmptyMessage> request, Asked asked) {
  auto& map = *engine::Cast<MapNetworkManager>(manager_.Get());
  const std::string typed = asked.CharacterName, withBlanks = engine::Replace(typed, "_", " ");
  for (const std::string& name : {typed, withBlanks, engine::Str(SEEN, typed), engine::Str(FORMER, typed)}) {
    const auto account = co_await map.Persistence().Ask({}, Types::RequestGetUserIdByCharacterName, {name});
    if (account.response.UserId.empty()) continue;
    asked.CharacterName = name;
    co_await map.Persistence().Ask({}, request, std::move(asked));
    co_return map.RightsHaveChanged(account.response.UserId);
  }
  // Tells game masters that no character has that name: the command's sender has already read that it is done.
  for (BasePlayerCharacterEntity* each : GetPlayerCharacters())
    if (each->userLevel > 0) each->SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND);
}

bool MMOServerUserHandlers::BanUserByCharacterName(const std::string& characterName, int32_t days) {
  constexpr int64_t DAY = 86400;
  return Save(Types::RequestSetUserUnbanTimeByCharacterName, {characterName, In(days, DAY)});
}
bool MMOServerUserHandlers::UnbanUserByCharacterName(const std::string& characterName) {
  return Save(Types::RequestSetUserUnbanTimeByCharacterName, {characterName, 0});
}
bool MMOServerUserHandlers::MuteCharacterByName(const std::string& characterName, int32_t minutes) {
  constexpr int64_t MINUTE = 60;
  return Save(Types::RequestSetCharacterUnmuteTimeByName, {characterName, In(minutes, MINUTE)});
}
bool MMOServerUserHandlers::UnmuteCharacterByName(const std::string& characterName) {
  return Save(Types::RequestSetCharacterUnmuteTimeByName, {characterName, 0});
}

}  // namespace Kalvora::MMO
