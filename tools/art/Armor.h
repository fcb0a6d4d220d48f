#pragma once
#include "Body.h"

namespace art {
std::vector<std::pair<std::string, std::vector<Part>>> ArmorSets();
std::vector<std::pair<std::string, std::vector<Part>>> ClassClothes();  // among them
Model Dressed(const Model& figure, const std::vector<Part>& armor);     // the figure, wearing these parts
Mesh Quiver();  // hangs on the back: +y towards its mouth, +z away from the back
std::vector<std::pair<std::string, Mesh>> Shields();
}  // namespace art
