// Points and currencies of a player: spent, given back, counted. What skills, items and prices call.
#pragma once

#include "character/IPlayerCharacterData.h"
#include "core/Amounts.h"
#include "ui/framework/localisation/UITextKeys.h"

namespace Kalvora::PlayerCharacterDataExtension {

// itemIndex names the carried item that pays for it; a negative one takes points.
bool AddAttribute(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t amount = 1, int32_t itemIndex = -1);
bool ResetAttributes(IPlayerCharacterData& character, int32_t itemIndex = -1);
bool AddSkill(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t level = 1, int32_t itemIndex = -1);
bool ResetSkills(IPlayerCharacterData& character, int32_t itemIndex = -1);

bool HasEnoughCurrencies(const IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier = 1);
void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier = 1);
void DecreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier = 1);

}  // namespace Kalvora::PlayerCharacterDataExtension
