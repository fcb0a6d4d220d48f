/*
 * Passes game messages on to whoever listens, through one event shared within the current App;
 * NONE is dropped before it reaches them.
 */
#include "net/ClientGenericActions.h"

#include "engine/object/App.h"

namespace Kalvora {

struct GenericEvents {
  Event<UITextKeys> gameMessage;
};

Event<UITextKeys>& ClientGenericActions::OnClientReceiveGameMessage() {
  return engine::App::Current().Shared<GenericEvents>().gameMessage;
}
void ClientGenericActions::ClientReceiveGameMessage(UITextKeys message) {
  if (message != UITextKeys::NONE) OnClientReceiveGameMessage().Raise(message);
}

}  // namespace Kalvora
