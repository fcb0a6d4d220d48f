#pragma once
#include "Gait.h"

namespace art {
std::vector<std::pair<std::string, Model>> Creatures();
}  // namespace art
