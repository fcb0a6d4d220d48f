/*
 * Draws what a kill yields and which skill a monster uses next. The merged drop lists are built on
 * first use and kept in mutable members shared by all monsters of the kind, so later edits to the
 * source fields do not reach them. Drawing items or skills also reorders shared lists: these const
 * methods write to the object and must not overlap on two threads.
 */
#include <algorithm>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GenericUtils.h"
#include "engine/object/App.h"
#include "gamedata/ItemDropTable.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora {

// Far below its usual level, what grows with the level would be less than nothing.
int32_t MonsterCharacter::RandomExp(int16_t level) const {
  return std::max(0, AdjustedRandomExp().GetAmount(level).Random());
}
int32_t MonsterCharacter::RandomGold(int16_t level) const {
  return std::max(0, AdjustedRandomGold().GetAmount(level).Random());
}

// ---------------------------------------------------------------- drops

// Its own entries first, then those of its tables.
template <class Entry, class Keep>
static std::vector<Entry> Collect(const std::vector<Entry>& own, const std::vector<ItemDropTable*>& tables,
                                  std::vector<Entry> ItemDropTable::* list, const Keep& keep) {
  // The member pointer picks which list of a table is read, so one function serves both items and
  // currencies. Unset tables are skipped.
  std::vector<Entry> all;
  std::ranges::copy_if(own, std::back_inserter(all), keep);
  for (const ItemDropTable* table : tables)
    if (table) std::ranges::copy_if(table->*list, std::back_inserter(all), keep);
  return all;
}

// Also fills the two lists that RandomItems draws from, so it has to run before they are read.
const std::vector<ItemDrop>& MonsterCharacter::CacheRandomItems() const {
  if (randomItems_) return *randomItems_;
  randomItems_ = Collect(randomItems, itemDropTables, &ItemDropTable::randomItems,
                         [](const ItemDrop& drop) { return drop.item && drop.maxAmount >= 1 && drop.dropRate > 0; });
  std::ranges::sort(*randomItems_, std::greater(), &ItemDrop::dropRate);
  // A rate of 1 or more needs no roll: 1.0 goes to the certain list, 0.25 to the uncertain one.
  for (const ItemDrop& drop : *randomItems_)
    (drop.dropRate >= 1 ? certainDropItems_ : uncertainDropItems_).push_back(drop);
  return *randomItems_;
}

const std::vector<CurrencyRandomAmount>& MonsterCharacter::CacheRandomCurrencies() const {
  if (!randomCurrencies_)
    randomCurrencies_ = Collect(randomCurrencies, itemDropTables, &ItemDropTable::randomCurrencies,
                                [](const CurrencyRandomAmount& drop) { return drop.currency && drop.maxAmount >= 1; });
  return *randomCurrencies_;
}

// Certain drops go first and use up the shared limit: with maxDropItems 5 and three certain drops,
// at most two uncertain ones follow.
void MonsterCharacter::RandomItems(const std::function<void(BaseItem* item, int16_t amount)>& onRandomItem) const {
  if (CacheRandomItems().empty()) return;
  engine::Random& random = engine::App::Current().random;
  int32_t given = 0;
  const auto give = [&](std::vector<ItemDrop>& drops, bool areCertain) {
    if (given >= maxDropItems) return;
    // Without the shuffle, the limit would favour the same entries at every kill.
    GenericUtils::Shuffle(drops);
    for (const ItemDrop& drop : drops) {
      if (given >= maxDropItems) return;
      // At a rate of 0.25, a roll of 0.2 gives the item and 0.3 passes it over.
      if (!areCertain && random.Value() >= drop.dropRate) continue;
      const int32_t min = std::max<int32_t>(drop.minAmount, 1);
      onRandomItem(drop.item, static_cast<int16_t>(random.Range(min, drop.maxAmount)));
      ++given;
    }
  };
  give(certainDropItems_, true);
  give(uncertainDropItems_, false);
}

void MonsterCharacter::RandomCurrencies(
    const std::function<void(Currency* currency, int32_t amount)>& onRandomCurrency) const {
  // Unlike items, currencies have no drop roll and no limit on their number.
  for (const CurrencyRandomAmount& drop : CacheRandomCurrencies())
    onRandomCurrency(drop.currency, engine::App::Current().random.Range(drop.minAmount, drop.maxAmount));
}

// ---------------------------------------------------------------- skills

bool MonsterCharacter::RandomSkill(const BaseMonsterCharacterEntity& entity, BaseSkill*& skill, int16_t& level) const {
  // Set before any return, so a caller that gets false finds no skill and level 1.
  skill = nullptr;
  level = 1;
  if (!entity.CanUseSkill() || skills.empty()) return false;
  if (nextSkills_.size() != skills.size()) nextSkills_ = skills;
  // One roll serves the whole pass. With rates 0.3 and 0.8 in that order, a roll of 0.5 skips the
  // first and takes the second, while 0.2 takes the first if its other conditions hold.
  const float roll = engine::App::Current().random.Value();
  for (const MonsterSkill& next : nextSkills_) {
    // A threshold of 0 or less sets no health condition; 0.5 asks for half health or below.
    const bool isHurtEnough = next.useWhenHpRate <= 0 || entity.HpRate() <= next.useWhenHpRate;
    if (next.useRate <= roll || !next.skill || !isHurtEnough) continue;
    skill = next.skill;
    level = next.level;
    // The shuffle overwrites what next refers to, so skill and level are copied out before it and
    // the loop is left right after.
    GenericUtils::Shuffle(nextSkills_);
    return true;
  }
  return false;
}

}  // namespace Kalvora
