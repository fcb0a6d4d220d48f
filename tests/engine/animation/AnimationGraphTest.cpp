#include "engine/animation/AnimationGraph.h"

#include "tests/engine/animation/AnimationKit.h"

using namespace engine;

namespace {

struct GraphStage {
  TestApp app;
  GameObject& hero = MakeFigure();
  Animator& animator = hero.AddComponent<Animator>();
  std::unique_ptr<AnimationGraph> graph = std::make_unique<AnimationGraph>("Hero");
  AnimationClip& idle = MakeClip("idle", 1, {{"hips", 0, 0}, {"leg", 1, 1}});
  AnimationClip& run = MakeClip("run", 1, {{"hips", 10, 20}, {"leg", 2, 2}});
  AnimationClip& wave = MakeClip("wave", 1, {{"spine", 7, 7}, {"leg", 7, 7}});
};

TEST(AnimationGraph, MixesByWeightAndKeepsItsOwnTime) {
  GraphStage stage;
  GraphNode& mixer = stage.graph->AddMixer(3);
  GraphNode& run = stage.graph->AddClip(&stage.run);
  mixer.Connect(0, stage.graph->AddClip(&stage.idle));
  mixer.Connect(2, run);
  mixer.SetInputWeight(0, 1);
  mixer.SetInputWeight(2, 3);
  stage.graph->SetOutput(stage.animator, mixer);
  stage.app.Frame();
  EXPECT_EQ(X(stage.hero, "hips"), 0);  // the graph isn't playing yet
  stage.graph->Play();
  run.Pause();
  run.SetTime(0.5);
  stage.app.Frame();
  EXPECT_NEAR(X(stage.hero, "hips"), 0.75 * 15, 1e-4);
  run.Play();
  run.SetSpeed(2);
  stage.app.Frame(0.1);
  EXPECT_NEAR(X(stage.hero, "hips"), 0.75 * 17, 1e-4);

  // A node's inputs are destroyed with it.
  const Ref<GraphNode> kept = &run;
  mixer.Destroy();
  EXPECT_FALSE(kept);
  stage.app.Frame();
  EXPECT_FALSE(stage.graph->IsPlaying());
  stage.graph.reset();
  stage.app.Frame();
}

// Fades in a wave over the lower layer, and removes it at its end.
class WaveScript : public GraphScript {
 public:
  WaveScript(GraphStage& stage, AvatarMask* mask) : stage_(stage), mask_(mask) {}
  void OnCreated(GraphNode& self) override {
    LayerMixerNode& layers = self.Graph().AddLayerMixer(2);
    self.Connect(0, layers);
    self.SetInputWeight(0, 1);
    layers.Connect(0, self.Graph().AddClip(&stage_.idle));
    layers.SetInputWeight(0, 1);
    layers.SetMask(1, mask_);
    layers.Connect(1, self.Graph().AddClip(&stage_.wave));
    layers_ = &layers;
  }
  void PrepareFrame(float deltaTime) override {
    elapsed_ += deltaTime;
    layers_->SetInputWeight(1, std::min(1.0f, elapsed_));
    if (elapsed_ > 2 && layers_->Input(1)) layers_->Input(1)->Destroy();
  }

 private:
  GraphStage& stage_;
  AvatarMask* mask_;
  Ref<LayerMixerNode> layers_;
  float elapsed_ = 0;
};

TEST(AnimationGraph, AScriptLeadsLayersWithMasks) {
  GraphStage stage;
  AvatarMask& mask = stage.app.assets.Create<AvatarMask>("arms");
  mask.bones = {"spine"};
  GraphNode& script = stage.graph->AddScript(std::make_unique<WaveScript>(stage, &mask));
  stage.graph->SetOutput(stage.animator, script);
  stage.graph->Play();
  stage.app.Frame(0.25);
  EXPECT_NEAR(X(stage.hero, "spine"), 0.25 * 7, 1e-4);
  EXPECT_NEAR(X(stage.hero, "leg"), 1, 1e-4);
  stage.app.Seconds(1);
  EXPECT_NEAR(X(stage.hero, "spine"), 7, 1e-4);
  stage.graph->Stop();
  stage.app.Seconds(5);
  EXPECT_NEAR(X(stage.hero, "spine"), 7, 1e-4);
  stage.graph->Play();
  stage.app.Seconds(1);
  EXPECT_NEAR(X(stage.hero, "spine"), 0, 1e-4);
}

TEST(AnimationGraph, AnAdditiveLayerAddsWhatItsClipChanges) {
  GraphStage stage;
  LayerMixerNode& layers = stage.graph->AddLayerMixer(2);
  GraphNode& bounce = stage.graph->AddClip(&MakeClip("bounce", 1, {{"hips", 100, 104}, {"spine", 0, 8}}));
  layers.Connect(0, stage.graph->AddClip(&stage.run));
  layers.Connect(1, bounce);
  layers.SetInputWeight(0, 1);
  layers.SetInputWeight(1, 0.5f);
  layers.SetAdditive(1, true);
  stage.graph->SetOutput(stage.animator, layers);
  stage.graph->Play();
  stage.app.Frame(0.25);
  EXPECT_NEAR(X(stage.hero, "hips"), 12.5 + 0.5, 1e-4);
  EXPECT_NEAR(X(stage.hero, "spine"), 1, 1e-4);
}

}  // namespace
