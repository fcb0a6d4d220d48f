#include "net/server/DefaultServerBuildingHandlers.h"

#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

static const engine::Register<DefaultServerBuildingHandlers> registered;

std::vector<BuildingEntity*> DefaultServerBuildingHandlers::GetBuildings() const {
  std::vector<BuildingEntity*> standing;
  for (const auto& [id, building] : buildings_)
    if (building) standing.push_back(building);
  return standing;
}
BuildingEntity* DefaultServerBuildingHandlers::TryGetBuilding(const std::string& id) const {
  const auto* found = buildings_.Find(id);
  return found ? found->Get() : nullptr;
}
bool DefaultServerBuildingHandlers::AddBuilding(const std::string& id, BuildingEntity& building) {
  if (TryGetBuilding(id)) return false;
  buildings_[id] = &building;
  return true;
}

}  // namespace Kalvora
