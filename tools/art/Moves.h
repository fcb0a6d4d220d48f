// The clips of the humanoid skeleton, by subject.
#pragma once
#include "Rig.h"

namespace art {
Stance Standing();
std::vector<Clip> Movement();
std::vector<Clip> Fighting();
}  // namespace art
