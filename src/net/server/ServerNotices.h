// Server messages to one player, and the delivery of chat messages.
#pragma once

#include <span>

#include "core/Names.h"
#include "engine/net/Messages.h"
#include "engine/task/Task.h"

namespace Kalvora {

class Mail;
struct ChatMessage;

// News and rewards have operations of their own. Any other message of GameNetworkingConsts goes to one player or to
// many with Send:
//
//   notices->Send(connection, GameNetworkingConsts::NOTIFY_STORAGE_CLOSED);
//
// What parties and guilds hear of themselves: ServerGameMessageHandlersExtensions.h.
class IServerGameMessageHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  virtual ~IServerGameMessageHandlers() = default;
  virtual void SendGameMessage(ConnectionId connection, UITextKeys message) = 0;
  virtual void NotifyRewardExp(ConnectionId connection, int32_t exp) = 0;  // 0 or less is no news, as for all rewards
  virtual void NotifyRewardGold(ConnectionId connection, int32_t gold) = 0;
  virtual void NotifyRewardItem(ConnectionId connection, int32_t dataId, int16_t amount) = 0;
  virtual void NotifyRewardCurrency(ConnectionId connection, int32_t dataId, int32_t amount) = 0;

  template <class Record>
  void Send(std::span<const ConnectionId> to, const engine::Message<Record>& message,
            const std::type_identity_t<Record>& record = {}) {
    if (!to.empty()) SendTo(to, message.type, [&](ByteWriter& writer) { engine::WriteWire(writer, record); });
  }
  template <class Record>
  void Send(ConnectionId to, const engine::Message<Record>& message, const std::type_identity_t<Record>& record = {}) {
    Send(std::span(&to, 1), message, record);
  }

 protected:
  virtual void SendTo(std::span<const ConnectionId> /*to*/, const engine::MessageType& /*type*/,
                      const engine::PayloadWriter& /*write*/) {}
};

class IServerChatHandlers {
 public:
  virtual ~IServerChatHandlers() = default;
  // A player's chat line comes with the sender's character. The sender is never looked up by name: two players may
  // share one.
  virtual void OnChatMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) = 0;
  virtual bool CanSendSystemAnnounce(const BasePlayerCharacterEntity* sender) const = 0;
};

class IServerMailHandlers {
 public:
  virtual ~IServerMailHandlers() = default;
  virtual engine::Task<bool> SendMail(Mail mail) = 0;  // whether it will arrive
};

}  // namespace Kalvora
