// Sends notices to one player or several, and chat to the players of its channel.
#pragma once

#include <deque>

#include "engine/object/Component.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerNotices.h"

namespace Kalvora {

class SocialGroupData;

class DefaultServerGameMessageHandlers : public Described<DefaultServerGameMessageHandlers, Component>,
                                         public IServerGameMessageHandlers {
 public:
  void SendGameMessage(ConnectionId connection, UITextKeys message) override;
  void NotifyRewardExp(ConnectionId connection, int32_t exp) override;
  void NotifyRewardGold(ConnectionId connection, int32_t gold) override;
  void NotifyRewardItem(ConnectionId connection, int32_t dataId, int16_t amount) override;
  void NotifyRewardCurrency(ConnectionId connection, int32_t dataId, int32_t amount) override;

 protected:
  void SendTo(std::span<const ConnectionId> to, const engine::MessageType& type,
              const engine::PayloadWriter& write) override;
};

//   Local     players who stand near; or a game master's command, whose answer only that game master hears
//   Global    everybody                Whisper   one player, and its writer
//   Party, Guild   its members         System    everybody
//
// A player that exceeds the rate limit, or whose message has no receiver, is told so; commands aren't counted.
// Broadcasts are expensive on a full map: when many come at once, from here or from other maps, they are queued.
class DefaultServerChatHandlers : public Described<DefaultServerChatHandlers, Component>, public IServerChatHandlers {
 public:
  void OnChatMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) override;
  Event<const ChatMessage&> onSaid;  // what concerns players on other servers too
  // Shows the names of all players on these. None: there are no other servers.
  std::function<void(const std::function<void(const std::string& name)>& look)> visitNamesElsewhere;
  void Deliver(const ChatMessage& message, const BasePlayerCharacterEntity* sender = nullptr);  // on this server
  bool CanSendSystemAnnounce(const BasePlayerCharacterEntity* sender) const override;
  void Update() override;

 private:
  void Send(const std::vector<engine::ConnectionId>& to, const ChatMessage& message) const;
  void SendToMembers(const SocialGroupData* group, const ChatMessage& message) const;
  bool MayWrite(const BasePlayerCharacterEntity* sender) const;
  void OnLocalMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) const;
  void OnWhisper(const ChatMessage& message, const BasePlayerCharacterEntity* sender) const;
  bool FindReceiver(ChatMessage& whisper) const;
  std::string ChatError(ChatMessage& message) const;

  std::deque<ChatMessage> shouts_;  // broadcasts still to be sent
};

}  // namespace Kalvora
