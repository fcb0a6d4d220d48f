// Input buffering for weapon switches. During an attack the server refuses them silently, and in a fight one attack
// follows the other. So the request is sent again after the attack, and no other attack begins before. Only the last
// request counts. It is dropped on death, in a trade, or after two seconds.
//
//   QueuedWeaponSwitch::Ask(GameInstance::ClientInventoryHandlers()->RequestSwitchEquipWeaponSet, {.equipWeaponSet = 1});
#pragma once

#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/InventoryMessages.h"

namespace Kalvora {

class QueuedWeaponSwitch {
 public:
  template <auto REQUEST, class Asked, class Answered>
  static void Ask(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                  std::type_identity_t<Asked> asked,
                  std::type_identity_t<engine::ResponseCallback<Answered>> callback = {}) {
    Begin(Fulfil<REQUEST, Asked, Answered>(request, std::move(asked), std::move(callback)));
  }
  static bool IsOpen();  // the hero begins no blow

 private:
  template <auto REQUEST, class Asked, class Answered>
  static engine::Task<> Fulfil(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request, Asked asked,
                               engine::ResponseCallback<Answered> callback) {
    constexpr bool TAKES_FROM_BAG = std::same_as<Asked, RequestEquipWeaponMessage>;
    std::string item;
    if constexpr (TAKES_FROM_BAG) item = ItemAt(asked.nonEquipIndex);
    for (;;) {
      const engine::Answer<Answered> answer = co_await request.Ask(asked);
      const bool isBusy = answer.code == engine::AckCode::Error && answer.response.message == UITextKeys::NONE;
      bool goesOn = isBusy && co_await HandsAreFree();
      if constexpr (TAKES_FROM_BAG) goesOn = goesOn && FindItem(item, asked.nonEquipIndex);
      if (goesOn) continue;
      if (callback) callback(answer.data, answer.code, answer.response);
      else ClientRequests::ShowAnswer(answer.code, UITextKeys::NONE, false);
      co_return;
    }
  }
  static void Begin(engine::Task<> wish);                       // in place of the one before
  static engine::Task<bool> HandsAreFree();                     // false: the wish has ended
  static std::string ItemAt(int32_t index);                     // its id
  static bool FindItem(const std::string& id, int16_t& index);  // the bag may have changed
};

}  // namespace Kalvora
