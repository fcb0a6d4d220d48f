#include "ui/framework/UISceneGlobal.h"

#include "core/NewNames.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/net/NetworkLink.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UISceneGlobal> registered;

void UISceneGlobal::Describe(ClassBuilder<UISceneGlobal>& global) {
  global.Fields<&UISceneGlobal::uiMessageDialog, &UISceneGlobal::uiInputDialog, &UISceneGlobal::uiPasswordDialog>();
}

UISceneGlobal* UISceneGlobal::Singleton() { return engine::Live<UISceneGlobal>(); }

void UISceneGlobal::Awake() {
  if (engine::Live<UISceneGlobal>()) return engine::Destroy(*gameObject);
  engine::Live<UISceneGlobal>() = this;
  gameObject->SurviveSceneLoads();
  if (!uiPasswordDialog) uiPasswordDialog = uiInputDialog;
}

template <class Dialog, class Request>
static void ShowOn(Ref<Dialog> UISceneGlobal::* dialog, std::string_view title, std::string_view description,
                   Request&& request) {
  if (UISceneGlobal* global = UISceneGlobal::Singleton(); global && global->*dialog)
    return (global->*dialog)->Show(title, description, std::forward<Request>(request));
  engine::LogWarning("UISceneGlobal", engine::Str("There is no dialog to show: ", title, ": ", description));
}

void UISceneGlobal::ShowMessageDialog(std::string_view title, std::string_view description, MessageRequest request) {
  ShowOn(&UISceneGlobal::uiMessageDialog, title, description, std::move(request));
}
void UISceneGlobal::ShowErrorDialog(UITextKeys why) {
  const std::string unknown = LanguageManager::GetText(UITextKeys::UI_ERROR_UNKNOW);  // a server may name no reason
  ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR), LanguageManager::GetText(why, unknown));
}
void UISceneGlobal::Refuse(const Component& asked, UITextKeys why, std::string_view warning) {
  ShowErrorDialog(why);
  engine::LogWarning(asked.Class().name, warning);
}
bool UISceneGlobal::RefuseName(std::string_view name) {
  const std::string_view why = NameError(name);
  if (!why.empty())
    ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR), LanguageManager::GetText(why));
  return !why.empty();
}
void UISceneGlobal::ShowInputDialog(std::string_view title, std::string_view description, TextRequest request) {
  ShowOn(&UISceneGlobal::uiInputDialog, title, description, std::move(request));
}
void UISceneGlobal::ShowInputDialog(std::string_view title, std::string_view description, IntegerRequest request) {
  ShowOn(&UISceneGlobal::uiInputDialog, title, description, std::move(request));
}
void UISceneGlobal::ShowInputDialog(std::string_view title, std::string_view description, DecimalRequest request) {
  ShowOn(&UISceneGlobal::uiInputDialog, title, description, std::move(request));
}
void UISceneGlobal::ShowPasswordDialog(std::string_view title, std::string_view description, TextRequest request) {
  ShowOn(&UISceneGlobal::uiPasswordDialog, title, description, std::move(request));
}
void UISceneGlobal::HideInputDialog() {
  UISceneGlobal* global = Singleton();
  if (global && global->uiInputDialog) global->uiInputDialog->Hide();
  if (global && global->uiPasswordDialog) global->uiPasswordDialog->Hide();
}

bool UISceneGlobal::IsDialogVisible() {
  UISceneGlobal* global = Singleton();
  if (!global) return false;
  const auto visible = [](UIBase* dialog) { return dialog && dialog->IsVisible(); };
  return visible(global->uiMessageDialog) || visible(global->uiInputDialog) || visible(global->uiPasswordDialog);
}

// ---------------------------------------------------------------- the connection has ended

static UITextKeys TextOf(engine::DisconnectReason reason) {
  using enum engine::DisconnectReason;
  switch (reason) {
    case ConnectionFailed:
      return UITextKeys::UI_ERROR_CONNECTION_FAILED;
    case Timeout:
      return UITextKeys::UI_ERROR_CONNECTION_TIMEOUT;
    case HostUnreachable:
      return UITextKeys::UI_ERROR_HOST_UNREACHABLE;
    case RemoteConnectionClose:
      return UITextKeys::UI_ERROR_REMOTE_CONNECTION_CLOSE;
    case DisconnectPeerCalled:
      return UITextKeys::UI_ERROR_KICKED_FROM_SERVER;
    case ConnectionRejected:
      return UITextKeys::UI_ERROR_CONNECTION_REJECTED;
    case InvalidProtocol:
      return UITextKeys::UI_ERROR_INVALID_PROTOCOL;
    default:
      return UITextKeys::NONE;
  }
}

static void SayDisconnected(const std::string& why) {
  const std::string title = LanguageManager::GetText(UITextKeys::UI_LABEL_DISCONNECTED);
  engine::LogInfo("UISceneGlobal", engine::Str(title, ": ", why));  // for players without a window
  UISceneGlobal::HideInputDialog();                                 // what it asks belongs to the game that is over
  UISceneGlobal::ShowMessageDialog(title, why);
}
static std::string WithMoment(std::string_view textKey, int64_t unixSeconds) {
  const engine::LocalDate date = engine::App::Current().time.ToLocal(unixSeconds);
  return engine::Format(LanguageManager::GetText(textKey),
                        engine::Format(LanguageManager::GetText("UI_MARK_DATE"), date.year, date.month, date.day,
                                       date.hour, date.minute));
}
std::string UISceneGlobal::BannedUntil(int64_t unixSeconds) { return WithMoment("UI_LABEL_BANNED_UNTIL", unixSeconds); }

void UISceneGlobal::ShowDisconnectDialog(const engine::DisconnectInfo& info) {
  const std::vector<std::string> said = engine::Split(std::string(info.data.begin(), info.data.end()), ' ');
  const auto moment = said.size() == 2 ? engine::ParseNumber<int64_t>(said[1]) : std::nullopt;
  const std::string text = moment ? WithMoment(said[0], *moment) : LanguageManager::GetText(said[0]);
  if (text.empty()) ShowDisconnectDialog(info.reason);
  else SayDisconnected(text);
}
void UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason reason) {
  const UITextKeys text = TextOf(reason);
  SayDisconnected(text == UITextKeys::NONE ? LanguageManager::GetUnknowTitle() : LanguageManager::GetText(text));
}

}  // namespace Kalvora
