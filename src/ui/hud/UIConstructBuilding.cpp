#include "ui/hud/UIConstructBuilding.h"

#include "core/GameplayUtils.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Rectangle.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/FillWidgets.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/player/BasePlayerCharacterEntity.h"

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
void UIConstructBuilding::ShowTitle() {
  if (const BuildingEntity* building = PlacedBuilding()) WriteText(textTitle, building->Title());
}
void UIConstructBuilding::OnEnable() {
  ShowTitle();
  asksAbout_.reset();
  LeavePlaceFree();
}

// Players say yes by a second click on the place. A button that lies there would take it.
void UIConstructBuilding::LeavePlaceFree() {
  const BuildingEntity* building = PlacedBuilding();
  if (!building || InputManager::IsMobileInput() || asksAbout_ == building->Position()) return;
  asksAbout_ = building->Position();
  const engine::Input& input = engine::Input::Current();
  const bool isPlaceHigh = input.PointerPosition().y > static_cast<float>(input.screenHeight) / 2;
  auto* rectangle = gameObject->GetComponent<engine::Rectangle>();
  rectangle->SetAnchor(*engine::Anchor::Named(isPlaceHigh ? "bottom" : "top"), rectangle->margins);
}

void UIConstructBuilding::Update() {
  if (language_.HasChanged()) ShowTitle();
  LeavePlaceFree();
  const BuildingEntity* building = PlacedBuilding();
  if (buttonConfirm) buttonConfirm->SetInteractable(building && building->CanBuild());
}
// Where one of its kind has just been built, the preview isn't shown: nothing has gone wrong there.
static bool IsSeen(const BuildingEntity& preview) {
  const auto* part = preview.gameObject->GetComponentInChildren<BuildingMaterial>();
  return !part || !part->meshRenderer || part->meshRenderer->IsEnabled();
}

std::string UIWhyNotHere::WayOut(const Vector3& here) {
  constexpr float STEP = 2;  // metres
  constexpr int COMPASS = 8;
  if (askedFrom_ && Distance(*askedFrom_, here) < STEP) return wayOut_;
  askedFrom_ = here;
  wayOut_.clear();
  const std::optional<Vector3> way = NoConstructionArea::WayOut(here);
  if (!way) return {};
  const float turned = std::atan2(way->x, IsFlatWorld() ? way->y : way->z) * engine::RAD_TO_DEG / 360 * COMPASS;
  const auto names = engine::Split(LanguageManager::GetText("UI_LABEL_COMPASS"), '|');
  if (names.size() == COMPASS)
    wayOut_ =
        engine::Format(LanguageManager::GetText("UI_LABEL_WHERE_ONE_MAY_BUILD"), engine::RoundToInt(way->Magnitude()),
                       names[(engine::RoundToInt(turned) + COMPASS) % COMPASS]);
  return wayOut_;
}

void UIWhyNotHere::Update() {
  const BuildingEntity* building = PlacedBuilding();
  if (building && std::exchange(kind_, building->EntityId()) != building->EntityId()) {
    gameObject->SetActive(false);
    gameObject->SetActive(true);
  }
  constexpr double JUST_BUILT_SECONDS = 0.5;  // by fingers, it stays there longer when no other place is free
  const double now = engine::App::Current().time.unscaledTime;
  const bool isSeen = building && IsSeen(*building);
  if (!building || isSeen || !InputManager::IsMobileInput()) seenAt_ = now;
  const bool isRefused = isSeen || now - seenAt_ > JUST_BUILT_SECONDS;
  const UITextKeys whyNot = isRefused ? building->PlacementError() : UITextKeys::NONE;
  std::string words = whyNot == UITextKeys::NONE ? std::string() : LanguageManager::GetText(whyNot);
  if (const std::string name = whyNot == UITextKeys::UI_ERROR_PLACE_IS_TAKEN ? building->NameInTheWay() : "";
      !name.empty())
    words = engine::Format(LanguageManager::GetText("UI_LABEL_IN_THE_WAY", "In the way: {0}"), name);
  if (whyNot == UITextKeys::UI_ERROR_PLACE_IS_KEPT_FREE) words += '\n' + WayOut(building->Position());
  if (words == shown_ || !text) return;
  WriteTextOrHide(text, shown_ = std::move(words));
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
