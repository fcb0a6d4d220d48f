// What a player begins with, and how points and currencies are spent, given back and counted.
#pragma once

#include "character/IPlayerCharacterData.h"
#include "core/Amounts.h"
#include "core/Names.h"

namespace Kalvora::PlayerCharacterDataExtension {

// itemIndex names the carried item that pays for it; a negative one takes points.
bool AddAttribute(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t amount = 1,
                  int32_t itemIndex = -1);
bool ResetAttributes(IPlayerCharacterData& character, int32_t itemIndex = -1);
bool AddSkill(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t level = 1,
              int32_t itemIndex = -1);
bool ResetSkills(IPlayerCharacterData& character, int32_t itemIndex = -1);

// Fills a blank character of a class: its first equipment, items and gold, on its first map. An unknown class changes
// nothing.
IPlayerCharacterData& SetNewPlayerCharacterData(IPlayerCharacterData& character, std::string name, int32_t dataId,
                                                int32_t entityId);
// Fits a saved character to the data as it is today: points for attributes and skills that are gone come back, and what
// can't be worn any more is carried.
IPlayerCharacterData& ValidateCharacterData(IPlayerCharacterData& character);
// Moves a character whose map no longer exists to the start of its class.
void PutOnKnownMap(IPlayerCharacterData& character);

void IncreaseCurrency(IPlayerCharacterData& character, const Currency* currency, int32_t amount);
// Also below 0: ask first.
void DecreaseCurrency(IPlayerCharacterData& character, const Currency* currency, int32_t amount);
bool HasEnoughCurrencies(const IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts,
                         float multiplier = 1);
void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts,
                        float multiplier = 1);
void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CharacterCurrencyPtr>& amounts,
                        float multiplier = 1);
void DecreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts,
                        float multiplier = 1);

}  // namespace Kalvora::PlayerCharacterDataExtension
