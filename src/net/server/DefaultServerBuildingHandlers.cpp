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
  if (buildings_.Count() >= forgetAt_) {
    constexpr size_t FEW = 1000;
    OrderedMap<std::string, Ref<BuildingEntity>> standing;
    for (const auto& [each, other] : buildings_)
      if (other) standing[each] = other;
    buildings_ = std::move(standing);
    forgetAt_ = std::max(FEW, 2 * buildings_.Count());
  }
  buildings_[id] = &building;
  return true;
}
// Its place in the row stays for a while: to close it would cost a pass over all, and many may fall at once.
bool DefaultServerBuildingHandlers::RemoveBuilding(const std::string& id) {
  auto* found = buildings_.Find(id);
  return found && std::exchange(*found, nullptr);
}

}  // namespace Kalvora
