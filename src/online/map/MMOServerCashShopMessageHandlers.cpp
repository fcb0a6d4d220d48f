#include "online/map/MMOServerCashShopMessageHandlers.h"

#include "gamedata/CashShop.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerCashShopMessageHandlers> registered;

// Cash is bought elsewhere. Waits for the player's turn, since a client may send a hundred of these requests at once.
Task<bool> MMOServerCashShopMessageHandlers::ReadPurse(Ref<Player> player) {
  MapPersistence& persistence = *gameObject->GetComponent<MapPersistence>();
  if (!persistence.IsReady()) co_return false;
  const std::string userId = player->UserId();
  const auto cash = co_await persistence.Ask(player, Types::RequestGetCash, {userId});
  const auto gold = co_await persistence.Ask(player, Types::RequestGetGold, {userId});
  if (player && cash.code == AckCode::Success) player->SetUserCash(cash.response.Cash);
  if (player && gold.code == AckCode::Success) player->SetUserGold(gold.response.Gold);
  const bool isRead = cash.code == AckCode::Success && gold.code == AckCode::Success;
  co_return isRead;
}

Task<bool> MMOServerCashShopMessageHandlers::Sell(Ref<Player> player, const CashShopItem& offer, int32_t amount,
                                                  CashShopItemCurrencyType currency, int32_t price,
                                                  UITextKeys& refusal) {
  MapPersistence& persistence = *gameObject->GetComponent<MapPersistence>();
  const Goods goods = GoodsOf(offer, amount);
  const PendingGrant gives{
      .CharacterId = player->Id(), .Gold = goods.gold, .Items = goods.items, .Currencies = goods.currencies};
  if (currency == CashShopItemCurrencyType::CASH) {
    const auto answer = co_await persistence.Ask(player, Types::RequestChangeCash, {player->UserId(), -price}, gives);
    refusal = persistence.ErrorOrUnavailable(refusal);
    if (player && answer.code == AckCode::Success) player->SetUserCash(answer.response.Cash);
    co_return answer.code == AckCode::Success;
  }
  const auto answer = co_await persistence.Ask(player, Types::RequestChangeGold, {player->UserId(), -price}, gives);
  refusal = persistence.ErrorOrUnavailable(refusal);
  if (player && answer.code == AckCode::Success) player->SetUserGold(answer.response.Gold);
  co_return answer.code == AckCode::Success;
}

}  // namespace Kalvora::MMO
