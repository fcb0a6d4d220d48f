// Where a launch begins and where it goes.
#pragma once

#include "gamedata/DamageInfo.h"

namespace Kalvora {

struct DamagePose {
  Vector3 position, direction;
  Quaternion rotation;
};

namespace DamageInfoExtensions {

// How far a shot may begin at most from where this program sees its weapon: an honest player's own program is ahead by
// what its character runs in a second, on the worst line. What says to begin farther off begins at the weapon.
constexpr float MAX_ORIGIN_DISTANCE = 5;

DamagePose GetDamagePositionAndRotation(const IDamageInfo& damageInfo, const BaseCharacterEntity& attacker,
                                        bool isLeftHand, const AimPosition& aimPosition, const Vector3& stagger);
Quaternion GetDamageRotation2D(const Vector2& aimDirection);
Quaternion GetDamageRotation3D(const Vector3& damagePosition, const Vector3& aimPosition, const Vector3& stagger);

// Whether shots and missiles go through an object: dropped items, mere effects, water, the light of a gate, and what
// says so itself.
bool IsPassable(const GameObject& object);
// Whether the rider sits on it: the own mount can't be hit.
bool IsRiddenBy(const GameObject& object, const BaseGameEntity& rider);

}  // namespace DamageInfoExtensions
}  // namespace Kalvora
