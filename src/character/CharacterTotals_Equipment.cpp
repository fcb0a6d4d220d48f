/*
 * Sums what a character's pieces bring, one kind of total for each function, taking a piece's own
 * increases and then those of its sockets. Stats and attributes also take rates of the base that
 * the caller passes in, so no piece builds on another. Only armour depends on whether a piece is
 * in a hand.
 */
#include "character/CharacterTotals_Sources.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetEquipmentStats(const ICharacterData& character, const CharacterStats& baseStats,
                                 const AttributeMap& baseAttributes) {
  CharacterStats sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    sum += item.GetIncreaseStats();
    sum += item.GetSocketsIncreaseStats();
    // Attribute points count here through the stats they bring, and once more as points in
    // GetEquipmentAttributes. An increase added to one of the two functions belongs in the other
    // as well.
    sum += StatsOf(item.GetIncreaseAttributes());
    sum += StatsOf(item.GetSocketsIncreaseAttributes());
    sum += baseStats * item.GetIncreaseStatsRate();
    sum += baseStats * item.GetSocketsIncreaseStatsRate();
    sum += StatsOf(ShareOf(baseAttributes, item.GetIncreaseAttributesRate()));
    sum += StatsOf(ShareOf(baseAttributes, item.GetSocketsIncreaseAttributesRate()));
  });
  return sum;
}

AttributeMap GetEquipmentAttributes(const ICharacterData& character, const AttributeMap& baseAttributes) {
  AttributeMap sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    GameDataHelpers::CombineAttributes(sum, item.GetIncreaseAttributes());
    GameDataHelpers::CombineAttributes(sum, item.GetSocketsIncreaseAttributes());
    // The share is taken of baseAttributes and not of sum, so the order of the pieces doesn't
    // change how large it is.
    GameDataHelpers::CombineAttributes(sum, ShareOf(baseAttributes, item.GetIncreaseAttributesRate()));
    GameDataHelpers::CombineAttributes(sum, ShareOf(baseAttributes, item.GetSocketsIncreaseAttributesRate()));
  });
  return sum;
}

ElementMap GetEquipmentResistances(const ICharacterData& character) {
  ElementMap sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    GameDataHelpers::CombineResistances(sum, item.GetIncreaseResistances());
    GameDataHelpers::CombineResistances(sum, item.GetSocketsIncreaseResistances());
  });
  return sum;
}

// A weapon may lend armour from a hand, though not from among what is worn.
ElementMap GetEquipmentArmors(const ICharacterData& character) {
  ElementMap sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool isInHand) {
    // A defending piece adds its own armour and its increases wherever it is. A weapon in a hand
    // adds the increases alone. Anything else that is worn leaves here with nothing added; the
    // return ends this piece, not the walk.
    if (item.GetDefendItem()) GameDataHelpers::CombineArmors(sum, item.GetArmorAmount());
    else if (!isInHand) return;
    GameDataHelpers::CombineArmors(sum, item.GetIncreaseArmors());
    GameDataHelpers::CombineArmors(sum, item.GetSocketsIncreaseArmors());
  });
  return sum;
}

DamageMap GetEquipmentIncreaseDamages(const ICharacterData& character) {
  DamageMap sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    GameDataHelpers::CombineDamages(sum, item.GetIncreaseDamages());
    GameDataHelpers::CombineDamages(sum, item.GetSocketsIncreaseDamages());
  });
  return sum;
}

// Holds only the levels that pieces lend, not those the character has learned; GetCharacterSkills
// gives these.
SkillMap GetEquipmentSkills(const ICharacterData& character) {
  SkillMap sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    GameDataHelpers::CombineSkills(sum, item.GetIncreaseSkills());
    GameDataHelpers::CombineSkills(sum, item.GetSocketsIncreaseSkills());
  });
  return sum;
}

}  // namespace Kalvora::CharacterDataExtension
