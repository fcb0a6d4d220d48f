// A network manager that knows whom it would rather have as a guest, when all places are taken.
#pragma once

#include "engine/net/Messages.h"

namespace engine {

class IGuestChooser {
 public:
  virtual ~IGuestChooser() = default;
  // Sends somebody away for whoever asks to enter the game, which he does with these data. False: he can't come in.
  virtual bool MakeRoomFor(ConnectionId connection, OwnedReader reader) = 0;
};

}  // namespace engine
