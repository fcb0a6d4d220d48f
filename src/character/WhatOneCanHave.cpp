#include "character/WhatOneCanHave.h"

#include <algorithm>
#include <map>

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRecords.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/CharacterSummon.h"
#include "gamedata/Buff.h"

namespace Kalvora {

struct Had {
  const void* thing;  // null: this game doesn't know it
  int32_t most = 1;
};
template <class Record, class What>
static void Keep(RecordList<std::shared_ptr<Record>>& records, const What& what) {
  constexpr int32_t MOST_UNKNOWN = 100;
  std::map<const void*, int32_t> counts;
  std::vector<std::shared_ptr<Record>> kept;
  for (const auto& record : records) {
    const Had had = what(*record);
    if (++counts[had.thing] <= (had.thing ? had.most : MOST_UNKNOWN)) kept.push_back(record);
  }
  if (kept.size() < records.Items().size()) records.Assign(kept);
}

void KeepWhatOneCanHave(RecordList<CharacterBuffPtr>& buffs) {
  Keep(buffs, [](const CharacterBuff& buff) {
    const Buff& known = buff.GetBuff();
    return Had{&known == &Buff::Empty ? nullptr : &known, known.isExtendDuration ? 1 : std::max(1, buff.MaxStack())};
  });
}

void KeepSomeRoom(std::vector<CharacterItemPtr>& items) {
  constexpr int MOST_FREE = 500;
  int free = 0;
  std::erase_if(items, [&](const CharacterItemPtr& item) { return IsFreeSlot(item) && ++free > MOST_FREE; });
}

void MakeUsable(CharacterItem& item) {
  constexpr float LONGEST_LOCK = 600;  // seconds
  constexpr size_t MOST_SOCKETS = 32;  // whoever sees the item is told of each
  if (item.sockets.size() > MOST_SOCKETS) item.sockets.resize(MOST_SOCKETS);
  item.level = std::max(item.level, int16_t{1});
  item.lockRemainsDuration = item.lockRemainsDuration > 0 ? std::min(item.lockRemainsDuration, LONGEST_LOCK) : 0;
}

void KeepWhatOneCanHave(PlayerCharacterData& character) {
  std::vector<CharacterItemPtr> carried = character.NonEquipItems().Items();
  KeepSomeRoom(carried);
  if (carried.size() > MOST_THINGS) carried.resize(MOST_THINGS);
  character.NonEquipItems().Assign(std::move(carried));
  for (const CharacterItemPtr& item : character.NonEquipItems()) MakeUsable(*item);
  for (const CharacterItemPtr& item : character.EquipItems()) MakeUsable(*item);
  for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
    MakeUsable(*hands->rightHand), MakeUsable(*hands->leftHand);
  Keep(character.Attributes(), [](const CharacterAttribute& attribute) { return Had{attribute.GetAttribute()}; });
  Keep(character.Currencies(), [](const CharacterCurrency& currency) { return Had{currency.GetCurrency()}; });
  Keep(character.Hotkeys(), [](const CharacterHotkey&) { return Had{nullptr}; });
  Keep(character.Summons(), [](const CharacterSummon&) { return Had{nullptr}; });
  constexpr int32_t MOST_SETS = 300;  // what is too much of these comes into the bag
  Keep(character.SelectableWeaponSets(), [&](const EquipWeapons&) { return Had{&character, MOST_SETS}; });
  Keep(character.Skills(), [](const CharacterSkill& skill) { return Had{skill.GetSkill()}; });
  Keep(character.Quests(), [](const CharacterQuest& quest) { return Had{quest.GetQuest()}; });
  Keep(character.SkillUsages(), [](const CharacterSkillUsage& usage) {
    return usage.GetSkill() ? Had{usage.GetSkill()} : Had{usage.GetGuildSkill()};
  });
  KeepWhatOneCanHave(character.Buffs());
}

}  // namespace Kalvora
