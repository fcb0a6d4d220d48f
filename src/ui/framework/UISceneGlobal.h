// The one place from which all code tells the player something or asks for an answer. It outlives scenes; the first to
// wake stays. In a program without one, as on a server, or without the dialog that is needed, requests are dropped with
// a warning.
//
//   UISceneGlobal::ShowMessageDialog("Leave", "Do you want to leave the party?",
//       {.showButtonOkay = false, .showButtonYes = true, .showButtonNo = true, .onClickYes = {this, &UIParty::Leave}});
//   UISceneGlobal::ShowInputDialog("Drop", "How many?",
//       {.onConfirmInteger = {this, &UIItem::Drop}, .minAmount = 1, .maxAmount = amount, .defaultAmount = amount});
//
// An action names the object that it uses as its owner (DialogAction.h).
#pragma once

#include "ui/framework/UIInputDialog.h"
#include "ui/framework/UIMessageDialog.h"

namespace engine {
struct DisconnectInfo;
enum class DisconnectReason : uint8_t;
}  // namespace engine

namespace Kalvora {

class UISceneGlobal : public Described<UISceneGlobal, Component> {
 public:
  static void Describe(ClassBuilder<UISceneGlobal>& global);
  Ref<UIMessageDialog> uiMessageDialog;
  Ref<UIInputDialog> uiInputDialog;
  Ref<UIInputDialog> uiPasswordDialog;  // not set: uiInputDialog

  static UISceneGlobal* Singleton();
  static bool IsDialogVisible();

  static void ShowMessageDialog(std::string_view title, std::string_view description, MessageRequest request = {});
  static void ShowErrorDialog(UITextKeys why);
  static void Refuse(const Component& asked, UITextKeys why, std::string_view warning);  // the warning is for the log
  static bool RefuseName(std::string_view name);  // true: not allowed as a new name, and the player reads why
  static void ShowInputDialog(std::string_view title, std::string_view description, TextRequest request);
  static void ShowInputDialog(std::string_view title, std::string_view description, IntegerRequest request);
  static void ShowInputDialog(std::string_view title, std::string_view description, DecimalRequest request);
  static void ShowPasswordDialog(std::string_view title, std::string_view description, TextRequest request);
  static void HideInputDialog();  // unanswered: what it is about has ended

  static std::string BannedUntil(int64_t unixSeconds);
  // Why the connection has ended. The side that ended it may have named a text that says more than the reason, and
  // behind a space a moment that stands in it.
  static void ShowDisconnectDialog(const engine::DisconnectInfo& disconnectInfo);
  static void ShowDisconnectDialog(engine::DisconnectReason reason);

  void Awake() override;
};

}  // namespace Kalvora
