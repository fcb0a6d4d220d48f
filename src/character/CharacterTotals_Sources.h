// What the totals of a character are summed from, in the order in which it is summed.
#pragma once

#include "character/CharacterRelatesDataExtension.h"
#include "character/CharacterTotals.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora::CharacterDataExtension {

// Each piece that it wears, then its right hand, then its left: visit(item, isInHand).
template <class Visit>
void ForEachPiece(const ICharacterData& character, Visit visit) {
  for (const CharacterItemPtr& item : character.EquipItems())
    if (NotEmptySlot(item)) visit(*item, false);
  const EquipWeaponsPtr hands = character.EquipWeapons();
  if (NotEmptyRightHandSlot(hands)) visit(*hands->rightHand, true);
  if (NotEmptyLeftHandSlot(hands)) visit(*hands->leftHand, true);
}

// What each buff and then each summon gives: visit(gift), whose fields have the same names for both.
template <class Visit>
void ForEachGift(const ICharacterData& character, Visit visit) {
  for (const CharacterBuffPtr& buff : character.Buffs())
    if (buff) visit(buff->MakeCache());
  for (const CharacterSummonPtr& summon : character.Summons())
    if (summon) visit(summon->MakeCache());
}

// The buff of each passive skill that has been learned: visit(buff, level).
template <class Visit>
void ForEachPassiveSkill(const SkillMap& skills, Visit visit) {
  for (const auto& [skill, level] : skills)
    if (skill && skill->IsPassive() && level > 0) visit(skill->Buff(), level);
}

// The shares of the base attributes that the rates name.
inline AttributeMap ShareOf(const AttributeMap& baseAttributes, const AttributeMap& rates) {
  if (rates.Empty()) return {};
  AttributeMap share = baseAttributes;
  GameDataHelpers::MultiplyAttributes(share, rates);
  return share;
}

inline CharacterStats StatsOf(const AttributeMap& attributes) {
  return GameDataHelpers::GetStatsFromAttributes(attributes);
}

}  // namespace Kalvora::CharacterDataExtension
