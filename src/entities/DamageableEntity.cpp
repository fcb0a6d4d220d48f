#include "entities/DamageableEntity.h"

#include "engine/object/App.h"

namespace Kalvora {

void DamageableEntity::Describe(ClassBuilder<DamageableEntity>& entity) { entity.Fields<&DamageableEntity::combatTextTransform>(); }

bool DamageableEntity::IsInSafeArea() const {
  // In the next step its areas have not spoken yet.
  const engine::Time& time = engine::App::Current().time;
  return inSafeAreaAt_ >= 0 && time.fixedTime - inSafeAreaAt_ < 1.5 * static_cast<double>(time.fixedDeltaTime);
}
void DamageableEntity::StandInSafeArea() { inSafeAreaAt_ = engine::App::Current().time.fixedTime; }

}  // namespace Kalvora
