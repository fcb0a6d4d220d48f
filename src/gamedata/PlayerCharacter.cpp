#include "gamedata/PlayerCharacter.h"

#include <algorithm>

#include "character/IPlayerCharacterData.h"
#include "core/Amounts.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PickForFaction.h"

namespace Kalvora {

static const engine::Register<PlayerCharacter> registered;

void StartMapByCondition::Describe(ClassBuilder<StartMapByCondition>& start) {
  start.Fields<&StartMapByCondition::forFaction, &StartMapByCondition::startMap,
               &StartMapByCondition::useOverrideStartPosition, &StartMapByCondition::overrideStartPosition,
               &StartMapByCondition::useOverrideStartRotation, &StartMapByCondition::overrideStartRotation>();
}
void StartHotkey::Describe(ClassBuilder<StartHotkey>& hotkey) {
  hotkey.Fields<&StartHotkey::hotkeyId, &StartHotkey::skill, &StartHotkey::item>();
}
PlayerCharacter::PlayerCharacter() = default;
PlayerCharacter::~PlayerCharacter() = default;

void PlayerCharacter::Describe(ClassBuilder<PlayerCharacter>& character) {
  character
      .Fields<&PlayerCharacter::skillLevels, &PlayerCharacter::rightHandEquipItem, &PlayerCharacter::leftHandEquipItem,
              &PlayerCharacter::armorItems, &PlayerCharacter::startItems, &PlayerCharacter::startHotkeys,
              &PlayerCharacter::startMap, &PlayerCharacter::useOverrideStartPosition,
              &PlayerCharacter::overrideStartPosition, &PlayerCharacter::useOverrideStartRotation,
              &PlayerCharacter::overrideStartRotation, &PlayerCharacter::startPointsByCondition>();
}

// ---------------------------------------------------------------- where it begins

static BaseMapInfo* OrFirstMap(BaseMapInfo* map) {
  const auto& maps = GameInstance::MapInfos();
  return map || maps.Empty() ? map : maps.begin()->second;
}

BaseMapInfo* StartMapByCondition::StartMap() const { return OrFirstMap(startMap); }
Vector3 StartMapByCondition::StartPosition() const {
  const BaseMapInfo* map = StartMap();
  return useOverrideStartPosition ? overrideStartPosition : map ? map->StartPosition() : Vector3();
}
Vector3 StartMapByCondition::StartRotation() const {
  const BaseMapInfo* map = StartMap();
  return useOverrideStartRotation ? overrideStartRotation : map ? map->StartRotation() : Vector3();
}

// The class's own start is one for any faction.
StartMapByCondition PlayerCharacter::OwnStart() const {
  return {nullptr,
          startMap,
          useOverrideStartPosition,
          overrideStartPosition,
          useOverrideStartRotation,
          overrideStartRotation};
}
BaseMapInfo* PlayerCharacter::StartMap() const { return OwnStart().StartMap(); }
Vector3 PlayerCharacter::StartPosition() const { return OwnStart().StartPosition(); }
Vector3 PlayerCharacter::StartRotation() const { return OwnStart().StartRotation(); }

void PlayerCharacter::GetStartMapAndTransform(const IPlayerCharacterData& character, BaseMapInfo*& map,
                                              Vector3& position, Vector3& rotation) const {
  const StartMapByCondition* ofFaction = PickForFaction(startPointsByCondition, character.FactionId());
  const StartMapByCondition start = ofFaction ? *ofFaction : OwnStart();
  map = start.StartMap();
  position = start.StartPosition();
  rotation = start.StartRotation();
}

// ---------------------------------------------------------------- what it has

const SkillMap& PlayerCharacter::CacheSkillLevels() const {
  if (!skillLevels_) GameDataHelpers::CombineSkills(skillLevels_.emplace(), skillLevels);
  return *skillLevels_;
}

// Of several pieces for one place the first one stays.
static bool TakeWhatFitsNowhere(std::vector<BaseItem*>& armorItems) {
  bool hasTaken = false;
  std::vector<std::string> positions;
  for (BaseItem*& item : armorItems) {
    if (!item) continue;
    const auto* armor = ItemExtension::IsArmor(item) ? dynamic_cast<const IArmorItem*>(item) : nullptr;
    std::string position = ItemExtension::GetEquipPosition(armor);
    if (armor && std::ranges::find(positions, position) == positions.end()) {
      positions.push_back(std::move(position));
    } else {
      item = nullptr;
      hasTaken = true;
    }
  }
  return hasTaken;
}

// Takes away what no hand or body can hold together. An item that one test has taken still counts for the tests after
// it.
bool PlayerCharacter::Validate() {
  bool hasChanges = BaseGameData::Validate();
  const auto take = [&](BaseItem*& item, std::string_view why) {
    engine::LogWarning(Name(), why);
    item = nullptr;
    hasChanges = true;
  };
  const auto asWeapon = [](BaseItem* item) {
    return ItemExtension::IsWeapon(item) ? dynamic_cast<const IWeaponItem*>(item) : nullptr;
  };

  const IWeaponItem* right = asWeapon(rightHandEquipItem);
  const WeaponItemEquipType rightType = ItemExtension::GetEquipType(right);
  if (rightHandEquipItem && !(right && right->WeaponType()))
    take(rightHandEquipItem, "Right hand equipment is not weapon.");

  if (leftHandEquipItem) {
    const IWeaponItem* left = asWeapon(leftHandEquipItem);
    const WeaponItemEquipType leftType = ItemExtension::GetEquipType(left);
    const bool isShield = ItemExtension::IsShield(leftHandEquipItem);
    if (!isShield && !(left && left->WeaponType())) {
      take(leftHandEquipItem, "Left hand equipment is not weapon or shield.");
    } else if (right && isShield && rightType == WeaponItemEquipType::TwoHand) {
      take(leftHandEquipItem, "Cannot set left hand equipment because it's equipping `TwoHand` item.");
    } else if (right && left) {
      if (rightType != WeaponItemEquipType::DualWieldable)
        take(leftHandEquipItem, "Cannot set left hand equipment because it isn't equipping `DualWieldable` item.");
      else if (leftType == WeaponItemEquipType::OffHandOnly)
        take(rightHandEquipItem, "Cannot set right hand equipment because it's equipping `OffHandOnly` item.");
    }
    if (left && (leftType == WeaponItemEquipType::MainHandOnly || leftType == WeaponItemEquipType::TwoHand))
      take(leftHandEquipItem, "Left hand weapon cannot be `MainHandOnly` or `TwoHand` item.");
    if (right && rightType == WeaponItemEquipType::OffHandOnly)
      take(rightHandEquipItem, "Right hand weapon cannot be `OffHandOnly` item.");
  }

  return TakeWhatFitsNowhere(armorItems) || hasChanges;
}

void PlayerCharacter::PrepareRelatesData() {
  BaseCharacter::PrepareRelatesData();
  GameInstance::AddItems(armorItems);
  GameInstance::AddItems({rightHandEquipItem, leftHandEquipItem});
  GameInstance::AddItems(startItems);
}

}  // namespace Kalvora
