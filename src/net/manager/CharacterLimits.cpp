#include "net/manager/CharacterLimits.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/CharacterSummon.h"
#include "core/GameInstance.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientStorageActions.h"

namespace Kalvora {

// Truncates a list to the records that a character can have: a modified client may send thousands. Of records without
// data in this game, mostUnknown are kept in all.
struct Had {
  const void* thing;  // null: this game doesn't know it
  int32_t most = 1;
};
template <class Record, class What>
static void KeepAsMany(RecordList<std::shared_ptr<Record>>& records, const What& what, int32_t mostUnknown = 100) {
  std::map<const void*, int32_t> counts;
  std::vector<std::shared_ptr<Record>> kept;
  for (const auto& record : records) {
    const Had had = what(*record);
    if (++counts[had.thing] <= (had.thing ? had.most : mostUnknown)) kept.push_back(record);
  }
  records.Assign(kept);
}
static void KeepAsMany(RecordList<CharacterBuffPtr>& buffs) {
  KeepAsMany(buffs, [](const CharacterBuff& buff) {
    const Buff& known = buff.GetBuff();
    return Had{&known == &Buff::Empty ? nullptr : &known, known.isExtendDuration ? 1 : std::max(1, buff.MaxStack())};
  });
}
// Each buff is named after the creature that has it.
void KeepWhatCreaturesCanHave(std::vector<CharacterBuffPtr>& summonBuffs) {
  std::map<std::string, RecordList<CharacterBuffPtr>> buffs;
  for (const CharacterBuffPtr& buff : summonBuffs) buffs[buff->id.substr(0, buff->id.find('_'))].Add(buff);
  summonBuffs.clear();
  for (auto& [creature, his] : buffs) {
    KeepAsMany(his);
    summonBuffs.insert(summonBuffs.end(), his.begin(), his.end());
  }
}

// Brings an item's values into the range that items have. It may pass on to others and be stacked with theirs, which an
// absurd value would spoil for good.
static void MakeUsable(CharacterItem& item) {
  constexpr float MAX_LOCK_SECONDS = 600;  // seconds
  constexpr size_t MAX_SOCKETS = 32;       // each is sent to all players that see the item
  if (item.sockets.size() > MAX_SOCKETS) item.sockets.resize(MAX_SOCKETS);
  item.level = std::max(item.level, int16_t{1});
  item.exp = std::max(item.exp, 0);
  item.ammo = std::max(item.ammo, int16_t{0});  // or it would swallow all that its next owner has
  item.lockRemainsDuration = item.lockRemainsDuration > 0 ? std::min(item.lockRemainsDuration, MAX_LOCK_SECONDS) : 0;
}
// Some empty slots are kept, since they hold the positions of the items between them. Thousands would cost the host
// more time than all the items.
void KeepUsable(std::vector<CharacterItemPtr>& items) {
  constexpr int MAX_FREE = 500;
  int free = 0;
  std::erase_if(items, [&](const CharacterItemPtr& item) { return IsFreeSlot(item) && ++free > MAX_FREE; });
  if (items.size() > ClientStorageActions::MAX_ITEMS) items.resize(ClientStorageActions::MAX_ITEMS);
  for (const CharacterItemPtr& item : items) MakeUsable(*item);
}

// Raises a negative value to 0: a player could never pay off a debt as large as a changed program may bring.
template <auto Get, auto Set>
static void KeepFromDebts(IPlayerCharacterData& character) {
  if (!((character.*Get)() >= 0)) (character.*Set)(0);  // no number at all is none either
}
static float LongestCoolDown(const CharacterSkillUsage& usage) {
  const auto longest = [](const auto* skill) {
    return std::max(skill->GetCoolDownDuration(1), skill->GetCoolDownDuration(skill->maxLevel));
  };
  if (const BaseSkill* skill = usage.GetSkill()) return longest(skill);
  const GuildSkill* skill = usage.GetGuildSkill();
  return skill ? longest(skill) : HUGE_VALF;
}

void ClampCharacter(PlayerCharacterData& character) {
  using Player = IPlayerCharacterData;
  KeepFromDebts<&Player::Exp, &Player::SetExp>(character);
  KeepFromDebts<&Player::StatPoint, &Player::SetStatPoint>(character);
  KeepFromDebts<&Player::SkillPoint, &Player::SetSkillPoint>(character);
  KeepFromDebts<&Player::Gold, &Player::SetGold>(character);
  KeepFromDebts<&Player::UserGold, &Player::SetUserGold>(character);
  KeepFromDebts<&Player::UserCash, &Player::SetUserCash>(character);
  for (const CharacterCurrencyPtr& currency : character.Currencies()) currency->amount = std::max(currency->amount, 0);
  for (const CharacterSkillPtr& skill : character.Skills()) skill->level = std::max(skill->level, int16_t{0});
  for (const CharacterBuffPtr& buff : character.Buffs()) buff->level = std::max(buff->level, int16_t{1});
  for (const CharacterSummonPtr& summon : character.Summons()) summon->level = std::max(summon->level, int16_t{1});
  for (const CharacterSkillUsagePtr& usage : character.SkillUsages())
    usage->coolDownRemainsDuration =
        std::min(LongestCoolDown(*usage), usage->coolDownRemainsDuration);  // also when it is no number

  constexpr size_t MAX_TEXT = 100;  // all of it is saved every few seconds
  std::vector<CharacterHotkeyPtr> hotkeys = character.Hotkeys().Items();
  std::erase_if(hotkeys, [](const CharacterHotkeyPtr& hotkey) {
    return hotkey->hotkeyId.size() > MAX_TEXT || hotkey->relateId.size() > MAX_TEXT;
  });
  character.Hotkeys().Assign(std::move(hotkeys));

  if (character.EquipWeaponSet() >= GameInstance::Singleton()->maxEquipWeaponSet) character.SetEquipWeaponSet(0);
  std::vector<CharacterItemPtr> carried = character.NonEquipItems().Items();
  KeepUsable(carried);
  character.NonEquipItems().Assign(std::move(carried));
  std::vector<CharacterItemPtr> worn = character.EquipItems().Items();
  std::erase_if(worn, IsFreeSlot);
  for (const CharacterItemPtr& item : worn) MakeUsable(*item);
  character.EquipItems().Assign(std::move(worn));
  for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
    MakeUsable(*hands->rightHand), MakeUsable(*hands->leftHand);
  KeepAsMany(character.Attributes(), [](const CharacterAttribute& attribute) { return Had{attribute.GetAttribute()}; });
  KeepAsMany(character.Currencies(), [](const CharacterCurrency& currency) { return Had{currency.GetCurrency()}; });
  KeepAsMany(character.Hotkeys(), [](const CharacterHotkey&) { return Had{nullptr}; });
  KeepAsMany(character.Summons(), [](const CharacterSummon&) { return Had{nullptr}; });
  KeepAsMany(character.Skills(), [](const CharacterSkill& skill) { return Had{skill.GetSkill()}; });
  constexpr int32_t MAX_QUESTS = 2000;  // of another game, in a long life
  KeepAsMany(character.Quests(), [](const CharacterQuest& quest) { return Had{quest.GetQuest()}; }, MAX_QUESTS);
  KeepAsMany(character.SkillUsages(), [](const CharacterSkillUsage& usage) {
    return usage.GetSkill() ? Had{usage.GetSkill()} : Had{usage.GetGuildSkill()};
  });
  KeepAsMany(character.Buffs());
}

}  // namespace Kalvora
