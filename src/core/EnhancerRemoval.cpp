#include "core/EnhancerRemoval.h"

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"

namespace Kalvora {

void EnhancerRemoval::Describe(ClassBuilder<EnhancerRemoval>& removal) {
  removal.Fields<&EnhancerRemoval::returnEnhancerItem, &EnhancerRemoval::requireGold>();
}

bool EnhancerRemoval::CanRemove(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  const bool isEnough = GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToRemoveEnhancer(character);
  gameMessage = isEnough ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  return isEnough;
}

}  // namespace Kalvora
