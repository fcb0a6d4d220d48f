// Takes whoever enters it elsewhere.
#pragma once

#include "core/Placements.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

class WarpPortalEntity : public Described<WarpPortalEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<WarpPortalEntity>& portal);

  // ---- set by the designer
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpToMapInfo = nullptr;  // not set: the map it stands on
  Vector3 warpToPosition;
  bool warpOverrideRotation = false;
  Vector3 warpToRotation;                                   // Euler angles
  std::vector<WarpPointByCondition> warpPointsByCondition;  // go before it, for who they are meant for
};

}  // namespace Kalvora
