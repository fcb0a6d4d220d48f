/*
 * Gives what a character has by itself: what its class has at its level, and its own points. Stats
 * build on attributes, so GetCharacterStats asks GetCharacterAttributes for the full sum and
 * converts it. Without a class, own points still count towards both, while resistances, armours
 * and skills come out empty.
 */
#include "character/CharacterTotals.h"
#include "gamedata/BaseCharacter.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetCharacterStats(const ICharacterData& character) {
  const BaseCharacter* database = GetDatabase(character);
  const CharacterStats ofClass = database ? database->GetCharacterStats(character.Level()) : CharacterStats();
  return ofClass + GameDataHelpers::GetStatsFromAttributes(GetCharacterAttributes(character));
}

AttributeMap GetCharacterAttributes(const ICharacterData& character) {
  const BaseCharacter* database = GetDatabase(character);
  // Class and own points of the same attribute add up: 10 and 5 make 15.
  AttributeMap amounts = database ? database->GetCharacterAttributes(character.Level()) : AttributeMap();
  for (const CharacterAttributePtr& own : character.Attributes())
    if (own) GameDataHelpers::CombineAttributes(amounts, {own->GetAttribute(), own->amount});
  return amounts;
}

ElementMap GetCharacterResistances(const ICharacterData& character) {
  const BaseCharacter* database = GetDatabase(character);
  return database ? database->GetCharacterResistances(character.Level()) : ElementMap();
}

ElementMap GetCharacterArmors(const ICharacterData& character) {
  const BaseCharacter* database = GetDatabase(character);
  return database ? database->GetCharacterArmors(character.Level()) : ElementMap();
}

// Skills are those of a class: without one, what was learned counts for nothing.
SkillMap GetCharacterSkills(const ICharacterData& character) {
  const BaseCharacter* database = GetDatabase(character);
  if (!database) return {};
  // A copy, because the levels belong to the class, which other characters may share, and the
  // learned ones are added to it below.
  SkillMap levels = database->CacheSkillLevels();
  for (const CharacterSkillPtr& own : character.Skills())
    if (own) GameDataHelpers::CombineSkills(levels, {own->GetSkill(), own->level});
  return levels;
}

}  // namespace Kalvora::CharacterDataExtension
