#include "world/player/PlayerCharacterItemLockAndExpireComponent.h"

#include "core/GameInstance.h"
#include "inventory/ItemStacks.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterItemLockAndExpireComponent> registered;

void PlayerCharacterItemLockAndExpireComponent::EntityUpdate() {
  BasePlayerCharacterEntity& player = *Entity();
  if (!player.IsServer()) return;
  updatingTime_ += engine::App::Current().time.unscaledDeltaTime;
  if (updatingTime_ < ITEM_UPDATE_DURATION || player.IsDead() || player.IsRecaching()) return;

  const int64_t now = engine::App::Current().time.UnixSeconds();
  const bool isLimitSlot = GameInstance::Singleton()->IsLimitInventorySlot();
  CharacterItemList& items = player.NonEquipItems();
  bool hasExpired = false;
  for (int i = items.Count() - 1; i >= 0; --i) {
    const CharacterItemPtr item = items[i];
    if (item->ShouldRemove(now)) {
      if (isLimitSlot) items.Set(i, CharacterItem::CreateEmptySlot());
      else items.RemoveAt(i);
      hasExpired = true;
    } else if (item->IsLock()) {
      item->Update(updatingTime_);
      items.Set(i, item);
    }
  }
  if (hasExpired) CharacterDataExtension::FillEmptySlots(player);
  updatingTime_ = 0;
}

}  // namespace Kalvora
