#include "entities/BaseGameEntity.h"

#include "engine/object/App.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

void BaseGameEntity::Describe(ClassBuilder<BaseGameEntity>& entity) {
  entity.Fields<&BaseGameEntity::ownerObjects, &BaseGameEntity::nonOwnerObjects>();
}

BaseGameEntity* BaseGameEntity::FindByObjectId(uint32_t objectId) {
  if (objectId == 0) return nullptr;
  for (BaseGameEntity* entity : engine::App::Current().scenes.FindAll<BaseGameEntity>())
    if (entity->ObjectId() == objectId) return entity;
  return nullptr;
}

int32_t BaseGameEntity::EntityId() const { return static_cast<int32_t>(gameObject->TemplateHash()); }
void BaseGameEntity::Teleport(const Vector3& position, const Quaternion& rotation) {
  transform->SetPose(position, rotation);
}

}  // namespace Kalvora
