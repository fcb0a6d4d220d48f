// Which way and how far: aiming, facing and bounds, in three dimensions and in two.
#pragma once

#include <initializer_list>

#include "core/MovementState.h"
#include "core/Names.h"

namespace Kalvora {

enum class DirectionType2D : uint8_t {
  Down = 1,
  Up = 2,
  Left = 4,
  Right = 8,
  DownLeft = 5,
  DownRight = 9,
  UpLeft = 6,
  UpRight = 10
};

bool IsFlatWorld();                       // the game has two dimensions: x, and y upwards on the screen
Vector3 AlongGround(float x, float far);  // a way over the ground: x and z, in a flat world x and y
// The ground, a tree or a building. What belongs to `but` is none. The radius is of what would fly from here to there.
bool IsWallBetween(const Vector3& from, const Vector3& to, std::initializer_list<const GameObject*> but = {},
                   float radius = 0);
// As between two storeys: both points have it above or below them. From its edge one reaches down.
bool IsFloorBetween(const Vector3& one, const Vector3& other);

class GameplayUtils {
 public:
  // What a ray from the camera through the cursor points at.
  static Vector3 CursorWorldPosition(const engine::Ray& cursor, float distance);
  static Vector3 ClampPosition(const Vector3& center, const Vector3& position, float distance);
  static Vector3 GetDirectionByAxes(const engine::Transform& camera, float xAxis, float yAxis);
  static DirectionType2D GetDirectionTypeByVector2(const Vector2& direction);
  static MovementState GetMovementStateByDirection(const Vector3& moveDirection, const Vector3& entityForward);
  static MovementState GetStraightlyMovementStateByDirection(const Vector3& moveDirection,
                                                             const Vector3& entityForward);
  static engine::Bounds MakeLocalBoundsByCollider(const GameObject& object);  // around where the object stands
  static float BoundsDistance(const engine::Bounds& a, const engine::Bounds& b);
  static float BoundsDistance(const engine::Bounds& a, const Vector3& point);
};

}  // namespace Kalvora
