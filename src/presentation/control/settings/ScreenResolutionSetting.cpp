/*
 * Offers the screen's resolutions, shows the one in use and carries out the player's pick.
 * UpdateOptions rebuilds the lists from the engine's display, once in Start and again whenever
 * Update sees another screen mode or other choices. Dropdown and buttons both end in
 * OnValueChanged, which keeps the index and calls Pick; ApplyPicked writes the choice to the
 * preferences and the display. The lists resolutions_ and options run in parallel, and
 * currentSetting is an index into both.
 */
#include "presentation/control/settings/ScreenResolutionSetting.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace Kalvora::GraphicSettings {

static const engine::Register<ScreenResolutionSetting> registered;

void ScreenResolutionSetting::Describe(ClassBuilder<ScreenResolutionSetting>& setting) {
  setting
      .Fields<&ScreenResolutionSetting::dropdown, &ScreenResolutionSetting::text, &ScreenResolutionSetting::format,
              &ScreenResolutionSetting::formatWithoutRate>()
      .Methods<&ScreenResolutionSetting::OnClickPrevious, &ScreenResolutionSetting::OnClickNext>();
}

void ScreenResolutionSetting::Load() {
  const engine::Preferences& preferences = engine::App::Current().preferences;
  // Width, height and rate count only together: if one key is missing, the display keeps its
  // resolution.
  for (const std::string_view key : {SAVE_KEY_SCREEN_WIDTH, SAVE_KEY_SCREEN_HEIGHT, SAVE_KEY_REFRESH_RATE})
    if (!preferences.Has(key)) return;
  const engine::Resolution kept{preferences.GetInt(SAVE_KEY_SCREEN_WIDTH), preferences.GetInt(SAVE_KEY_SCREEN_HEIGHT),
                                preferences.GetInt(SAVE_KEY_REFRESH_RATE)};
  if (kept.width >= 320 && kept.height >= 200) engine::Display::Current().resolution = kept;  // as any screen is
}

void ScreenResolutionSetting::Start() {
  if (dropdown) dropdown->onValueChanged.Add(this, &ScreenResolutionSetting::OnValueChanged);
  UpdateOptions();
}

void ScreenResolutionSetting::Update() {
  const engine::Display& display = engine::Display::Current();
  // Rebuilding only on a difference matters, since UpdateOptions sets currentSetting back to the
  // resolution in use and would undo a pick that still waits to be applied.
  if (display.mode != dirtyFullScreenMode || Choices() != resolutions_) UpdateOptions();
}

// What the screen offers; first of all the size of the window, when the player has drawn it to another.
std::vector<engine::Resolution> ScreenResolutionSetting::Choices() {
  const engine::Display& display = engine::Display::Current();
  std::vector<engine::Resolution> choices = display.resolutions;
  const auto isUsed = [&](const engine::Resolution& each) {
    return each.width == display.resolution.width && each.height == display.resolution.height;
  };
  // A window drawn to 1000x700 on a screen that offers only 1920x1080 becomes entry 0. A screen
  // that offers nothing gets no entry at all, so the lists may be empty.
  if (display.mode == engine::ScreenMode::Windowed && !choices.empty() && std::ranges::none_of(choices, isUsed))
    choices.insert(choices.begin(), {display.resolution.width, display.resolution.height});
  return choices;
}

// The one in use. The refresh rate in use isn't known before the player has chosen one; the size alone counts then.
int32_t ScreenResolutionSetting::CurrentOption() const {
  const engine::Resolution used = engine::Display::Current().resolution;
  const int32_t rate = engine::App::Current().preferences.GetInt(SAVE_KEY_REFRESH_RATE);
  int32_t sameSize = 0;
  // Runs from the last entry to the first. Size and rate together win at once; otherwise the last
  // entry of that size does. With 1280x720 at 60, 1920x1080 at 60 and 1920x1080 at 144, a used
  // size of 1920x1080 gives 1 for a kept rate of 60 and 2 for 75.
  for (size_t i = resolutions_.size(); i-- > 0;) {
    const auto& [width, height, refreshRate] = resolutions_[i];
    if (width != used.width || height != used.height) continue;
    if (refreshRate == rate) return static_cast<int32_t>(i);
    // 0 can mean "none yet" because entry 0 is looked at last, so it never hides a later find.
    if (sameSize == 0) sameSize = static_cast<int32_t>(i);
  }
  return sameSize;
}

void ScreenResolutionSetting::UpdateOptions() {
  dirtyFullScreenMode = engine::Display::Current().mode;
  resolutions_ = Choices();
  currentSetting = CurrentOption();
  isOn = false;
  options.clear();
  for (const auto& [width, height, refreshRate] : resolutions_)
    options.push_back(engine::Format(refreshRate > 0 ? format : formatWithoutRate, width, height, refreshRate));
  if (dropdown) {
    std::vector<engine::DropdownOption> labels;
    for (const std::string& label : options) labels.push_back({label});
    dropdown->SetOptions(std::move(labels));
    // Silently, or showing the current entry would come back through OnValueChanged as a pick of
    // the player.
    dropdown->SetValueSilently(currentSetting);
  }
  if (text && !options.empty()) text->SetText(options[static_cast<size_t>(currentSetting)]);
}

void ScreenResolutionSetting::OnValueChanged(int32_t index) {
  // Without options the upper bound below would be -1, and std::clamp needs it no lower than the
  // lower one.
  if (options.empty()) return;
  currentSetting = std::clamp(index, 0, static_cast<int32_t>(options.size()) - 1);
  if (text) text->SetText(options[static_cast<size_t>(currentSetting)]);
  Pick();
}

void ScreenResolutionSetting::ApplyPicked() {
  // Needs a list that isn't empty.
  const engine::Resolution& picked = resolutions_[static_cast<size_t>(currentSetting)];
  engine::Preferences& preferences = engine::App::Current().preferences;
  preferences.SetInt(SAVE_KEY_SCREEN_WIDTH, picked.width);
  preferences.SetInt(SAVE_KEY_SCREEN_HEIGHT, picked.height);
  preferences.SetInt(SAVE_KEY_REFRESH_RATE, picked.refreshRate);
  engine::Display::Current().resolution = picked;
}

}  // namespace Kalvora::GraphicSettings
