#include "presentation/control/settings/AudioComponent.h"

#include "presentation/control/settings/AudioManager.h"

namespace Kalvora {

static const engine::Register<AudioComponent, AudioToggle, AudioSlider> registered;

void AudioComponent::Describe(ClassBuilder<AudioComponent>& component) {
  component.Fields<&AudioComponent::type, &AudioComponent::otherSettingId>();
}

const std::string& AudioComponent::SettingId() const {
  const AudioManager* manager = AudioManager::Singleton();
  if (!manager) return otherSettingId;
  const AudioSetting* const byType[] = {&manager->masterVolumeSetting, &manager->bgmVolumeSetting,
                                        &manager->sfxVolumeSetting, &manager->ambientVolumeSetting};
  const auto at = static_cast<size_t>(type);
  return at < std::size(byType) ? byType[at]->id : otherSettingId;
}

// ---------------------------------------------------------------- the switch

void AudioToggle::Awake() {
  toggle = gameObject->GetComponent<engine::Toggle>();
  if (toggle) toggle->onValueChanged.Add(this, &AudioToggle::OnValueChanged);
}
void AudioToggle::OnEnable() {
  const AudioManager* manager = AudioManager::Singleton();
  if (manager && toggle) toggle->SetOn(manager->GetVolumeIsOn(SettingId()));
}
void AudioToggle::OnValueChanged(bool isOn) {
  if (AudioManager* manager = AudioManager::Singleton()) manager->SetVolumeIsOn(SettingId(), isOn);
}

// ---------------------------------------------------------------- the slider

void AudioSlider::Awake() {
  slider = gameObject->GetComponent<engine::Slider>();
  if (!slider) return;
  slider->SetMinimum(0);
  slider->SetMaximum(1);
  slider->onValueChanged.Add(this, &AudioSlider::OnValueChanged);
}
void AudioSlider::OnEnable() {
  const AudioManager* manager = AudioManager::Singleton();
  if (manager && slider) slider->SetValue(manager->GetVolumeLevelSetting(SettingId()));
}
void AudioSlider::OnValueChanged(float level) {
  if (AudioManager* manager = AudioManager::Singleton()) manager->SetVolumeLevelSetting(SettingId(), level);
}

}  // namespace Kalvora
