#include "server/PlayerRequests.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

BasePlayerCharacterEntity* PlayerRequests::FindAsker(engine::ConnectionId connection, PlayerMay may,
                                                     UITextKeys& refusal) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  BasePlayerCharacterEntity* player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  refusal = player ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  return player && (may == PlayerMay::Ask || player->CanDoActions()) ? player : nullptr;
}

}  // namespace Kalvora
