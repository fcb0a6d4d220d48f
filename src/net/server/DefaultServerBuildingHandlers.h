// The buildings that stand on this server, by their ids.
#pragma once

#include "engine/object/Component.h"
#include "net/server/ServerUsers.h"

namespace Kalvora {

class DefaultServerBuildingHandlers : public Described<DefaultServerBuildingHandlers, Component>,
                                      public IServerBuildingHandlers {
 public:
  int32_t BuildingsCount() const override { return static_cast<int32_t>(GetBuildings().size()); }
  std::vector<BuildingEntity*> GetBuildings() const override;
  BuildingEntity* TryGetBuilding(const std::string& id) const override;
  bool AddBuilding(const std::string& id, BuildingEntity& building) override;
  bool RemoveBuilding(const std::string& id) override;
  void ClearBuildings() override { buildings_.Clear(); }

 private:
  OrderedMap<std::string, Ref<BuildingEntity>> buildings_;  // with null for some that are no more
  size_t forgetAt_ = 0;
};

}  // namespace Kalvora
