// Items that lie in the world for somebody to pick up.
#pragma once

#include <set>

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class ItemDropEntity : public Described<ItemDropEntity, BaseGameEntity> {
 public:
  const std::vector<CharacterItemPtr>& DropItems() const { return dropItems_; }
  bool IsAbleToLoot(const BaseCharacterEntity& character) const;  // they may be kept for others, for a while
  void PickedUp();                                                // server: it goes

  // Server: puts items beside a character. Only the looters may take them at once; without any, everybody.
  static ItemDropEntity* DropItem(BaseGameEntity& dropper, std::vector<CharacterItemPtr> items, const std::set<std::string>& looters);

 private:
  std::vector<CharacterItemPtr> dropItems_;
};

}  // namespace Kalvora
