// What equipment is made of: its models on a character, its requirements, its bonuses.
#pragma once

#include "core/Amounts.h"
#include "core/CharacterStats.h"

namespace Kalvora {

// A model on a character's socket: a copy of a template, or one of the objects the character's own model brings along.
struct EquipmentModel {
  std::string equipSocket;
  bool useInstantiatedObject = false;
  Ref<GameObject> model;
  int32_t instantiatedObjectIndex = 0;
  Vector3 localPosition;
  Vector3 localEulerAngles;
  Vector3 localScale;
  static void Describe(ClassBuilder<EquipmentModel>& model);
};

struct EquipmentRequirement {
  PlayerCharacter* availableClass = nullptr;
  std::vector<PlayerCharacter*> availableClasses;
  int16_t level = 0;
  std::vector<AttributeAmount> attributeAmounts;
  static void Describe(ClassBuilder<EquipmentRequirement>& requirement);

  bool HasAvailableClasses() const { return availableClass || !availableClasses.empty(); }
  bool ClassIsAvailable(const PlayerCharacter* characterClass) const;  // also when no class is named
};

// Flat bonuses: of a set's pieces, and of what sits in a socket.
struct EquipmentBonus {
  CharacterStats stats;
  CharacterStats statsRate;
  std::vector<AttributeAmount> attributes;
  std::vector<AttributeAmount> attributesRate;
  std::vector<ResistanceAmount> resistances;
  std::vector<ArmorAmount> armors;
  std::vector<DamageAmount> damages;
  std::vector<SkillLevel> skills;
  static void Describe(ClassBuilder<EquipmentBonus>& bonus);
};

enum class FireType : uint8_t { SingleFire, Automatic, FireOnRelease };

struct CrosshairSetting {
  bool hidden = false;
  float expandPerFrameWhileMoving = 0;
  float expandPerFrameWhileAttacking = 0;
  float shrinkPerFrame = 0;
  float shrinkPerFrameWhenAttacked = 0;
  float minSpread = 0;
  float maxSpread = 0;
  float recoilX = 0;
  float recoilY = 0;
  static void Describe(ClassBuilder<CrosshairSetting>& crosshair);
};

}  // namespace Kalvora
