// The monsters that designers make, for games in 3D and in 2D. They want a movement component beside them.
#pragma once

#include "combat/BaseMonsterCharacterEntity.h"

namespace Kalvora {

class MonsterCharacterEntity : public Described<MonsterCharacterEntity, BaseMonsterCharacterEntity> {
 public:
  static void Describe(ClassBuilder<MonsterCharacterEntity>& monster);
  bool writeAddonLog = false;  // tells of each step of its life at which add-ons may act

 protected:
  void InitialRequiredComponents() override;
};

class MonsterCharacterEntity2D : public Described<MonsterCharacterEntity2D, BaseMonsterCharacterEntity> {
 protected:
  void InitialRequiredComponents() override;
};

}  // namespace Kalvora
