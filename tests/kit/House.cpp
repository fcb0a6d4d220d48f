#include "tests/kit/House.h"

#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/BuildingPlace.h"
#include "world/buildings/DoorEntity.h"

using namespace Kalvora;

static constexpr float HALF_ROOM = HousePlan::ROOM / 2;

// ---------------------------------------------------------------- where it stands

std::optional<float> LandAt(float x, float z) {
  constexpr float HIGH = 100;
  engine::PhysicsHit hits[32];
  const size_t count = engine::Physics3D().RaycastAll({x, HIGH, z}, Vector3::Down(), 2 * HIGH, hits);
  for (const engine::PhysicsHit& hit : std::span(hits, count))
    if (engine::Cast<engine::TerrainCollider>(hit.collider.Get())) return hit.point.y;
  return std::nullopt;
}

House::Site House::FindSite(const HousePlan& plan, const Vector3& middle, float turned, bool isInHill) {
  Site site{middle, turned};
  const engine::Quaternion turn = engine::Quaternion::Euler(0, turned, 0);
  std::vector<Vector3> rooms = plan.GroundFloor();
  for (const Vector3& room : rooms) site.place -= turn * room / static_cast<float>(rooms.size());
  if (isInHill) rooms.resize(1);
  site.place.y = -INFINITY;
  for (const Vector3& room : rooms)
    for (const float x : {-HALF_ROOM, 0.0f, HALF_ROOM})
      for (const float z : {-HALF_ROOM, 0.0f, HALF_ROOM}) {
        const Vector3 corner = site.place + turn * (room + Vector3{x, 0, z});
        site.place.y = std::max(site.place.y, LandAt(corner.x, corner.z).value_or(0));
      }
  return site;
}

// ---------------------------------------------------------------- as it stands

House::House(GamePlayer& owner, const HousePlan& plan, const Site& site)
    : owner_(owner),
      site_(site),
      turn_(engine::Quaternion::Euler(0, site.turned, 0)),
      plan_(plan),
      stands_(plan.parts.size()) {
  owner_.game.Run([&] {
    for (size_t i = 0; i < plan_.parts.size(); ++i) stands_[i] = Stand(plan_.parts[i], static_cast<int>(i));
  });
}

std::string House::IdOf(int part) const {
  return engine::Str("house at ", site_.place.x, ' ', site_.place.z, ", part ", part);
}

bool House::Stand(const HousePart& part, int number) {
  constexpr float NEAR_LAND = 0.3f;  // metres
  const Vector3 place = At(part.place);
  if (part.on >= 0 ? !stands_[static_cast<size_t>(part.on)]
                   : part.name == "Stairs" && std::abs(LandAt(place.x, place.z).value_or(0) - place.y) > NEAR_LAND)
    return false;
  BuildingSaveData building;
  building.id = IdOf(number);
  if (part.on >= 0) building.parentId = IdOf(part.on);
  building.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/" + part.name));
  building.currentHp = 300;
  building.position = place;
  building.rotation = engine::Quaternion::Euler(0, site_.turned + part.turned, 0);
  building.creatorId = owner_.Hero().Id();
  const auto standing = GameInstance::ServerBuildingHandlers()->GetBuildings();
  const auto parent =
      std::ranges::find(standing, building.parentId, [](const BuildingEntity* each) { return each->Id(); });
  const Ref<BuildingEntity> model = GameInstance::BuildingEntities().Get(building.entityId);
  const BuildingPlace planned{*model, owner_.Hero(), parent == standing.end() ? nullptr : *parent, building.position,
                              building.rotation};
  if (!planned.IsFree()) return false;
  auto* made = dynamic_cast<BuildingEntity*>(DadEzuNetworkManager::Singleton()->CreateBuildingEntity(building, true));
  if (auto* door = dynamic_cast<DoorEntity*>(made); door && part.isOpen) door->SetIsOpen(true);
  return made != nullptr;
}

void House::Remove() {
  owner_.game.Run([&] {
    const auto standing = GameInstance::ServerBuildingHandlers()->GetBuildings();
    for (BuildingEntity* each : std::vector(standing.begin(), standing.end())) each->NetworkDestroy();
  });
}

std::string House::Change(Dice& dice) {
  return owner_.game.Run([&]() -> std::string {
    const std::vector<BuildingEntity*> doors = Find("Door");
    if (!doors.empty() && dice.OneIn(3)) {
      for (BuildingEntity* each : doors) {
        auto& door = dynamic_cast<DoorEntity&>(*each);
        door.SetIsOpen(!door.IsOpen());
      }
      return "doors open and shut";
    }
    const auto any = static_cast<size_t>(dice.Any(0, static_cast<int>(plan_.parts.size()) - 1));
    if (plan_.parts[any].name == "Floor" && stands_[any]) {
      for (const float side : {0.0f, 90.0f, 180.0f, 270.0f}) {
        const Vector3 edge = engine::Quaternion::Euler(0, side, 0) * Vector3{0, 0, HALF_ROOM};
        plan_.parts.push_back({"Wall", plan_.parts[any].place + edge, side, static_cast<int>(any)});
        stands_.push_back(Stand(plan_.parts.back(), static_cast<int>(plan_.parts.size()) - 1));
        if (stands_.back()) return "a wall is built";
      }
    }
    const std::vector<BuildingEntity*> standing = GameInstance::ServerBuildingHandlers()->GetBuildings();
    if (standing.empty()) return "nothing is left";
    BuildingEntity& part = *dice.AnyOf(standing);
    part.Destroy();
    return part.gameObject->name + " torn down";
  });
}

Vector3 House::Middle() const {
  const std::vector<Vector3> rooms = plan_.GroundFloor();
  Vector3 middle;
  for (const Vector3& room : rooms) middle += room / static_cast<float>(rooms.size());
  return At({std::round(middle.x), 0, std::round(middle.z)});  // steps of half a metre from there lead through doorways
}

Footing House::FindFooting(float reach) const {
  const Vector3 corner = At({-4, 0, -4});
  const Vector3 start{corner.x, LandAt(corner.x, corner.z).value_or(0), corner.z};
  return Footing({.start = start, .middle = Middle(), .turned = site_.turned, .reach = reach});
}

std::vector<BuildingEntity*> House::Find(const std::string& name) const {
  return owner_.game.Run([&] {
    std::vector<BuildingEntity*> found;
    for (BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
      if (each->gameObject->name == name) found.push_back(each);
    return found;
  });
}

bool House::IsFloor(const Vector3& feet) {
  constexpr float KNEE = 0.5f;  // metres
  engine::PhysicsHit below;
  return engine::Physics3D().Raycast(feet + Vector3{0, KNEE, 0}, Vector3::Down(), 2 * KNEE, below,
                                     {.triggers = engine::QueryTriggers::Ignore}) &&
         below.Object()->GetComponentInParent<BuildingEntity>();
}

std::string House::Text() const {
  std::string text =
      engine::Str("at {", site_.place.x, ", ", site_.place.y, ", ", site_.place.z, "}, turned ", site_.turned, ":");
  for (size_t i = 0; i < plan_.parts.size(); ++i) {
    const auto& [name, place, turned, on, isOpen] = plan_.parts[i];
    if (stands_[i])
      text += engine::Str(" {\"", name, "\", {", place.x, ", ", place.y, ", ", place.z, "}, ", turned,
                          isOpen ? ", open" : "", "},");
  }
  return text;
}
