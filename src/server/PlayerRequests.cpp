#include "server/PlayerRequests.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/Burden.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

BasePlayerCharacterEntity* PlayerRequests::FindAsker(engine::ConnectionId connection, PlayerMay may, bool isErrand,
                                                     UITextKeys& refusal) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  BasePlayerCharacterEntity* player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  refusal = player ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  if (!player || (may == PlayerMay::Act && !player->CanDoActions())) return nullptr;
  if (may != PlayerMay::Look) NoteActivity(*player);
  const bool mayShow = may != PlayerMay::Act || MayBurden(*player, Burden::Gesture);
  if (mayShow && (!isErrand || MayBurden(*player, Burden::Errand))) return player;
  refusal = UITextKeys::UI_ERROR_NOT_ALLOWED;
  return nullptr;
}

void PlayerRequests::WasNoErrand(const Ref<Player>& player) {
  if (player) WasWelcome(*player, Burden::Errand);
}

}  // namespace Kalvora
