#include "server/PlayerRequests.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

BasePlayerCharacterEntity* PlayerRequests::FindAsker(engine::ConnectionId connection, PlayerMay may, bool waits,
                                                     UITextKeys& refusal) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  BasePlayerCharacterEntity* player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  refusal = player ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  if (!player || (may == PlayerMay::Act && !player->CanDoActions())) return nullptr;
  bool mayAsk = true;
  if (may == PlayerMay::Look) mayAsk = TryAcquire(AddressOf(connection), Limit::Act);
  else if (may == PlayerMay::Act || waits) mayAsk = TryAcquire(*player, Limit::Act);
  else NoteActivity(*player);
  if (!mayAsk) refusal = UITextKeys::UI_ERROR_NOT_ALLOWED;
  return mayAsk ? player : nullptr;
}

}  // namespace Kalvora
