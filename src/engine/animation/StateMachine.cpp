/*
 * Turns a controller's names into indices once, so that running a layer needs no strings, and then
 * plays its states. Each step moves the time of every playing state on, looks for a way out of the
 * current one, which is the last in the list, and then steps the fade. What a state shows is a
 * weighted mix of clips, worked out anew only when parameters or clips have changed. Playing
 * states point into the compiled layers, so these must outlive them and stay where they are.
 */
#include "engine/animation/StateMachine.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

// ---------------------------------------------------------------- names into places

static void Complain(const AnimatorController& controller, const std::string& reason) {
  LogWarning("AnimatorController", Str(controller.Name(), ": ", reason));
}

// The order matters: states look up parameters, and transitions look up both. A clip that a state
// names but the controller doesn't list still gets a slot, with a null clip in it.
CompiledController::CompiledController(const AnimatorController& controller) {
  AddParameters(controller.parameters);
  for (const AnimatorNamedClip& named : controller.clips) clips[static_cast<size_t>(AddSlot(named.name))] = named.clip;
  for (const AnimatorLayer& from : controller.layers) {
    Layer& layer = layers.emplace_back();
    layer.mask = from.mask;
    layer.additive = from.additive;
    layer.weight = from.weight;
    for (const AnimatorState& state : from.states) {
      State& made = layer.states.emplace_back();
      made.id = AnimatorId(state.name);
      if (!state.clip.empty()) made.clips.push_back({AddSlot(state.clip), {}});
      for (const AnimatorBlend& blend : state.blend) made.clips.push_back({AddSlot(blend.clip), blend.at});
      made.x = ParameterCalled(state.x, controller);
      made.y = ParameterCalled(state.y, controller);
      made.speed = state.speed;
      made.speedFrom = ParameterCalled(state.speedFrom, controller);
      made.fadeIn = state.fadeIn;
    }
    // Only after all states are there, since a transition may lead to a later one.
    for (const AnimatorTransition& transition : from.transitions) AddTransition(layer, transition, controller);
  }
}

void CompiledController::AddParameters(const std::vector<AnimatorParameter>& parameters) {
  // At least four entries for each parameter, so some stay empty and a search for an unknown id
  // comes to an end. Five parameters ask for 20 and get 32.
  size_t tableSize = 4;
  while (tableSize < parameters.size() * 4) tableSize *= 2;
  parameterTable_.assign(tableSize, {0, NONE});
  for (const AnimatorParameter& parameter : parameters) {
    const int32_t id = AnimatorId(parameter.name);
    size_t at = static_cast<uint32_t>(id) & (tableSize - 1);
    while (parameterTable_[at].second != NONE) at = (at + 1) & (tableSize - 1);
    parameterTable_[at] = {id, static_cast<int16_t>(kinds.size())};
    kinds.push_back(parameter.kind);
    values.push_back(parameter.value);
  }
}

int16_t CompiledController::ParameterCalled(const std::string& name, const AnimatorController& of) const {
  // An empty name means that no parameter is wanted, which is no reason to complain.
  if (name.empty()) return NONE;
  const int16_t found = FindParameter(AnimatorId(name));
  if (found == NONE) Complain(of, Str("there is no parameter ", name));
  return found;
}

// Every state that it may begin from gets one.
void CompiledController::AddTransition(Layer& layer, const AnimatorTransition& transition,
                                       const AnimatorController& of) {
  const int16_t to = layer.Find(AnimatorId(transition.to));
  if (to == NONE) return Complain(of, Str("there is no state ", transition.to));
  Transition made{to, {}, transition.after, transition.seconds, transition.from.empty(), false};
  for (const AnimatorCondition& condition : transition.when) {
    const int16_t place = ParameterCalled(condition.parameter, of);
    // Goes on, so that every missing parameter is reported before the transition is dropped.
    if (place == NONE) continue;
    made.when.push_back({place, condition.compare, condition.value});
    made.hasTrigger |= kinds[static_cast<size_t>(place)] == AnimatorParameterKind::Trigger;
  }
  if (made.when.size() < transition.when.size()) return;  // half a condition would send it anywhere
  // With neither a condition nor a time it would be taken at once; so it waits until the state has
  // played through.
  if (made.when.empty() && made.after < 0) made.after = 1;
  const int16_t start = made.fromAny ? NONE : layer.Find(AnimatorId(transition.from));
  if (!made.fromAny && start == NONE) Complain(of, Str("there is no state ", transition.from));
  for (size_t i = 0; i < layer.states.size(); ++i)
    if (made.fromAny || static_cast<int16_t>(i) == start) {
      layer.states[i].transitions.push_back(made);
      layer.states[i].leavesInTime |= made.after >= 0;
    }
}

// Starts at the same entry as the insertion did and walks on, round the end of the table. Of two
// parameters with the same id the first is found. An empty entry holds id 0 and NONE, so even id 0
// gets the right answer there.
int16_t CompiledController::FindParameter(int32_t id) const {
  for (size_t at = static_cast<uint32_t>(id);; ++at) {
    const auto& [known, place] = parameterTable_[at & (parameterTable_.size() - 1)];
    if (known == id || place == NONE) return place;
  }
}
int16_t CompiledController::FindSlot(std::string_view name) const {
  for (size_t i = 0; i < slots.size(); ++i)
    if (slots[i] == name) return static_cast<int16_t>(i);
  return NONE;
}
int16_t CompiledController::AddSlot(const std::string& name) {
  if (const int16_t known = FindSlot(name); known != NONE) return known;
  slots.push_back(name);
  // Slots and clips stay equally long, as one index serves both.
  clips.push_back(nullptr);
  return static_cast<int16_t>(slots.size() - 1);
}
int16_t CompiledController::Layer::Find(int32_t stateId) const {
  for (size_t i = 0; i < states.size(); ++i)
    if (states[i].id == stateId) return static_cast<int16_t>(i);
  return NONE;
}

// ---------------------------------------------------------------- running

// How much of each clip a point between them calls for: as much as the point hasn't gone towards any other one.
void RunningLayer::Mix(Playing& playing, const Context& context) {
  // New clips don't show in this count, which is why ClipsChanged clears mixed.
  if (playing.mixed && playing.mixedSince == context.parameters.changes) return;
  playing.mixedSince = context.parameters.changes;
  const CompiledController::State& state = *playing.state;
  const auto value = [&](int16_t parameter, float otherwise) {
    return parameter < 0 ? otherwise : static_cast<float>(context.parameters[parameter]);
  };
  // Comes before the comparison of points: the speed may change while the point stays.
  playing.speed = state.speed * value(state.speedFrom, 1);
  const Vector2 at{value(state.x, 0), value(state.y, 0)};
  if (playing.mixed && at == playing.mixedAt) return;
  playing.mixed = true;
  playing.mixedAt = at;
  playing.shareCount = 0;

  // Mostly the point is the place of a clip, and the others have no part in it.
  const bool isAtClip = std::ranges::any_of(state.clips, [&](const CompiledController::Blend& one) {
    return one.at == at && context.clips[static_cast<size_t>(one.slot)];
  });
  for (const auto& one : state.clips) {
    const FittedClip* clip = context.clips[static_cast<size_t>(one.slot)];
    if (!clip || (isAtClip && !(one.at == at))) continue;
    float weight = 1;
    for (const auto& other : state.clips) {
      const Vector2 way = other.at - one.at;
      if (way == Vector2{} || !context.clips[static_cast<size_t>(other.slot)]) continue;
      // Measures how far the point has gone along the way to the other clip. With clips at (0,0)
      // and (1,0) and the point at (0.25,0), the first gets 1 - 0.25 = 0.75 and the second 1 -
      // 0.75 = 0.25. The clip nearest to the point keeps at least a half, so something is left
      // whenever any slot is filled.
      weight = std::min(weight, 1 - Dot(at - one.at, way) / way.SqrMagnitude());
      if (weight <= 0) break;
    }
    if (weight <= 0) continue;
    // Sorted in, the weakest falls out when there are too many.
    size_t place = playing.shareCount;
    if (place == Playing::MAX_SHARES) {
      if (playing.shares[--place].weight >= weight) continue;
    } else ++playing.shareCount;
    // Clips of equal weight keep their order. With 0.5 and 0.2 there, a new 0.3 pushes the 0.2
    // back and takes its place.
    for (; place > 0 && playing.shares[place - 1].weight < weight; --place)
      playing.shares[place] = playing.shares[place - 1];
    playing.shares[place] = {clip, weight};
  }

  float sum = 0;
  playing.length = 0;
  for (size_t i = 0; i < playing.shareCount; ++i) sum += playing.shares[i].weight;
  for (size_t i = 0; i < playing.shareCount; ++i) {
    // Without shares this loop doesn't run, so the sum is never 0 here.
    playing.shares[i].weight /= sum;
    // Clips of 1 and 2 seconds at 0.75 and 0.25 make a round of 1.25 seconds.
    playing.length += playing.shares[i].weight * playing.shares[i].clip->length;
  }
  playing.loops = playing.shareCount > 0 && playing.shares[0].clip->loops;
}

// Mixes first, as the step needs the present speed and length. Time counts rounds, not seconds:
// 0.1 seconds at speed 2 in a round of 0.5 seconds add 0.4.
void RunningLayer::Go(Playing& playing, const Context& context, float seconds) {
  Mix(playing, context);
  playing.before = playing.time;
  if (playing.length > 0) playing.time += static_cast<double>(seconds * playing.speed / playing.length);
  else playing.time = 1;  // what has nothing to show is over at once
  // A looping state counts on beyond 1; any other stops at its end, or at 0 when it runs
  // backwards.
  if (!playing.loops) playing.time = std::clamp(playing.time, 0.0, 1.0);
}

void RunningLayer::Start(const CompiledController::State& state, float fadeSeconds, double at, const Context& context) {
  // The new state has transitions of its own, which must be looked at even if no parameter
  // changes.
  staysSince_.reset();
  Playing& playing = playing_.emplace_back();
  playing.state = &state;
  playing.time = playing.before = playing.frameStart = at;
  playing.fadeSeconds = fadeSeconds;
  Mix(playing, context);
  StepFade(playing_, 0);
}

// Needs a state that was started before, since it reads the last one. At most one transition is
// taken in a step, and the new state begins at 0, whatever time the old one had left over.
void RunningLayer::Advance(const CompiledController::Layer& layer, const Context& context, float seconds) {
  for (Playing& playing : playing_) Go(playing, context, seconds);
  // The search can be left out only if nothing it depends on has changed: no transition asks for
  // the time, and the parameters are those of the last vain search. An empty staysSince_ equals no
  // count, so a new state is always searched.
  if (playing_.back().state->leavesInTime || staysSince_ != context.parameters.changes) {
    staysSince_ = context.parameters.changes;
    if (const CompiledController::Transition* way = FindWayOut(layer, context)) {
      // A trigger is used up by the transition that it opens, and stays set as long as none is
      // taken.
      for (const CompiledController::Condition& condition : way->when)
        if (context.controller.kinds[static_cast<size_t>(condition.parameter)] == AnimatorParameterKind::Trigger)
          context.parameters.Set(condition.parameter, 0);
      Start(layer.states[static_cast<size_t>(way->to)], way->seconds, 0, context);
    }
  }
  StepFade(playing_, seconds);
}

const CompiledController::Transition* RunningLayer::FindWayOut(const CompiledController::Layer& layer,
                                                               const Context& context) const {
  const CompiledController::State* state = playing_.back().state;
  // The first that fits wins, so their order is their rank.
  for (const CompiledController::Transition& transition : state->transitions) {
    // What holds for any state would else begin the state it has led to again and again. A trigger means it each time.
    const bool isThere = &layer.states[static_cast<size_t>(transition.to)] == state;
    if (isThere && transition.fromAny && !transition.hasTrigger) continue;
    if (Fits(transition, context)) return &transition;
  }
  return nullptr;
}

bool RunningLayer::Fits(const CompiledController::Transition& transition, const Context& context) const {
  // A negative value asks for no time. In a looping state 2.5 means two and a half rounds.
  if (transition.after >= 0 && playing_.back().time < static_cast<double>(transition.after)) return false;
  // With no conditions this holds, and the time alone decides.
  return std::ranges::all_of(transition.when, [&](const CompiledController::Condition& condition) {
    const double value = context.parameters[condition.parameter];
    switch (condition.compare) {
      case AnimatorCondition::Compare::Above:
        return value > condition.value;
      case AnimatorCondition::Compare::Below:
        return value < condition.value;
      case AnimatorCondition::Compare::Equal:
        return value == condition.value;
      case AnimatorCondition::Compare::Unequal:
        return value != condition.value;
    }
    return false;
  });
}

// For when the clips in the slots were exchanged. States that don't use the slot keep their mix.
// Time is a share of the round, so a state stays equally far along even if its new clip is longer.
void RunningLayer::ClipsChanged(const Context& context, int16_t slot) {
  for (Playing& playing : playing_) {
    const auto& clips = playing.state->clips;
    if (slot != CompiledController::NONE &&
        std::ranges::find(clips, slot, &CompiledController::Blend::slot) == clips.end())
      continue;
    playing.mixed = false;
    Mix(playing, context);
  }
}

}  // namespace engine
