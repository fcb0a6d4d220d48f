#include "gamedata/ItemRefine.h"

#include "character/BaseGameplayRule.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/ItemServices.h"

namespace Kalvora {

static const engine::Register<ItemRefine> registered;

void ItemRefineLevel::Describe(ClassBuilder<ItemRefineLevel>& level) {
  level.Fields<&ItemRefineLevel::successRate, &ItemRefineLevel::requireItems, &ItemRefineLevel::requireGold,
               &ItemRefineLevel::refineFailDecreaseLevels, &ItemRefineLevel::refineFailDestroyItem>();
}
void ItemRepairPrice::Describe(ClassBuilder<ItemRepairPrice>& price) {
  price.Fields<&ItemRepairPrice::durabilityRate, &ItemRepairPrice::requireGold>();
}
void ItemRefine::Describe(ClassBuilder<ItemRefine>& refine) {
  refine.Fields<&ItemRefine::titleColor, &ItemRefine::levels, &ItemRefine::repairPrices>();
}

ItemMap ItemRefineLevel::RequireItems() const {
  ItemMap required;
  return GameDataHelpers::CombineItems(required, requireItems);
}

bool ItemRefineLevel::CanRefine(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  gameMessage = UITextKeys::NONE;
  if (!GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToRefineItem(character, *this))
    gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  else if (!ItemServices::HasMaterials(character, RequireItems())) gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS;
  return gameMessage == UITextKeys::NONE;
}

bool ItemRepairPrice::CanRepair(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  const bool isEnough = GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToRepairItem(character, *this);
  gameMessage = isEnough ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  return isEnough;
}

}  // namespace Kalvora
