#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/ItemServices.h"

namespace Kalvora {

bool BaseItem::CanRefine(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage) const {
  const Refusal refuse(gameMessage);
  if (!ItemExtension::IsEquipment(this)) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT);
  if (!itemRefine || level < 1) return refuse(UITextKeys::UI_ERROR_CANNOT_REFINE);
  if (std::cmp_greater_equal(level, itemRefine->levels.size()))
    return refuse(UITextKeys::UI_ERROR_REFINE_ITEM_REACHED_MAX_LEVEL);
  return itemRefine->levels[static_cast<size_t>(level - 1)].CanRefine(character, gameMessage);
}

// Every attempt costs the same, whatever comes of it.
bool BaseItem::RefineItem(IPlayerCharacterData& character, const CharacterItemPtr& refiningItem,
                          const OnChanged& onRefine, const OnDestroyed& onDestroy, UITextKeys& gameMessage) {
  const Refusal refuse(gameMessage);
  if (IsEmptySlot(refiningItem)) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_FOUND);
  if (!refiningItem->GetEquipmentItem()) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT);
  const BaseItem& item = *refiningItem->GetItem();
  if (!item.CanRefine(character, refiningItem->level, gameMessage)) return false;

  const ItemRefineLevel& step = item.itemRefine->levels[static_cast<size_t>(refiningItem->level - 1)];
  const ItemMap materials = step.RequireItems();
  if (!ItemServices::HasMaterials(character, materials, refiningItem))
    return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);

  if (step.successRate >= engine::App::Current().random.Value()) {
    gameMessage = UITextKeys::UI_REFINE_SUCCESS;
    ++refiningItem->level;
    onRefine(refiningItem);
  } else {
    gameMessage = UITextKeys::UI_REFINE_FAIL;
    if (step.refineFailDestroyItem) {
      onDestroy();
    } else {
      refiningItem->level =
          engine::SaturateTo<int16_t>(std::max(1, refiningItem->level - step.refineFailDecreaseLevels));
      onRefine(refiningItem);
    }
  }
  ItemServices::TakeMaterials(character, materials, refiningItem);
  GameInstance::Singleton()->gameplayRule->DecreaseCurrenciesWhenRefineItem(character, step);
  return true;
}

// ---------------------------------------------------------------- by place

static bool Refine(IPlayerCharacterData& character, const ItemServices::Piece& piece, UITextKeys& gameMessage) {
  return BaseItem::RefineItem(character, piece.item, piece.putBack, piece.destroy, gameMessage);
}
bool BaseItem::RefineRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) {
  return Refine(character, ItemServices::InHand(character, false), gameMessage);
}
bool BaseItem::RefineLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) {
  return Refine(character, ItemServices::InHand(character, true), gameMessage);
}
bool BaseItem::RefineEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Refine(character, ItemServices::InList(character.EquipItems(), index), gameMessage);
}
bool BaseItem::RefineNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Refine(character, ItemServices::InList(character.NonEquipItems(), index), gameMessage);
}

}  // namespace Kalvora
