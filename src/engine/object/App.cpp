#include "engine/object/App.h"

#include <algorithm>
#include <cassert>

#include "engine/base/Log.h"

namespace engine {

static thread_local App* current = nullptr;

App& App::Current() {
  assert(current && "make an App first");
  return *current;
}
bool App::HasCurrent() { return current != nullptr; }

App::Use::Use(App& app) : before_(std::exchange(current, &app)) {}
App::Use::~Use() { current = before_; }

App::App(AppOptions given)
    : options(std::move(given)),
      random(options.randomSeed),
      preferences(options.data.empty() ? std::filesystem::path{} : options.data / "preferences.json"),
      assets(options.assets) {
  before_ = std::exchange(current, this);
}

App::~App() {
  {
    const Use use(*this);
    scenes.Clear(scenes.Active());
    scenes.Clear(scenes.Surviving());
    RemoveDestroyed();
    while (!shared_.empty()) shared_.pop_back();  // later ones may lean on earlier ones
  }
  // An App made later and still running stays the current one.
  if (current == this) current = before_;
}

size_t App::NextSharedIndex() {
  static size_t next = 0;
  return next++;
}

void App::Quit(int exitCode) {
  if (quitting_) return;
  quitting_ = true;
  exitCode_ = exitCode;
  onQuit.Raise();
}

// ---------------------------------------------------------------- the frame

// The lists of components that get a frame call, in the order of FrameCall's bits.
enum CallListIndex : size_t { FIXED_UPDATE, UPDATE, LATE_UPDATE, ANIMATOR_MOVE };
static_assert(CALL_FIXED_UPDATE == 1 << FIXED_UPDATE && CALL_UPDATE == 1 << UPDATE &&
              CALL_LATE_UPDATE == 1 << LATE_UPDATE && CALL_ANIMATOR_MOVE == 1 << ANIMATOR_MOVE);

void App::Step(double seconds) {
  const Use use(*this);
  ++time.frameCount;
  time.realTime += seconds;
  time.unscaledDeltaTime = static_cast<float>(seconds);
  time.unscaledTime += seconds;
  time.deltaTime = std::min(time.unscaledDeltaTime, time.maximumDeltaTime) * time.timeScale;
  time.time += static_cast<double>(time.deltaTime);

  RunStage(Stage::Input);
  RunStage(Stage::NetworkIn);
  RunStarts();
  RunFixedSteps();
  RunStage(Stage::Pointer);
  tasks.Step(time);
  RunStarts();
  RunCalls<UPDATE>();
  RunStage(Stage::Animation);
  RunCalls<ANIMATOR_MOVE>();
  RunCalls<LATE_UPDATE>();
  RunStage(Stage::NetworkOut);
  RemoveDestroyed();
  RunStage(Stage::Layout);
  RunStage(Stage::Draw);
  preferences.Step(time.realTime);
}

void App::RunFixedSteps() {
  const Time frame = time;
  fixedTimeLeft_ += static_cast<double>(frame.deltaTime);
  time.inFixedStep = true;
  time.deltaTime = time.unscaledDeltaTime = time.fixedDeltaTime;
  // The tolerance keeps 60 frames of 1/60 s at fifty steps a second, whatever their rounding.
  while (fixedTimeLeft_ >= static_cast<double>(time.fixedDeltaTime) - 1e-6) {
    fixedTimeLeft_ -= static_cast<double>(time.fixedDeltaTime);
    time.fixedTime += static_cast<double>(time.fixedDeltaTime);
    time.time = time.fixedTime;
    RunCalls<FIXED_UPDATE>();
    RunStage(Stage::Physics);
  }
  time.inFixedStep = false;
  time.deltaTime = frame.deltaTime;
  time.unscaledDeltaTime = frame.unscaledDeltaTime;
  time.time = frame.time;
}

// ---------------------------------------------------------------- calls to components

static constexpr const char* CALL_NAMES[] = {"FixedUpdate", "Update", "LateUpdate", "OnAnimatorMove"};

template <size_t List>
void App::RunCalls() {
  CallList& list = calls_[List];
  const size_t count = list.components.size();  // components that join now are called in the next frame
  for (size_t i = 0; i < count;) {
    try {
      for (; i < count; ++i) {
        Component* component = list.components[i];
        if (!component) continue;
        if constexpr (List == FIXED_UPDATE) component->FixedUpdate();
        else if constexpr (List == UPDATE) component->Update();
        else if constexpr (List == LATE_UPDATE) component->LateUpdate();
        else component->OnAnimatorMove();
      }
    } catch (...) {
      const Component* failed = list.components[i++];
      LogException(failed ? failed->Class().name : "Component", CALL_NAMES[List]);
    }
  }
  if (!list.hasGaps) return;
  list.hasGaps = false;
  std::erase(list.components, nullptr);
  for (size_t i = 0; i < list.components.size(); ++i) list.components[i]->frameSlots_[List] = static_cast<int32_t>(i);
}

void App::JoinCalls(Component& component) {
  const uint8_t wanted = component.Class().frameCalls;
  for (size_t list = 0; list < std::size(calls_); ++list) {
    if (!(wanted >> list & 1) || component.frameSlots_[list] >= 0) continue;
    component.frameSlots_[list] = static_cast<int32_t>(calls_[list].components.size());
    calls_[list].components.push_back(&component);
  }
}

void App::LeaveCalls(Component& component) {
  for (size_t list = 0; list < std::size(calls_); ++list) {
    if (component.frameSlots_[list] < 0) continue;
    calls_[list].components[static_cast<size_t>(component.frameSlots_[list])] = nullptr;
    calls_[list].hasGaps = true;
    component.frameSlots_[list] = -1;
  }
}

void App::RunStarts() {
  for (size_t i = 0; i < toStart_.size(); ++i) {
    const Ref<Component> component = toStart_[i];
    if (!component || !component->running_ || component->started_) continue;
    component->started_ = true;
    try {
      component->Start();
    } catch (...) {
      LogException(component ? component->Class().name : "Component", "Start");
    }
    if (component && component->running_) JoinCalls(*component);
  }
  toStart_.clear();
}

void App::RemoveDestroyed() {
  // End hooks may destroy more; what they add is taken in the same pass.
  for (size_t i = 0; i < destroyedComponents_.size(); ++i) DestroyNow(*destroyedComponents_[i]);
  for (size_t i = 0; i < destroyed_.size(); ++i) DestroyNow(*destroyed_[i]);
  destroyedComponents_.clear();
  destroyed_.clear();
  goneComponents_.clear();
  gone_.clear();
}

}  // namespace engine
