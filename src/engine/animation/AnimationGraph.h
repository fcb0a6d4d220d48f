// Animation put together by the program, where a state machine would need too many states: clips flow through mixers
// and layers into an Animator, and scripts decide in every frame what weighs how much.
//
//   auto graph = std::make_unique<AnimationGraph>("Hero");
//   GraphNode& mixer = graph->AddMixer(2);
//   mixer.Connect(0, graph->AddClip(idle));
//   mixer.Connect(1, graph->AddClip(run));
//   mixer.SetInputWeight(0, 1);
//   graph->SetOutput(animator, mixer);
//   graph->Play();
//
// The maker of a graph keeps it, and the graph keeps its nodes. Other code holds Ref<GraphNode>, which reads none once
// the node has been destroyed. While the graph plays, its Animator steps it and leaves its own controller alone.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"

namespace engine {

class AnimationGraph;

class GraphNode : public Object {
 public:
  AnimationGraph& Graph() const { return graph_; }

  // ---- inputs: each takes another node, or nothing
  int InputCount() const { return static_cast<int>(inputs_.size()); }
  void SetInputCount(int count);
  GraphNode* Input(int input) const;
  void Connect(int input, GraphNode& node);  // a node feeds one input: it leaves the one it fed before
  float InputWeight(int input) const;
  void SetInputWeight(int input, float weight);

  // ---- time, in the graph's seconds; what stands still or runs faster does so with all its inputs
  void Play() { playing_ = true; }
  void Pause() { playing_ = false; }
  double Time() const { return time_; }
  void SetTime(double seconds) { time_ = frameStart_ = seconds; }
  float Speed() const { return speed_; }
  void SetSpeed(float speed) { speed_ = speed; }

  void Destroy();  // and everything that feeds it

 protected:
  explicit GraphNode(AnimationGraph& graph) : graph_(graph) {}
  struct Layer {
    Rig& rig;
    const std::vector<BoneRest>& rest;
    const uint8_t* mask;
    bool additive;
  };
  virtual void Prepare(float /*seconds*/) {}  // before its inputs go on
  virtual void Blend(Pose& sum, float weight, const Layer& layer);
  virtual float Share(size_t input) const { return inputs_[input].weight; }  // of the whole
  virtual AnimationClip* Clip() const { return nullptr; }

 private:
  friend class AnimationGraph;
  friend class ClipNode;
  friend class LayerMixerNode;
  friend class MixerNode;
  struct InputPlace {
    GraphNode* node = nullptr;
    float weight = 0;
  };
  void Advance(float seconds);
  template <class Visit>
  void ForEachClip(float weight, const Visit& visit);

  AnimationGraph& graph_;
  GraphNode* output_ = nullptr;
  std::vector<InputPlace> inputs_;
  double time_ = 0, before_ = 0, frameStart_ = 0;
  int64_t steppedFrame_ = -1;
  float speed_ = 1;
  bool playing_ = true;
};

// Each input lies over those before it, as far as its clips move bones.
class LayerMixerNode final : public GraphNode {
 public:
  void SetAdditive(int input, bool additive);
  void SetMask(int input, const AvatarMask* mask);

 private:
  friend class AnimationGraph;
  using GraphNode::GraphNode;
  struct Setting {
    const AvatarMask* mask = nullptr;
    bool additive = false;
  };
  Setting& At(int input);
  void Blend(Pose& sum, float weight, const Layer& layer) override;
  std::vector<Setting> settings_;
};

// What a script node runs. It may change the graph in both calls.
class GraphScript {
 public:
  virtual ~GraphScript() = default;
  virtual void OnCreated(GraphNode& /*self*/) {}     // right after its node was made
  virtual void PrepareFrame(float /*deltaTime*/) {}  // before each evaluation; in the graph's seconds
};

class AnimationGraph final : public Object {
 public:
  explicit AnimationGraph(std::string name) : name_(std::move(name)) {}
  ~AnimationGraph() override;
  const std::string& Name() const override { return name_; }

  GraphNode& AddClip(AnimationClip* clip);
  GraphNode& AddMixer(int inputs, bool normalized = true);  // normalized: the weights count as parts of their sum
  LayerMixerNode& AddLayerMixer(int inputs);
  GraphNode& AddScript(std::unique_ptr<GraphScript> script, int inputs = 1);  // lets its inputs through by weight

  void SetOutput(Animator& animator, GraphNode& source);
  void Play();  // of several for one Animator, the last to play moves it
  void Stop() { playing_ = false; }
  bool IsPlaying() const { return playing_ && source_; }

 private:
  friend class Animator;
  friend class GraphNode;
  bool Advance(float seconds);  // false when a script has ended what is to be seen
  void MakePose(Animator& animator, Pose& pose);
  AnimationClip::Step RootMotion() const;
  template <class T>
  T& Keep(std::unique_ptr<T> node, int inputs);

  std::string name_;
  std::vector<std::unique_ptr<GraphNode>> nodes_;
  std::vector<std::unique_ptr<GraphNode>> gone_;  // destroyed by a script, maybe while they run
  Ref<Animator> animator_;
  Ref<GraphNode> source_;
  bool playing_ = false;
};

}  // namespace engine
