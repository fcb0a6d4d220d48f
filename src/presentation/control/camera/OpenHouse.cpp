#include "presentation/control/camera/OpenHouse.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/Collider.h"
#include "engine/view/Renderer.h"
#include "entities/PhysicFunctions.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/FollowCamera.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<OpenHouse> registered;

bool OpenHouse::IsHidden(const GameObject& part) {
  const auto* renderer = part.GetComponent<engine::Renderer>();
  return renderer && renderer->IsForcedOff();
}

// What carries the next storey above the hero, or his roof: how high it lies.
static std::optional<float> FindCeiling(const BasePlayerCharacterEntity& hero) {
  constexpr float HEAD = 1.5f, HIGHEST = 10;  // metres
  const Vector3 feet = hero.transform->Position();
  for (const engine::PhysicsHit& hit : hero.FindPhysicFunctions().Raycast(
           feet + Vector3{0, HEAD, 0}, Vector3::Up(), HIGHEST, GameInstance::Singleton()->buildingLayer.Mask())) {
    const auto* part = hit.Object()->GetComponentInParent<BuildingEntity>();
    if (part && !part->IsBuildMode() && part->Position().y > feet.y + HEAD) return part->Position().y;
  }
  return std::nullopt;
}

// Doors stay: one has to open them to get out, and the camera looks past open ones.
static bool IsWallBefore(const BuildingEntity& part, const Vector3& eye, const Vector3& hero) {
  constexpr float HIGH = 2, THICK = 0.5f;  // metres: lower things don't hide him, and stairs lead somewhere
  const auto* shape = part.gameObject->GetComponentInChildren<engine::Collider>();
  if (part.Activatable() || !shape) return false;
  const Vector3 size = shape->UnrotatedBounds().size;
  const auto side = [&](const Vector3& from) { return Dot(from - part.Position(), part.transform->Forward()); };
  return size.y > HIGH && size.z < THICK && side(eye) * side(hero) < 0;
}

std::vector<BuildingEntity*> OpenHouse::FindInTheWay() const {
  constexpr float HOUSE = 12;     // metres around the hero
  constexpr float MARGIN = 0.2f;  // metres: or it would come and go with each step
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  const auto* camera = gameObject->GetComponent<FollowCamera>();
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  if (!hero || !camera || !controller || IsFlatWorld()) return {};
  // Whoever holds a wall or a roof must see where there is none yet.
  const BuildingEntity* held = controller->ConstructingBuildingEntity();
  const std::optional<float> ceiling = held && !held->canBuildOnAnySurface ? std::nullopt : FindCeiling(*hero);
  const Vector3 eye = camera->PlaceWithoutWalls();
  if (!ceiling || eye.y < *ceiling + (hidden_.empty() ? MARGIN : -MARGIN)) return {};
  const Vector3 here = hero->transform->Position();
  std::vector<BuildingEntity*> parts = hero->FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
      here, HOUSE, GameInstance::Singleton()->buildingLayer.Mask());
  std::erase_if(parts, [&](const BuildingEntity* part) {
    return part->IsBuildMode() || (part->Position().y < *ceiling - MARGIN && !IsWallBefore(*part, eye, here));
  });
  return parts;
}

void OpenHouse::LateUpdate() {
  constexpr double EVERY = 0.1;  // seconds
  const double now = engine::App::Current().time.unscaledTime;
  if (now < looksAgainAt_) return;
  looksAgainAt_ = now + EVERY;
  std::vector<Ref<engine::Renderer>> parts;
  for (const BuildingEntity* part : FindInTheWay())
    for (engine::Renderer* renderer : part->gameObject->GetComponentsInChildren<engine::Renderer>())
      parts.emplace_back(renderer);
  Hide(std::move(parts));
}

void OpenHouse::Hide(std::vector<Ref<engine::Renderer>> parts) {
  for (const Ref<engine::Renderer>& part : hidden_)
    if (part && std::ranges::find(parts, part) == parts.end()) part->SetForcedOff(false);
  for (const Ref<engine::Renderer>& part : parts) part->SetForcedOff(true);
  hidden_ = std::move(parts);
}

}  // namespace Kalvora
