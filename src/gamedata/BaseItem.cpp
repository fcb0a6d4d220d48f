#include "gamedata/BaseItem.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "engine/object/GameObject.h"
#include "gamedata/AimPosition.h"
#include "gamedata/ItemRefine.h"

namespace Kalvora {

void CashShopItemGeneratingData::Describe(ClassBuilder<CashShopItemGeneratingData>& data) {
  data.Fields<&CashShopItemGeneratingData::amount, &CashShopItemGeneratingData::sellPriceCash,
              &CashShopItemGeneratingData::sellPriceGold>();
}
void BaseItem::Describe(ClassBuilder<BaseItem>& item) {
  item.Fields<&BaseItem::sellPrice, &BaseItem::weight, &BaseItem::maxStack, &BaseItem::itemRefine,
              &BaseItem::lockDuration, &BaseItem::dropModel, &BaseItem::dismantleReturnGold,
              &BaseItem::dismantleReturnItems, &BaseItem::cashShopItemGeneratingList>();
}

int32_t BaseItem::MaxLevel() const { return Unbuilt(); }
std::string BaseItem::Title() const { return Unbuilt(); }
std::string BaseItem::RarityTitle() const { return Unbuilt(); }
bool BaseItem::Validate() { return Unbuilt(); }
void BaseItem::GenerateCashShopItems() { Unbuilt(); }

}  // namespace Kalvora
