/*
 * Names the two data fields of EnhancerRemoval to the class builder by member pointer, which
 * carries their types too.
 */
#include "gamedata/EnhancerRemoval.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void EnhancerRemoval::Describe(ClassBuilder<EnhancerRemoval>& removal) {
  removal.Fields<&EnhancerRemoval::returnEnhancerItem, &EnhancerRemoval::requireGold>();
}

bool EnhancerRemoval::CanRemove(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  return Unbuilt();
}

}  // namespace Kalvora
