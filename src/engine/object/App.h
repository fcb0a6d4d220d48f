// One running copy of the program: clocks, scenes, tasks, assets, preferences, and every value the game calls
// process-wide. A program has one. A test makes a host and its clients side by side and steps them by hand. There is no
// other global state.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Random.h"
#include "engine/data/Preferences.h"
#include "engine/object/Assets.h"
#include "engine/object/Event.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/task/Task.h"

namespace engine {

// The frame, in order. Nothing of one stage runs inside another. Layers add their part:
// app.At(Stage::NetworkIn).Add(...)
enum class Stage : uint8_t {
  Input,      // what was pressed since the last frame
  NetworkIn,  // what has arrived
  Physics,    // after the components' FixedUpdate of each fixed step: bodies move, contacts are told
  Pointer,    // clicks and drags on windows
  // waiting tasks go on, then components update
  Animation,  // poses are ready after this; then OnAnimatorMove
  // late updates: they override poses, pin riders to seats, place cameras
  NetworkOut,
  // destroyed objects go
  Layout,
  Draw,
  Count
};

struct AppOptions {
  std::filesystem::path assets = "assets";
  std::filesystem::path data;  // where saves, preferences and logs go; empty keeps preferences in memory
  uint64_t randomSeed = 1;
};

class App {
 public:
  explicit App(AppOptions options = {});
  ~App();
  App(const App&) = delete;

  // The one being stepped on this thread, or else the last one made on it that still runs.
  static App& Current();
  static bool HasCurrent();
  // Makes this one the current while the returned object lives.
  class Use {
   public:
    explicit Use(App& app);
    ~Use();
    Use(const Use&) = delete;

   private:
    App* before_;
  };

  // One frame, after this much real time.
  void Step(double seconds);

  const AppOptions options;
  Time time;
  Random random;
  Tasks tasks;
  Preferences preferences;
  Assets assets;
  Scenes scenes;

  Event<>& At(Stage stage) { return stages_[static_cast<size_t>(stage)]; }

  // A value of the game's that the whole program shares, made with its defaults when first asked for.
  template <class T>
  T& Shared() {
    static const size_t index = NextSharedIndex();
    if (index >= shared_.size()) shared_.resize(index + 1);
    if (!shared_[index]) {
      const Use use(*this);  // its constructor may take part in the frame
      auto made = std::make_shared<T>();
      shared_[index] = std::move(made);
    }
    return *static_cast<T*>(shared_[index].get());
  }

  // ---- how it wants to be run
  int32_t targetFrameRate = 60;
  int32_t vSyncCount = 0;
  bool runInBackground = true;
  bool hasGraphicsDevice = false;  // set by the window
  void Quit(int exitCode = 0);
  bool IsQuitting() const { return quitting_; }
  int ExitCode() const { return exitCode_; }
  Event<> onQuit;

 private:
  friend class Component;
  friend class GameObject;
  friend void Destroy(GameObject&);
  friend void Destroy(Component&);
  friend void DestroyNow(GameObject&);
  friend void DestroyNow(Component&);

  // The components that get one of the frame calls, in the order they began; leaving empties a place, which is closed
  // later.
  struct CallList {
    std::vector<Component*> components;
    bool hasGaps = false;
  };
  template <size_t List>
  void RunCalls();
  void JoinCalls(Component& component);
  void LeaveCalls(Component& component);
  void RunStarts();
  void RunStage(Stage stage) { At(stage).Raise(); }
  void RunFixedSteps();
  void RemoveDestroyed();
  static size_t NextSharedIndex();

  Event<> stages_[static_cast<size_t>(Stage::Count)];
  CallList calls_[4];
  std::vector<Ref<Component>> toStart_;
  std::vector<GameObject*> destroyed_;
  std::vector<Component*> destroyedComponents_;
  std::vector<std::unique_ptr<GameObject>> gone_;  // ended inside a call: freed when the frame ends
  std::vector<std::unique_ptr<Component>> goneComponents_;
  std::vector<std::shared_ptr<void>> shared_;
  double fixedTimeLeft_ = 0;
  bool quitting_ = false;
  int exitCode_ = 0;
  App* before_ = nullptr;
};

// The one that is alive, of a class that has one at a time: it writes itself in when it wakes. None before, and from
// its end on.
template <class T>
Ref<T>& Live() {
  struct Place {
    Ref<T> object;
  };
  return App::Current().Shared<Place>().object;
}

}  // namespace engine
