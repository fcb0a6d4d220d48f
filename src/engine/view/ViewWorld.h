// Everything that could be seen in one App at the moment. Components join when they are enabled; the device reads it.
#pragma once

#include <vector>

#include "engine/view/Drawable.h"

namespace engine {

class Camera;
class Lamp;
class Light;
class QuadRenderer;
class ReflectionProbe;

class ViewWorld {
 public:
  static ViewWorld& Current();

  void Join(Drawable& drawable);
  void Leave(Drawable& drawable);
  const std::vector<Drawable*>& Drawables() const { return drawables_; }

  // In the order they were enabled.
  std::vector<Camera*> cameras;
  std::vector<Light*> lights;
  std::vector<Lamp*> lamps;
  std::vector<QuadRenderer*> quads;
  std::vector<ReflectionProbe*> probes;

  bool isWatched = true;  // false where no picture will ever be made: nothing needs to move for the eye

 private:
  std::vector<Drawable*> drawables_;
};

}  // namespace engine
