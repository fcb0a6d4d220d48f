// A place for a newcomer, when a server may have no more players. Places are for those who play: somebody who holds one
// and doesn't play makes room for him, or whom the game would rather do without (GuestChooser.h).
//
//   PlaceFor place(connection, *this, data.reader);
//   if (!place.CanBeFound()) ...                   before he is asked who he is
//   co_await ...                                   others may take it meanwhile
//   if (!place.Take()) ...                         it is known who comes: nobody is sent away before
#pragma once

#include "engine/net/Messages.h"

namespace engine {

class NetworkPlayer;
class WorldNetworkManager;

class PlaceFor {
 public:
  PlaceFor(ConnectionId newcomer, WorldNetworkManager& game, OwnedReader said)
      : newcomer_(newcomer), game_(game), said_(std::move(said)) {}
  bool CanBeFound();
  bool Take();

 private:
  bool IsFree() const;
  const NetworkPlayer* WhoMakesRoom() const;
  bool GameMakesRoom();

  ConnectionId newcomer_;
  WorldNetworkManager& game_;
  OwnedReader said_;  // with what he asks to enter
  bool isMade_ = false;
};

}  // namespace engine
