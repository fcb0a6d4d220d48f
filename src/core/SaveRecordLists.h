// How save files hold lists and the engine's values, as named members: "skills_Count", "skills_[0]", "skills_[1]" ...
#pragma once

#include "core/Names.h"
#include "engine/data/SaveRecords.h"

namespace Kalvora {

class SerializationInfoExtension {
 public:
  static void AddListValue(engine::SaveRecord& record, const std::string& name, const std::vector<engine::SaveValue>& list);
  static std::vector<engine::SaveValue> GetListValue(const engine::SaveRecord& record, const std::string& name);
};

// Vectors, rotations and colours as records of numbers.
class EngineValueRecords {
 public:
  static std::shared_ptr<engine::SaveRecord> Write(const Color& value);
  static std::shared_ptr<engine::SaveRecord> Write(const Quaternion& value);
  static std::shared_ptr<engine::SaveRecord> Write(const Vector2& value);
  static std::shared_ptr<engine::SaveRecord> Write(const Vector3& value);
  static std::shared_ptr<engine::SaveRecord> Write(const engine::Vector2Int& value);
  static std::shared_ptr<engine::SaveRecord> Write(const engine::Vector3Int& value);
  static std::shared_ptr<engine::SaveRecord> Write(const engine::Vector4& value);
  // False leaves the value as it is: the record lacks a member.
  static bool Read(const engine::SaveRecord& record, Color& value);
  static bool Read(const engine::SaveRecord& record, Quaternion& value);
  static bool Read(const engine::SaveRecord& record, Vector2& value);
  static bool Read(const engine::SaveRecord& record, Vector3& value);
  static bool Read(const engine::SaveRecord& record, engine::Vector2Int& value);
  static bool Read(const engine::SaveRecord& record, engine::Vector3Int& value);
  static bool Read(const engine::SaveRecord& record, engine::Vector4& value);
};

}  // namespace Kalvora
