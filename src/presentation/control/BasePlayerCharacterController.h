// Steers the character of this program's player.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

class BasePlayerCharacterController : public Described<BasePlayerCharacterController, Component> {
 public:
  static BasePlayerCharacterController* Singleton();
  virtual void SetPlayerCharacterEntity(BasePlayerCharacterEntity* character);  // from now on it steers this one
  virtual bool IsShooter() const { return false; }
  // While a building item is aimed.
  virtual AimPosition UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab);
  virtual void FinishBuildAimControls(bool isCancel);

  void Awake() override;
};

}  // namespace Kalvora
