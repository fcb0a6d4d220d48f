#include "online/map/MMOServerBankMessageHandlers.h"

#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "online/map/MMOServerGuildMessageHandlers.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerBankMessageHandlers> registered;

Task<bool> MMOServerBankMessageHandlers::MoveGold(Ref<Player> player, Purse from, Purse to, int32_t amount,
                                                  UITextKeys& refusal) {
  MapPersistence& persistence = *gameObject->GetComponent<MapPersistence>();
  const UITextKeys tooPoor = refusal;
  refusal = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!persistence.IsReady()) co_return false;
  bool isMoved = false;
  if (from != Purse::Character) {
    isMoved = co_await Change(player, from, -amount, amount);
  } else if (co_await persistence.Turn(player) && player->Gold() >= amount) {
    player->SetGold(player->Gold() - amount);
    isMoved = co_await Change(player, to, amount, 0);
    if (!isMoved && player) player->SetGold(GenericUtils::Increase(player->Gold(), amount));
  }
  refusal = persistence.ErrorOrUnavailable(tooPoor);
  co_return isMoved;
}

// Adds `amount` to a bank, and `given` to the player's gold. Members see their guild's new balance on every map.
Task<bool> MMOServerBankMessageHandlers::Change(Ref<Player> player, Purse purse, int32_t amount, int32_t given) {
  MapPersistence& persistence = *gameObject->GetComponent<MapPersistence>();
  const PendingGrant gives = given == 0 ? PendingGrant() : PendingGrant{.CharacterId = player->Id(), .Gold = given};
  if (purse == Purse::User) {
    const auto answer = co_await persistence.Ask(player, Types::RequestChangeGold, {player->UserId(), amount}, gives);
    if (answer.code != AckCode::Success) co_return false;
    if (player) player->SetUserGold(answer.response.Gold);
    co_return true;
  }
  const int32_t guildId = player->GuildId();
  const auto answer = co_await persistence.Ask(player, Types::RequestChangeGuildGold, {guildId, amount}, gives);
  if (answer.code != AckCode::Success) co_return false;
  gameObject->GetComponent<MMOServerGuildMessageHandlers>()->TellGold(guildId, answer.response.GuildGold);
  co_return true;
}

}  // namespace Kalvora::MMO
