#include "character/CharacterTotals.h"

#include <bit>

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseCharacter.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora::CharacterDataExtension {

BaseCharacter* GetDatabase(const ICharacterData& character) {
  if (character.DataId() == 0) return nullptr;
  BaseCharacter* database = GameInstance::Characters().Get(character.DataId());
  if (!database)
    engine::LogWarning("GetDatabase", engine::Str("Cannot find character database with id: ", character.DataId()));
  return database;
}

// ---------------------------------------------------------------- one thing after the other

// Adds what some things give to a character that has this by itself. Peers come to the same bits, so the order counts:
// kind by kind, a piece of equipment together with its sockets. What is empty is passed over, which changes no bit.
static void Give(Bonus& sum, const Bonus& own, std::initializer_list<const Gift*> gifts) {
  for (const Gift* gift : gifts) sum.stats += gift->stats;
  for (const Gift* gift : gifts)
    if (!gift->attributes.Empty()) sum.stats += gift->statsOfAttributes;
  for (const Gift* gift : gifts)
    if (gift->hasStatsRate) sum.stats += own.stats * gift->statsRate;
  const auto combine = [&](auto Bonus::* kind, const auto& add) {
    for (const Gift* gift : gifts)
      if (!(gift->*kind).Empty()) add(sum.*kind, gift->*kind);
  };
  using Helpers = GameDataHelpers;
  combine(&Bonus::attributes, [](auto& total, const auto& more) { Helpers::CombineAttributes(total, more); });
  for (const Gift* gift : gifts) {
    if (gift->attributesRate.Empty()) continue;
    AttributeMap share = own.attributes;
    Helpers::MultiplyAttributes(share, gift->attributesRate);
    sum.stats += Helpers::GetStatsFromAttributes(share);
    Helpers::CombineAttributes(sum.attributes, share);
  }
  combine(&Bonus::resistances, [](auto& total, const auto& more) { Helpers::CombineResistances(total, more); });
  combine(&Bonus::armors, [](auto& total, const auto& more) { Helpers::CombineArmors(total, more); });
  combine(&Bonus::increaseDamages, [](auto& total, const auto& more) { Helpers::CombineDamages(total, more); });
  combine(&Bonus::skills, [](auto& total, const auto& more) { Helpers::CombineSkills(total, more); });
}

// Each piece that it wears, then its right hand, then its left: visit(item, isInHand).
template <class Visit>
static void ForEachPiece(const ICharacterData& character, Visit visit) {
  for (const CharacterItemPtr& item : character.EquipItems())
    if (NotEmptySlot(item)) visit(*item, false);
  const EquipWeaponsPtr hands = character.EquipWeapons();
  if (NotEmptyRightHandSlot(hands)) visit(*hands->rightHand, true);
  if (NotEmptyLeftHandSlot(hands)) visit(*hands->leftHand, true);
}

// ---------------------------------------------------------------- the sources

// The character by itself. Skills are those of a class: without one, what was learned counts for nothing.
static Bonus OfItself(const ICharacterData& character) {
  Bonus own;
  own.attributes.Reserve(static_cast<size_t>(character.Attributes().Count()));
  const BaseCharacter* database = GetDatabase(character);
  if (database) {
    own.stats = database->GetCharacterStats(character.Level());
    GameDataHelpers::CombineAttributes(own.attributes, database->Attributes(), character.Level());
    own.resistances = database->GetCharacterResistances(character.Level());
    own.armors = database->GetCharacterArmors(character.Level());
    own.skills = database->CacheSkillLevels();
    for (const CharacterSkillPtr& skill : character.Skills())
      if (skill) GameDataHelpers::CombineSkills(own.skills, {skill->GetSkill(), skill->level});
  }
  for (const CharacterAttributePtr& attribute : character.Attributes())
    if (attribute) GameDataHelpers::CombineAttributes(own.attributes, {attribute->GetAttribute(), attribute->amount});
  own.stats += GameDataHelpers::GetStatsFromAttributes(own.attributes);
  return own;
}

static Bonus OfEquipment(const ICharacterData& character, const Bonus& own, EquipmentSetMap& sets) {
  Bonus sum;
  ForEachPiece(character, [&](const CharacterItem& item, bool isInHand) {
    const IEquipmentItem* equipment = item.GetEquipmentItem();
    if (!equipment) return;
    if (EquipmentSet* set = equipment->EquipmentSet(); set && !sets.TryAdd(set, 0)) ++sets[set];

    if (item.GetDefendItem()) GameDataHelpers::CombineArmors(sum.armors, item.GetArmorAmount());
    // A weapon may lend armour from a hand, though not from among what is worn.
    const bool protects = item.GetDefendItem() || isInHand;
    const ElementMap armors = protects ? ElementMap() : sum.armors;
    const auto& [piece, sockets] = item.GetIncreases();
    Give(sum, own, {&piece, &sockets});
    if (!protects) sum.armors = armors;
  });
  return sum;
}

static Bonus OfBuffs(const ICharacterData& character, const Bonus& own) {
  Bonus sum;
  for (const CharacterBuffPtr& buff : character.Buffs())
    if (buff) Give(sum, own, {&buff->GetIncreases()});
  for (const CharacterSummonPtr& summon : character.Summons())
    if (summon) Give(sum, own, {&summon->GetIncreases()});
  return sum;
}

static Bonus OfPassiveSkills(const SkillMap& skills, const Bonus& own) {
  Bonus sum;
  for (const auto& [skill, level] : skills)
    if (skill && skill->IsPassive() && level > 0) Give(sum, own, {&BuffExtension::GetIncreases(skill->Buff(), level)});
  return sum;
}

static void AddEquipmentSets(CharacterTotals& totals, const Bonus& own) {
  for (const auto& [set, furtherPieces] : totals.equipmentSets) {
    const std::vector<Gift>& effects = set->CacheEffects();
    for (size_t i = 0; std::cmp_less(i, furtherPieces) && i < effects.size(); ++i) {
      Bonus sum;
      Give(sum, own, {&effects[i]});
      totals += sum;
    }
  }
}

// ---------------------------------------------------------------- together

CharacterTotals GetStats(const ICharacterData& character, const TotalSources& sources) {
  const Bonus own = OfItself(character);
  CharacterTotals totals{own};
  if (sources.equipment) totals += OfEquipment(character, own, totals.equipmentSets);
  if (sources.buffs) totals += OfBuffs(character, own);
  if (sources.passiveSkills) totals += OfPassiveSkills(totals.skills, own);
  // Skills lent by a set come too late to count as passive ones.
  if (sources.equipmentSets) AddEquipmentSets(totals, own);
  return totals;
}

CharacterTotals GetAllStats(const ICharacterData& character) {
  CharacterTotals totals =
      GetStats(character, {.equipment = true, .buffs = true, .passiveSkills = true, .equipmentSets = true});
  totals.maxHp = engine::ToInt(totals.stats.hp);
  totals.maxMp = engine::ToInt(totals.stats.mp);
  totals.maxStamina = engine::ToInt(totals.stats.stamina);
  totals.maxFood = engine::ToInt(totals.stats.food);
  totals.maxWater = engine::ToInt(totals.stats.water);
  totals.atkSpeed = totals.stats.atkSpeed;
  totals.moveSpeed = totals.stats.moveSpeed;

  // What attributes have given above stays, also beyond their limit.
  for (auto& [attribute, amount] : totals.attributes)
    if (attribute->maxAmount > 0) amount = std::min(amount, static_cast<float>(attribute->maxAmount));
  return totals;
}

uint64_t GetStatsKey(const ICharacterData& character) {
  uint64_t key = 0;
  const auto mix = [&](uint64_t value) {
    key = (key ^ value) * 0x9E3779B97F4A7C15u;
    key ^= key >> 32;
  };
  const auto mixRecord = [&](int32_t dataId, int16_t level, int16_t more = 0) {
    mix(static_cast<uint32_t>(dataId) | uint64_t{static_cast<uint16_t>(level)} << 32 |
        uint64_t{static_cast<uint16_t>(more)} << 48);
  };
  mixRecord(character.DataId(), character.Level());
  for (const CharacterAttributePtr& attribute : character.Attributes())
    if (attribute) mixRecord(attribute->dataId, attribute->amount);
  mix(0);  // tells one list's end from the next one's beginning
  for (const CharacterSkillPtr& skill : character.Skills())
    if (skill) mixRecord(skill->dataId, skill->level);
  mix(0);
  for (const CharacterBuffPtr& buff : character.Buffs())
    if (buff) mixRecord(buff->dataId, buff->level, static_cast<int16_t>(buff->type));
  mix(0);
  for (const CharacterSummonPtr& summon : character.Summons())
    if (summon) mixRecord(summon->dataId, summon->level, static_cast<int16_t>(summon->type));
  ForEachPiece(character, [&](const CharacterItem& item, bool isInHand) {
    mix(isInHand);
    mixRecord(item.dataId, item.level, item.randomSeed);
    for (const int32_t socket : item.sockets) mixRecord(socket, 0);
    if (item.GetDefendItem()) mix(std::bit_cast<uint32_t>(item.GetEquipmentStatsRate()));
  });
  return key;
}

}  // namespace Kalvora::CharacterDataExtension
