#include "engine/base/Log.h"
#include "online/database/DatabaseStore.h"
#include "online/database/StoredRecords.h"

namespace Kalvora::MMO {

void DatabaseStore::SaveBuilding(const std::string& mapName, const BuildingSaveData& building) {
  if (mapName.empty() || building.id.empty()) throw StoreRefusal("a building without an id or a map can't be saved");
  Run("REPLACE INTO buildings (mapName, id, data) VALUES (?, ?, ?)", {mapName, building.id, Pack(building)});
}
void DatabaseStore::RemoveBuilding(const std::string& mapName, const std::string& buildingId) {
  if (Run("DELETE FROM buildings WHERE mapName = ? AND id = ?", {mapName, buildingId}).changedRows > 0)
    Run("DELETE FROM storages WHERE storageType = ? AND ownerId = ?",
        {static_cast<int>(StorageType::Building), buildingId});
}

BuildingResp DatabaseStore::CreateBuilding(const CreateBuildingReq& asked) {
  if (Run("SELECT id FROM buildings WHERE mapName = ? AND id = ?", {asked.MapName, asked.BuildingData.id}).HasRows())
    throw StoreRefusal("this building stands already");
  SaveBuilding(asked.MapName, asked.BuildingData);
  return {asked.BuildingData};
}
BuildingResp DatabaseStore::UpdateBuilding(const UpdateBuildingReq& asked) {
  Change("building", "UPDATE buildings SET data = ? WHERE mapName = ? AND id = ?",
         {Pack(asked.BuildingData), asked.MapName, asked.BuildingData.id});
  return {asked.BuildingData};
}
DatabaseStore::EmptyMessage DatabaseStore::DeleteBuilding(const DeleteBuildingReq& asked) {
  RemoveBuilding(asked.MapName, asked.BuildingId);
  return {};
}

BuildingsResp DatabaseStore::ReadBuildings(const ReadBuildingsReq& asked) {
  BuildingsResp answer;
  for (RowsReader rows = Run("SELECT id, data FROM buildings WHERE mapName = ?", {asked.MapName}); rows.Read();) {
    if (Unpack(rows.GetBlob("data"), answer.List.emplace_back())) continue;
    answer.List.pop_back();  // without the damaged one, the map still has its other buildings
    engine::LogError("Database", engine::Str("the record of building ", rows.GetString("id"), " is damaged"));
  }
  return answer;
}

}  // namespace Kalvora::MMO
