/*
 * Lets a test play through the X server in real time and keeps pictures and timings of it. Do
 * turns an input event into an xdotool command and then has the device take in the events.
 * NextFrame paces the frames, while hooks on the Input and Draw stages time the work between them.
 * EndFrame, at Draw, also saves the picture named in wanted_, which either Picture or
 * LookForWindows has asked for.
 */
#include "tests/kit/RealWindow.h"

#include <gtest/gtest.h>

#include <map>
#include <thread>

#include "device/Device.h"
#include "engine/input/Input.h"
#include "engine/ui/Rectangle.h"
#include "presentation/control/settings/GraphicSettings.h"
#include "ui/framework/UIBase.h"

using namespace engine;

static const char* Folder() { return std::getenv("KALVORA_PICTURES"); }
bool RealWindow::IsWanted() { return Folder() != nullptr; }

// Needs IsWanted() to be true, as the path is built from Folder(), and a running test, whose name
// becomes the subfolder.
RealWindow::RealWindow(TestApp& app)
    : app_(app),
      device_(device::Device::Open(app, device::Screen::Kind::Window)),
      folder_(std::filesystem::path(Folder()) / testing::UnitTest::GetInstance()->current_test_info()->name()) {
  if (!device_) throw std::runtime_error("there is no screen");
  const App::Use use(app);
  Kalvora::GraphicSettings::GraphicSettingInitializer::Initialize();
  std::filesystem::create_directories(folder_);
  app.At(Stage::Input).Add(&here_, [this] { began_ = Clock::now(); });
  app.At(Stage::Draw).Add(&here_, [this] { EndFrame(); });
}
// Defined here because Device is only declared in the header, and unique_ptr needs the whole type
// to delete it.
RealWindow::~RealWindow() = default;

// ---------------------------------------------------------------- hands

static std::string NameOf(KeyCode key) {
  static const std::map<KeyCode, const char*> NAMES{
      {KeyCode::Space, "space"},       {KeyCode::Return, "Return"},       {KeyCode::Escape, "Escape"},
      {KeyCode::Tab, "Tab"},           {KeyCode::Backspace, "BackSpace"}, {KeyCode::LeftControl, "Control_L"},
      {KeyCode::LeftShift, "Shift_L"}, {KeyCode::BackQuote, "grave"},     {KeyCode::UpArrow, "Up"},
      {KeyCode::DownArrow, "Down"},    {KeyCode::LeftArrow, "Left"},      {KeyCode::RightArrow, "Right"}};
  // Counts on from the first key of a run: C is two after A, so 'a' + 2 gives 'c'.
  const auto letter = [&](KeyCode first, char name) {
    return std::string(1, static_cast<char>(name + static_cast<int>(key) - static_cast<int>(first)));
  };
  if (key >= KeyCode::A && key <= KeyCode::Z) return letter(KeyCode::A, 'a');
  if (key >= KeyCode::Alpha0 && key <= KeyCode::Alpha9) return letter(KeyCode::Alpha0, '0');
  return NAMES.at(key);
}

void RealWindow::Do(const InputEvent& event) {
  const App::Use use(app_);
  const Input& input = Input::Current();
  std::string what;
  // The game measures y upwards and X downwards: at a height of 720, y = 700 becomes 20. With a
  // locked cursor only the movement is sent, and the -- keeps a negative number from being read as
  // an option.
  if (const auto* moved = std::get_if<PointerMoved>(&event))
    what =
        input.cursorLocked
            ? Str("mousemove_relative -- ", RoundToInt(moved->movement.x), " ", RoundToInt(-moved->movement.y))
            : Str("mousemove ", RoundToInt(moved->position.x), " ", input.screenHeight - RoundToInt(moved->position.y));
  else if (const auto* button = std::get_if<PointerButton>(&event))
    what = Str(button->pressed ? "mousedown " : "mouseup ", button->button == 0 ? 1 : button->button == 1 ? 3 : 2);
  else if (const auto* turned = std::get_if<WheelTurned>(&event)) what = turned->steps.y > 0 ? "click 4" : "click 5";
  else if (const auto* pressed = std::get_if<KeyPressed>(&event)) what = "keydown " + NameOf(pressed->key);
  else if (const auto* released = std::get_if<KeyReleased>(&event)) what = "keyup " + NameOf(released->key);
  else if (const auto* typed = std::get_if<TextTyped>(&event)) what = "type -- '" + typed->text + "'";
  else throw std::runtime_error("no hand can do that here");
  EXPECT_EQ(std::system(("xdotool " + what).c_str()), 0) << what;
  device_->TakeEvents();
}

// ---------------------------------------------------------------- frames

double RealWindow::NextFrame() {
  constexpr std::chrono::duration<double> MIN_FRAME{1.0 / 60};
  constexpr double MAX_SECONDS = 0.1;  // a pause of a busy machine must not make the player's game jump
  std::this_thread::sleep_until(lastFrame_ + std::chrono::duration_cast<Clock::duration>(MIN_FRAME));
  const Clock::time_point now = Clock::now();
  // lastFrame_ moves to the true time even if the result is cut: after a pause of 0.25 s the
  // caller gets 0.1 and the rest is dropped.
  return std::min(std::chrono::duration<double>(now - std::exchange(lastFrame_, now)).count(), MAX_SECONDS);
}

void RealWindow::EndFrame() {
  if (++frames_ % 8 == 0) LookForWindows();
  if (!wanted_.empty() && frames_ >= settledAt_) {
    const std::string name = std::exchange(wanted_, "");
    if (isWindow_ && !(opened_ && opened_->gameObject->IsActiveInHierarchy())) known_.erase(name);  // try next time
    else device_->SavePicture(folder_ / Str(++pictures_ < 10 ? "0" : "", pictures_, " ", name, ".png"));
  }
  device_->Present();
  // Taken after Present, so the time includes the search for windows and the saving of a picture
  // in this frame.
  milliseconds_.push_back(std::chrono::duration<double, std::milli>(Clock::now() - began_).count());
  device_->TakeEvents();
}

void RealWindow::Picture(const std::string& name) {
  // Only one picture can wait. This extra frame makes the waiting one due at once, before its name
  // is overwritten below.
  if (!wanted_.empty()) {
    settledAt_ = frames_;
    app_.Frame();
  }
  wanted_ = name;
  isWindow_ = false;
  settledAt_ = frames_;
  app_.Frame();
}

// Looks for what has just opened and is large enough to be called a window, and asks for its picture.
void RealWindow::LookForWindows() {
  constexpr int FRAMES_TO_SETTLE = 20;
  if (!wanted_.empty()) return;
  for (auto* panel : app_.scenes.FindAll<Kalvora::UIBase>()) {
    const auto* rectangle = panel->gameObject->GetComponent<Rectangle>();
    if (!rectangle || rectangle->Area().width < 200 || rectangle->Area().height < 120) continue;
    // Stands after the size test, so a panel that is still small is not marked as known and gets
    // another look later.
    if (!known_.insert(panel->Name()).second) continue;
    wanted_ = panel->Name();
    isWindow_ = true;
    opened_ = panel;
    settledAt_ = frames_ + FRAMES_TO_SETTLE;
    return;
  }
}

std::string RealWindow::Pace() {
  std::vector<double> all = std::exchange(milliseconds_, {});
  if (all.empty()) return "no frames";
  std::ranges::sort(all);
  // The index is rounded down: with 11 frames, 0.5 * 10 gives index 5, the middle one.
  const auto share = [&](double part) { return RoundToInt(all[static_cast<size_t>(part * (all.size() - 1.0))]); };
  return Str(all.size(), " frames: half of them within ", share(0.5), " ms, 95 % within ", share(0.95),
             " ms, 99 % within ", share(0.99), " ms, the longest ", share(1), " ms");
}
