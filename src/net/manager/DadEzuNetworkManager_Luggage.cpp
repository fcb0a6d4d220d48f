// What a guest brings along, and what he takes home. A changed program may have made him what no game would, and so may
// a changed host: either way he becomes somebody to play with.
#include <algorithm>
#include <cmath>
#include <map>

#include "character/CharacterBuff.h"
#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "inventory/CharacterInventoryExtension.h"
#include "inventory/KeptCharacter.h"
#include "net/client/ClientStorageActions.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- both ways

// Keeps as many records of each thing as a character can have: a changed program may bring thousands, and each would
// count. Of what only the player's own game knows, mostUnknown are kept in all.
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
void DadEzuNetworkManager::KeepWhatCreaturesCanHave(std::vector<CharacterBuffPtr>& summonBuffs) {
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
  constexpr float LONGEST_LOCK = 600;  // seconds
  constexpr size_t MOST_SOCKETS = 32;  // whoever sees the item is told of each
  if (item.sockets.size() > MOST_SOCKETS) item.sockets.resize(MOST_SOCKETS);
  item.level = std::max(item.level, int16_t{1});
  item.exp = std::max(item.exp, 0);
  item.ammo = std::max(item.ammo, int16_t{0});  // or it would swallow all that its next owner has
  item.lockRemainsDuration = item.lockRemainsDuration > 0 ? std::min(item.lockRemainsDuration, LONGEST_LOCK) : 0;
}
// Some empty slots are kept, for they say where the things between them lie. Thousands would cost the host more time
// than all the things.
void DadEzuNetworkManager::KeepUsable(std::vector<CharacterItemPtr>& items) {
  constexpr int MOST_FREE = 500;
  int free = 0;
  std::erase_if(items, [&](const CharacterItemPtr& item) { return IsFreeSlot(item) && ++free > MOST_FREE; });
  if (items.size() > ClientStorageActions::MOST_ITEMS) items.resize(ClientStorageActions::MOST_ITEMS);
  for (const CharacterItemPtr& item : items) MakeUsable(*item);
}

// Raises a negative value to 0: nobody could ever pay off a debt as large as a changed program may bring.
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

void DadEzuNetworkManager::KeepWhatOneCanHave(PlayerCharacterData& character) {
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

  constexpr size_t LONGEST_TEXT = 100;  // all of it is saved every few seconds
  std::vector<CharacterHotkeyPtr> hotkeys = character.Hotkeys().Items();
  std::erase_if(hotkeys, [](const CharacterHotkeyPtr& hotkey) {
    return hotkey->hotkeyId.size() > LONGEST_TEXT || hotkey->relateId.size() > LONGEST_TEXT;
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
  constexpr int32_t MOST_QUESTS = 2000;  // of another game, in a long life
  KeepAsMany(character.Quests(), [](const CharacterQuest& quest) { return Had{quest.GetQuest()}; }, MOST_QUESTS);
  KeepAsMany(character.SkillUsages(), [](const CharacterSkillUsage& usage) {
    return usage.GetSkill() ? Had{usage.GetSkill()} : Had{usage.GetGuildSkill()};
  });
  KeepAsMany(character.Buffs());
}

// ---------------------------------------------------------------- and home

static std::vector<CharacterItemPtr> ThingsOf(const IPlayerCharacterData& character) {
  std::vector<CharacterItemPtr> things = character.NonEquipItems().Items();
  things.insert(things.end(), character.EquipItems().begin(), character.EquipItems().end());
  for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
    things.insert(things.end(), {hands->rightHand, hands->leftHand});
  return things;
}
// Takes away what the guest's own game doesn't know, beyond as much as he has brought: he could neither see, use nor
// throw it away, and it would fill his bag for good.
static void LeaveUnknown(const std::vector<CharacterItemPtr>& things, const std::vector<CharacterItemPtr>& brought) {
  using CharacterInventoryExtension::IsUnknown;
  std::map<int32_t, int> left;
  for (const CharacterItemPtr& item : brought)
    if (IsUnknown(item)) ++left[item->dataId];
  for (const CharacterItemPtr& item : things)
    if (IsUnknown(item) && --left[item->dataId] < 0) *item = CharacterItem();
}

template <class Record>
static ByteWriter Written(const Record& record) {
  ByteWriter writer;
  if constexpr (std::derived_from<Record, IPlayerCharacterData>)
    PlayerCharacterDataExtension::SerializeCharacterData(record, writer);
  else engine::WriteWire(writer, record);
  return writer;
}
// Whether a host has loaded a guest with more than so many slots can hold: no other host could let him in again, and
// his own windows could hardly show it. Who had that much before may take home a little more of each visit.
template <class Record>
static bool IsTooMuch(const ByteWriter& now, const Record& before, int slots) {
  constexpr size_t WITHOUT_THINGS = 32 << 10, OF_A_SLOT = 100, MORE = 4 << 10;  // bytes
  return now.Size() > WITHOUT_THINGS + OF_A_SLOT * static_cast<size_t>(std::max(0, slots)) &&
         now.Size() > Written(before).Size() + MORE;
}

void DadEzuNetworkManager::KeepStored(std::vector<CharacterItemPtr> items) {
  const int16_t slots = GameInstance::Singleton()->playerStorage.slotLimit;
  if (slots > 0 && IsTooMuch(Written(items), broughtStorageItems_, slots)) return;
  KeepUsable(items);
  LeaveUnknown(items, selectedCharacterStorageItems_.Items());
  selectedCharacterStorageItems_.Assign(std::move(items));
}

// Whether anybody of this game offers a place there to come back to life.
static bool IsBed(const std::string& mapId, const Vector3& place) {
  const BaseMapInfo* map = GameInstance::MapInfos().Get(mapId);
  return map && std::ranges::any_of(GameInstance::NpcDialogs(), [&](const auto& each) {
           const auto* dialog = engine::Cast<NpcDialog>(each.second);
           return dialog && dialog->saveRespawnMap == map && dialog->saveRespawnPosition == place;
         });
}
// Whether a character can go on from there: on the ground, or it would fall for hours; in a flat world, inside the
// walls that surround each map.
static bool IsOnMap(const Vector3& place) {
  if (!EntityMovementFunctions::IsInWorld(place)) return false;
  if (IsFlatWorld()) {
    constexpr float FAR = 10'000;
    constexpr Vector3 WAYS[] = {{FAR, 0}, {-FAR, 0}, {0, FAR}, {0, -FAR}};
    return std::ranges::all_of(WAYS, [&](const Vector3& way) { return IsWallBetween(place, place + way); });
  }
  engine::PhysicsHit hits[8];
  Vector3 ground;
  return PhysicUtils::FindGroundedPosition(place, hits, 2 * BaseGameEntity::GROUND_DETECTION_DISTANCE,
                                           GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask(), ground);
}

// The host decides what happens to a guest's character, but not who it is: its name, body and faction stay. And it must
// be one to play on with: of a class that this game has, not dead or stunned for ever, and coming back to life inside
// the world.
void DadEzuNetworkManager::KeepWhoItIs(PlayerCharacterData& changed) const {
  if (IsServer() || !brought_ || brought_->Id() != changed.Id()) return;
  changed.SetCharacterName(brought_->CharacterName());
  changed.SetEntityId(brought_->EntityId());
  changed.SetFactionId(brought_->FactionId());
  changed.SetUnmuteTime(brought_->UnmuteTime());  // who was silenced there may speak elsewhere
  if (!GameInstance::PlayerCharacters().Has(changed.DataId())) changed.SetDataId(brought_->DataId());
  const auto isBelowNothing = [](const CharacterAttributePtr& attribute) { return attribute->amount < 0; };
  if (changed.Level() < 1 || std::ranges::any_of(changed.Attributes(), isBelowNothing)) {
    changed.SetLevel(brought_->Level());
    changed.Attributes() = brought_->Attributes();
  }
  LeaveUnknown(ThingsOf(changed), ThingsOf(*brought_));
  KeepWhatOneCanHave(changed);

  constexpr float MOST_EXTENDED = 100;  // times
  std::vector<CharacterBuffPtr> buffs = changed.Buffs().Items();
  std::erase_if(buffs, [](const CharacterBuffPtr& buff) {
    const float duration = BuffExtension::GetDuration(buff->GetBuff(), 1);
    return duration > 0 && !(buff->buffRemainsDuration <= MOST_EXTENDED * duration);
  });
  changed.Buffs().Assign(std::move(buffs));

  if (!IsBed(changed.RespawnMapName(), changed.RespawnPosition())) {
    changed.SetRespawnMapName(brought_->RespawnMapName());
    changed.SetRespawnPosition(brought_->RespawnPosition());
  }
  if (IsOnMap(changed.CurrentPosition())) return;
  changed.SetCurrentMapName(changed.RespawnMapName());
  changed.SetCurrentPosition(changed.RespawnPosition());
}

// A deep copy: what still happens to the character in the world doesn't reach it.
std::shared_ptr<PlayerCharacterData> DadEzuNetworkManager::AsTakenHome(
    const BasePlayerCharacterEntity& character) const {
  const auto now = PlayerCharacterDataExtension::AsItIsNow(character);
  now->SetLastUpdate(character.LastUpdate());  // it isn't saved by this
  ByteWriter writer = Written(*now);
  if (!IsServer() && brought_ && GameInstance::Singleton()->IsLimitInventorySlot() &&
      IsTooMuch(writer, *brought_, CharacterDataCacheManager::GetCaches(*brought_).limitItemSlot))
    writer = Written(*brought_);  // he goes home as he came
  ByteReader reader(writer.Bytes());
  auto taken = std::make_shared<PlayerCharacterData>();
  PlayerCharacterDataExtension::DeserializeCharacterData(*taken, reader);
  KeepWhoItIs(*taken);
  return taken;
}

}  // namespace Kalvora
