// Whether an attack reaches its target from where the attacker stands: one answer for heroes, monsters and companions.
// Code that decides where to stand asks here; whether a blow meets is decided where it falls
// (gamedata/DamageInfo_Launch.cpp).
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class DamageType : uint8_t;

// From how far a blow of this reach meets it: nearer when it strolls, for it walks on until the blow falls.
float StrikeDistance(const BaseGameEntity& target, float reach);

// Whether something stands between them: for a blow a wall or a floor, for a shot that begins there also a trunk, a
// fence or a hump of the ground. The radius is of what has to fly past.
bool IsAttackBarred(const BaseCharacterEntity& attacker, const Vector3& from, const DamageableEntity& target,
                    DamageType type, float radius);

}  // namespace Kalvora
