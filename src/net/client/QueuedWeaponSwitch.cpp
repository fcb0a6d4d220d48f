#include "net/client/QueuedWeaponSwitch.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

struct LastWish {
  engine::Task<> task;
  double until = 0;  // on the unscaled clock
};
static LastWish& Last() { return engine::App::Current().Shared<LastWish>(); }
static double Now() { return engine::App::Current().time.unscaledTime; }

bool QueuedWeaponSwitch::IsOpen() { return !Last().task.IsDone() && Now() < Last().until; }

void QueuedWeaponSwitch::Begin(engine::Task<> wish) {
  constexpr double PATIENCE = 2;  // seconds
  Last().task.Stop();
  Last() = {std::move(wish), Now() + PATIENCE};
}

// The server sees the end of the blow a little later than the player, and may have to be asked more than once.
engine::Task<bool> QueuedWeaponSwitch::HandsAreFree() {
  constexpr int ASKS_EVERY_MS = 100;
  co_await engine::Delay(ASKS_EVERY_MS);
  for (;;) {
    const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
    if (!hero || hero->IsDead() || hero->Dealing().IsDealing() || Now() >= Last().until) co_return false;
    if (hero->CanDoActions()) co_return true;
    co_await engine::NextFrame();
  }
}

std::string QueuedWeaponSwitch::ItemAt(int32_t index) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  return hero && hero->NonEquipItems().HasIndex(index) ? hero->NonEquipItems()[index]->id : std::string();
}
bool QueuedWeaponSwitch::FindItem(const std::string& id, int16_t& index) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  for (int i = 0; hero && i < hero->NonEquipItems().Count(); ++i) {
    if (hero->NonEquipItems()[i]->id != id) continue;
    index = static_cast<int16_t>(i);
    return true;
  }
  return false;
}

}  // namespace Kalvora
