#include "gamedata/Attributes.h"

#include "character/CharacterStats.h"
#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<Attribute> registered;

void Attribute::Describe(ClassBuilder<Attribute>& attribute) {
  attribute.Fields<&Attribute::statsIncreaseEachLevel, &Attribute::maxAmount>();
}

bool Attribute::CanIncreaseAmount(const IPlayerCharacterData& character, int16_t amount, UITextKeys& gameMessage,
                                  bool checkStatPoint) const {
  return Unbuilt();
}

}  // namespace Kalvora
