#include "engine/input/Input.h"

#include <algorithm>

#include "engine/object/App.h"

namespace engine {

static const Register<InputMap> registered;

void InputEntry::Describe(ClassBuilder<InputEntry>& entry) {
  entry.Fields<&InputEntry::name, &InputEntry::source, &InputEntry::positive, &InputEntry::negative, &InputEntry::scale,
               &InputEntry::speed, &InputEntry::snap, &InputEntry::perSecond>();
}
void InputMap::Describe(ClassBuilder<InputMap>& map) { map.Fields<&InputMap::entries>(); }

Input& Input::Current() { return App::Current().Shared<Input>(); }

Input::Input() {
  constexpr auto count = static_cast<size_t>(KeyCode::Count);
  held_.resize(count);
  pressed_.resize(count);
  released_.resize(count);
  App::Current().At(Stage::Input).Add(nullptr, [this] { BeginFrame(); });
}

// ---------------------------------------------------------------- a frame's events

// The end of a press, or of a touch, that began with that event.
static bool Ends(const InputEvent& end, const InputEvent& begin) {
  if (const auto* up = std::get_if<PointerButton>(&end); up && !up->pressed) {
    const auto* down = std::get_if<PointerButton>(&begin);
    return down && down->pressed && down->button == up->button;
  }
  const auto *up = std::get_if<FingerTouched>(&end), *down = std::get_if<FingerTouched>(&begin);
  return up && down && up->phase >= TouchPhase::Ended && down->phase == TouchPhase::Began && up->finger == down->finger;
}

static bool MovesOn(const InputEvent& event, const InputEvent& before) {
  const auto* down = std::get_if<PointerButton>(&before);
  return down && down->pressed && std::get_if<PointerMoved>(&event);
}

// The game asks once a frame for the keys and whether the player writes. In a slow frame, the letters around a key that
// begins or ends the writing would count as keys of the game, or be lost.
static bool MayMoveFocus(const InputEvent& event) {
  const auto* press = std::get_if<KeyPressed>(&event);
  return press && !press->repeated && Input::MayMoveFocus(press->key);
}
static bool Writes(const InputEvent& event) {
  const auto* press = std::get_if<KeyPressed>(&event);
  return press ? !press->repeated : std::get_if<TextTyped>(&event) != nullptr;
}
bool Input::MayMoveFocusSoon() const {
  return std::ranges::any_of(fed_, [](const InputEvent& event) { return engine::MayMoveFocus(event); });
}

// Takes out the events for this frame. No button or finger goes down and up in one frame, nor up and down: the second,
// with all that came later, waits for the next one. Otherwise a window that a touchpad's tap closes would be gone
// before the game asked what was pressed, and the hero would walk there; a second click would miss what the first has
// opened; and a finger that lets one thing go and takes another, with the same number, would hold both. Nor does the
// pointer move on in the frame of a press, which is for what lies under it then.
static std::vector<InputEvent> TakeFrame(std::vector<InputEvent>& fed, bool hasPointer) {
  const auto mustWait = [&](auto event) {
    return std::any_of(fed.begin(), event, [&](const InputEvent& before) {
      return Ends(*event, before) || Ends(before, *event) || (hasPointer && MovesOn(*event, before)) ||
             (MayMoveFocus(before) && Writes(*event)) || (MayMoveFocus(*event) && Writes(before));
    });
  };
  auto rest = fed.begin();
  while (rest != fed.end() && !mustWait(rest)) ++rest;
  std::vector<InputEvent> later(rest, fed.end());
  fed.erase(rest, fed.end());
  return std::exchange(fed, std::move(later));
}

// An input method sends its text only after the key that ended it. What that key types itself comes between them, and
// stays behind the key.
static void PutComposedBeforeItsKey(std::vector<InputEvent>& fed, std::string composed) {
  auto key = fed.begin();
  std::string atKey;
  for (auto event = fed.begin(); event != fed.end(); ++event) {
    if (std::get_if<KeyPressed>(&*event)) {
      key = event;
      atKey = composed;
    } else if (const auto* edit = std::get_if<TextComposed>(&*event)) {
      composed = edit->text;
    } else if (const auto* typed = std::get_if<TextTyped>(&*event)) {
      composed.clear();
      if (atKey.empty() || typed->text != atKey) continue;
      std::rotate(key, event, event + 1);
      atKey.clear();
    }
  }
}

// It comes before the input method begins anything new, or never.
static void DropTakenText(std::vector<InputEvent>& fed, std::string& taken) {
  for (auto event = fed.begin(); !taken.empty() && event != fed.end(); ++event) {
    const auto* edit = std::get_if<TextComposed>(&*event);
    const auto* typed = std::get_if<TextTyped>(&*event);
    const bool isTaken = typed && typed->text == taken;
    if (isTaken || (edit && !edit->text.empty())) taken.clear();
    if (isTaken) return void(fed.erase(event));
  }
}

void Input::BeginFrame() {
  std::fill(pressed_.begin(), pressed_.end(), false);
  std::fill(released_.begin(), released_.end(), false);
  movement_ = wheel_ = {};
  for (size_t i = touches_.size(); i-- > 0;) {
    if (touches_[i].phase >= TouchPhase::Ended) {
      touches_.erase(touches_.begin() + static_cast<std::ptrdiff_t>(i));
      fingers_.erase(fingers_.begin() + static_cast<std::ptrdiff_t>(i));
    } else {
      touches_[i].phase = TouchPhase::Stationary;
      touches_[i].movement = {};
    }
  }
  if (!wantsText) composed_.clear();
  DropTakenText(fed_, takenText);
  PutComposedBeforeItsKey(fed_, composed_);
  events_ = TakeFrame(fed_, !cursorLocked);
  for (InputEvent& event : events_) Take(event);

  for (auto& [name, simulated] : simulated_) {
    const bool now = simulated.wanted.value_or(false);
    simulated.pressed = now && !simulated.held;
    simulated.released = !now && simulated.held;
    simulated.held = now;
  }
  EaseAxes();
}

void Input::Take(InputEvent& event) {
  if (auto* key = std::get_if<KeyPressed>(&event)) {
    if (!key->repeated) Set(key->key, true);
    if (key->letter == KeyCode::None) key->letter = key->key;
    key->shift = IsHeld(KeyCode::LeftShift) || IsHeld(KeyCode::RightShift);
    key->control = IsHeld(KeyCode::LeftControl) || IsHeld(KeyCode::RightControl) || IsHeld(KeyCode::LeftMeta) ||
                   IsHeld(KeyCode::RightMeta);
  } else if (const auto* up = std::get_if<KeyReleased>(&event)) {
    Set(up->key, false);
  } else if (const auto* composed = std::get_if<TextComposed>(&event)) {
    composed_ = composed->text;
  } else if (std::get_if<TextTyped>(&event)) {
    composed_.clear();
  } else if (const auto* moved = std::get_if<PointerMoved>(&event)) {
    if (!cursorLocked) pointer_ = moved->position;
    movement_ += moved->movement;
  } else if (const auto* button = std::get_if<PointerButton>(&event)) {
    if (button->button >= 0) Set(MouseButton(button->button), button->pressed);
  } else if (const auto* wheel = std::get_if<WheelTurned>(&event)) {
    wheel_ += wheel->steps;
  } else if (const auto* touch = std::get_if<FingerTouched>(&event)) {
    TakeTouch(*touch);
  } else if (const auto* size = std::get_if<WindowResized>(&event)) {
    screenWidth = std::max(1, size->width);
    screenHeight = std::max(1, size->height);
    dotsPerInch = size->dotsPerInch;
  } else if (const auto* focus = std::get_if<WindowFocused>(&event)) {
    hasFocus = focus->focused;
    if (!hasFocus) ReleaseAll();
  } else if (std::get_if<WindowClosed>(&event)) {
    App::Current().Quit();
  }
}

// The first finger is also the pointer and the left button, so that what is made for a mouse works with a finger.
void Input::TakeTouch(const FingerTouched& event) {
  const auto known = std::find(fingers_.begin(), fingers_.end(), event.finger);
  auto index = static_cast<size_t>(known - fingers_.begin());
  const bool running = known != fingers_.end() && touches_[index].phase < TouchPhase::Ended;
  if (!running) {
    if (event.phase != TouchPhase::Began) return;
    Touch touch{.position = event.position};
    const auto taken = [&](const Touch& other) { return other.id == touch.id; };
    while (std::any_of(touches_.begin(), touches_.end(), taken)) ++touch.id;
    index = touches_.size();
    touches_.push_back(touch);
    fingers_.push_back(event.finger);
  }
  Touch& touch = touches_[index];
  const Vector2 way = event.position - touch.position;
  touch.movement += way;
  touch.position = event.position;
  if (running && touch.phase != TouchPhase::Began) touch.phase = event.phase;
  if (event.phase >= TouchPhase::Ended) touch.phase = event.phase;
  if (touch.id != 0) return;
  pointer_ = touch.position;
  movement_ += way;
  Set(KeyCode::Mouse0, event.phase < TouchPhase::Ended);
}

std::optional<int32_t> Input::TouchOf(int64_t finger) const {
  for (size_t i = fingers_.size(); i-- > 0;)
    if (fingers_[i] == finger) return touches_[i].id;
  return std::nullopt;
}

void Input::Set(KeyCode key, bool down) {
  const auto index = static_cast<size_t>(key);
  if (key == KeyCode::None || index >= held_.size() || held_[index] == down) return;
  held_[index] = down;
  (down ? pressed_ : released_)[index] = true;
}

void Input::Swallow(KeyCode key) {
  const auto index = static_cast<size_t>(key);
  if (index < held_.size())
    held_[index] = pressed_[index] = released_[index] = false;  // released_ too: a quick press is over already
}

void Input::ReleaseAll() {
  for (size_t i = 0; i < held_.size(); ++i) Set(static_cast<KeyCode>(i), false);
  for (Touch& touch : touches_)
    if (touch.phase < TouchPhase::Ended) touch.phase = TouchPhase::Canceled;
}

// ---------------------------------------------------------------- by name

const InputMap& Input::Map() const {
  if (!map_) {
    Assets& assets = App::Current().assets;
    if (assets.Exists("Input")) map_ = assets.Load<InputMap>("Input");
    if (!map_) map_ = &assets.Create<InputMap>("Input");
  }
  return *map_;
}

bool Input::MovesAxis(KeyCode key) const {
  return std::ranges::any_of(Map().entries, [&](const InputEntry& entry) {
    return std::ranges::count(entry.positive, key) + std::ranges::count(entry.negative, key) > 0;
  });
}

static float RawValue(const InputEntry& entry, const Input& input) {
  const auto any = [&](const std::vector<KeyCode>& keys) {
    return std::any_of(keys.begin(), keys.end(), [&](KeyCode key) { return input.IsHeld(key); });
  };
  switch (entry.source) {
    case InputSource::PointerX:
      return input.PointerMovement().x * entry.scale;
    case InputSource::PointerY:
      return input.PointerMovement().y * entry.scale;
    case InputSource::Wheel:
      return input.Wheel().y * entry.scale;
    case InputSource::Keys:
      break;
  }
  return static_cast<float>(any(entry.positive)) - static_cast<float>(any(entry.negative));
}

void Input::EaseAxes() {
  const auto& entries = Map().entries;
  eased_.resize(entries.size());
  for (size_t i = 0; i < entries.size(); ++i) {
    const InputEntry& entry = entries[i];
    const float target = RawValue(entry, *this);
    if (entry.source != InputSource::Keys) {
      eased_[i] = target;
      continue;
    }
    if (entry.snap && target * eased_[i] < 0) eased_[i] = 0;
    eased_[i] = MoveTowards(eased_[i], target, entry.speed * App::Current().time.unscaledDeltaTime);
  }
}

static float Stronger(float a, float b) { return std::abs(b) > std::abs(a) ? b : a; }

std::optional<float> Input::Axis(std::string_view name) const {
  if (const auto found = simulated_.find(name); found != simulated_.end() && found->second.axis)
    return found->second.axis;
  std::optional<float> value;
  const auto& entries = Map().entries;
  for (size_t i = 0; i < entries.size(); ++i) {
    if (entries[i].name != name) continue;
    const float eased = i < eased_.size() ? eased_[i] : 0, perSecond = entries[i].perSecond;
    value =
        Stronger(value.value_or(0), perSecond == 0 ? eased : eased * perSecond * App::Current().time.unscaledDeltaTime);
  }
  return value;
}

std::optional<float> Input::AxisRaw(std::string_view name) const {
  if (const auto found = simulated_.find(name); found != simulated_.end() && found->second.axis) {
    const float value = *found->second.axis;
    return static_cast<float>(value > 0) - static_cast<float>(value < 0);
  }
  std::optional<float> value;
  for (const InputEntry& entry : Map().entries)
    if (entry.name == name) value = Stronger(value.value_or(0), RawValue(entry, *this));
  return value;
}

std::optional<bool> Input::Button(std::string_view name, Keys Input::* keys, bool Simulated::* simulated) const {
  if (const auto found = simulated_.find(name); found != simulated_.end() && found->second.wanted)
    return found->second.*simulated;
  std::optional<bool> value;
  for (const InputEntry& entry : Map().entries) {
    if (entry.name != name) continue;
    value = value.value_or(false);
    for (const KeyCode key : entry.positive) *value |= Has(this->*keys, key);
  }
  return value;
}

void Input::SimulateAxis(std::string name, float value) { simulated_[std::move(name)].axis = value; }
void Input::SimulateButton(std::string name, bool held) { simulated_[std::move(name)].wanted = held; }
void Input::StopSimulating(std::string_view name) {
  if (const auto found = simulated_.find(name); found != simulated_.end()) simulated_.erase(found);
}

}  // namespace engine
