// What an Animator plays when: parameters that the game sets, and for each layer the states and the ways between them.
//
//   { "class": "AnimatorController",
//     "parameters": [ { "name": "IsDead", "kind": "Bool" }, { "name": "Hurt", "kind": "Trigger" },
//                     { "name": "Side" }, { "name": "Ahead" }, { "name": "Rate", "value": 1 } ],
//     "clips": [ { "name": "__Idle", "clip": "art/models/humanoid_animations#idle" } ],
//     "layers": [
//       { "name": "Base",
//         "states": [ { "name": "Move", "x": "Side", "y": "Ahead", "speedFrom": "Rate",
//                       "blend": [ { "clip": "__Idle" }, { "clip": "__MoveForward", "at": [0, 1] } ] },
//                     { "name": "Hurt", "clip": "__Hurt" }, { "name": "Dead", "clip": "__Dead" } ],
//         "transitions": [ { "to": "Dead", "when": ["IsDead"], "seconds": 0.1 },          from any state
//                          { "from": "Dead", "to": "Move", "when": ["!IsDead"] },
//                          { "to": "Hurt", "when": ["Hurt"] },
//                          { "from": "Hurt", "to": "Move", "after": 0.9 } ] },            when 0.9 of it has been played
//       { "name": "Actions", "mask": "masks/UpperBody", "states": [ { "name": "Nothing" }, ... ] } ] }
//
// States name their clips; "clips" says what a name stands for at first, and an AnimatorOverrideController what
// instead. A layer begins with its first state. A layer covers those before it as far as its clips move bones; a state
// without a clip lets them through.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"

namespace engine {

// How parameters and states are named in calls: the same number for the same name, everywhere and always.
constexpr int32_t AnimatorId(std::string_view name) { return static_cast<int32_t>(NameHash(name)); }

enum class AnimatorParameterKind : uint8_t { Float, Integer, Bool, Trigger };

struct AnimatorParameter {
  std::string name;
  AnimatorParameterKind kind = AnimatorParameterKind::Float;
  double value = 0;  // at first; 1 for true
  static void Describe(ClassBuilder<AnimatorParameter>& parameter);
};

// What the parameters are for one figure, in the controller's order.
struct AnimatorValues {
  std::vector<double> values;
  uint32_t changes = 0;

  double operator[](int16_t place) const { return values[static_cast<size_t>(place)]; }
  void Set(int16_t place, double value) {
    if (double& now = values[static_cast<size_t>(place)]; now != value) now = value, ++changes;
  }
};

struct AnimatorNamedClip {
  std::string name;
  AnimationClip* clip = nullptr;
  static void Describe(ClassBuilder<AnimatorNamedClip>& named);
};

struct AnimatorBlend {
  std::string clip;
  Vector2 at;  // where the parameters x and y call for this clip alone
  static void Describe(ClassBuilder<AnimatorBlend>& blend);
};

struct AnimatorState {
  std::string name;
  std::string clip;  // or several, mixed by parameters
  std::vector<AnimatorBlend> blend;
  std::string x, y;
  float speed = 1;
  std::string speedFrom;  // a parameter that multiplies it
  float fadeIn = 0;       // seconds, when the game starts the state itself (Animator::Play)
  static void Describe(ClassBuilder<AnimatorState>& state);
};

// "IsDead", "!IsDead", "MoveType == 1", "MoveSpeed > 0.1"
struct AnimatorCondition {
  enum class Compare : uint8_t { Above, Below, Equal, Unequal };
  std::string parameter;
  Compare compare = Compare::Unequal;
  double value = 0;
};
template <>
struct ValueTraits<AnimatorCondition> {
  static constexpr std::string_view NAME = "a condition";
  static bool Read(AnimatorCondition& value, const Json& json, ValueReader& reader);
};

struct AnimatorTransition {
  std::string from;  // none: any state
  std::string to;
  std::vector<AnimatorCondition> when;  // all must hold
  float after = -1;      // and so much of the state must have been played, 0..1; with no condition at all: 1
  float seconds = 0.1f;  // of cross-fading
  static void Describe(ClassBuilder<AnimatorTransition>& transition);
};

struct AnimatorLayer {
  std::string name;
  std::vector<AnimatorState> states;
  std::vector<AnimatorTransition> transitions;  // the first that fits is taken
  AvatarMask* mask = nullptr;
  bool additive = false;  // adds what its clips change to the layers before it, instead of covering them
  float weight = 1;
  static void Describe(ClassBuilder<AnimatorLayer>& layer);
};

struct CompiledController;  // names turned into places; see StateMachine.h

class AnimatorController : public Described<AnimatorController, Asset> {
 public:
  AnimatorController();
  ~AnimatorController() override;
  static void Describe(ClassBuilder<AnimatorController>& controller);

  std::vector<AnimatorParameter> parameters;
  std::vector<AnimatorNamedClip> clips;
  std::vector<AnimatorLayer> layers;

  // Made when first asked for; later changes of the fields above are not seen.
  virtual const CompiledController& Compiled() const;
  virtual AnimationClip* ClipAt(size_t slot) const;  // what the slot's name stands for; null for nothing
  virtual uint32_t Version() const { return 0; }     // grows when clips are replaced

 private:
  mutable std::unique_ptr<CompiledController> compiled_;
};

// The states of another controller with clips of its own. Its maker keeps it for as long as animators play it.
class AnimatorOverrideController final : public Described<AnimatorOverrideController, AnimatorController> {
 public:
  AnimatorOverrideController() = default;
  explicit AnimatorOverrideController(const AnimatorController* original) : original_(original) {}

  // By the name that states use. An unknown name is ignored; none brings the original's clip back.
  void SetClip(std::string_view name, AnimationClip* clip);
  AnimationClip* Clip(std::string_view name) const;

  const CompiledController& Compiled() const override;
  AnimationClip* ClipAt(size_t slot) const override;
  uint32_t Version() const override { return version_; }

 private:
  const AnimatorController* original_ = nullptr;
  std::vector<AnimationClip*> replaced_;  // by slot
  uint32_t version_ = 1;
};

}  // namespace engine
