#include "gamedata/Attributes.h"

#include "character/IPlayerCharacterData.h"
#include "core/CharacterStats.h"
#include "core/localisation/UITextKeys.h"

namespace Kalvora {

static const engine::Register<Attribute, Currency, Faction, CharacterRace, VehicleType> registered;

void Attribute::Describe(ClassBuilder<Attribute>& attribute) {
  attribute.Fields<&Attribute::statsIncreaseEachLevel, &Attribute::maxAmount>();
}

bool Attribute::CanIncreaseAmount(const IPlayerCharacterData& character, int16_t amount, UITextKeys& gameMessage,
                                  bool checkStatPoint) const {
  gameMessage = UITextKeys::NONE;
  if (maxAmount > 0 && amount >= maxAmount) gameMessage = UITextKeys::UI_ERROR_ATTRIBUTE_REACHED_MAX_AMOUNT;
  else if (checkStatPoint && character.StatPoint() <= 0) gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_STAT_POINT;
  return gameMessage == UITextKeys::NONE;
}

}  // namespace Kalvora
