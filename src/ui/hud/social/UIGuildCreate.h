// Founds a guild: its name, and what that costs.
#pragma once

#include "engine/net/Messages.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

// Declares the dialog that founds a guild. Its labels and fields are filled in OnEnable, a click
// starts the request, and the private callback takes the answer.
struct ResponseCreateGuildMessage;
class UIItemAmounts;

class UIGuildCreate : public Described<UIGuildCreate, UIBase> {
 public:
  static void Describe(ClassBuilder<UIGuildCreate>& dialog);
  UILocaleKeySetting formatKeyRequireGold = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD;  // what there is, what it takes
  UILocaleKeySetting formatKeyRequireGoldNotEnough = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD_NOT_ENOUGH;
  UILocaleKeySetting formatKeySimpleRequireGold = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<InputFieldWrapper> inputFieldGuildName;
  Ref<UIItemAmounts> uiRequireItemAmounts;
  Ref<TextWrapper> uiTextRequireGold, uiTextSimpleRequireGold;
  // Raised after the server has agreed and just before the dialog hides; a refusal does not raise
  // it.
  Event<> onGuildCreate;

  void OnClickCreate();
  void OnEnable() override;
  void OnShow() override;

 private:
  void CreateGuildCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                           const ResponseCreateGuildMessage& answer);
  // True from the sending of a request until its answer; clicks in between are ignored.
  bool isAsking_ = false;
};

}  // namespace Kalvora
