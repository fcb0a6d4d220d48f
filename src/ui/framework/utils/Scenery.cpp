#include "ui/framework/utils/Scenery.h"

#include "engine/physics/Physics.h"
#include "engine/view/Camera.h"

namespace Kalvora {

static const engine::Register<CopyCamera, CollisionIgnore, SortSpriteOrderY> registered;

void CopyCamera::Describe(ClassBuilder<CopyCamera>& component) {
  component.Fields<&CopyCamera::copyFromCamera, &CopyCamera::copyToCamera>();
}
void CopyCamera::Update() {
  if (!copyFromCamera || !copyToCamera) return;
  const engine::Camera& from = *copyFromCamera;
  engine::Camera& to = *copyToCamera;
  to.orthographic = from.orthographic;
  to.orthographicSize = from.orthographicSize;
  to.nearClipPlane = from.nearClipPlane;
  to.farClipPlane = from.farClipPlane;
  to.fieldOfView = from.fieldOfView;
  to.viewport = from.viewport;
}

void CollisionIgnore::Describe(ClassBuilder<CollisionIgnore>& component) {
  component.Fields<&CollisionIgnore::ignoreOptions>();
}
void CollisionIgnore::CollisionIgnoreOption::Describe(ClassBuilder<CollisionIgnoreOption>& option) {
  option.Fields<&CollisionIgnoreOption::layer1, &CollisionIgnoreOption::layer2, &CollisionIgnoreOption::ignore>();
}
void CollisionIgnore::Awake() {
  for (const auto& [layer1, layer2, ignore] : ignoreOptions) {
    engine::Physics3D().SetLayersCollide(layer1, layer2, !ignore);
    engine::Physics2D().SetLayersCollide(layer1, layer2, !ignore);
  }
}

void SortSpriteOrderY::Update() {
  if (cacheRenderer_) cacheRenderer_->sortingOrder = engine::ToInt(-transform->Position().y * 100);
}

}  // namespace Kalvora
