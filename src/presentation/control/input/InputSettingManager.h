// The keys behind each named action, as the player has chosen them. One manager stands in the first scene and stays for
// good; the choices are kept in the player's preferences. InputManager asks it.
#pragma once

#include <map>

#include "core/Names.h"
#include "engine/input/KeyCode.h"
#include "engine/object/Component.h"

namespace Kalvora {

class InputSettingManager : public Described<InputSettingManager, Component> {
 public:
  static void Describe(ClassBuilder<InputSettingManager>& manager);
  static InputSettingManager* Singleton();
  // The keys bound to a name; null when it has none or there is no manager.
  static const std::vector<engine::KeyCode>* KeysOf(std::string_view keyName);

  struct InputSetting {
    std::string keyName;
    engine::KeyCode keyCode = engine::KeyCode::None;
    static void Describe(ClassBuilder<InputSetting>& setting);
  };
  std::vector<InputSetting> settings;  // the defaults; a name with several keys stands here several times
  std::string settingsSaveKeyPrefix = "SETTING_KEY_BIND";

  // A key is known by its name and its place among the name's keys, here as in the preferences.
  using Bindings = std::map<std::string, std::vector<engine::KeyCode>, std::less<>>;
  const Bindings& Settings() const { return bindings_; }
  // These keep what they change. A place that doesn't exist is left alone.
  void SetKeySetting(std::string_view keyName, int32_t index, engine::KeyCode key);
  void ResetSettings();
  void Setup();  // as it was kept

  engine::KeyCode LoadKeyBinding(std::string_view keyName, int32_t index, engine::KeyCode defaultKey) const;
  engine::KeyCode SaveKeyBinding(std::string_view keyName, int32_t index, engine::KeyCode key) const;
  std::string GetSaveKey(std::string_view keyName, int32_t index) const;

 protected:
  void Awake() override;

 private:
  template <class Bind>
  void Rebuild(Bind bind);

  Bindings bindings_;
};

}  // namespace Kalvora
