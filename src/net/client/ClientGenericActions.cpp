#include "net/client/ClientGenericActions.h"

#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"

namespace Kalvora {

struct GenericEvents {
  Event<> connected, stopped, warp;
  Event<const engine::DisconnectInfo&> disconnected;
  Event<const ChatMessage&> chatMessage;
  Event<UITextKeys> gameMessage;
  Event<DamageableEntity&, CombatAmountType, int32_t> combatText;
  Event<int32_t> rewardExp, rewardGold;
  Event<int32_t, int16_t> rewardItem;
  Event<int32_t, int32_t> rewardCurrency;
};
static GenericEvents& Events() { return engine::App::Current().Shared<GenericEvents>(); }

Event<>& ClientGenericActions::OnClientConnected() { return Events().connected; }
Event<const engine::DisconnectInfo&>& ClientGenericActions::OnClientDisconnected() { return Events().disconnected; }
Event<>& ClientGenericActions::OnClientStopped() { return Events().stopped; }
Event<>& ClientGenericActions::OnClientWarp() { return Events().warp; }
Event<const ChatMessage&>& ClientGenericActions::OnClientReceiveChatMessage() { return Events().chatMessage; }
Event<UITextKeys>& ClientGenericActions::OnClientReceiveGameMessage() { return Events().gameMessage; }
Event<DamageableEntity&, CombatAmountType, int32_t>& ClientGenericActions::OnCombatText() {
  return Events().combatText;
}
Event<int32_t>& ClientGenericActions::OnNotifyRewardExp() { return Events().rewardExp; }
Event<int32_t>& ClientGenericActions::OnNotifyRewardGold() { return Events().rewardGold; }
Event<int32_t, int16_t>& ClientGenericActions::OnNotifyRewardItem() { return Events().rewardItem; }
Event<int32_t, int32_t>& ClientGenericActions::OnNotifyRewardCurrency() { return Events().rewardCurrency; }
void ClientGenericActions::ClientReceiveGameMessage(UITextKeys message) {
  if (message != UITextKeys::NONE) OnClientReceiveGameMessage().Raise(message);
}

}  // namespace Kalvora
