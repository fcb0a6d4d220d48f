// The settings of a guild's leader, sent to the server as they are in the widget. Call them only on the leader's click:
// widgets filled by a window mustn't send anything.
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
