#include "engine/view/Atmosphere.h"

#include "engine/object/App.h"

namespace engine {

static const Register<SceneAtmosphere> registered;

void SceneAtmosphere::Describe(ClassBuilder<SceneAtmosphere>& atmosphere) {
  atmosphere.Fields<&SceneAtmosphere::ambient, &SceneAtmosphere::zenith, &SceneAtmosphere::horizon,
                    &SceneAtmosphere::moonlight, &SceneAtmosphere::fogDistance>();
}

Atmosphere& Atmosphere::Current() { return App::Current().Shared<Atmosphere>(); }

}  // namespace engine
