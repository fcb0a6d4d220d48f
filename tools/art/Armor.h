#pragma once
#include "Body.h"

namespace art {
std::vector<std::pair<std::string, std::vector<Part>>> ArmorSets();
Model Dressed(const Model& figure, const std::vector<Part>& armor);  // the figure, wearing these parts
}  // namespace art
