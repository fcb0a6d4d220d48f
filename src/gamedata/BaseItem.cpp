#include "gamedata/BaseItem.h"

#include "core/Amounts.h"
#include "core/GameInstance.h"
#include "engine/object/GameObject.h"
#include "gamedata/CashShop.h"
#include "gamedata/ItemExtension.h"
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

int32_t BaseItem::MaxLevel() const {
  return itemRefine && !itemRefine->levels.empty() ? static_cast<int32_t>(itemRefine->levels.size()) : 1;
}

static std::string InColor(const Color& color, const std::string& text) {
  std::string digits;
  for (const float channel : {color.r, color.g, color.b}) {
    const int32_t byte = engine::RoundToInt(engine::Clamp01(channel) * 255);
    digits += "0123456789ABCDEF"[byte / 16];
    digits += "0123456789ABCDEF"[byte % 16];
  }
  return "<color=#" + digits + ">" + text + "</color>";
}
std::string BaseItem::Title() const {
  const std::string title = BaseGameData::Title();
  return itemRefine && itemRefine->titleColor.a != 0 ? InColor(itemRefine->titleColor, title) : title;
}
std::string BaseItem::RarityTitle() const {
  return itemRefine ? InColor(itemRefine->titleColor, itemRefine->Title()) : "Normal";
}

// What keeps a level, sockets or experience of its own can't share a slot.
bool BaseItem::Validate() {
  const bool isSingle = ItemExtension::IsEquipment(this) || ItemExtension::IsPet(this) || ItemExtension::IsMount(this);
  if (!isSingle || maxStack == 1) return false;
  maxStack = 1;
  return true;
}

void BaseItem::GenerateCashShopItems() {
  for (size_t i = 0; i < cashShopItemGeneratingList.size(); ++i) {
    auto& offer =
        engine::App::Current().assets.Create<CashShopItem>(engine::Str("<CASHSHOPITEM_", Name(), "_", i, ">"));
    offer.GenerateByItem(*this, cashShopItemGeneratingList[i]);
    GameInstance::CashShopItems()[offer.DataId()] = &offer;
  }
}

}  // namespace Kalvora
