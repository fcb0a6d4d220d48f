#include "presentation/models/EyeLevel.h"

#include <limits>

#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<EyeLevel> registered;

void EyeLevel::Describe(ClassBuilder<EyeLevel>& level) {
  level.Fields<&EyeLevel::aboveNeck, &EyeLevel::asideWhileRiding>();
}

void EyeLevel::Awake() {
  if (!GameEntityModel::IsSeen()) return SetEnabled(false);
  animator_ = gameObject->GetComponentInParent<engine::BaseAnimator>(true);
  entity_ = gameObject->GetComponentInParent<BaseGameEntity>(true);
}

void EyeLevel::LateUpdate() {
  if (!entity_ || !entity_->IsOwnerClient()) return;  // only the player looks out of them
  constexpr float SECONDS = 0.12f;                    // longer than it takes a head to nod, shorter than to crouch
  if (!neck_ && animator_) neck_ = animator_->FindBone(engine::HumanBone::Neck);
  if (!neck_) return;
  Vector3 place = transform->LocalPosition();
  const auto glide = [](float& now, float wanted, float& speed) {
    now = engine::SmoothDamp(now, wanted, speed, SECONDS, std::numeric_limits<float>::infinity(),
                             engine::App::Current().time.deltaTime);
  };
  const engine::Transform& body = gameObject->Parent()->transform;
  const IVehicleEntity* mount = entity_->PassengingVehicleEntity();
  const Vector3 neck = body.InverseTransformPoint(neck_->transform.Position());
  glide(place.y, neck.y + aboveNeck, speedUp_);
  glide(aside_, mount ? asideWhileRiding : 0, speedAside_);
  const Vector3 axis = mount ? body.InverseTransformPoint(mount->Entity()->transform->Position()) : Vector3();
  place.x = axis.x, place.z = axis.z;  // otherwise the eyes swing when the horse turns
  transform->SetLocalPosition(place);
}

}  // namespace Kalvora
