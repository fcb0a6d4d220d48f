// The sockets of a piece of equipment: what sits in each and what that gives, and those that are empty.
#pragma once

#include "ui/character/EquipmentBonusFormats.h"

namespace Kalvora {

struct UIEquipmentSocketsData {
  std::vector<int32_t> sockets;  // data ids of what is in them; 0: empty
  int32_t maxSocket = 0;
};

class UIEquipmentSockets : public Described<UIEquipmentSockets, UIBaseEquipmentBonus<UIEquipmentSocketsData>> {
 public:
  static void Describe(ClassBuilder<UIEquipmentSockets>& view);
  UILocaleKeySetting formatKeySocketFilled = UIFormatKeys::UI_FORMAT_EQUIPMENT_SOCKET_FILLED;
  UILocaleKeySetting formatKeySocketEmpty = UIFormatKeys::UI_FORMAT_EQUIPMENT_SOCKET_EMPTY;

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
