// What the leader of a guild writes or switches, sent to the server as it stands in the widget. Only a click of his
// should call them: widgets that a window fills by itself tell nobody.
#pragma once

#include "engine/ui/Toggle.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UIGuildMessageUpdater : public Described<UIGuildMessageUpdater, Component> {
 public:
  static void Describe(ClassBuilder<UIGuildMessageUpdater>& updater);
  Ref<InputFieldWrapper> inputField;
  void UpdateData();
};

class UIGuildMessage2Updater : public Described<UIGuildMessage2Updater, Component> {
 public:
  static void Describe(ClassBuilder<UIGuildMessage2Updater>& updater);
  Ref<InputFieldWrapper> inputField;
  void UpdateData();
};

class UIGuildAutoAcceptRequestUpdater : public Described<UIGuildAutoAcceptRequestUpdater, Component> {
 public:
  static void Describe(ClassBuilder<UIGuildAutoAcceptRequestUpdater>& updater);
  Ref<engine::Toggle> toggle;
  void UpdateData();
};

}  // namespace Kalvora
