#include "engine/animation/AnimationGraph.h"

#include "engine/animation/AnimationWorld.h"
#include "engine/object/App.h"

namespace engine {

// ---------------------------------------------------------------- nodes

void GraphNode::SetInputCount(int count) {
  for (size_t i = static_cast<size_t>(std::max(0, count)); i < inputs_.size(); ++i)
    if (inputs_[i].node) inputs_[i].node->output_ = nullptr;
  inputs_.resize(static_cast<size_t>(std::max(0, count)));
}
GraphNode* GraphNode::Input(int input) const {
  return input >= 0 && input < InputCount() ? inputs_[static_cast<size_t>(input)].node : nullptr;
}
float GraphNode::InputWeight(int input) const {
  return input >= 0 && input < InputCount() ? inputs_[static_cast<size_t>(input)].weight : 0;
}
void GraphNode::SetInputWeight(int input, float weight) {
  if (input >= 0 && input < InputCount()) inputs_[static_cast<size_t>(input)].weight = weight;
}

void GraphNode::Connect(int input, GraphNode& node) {
  assert(input >= 0 && input < InputCount() && "set the input count first");
  for (const GraphNode* at = this; at; at = at->output_) assert(at != &node && "a node can't feed itself");
  if (node.output_)
    for (InputPlace& place : node.output_->inputs_)
      if (place.node == &node) place.node = nullptr;
  InputPlace& place = inputs_[static_cast<size_t>(input)];
  if (place.node) place.node->output_ = nullptr;
  place.node = &node;
  node.output_ = this;
}

void GraphNode::Destroy() {
  if (!IsAlive()) return;
  EndLife();
  if (output_)
    for (InputPlace& place : output_->inputs_)
      if (place.node == this) place.node = nullptr;
  output_ = nullptr;
  const std::vector<InputPlace> inputs = std::move(inputs_);
  inputs_.clear();
  for (const InputPlace& place : inputs)
    if (place.node) place.node->output_ = nullptr, place.node->Destroy();
  auto& nodes = graph_.nodes_;
  const auto self = std::ranges::find_if(nodes, [this](const auto& node) { return node.get() == this; });
  graph_.gone_.push_back(std::move(*self));
  nodes.erase(self);
}

void GraphNode::Advance(float seconds) {
  if (!playing_) return;
  const int64_t frame = App::Current().time.frameCount;
  if (std::exchange(steppedFrame_, frame) != frame) frameStart_ = time_;
  Prepare(seconds * speed_);
  before_ = time_;
  time_ += static_cast<double>(seconds * speed_);
  for (size_t i = 0; i < inputs_.size(); ++i)
    if (inputs_[i].node) inputs_[i].node->Advance(seconds * speed_);
}

void GraphNode::Blend(Pose& sum, float weight, const Layer& layer) {
  for (size_t i = 0; i < inputs_.size(); ++i)
    if (inputs_[i].node && inputs_[i].weight > 0) inputs_[i].node->Blend(sum, weight * Share(i), layer);
}

template <class Visit>
void GraphNode::ForEachClip(float weight, const Visit& visit) {
  if (AnimationClip* clip = Clip()) visit(*this, *clip, weight);
  for (size_t i = 0; i < inputs_.size(); ++i)
    if (inputs_[i].node && inputs_[i].weight > 0) inputs_[i].node->ForEachClip(weight * Share(i), visit);
}

class ClipNode final : public GraphNode {
 public:
  ClipNode(AnimationGraph& graph, AnimationClip* clip) : GraphNode(graph), clip_(clip) {}

 private:
  AnimationClip* Clip() const override { return clip_; }
  void Blend(Pose& sum, float weight, const Layer& layer) override {
    if (rig_ != &layer.rig) {
      rig_ = &layer.rig;
      fitted_ = layer.rig.Fit(clip_);
    }
    if (!fitted_ || fitted_->tables.empty()) return;
    const auto length = static_cast<double>(fitted_->length);
    const double time = fitted_->loops && length > 0 ? time_ - std::floor(time_ / length) * length : time_;
    if (layer.additive) sum.AddDifference(*fitted_, static_cast<float>(time), weight, layer.mask);
    else sum.Add(*fitted_, static_cast<float>(time), weight, layer.mask);
  }

  AnimationClip* clip_;
  const Rig* rig_ = nullptr;
  const FittedClip* fitted_ = nullptr;
};

class MixerNode final : public GraphNode {
 public:
  MixerNode(AnimationGraph& graph, bool normalized) : GraphNode(graph), normalized_(normalized) {}

 private:
  float Share(size_t input) const override {
    if (!normalized_) return inputs_[input].weight;
    float sum = 0;
    for (const InputPlace& place : inputs_)
      if (place.node) sum += std::max(0.0f, place.weight);
    return sum > 0 ? inputs_[input].weight / sum : 0;
  }
  bool normalized_;
};

LayerMixerNode::Setting& LayerMixerNode::At(int input) {
  assert(input >= 0 && input < InputCount());
  if (settings_.size() <= static_cast<size_t>(input)) settings_.resize(static_cast<size_t>(input) + 1);
  return settings_[static_cast<size_t>(input)];
}
void LayerMixerNode::SetAdditive(int input, bool additive) { At(input).additive = additive; }
void LayerMixerNode::SetMask(int input, const AvatarMask* mask) { At(input).mask = mask; }

void LayerMixerNode::Blend(Pose& sum, float weight, const Layer& layer) {
  const AnimationWorld::Scratch result(layer.rig), one(layer.rig);
  for (size_t i = 0; i < inputs_.size(); ++i) {
    if (!inputs_[i].node || inputs_[i].weight <= 0) continue;
    const Setting& setting = At(static_cast<int>(i));
    one->Begin(layer.rig);
    inputs_[i].node->Blend(*one, 1,
                           {layer.rig, layer.rest, layer.rig.Fit(setting.mask), setting.additive || layer.additive});
    if (setting.additive) result->AddOnTop(*one, inputs_[i].weight, layer.rest);
    else result->Cover(*one, inputs_[i].weight);
  }
  sum.Add(*result, weight, layer.mask);
}

class ScriptNode final : public GraphNode {
 public:
  ScriptNode(AnimationGraph& graph, std::unique_ptr<GraphScript> script)
      : GraphNode(graph), script_(std::move(script)) {}

 private:
  void Prepare(float seconds) override { script_->PrepareFrame(seconds); }
  std::unique_ptr<GraphScript> script_;
};

// ---------------------------------------------------------------- the graph

AnimationGraph::~AnimationGraph() = default;

template <class T>
T& AnimationGraph::Keep(std::unique_ptr<T> node, int inputs) {
  T& kept = *node;
  kept.SetInputCount(inputs);
  nodes_.push_back(std::move(node));
  return kept;
}

GraphNode& AnimationGraph::AddClip(AnimationClip* clip) { return Keep(std::make_unique<ClipNode>(*this, clip), 0); }
GraphNode& AnimationGraph::AddMixer(int inputs, bool normalized) {
  return Keep(std::make_unique<MixerNode>(*this, normalized), inputs);
}
LayerMixerNode& AnimationGraph::AddLayerMixer(int inputs) {
  return Keep(std::unique_ptr<LayerMixerNode>(new LayerMixerNode(*this)), inputs);
}
GraphNode& AnimationGraph::AddScript(std::unique_ptr<GraphScript> script, int inputs) {
  GraphScript& running = *script;
  GraphNode& node = Keep(std::make_unique<ScriptNode>(*this, std::move(script)), inputs);
  running.OnCreated(node);
  return node;
}

void AnimationGraph::SetOutput(Animator& animator, GraphNode& source) {
  if (animator_ && animator_->graph_ == this) animator_->graph_ = nullptr;
  animator_ = &animator;
  source_ = &source;
  if (playing_) Play();
}
void AnimationGraph::Play() {
  playing_ = true;
  if (animator_) animator_->graph_ = this;
}

bool AnimationGraph::Advance(float seconds) {
  gone_.clear();
  source_->Advance(seconds);
  if (!IsPlaying() || !animator_) return false;
  source_->ForEachClip(1, [&](GraphNode& node, AnimationClip& clip, float weight) {
    const auto length = static_cast<double>(clip.Length());
    if (node.playing_ && weight > 0 && length > 0)
      animator_->PassEvents(clip, node.before_ / length, node.time_ / length, clip.Loops());
  });
  return true;
}

void AnimationGraph::MakePose(Animator& animator, Pose& pose) {
  source_->Blend(pose, 1, {animator.GetRig(), animator.Rest(), nullptr, false});
  pose.Settle();
}

AnimationClip::Step AnimationGraph::RootMotion() const {
  AnimationClip::Step total;
  const int64_t frame = App::Current().time.frameCount;
  source_->ForEachClip(1, [&](GraphNode& node, AnimationClip& clip, float weight) {
    if (node.steppedFrame_ != frame) return;
    const auto [position, rotation] =
        clip.RootMotion(static_cast<float>(node.frameStart_), static_cast<float>(node.time_));
    total.position += position * weight;
    total.rotation = total.rotation * Slerp({}, rotation, weight);
  });
  return total;
}

}  // namespace engine
