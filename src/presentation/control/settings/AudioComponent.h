// What belongs to a volume category: the switch and the slider by which the player sets it. AudioSourceSetter sounds by
// it.
//
//   { "template": "ui/Slider", "AudioSlider": { "type": "Bgm" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

enum class AudioComponentSettingType : int32_t { Master, Bgm, Sfx, Ambient, Other };

class AudioComponent : public Described<AudioComponent, Component> {
 public:
  static void Describe(ClassBuilder<AudioComponent>& component);
  AudioComponentSettingType type = AudioComponentSettingType::Master;
  std::string otherSettingId;  // for Other

  const std::string& SettingId() const;
};

// Stand beside the engine's widget, and leave it alone while there is no AudioManager.
class AudioToggle : public Described<AudioToggle, AudioComponent> {
 public:
  Ref<engine::Toggle> toggle;

  void Awake() override;
  void OnEnable() override;
  void OnValueChanged(bool isOn);
};

class AudioSlider : public Described<AudioSlider, AudioComponent> {
 public:
  Ref<engine::Slider> slider;

  void Awake() override;
  void OnEnable() override;
  void OnValueChanged(float level);
};

}  // namespace Kalvora
