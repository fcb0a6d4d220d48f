#include "gamedata/AimPosition.h"

namespace Kalvora {

AimPosition AimPosition::CreateDirection(const Vector3& position, const Vector3& direction) {
  const auto hundredths = [](float part) { return engine::TruncateTo<int8_t>(part * 100); };
  return {AimPositionType::Direction, position, hundredths(direction.x), hundredths(direction.y),
          hundredths(direction.z)};
}

void AimPosition::Serialize(ByteWriter& writer) const {
  writer.Write(type);
  if (type == AimPositionType::None) return;
  writer.Write(position);
  if (type == AimPositionType::Direction) writer.Write(directionX), writer.Write(directionY), writer.Write(directionZ);
}

void AimPosition::Deserialize(ByteReader& reader) {
  *this = {};
  type = reader.Read<AimPositionType>();
  if (type == AimPositionType::None) return;
  position = reader.ReadVector3();
  if (type == AimPositionType::Direction) {
    directionX = reader.Read<int8_t>();
    directionY = reader.Read<int8_t>();
    directionZ = reader.Read<int8_t>();
  }
}

void DamageHitObjectInfo::Serialize(ByteWriter& writer) const {
  writer.WritePackedUInt(objectId);
  writer.WritePackedInt(hitBoxIndex);
}

void DamageHitObjectInfo::Deserialize(ByteReader& reader) {
  objectId = reader.ReadPackedUInt();
  hitBoxIndex = reader.ReadPackedInt();
}

}  // namespace Kalvora
