#include "entities/RoundCorners.h"

#include <algorithm>

#include "entities/BaseGameEntity.h"

namespace Kalvora {

bool ReachesRoundCorners(const BaseGameEntity& character, const Vector3& hands, const Vector3& target,
                         const std::function<bool(const Vector3& from, const Vector3& to)>& isFree) {
  constexpr float AROUND[] = {0.15f, 0.5f};  // metres: through a gap in a wall, past a corner
  constexpr Vector3 SIDES[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, 1, 0}, {0, -1, 0}};
  if (isFree(hands, target)) return true;
  const auto isFreeFrom = [&](const Vector3& place) { return isFree(hands, place) && isFree(place, target); };
  return character.IsOwnerRemote() && std::ranges::any_of(AROUND, [&](float metres) {
           return std::ranges::any_of(SIDES, [&](const Vector3& side) { return isFreeFrom(hands + side * metres); });
         });
}

}  // namespace Kalvora
