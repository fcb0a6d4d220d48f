#include <algorithm>
#include <unordered_set>

#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/object/Hooks.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"

namespace Kalvora::PlayerCharacterDataExtension {

// ---------------------------------------------------------------- a new character

// What doesn't fit is not given.
static void GiveStartItems(IPlayerCharacterData& character, const std::vector<ItemAmount>& items) {
  for (const ItemAmount& each : items) {
    if (!each.item) continue;
    const int16_t maxStack = std::max<int16_t>(1, each.item->MaxStack());
    for (int32_t left = each.amount; left > 0; left -= maxStack) {
      const auto stack = static_cast<int16_t>(std::min<int32_t>(left, maxStack));
      if (!CharacterDataExtension::IncreasingItemsWillOverwhelming(character, each.item->DataId(), stack))
        CharacterDataExtension::AddOrSetNonEquipItems(character, CharacterItem::Create(*each.item, 1, stack));
    }
  }
}

static void GiveEquipment(IPlayerCharacterData& character, const PlayerCharacter& type) {
  auto weapons = std::make_shared<EquipWeapons>();
  if (type.rightHandEquipItem) weapons->rightHand = CharacterItem::Create(*type.rightHandEquipItem);
  if (type.leftHandEquipItem) weapons->leftHand = CharacterItem::Create(*type.leftHandEquipItem);
  character.SetEquipWeapons(std::move(weapons));
  for (const BaseItem* armor : type.armorItems)
    if (armor) character.EquipItems().Add(CharacterItem::Create(*armor));
}

static void SetToStart(IPlayerCharacterData& character, const PlayerCharacter& type) {
  BaseMapInfo* map = nullptr;
  Vector3 position, rotation;
  type.GetStartMapAndTransform(character, map, position, rotation);
  if (map) {
    character.SetCurrentMapName(map->Id());
    character.SetRespawnMapName(map->Id());
  }
  character.SetCurrentPosition(position);
  character.SetRespawnPosition(position);
  character.SetCurrentRotation(rotation);
}

static void GiveStartHotkeys(IPlayerCharacterData& character, const std::vector<StartHotkey>& hotkeys) {
  for (const StartHotkey& start : hotkeys) {
    const auto hotkey = std::make_shared<CharacterHotkey>();
    hotkey->hotkeyId = start.hotkeyId;
    hotkey->type = start.skill ? HotkeyType::Skill : start.item ? HotkeyType::Item : HotkeyType::None;
    if (start.skill) hotkey->relateId = start.skill->Id();
    else if (start.item) hotkey->relateId = start.item->Id();
    character.Hotkeys().Add(hotkey);
  }
}

IPlayerCharacterData& SetNewPlayerCharacterData(IPlayerCharacterData& character, std::string name, int32_t dataId,
                                                int32_t entityId) {
  const PlayerCharacter* type = GameInstance::PlayerCharacters().Get(dataId);
  if (!type) return character;
  character.SetDataId(dataId);
  character.SetEntityId(entityId);
  character.SetCharacterName(name);
  character.SetLevel(1);
  for (const auto& [id, attribute] : GameInstance::Attributes())
    character.Attributes().Add(CharacterAttribute::Create(id, 0));
  for (const auto& [skill, level] : type->CacheSkillLevels()) character.Skills().Add(CharacterSkill::Create(*skill, 0));
  GiveEquipment(character, *type);

  const GameInstance& game = *GameInstance::Singleton();
  const NewCharacterSetting* setting = game.newCharacterSetting;
  GiveStartItems(character, setting ? setting->startItems : game.startItems);
  GiveStartItems(character, type->startItems);
  GiveStartHotkeys(character, type->startHotkeys);
  CharacterDataExtension::FillEmptySlots(character);

  const CharacterStats& total = CharacterDataCacheManager::GetCaches(character).stats;
  character.SetCurrentHp(engine::ToInt(total.hp));
  character.SetCurrentMp(engine::ToInt(total.mp));
  character.SetCurrentStamina(engine::ToInt(total.stamina));
  character.SetCurrentFood(engine::ToInt(total.food));
  character.SetCurrentWater(engine::ToInt(total.water));
  character.SetGold(setting ? setting->startGold : game.startGold);
  SetToStart(character, *type);
  engine::RunStaticHooks<Hooks>("SetNewCharacterData", character, name, dataId, entityId);
  return character;
}

// ---------------------------------------------------------------- a saved one

// Removes the records that are of no use, and all but the last of those that mean the same; gives what was spent on
// them.
template <class Record>
static float Sort(RecordList<std::shared_ptr<Record>>& list, int16_t Record::* spent, const auto& isKnown) {
  std::unordered_set<int32_t> met;
  float refund = 0;
  for (int i = list.Count() - 1; i >= 0; --i) {
    const std::shared_ptr<Record> record = list[i];
    if (record && isKnown(record->dataId) && met.insert(record->dataId).second) continue;
    if (record) refund += std::max<int16_t>(0, (*record).*spent);
    list.RemoveAt(i);
  }
  return refund;
}

static void FitAttributes(IPlayerCharacterData& character) {
  const auto& known = GameInstance::Attributes();
  const float refund =
      Sort(character.Attributes(), &CharacterAttribute::amount, [&](int32_t id) { return known.Has(id); });
  character.SetStatPoint(character.StatPoint() + refund);
  for (const auto& [id, attribute] : known)
    if (CharacterDataExtension::IndexOfAttribute(character, id) < 0)
      character.Attributes().Add(CharacterAttribute::Create(id, 0));
}

static void FitSkills(IPlayerCharacterData& character, const SkillMap& ofClass) {
  const auto isKnown = [&](int32_t id) {
    BaseSkill* skill = GameInstance::Skills().Get(id);
    return skill && ofClass.Has(skill);
  };
  const float refund = Sort(character.Skills(), &CharacterSkill::level, isKnown);
  character.SetSkillPoint(character.SkillPoint() + refund);
  for (const auto& [skill, level] : ofClass)
    if (CharacterDataExtension::IndexOfSkill(character, skill->DataId()) < 0)
      character.Skills().Add(CharacterSkill::Create(*skill, 0));
}

static void FitEquipment(IPlayerCharacterData& character) {
  std::vector<CharacterItemPtr> setAside;
  const auto isWrong = [&](const CharacterItemPtr& item) {
    if (item && item->GetEquipmentItem()) return false;
    if (!IsFreeSlot(item)) setAside.push_back(item);
    return true;
  };
  const EquipWeaponsPtr before = character.EquipWeapons();
  auto weapons = std::make_shared<EquipWeapons>();
  if (before && !isWrong(before->rightHand)) weapons->rightHand = before->rightHand;
  if (before && !isWrong(before->leftHand)) weapons->leftHand = before->leftHand;
  character.SetEquipWeapons(std::move(weapons));
  for (int i = character.EquipItems().Count() - 1; i >= 0; --i)
    if (isWrong(character.EquipItems()[i])) character.EquipItems().RemoveAt(i);

  for (CharacterItemPtr& item : setAside) CharacterDataExtension::AddOrSetNonEquipItems(character, std::move(item));
  CharacterDataExtension::FillEmptySlots(character);
}

IPlayerCharacterData& ValidateCharacterData(IPlayerCharacterData& character) {
  const PlayerCharacter* type = GameInstance::PlayerCharacters().Get(character.DataId());
  if (!type) return character;
  FitAttributes(character);
  FitSkills(character, type->CacheSkillLevels());
  FitEquipment(character);
  engine::RunStaticHooks<Hooks>("ValidateCharacterData", character);
  return character;
}

void PutOnKnownMap(IPlayerCharacterData& character) {
  const PlayerCharacter* type = GameInstance::PlayerCharacters().Get(character.DataId());
  if (!type || GameInstance::MapInfos().Get(character.CurrentMapName())) return;
  BaseMapInfo* map = nullptr;
  Vector3 position, rotation;
  type->GetStartMapAndTransform(character, map, position, rotation);
  if (!map) return;
  character.SetCurrentMapName(map->Id());
  character.SetCurrentPosition(position);
  character.SetCurrentRotation(rotation);
}

}  // namespace Kalvora::PlayerCharacterDataExtension
