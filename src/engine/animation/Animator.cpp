#include "engine/animation/Animator.h"

#include <algorithm>

#include "engine/animation/AnimationGraph.h"
#include "engine/animation/AnimationWorld.h"
#include "engine/animation/StateMachine.h"

namespace engine {

static const Register<Animator> registered;

Animator::Animator() = default;
Animator::~Animator() = default;

void Animator::Describe(ClassBuilder<Animator>& animator) { animator.Fields<&Animator::controller>(); }

// ---------------------------------------------------------------- the controller

void Animator::SetController(AnimatorController* replacement) {
  if (controller.Get() == replacement) return;
  controller = replacement;
  Prepare();
}

// A controller may come from a file, by SetController, or end with the object that owned it; its clips may be replaced
// any time.
bool Animator::Prepare() {
  AnimatorController* current = controller.Get();
  const int32_t id = current ? current->InstanceId() : 0;
  if (id == prepared_ && (!current || (fitted_ && current->Version() == version_))) return current != nullptr;
  const bool isNew = id != prepared_;
  prepared_ = id;
  if (!current) {
    layers_.clear();
    return false;
  }
  version_ = current->Version();
  compiled_ = &current->Compiled();
  Rig& rig = GetRig();
  const bool fitsAnew = isNew || !fitted_;
  if (fitsAnew) {
    clips_.assign(compiled_->slots.size(), nullptr);
    masks_.clear();
    for (const auto& layer : compiled_->layers) masks_.push_back(rig.Fit(layer.mask));
    fitted_ = true;
  }
  if (isNew) {
    parameters_.values = compiled_->values;
    layers_.assign(compiled_->layers.size(), {});
  }
  const RunningLayer::Context context{*compiled_, parameters_, clips_};
  for (size_t i = 0; i < clips_.size(); ++i) {  // every blow brings another clip: the other states needn't know
    const AnimationClip* clip = current->ClipAt(i);
    if (clip == (clips_[i] ? clips_[i]->clip : nullptr)) continue;
    clips_[i] = rig.Fit(clip);
    if (!fitsAnew)
      for (RunningLayer& layer : layers_) layer.ClipsChanged(context, static_cast<int16_t>(i));
  }
  if (fitsAnew)
    for (size_t i = 0; i < layers_.size(); ++i) {
      if (!isNew) layers_[i].ClipsChanged(context);
      else if (!compiled_->layers[i].states.empty()) layers_[i].Start(compiled_->layers[i].states[0], 0, 0, context);
    }
  return true;
}

int Animator::LayerCount() const { return controller ? static_cast<int>(controller->Compiled().layers.size()) : 0; }

void Animator::Set(int32_t parameter, double value) {
  if (!Prepare()) return;
  const int16_t place = compiled_->FindParameter(parameter);
  if (place >= 0) parameters_.Set(place, value);
}
double Animator::Get(int32_t parameter) const {
  if (!controller || controller->InstanceId() != prepared_) return 0;
  const int16_t place = compiled_->FindParameter(parameter);
  return place < 0 ? 0 : parameters_[place];
}
void Animator::SetFloat(int32_t parameter, float value, float dampSeconds, float deltaTime) {
  if (dampSeconds <= 0) return SetFloat(parameter, value);
  const float before = Float(parameter);
  if (before == value) return;
  const float after = before + (value - before) * (1 - std::exp(-deltaTime / dampSeconds));
  SetFloat(parameter, std::abs(value - after) < 1e-3f ? value : after);
}

// ---------------------------------------------------------------- states

bool Animator::Play(int32_t state, int layer, float at) {
  if (!Prepare() || layer < 0 || layer >= LayerCount()) return false;
  const CompiledController::Layer& from = compiled_->layers[static_cast<size_t>(layer)];
  const int16_t place = from.Find(state);
  if (place < 0) return false;
  const CompiledController::State& found = from.states[static_cast<size_t>(place)];
  layers_[static_cast<size_t>(layer)].Start(found, found.fadeIn, static_cast<double>(at),
                                            {*compiled_, parameters_, clips_});
  return true;
}

int32_t Animator::CurrentState(int layer) const {
  const bool known = layer >= 0 && static_cast<size_t>(layer) < layers_.size() &&
                     !layers_[static_cast<size_t>(layer)].States().empty();
  return known ? layers_[static_cast<size_t>(layer)].States().back().state->id : 0;
}
float Animator::CurrentTime(int layer) const {
  return CurrentState(layer) == 0 ? 0 : static_cast<float>(layers_[static_cast<size_t>(layer)].States().back().time);
}

// What fills several layers happens once.
bool Animator::IsPlayedBelow(size_t layer) const {
  const auto& current = layers_[layer].States().back();
  return std::any_of(layers_.begin(), layers_.begin() + static_cast<ptrdiff_t>(layer), [&](const auto& below) {
    const auto* same = below.States().empty() ? nullptr : &below.States().back();
    return same && same->shareCount > 0 && same->shares[0].clip->clip == current.shares[0].clip->clip &&
           same->time == current.time;
  });
}

bool Animator::Advance(float seconds) {
  if (graph_ && graph_->IsPlaying()) return graph_->Advance(seconds);
  if (!Prepare()) return false;
  const RunningLayer::Context context{*compiled_, parameters_, clips_};
  for (size_t i = 0; i < layers_.size(); ++i) {
    if (layers_[i].States().empty()) continue;
    layers_[i].Advance(compiled_->layers[i], context, seconds);
    const auto& current = layers_[i].States().back();
    if (current.shareCount == 0) continue;
    const AnimationClip& clip = *current.shares[0].clip->clip;
    if (!clip.Events().empty() && !IsPlayedBelow(i)) PassEvents(clip, current.before, current.time, current.loops);
    if (!clip.frames.empty()) ShowFrame(clip, current.time, current.loops);
  }
  return true;
}

void Animator::MakePose(Pose& pose) {
  if (graph_ && graph_->IsPlaying()) return graph_->MakePose(*this, pose);
  AddLayers(layers_.size(), pose);
}

// Adds the layers from the uppermost one down, so that no work goes into what is covered. Layers that cover only a part
// of what is below them are laid on top on the way back.
void Animator::AddLayers(size_t count, Pose& pose) {
  if (count == 0) return pose.Settle();
  const size_t i = count - 1;
  const CompiledController::Layer& layer = compiled_->layers[i];
  const auto& states = layers_[i].States();
  const bool isSingleClip = states.size() == 1 && states[0].shareCount == 1;
  const bool isInPlace = !layer.additive && layer.weight >= 1 && (i == 0 || isSingleClip);
  std::optional<AnimationWorld::Scratch> apart;
  for (const auto& playing : states) {
    if (playing.weight <= 0) continue;
    const double place = playing.loops ? playing.time - std::floor(playing.time) : playing.time;
    for (size_t s = 0; s < playing.shareCount; ++s) {
      const auto& [clip, share] = playing.shares[s];
      if (clip->tables.empty()) continue;
      if (!isInPlace && !apart) apart.emplace(GetRig());
      Pose& sum = apart ? **apart : pose;
      const float time = static_cast<float>(place) * clip->length;
      if (layer.additive) sum.AddDifference(*clip, time, playing.weight * share, masks_[i], &pose);
      else sum.Add(*clip, time, playing.weight * share, masks_[i], &pose);
    }
  }
  AddLayers(i, pose);
  if (!apart) return;
  if (layer.additive) pose.AddOnTop(**apart, layer.weight, Rest());
  else pose.Cover(**apart, layer.weight);
}

void Animator::BeforeFrame() {
  for (RunningLayer& layer : layers_) layer.BeginFrame();
}

void Animator::Fetch(int stepsAhead) const {
  if (stepsAhead > 1) {
    Prefetch(layers_.data(), layers_.size() * sizeof layers_[0]);
    Prefetch(masks_.data(), masks_.size() * sizeof masks_[0]);
  } else
    for (const RunningLayer& layer : layers_) Prefetch(layer.States().data(), sizeof(RunningLayer::Playing));
  BaseAnimator::Fetch(stepsAhead);
}

AnimationClip::Step Animator::MotionSinceFrameBegan() const {
  AnimationClip::Step total;
  if (graph_ && graph_->IsPlaying()) return graph_->RootMotion();
  if (layers_.empty()) return total;
  for (const auto& playing : layers_[0].States())
    for (size_t i = 0; i < playing.shareCount; ++i) {
      const auto& [clip, share] = playing.shares[i];
      const auto [position, rotation] = clip->clip->RootMotion(static_cast<float>(playing.frameStart) * clip->length,
                                                               static_cast<float>(playing.time) * clip->length);
      total.position += position * (playing.weight * share);
      total.rotation = total.rotation * Slerp({}, rotation, playing.weight * share);
    }
  return total;
}

}  // namespace engine
