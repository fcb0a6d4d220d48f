#include "combat/CharacterRecoveryComponent.h"

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "engine/view/ViewWorld.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

static const engine::Register<CharacterRecoveryComponent> registered;

void CharacterRecoveryComponent::EntityUpdate() {
  BaseCharacterEntity& character = *Entity();
  if (!character.IsServer()) return;
  if (character.IsDead()) return recoveryData_.reset();

  BaseGameplayRule& rule = *GameInstance::Singleton()->gameplayRule;
  updatingTime_ += engine::App::Current().time.CatchUpDeltaTime();  // hunger and thirst wait during a standstill
  if (updatingTime_ < rule.GetRecoveryUpdateDuration()) return;
  if (!recoveryData_) recoveryData_.emplace(character, EntityInfo::Empty);
  recoveryData_->recoveryingHp = rule.GetRecoveryHpPerSeconds(character);
  recoveryData_->decreasingHp = rule.GetDecreasingHpPerSeconds(character);
  recoveryData_->recoveryingMp = rule.GetRecoveryMpPerSeconds(character);
  recoveryData_->decreasingMp = rule.GetDecreasingMpPerSeconds(character);
  recoveryData_->recoveryingStamina = rule.GetRecoveryStaminaPerSeconds(character);
  recoveryData_->decreasingStamina = rule.GetDecreasingStaminaPerSeconds(character);
  recoveryData_->decreasingFood = rule.GetDecreasingFoodPerSeconds(character);
  recoveryData_->decreasingWater = rule.GetDecreasingWaterPerSeconds(character);
  // The character of a headless host needs neither food nor water: no player is there to feed it.
  if (character.IsOwnerClient() && !engine::ViewWorld::Current().isWatched)
    recoveryData_->decreasingHp = recoveryData_->decreasingFood = recoveryData_->decreasingWater = 0;
  recoveryData_->Apply(std::exchange(updatingTime_, 0.0f));
}

}  // namespace Kalvora
