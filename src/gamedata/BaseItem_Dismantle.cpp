#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"

namespace Kalvora {

// What returns more than one record can hold stands in several. An enhancer comes back once, whatever the amount.
std::vector<ItemAmount> BaseItem::GetDismantleReturnItems(const CharacterItemPtr& dismantlingItem, int16_t amount) {
  std::vector<ItemAmount> returned;
  if (amount == 0 || IsEmptySlot(dismantlingItem)) return returned;
  if (amount < 0 || amount > dismantlingItem->amount) amount = dismantlingItem->amount;
  for (const ItemAmount& each : dismantlingItem->GetItem()->dismantleReturnItems) {
    for (int32_t left = each.amount * amount; left > 0; left -= returned.back().amount)
      returned.push_back({each.item, engine::SaturateTo<int16_t>(left)});
  }
  for (const int32_t enhancerId : dismantlingItem->sockets)
    if (BaseItem* enhancer = GameInstance::Items().Get(enhancerId)) returned.push_back({enhancer, 1});
  return returned;
}

}  // namespace Kalvora
