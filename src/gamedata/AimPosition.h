// Where an attack or skill is aimed: at a point, or from one along a direction. It travels with every shot.
//
//   type byte; unless None: position, three floats; for Direction: x, y, z as signed bytes in hundredths
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class AimPositionType : uint8_t { None, Position, Direction };

struct AimPosition {
  AimPositionType type = AimPositionType::None;
  Vector3 position;
  int8_t directionX = 0, directionY = 0, directionZ = 0;

  static AimPosition CreatePosition(const Vector3& position) { return {AimPositionType::Position, position}; }
  static AimPosition CreateDirection(const Vector3& position, const Vector3& direction);
  Vector3 Direction() const { return {directionX / 100.0f, directionY / 100.0f, directionZ / 100.0f}; }

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

// A hit box that a shot has touched: its entity, and which of the entity's it is. Each of them is hurt apart.
struct DamageHitObjectInfo {
  uint32_t objectId = 0;
  int32_t hitBoxIndex = 0;

  bool operator==(const DamageHitObjectInfo&) const = default;
  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

}  // namespace Kalvora

template <>
struct std::hash<Kalvora::DamageHitObjectInfo> {
  size_t operator()(const Kalvora::DamageHitObjectInfo& info) const {
    return info.objectId * size_t{31} + static_cast<size_t>(info.hitBoxIndex);
  }
};
