#include "ui/hud/UIWaitingForHero.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "ui/framework/UIBase.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIWaitingForHero> registered;

void UIWaitingForHero::Describe(ClassBuilder<UIWaitingForHero>& waiting) {
  waiting.Fields<&UIWaitingForHero::uiWaiting>().Methods<&UIWaitingForHero::OnClickLeave>();
}

static bool IsWaiting() {
  const BaseGameNetworkManager* game = BaseGameNetworkManager::Singleton();
  const bool isGuest = game && game->IsClient() && !game->IsServer();
  return isGuest && game->ClientConnectionId() != engine::NO_CONNECTION && !GameInstance::PlayingCharacterEntity();
}

// Counts waiting up without a hero and down with one: a hero that comes only for moments doesn't end the waiting.
void UIWaitingForHero::Update() {
  constexpr double PATIENCE = 5;  // seconds
  const double now = engine::App::Current().time.realTime, passed = now - std::exchange(seenAt_, now);
  const bool isWaiting = IsWaiting();
  waited_ = std::clamp(waited_ + (isWaiting ? passed : -passed), 0.0, 2 * PATIENCE);
  if (uiWaiting) uiWaiting->SetVisible(isWaiting && waited_ > PATIENCE);
}

void UIWaitingForHero::OnClickLeave() {
  if (BaseGameNetworkManager* game = BaseGameNetworkManager::Singleton()) game->StopHost();
}

}  // namespace Kalvora
