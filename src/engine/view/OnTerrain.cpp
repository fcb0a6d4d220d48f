#include "engine/view/OnTerrain.h"

namespace engine {

static const Register<OnTerrain> registered;

}  // namespace engine
