/*
 * Decides whether a character may craft a recipe and then carries the exchange out. CanCraft
 * reports the first reason to refuse, and CraftItem takes the materials, gives the product,
 * charges the currencies and tells the player. Both use HasNoRoom, which judges the inventory as
 * it would be after the materials are gone. A formula wraps one recipe as game data and hands its
 * product and materials to GameInstance.
 */
#include "gamedata/ItemCraft.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/ItemServices.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerNotices.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<ItemCraftFormula> registered;

const ItemCraft ItemCraft::Empty{};

void ItemCraft::Describe(ClassBuilder<ItemCraft>& craft) {
  craft.Fields<&ItemCraft::craftingItem, &ItemCraft::amount, &ItemCraft::requireGold, &ItemCraft::craftRequirements>();
}
void ItemCraftFormula::Describe(ClassBuilder<ItemCraftFormula>& formula) {
  formula.Fields<&ItemCraftFormula::itemCraft, &ItemCraftFormula::craftDuration>();
}

// A recipe that lists 3 and then 2 of the same item asks for 5 here, so the check and the taking
// both work with one total per item.
ItemMap ItemCraft::CraftRequirements() const {
  ItemMap required;
  return GameDataHelpers::CombineItems(required, craftRequirements);
}

// The materials' weight and slots no longer count: an overloaded character can still craft.
static bool HasNoRoom(const IPlayerCharacterData& character, const ItemCraft& craft) {
  // The limits are a local copy, lowered below by what the materials weigh: ten pieces of weight 2
  // take 20 off the total.
  CarryLimits limits = CharacterDataExtension::CarryLimitsOf(character);
  const ItemMap materials = craft.CraftRequirements();
  for (const auto& [item, amount] : materials) limits.totalItemWeight -= item->Weight() * static_cast<float>(amount);
  return CharacterDataExtension::IncreasingItemsWillOverwhelming(
      ItemServices::LeftWithout(character, materials, limits.slotLimit), craft.craftingItem->DataId(), craft.Amount(),
      limits);
}

// The order of the tests matters. HasNoRoom reads craftingItem, so the null test has to precede
// it, and a character short of both room and materials is told about the room.
bool ItemCraft::CanCraft(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  gameMessage = UITextKeys::NONE;
  if (!craftingItem) gameMessage = UITextKeys::UI_ERROR_INVALID_ITEM_DATA;
  else if (!GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToCraftItem(character, *this))
    gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  else if (HasNoRoom(character, *this)) gameMessage = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
  else if (!ItemServices::HasMaterials(character, CraftRequirements()))
    gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS;
  return gameMessage == UITextKeys::NONE;
}

// The materials go first: what is made may be one of them, and must not be taken for it.
void ItemCraft::CraftItem(IPlayerCharacterData& character) const {
  // Currencies and materials are not tested again here, so CanCraft must have agreed just before.
  if (!craftingItem || HasNoRoom(character, *this)) return;
  // The product is created before anything is taken, so an empty result ends the craft at no cost
  // to the character.
  const CharacterItemPtr made = CharacterItem::Create(*craftingItem, 1, Amount());
  if (IsEmptySlot(made)) return;
  ItemServices::TakeMaterials(character, CraftRequirements());
  CharacterDataExtension::IncreaseItems(character, made);
  GameInstance::Singleton()->gameplayRule->DecreaseCurrenciesWhenCraftItem(character, *this);

  IServerGameMessageHandlers* messages = GameInstance::ServerGameMessageHandlers();
  const auto* player = dynamic_cast<const BasePlayerCharacterEntity*>(&character);
  // The notice needs a connection, which is read from a player entity. Other character data, or a
  // game without message handlers, still gets the item but no notice.
  if (messages && player) messages->NotifyRewardItem(player->ConnectionId(), craftingItem->DataId(), Amount());
}

void ItemCraftFormula::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddItems({itemCraft.craftingItem});
  GameInstance::AddItems(itemCraft.craftRequirements);
}

}  // namespace Kalvora
