// Events for server messages that belong to no request. Windows listen to them.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace engine {
struct DisconnectInfo;
}

namespace Kalvora {

struct ChatMessage;
enum class CombatAmountType : uint8_t;

class ClientGenericActions {
 public:
  static Event<>& OnClientConnected();
  static Event<const engine::DisconnectInfo&>& OnClientDisconnected();
  static Event<>& OnClientStopped();
  static Event<>& OnClientWarp();
  static Event<const ChatMessage&>& OnClientReceiveChatMessage();
  static Event<UITextKeys>& OnClientReceiveGameMessage();                      // to be shown to the player
  static Event<DamageableEntity&, CombatAmountType, int32_t>& OnCombatText();  // the one that has lost or won so much
  static Event<int32_t>& OnNotifyRewardExp();
  static Event<int32_t>& OnNotifyRewardGold();
  static Event<int32_t, int16_t>& OnNotifyRewardItem();      // data id, amount
  static Event<int32_t, int32_t>& OnNotifyRewardCurrency();  // the same

  static void ClientConnected() { OnClientConnected().Raise(); }
  static void ClientDisconnected(const engine::DisconnectInfo& info) { OnClientDisconnected().Raise(info); }
  static void ClientStopped() { OnClientStopped().Raise(); }
  static void ClientWarp() { OnClientWarp().Raise(); }
  static void ClientReceiveChatMessage(const ChatMessage& message) { OnClientReceiveChatMessage().Raise(message); }
  static void ClientReceiveGameMessage(UITextKeys message);  // NONE is no news
  static void NotifyRewardExp(int32_t exp) { OnNotifyRewardExp().Raise(exp); }
  static void NotifyRewardGold(int32_t gold) { OnNotifyRewardGold().Raise(gold); }
  static void NotifyRewardItem(int32_t dataId, int16_t amount) { OnNotifyRewardItem().Raise(dataId, amount); }
  static void NotifyRewardCurrency(int32_t dataId, int32_t amount) { OnNotifyRewardCurrency().Raise(dataId, amount); }
};

}  // namespace Kalvora
