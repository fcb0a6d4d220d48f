#include "engine/view/Light.h"

#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<Light> registered;

void Light::Describe(ClassBuilder<Light>& light) {
  light.Fields<&Light::color, &Light::intensity, &Light::castsShadows>();
}

void Light::OnEnable() { ViewWorld::Current().lights.push_back(this); }
void Light::OnDisable() { std::erase(ViewWorld::Current().lights, this); }

Light* Light::Sun() {
  const auto& lights = ViewWorld::Current().lights;
  return lights.empty() ? nullptr : lights[0];
}

}  // namespace engine
