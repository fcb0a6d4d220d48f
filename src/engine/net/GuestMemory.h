// Protects a guest's machine from a hostile host: its program keeps all that the host shows and says, and looks at it
// in every step. So it leaves the game when it has grown too much since it came, or makes hardly anything but long
// steps.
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

class GuestTime {  // App::Shared
 public:
  double longestStep = 1;  // seconds of work: nobody plays with longer ones. A map that loads has a few

  GuestTime();
  void Begin() { lost_ = 0; }
  bool IsUp() const { return lost_ > 10 * longestStep; }

 private:
  void Count(double worked);
  double beganAt_, lost_ = 0;
};

// Answers whether it has: then this program isn't connected any more.
bool LeavesWhenTooMuch(WorldNetworkManager& guest);

}  // namespace engine
