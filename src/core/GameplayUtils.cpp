#include "core/GameplayUtils.h"

#include "core/Unbuilt.h"
#include "entities/MovementState.h"

namespace Kalvora {

Vector3 GameplayUtils::ClampPosition(const Vector3& center, const Vector3& position, float distance) {
  return Unbuilt();
}
Vector3 GameplayUtils::GetDirectionByAxes(const engine::Transform& camera, float xAxis, float yAxis) {
  return Unbuilt();
}
DirectionType2D GameplayUtils::GetDirectionTypeByVector2(const Vector2& direction) { return Unbuilt(); }
MovementState GameplayUtils::GetMovementStateByDirection(const Vector3& moveDirection, const Vector3& entityForward) {
  return Unbuilt();
}
MovementState GameplayUtils::GetStraightlyMovementStateByDirection(const Vector3& moveDirection,
                                                                   const Vector3& entityForward) {
  return Unbuilt();
}
float GameplayUtils::BoundsDistance(const engine::Bounds& a, const engine::Bounds& b) { return Unbuilt(); }
float GameplayUtils::BoundsDistance(const engine::Bounds& a, const Vector3& point) { return Unbuilt(); }

}  // namespace Kalvora
