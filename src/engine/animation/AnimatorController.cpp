#include "engine/animation/AnimatorController.h"

#include "engine/animation/StateMachine.h"
#include "engine/base/Text.h"

namespace engine {

static const Register<AnimatorController> registered;

void AnimatorParameter::Describe(ClassBuilder<AnimatorParameter>& parameter) {
  parameter.Fields<&AnimatorParameter::name, &AnimatorParameter::kind, &AnimatorParameter::value>();
}
void AnimatorNamedClip::Describe(ClassBuilder<AnimatorNamedClip>& named) {
  named.Fields<&AnimatorNamedClip::name, &AnimatorNamedClip::clip>();
}
void AnimatorBlend::Describe(ClassBuilder<AnimatorBlend>& blend) {
  blend.Fields<&AnimatorBlend::clip, &AnimatorBlend::at>();
}
void AnimatorState::Describe(ClassBuilder<AnimatorState>& state) {
  state.Fields<&AnimatorState::name, &AnimatorState::clip, &AnimatorState::blend, &AnimatorState::x, &AnimatorState::y,
               &AnimatorState::speed, &AnimatorState::speedFrom, &AnimatorState::fadeIn>();
}
void AnimatorTransition::Describe(ClassBuilder<AnimatorTransition>& transition) {
  transition.Fields<&AnimatorTransition::from, &AnimatorTransition::to, &AnimatorTransition::when,
                    &AnimatorTransition::after, &AnimatorTransition::seconds>();
}
void AnimatorLayer::Describe(ClassBuilder<AnimatorLayer>& layer) {
  layer.Fields<&AnimatorLayer::name, &AnimatorLayer::states, &AnimatorLayer::transitions, &AnimatorLayer::mask,
               &AnimatorLayer::additive, &AnimatorLayer::weight>();
}
void AnimatorController::Describe(ClassBuilder<AnimatorController>& controller) {
  controller.Fields<&AnimatorController::parameters, &AnimatorController::clips, &AnimatorController::layers>();
}

// ---------------------------------------------------------------- conditions

static constexpr std::pair<std::string_view, AnimatorCondition::Compare> COMPARISONS[] = {
    {">", AnimatorCondition::Compare::Above},
    {"<", AnimatorCondition::Compare::Below},
    {"==", AnimatorCondition::Compare::Equal},
    {"!=", AnimatorCondition::Compare::Unequal}};

bool ValueTraits<AnimatorCondition>::Read(AnimatorCondition& value, const Json& json, ValueReader& reader) {
  const std::string* text = json.AsText();
  if (!text) return reader.Mismatch(json, NAME);
  std::vector<std::string> words;
  for (std::string& word : Split(*text, ' '))
    if (!word.empty()) words.push_back(std::move(word));
  if (words.size() == 1) {
    const bool negated = words[0].starts_with('!');
    value = {words[0].substr(negated),
             negated ? AnimatorCondition::Compare::Equal : AnimatorCondition::Compare::Unequal, 0};
    return true;
  }
  if (words.size() == 3)
    for (const auto& [sign, compare] : COMPARISONS)
      if (const auto number = ParseNumber<double>(words[2]); words[1] == sign && number)
        return value = {words[0], compare, *number}, true;
  return reader.Problem(json, "a condition reads like IsDead, !IsDead or Speed > 0.1, with one of > < == !="), false;
}

// ---------------------------------------------------------------- clips

AnimatorController::AnimatorController() = default;
AnimatorController::~AnimatorController() = default;

const CompiledController& AnimatorController::Compiled() const {
  if (!compiled_) compiled_ = std::make_unique<CompiledController>(*this);
  return *compiled_;
}
AnimationClip* AnimatorController::ClipAt(size_t slot) const { return Compiled().clips[slot]; }

const CompiledController& AnimatorOverrideController::Compiled() const {
  return original_ ? original_->Compiled() : AnimatorController::Compiled();
}
AnimationClip* AnimatorOverrideController::ClipAt(size_t slot) const {
  if (slot < replaced_.size() && replaced_[slot]) return replaced_[slot];
  return original_ ? original_->ClipAt(slot) : nullptr;
}
void AnimatorOverrideController::SetClip(std::string_view name, AnimationClip* clip) {
  const int16_t slot = Compiled().FindSlot(name);
  if (slot < 0) return;
  replaced_.resize(Compiled().slots.size());
  if (replaced_[static_cast<size_t>(slot)] == clip) return;
  replaced_[static_cast<size_t>(slot)] = clip;
  ++version_;
}
AnimationClip* AnimatorOverrideController::Clip(std::string_view name) const {
  const int16_t slot = Compiled().FindSlot(name);
  return slot < 0 ? nullptr : ClipAt(static_cast<size_t>(slot));
}

}  // namespace engine
