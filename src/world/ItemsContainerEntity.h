// Something with items in it that may be taken one by one: a corpse, a chest that was found.
#pragma once

#include "character/SyncLists.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

class ItemsContainerEntity : public Described<ItemsContainerEntity, BaseGameEntity> {
 public:
  SyncListCharacterItem items{*this};
  bool IsAbleToLoot(const BaseCharacterEntity& character) const;
  void PickedUp();  // server: something was taken; it goes when it is empty
};

}  // namespace Kalvora
