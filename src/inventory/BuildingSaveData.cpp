#include "inventory/BuildingSaveData.h"

#include "engine/data/Wire.h"
#include "engine/object/Hooks.h"

namespace Kalvora {

void BuildingSaveData::Serialize(ByteWriter& writer) const {
  BuildingSaveDataExtension::SerializeBuildingSaveData(*this, writer);
}
void BuildingSaveData::Deserialize(ByteReader& reader) {
  BuildingSaveDataExtension::DeserializeBuildingSaveData(*this, reader);
}

namespace BuildingSaveDataExtension {

static void Copy(const IBuildingSaveData& from, IBuildingSaveData& to) {
  to.SetId(from.Id());
  to.SetParentId(from.ParentId());
  to.SetEntityId(from.EntityId());
  to.SetCurrentHp(from.CurrentHp());
  to.SetRemainsLifeTime(from.RemainsLifeTime());
  to.SetIsLocked(from.IsLocked());
  to.SetLockPassword(from.LockPassword());
  to.SetCreatorId(from.CreatorId());
  to.SetCreatorName(from.CreatorName());
  to.SetExtraData(from.ExtraData());
  to.SetPosition(from.Position());
  to.SetRotation(from.Rotation());
}

IBuildingSaveData& CloneTo(const IBuildingSaveData& from, IBuildingSaveData& to) {
  Copy(from, to);
  engine::RunStaticHooks<Hooks>("CloneTo", from, to);
  return to;
}

void SerializeBuildingSaveData(const IBuildingSaveData& building, ByteWriter& writer) {
  BuildingSaveData record;
  Copy(building, record);
  std::apply([&](const auto&... field) { (engine::WriteWire(writer, field), ...); }, record.WireFields());
  engine::RunStaticHooks<Hooks>("SerializeBuildingSaveData", building, writer);
}

bool DeserializeBuildingSaveData(IBuildingSaveData& building, ByteReader& reader) {
  BuildingSaveData record;
  std::apply([&](auto&... field) { (engine::ReadWire(reader, field), ...); }, record.WireFields());
  if (reader.Failed()) return false;
  Copy(record, building);
  engine::RunStaticHooks<Hooks>("DeserializeBuildingSaveData", building, reader);
  return !reader.Failed();
}

}  // namespace BuildingSaveDataExtension

}  // namespace Kalvora
