// How something moves: flags that travel with it, and the way it carries itself.
#pragma once

#include <cstdint>

namespace Kalvora {

enum class MovementState : uint8_t {
  None = 0,
  Forward = 1,
  Backward = 2,
  Left = 4,
  Right = 8,
  IsGrounded = 16,
  IsUnderWater = 32,
  IsJump = 64
};
constexpr MovementState operator|(MovementState a, MovementState b) {
  return static_cast<MovementState>(static_cast<uint8_t>(a) | static_cast<uint8_t>(b));
}
constexpr MovementState operator&(MovementState a, MovementState b) {
  return static_cast<MovementState>(static_cast<uint8_t>(a) & static_cast<uint8_t>(b));
}
constexpr bool Has(MovementState state, MovementState flag) { return (state & flag) == flag; }

inline constexpr MovementState ALL_DIRECTIONS =
    MovementState::Forward | MovementState::Backward | MovementState::Left | MovementState::Right;
constexpr bool HasDirection(MovementState state) { return (state & ALL_DIRECTIONS) != MovementState::None; }

enum class ExtraMovementState : uint8_t { None, IsSprinting, IsWalking, IsCrouching, IsCrawling };

}  // namespace Kalvora
