#include "entities/SeatedHeight.h"

#include "entities/BaseGameEntity.h"

namespace Kalvora {

static const engine::Register<SeatedHeight> registered;

void SeatedHeight::Describe(ClassBuilder<SeatedHeight>& seated) { seated.Fields<&SeatedHeight::height>(); }

void SeatedHeight::Awake() {
  entity_ = gameObject->GetComponentInParent<BaseGameEntity>(true);
  standing_ = transform->LocalPosition().y;
}

void SeatedHeight::LateUpdate() {
  const Vector3 place = transform->LocalPosition();
  const float wanted = entity_ && entity_->PassengingVehicleEntity() ? height : standing_;
  if (place.y != wanted) transform->SetLocalPosition({place.x, wanted, place.z});
}

}  // namespace Kalvora
