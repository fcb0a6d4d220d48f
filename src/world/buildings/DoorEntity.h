// A door: any player who stands at it opens and shuts it for everyone; a locked one asks for the password. While it is
// open, its leaf has no collision, and paths lead past it: a doorway is hardly wider than a character.
#pragma once

#include "engine/physics/PassableColliders.h"
#include "world/buildings/OpenableBuildingEntity.h"

namespace Kalvora {

class DoorEntity : public Described<DoorEntity, OpenableBuildingEntity> {
 public:
  void OnIsOpenChange(bool isInitial, const bool& open) override;

 private:
  engine::PassableColliders passable_;
};

}  // namespace Kalvora
