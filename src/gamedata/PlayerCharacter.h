// A class that players choose: what it can do, what it begins with, and where.
#pragma once

#include <optional>

#include "gamedata/BaseCharacter.h"

namespace Kalvora {

// Where a new character of a faction begins.
struct StartMapByCondition {
  Faction* forFaction = nullptr;
  BaseMapInfo* startMap = nullptr;
  bool useOverrideStartPosition = false;
  Vector3 overrideStartPosition;
  bool useOverrideStartRotation = false;
  Vector3 overrideStartRotation;
  static void Describe(ClassBuilder<StartMapByCondition>& start);

  BaseMapInfo* StartMap() const;  // the game's first map when none is set
  Vector3 StartPosition() const;
  Vector3 StartRotation() const;
};

// A hotkey that a new character has already: with a skill, or with an item.
struct StartHotkey {
  std::string hotkeyId;
  BaseSkill* skill = nullptr;
  BaseItem* item = nullptr;
  static void Describe(ClassBuilder<StartHotkey>& hotkey);
};

class PlayerCharacter : public Described<PlayerCharacter, BaseCharacter> {
 public:
  PlayerCharacter();
  ~PlayerCharacter() override;
  static void Describe(ClassBuilder<PlayerCharacter>& character);
  std::vector<SkillLevel> skillLevels;
  BaseItem* rightHandEquipItem = nullptr;
  BaseItem* leftHandEquipItem = nullptr;
  std::vector<BaseItem*> armorItems;
  std::vector<ItemAmount> startItems;
  std::vector<StartHotkey> startHotkeys;
  BaseMapInfo* startMap = nullptr;
  bool useOverrideStartPosition = false;
  Vector3 overrideStartPosition;
  bool useOverrideStartRotation = false;
  Vector3 overrideStartRotation;
  std::vector<StartMapByCondition> startPointsByCondition;

  const SkillMap& CacheSkillLevels() const override;
  BaseMapInfo* StartMap() const;
  Vector3 StartPosition() const;
  Vector3 StartRotation() const;
  void GetStartMapAndTransform(const IPlayerCharacterData& character, BaseMapInfo*& map, Vector3& position,
                               Vector3& rotation) const;
  bool Validate() override;
  void PrepareRelatesData() override;

 private:
  StartMapByCondition OwnStart() const;
  mutable std::optional<SkillMap> skillLevels_;
};

}  // namespace Kalvora
