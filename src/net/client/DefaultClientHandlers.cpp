#include "net/client/DefaultClientHandlers.h"

#include <algorithm>

#include "engine/object/App.h"
#include "net/messages/GameMessages.h"

namespace Kalvora {

static const engine::Register<DefaultClientOnlineCharacterHandlers, DefaultClientChatHandlers> registered;

bool DefaultClientOnlineCharacterHandlers::IsCharacterOnline(const std::string& characterId) const {
  return !characterId.empty() && GetCharacterOfflineOffsets(characterId) <= ONLINE_DURATION;
}
// Since when a character has been offline, in seconds. One that the server has told nothing about: since the game
// exists.
int32_t DefaultClientOnlineCharacterHandlers::GetCharacterOfflineOffsets(const std::string& characterId) const {
  constexpr int64_t FIRST_DAY = 1'609'459'200;  // the 1st of January 2021, in Unix seconds
  const auto found = known_.find(characterId);
  if (found != known_.end() && found->second.offlineOffset >= 0) return found->second.offlineOffset;
  return engine::SaturateTo<int32_t>(engine::App::Current().time.UnixSeconds() - FIRST_DAY);
}

void DefaultClientOnlineCharacterHandlers::RequestOnlineCharacter(const std::string& characterId) {
  if (characterId.empty()) return;
  const double now = engine::App::Current().time.unscaledTime;
  std::optional<double>& askedAt = known_[characterId].askedAt;
  // The window of a guild asks about all of its members. More requests than this would cost the player the connection.
  constexpr double MAX_A_SECOND = 100;
  if (askedAt && now - *askedAt <= std::max(REQUEST_DURATION, static_cast<double>(known_.size()) / MAX_A_SECOND))
    return;
  askedAt = now;
  gameObject->GetComponent<engine::NetworkManager>()->client.Send(
      engine::SERVER_CONNECTION, GameNetworkingConsts::REQUEST_ONLINE_CHARACTER, {.characterId = characterId});
}
void DefaultClientOnlineCharacterHandlers::HandleNotifyOnlineCharacter(const engine::MessageHandlerData& data) {
  NotifyOnlineCharacterMessage answer;
  engine::ReadWire(data.reader, answer);
  if (!data.reader.Failed()) known_[answer.characterId].offlineOffset = answer.offlineOffset;
}

void DefaultClientChatHandlers::SendChatMessage(const ChatMessage& message) {
  gameObject->GetComponent<engine::NetworkManager>()->client.Send(engine::SERVER_CONNECTION, GameNetworkingConsts::CHAT,
                                                                  message);
}

}  // namespace Kalvora
