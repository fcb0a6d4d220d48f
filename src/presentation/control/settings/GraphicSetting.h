// What all controls of the graphics page have in common: they show the engine's value and follow it, they change it
// when the player picks another, and they remember the choice. A control names its option in three lines:
//
//   class ShadowsSetting : public Described<ShadowsSetting, OptionSetting<ShadowsSetting, engine::ShadowQuality>> {
//    public:
//     static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_SHADOWS";
//     static engine::ShadowQuality& EngineValue() { return engine::Quality::Current().shadows; }
//   };
#pragma once

#include "engine/object/App.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "presentation/control/settings/GraphicSettingManager.h"

namespace Kalvora::GraphicSettings {

class BaseGraphicSetting : public Described<BaseGraphicSetting, Component>, public virtual IGraphicSetting {
 public:
  static void Describe(ClassBuilder<BaseGraphicSetting>& setting);
  bool applyImmediately = true;

  bool isOn = false;  // the player has picked something here that isn't applied yet

  bool ApplyImmediately() const override { return applyImmediately; }
  void SetApplyImmediately(bool value) override { applyImmediately = value; }
  void Apply() override;  // what the player hasn't touched stays as it is

 protected:
  void Pick();
  virtual void ApplyPicked() = 0;
};

// What an option has to do with the quality level, which sets many of them at once.
enum class OptionKind : uint8_t {
  Independent,
  Level,   // it is the level
  Detail,  // it is one of those many; a choice counts at the next start unless a level was picked after it
};

// ---- the choice in the preferences
bool HasChoice(std::string_view key, OptionKind kind);  // and it counts
void StoreChoice(std::string_view key, OptionKind kind, int32_t value);
void StoreChoice(std::string_view key, OptionKind kind, float value);

template <class Option, class Value>
class ValueSetting : public Described<ValueSetting<Option, Value>, BaseGraphicSetting> {
 public:
  static constexpr OptionKind KIND = OptionKind::Detail;

  // The player's choice of an earlier day. The file may say anything: what is no choice changes nothing.
  static void Load() {
    if (!HasChoice(Option::SAVE_KEY, Option::KIND)) return;
    const engine::Preferences& preferences = engine::App::Current().preferences;
    Value kept = Option::Current();
    if constexpr (std::same_as<Value, float>) kept = preferences.GetFloat(Option::SAVE_KEY, kept);
    else if constexpr (std::same_as<Value, bool>) kept = preferences.GetInt(Option::SAVE_KEY, kept) > 0;
    else kept = static_cast<Value>(preferences.GetInt(Option::SAVE_KEY, static_cast<int32_t>(kept)));
    if (Option::IsChoice(kept)) Option::SetCurrent(kept);
  }
  static bool IsChoice(Value value) {
    if constexpr (std::is_enum_v<Value>) return !engine::EnumName(value).empty();
    return true;
  }

  // The engine's value; an option that is no plain value has its own two.
  static Value Current() { return static_cast<Value>(Option::EngineValue()); }
  static void SetCurrent(Value value) {
    auto& engineValue = Option::EngineValue();
    engineValue = static_cast<std::remove_reference_t<decltype(engineValue)>>(value);
  }

  void Start() override { Follow(); }
  void Update() override {
    if (Option::Current() != shown_) Follow();  // a quality level changes many
  }

 protected:
  static void Choose(Value value) {
    Option::SetCurrent(value);
    if constexpr (std::same_as<Value, float>) StoreChoice(Option::SAVE_KEY, Option::KIND, value);
    else StoreChoice(Option::SAVE_KEY, Option::KIND, static_cast<int32_t>(value));
  }
  virtual void Show(Value value) = 0;  // without telling the widget's listeners

 private:
  void Follow() {
    shown_ = Option::Current();
    this->isOn = false;
    Show(shown_);
  }
  Value shown_{};
};

// One choice of an option: several of these, each with its toggle, its button or both, offer all of them. Widgets that
// aren't set are those of its own object.
template <class Option, class Value>
class OptionSetting : public Described<OptionSetting<Option, Value>, ValueSetting<Option, Value>> {
 public:
  static void Describe(ClassBuilder<OptionSetting>& option) {
    option.template Fields<&OptionSetting::setting, &OptionSetting::toggle, &OptionSetting::button>();
  }
  Value setting{};
  Ref<engine::Toggle> toggle;  // on while this is the engine's value
  Ref<engine::Button> button;

  void Start() override {
    if (!toggle && !button) {
      toggle = this->gameObject->template GetComponent<engine::Toggle>();
      button = this->gameObject->template GetComponent<engine::Button>();
    }
    ValueSetting<Option, Value>::Start();
    if (toggle) toggle->onValueChanged.Add(this, &OptionSetting::OnToggle);
    if (button) button->onClick.Add(this, &OptionSetting::OnClick);
  }
  void OnToggle(bool on) {
    if (on) PickThis();
    else this->isOn = false;
  }
  void OnClick() {
    if (toggle && !toggle->IsOn()) toggle->SetOn(true);
    else PickThis();
  }

 protected:
  void ApplyPicked() override { Option::Choose(setting); }
  void Show(Value value) override {
    if (toggle) toggle->SetOnSilently(value == setting);
  }

 private:
  // Of several choices that wait for the panel's Apply, the last one counts.
  void PickThis() {
    if (const auto* panel = this->gameObject->template GetComponentInParent<GraphicSettingManager>(true))
      for (Option* other : panel->gameObject->template GetComponentsInChildren<Option>(true)) other->isOn = false;
    this->Pick();
  }
};

// An option with any value between Option::MINIMUM and MAXIMUM.
template <class Option>
class SliderSetting : public Described<SliderSetting<Option>, ValueSetting<Option, float>> {
 public:
  static void Describe(ClassBuilder<SliderSetting>& option) { option.template Fields<&SliderSetting::slider>(); }
  Ref<engine::Slider> slider;  // not set: that of its own object

  static bool IsChoice(float value) { return value >= Option::MINIMUM && value <= Option::MAXIMUM; }
  void Start() override {
    if (!slider) slider = this->gameObject->template GetComponent<engine::Slider>();
    if (slider) {
      slider->SetMinimum(Option::MINIMUM);
      slider->SetMaximum(Option::MAXIMUM);
    }
    ValueSetting<Option, float>::Start();
    if (slider) slider->onValueChanged.Add(this, &SliderSetting::OnValueChanged);
  }
  void OnValueChanged(float /*value*/) { this->Pick(); }

 protected:
  void ApplyPicked() override {
    if (slider) Option::Choose(slider->Value());
  }
  void Show(float value) override {
    if (slider) slider->SetValueSilently(value);
  }
};

}  // namespace Kalvora::GraphicSettings
