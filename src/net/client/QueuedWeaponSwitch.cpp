#include "net/client/QueuedWeaponSwitch.h"

#include <algorithm>

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

struct LastWishes {
  engine::Task<> weapon, armor;
  std::string taken;  // the weapon from the bag that was asked for last, and the hand
  double until = 0;   // on the unscaled clock
};
static LastWishes& Last() { return engine::App::Current().Shared<LastWishes>(); }
static double Now() { return engine::App::Current().time.unscaledTime; }
static constexpr double PATIENCE = 2;  // seconds

bool QueuedWeaponSwitch::IsWaiting() { return Now() < Last().until; }
bool QueuedWeaponSwitch::IsOpen() { return !(Last().weapon.IsDone() && Last().armor.IsDone()) && IsWaiting(); }

bool QueuedWeaponSwitch::IsAskedAgain(std::string taken) {
  const bool isAgain = !taken.empty() && taken == Last().taken && !Last().weapon.IsDone();
  Last().taken = std::move(taken);
  if (isAgain) Last().until = Now() + PATIENCE;
  return isAgain;
}

void QueuedWeaponSwitch::Begin(engine::Task<> wish, bool isArmor) {
  if (!isArmor) Last().weapon.Stop();
  (isArmor ? Last().armor : Last().weapon) = std::move(wish);
  Last().until = Now() + PATIENCE;
}

// The server sees the end of the blow a little later than the player, and may have to be asked more than once.
engine::Task<bool> QueuedWeaponSwitch::HandsAreFree() {
  constexpr int ASKS_EVERY_MS = 100;
  co_await engine::Delay(ASKS_EVERY_MS);
  for (;;) {
    const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
    if (!hero || hero->IsDead() || hero->Dealing().IsDealing() || !IsWaiting()) co_return false;
    if (hero->CanDoActions()) co_return true;
    co_await engine::NextFrame();
  }
}

static const std::vector<CharacterItemPtr>& ItemsOf(const BasePlayerCharacterEntity& hero, bool isWorn) {
  return (isWorn ? hero.EquipItems() : hero.NonEquipItems()).Items();
}
std::string QueuedWeaponSwitch::ItemAt(int32_t index, bool isWorn) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  return hero && index >= 0 && std::cmp_less(index, ItemsOf(*hero, isWorn).size())
             ? ItemsOf(*hero, isWorn)[static_cast<size_t>(index)]->id
             : std::string();
}
bool QueuedWeaponSwitch::FindItem(const std::string& id, int16_t& index, bool isWorn) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  if (!hero) return false;
  const std::vector<CharacterItemPtr>& items = ItemsOf(*hero, isWorn);
  const auto found = std::ranges::find(items, id, &CharacterItem::id);
  if (found == items.end()) return false;
  index = static_cast<int16_t>(found - items.begin());
  return true;
}

}  // namespace Kalvora
