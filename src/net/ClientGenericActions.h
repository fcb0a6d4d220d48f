// What the server tells a player's program that belongs to no request.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"
#include "ui/framework/localisation/UITextKeys.h"

namespace Kalvora {

class ClientGenericActions {
 public:
  static Event<UITextKeys>& OnClientReceiveGameMessage();  // to be shown to the player
  static void ClientReceiveGameMessage(UITextKeys message);
};

}  // namespace Kalvora
