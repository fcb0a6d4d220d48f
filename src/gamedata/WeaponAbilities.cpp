#include "gamedata/WeaponAbilities.h"

#include "core/Unbuilt.h"
#include "engine/view/Sprite.h"
#include "gamedata/AimPosition.h"
#include "presentation/control/IWeaponAbilityController.h"

namespace Kalvora {

static const engine::Register<ZoomWeaponAbility> registered;

void ZoomWeaponAbility::Describe(ClassBuilder<ZoomWeaponAbility>& ability) {
  ability.Fields<&ZoomWeaponAbility::zoomingFov, &ZoomWeaponAbility::cameraRotationSpeedScaleWhileZooming,
                 &ZoomWeaponAbility::cameraRotationSpeedScaleSaveKey, &ZoomWeaponAbility::disableRenderersOnZoom,
                 &ZoomWeaponAbility::zoomCrosshair>();
}

void BaseWeaponAbility::Setup(BasePlayerCharacterController& controller, const CharacterItemPtr& weapon) { Unbuilt(); }
void ZoomWeaponAbility::Setup(BasePlayerCharacterController& controller, const CharacterItemPtr& weapon) { Unbuilt(); }
void ZoomWeaponAbility::Desetup() { Unbuilt(); }
void ZoomWeaponAbility::ForceDeactivated() { Unbuilt(); }
void ZoomWeaponAbility::OnPreActivate() { Unbuilt(); }
WeaponAbilityState ZoomWeaponAbility::UpdateActivation(WeaponAbilityState state, float deltaTime) { return Unbuilt(); }
void ZoomWeaponAbility::OnPreDeactivate() { Unbuilt(); }
IZoomWeaponAbilityController* ZoomWeaponAbility::ZoomController() const { return Unbuilt(); }

}  // namespace Kalvora
