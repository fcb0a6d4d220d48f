// A controller made ready to run, and the running of one of its layers. Used by Animator alone.
#pragma once

#include <optional>
#include <vector>

#include "engine/animation/AnimatorController.h"
#include "engine/animation/Fade.h"
#include "engine/animation/Pose.h"

namespace engine {

struct CompiledController {
  static constexpr int16_t NONE = -1;

  struct Blend {
    int16_t slot;
    Vector2 at;
  };
  struct Condition {
    int16_t parameter;
    AnimatorCondition::Compare compare;
    double value;
  };
  struct Transition {
    int16_t to;
    std::vector<Condition> when;
    float after, seconds;
    bool fromAny, hasTrigger;
  };
  struct State {
    int32_t id;
    std::vector<Blend> clips;
    int16_t x, y, speedFrom;
    float speed, fadeIn;
    std::vector<Transition> transitions;  // those from any state among them, in the file's order
    bool leavesInTime = false;            // by one that asks how much has been played
  };
  struct Layer {
    std::vector<State> states;
    const AvatarMask* mask;
    bool additive;
    float weight;
    int16_t Find(int32_t stateId) const;
  };

  explicit CompiledController(const AnimatorController& controller);

  int16_t FindParameter(int32_t id) const;
  int16_t FindSlot(std::string_view name) const;

  std::vector<AnimatorParameterKind> kinds;
  std::vector<double> values;  // of the parameters at first
  std::vector<std::string> slots;
  std::vector<AnimationClip*> clips;  // of the slots at first
  std::vector<Layer> layers;

 private:
  void AddParameters(const std::vector<AnimatorParameter>& parameters);
  void AddTransition(Layer& layer, const AnimatorTransition& transition, const AnimatorController& of);
  int16_t ParameterCalled(const std::string& name, const AnimatorController& of) const;  // said in its file
  int16_t AddSlot(const std::string& name);
  std::vector<std::pair<int32_t, int16_t>> parameterTable_;  // open addressing by id, a power of two long
};

// One layer of one figure: the state it is in and those it is still fading out of.
class RunningLayer {
 public:
  struct Playing {
    struct Share {
      const FittedClip* clip;
      float weight;
    };
    static constexpr size_t MAX_SHARES = 8;

    const CompiledController::State* state = nullptr;
    double time = 0;        // 0..1 of the state, and beyond 1 for further rounds
    double frameStart = 0;  // where that was when the frame began
    double before = 0;      // and before the last step
    float weight = 0, fadeSeconds = 0;
    float length = 0;  // of a round in seconds at speed 1
    bool loops = false;
    float speed = 1;
    bool mixed = false;
    uint32_t mixedSince = 0;  // the parameters' count of changes then
    uint8_t shareCount = 0;
    Vector2 mixedAt;
    Share shares[MAX_SHARES];  // the clips seen in it, the strongest first; they sum up to 1
  };
  struct Context {
    const CompiledController& controller;
    AnimatorValues& parameters;
    const std::vector<const FittedClip*>& clips;  // by slot
  };

  void Start(const CompiledController::State& state, float fadeSeconds, double at, const Context& context);
  void Advance(const CompiledController::Layer& layer, const Context& context, float seconds);
  void ClipsChanged(const Context& context, int16_t slot = CompiledController::NONE);  // none: all of them
  void BeginFrame() {
    for (Playing& playing : playing_) playing.frameStart = playing.time;
  }

  const std::vector<Playing>& States() const { return playing_; }  // the current one last

 private:
  static void Mix(Playing& playing, const Context& context);
  static void Go(Playing& playing, const Context& context, float seconds);
  const CompiledController::Transition* FindWayOut(const CompiledController::Layer& layer,
                                                   const Context& context) const;
  bool Fits(const CompiledController::Transition& transition, const Context& context) const;

  std::vector<Playing> playing_;
  std::optional<uint32_t> staysSince_;  // the parameters' count of changes when there was no way out of the state
};

}  // namespace engine
