#include "world/player/PlayerCharacterItemLockAndExpireComponent.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "inventory/ItemStacks.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterItemLockAndExpireComponent> registered;

static constexpr int MAX_CHANGES = 50;  // in a frame: each of them is told to the player

static bool IsTimed(const CharacterItemPtr& item) { return item && (item->expireTime > 0 || item->IsLock()); }

void PlayerCharacterItemLockAndExpireComponent::EntityAwake() {
  // It tells the last change of a frame only, so it doesn't say which items have changed.
  Entity()->onNonEquipItemsOperation.Add(this, [this](engine::ListOperation, int) { hasTimed_ = true; });
}

void PlayerCharacterItemLockAndExpireComponent::EntityUpdate() {
  BasePlayerCharacterEntity& player = *Entity();
  if (!player.IsServer()) return;
  updatingTime_ += engine::App::Current().time.unscaledDeltaTime;
  if (player.IsDead() || player.IsRecaching()) return;
  CharacterItemList& items = player.NonEquipItems();
  if (next_ < 0) {
    if (updatingTime_ < ITEM_UPDATE_DURATION) return;
    passed_ = std::exchange(updatingTime_, 0.0f);
    if (!std::exchange(hasTimed_, false)) return;
    next_ = items.Count() - 1;
  }
  const int64_t now = engine::App::Current().time.UnixSeconds();
  const int count = items.Count();
  next_ = std::min(next_, count - 1);
  for (int left = MAX_CHANGES; next_ >= 0 && left > 0; --next_) {
    hasTimed_ |= IsTimed(items[next_]);
    left -= PassTime(items, next_, now);
  }
  if (next_ < 0 && hasTimed_) CharacterDataExtension::FillEmptySlots(player);
}

// As early as any lock may end, of those that were set at the same time.
void PlayerCharacterItemLockAndExpireComponent::Rest(int32_t dataId, float seconds) {
  restsUntil_[dataId] = engine::App::Current().time.unscaledTime + double{seconds - ITEM_UPDATE_DURATION};
}
float PlayerCharacterItemLockAndExpireComponent::RestOf(int32_t dataId) const {
  const auto found = restsUntil_.find(dataId);
  if (found == restsUntil_.end()) return 0;
  return std::max(0.0f, static_cast<float>(found->second - engine::App::Current().time.unscaledTime));
}

bool PlayerCharacterItemLockAndExpireComponent::PassTime(CharacterItemList& items, int index, int64_t now) {
  const CharacterItemPtr item = items[index];
  if (item->ShouldRemove(now)) {
    if (GameInstance::Singleton()->IsLimitInventorySlot()) items.Set(index, CharacterItem::CreateEmptySlot());
    else items.RemoveAt(index);
  } else if (item->IsLock()) {
    item->Update(passed_);
    items.Set(index, item);
  } else {
    return false;
  }
  return true;
}

}  // namespace Kalvora
