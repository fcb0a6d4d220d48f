// The players' characters that designers make, for games in 3D and in 2D. They want a movement component beside them.
#pragma once

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

class PlayerCharacterEntity : public Described<PlayerCharacterEntity, BasePlayerCharacterEntity> {
 public:
  static void Describe(ClassBuilder<PlayerCharacterEntity>& player);
  bool writeAddonLog = false;  // tells of each step of its life at which add-ons may act

 protected:
  void InitialRequiredComponents() override;
};

class PlayerCharacterEntity2D : public Described<PlayerCharacterEntity2D, BasePlayerCharacterEntity> {
 protected:
  void InitialRequiredComponents() override;
};

}  // namespace Kalvora
