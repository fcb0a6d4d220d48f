// A portal that takes only the experienced, and their gold.
#pragma once

#include "world/objects/WarpPortalEntity.h"

namespace Kalvora {

class WarpPortalEntityEdit : public Described<WarpPortalEntityEdit, WarpPortalEntity> {
 public:
  static void Describe(ClassBuilder<WarpPortalEntityEdit>& portal);
  BaseMapInfo* mapInfo = nullptr;  // its required level and price

  void EnterWarp(BasePlayerCharacterEntity& character) override;

  // For a scene to call: the local player wants to go.
  void Gomap(GameObject* other);

 private:
  bool MayPass(const BasePlayerCharacterEntity& character) const;
};

}  // namespace Kalvora
