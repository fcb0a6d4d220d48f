#include "server/DadEzuServerBankMessageHandlers.h"

#include "core/GenericUtils.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerBankMessageHandlers> registered;

engine::Task<bool> DadEzuServerBankMessageHandlers::MoveGold(Ref<Player> player, Purse from, Purse to, int32_t amount,
                                                             UITextKeys&) {
  GuildData* guild = GuildOf(*player);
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
