#include "presentation/models/EyeLevel.h"

#include <limits>

#include "engine/object/App.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<EyeLevel> registered;

void EyeLevel::Describe(ClassBuilder<EyeLevel>& level) { level.Fields<&EyeLevel::aboveNeck>(); }

void EyeLevel::Awake() {
  if (!GameEntityModel::IsSeen()) return SetEnabled(false);
  animator_ = gameObject->GetComponentInParent<engine::BaseAnimator>(true);
}

void EyeLevel::LateUpdate() {
  constexpr float SECONDS = 0.12f;  // longer than it takes a head to nod, shorter than to crouch
  if (!neck_ && animator_) neck_ = animator_->FindBone(engine::HumanBone::Neck);
  if (!neck_) return;
  Vector3 place = transform->LocalPosition();
  const float height = gameObject->Parent()->transform.InverseTransformPoint(neck_->transform.Position()).y + aboveNeck;
  place.y = engine::SmoothDamp(place.y, height, speed_, SECONDS, std::numeric_limits<float>::infinity(),
                               engine::App::Current().time.deltaTime);
  transform->SetLocalPosition(place);
}

}  // namespace Kalvora
