// What a host shows and says, his guests' programs keep. A hostile one could fill their machines with it: whose program
// has grown too much since he came leaves the game.
#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

class WorldNetworkManager;

class GuestMemory {  // App::Shared
 public:
  size_t most = size_t{3} << 30;  // bytes; the largest map and its crowd take a small part of it

  void Begin();
  bool IsFull();  // costs next to nothing

 private:
  size_t before_ = 0;
  uint32_t asked_ = 0;
};

// Answers whether it has: then this program isn't connected any more.
bool LeavesWhenFull(WorldNetworkManager& guest);

}  // namespace engine
