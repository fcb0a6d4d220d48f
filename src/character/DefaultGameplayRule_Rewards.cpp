#include "character/DefaultGameplayRule.h"

#include "character/Reward.h"
#include "core/Unbuilt.h"

namespace Kalvora {

bool DefaultGameplayRule::RewardExp(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                                    RewardGivenType rewardGivenType, int32_t& rewardedExp) {
  return Unbuilt();
}
void DefaultGameplayRule::RewardCurrencies(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                                           RewardGivenType rewardGivenType, int32_t& rewardedGold) {
  Unbuilt();
}
Reward DefaultGameplayRule::MakeMonsterReward(const MonsterCharacter& monster, int16_t level) { return Unbuilt(); }
Reward DefaultGameplayRule::MakeQuestReward(const Quest& quest) { return Unbuilt(); }
float DefaultGameplayRule::GetExpLostPercentageWhenDeath(BaseCharacterEntity& character) { return Unbuilt(); }
void DefaultGameplayRule::OnCharacterRespawn(ICharacterData& character) { Unbuilt(); }

}  // namespace Kalvora
