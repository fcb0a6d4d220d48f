/*
 * Sums what a character's gifts bring, one kind of total for each function. Stats and attributes
 * also take rates, measured on the base that the caller passes in; the other sums are flat.
 * Without gifts, the result is an empty sum.
 */
#include "character/CharacterTotals_Sources.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetBuffStats(const ICharacterData& character, const CharacterStats& baseStats,
                            const AttributeMap& baseAttributes) {
  CharacterStats sum;
  ForEachGift(character, [&](const auto& gift) {
    sum += gift.increaseStats;
    sum += StatsOf(gift.increaseAttributes);
    // Taken of the base and not of sum: with 100 hp, two gifts at a rate of 0.1 bring 10 each, not
    // 10 and 11.
    sum += baseStats * gift.increaseStatsRate;
    sum += StatsOf(ShareOf(baseAttributes, gift.increaseAttributesRate));
  });
  return sum;
}

// Counts as attributes the same points that GetBuffStats turns into stats, so the two have to
// change together.
AttributeMap GetBuffAttributes(const ICharacterData& character, const AttributeMap& baseAttributes) {
  AttributeMap sum;
  ForEachGift(character, [&](const auto& gift) {
    GameDataHelpers::CombineAttributes(sum, gift.increaseAttributes);
    GameDataHelpers::CombineAttributes(sum, ShareOf(baseAttributes, gift.increaseAttributesRate));
  });
  return sum;
}

ElementMap GetBuffResistances(const ICharacterData& character) {
  ElementMap sum;
  ForEachGift(character, [&](const auto& gift) { GameDataHelpers::CombineResistances(sum, gift.increaseResistances); });
  return sum;
}

ElementMap GetBuffArmors(const ICharacterData& character) {
  ElementMap sum;
  ForEachGift(character, [&](const auto& gift) { GameDataHelpers::CombineArmors(sum, gift.increaseArmors); });
  return sum;
}

DamageMap GetBuffIncreaseDamages(const ICharacterData& character) {
  DamageMap sum;
  ForEachGift(character, [&](const auto& gift) { GameDataHelpers::CombineDamages(sum, gift.increaseDamages); });
  return sum;
}

}  // namespace Kalvora::CharacterDataExtension
