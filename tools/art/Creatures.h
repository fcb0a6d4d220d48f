// Creatures with a skeleton and movements of their own.
#pragma once
#include "Model.h"

namespace art {
Model Slime();
Model Spider();
Model Bat();
Model Golem();
}  // namespace art
