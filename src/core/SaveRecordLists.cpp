#include "core/SaveRecordLists.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

void SerializationInfoExtension::AddListValue(engine::SaveRecord& record, const std::string& name,
                                              const std::vector<engine::SaveValue>& list) {
  Unbuilt();
}
std::vector<engine::SaveValue> SerializationInfoExtension::GetListValue(const engine::SaveRecord& record,
                                                                        const std::string& name) {
  return Unbuilt();
}
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const Color& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const Quaternion& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const Vector2& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const Vector3& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const engine::Vector2Int& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const engine::Vector3Int& value) { return Unbuilt(); }
std::shared_ptr<engine::SaveRecord> EngineValueRecords::Write(const engine::Vector4& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, Color& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, Quaternion& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, Vector2& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, Vector3& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, engine::Vector2Int& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, engine::Vector3Int& value) { return Unbuilt(); }
bool EngineValueRecords::Read(const engine::SaveRecord& record, engine::Vector4& value) { return Unbuilt(); }

}  // namespace Kalvora
