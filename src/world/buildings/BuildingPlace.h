// Checks whether a building may stand at a place. The client does so for its preview (BuildingEntity_Preview.cpp); the
// server checks again, since a modified client may send any place.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct BuildingPlace {
  const BuildingEntity& building;  // its template
  const BasePlayerCharacterEntity& player;
  const BuildingEntity* parent;  // what carries it, or null
  Vector3 position;
  Quaternion rotation;

  bool IsWithinReach() const;
  bool IsFree() const { return !IsKeptFree() && !IsTaken() && !IsDoubled() && !WouldMoveCharacter(); }
  // Upright, or as the socket does that carries it. What is a little off is put right. False: it leans.
  bool StandUpright();

 private:
  bool IsKeptFree() const;          // where people arrive, trade and go through portals
  bool IsTaken() const;             // by another building
  bool IsDoubled() const;           // by one of its kind, or that fits where it does
  bool WouldMoveCharacter() const;  // a character or a horse would be inside, or lifted

  Vector3 InTemplate(const Vector3& point) const;
};

}  // namespace Kalvora
