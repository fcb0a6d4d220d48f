#include "inventory/PlayerProgress.h"

#include "core/Unbuilt.h"

namespace Kalvora::PlayerCharacterDataExtension {

bool AddAttribute(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t amount,
                  int32_t itemIndex) {
  return Unbuilt();
}
bool ResetAttributes(IPlayerCharacterData& character, int32_t itemIndex) { return Unbuilt(); }
bool AddSkill(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t level,
              int32_t itemIndex) {
  return Unbuilt();
}
bool ResetSkills(IPlayerCharacterData& character, int32_t itemIndex) { return Unbuilt(); }
bool HasEnoughCurrencies(const IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts,
                         float multiplier) {
  return Unbuilt();
}
void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier) {
  Unbuilt();
}
void DecreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier) {
  Unbuilt();
}

}  // namespace Kalvora::PlayerCharacterDataExtension
