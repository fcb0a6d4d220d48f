#include "ui/framework/UIKeyBinding.h"

#include <algorithm>

#include "core/GenericUtils.h"
#include "core/localisation/LanguageManager.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "presentation/control/input/InputSettingManager.h"

namespace Kalvora {

using engine::KeyCode;

static const engine::Register<UIKeyBinding, UIKeyBindings> registered;
static const engine::ObjectKeys<UIKeyBinding> keys({"keyName"}, engine::KeysOf::Below);

void UIKeyBinding::Describe(ClassBuilder<UIKeyBinding>& binding) {
  binding.Fields<&UIKeyBinding::keyName, &UIKeyBinding::index, &UIKeyBinding::uiTextTitle, &UIKeyBinding::uiTextKey,
                 &UIKeyBinding::disputedColor, &UIKeyBinding::button>();
}

// ---------------------------------------------------------------- what it says

// What the language calls it, or else the words of its own name: "Left Shift".
static std::string TitleOf(std::string_view kind, std::string_view name) {
  std::string words;
  for (const char c : name) {
    if (!words.empty() && c >= 'A' && c <= 'Z') words += ' ';
    words += c;
  }
  return LanguageManager::GetText(engine::Str(kind, name), words);
}

static std::string TitleOfKey(std::string_view keyName, int32_t index) {
  const std::vector<KeyCode>* keys = InputSettingManager::KeysOf(keyName);
  if (!keys || index < 0 || static_cast<size_t>(index) >= keys->size()) return "-";
  const engine::Input& input = engine::Input::Current();
  const KeyCode key = input.PrintedOn((*keys)[static_cast<size_t>(index)]);
  if (const auto sign = input.signs.find(key); sign != input.signs.end()) return sign->second;
  const std::string_view name = engine::EnumName(key);
  return name.starts_with("Alpha") ? std::string(name.substr(5)) : TitleOf("UI_KEY_", name);
}

// Some actions share a key by default, since they never mean the same moment.
static bool ShareByDefault(std::string_view one, std::string_view other) {
  const auto& defaults = InputSettingManager::Singleton()->settings;
  return std::ranges::any_of(defaults, [&](const auto& its) {
    return its.keyName == one && std::ranges::any_of(defaults, [&](const auto& others) {
             return others.keyName == other && others.keyCode == its.keyCode;
           });
  });
}
bool UIKeyBinding::IsDisputed() const {
  const std::vector<KeyCode>* keys = InputSettingManager::KeysOf(keyName);
  if (!keys || index < 0 || static_cast<size_t>(index) >= keys->size()) return false;
  return std::ranges::any_of(InputSettingManager::Singleton()->Settings(), [&](const auto& other) {
    return other.first != keyName && std::ranges::count(other.second, (*keys)[static_cast<size_t>(index)]) > 0 &&
           !ShareByDefault(keyName, other.first);
  });
}

void UIKeyBinding::Awake() {
  Control::Awake();
  if (uiTextKey) keyColor_ = uiTextKey->GetColor();
}
void UIKeyBinding::Update() {
  PressButton();
  if (uiTextTitle) uiTextTitle->SetText(TitleOf("UI_ACTION_", keyName));
  if (!uiTextKey) return;
  uiTextKey->SetText(waiting_ ? LanguageManager::GetText("UI_LABEL_PRESS_A_KEY", "Press a key")
                              : TitleOfKey(keyName, index));
  uiTextKey->SetColor(!waiting_ && IsDisputed() ? disputedColor : keyColor_);
}

// Of two buttons that wait for the same key, one is pressed.
void UIKeyBinding::PressButton() {
  const std::vector<KeyCode>* keys = InputSettingManager::KeysOf(keyName);
  if (!button || !keys || GenericUtils::IsFocusInputField() || engine::Modal::Front()) return;
  engine::Input& input = engine::Input::Current();
  const auto pressed = std::ranges::find_if(*keys, [&](KeyCode key) { return input.IsPressed(key); });
  if (pressed == keys->end()) return;
  input.Swallow(*pressed);
  button->Click();
}

// ---------------------------------------------------------------- choosing another

void UIKeyBinding::OnPointerClick(const engine::PointerEvent& event) {
  if (!IsInteractable()) return;
  if (waiting_) return Bind(engine::Input::MouseButton(event.button));
  if (event.button == 0) SetWaiting(true);
}
bool UIKeyBinding::OnKey(const engine::KeyPressed& key) {
  if (!waiting_) {
    if (!IsInteractable() || !Confirms(key)) return false;
    SetWaiting(true);
  } else if (key.key == KeyCode::Escape) {
    SetWaiting(false);
  } else if (!key.repeated && key.key != KeyCode::None) {
    Bind(key.key);
  }
  return true;
}
void UIKeyBinding::Bind(KeyCode key) {
  if (InputSettingManager* manager = InputSettingManager::Singleton()) manager->SetKeySetting(keyName, index, key);
  SetWaiting(false);
}

bool UIKeyBinding::TakesKeys() {
  const GameObject* selected = engine::Pointers::Current().Selected();
  const auto* binding = selected ? selected->GetComponent<UIKeyBinding>() : nullptr;
  return binding && (binding->waiting_ || binding->answeredInFrame_ == engine::App::Current().time.frameCount);
}

void UIKeyBinding::SetWaiting(bool waiting) {
  if (waiting) PlaySound();
  if (waiting_) answeredInFrame_ = engine::App::Current().time.frameCount;
  waiting_ = waiting;
  ShowState();
}
void UIKeyBinding::OnDeselect() {
  waiting_ = false;
  Control::OnDeselect();
}
void UIKeyBinding::OnDisable() {
  waiting_ = false;
  Control::OnDisable();
}

void UIKeyBindings::Describe(ClassBuilder<UIKeyBindings>& page) { page.Methods<&UIKeyBindings::OnClickDefaults>(); }
void UIKeyBindings::OnClickDefaults() {
  if (InputSettingManager* manager = InputSettingManager::Singleton()) manager->ResetSettings();
}

}  // namespace Kalvora
