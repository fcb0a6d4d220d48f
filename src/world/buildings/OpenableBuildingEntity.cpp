#include "world/buildings/OpenableBuildingEntity.h"

namespace Kalvora {

void OpenableBuildingEntity::Describe(ClassBuilder<OpenableBuildingEntity>& building) {
  building.Fields<&OpenableBuildingEntity::lockable, &OpenableBuildingEntity::onInitialOpen,
                  &OpenableBuildingEntity::onInitialClose, &OpenableBuildingEntity::onOpen,
                  &OpenableBuildingEntity::onClose>();
}

void OpenableBuildingEntity::OnIsOpenChange(bool isInitial, const bool& open) {
  if (isInitial) (open ? onInitialOpen : onInitialClose).Raise();
  else (open ? onOpen : onClose).Raise();
}

}  // namespace Kalvora
