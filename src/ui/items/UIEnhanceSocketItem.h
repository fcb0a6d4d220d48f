// The sockets of a piece of equipment: puts in what the player carries and has selected, and takes out what is
// selected in them.
#pragma once

#include "ui/items/UIBaseOwningCharacterItem.h"

namespace Kalvora {

class UICharacterItems;
class UINonEquipItems;

class UIEnhanceSocketItem : public Described<UIEnhanceSocketItem, UIBaseOwningCharacterItem> {
 public:
  static void Describe(ClassBuilder<UIEnhanceSocketItem>& dialog);
  UILocaleKeySetting formatKeyRemoveRequireGold = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD;
  UILocaleKeySetting formatKeyRemoveRequireGoldNotEnough = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD_NOT_ENOUGH;
  Ref<UINonEquipItems> uiSocketEnhancerItems;          // what the player carries
  Ref<UICharacterItems> uiAppliedSocketEnhancerItems;  // what is in the sockets
  Ref<TextWrapper> uiTextRemoveRequireGold;
  Ref<TextWrapper> uiTextRemoval;      // whether what is taken out is lost
  Ref<TextWrapper> uiTextFreeSockets;  // how many are filled: "1 of 2"
  Ref<engine::Button> buttonEnhance, buttonRemove;

  uint8_t MaxSocket() const;
  bool CanEnhance() const;              // it has a free socket
  int32_t SelectedEnhancerId() const;   // 0: none
  int32_t SelectedSocketIndex() const;  // -1: none
  void OnClickEnhanceSocket();
  void OnClickRemoveEnhancer();

 protected:
  void OnUpdateCharacterItems() override;
  void ShowButtons() override;

 private:
  int32_t FilledSockets() const;
};

}  // namespace Kalvora
