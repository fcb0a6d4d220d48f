// A door: any player who stands at it opens and shuts it for everyone; a locked one asks for the password. While it is
// open, nobody bumps into its leaf and ways lead past it: a doorway is hardly wider than a hero.
#pragma once

#include "world/buildings/OpenableBuildingEntity.h"

namespace Kalvora {

class DoorEntity : public Described<DoorEntity, OpenableBuildingEntity> {
 public:
  void OnIsOpenChange(bool isInitial, const bool& open) override;
};

}  // namespace Kalvora
