#pragma once
#include "Body.h"

namespace art {
std::vector<std::pair<std::string, std::vector<Part>>> ArmorSets();
std::vector<std::pair<std::string, std::vector<Part>>> ClassClothes();  // among them
Model Dressed(const Model& figure, const std::vector<Part>& armor);     // the figure, wearing these parts
}  // namespace art
