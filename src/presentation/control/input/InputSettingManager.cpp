#include "presentation/control/input/InputSettingManager.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace Kalvora {

using engine::KeyCode;

static const engine::Register<InputSettingManager> registered;

void InputSettingManager::InputSetting::Describe(ClassBuilder<InputSetting>& setting) {
  setting.Fields<&InputSetting::keyName, &InputSetting::keyCode>();
}
void InputSettingManager::Describe(ClassBuilder<InputSettingManager>& manager) {
  manager.Fields<&InputSettingManager::settings, &InputSettingManager::settingsSaveKeyPrefix>();
}

InputSettingManager* InputSettingManager::Singleton() { return engine::Live<InputSettingManager>(); }

const std::vector<KeyCode>* InputSettingManager::KeysOf(std::string_view keyName) {
  const InputSettingManager* manager = engine::Live<InputSettingManager>();
  if (!manager) return nullptr;
  const auto found = manager->bindings_.find(keyName);
  return found == manager->bindings_.end() ? nullptr : &found->second;
}

void InputSettingManager::Awake() {
  if (engine::Live<InputSettingManager>()) return engine::Destroy(*gameObject);  // the first scene, opened again
  engine::Live<InputSettingManager>() = this;
  gameObject->SurviveSceneLoads();
  Setup();
}

// bind(name, index, default) tells the key in force.
template <class Bind>
void InputSettingManager::Rebuild(Bind bind) {
  if (settings.empty()) return;
  bindings_.clear();
  for (const InputSetting& setting : settings) {
    std::vector<KeyCode>& keys = bindings_[setting.keyName];
    if (std::ranges::find(keys, setting.keyCode) != keys.end()) continue;
    keys.push_back(bind(setting.keyName, static_cast<int32_t>(keys.size()), setting.keyCode));
  }
}
void InputSettingManager::Setup() {
  Rebuild([&](const std::string& name, int32_t index, KeyCode key) { return LoadKeyBinding(name, index, key); });
}
void InputSettingManager::ResetSettings() {
  Rebuild([&](const std::string& name, int32_t index, KeyCode key) { return SaveKeyBinding(name, index, key); });
}

void InputSettingManager::SetKeySetting(std::string_view keyName, int32_t index, KeyCode key) {
  const auto found = bindings_.find(keyName);
  if (found == bindings_.end() || index < 0 || static_cast<size_t>(index) >= found->second.size()) return;
  found->second[static_cast<size_t>(index)] = SaveKeyBinding(keyName, index, key);
}

std::string InputSettingManager::GetSaveKey(std::string_view keyName, int32_t index) const {
  return engine::Str(settingsSaveKeyPrefix, "_", keyName, "_", index);
}
KeyCode InputSettingManager::LoadKeyBinding(std::string_view keyName, int32_t index, KeyCode defaultKey) const {
  const engine::Preferences& preferences = engine::App::Current().preferences;
  const auto kept =
      static_cast<KeyCode>(preferences.GetInt(GetSaveKey(keyName, index), static_cast<int32_t>(defaultKey)));
  return engine::EnumName(kept).empty() ? defaultKey : kept;  // the file may say anything
}
KeyCode InputSettingManager::SaveKeyBinding(std::string_view keyName, int32_t index, KeyCode key) const {
  engine::Preferences& preferences = engine::App::Current().preferences;
  preferences.SetInt(GetSaveKey(keyName, index), static_cast<int32_t>(key));
  preferences.Flush();
  return key;
}

}  // namespace Kalvora
