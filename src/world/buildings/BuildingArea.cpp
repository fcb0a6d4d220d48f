#include "world/buildings/BuildingArea.h"

#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<BuildingArea, NoConstructionArea> registered;

void BuildingArea::Describe(ClassBuilder<BuildingArea>& area) {
  area.Fields<&BuildingArea::entity, &BuildingArea::buildingType, &BuildingArea::snapBuildingObject,
              &BuildingArea::allowRotateInSocket>();
}

struct BuildingPreviews {
  int32_t count = 0;
  std::string builderId;
};

void BuildingArea::Awake() {
  if (!entity) entity = gameObject->GetComponentInParent<BuildingEntity>(true);
  if (!entity) return;
  gameObject->GetOrAddComponent<UnHittable>();
  OpenForBuilder();
}

// Enables the sockets of the builder's own buildings while there is a preview. Others can't be extended, and enabling
// theirs, thousands perhaps, would take a long frame each time.
void BuildingArea::OpenForBuilder() const {
  if (!entity || entity->IsBuildMode()) return;
  const auto& [count, builderId] = engine::App::Current().Shared<BuildingPreviews>();
  const bool isOpen = count > 0 && entity->IsCreator(builderId);
  const bool isBuilding = gameObject == entity->gameObject;  // then what is solid is the building itself
  for (engine::Collider* collider : gameObject->GetComponents<engine::Collider>())
    if (!isBuilding || collider->IsTrigger()) collider->SetEnabled(isOpen);
}
void BuildingArea::CountPreviews(int32_t more, const BasePlayerCharacterEntity* builder) {
  auto& previews = engine::App::Current().Shared<BuildingPreviews>();
  const bool wasOpen = previews.count > 0, isOpen = (previews.count += more) > 0;
  if (builder) previews.builderId = builder->Id();
  if (isOpen == wasOpen) return;
  for (const BuildingArea* area : engine::App::Current().scenes.FindAll<BuildingArea>()) area->OpenForBuilder();
}

struct NoConstructionAreas {
  std::vector<NoConstructionArea*> all;
};
static std::vector<NoConstructionArea*>& KeptFree() { return engine::App::Current().Shared<NoConstructionAreas>().all; }

bool NoConstructionArea::AnyOverlaps(const engine::Shape& shape) {
  return std::ranges::any_of(KeptFree(), [&](const NoConstructionArea* area) {
    return std::ranges::any_of(area->gameObject->GetComponents<engine::Collider>(),
                               [&](const engine::Collider* part) { return part->Overlaps(shape); });
  });
}

std::optional<Vector3> NoConstructionArea::WayOut(const Vector3& from) {
  constexpr float STEP = 3, MAX_DISTANCE = 150, HOUSE = 3;  // metres
  constexpr int WAYS = 16;
  for (float far = STEP; far < MAX_DISTANCE; far += STEP)
    for (int turned = 0; turned < WAYS; ++turned) {
      const Vector3 ahead = IsFlatWorld() ? Vector3::Up() : Vector3::Forward();
      const float angle = 360.0f / WAYS * static_cast<float>(turned);
      const Vector3 way =
          (IsFlatWorld() ? Quaternion::Euler(0, 0, -angle) : Quaternion::Euler(0, angle, 0)) * ahead * far;
      if (!AnyOverlaps(engine::Shape::Sphere(from + way, HOUSE))) return way;
    }
  return std::nullopt;
}

void NoConstructionArea::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }
void NoConstructionArea::OnEnable() { KeptFree().push_back(this); }
void NoConstructionArea::OnDisable() { std::erase(KeptFree(), this); }

}  // namespace Kalvora
