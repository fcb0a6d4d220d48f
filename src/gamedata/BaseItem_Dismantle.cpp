#include "gamedata/BaseItem.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

std::vector<ItemAmount> BaseItem::GetDismantleReturnItems(const CharacterItemPtr& dismantlingItem, int16_t amount) {
  return Unbuilt();
}

}  // namespace Kalvora
