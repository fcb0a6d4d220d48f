// What a window asks the server for the playing hero, and is refused during a blow, a spell or a reload. It waits for
// the end of that, in one line with all other wishes (entities/Wishes.h):
//
//   AskWhenFree(handlers.RequestSwitchEquipWeaponSet, {.equipWeaponSet = 1}, answered);
#pragma once

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/InventoryMessages.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The server sees the end of a blow a little later than the player, and refuses without a reason until then. So it does
// with sales when the player has left the shop.
template <auto REQUEST, class Asked, class Answered>
engine::Task<Wishes::Answer> AskUnlessBusy(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                                           Asked asked, engine::ResponseCallback<Answered> callback) {
  constexpr bool IS_SALE = std::same_as<Asked, RequestSellItemMessage> || std::same_as<Asked, RequestSellItemsMessage>;
  const engine::Answer<Answered> answer = co_await request.Ask(asked);
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  const bool hasLeftShop = IS_SALE && hero && hero->NpcAction().HasEndedTalk();
  if (answer.code == engine::AckCode::Error && answer.response.message == UITextKeys::NONE && !hasLeftShop)
    co_return Wishes::Answer::Busy;
  if (callback) callback(answer.data, answer.code, answer.response);
  else ClientRequests::ShowAnswer(answer.code, UITextKeys::NONE, false);
  co_return answer.code == engine::AckCode::Success ? Wishes::Answer::Fulfilled : Wishes::Answer::Refused;
}
// choose: completes what is asked when its turn comes. By then the hands may hold what was clicked before it.
template <auto REQUEST, class Asked, class Answered>
void AskWhenFree(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                 std::type_identity_t<Asked> asked, std::type_identity_t<engine::ResponseCallback<Answered>> callback,
                 std::function<void(std::type_identity_t<Asked>&)> choose = {}) {
  BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  if (!hero || hero->IsDead()) {  // refused there
    if (choose) choose(asked);
    return (void)request(asked, std::move(callback));
  }
  int16_t Asked::* place = nullptr;
  const CharacterItemList* list = &hero->NonEquipItems();
  if constexpr (std::same_as<Asked, RequestUnEquipArmorMessage>) place = &Asked::equipIndex, list = &hero->EquipItems();
  else if constexpr (std::same_as<Asked, RequestEquipArmorMessage> || std::same_as<Asked, RequestEquipWeaponMessage>)
    place = &Asked::nonEquipIndex;
  else if constexpr (std::same_as<Asked, RequestSellItemMessage>) place = &Asked::index;
  hero->wishes.Add(
      place ? Wishes::Thing(*hero, *list, asked.*place) : Wishes::Thing(),
      [&request, asked, place, callback, choose = std::move(choose)](int16_t now) mutable {
        if (place) asked.*place = now;
        if (choose) choose(asked);
        return AskUnlessBusy(request, asked, callback);
      },
      [callback] { callback({}, engine::AckCode::Error, {}); });
}

}  // namespace Kalvora
