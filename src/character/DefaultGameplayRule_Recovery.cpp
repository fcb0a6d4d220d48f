#include "character/DefaultGameplayRule.h"

#include "core/Unbuilt.h"

namespace Kalvora {

float DefaultGameplayRule::GetRecoveryHpPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetRecoveryMpPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetRecoveryStaminaPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetDecreasingHpPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetDecreasingMpPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetDecreasingStaminaPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetDecreasingFoodPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetDecreasingWaterPerSeconds(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetRecoveryUpdateDuration() { return Unbuilt(); }
bool DefaultGameplayRule::IsHungry(BaseCharacterEntity& character) { return Unbuilt(); }
bool DefaultGameplayRule::IsThirsty(BaseCharacterEntity& character) { return Unbuilt(); }
float DefaultGameplayRule::GetOverweightMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetSprintMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetWalkMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetCrouchMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetCrawlMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetSwimMoveSpeedRate(BaseGameEntity& gameEntity) { return Unbuilt(); }
float DefaultGameplayRule::GetTotalWeight(const ICharacterData& character, const CharacterStats& stats) {
  return Unbuilt();
}
float DefaultGameplayRule::GetLimitWeight(const ICharacterData& character, const CharacterStats& stats) {
  return Unbuilt();
}
int16_t DefaultGameplayRule::GetTotalSlot(const ICharacterData& character, const CharacterStats& stats) {
  return Unbuilt();
}
int16_t DefaultGameplayRule::GetLimitSlot(const ICharacterData& character, const CharacterStats& stats) {
  return Unbuilt();
}

}  // namespace Kalvora
