// Updates the client's copy of the player's party and guild, and raises events for news, rewards, invitations, and the
// open storage.
#pragma once

#include "net/client/ClientMessageHandlers.h"

namespace engine {
struct MessageHandlerData;
}

namespace Kalvora {

struct UpdateGuildMessage;
struct UpdatePartyMessage;
struct UpdateSocialMemberMessage;

class DefaultClientGameMessageHandlers : public Described<DefaultClientGameMessageHandlers, ClientMessageHandlers> {
 public:
  void RegisterMessages(engine::NetworkLink& client) override;

 private:
  using MessageHandlerData = engine::MessageHandlerData;
  void HandleUpdatePartyMember(const MessageHandlerData& data, const UpdateSocialMemberMessage& message);
  void HandleUpdateParty(const MessageHandlerData& data, const UpdatePartyMessage& message);
  void HandleUpdateGuildMember(const MessageHandlerData& data, const UpdateSocialMemberMessage& message);
  void HandleUpdateGuild(const MessageHandlerData& data, const UpdateGuildMessage& message);
};

}  // namespace Kalvora
