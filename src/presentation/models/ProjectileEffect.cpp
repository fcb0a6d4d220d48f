#include "presentation/models/ProjectileEffect.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<ProjectileEffect> registered;

void ProjectileEffect::Describe(ClassBuilder<ProjectileEffect>& effect) {
  effect.Fields<&ProjectileEffect::speed, &ProjectileEffect::lifeTime>();
}

void ProjectileEffect::Setup(float distance, float newSpeed) {
  speed = newSpeed;
  lifeTime = speed > 0 ? std::max(0.0f, distance / speed) : 0;
  if (lifeTime <= 0) return PoolDescriptor::PushBack();
  PoolDescriptor::PushBack(lifeTime);
}

void ProjectileEffect::Update() {
  transform->Translate(transform->Forward() * (speed * engine::App::Current().time.deltaTime));
}

}  // namespace Kalvora
