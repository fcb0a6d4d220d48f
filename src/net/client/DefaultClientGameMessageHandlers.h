// Keeps this program's copy of its player's party and guild in step with the server, and passes on what the player is
// to know: news, rewards, invitations, the storage that is open.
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
