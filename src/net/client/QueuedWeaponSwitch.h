// Input buffering for changes of weapons and armour. During an attack the server refuses them silently, and in a fight
// one attack follows the other. So the request is sent again after the attack, and no other attack begins before. Of
// requests for weapons only the last counts. They are dropped on death, in a trade, or after two seconds.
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
    constexpr bool IS_ARMOR =
        std::same_as<Asked, RequestEquipArmorMessage> || std::same_as<Asked, RequestUnEquipArmorMessage>;
    std::string taken;  // from the bag, and into which hand
    if constexpr (std::same_as<Asked, RequestEquipWeaponMessage>)
      taken = engine::Str(ItemAt(asked.nonEquipIndex, false), ' ', int{asked.equipWeaponSet}, asked.isLeftHand);
    if (!IS_ARMOR && IsAskedAgain(std::move(taken))) return;
    Begin(Fulfil<REQUEST, Asked, Answered>(request, std::move(asked), std::move(callback)), IS_ARMOR);
  }
  static bool IsOpen();  // the hero begins no blow

  // In the bag, or among what is worn.
  static std::string ItemAt(int32_t index, bool isWorn);                     // its id
  static bool FindItem(const std::string& id, int16_t& index, bool isWorn);  // the list may have changed

 private:
  template <auto REQUEST, class Asked, class Answered>
  static engine::Task<> Fulfil(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request, Asked asked,
                               engine::ResponseCallback<Answered> callback) {
    constexpr bool IS_WORN = std::same_as<Asked, RequestUnEquipArmorMessage>;
    int16_t* place = nullptr;
    if constexpr (IS_WORN) place = &asked.equipIndex;
    else if constexpr (std::same_as<Asked, RequestEquipWeaponMessage> || std::same_as<Asked, RequestEquipArmorMessage>)
      place = &asked.nonEquipIndex;
    const std::string item = place ? ItemAt(*place, IS_WORN) : std::string();
    for (;;) {
      const engine::Answer<Answered> answer = co_await request.Ask(asked);
      const bool isBusy = answer.code == engine::AckCode::Error && answer.response.message == UITextKeys::NONE;
      if (isBusy && co_await HandsAreFree() && (!place || FindItem(item, *place, IS_WORN))) continue;
      if (callback) callback(answer.data, answer.code, answer.response);
      else ClientRequests::ShowAnswer(answer.code, UITextKeys::NONE, false);
      if constexpr (std::same_as<Asked, RequestEquipWeaponMessage>)
        while (answer.code == engine::AckCode::Success && IsWaiting() && FindItem(item, *place, false))
          co_await engine::NextFrame();
      co_return;
    }
  }
  // Whether the last wish was the same, and the bag doesn't show yet that it is fulfilled: the weapon that was held
  // takes the other one's place there, and a second click would bring it back.
  static bool IsAskedAgain(std::string taken);
  static void Begin(engine::Task<> wish, bool isArmor);
  static bool IsWaiting();                   // its patience hasn't ended
  static engine::Task<bool> HandsAreFree();  // false: the wish has ended
};

}  // namespace Kalvora
