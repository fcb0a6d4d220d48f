#include "server/DadEzuServerBankMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::Task;

static const engine::Register<DadEzuServerBankMessageHandlers> registered;

static GuildData* FindGuild(const BasePlayerCharacterEntity& player) {
  IServerGuildHandlers* guilds = GameInstance::ServerGuildHandlers();
  return guilds ? guilds->TryGetGuild(player.GuildId()) : nullptr;
}

template <DadEzuServerBankMessageHandlers::Purse FROM, DadEzuServerBankMessageHandlers::Purse TO>
Task<bool> DadEzuServerBankMessageHandlers::Move(Ref<BasePlayerCharacterEntity> player, const RequestGoldMessage& asked,
                                                 ResponseMessage& answer) {
  if ((FROM == Purse::Guild || TO == Purse::Guild) && !FindGuild(*player)) {
    answer.message = UITextKeys::UI_ERROR_NOT_JOINED_GUILD;
    co_return false;
  }
  if (asked.gold > 0 && co_await MoveGold(player, FROM, TO, asked.gold)) co_return true;
  answer.message = FROM == Purse::Character ? UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_DEPOSIT
                                            : UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_WITHDRAW;
  co_return false;
}

void DadEzuServerBankMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  using Self = DadEzuServerBankMessageHandlers;
  Answer(server, Consts::DEPOSIT_USER_GOLD, &Self::Move<Purse::Character, Purse::User>);
  Answer(server, Consts::WITHDRAW_USER_GOLD, &Self::Move<Purse::User, Purse::Character>);
  Answer(server, Consts::DEPOSIT_GUILD_GOLD, &Self::Move<Purse::Character, Purse::Guild>);
  Answer(server, Consts::WITHDRAW_GUILD_GOLD, &Self::Move<Purse::Guild, Purse::Character>);
}

// ---------------------------------------------------------------- in memory

Task<bool> DadEzuServerBankMessageHandlers::MoveGold(Ref<BasePlayerCharacterEntity> player, Purse from, Purse to,
                                                     int32_t amount) {
  GuildData* guild = FindGuild(*player);
  const auto goldIn = [&](Purse purse) {
    return purse == Purse::Character ? player->Gold() : purse == Purse::User ? player->UserGold() : guild->gold;
  };
  const auto change = [&](Purse purse, int32_t by) {
    const int32_t gold = GenericUtils::Increase(goldIn(purse), by);
    if (purse == Purse::Character) return player->SetGold(gold);
    if (purse == Purse::User) return player->SetUserGold(gold);
    guild->gold = gold;
    ServerGameMessageHandlersExtensions::SendGuildToMembers(*guild, UpdateGuildMessage::UpdateType::SetGold);
  };
  if (goldIn(from) < amount) co_return false;
  change(from, -amount);
  change(to, amount);
  co_return true;
}

}  // namespace Kalvora
