/*
 * Sums what a character has by itself and what its sources give into one CharacterTotals. An Adder
 * starts with the class and own points, gathers the gifts of the source at hand apart, and adds
 * them to the totals when that source is done. The sources run in a fixed order, because later
 * ones read what earlier ones left in the totals: skill levels for the passive skills, piece
 * counts for the sets. GetStatsKey walks the same inputs without adding anything up, so a new
 * input to the totals needs a place in the key as well.
 */
#include "character/CharacterTotals.h"

#include <bit>

#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseCharacter.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora::CharacterDataExtension {

// An id of 0 gives none without a line in the log. Callers have to expect none in either case.
BaseCharacter* GetDatabase(const ICharacterData& character) {
  if (character.DataId() == 0) return nullptr;
  BaseCharacter* database = GameInstance::Characters().Get(character.DataId());
  if (!database)
    engine::LogWarning("GetDatabase", engine::Str("Cannot find character database with id: ", character.DataId()));
  return database;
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

namespace {

// Adds up one source after the other, each apart and then to the totals. Peers must come to the same bits: the order in
// which numbers are added is part of the result.
class Adder {
 public:
  Adder(const ICharacterData& character, CharacterTotals& totals) : character_(character), totals_(totals) {
    const BaseCharacter* database = GetDatabase(character);
    own_.attributes.Reserve(static_cast<size_t>(character.Attributes().Count()));
    source_.attributes.Reserve(static_cast<size_t>(character.Attributes().Count()));
    if (database) {
      totals.baseMoveSpeed = database->Stats().baseStats.moveSpeed;
      own_.stats = database->GetCharacterStats(character.Level());
      GameDataHelpers::CombineAttributes(own_.attributes, database->Attributes(), character.Level());
      // Resistances and armours go straight to the totals: no rate is taken of them, so own_
      // needn't hold them.
      GameDataHelpers::CombineResistances(totals.resistances, database->Resistances(), character.Level());
      GameDataHelpers::CombineArmors(totals.armors, database->Armors(), character.Level());
      // Skills are those of a class: without one, what was learned counts for nothing.
      totals.skills = database->CacheSkillLevels();
      for (const CharacterSkillPtr& skill : character.Skills())
        if (skill) GameDataHelpers::CombineSkills(totals.skills, {skill->GetSkill(), skill->level});
    }
    for (const CharacterAttributePtr& attribute : character.Attributes())
      if (attribute)
        GameDataHelpers::CombineAttributes(own_.attributes, {attribute->GetAttribute(), attribute->amount});
    // Class and own points must both be in before attributes are turned into stats. The totals
    // then start as a copy, while own_ stays unchanged from here on as the base for rates.
    own_.stats += GameDataHelpers::GetStatsFromAttributes(own_.attributes);
    totals.stats = own_.stats;
    totals.attributes = own_.attributes;
  }

  void AddEquipment() {
    const GameInstance* game = GameInstance::Singleton();
    ForEachPiece(character_, [&](const CharacterItem& item, bool isInHand) {
      const IEquipmentItem* equipment = item.GetEquipmentItem();
      if (!equipment) return;
      // The first piece of a set enters with 0 and each further one adds 1, so three pieces stand
      // as 2.
      if (EquipmentSet* set = equipment->EquipmentSet())
        if (!totals_.equipmentSets.TryAdd(set, 0)) ++totals_.equipmentSets[set];

      if (const IDefendEquipmentItem* defend = item.GetDefendItem()) {
        const float rate = game->gameplayRule->GetEquipmentStatsRate(item);
        // The rate goes into the piece's own armour amount; the gift is not multiplied by it here.
        GameDataHelpers::CombineArmors(source_.armors, ItemExtension::GetArmorAmount(defend, item.level, rate));
        Give(item.GetGift());
      } else if (isInHand) {
        Give(item.GetGift());
      } else {  // a weapon may lend armour from a hand, though not from among what is worn
        // Give adds a whole gift, so the armour gathered so far is set aside and put back. With 10
        // gathered and 3 in this gift, 10 remain, and the rest of the gift still counts.
        const ElementMap armors = source_.armors;
        Give(item.GetGift());
        source_.armors = armors;
      }
    });
    Finish();
  }
  // Buffs and summons form one source and reach the totals in a single addition. A Finish between
  // them could change the last bits of the sums.
  void AddBuffs() {
    for (const CharacterBuffPtr& buff : character_.Buffs())
      if (buff) Give(buff->GetGift());
    for (const CharacterSummonPtr& summon : character_.Summons())
      if (summon) Give(summon->GetGift());
    Finish();
  }
  void AddPassiveSkills() {
    // Skill levels lent by equipment and buffs are already in the totals and count here. Give
    // writes to source_ alone, so the map isn't changed while it is walked, and skills lent by a
    // passive skill don't set off further ones.
    for (const auto& [skill, level] : totals_.skills)
      if (skill && skill->IsPassive() && level > 0) Give(BuffExtension::GetGift(skill->Buff(), level));
    Finish();
  }
  // Skills lent by a set come too late to count as passive ones.
  void AddEquipmentSets() {
    // With 2 further pieces and 5 effects, effects 0 and 1 are given; the second bound holds when
    // a set has more pieces than effects. Finish may run inside the loop because source_ has no
    // equipmentSets to add to the map being walked.
    for (const auto& [set, furtherPieces] : totals_.equipmentSets)
      for (size_t i = 0; std::cmp_less(i, furtherPieces) && i < set->effects.size(); ++i) {
        Give(set->CacheEffects()[i]);
        Finish();
      }
  }

 private:
  void Give(const Gift& gift) {
    using Helpers = GameDataHelpers;
    isGiven_ = true;
    // Summed in a local and written back before GiveShare runs, which adds to source_.stats
    // directly. Writing it back later would wipe out those shares.
    CharacterStats stats = source_.stats;
    for (const CharacterStats& more : gift.stats) stats += more;
    // Taken of own_, not of the running sum: with 200 of its own, two rates of 0.1 bring 20 each,
    // not 20 and 22.
    for (const CharacterStats& rate : gift.statsRates) stats += own_.stats * rate;
    source_.stats = stats;
    for (const auto& entry : gift.attributes) Helpers::CombineAttributes(source_.attributes, entry);
    for (const AttributeMap& rates : gift.attributesRates) GiveShare(rates);
    for (const auto& entry : gift.resistances) Helpers::CombineResistances(source_.resistances, entry);
    for (const auto& entry : gift.armors) Helpers::CombineArmors(source_.armors, entry);
    for (const auto& entry : gift.increaseDamages) Helpers::CombineDamages(source_.increaseDamages, entry);
    for (const auto& entry : gift.skills) Helpers::CombineSkills(source_.skills, entry);
  }
  void GiveShare(const AttributeMap& rates) {
    // A copy, since own_ must stay as it is for the next rate. The share counts twice on purpose,
    // as attribute points and as the stats that these points bring.
    AttributeMap share = own_.attributes;
    GameDataHelpers::MultiplyAttributes(share, rates);
    source_.stats += GameDataHelpers::GetStatsFromAttributes(share);
    GameDataHelpers::CombineAttributes(source_.attributes, share);
  }
  void Finish() {
    // Whatever writes to source_ outside Give needs a Give after it, as the armour in AddEquipment
    // has. Otherwise it would be skipped here and slip into the next source.
    if (!isGiven_) return;
    totals_ += source_;
    source_.Clear();
    isGiven_ = false;
  }

  const ICharacterData& character_;
  CharacterTotals& totals_;
  Bonus own_;     // stats and attributes that it has by itself: rates are taken of them
  Bonus source_;  // what the source at hand gives
  bool isGiven_ = false;
};

}  // namespace

// Sets need the piece counts that AddEquipment makes, and without it they add nothing. Passive
// skills come after equipment and buffs so that lent levels count.
static void AddUp(const ICharacterData& character, const TotalSources& sources, CharacterTotals& totals) {
  Adder adder(character, totals);
  if (sources.equipment) adder.AddEquipment();
  if (sources.buffs) adder.AddBuffs();
  if (sources.passiveSkills) adder.AddPassiveSkills();
  if (sources.equipmentSets) adder.AddEquipmentSets();
}

CharacterTotals GetStats(const ICharacterData& character, const TotalSources& sources) {
  CharacterTotals totals;
  AddUp(character, sources, totals);
  return totals;
}

void GetAllStats(const ICharacterData& character, CharacterTotals& totals) {
  totals.Clear();
  // Counts left from the last run would make the first piece of a set pass for a further one and
  // unlock an effect too many.
  totals.equipmentSets.Clear();
  AddUp(character, {.equipment = true, .buffs = true, .passiveSkills = true, .equipmentSets = true}, totals);
  // Read only when all sources are in, so hp from a set or a passive skill counts too.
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
}

uint64_t GetStatsKey(const ICharacterData& character) {
  const GameInstance* game = GameInstance::Singleton();
  uint64_t key = 0;
  // Multiplying wraps around at 64 bits, as unsigned numbers do. Each step works on the key so
  // far, so the order of the values matters and not just which ones there are.
  const auto mix = [&](uint64_t value) { key = std::rotl((key ^ value) * 0x9E3779B97F4A7C15u, 32); };
  const auto mixRecord = [&](int32_t dataId, int16_t level, int16_t more = 0) {
    // The id takes bits 0 to 31, the level 32 to 47 and the third number 48 to 63. The casts to
    // unsigned come first, or a negative number would spread its sign over the fields above it.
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
  mix(0);
  ForEachPiece(character, [&](const CharacterItem& item, bool isInHand) {
    mixRecord(item.dataId, item.level, item.randomSeed);
    for (const int32_t socket : item.sockets) mixRecord(socket, 0);
    // Only a defending piece has a rate in its totals; for others a plain 0 goes in, so their wear
    // can't change the key.
    const float rate = item.GetDefendItem() ? game->gameplayRule->GetEquipmentStatsRate(item) : 0;
    // The float's bits fill the lower 32 and the hand flag sits just above them. The flag is
    // needed because the same weapon gives armour from a hand but not when worn.
    mix(std::bit_cast<uint32_t>(rate) | uint64_t{isInHand} << 32);
  });
  return key;
}

}  // namespace Kalvora::CharacterDataExtension
