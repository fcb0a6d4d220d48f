#include "ui/hud/UIConstructBuilding.h"

#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/FillWidgets.h"
#include "world/buildings/BuildingEntity.h"
#include "world/buildings/BuildingMaterial.h"

namespace Kalvora {

static const engine::Register<UIConstructBuilding, UIWhyNotHere> registered;

void UIConstructBuilding::Describe(ClassBuilder<UIConstructBuilding>& bar) {
  bar.Fields<&UIConstructBuilding::textTitle, &UIConstructBuilding::buttonConfirm>()
      .Methods<&UIConstructBuilding::OnClickConfirmBuild, &UIConstructBuilding::OnClickCancelBuild>();
}

void UIWhyNotHere::Describe(ClassBuilder<UIWhyNotHere>& hint) { hint.Fields<&UIWhyNotHere::text>(); }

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
// Where one of its kind has just been built, the preview isn't shown: nothing has gone wrong there.
static bool IsSeen(const BuildingEntity& preview) {
  const auto* part = preview.gameObject->GetComponentInChildren<BuildingMaterial>();
  return !part || !part->meshRenderer || part->meshRenderer->IsEnabled();
}

void UIWhyNotHere::Update() {
  const BuildingEntity* building = PlacedBuilding();
  const UITextKeys whyNot = building && IsSeen(*building) ? building->WhyNotHere() : UITextKeys::NONE;
  if (std::exchange(shown_, whyNot) == whyNot || !text) return;
  WriteTextOrHide(text, whyNot == UITextKeys::NONE ? std::string() : LanguageManager::GetText(whyNot));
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
