// Taking things from the ground and out of containers, dropping them, sending pets away. The owner's program asks, the
// server decides.
#include <algorithm>

#include "character/CharacterRelatesDataExtension.h"
#include "combat/CharacterAction.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/OwnershipTransfer.h"
#include "entities/PlayerRateLimits.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerNotices.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"

namespace Kalvora {

using namespace CharacterDataExtension;

// ---------------------------------------------------------------- asking

bool BaseCharacterEntity::CallServerPickupItem(uint32_t objectId) {
  wishes.Add([this, objectId] {
    if (Call<&BaseCharacterEntity::ServerPickupItem>(objectId)) CallAllPlayPickupAnimation();
  });
  return !IsDead();
}
bool BaseCharacterEntity::CallServerPickupItemFromContainer(uint32_t objectId, int32_t itemsContainerIndex,
                                                            int16_t amount) {
  const auto* container = engine::Cast<ItemsContainerEntity>(FindByObjectId(objectId));
  if (IsDead() || !container || !container->items.HasIndex(itemsContainerIndex)) return false;
  wishes.Add({*container, container->items, itemsContainerIndex}, [this, objectId, amount](int16_t place) {
    if (Call<&BaseCharacterEntity::ServerPickupItemFromContainer>(objectId, place, amount))
      CallAllPlayPickupAnimation();
  });
  return true;
}
bool BaseCharacterEntity::CallServerPickupAllItemsFromContainer(uint32_t objectId) {
  wishes.Add([this, objectId] {
    if (Call<&BaseCharacterEntity::ServerPickupAllItemsFromContainer>(objectId)) CallAllPlayPickupAnimation();
  });
  return !IsDead();
}
bool BaseCharacterEntity::CallServerPickupNearbyItems() {
  wishes.Add([this] {
    if (Call<&BaseCharacterEntity::ServerPickupNearbyItems>()) CallAllPlayPickupAnimation();
  });
  return !IsDead();
}
bool BaseCharacterEntity::CallServerDropItem(int16_t nonEquipIndex, int16_t amount) {
  if (IsDead() || !nonEquipItems.HasIndex(nonEquipIndex)) return false;
  wishes.Add({*this, nonEquipItems, nonEquipIndex},
             [this, amount](int16_t place) { Call<&BaseCharacterEntity::ServerDropItem>(place, amount); });
  return true;
}
bool BaseCharacterEntity::CallServerUnSummon(uint32_t objectId) {
  return Call<&BaseCharacterEntity::ServerUnSummon>(objectId);
}

// ---------------------------------------------------------------- answering

static void Refuse(const BaseCharacterEntity& character, UITextKeys reason) {
  if (const auto messages = GameInstance::ServerGameMessageHandlers())
    messages->SendGameMessage(character.ConnectionId(), reason);
}
// Tells the player of each thing that comes into the bag.
static OnIncreaseItem Notice(const BaseCharacterEntity& character) {
  return [connection = character.ConnectionId()](int32_t dataId, int16_t /*level*/, int16_t amount) {
    if (const auto messages = GameInstance::ServerGameMessageHandlers())
      messages->NotifyRewardItem(connection, dataId, amount);
  };
}
bool BaseCharacterEntity::TryFreeHands() {
  auto* action = CanDoActions() ? nullptr : gameObject->GetComponent<CharacterAction>();
  if (action && !action->TryFreeHands()) Refuse(*this, UITextKeys::UI_ERROR_NOT_ALLOWED);
  return CanDoActions();
}
// What lies there, if it is near enough and not kept for others.
template <class Loot>
static Loot* FindLoot(BaseCharacterEntity& character, uint32_t objectId) {
  auto* loot = engine::Cast<Loot>(BaseGameEntity::FindByObjectId(objectId));
  if (!loot) return nullptr;
  if (!character.IsGameEntityInDistance(*loot, GameInstance::Singleton()->pickUpItemDistance, true))
    return Refuse(character, UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR), nullptr;
  if (!loot->IsAbleToLoot(character)) return Refuse(character, UITextKeys::UI_ERROR_NOT_ABLE_TO_LOOT), nullptr;
  return loot;
}

static constexpr int MAX_HANDFULS = 50;  // at once: the bag is looked through for each

void BaseCharacterEntity::ServerPickupItem(uint32_t objectId) {
  auto* drop = TryFreeHands() ? FindLoot<ItemDropEntity>(*this, objectId) : nullptr;
  if (!drop) return;
  if (IncreasingItemsWillOverwhelming(*this, drop->DropItems()))
    return Refuse(*this, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  IncreaseItems(*this, drop->DropItems(), Notice(*this));
  FillEmptySlots(*this);
  OnOwnershipTransfer().Raise(*drop, *this);
  drop->PickedUp();
}

void BaseCharacterEntity::ServerPickupItemFromContainer(uint32_t objectId, int32_t itemsContainerIndex,
                                                        int16_t amount) {
  auto* container = TryFreeHands() ? FindLoot<ItemsContainerEntity>(*this, objectId) : nullptr;
  if (!container || !container->items.HasIndex(itemsContainerIndex)) return;
  const CharacterItemPtr taken = container->items[itemsContainerIndex]->Clone();
  if (amount < 0) amount = taken->amount;
  if (amount == 0 || taken->amount < amount) return;
  taken->amount = amount;
  if (IncreasingItemsWillOverwhelming(*this, std::vector{taken}))
    return Refuse(*this, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  IncreaseItems(*this, taken, Notice(*this));
  DecreaseItemsByIndex(container->items, itemsContainerIndex, amount, false);
  OnOwnershipTransfer().Raise(*container, *this);
  container->PickedUp();
  FillEmptySlots(*this);
}

void BaseCharacterEntity::ServerPickupAllItemsFromContainer(uint32_t objectId) {
  auto* container = TryFreeHands() ? FindLoot<ItemsContainerEntity>(*this, objectId) : nullptr;
  if (!container) return;
  for (int handfuls = MAX_HANDFULS; handfuls > 0 && !container->items.Empty(); --handfuls) {
    const CharacterItemPtr taken = container->items[0];
    if (IncreasingItemsWillOverwhelming(*this, std::vector{taken})) {
      Refuse(*this, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
      break;
    }
    IncreaseItems(*this, taken, Notice(*this));
    container->items.RemoveAt(0);
  }
  OnOwnershipTransfer().Raise(*container, *this);
  container->PickedUp();
  FillEmptySlots(*this);
}

void BaseCharacterEntity::ServerPickupNearbyItems() {
  if (!TryFreeHands() || !TryAcquire(*this, Limit::Act)) return;
  const GameInstance& game = *GameInstance::Singleton();
  int handfuls = MAX_HANDFULS;
  bool isToldWhyNot = false;  // once, however much lies there for others
  auto drops = FindGameEntitiesInDistance<ItemDropEntity>(game.pickUpItemDistance, game.itemDropLayer.Mask());
  // First the items reserved for this player: another one may hide them under hundreds of dropped items until the
  // reservation ends.
  std::ranges::partition(drops, [&](const ItemDropEntity* drop) { return drop->Looters().contains(Id()); });
  for (const ItemDropEntity* drop : drops) {
    const bool isAble = drop->IsAbleToLoot(*this);
    if (isAble && --handfuls < 0) return;
    if (isAble || !std::exchange(isToldWhyNot, true)) ServerPickupItem(drop->ObjectId());
  }
}

void BaseCharacterEntity::ServerDropItem(int16_t index, int16_t amount) {
  if (!TryFreeHands() || !nonEquipItems.HasIndex(index) || amount < 1) return;
  const CharacterItemPtr& carried = nonEquipItems[index];
  if (IsEmptySlot(carried) || carried->amount < amount) return;
  const GameInstance& game = *GameInstance::Singleton();
  if (game.playerDropItemMode == PlayerDropItemMode::DropOnGround) {
    if (!TryAcquire(*this, Limit::Act)) return Refuse(*this, UITextKeys::UI_ERROR_NOT_ALLOWED);
    const CharacterItemPtr dropped = carried->Clone();
    dropped->amount = amount;
    std::set<std::string> looters;
    if (game.canPickupItemsWhichDropsByPlayersImmediately) looters.insert(Id());
    if (!ItemDropEntity::DropItem(*this, dropped, looters)) return;  // it can't lie there: it stays
  }
  DecreaseItemsByIndex(*this, index, amount);
  FillEmptySlots(*this);
}

void BaseCharacterEntity::ServerUnSummon(uint32_t objectId) {
  const int32_t index = IndexOfSummon(*this, objectId);
  if (index < 0) return;
  const CharacterSummonPtr summon = summons[index];
  if (summon->type != SummonType::PetItem && summon->type != SummonType::Custom) return;
  summons.RemoveAt(index);
  summon->UnSummon(*this);
}

}  // namespace Kalvora
