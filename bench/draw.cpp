// Our own work for a frame with 200 animated figures, shadows and the windows of the gallery, at 1280 x 720, without
// the driver's. Against a plain loop that computes the same numbers from arrays. Also prints the number of draw calls.
#include <epoxy/gl.h>

#include <chrono>
#include <cstdio>
#include <vector>

#include "bench/Bench.h"
#include "device/Device.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/ModelFile.h"
#include "engine/object/App.h"
#include "engine/view/Camera.h"
#include "engine/view/Drawable.h"
#include "engine/view/Light.h"

using namespace engine;

namespace {

constexpr int FIGURES = 200;

double Now() {
  return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// A driver that only counts calls, so that just our own time is measured.
int shapeCalls = 0, flatCalls = 0;
void Nothing() {}
void UnplugDriver() {
  const auto ignore = [](auto& function) {
    function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(&Nothing);
  };
  ignore(epoxy_glActiveTexture), ignore(epoxy_glBindBuffer), ignore(epoxy_glBindFramebuffer),
      ignore(epoxy_glBindTexture);
  ignore(epoxy_glBindVertexArray), ignore(epoxy_glBlendFunc), ignore(epoxy_glBlitFramebuffer),
      ignore(epoxy_glBufferData);
  ignore(epoxy_glClear), ignore(epoxy_glClearColor), ignore(epoxy_glDepthMask), ignore(epoxy_glDisable),
      ignore(epoxy_glDrawArrays);
  ignore(epoxy_glEnable), ignore(epoxy_glFrontFace), ignore(epoxy_glPixelStorei), ignore(epoxy_glPolygonOffset),
      ignore(epoxy_glScissor);
  ignore(epoxy_glTexSubImage2D), ignore(epoxy_glUniform1f), ignore(epoxy_glUniform1i), ignore(epoxy_glUniform2f),
      ignore(epoxy_glUniform3fv), ignore(epoxy_glUniform4fv);
  ignore(epoxy_glUniformMatrix4fv), ignore(epoxy_glUseProgram), ignore(epoxy_glVertexAttribIPointer),
      ignore(epoxy_glViewport);
  epoxy_glDrawElementsInstanced = [](GLenum, GLsizei, GLenum, const void*, GLsizei) { ++shapeCalls; };
  epoxy_glDrawElements = [](GLenum, GLsizei, GLenum, const void*) { ++flatCalls; };
}

// The same bones without objects: local poses in an array, parents first.
struct PlainFigure {
  struct Node {
    int32_t parent;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
  };
  std::vector<Node> nodes, world;
  std::vector<int32_t> joints;
  const std::vector<Matrix4x4>* inverseBind;
};

void FillBones(std::vector<PlainFigure>& figures, std::vector<BoneMatrix>& bones, std::vector<uint32_t>& places) {
  bones.clear();
  places.clear();
  for (PlainFigure& figure : figures) {
    for (size_t i = 0; i < figure.nodes.size(); ++i) {
      PlainFigure::Node at = figure.nodes[i];
      if (at.parent >= 0) {
        const PlainFigure::Node& above = figure.world[static_cast<size_t>(at.parent)];
        at.position = above.position + above.rotation * Scale(above.scale, at.position);
        at.rotation = above.rotation * at.rotation;
        at.scale = Scale(above.scale, at.scale);
      }
      figure.world[i] = at;
    }
    places.push_back(static_cast<uint32_t>(bones.size()));
    for (size_t i = 0; i < figure.joints.size(); ++i) {
      const PlainFigure::Node& joint = figure.world[static_cast<size_t>(figure.joints[i])];
      bones.push_back(
          BoneMatrix::From(Matrix4x4::TRS(joint.position, joint.rotation, joint.scale) * (*figure.inverseBind)[i]));
    }
  }
}

const Benchmark draw("draw", [] {
  App app;
  Display::Current().resolution = {1280, 720};
  const auto device = device::Device::Open(app, device::Screen::Kind::Window);
  if (!device) return void(std::fprintf(stderr, "draw: OpenGL ES 3 is missing\n"));

  GameObject& human = *app.assets.Load<GameObject>("art/models/human_male");
  auto* run = app.assets.Load<AnimationClip>("art/models/humanoid_animations#run");
  for (int i = 0; i < FIGURES; ++i) {
    GameObject& figure = Instantiate(
        human, {.position = Vector3{static_cast<float>(i % 20) * 1.2f - 12, 0, static_cast<float>(i / 20) * 1.5f}});
    auto& player = figure.AddComponent<ClipPlayer>();
    player.AddClip(run, "run");
    player.CrossFade("run", 0);
  }
  CreateObject("Sun").AddComponent<Light>().transform->SetRotation(Quaternion::Euler(45, 30, 0));
  CreateObject("Camera").AddComponent<Camera>().transform->SetPose({0, 8, -14}, Quaternion::Euler(25, 0, 0));
  Instantiate(*app.assets.Load<GameObject>("ui/Gallery"));

  double start = 0, least = 1e300;
  app.At(Stage::Layout).Add(nullptr, [&] { start = Now(); });
  app.At(Stage::Draw).Add(nullptr, [&] { least = std::min(least, Now() - start); });
  const auto runFrames = [&](int count) {
    least = 1e300;
    for (int i = 0; i < count; ++i) app.Step(1.0 / 60);
    return least;
  };
  runFrames(3);
  const double frame = runFrames(10);

  const ModelFile& model = *LoadModelFile("art/models/human_male.glb");
  PlainFigure plain{.joints = model.skins[0].joints, .inverseBind = &model.skins[0].inverseBind};
  for (const ModelNode& node : model.nodes)
    plain.nodes.push_back({node.parent, node.position, node.rotation, node.scale});
  plain.world = plain.nodes;
  std::vector<PlainFigure> figures(FIGURES, plain);
  std::vector<BoneMatrix> bones;
  std::vector<uint32_t> places;

  UnplugDriver();
  Pair times{1e300, 1e300};
  for (int round = 0; round < 20; ++round) {  // in turns, so that a busy moment of the machine hits both
    times.ours = std::min(times.ours, runFrames(10));
    times.plain = std::min(times.plain, Measure([&] { FillBones(figures, bones, places); }, 0.01));
  }
  shapeCalls = flatCalls = 0;
  runFrames(1);
  Report("draw", times, "µs a frame");
  std::printf("draw: %d calls for the figures in two passes, %d for the interface; %.1f ms a frame with this driver\n",
              shapeCalls, flatCalls, frame / 1000);
});

}  // namespace
