// Which characters are online, as cached from the server; and the player's chat messages.
#pragma once

#include <optional>
#include <unordered_map>

#include "engine/object/Component.h"
#include "net/client/ClientHandlers.h"

namespace Kalvora {

class DefaultClientOnlineCharacterHandlers : public Described<DefaultClientOnlineCharacterHandlers, Component>,
                                             public IClientOnlineCharacterHandlers {
 public:
  static constexpr int32_t ONLINE_DURATION = 5;     // seconds since the server saw it last
  static constexpr double REQUEST_DURATION = 3.75;  // seconds between two requests about the same character

  bool IsCharacterOnline(const std::string& characterId) const override;
  int32_t GetCharacterOfflineOffsets(const std::string& characterId) const override;
  void RequestOnlineCharacter(const std::string& characterId) override;
  void HandleNotifyOnlineCharacter(const engine::MessageHandlerData& data) override;
  void ClearOnlineCharacters() override { known_.clear(); }

 private:
  struct Known {
    std::optional<double> askedAt;  // on the unscaled clock
    int32_t offlineOffset = -1;     // seconds; below 0: not answered
  };
  std::unordered_map<std::string, Known> known_;
};

class DefaultClientChatHandlers : public Described<DefaultClientChatHandlers, Component>, public IClientChatHandlers {
 public:
  void SendChatMessage(const ChatMessage& message) override;
};

}  // namespace Kalvora
