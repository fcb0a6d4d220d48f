// What players raise with their points, pay with besides gold, and belong to.
#pragma once

#include "core/BaseGameData.h"
#include "core/CharacterStats.h"
#include "core/Names.h"

namespace Kalvora {

class Attribute : public Described<Attribute, BaseGameData> {
 public:
  static void Describe(ClassBuilder<Attribute>& attribute);
  CharacterStats statsIncreaseEachLevel;  // what one point gives
  int16_t maxAmount = 0;                  // the most points; 0 or less: no limit

  bool CanIncreaseAmount(const IPlayerCharacterData& character, int16_t amount, UITextKeys& gameMessage,
                         bool checkStatPoint = true) const;
};

class Currency : public Described<Currency, BaseGameData> {};
class Faction : public Described<Faction, BaseGameData> {};
class CharacterRace : public Described<CharacterRace, BaseGameData> {};
class VehicleType : public Described<VehicleType, BaseGameData> {};

}  // namespace Kalvora
