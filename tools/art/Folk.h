/*
 * Declares a builder that returns models by value, paired with strings.
 */
#pragma once
#include "Body.h"

namespace art {
std::vector<std::pair<std::string, Model>> Folk();
}  // namespace art
