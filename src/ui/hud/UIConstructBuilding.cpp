#include "ui/hud/UIConstructBuilding.h"

#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/FillWidgets.h"
#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

static const engine::Register<UIConstructBuilding> registered;

void UIConstructBuilding::Describe(ClassBuilder<UIConstructBuilding>& bar) {
  bar.Fields<&UIConstructBuilding::textTitle, &UIConstructBuilding::buttonConfirm>()
      .Methods<&UIConstructBuilding::OnClickConfirmBuild, &UIConstructBuilding::OnClickCancelBuild>();
}

static const BuildingEntity* PlacedBuilding() {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller ? controller->ConstructingBuildingEntity() : nullptr;
}

void UIConstructBuilding::Show() {
  if (PlacedBuilding()) UIBase::Show();
}
void UIConstructBuilding::OnEnable() {
  if (const BuildingEntity* building = PlacedBuilding()) WriteText(textTitle, building->Title());
}
void UIConstructBuilding::Update() {
  const BuildingEntity* building = PlacedBuilding();
  if (buttonConfirm) buttonConfirm->SetInteractable(building && building->CanBuild());
}

void UIConstructBuilding::OnClickConfirmBuild() {
  if (BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton())
    controller->ConfirmBuild();
  if (!PlacedBuilding()) Hide();
}
void UIConstructBuilding::OnClickCancelBuild() {
  if (BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton()) controller->CancelBuild();
  Hide();
}

}  // namespace Kalvora
