// What the server tells one player, outside of any answer, and how chat lines find their readers.
#pragma once

#include "core/Names.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/Messages.h"

namespace Kalvora {

struct ChatMessage;
struct GuildInvitationData;
struct PartyInvitationData;
struct SocialCharacterData;
enum class StorageType : uint8_t;

// Each operation is one message to one connection. Amounts of 0 or less are no news.
class IServerGameMessageHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  virtual ~IServerGameMessageHandlers() = default;
  virtual void SendGameMessage(ConnectionId connection, UITextKeys message) = 0;
  virtual void NotifyRewardExp(ConnectionId connection, int32_t exp) = 0;
  virtual void NotifyRewardGold(ConnectionId connection, int32_t gold) = 0;
  virtual void NotifyRewardItem(ConnectionId connection, int32_t dataId, int16_t amount) = 0;
  virtual void NotifyRewardCurrency(ConnectionId connection, int32_t dataId, int32_t amount) = 0;
};

class IServerChatHandlers {
 public:
  virtual ~IServerChatHandlers() = default;
  // A line that a player wrote comes with his character; his name in it is already his own. Who wrote it is never
  // looked up by name: two may share one.
  virtual void OnChatMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) = 0;
  virtual bool CanSendSystemAnnounce(const BasePlayerCharacterEntity* sender) const = 0;
};

class IServerMailHandlers {
 public:
  virtual ~IServerMailHandlers() = default;
};

}  // namespace Kalvora
