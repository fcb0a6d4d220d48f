#include "device/Screen.h"

#include <SDL.h>

#include <cstdlib>

#include "device/Keys.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"

namespace device {

using namespace engine;

// ---------------------------------------------------------------- opening and closing

// Without a graphics driver, the X library ends the program at its first error. While one of these lives, the window or
// its context can't be made instead.
class OutlivesXErrors {
 public:
  OutlivesXErrors() {
    if (const char* driver = SDL_GetCurrentVideoDriver(); !driver || std::string_view(driver) != "x11") return;
    library_ = SDL_LoadObject("libX11.so.6");  // SDL has it open already
    if (library_) setHandler_ = reinterpret_cast<SetHandler>(SDL_LoadFunction(library_, "XSetErrorHandler"));
    if (setHandler_) before_ = setHandler_([](void*, void*) { return 0; });
  }
  ~OutlivesXErrors() {
    if (setHandler_) setHandler_(before_);
    SDL_UnloadObject(library_);
  }
  OutlivesXErrors(const OutlivesXErrors&) = delete;

 private:
  using Handler = int (*)(void* display, void* error);
  using SetHandler = Handler (*)(Handler);
  void* library_ = nullptr;
  SetHandler setHandler_ = nullptr;
  Handler before_ = nullptr;
};

static bool StartVideo(Screen::Kind kind) {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // Input makes a pointer of the first finger itself
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // on a phone held upright all would be tiny
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");                 // otherwise it ends the game
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // otherwise a sentence comes in pieces of ten letters
  if (kind == Screen::Kind::Hidden) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
#ifdef __linux__
  // Left to itself, SDL also takes drivers that show nothing; and Wayland's library complains where it can't run.
  else if (!std::getenv("SDL_VIDEODRIVER"))
    SDL_SetHint(SDL_HINT_VIDEODRIVER, std::getenv("XDG_RUNTIME_DIR") ? "x11,wayland,KMSDRM" : "x11,KMSDRM");
#endif
  return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

// A larger window would hang over the screen's edges: the player may have chosen its size on another one.
static Resolution FitOnDisplay(Resolution size, int display) {
  if (SDL_Rect room; SDL_GetDisplayUsableBounds(display, &room) == 0) {
    size.width = std::min(size.width, room.w);
    size.height = std::min(size.height, room.h);
  }
  return size;
}

std::unique_ptr<Screen> Screen::Open(App& app, Kind kind) {
  if (!StartVideo(kind)) {
    if (kind == Kind::Window) LogWarning("Screen", "There is no screen here");
    return nullptr;
  }
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  Resolution& size = Display::Current().resolution;
  if (kind == Kind::Window) size = FitOnDisplay(size, 0);
  const OutlivesXErrors open;
  SDL_Window* window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width, size.height,
                                        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  const SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) {
    LogError("Screen", Str("OpenGL ES 3 is missing: install the driver of the graphics card (", SDL_GetError(), ")"));
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return nullptr;
  }
  return std::unique_ptr<Screen>(new Screen(app, window, context));
}

Screen::Screen(App& app, SDL_Window* window, void* context) : app_(app), window_(window), context_(context) {
  const std::string_view platform = SDL_GetPlatform();
  Input& input = Input::Current();
  const bool isPhone = platform == "Android" || platform == "iOS";
  mousePlaysFingers_ = input.IsMobile() && !isPhone;
  if (isPhone) input.platform = Platform::Mobile;
  input.readClipboard = [] {
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
  };
  input.writeClipboard = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
  LearnKeys();
  SDL_StopTextInput();
  SDL_AddEventWatch(&Screen::BeginText, this);
  resolution_ = Display::Current().resolution;
  ListResolutions();
  MeasureWindow();
  app_.hasGraphicsDevice = true;
}

Screen::~Screen() {
  SDL_DelEventWatch(&Screen::BeginText, this);
  app_.hasGraphicsDevice = false;
  SDL_GL_DeleteContext(context_);
  SDL_DestroyWindow(window_);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Screen::HasFocus() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_INPUT_FOCUS; }

bool Screen::IsMinimized() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED; }

void Screen::Present() {
  if (const int wanted = app_.vSyncCount > 0 ? 1 : 0; wanted != swapInterval_)
    SDL_GL_SetSwapInterval(swapInterval_ = wanted);
  SDL_GL_SwapWindow(window_);
}

// ---------------------------------------------------------------- size and mode

void Screen::ListResolutions() {
  auto& list = Display::Current().resolutions;
  list.clear();
  const int display = std::max(0, SDL_GetWindowDisplayIndex(window_));
  for (int i = SDL_GetNumDisplayModes(display); i-- > 0;) {  // SDL begins with the largest
    SDL_DisplayMode mode;
    if (SDL_GetDisplayMode(display, i, &mode) != 0 || mode.w <= 0) continue;  // none, where there is no display
    const Resolution found{mode.w, mode.h, mode.refresh_rate};
    if (list.empty() || !(list.back() == found)) list.push_back(found);
  }
}

void Screen::ApplyDisplay() {
  const Display& display = Display::Current();
  if (display.mode == mode_ && display.resolution == resolution_) return;
  mode_ = display.mode;
  resolution_ = display.resolution;
  switch (mode_) {
    case ScreenMode::ExclusiveFullScreen: {
      const SDL_DisplayMode wanted{0, resolution_.width, resolution_.height, resolution_.refreshRate, nullptr};
      SDL_DisplayMode closest;
      if (SDL_GetClosestDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(window_)), &wanted, &closest))
        SDL_SetWindowDisplayMode(window_, &closest);
      SDL_SetWindowFullscreen(window_, SDL_WINDOW_FULLSCREEN);
      break;
    }
    case ScreenMode::FullScreenWindow:
      SDL_SetWindowFullscreen(window_, SDL_WINDOW_FULLSCREEN_DESKTOP);
      break;
    case ScreenMode::MaximizedWindow:
      SDL_SetWindowFullscreen(window_, 0);
      SDL_MaximizeWindow(window_);
      break;
    case ScreenMode::Windowed: {
      SDL_SetWindowFullscreen(window_, 0);
      SDL_RestoreWindow(window_);
      const int index = std::max(0, SDL_GetWindowDisplayIndex(window_));
      const Resolution size = FitOnDisplay(resolution_, index);
      const int middle = SDL_WINDOWPOS_CENTERED_DISPLAY(index);
      SDL_SetWindowSize(window_, size.width, size.height);
      SDL_SetWindowPosition(window_, middle, middle);  // or a larger one would hang over the screen's edge
      break;
    }
  }
  MeasureWindow();
}

void Screen::MeasureWindow() {
  int unitsWide, unitsHigh;
  SDL_GetWindowSize(window_, &unitsWide, &unitsHigh);
  SDL_GL_GetDrawableSize(window_, &width_, &height_);
  width_ = std::max(1, width_);
  height_ = std::max(1, height_);
  pixelsPerUnit_ = {static_cast<float>(width_) / static_cast<float>(std::max(1, unitsWide)),
                    static_cast<float>(height_) / static_cast<float>(std::max(1, unitsHigh))};
  Display& display = Display::Current();
  if (mode_ == ScreenMode::Windowed && display.resolution == resolution_) {  // the player may have drawn its edges
    resolution_.width = unitsWide;
    resolution_.height = unitsHigh;
    display.resolution = resolution_;
  }
  float dots = 0;
  SDL_GetDisplayDPI(std::max(0, SDL_GetWindowDisplayIndex(window_)), &dots, nullptr, nullptr);
  Input::Current().Feed(WindowResized{width_, height_, dots});
}

// ---------------------------------------------------------------- what the game wishes

void Screen::FollowWishes() {
  ApplyDisplay();
  if (const std::string& title = Display::Current().title; title != SDL_GetWindowTitle(window_))
    SDL_SetWindowTitle(window_, title.c_str());
  Input& input = Input::Current();
  if (input.cursorLocked != cursorLocked_) {
    // It comes back where it was locked; SDL would leave it where its movement has led since. Asked before it is free,
    // SDL doesn't take this for a movement.
    if (const Vector2 at = input.PointerPosition(); cursorLocked_)
      SDL_WarpMouseInWindow(window_, RoundToInt(at.x / pixelsPerUnit_.x),
                            RoundToInt((static_cast<float>(height_) - at.y) / pixelsPerUnit_.y));
    SDL_SetRelativeMouseMode((cursorLocked_ = input.cursorLocked) ? SDL_TRUE : SDL_FALSE);
  }
  if (input.cursorVisible != cursorVisible_)
    SDL_ShowCursor((cursorVisible_ = input.cursorVisible) ? SDL_ENABLE : SDL_DISABLE);
  if (std::exchange(input.endsComposition, false) && std::exchange(takesText_, false)) SDL_StopTextInput();
  if (const bool wantsText = input.wantsText || (takesText_ && input.MayMoveFocusSoon()); wantsText != takesText_)
    (takesText_ = wantsText) ? SDL_StartTextInput() : SDL_StopTextInput();
  if (takesText_ && !(input.textArea == textArea_)) {
    textArea_ = input.textArea;
    const auto unit = [](float pixels, float perUnit) { return RoundToInt(static_cast<double>(pixels / perUnit)); };
    const float top = static_cast<float>(height_) - textArea_.y - textArea_.height;
    const SDL_Rect area{unit(textArea_.x, pixelsPerUnit_.x), unit(top, pixelsPerUnit_.y),
                        unit(textArea_.width, pixelsPerUnit_.x), unit(textArea_.height, pixelsPerUnit_.y)};
    SDL_SetTextInputRect(&area);
  }
}

// ---------------------------------------------------------------- events

Vector2 Screen::ToPixels(float x, float y) const {
  return {x * pixelsPerUnit_.x, static_cast<float>(height_) - y * pixelsPerUnit_.y};
}

void Screen::LearnKeys() {
  keyboard_ = std::make_unique<Keyboard>();
  Input::Current().printed = keyboard_->Printed();
  Input::Current().signs = keyboard_->Signs();
}

// In a slow frame, the letters behind a key that begins the writing are there before the game can say it wants them.
// Escape only ends it: an input method would take the next step for a letter. And where the system shows a keyboard on
// the screen for texts, the game has to ask: it would come and go with each press.
int Screen::BeginText(void* screen, SDL_Event* event) {
  Screen& self = *static_cast<Screen*>(screen);
  if (event->type != SDL_KEYDOWN || self.takesText_ || SDL_HasScreenKeyboardSupport()) return 0;
  const KeyCode key = self.keyboard_->KeyAt(event->key.keysym.scancode);
  if (key == KeyCode::Escape || !Input::MayMoveFocus(key)) return 0;
  self.takesText_ = true;
  SDL_StartTextInput();
  return 0;
}

static int32_t ButtonOf(uint8_t button) {
  return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : button == SDL_BUTTON_MIDDLE ? 2 : button - 1;
}

// The left button's finger leaves the screen with it; the right one's stays where it is let go, until the next press.
void Screen::PlayFingers(const SDL_Event& event) {
  const auto finger = [](int64_t button, TouchPhase phase, Vector2 place) {
    Input::Current().Feed(FingerTouched{button, phase, place});
  };
  if (event.type == SDL_MOUSEMOTION) {
    const Vector2 place = ToPixels(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y));
    for (const uint8_t button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT})
      if (event.motion.state & SDL_BUTTON(button)) finger(button, TouchPhase::Moved, place);
    return;
  }
  const Vector2 place = ToPixels(static_cast<float>(event.button.x), static_cast<float>(event.button.y));
  const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
  if (event.button.button == SDL_BUTTON_LEFT)
    finger(SDL_BUTTON_LEFT, isDown ? TouchPhase::Began : TouchPhase::Ended, place);
  if (event.button.button == SDL_BUTTON_RIGHT && isDown)
    finger(SDL_BUTTON_RIGHT, (fingerStays_ = !fingerStays_) ? TouchPhase::Began : TouchPhase::Ended, place);
}

void Screen::TakeEvents() {
  FollowWishes();
  Input& input = Input::Current();
  const auto finger = [&](const SDL_TouchFingerEvent& touch, TouchPhase phase) {
    const Vector2 place{touch.x * static_cast<float>(width_), (1 - touch.y) * static_cast<float>(height_)};
    input.Feed(FingerTouched{touch.fingerId, phase, place});
  };
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (mousePlaysFingers_ && event.type >= SDL_MOUSEMOTION && event.type <= SDL_MOUSEBUTTONUP) {
      PlayFingers(event);
      continue;
    }
    switch (event.type) {
      case SDL_QUIT:
        input.Feed(WindowClosed{});
        break;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) MeasureWindow();
        if (event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED) ListResolutions();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) input.Feed(WindowFocused{true});
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input.Feed(WindowFocused{false});
        break;
      case SDL_KEYDOWN:
        input.Feed(KeyPressed{.key = keyboard_->KeyAt(event.key.keysym.scancode),
                              .repeated = event.key.repeat != 0,
                              .letter = keyboard_->LetterAt(event.key.keysym.scancode)});
        break;
      case SDL_KEYUP:
        input.Feed(KeyReleased{keyboard_->KeyAt(event.key.keysym.scancode)});
        break;
      case SDL_KEYMAPCHANGED:
        LearnKeys();
        break;
      case SDL_TEXTINPUT:
        input.Feed(TextTyped{event.text.text});
        break;
      case SDL_TEXTEDITING:
        input.Feed(TextComposed{event.edit.text, event.edit.start});
        break;
      case SDL_TEXTEDITING_EXT:
        input.Feed(TextComposed{event.editExt.text, event.editExt.start});
        SDL_free(event.editExt.text);
        break;
      case SDL_MOUSEMOTION:
        input.Feed(PointerMoved{ToPixels(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y)),
                                {static_cast<float>(event.motion.xrel), -static_cast<float>(event.motion.yrel)}});
        break;
      case SDL_MOUSEBUTTONDOWN:
        input.Feed(PointerButton{ButtonOf(event.button.button), true});
        break;
      case SDL_MOUSEBUTTONUP:
        input.Feed(PointerButton{ButtonOf(event.button.button), false});
        break;
      case SDL_MOUSEWHEEL:
        input.Feed(WheelTurned{{event.wheel.preciseX, event.wheel.preciseY}});
        break;
      case SDL_FINGERDOWN:
        finger(event.tfinger, TouchPhase::Began);
        break;
      case SDL_FINGERMOTION:
        finger(event.tfinger, TouchPhase::Moved);
        break;
      case SDL_FINGERUP:
        finger(event.tfinger, TouchPhase::Ended);
        break;
      default:
        break;
    }
  }
}

}  // namespace device
