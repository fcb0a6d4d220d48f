#include "server/BaseServerBankMessageHandlers.h"

#include "core/localisation/UITextKeys.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/server/ServerGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using Self = BaseServerBankMessageHandlers;

template <Self::Purse FROM, Self::Purse TO>
engine::Task<bool> Self::Move(Ref<Player> player, const RequestGoldMessage& asked, ResponseMessage& answer) {
  if ((FROM == Purse::Guild || TO == Purse::Guild) && !GuildOf(*player)) {
    answer.message = UITextKeys::UI_ERROR_NOT_JOINED_GUILD;
    co_return false;
  }
  if (asked.gold == 0) co_return true;  // what the window offers first
  UITextKeys refusal = FROM == Purse::Character ? UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_DEPOSIT
                                                : UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_WITHDRAW;
  if (asked.gold > 0 && co_await MoveGold(player, FROM, TO, asked.gold, refusal)) co_return true;
  answer.message = refusal;
  co_return false;
}

void Self::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  Answer(server, Consts::DEPOSIT_USER_GOLD, &Self::Move<Purse::Character, Purse::User>);
  Answer(server, Consts::WITHDRAW_USER_GOLD, &Self::Move<Purse::User, Purse::Character>);
  Answer(server, Consts::DEPOSIT_GUILD_GOLD, &Self::Move<Purse::Character, Purse::Guild>);
  Answer(server, Consts::WITHDRAW_GUILD_GOLD, &Self::Move<Purse::Guild, Purse::Character>);
}

}  // namespace Kalvora
