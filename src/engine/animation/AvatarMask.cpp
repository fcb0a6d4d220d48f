#include "engine/animation/AvatarMask.h"

namespace engine {

static const Register<AvatarMask> registered;

void AvatarMask::Describe(ClassBuilder<AvatarMask>& mask) { mask.Fields<&AvatarMask::bones, &AvatarMask::except>(); }

}  // namespace engine
