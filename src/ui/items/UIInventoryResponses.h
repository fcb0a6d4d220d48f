// For add-ons: relays the responses of inventory requests one frame later, when the lists have changed as well. Pass
// the relay as the callback; nothing is shown to the player.
//
//   handlers->RequestEquipArmor({...}, UIInventoryResponses::ResponseEquipArmor);
//   UIInventoryResponses::onResponseEquipArmor().Add(this, &MyWindow::OnEquipped);
#pragma once

#include "engine/net/Messages.h"
#include "engine/object/Event.h"
#include "net/messages/InventoryMessages.h"

namespace Kalvora {

class UIInventoryResponses {
 public:
  using Data = engine::ResponseHandlerData;
  using Code = engine::AckCode;
  template <class Answered>
  using Answers = engine::Event<const Data&, Code, const Answered&>;

  static Answers<ResponseSwapOrMergeItemMessage>& onResponseSwapOrMergeItem();
  static Answers<ResponseEquipArmorMessage>& onResponseEquipArmor();
  static Answers<ResponseEquipWeaponMessage>& onResponseEquipWeapon();
  static Answers<ResponseUnEquipArmorMessage>& onResponseUnEquipArmor();
  static Answers<ResponseUnEquipWeaponMessage>& onResponseUnEquipWeapon();

  static void ResponseSwapOrMergeItem(const Data& data, Code code, const ResponseSwapOrMergeItemMessage& answer);
  static void ResponseEquipArmor(const Data& data, Code code, const ResponseEquipArmorMessage& answer);
  static void ResponseEquipWeapon(const Data& data, Code code, const ResponseEquipWeaponMessage& answer);
  static void ResponseUnEquipArmor(const Data& data, Code code, const ResponseUnEquipArmorMessage& answer);
  static void ResponseUnEquipWeapon(const Data& data, Code code, const ResponseUnEquipWeaponMessage& answer);
};

}  // namespace Kalvora
