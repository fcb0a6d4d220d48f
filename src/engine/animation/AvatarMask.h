// Which bones a layer moves: those named here and everything below them, but for the exceptions and what is below
// those. One that names nothing allows the whole body.
//
//   { "class": "AvatarMask", "bones": ["spine"], "except": ["head"] }
#pragma once

#include <string>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

class AvatarMask : public Described<AvatarMask, Asset> {
 public:
  static void Describe(ClassBuilder<AvatarMask>& mask);

  std::vector<std::string> bones;
  std::vector<std::string> except;

  bool AllowsAll() const { return bones.empty() && except.empty(); }
};

}  // namespace engine
