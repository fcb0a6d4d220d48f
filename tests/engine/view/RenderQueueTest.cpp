#include "engine/view/RenderQueue.h"

#include <gtest/gtest.h>

#include "engine/view/Camera.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/Quality.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/Texture.h"
#include "engine/view/ViewWorld.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// The game's own models, and a camera ten metres in front of them.
struct View {
  View() { camera = &CreateObject("Camera").AddComponent<Camera>(), camera->transform->SetPosition({0, 1, -10}); }
  GameObject& Place(std::string_view model, Vector3 position) {
    return Instantiate(*app.assets.Load<GameObject>(model), {.position = position});
  }
  std::vector<DrawCall> Calls(DrawPass pass = DrawPass::Picture) {
    queue.Begin();
    std::vector<DrawCall> calls;
    queue.Gather(camera->GetRenderView(), pass, calls);
    return calls;
  }
  std::vector<uint32_t> Counts() {
    std::vector<uint32_t> counts;
    for (const DrawCall& call : Calls()) counts.push_back(call.placeCount);
    std::sort(counts.begin(), counts.end());
    return counts;
  }

  TestApp app{{}, {.assets = KALVORA_SOURCE_DIR "/assets"}};
  Camera* camera;
  RenderQueue queue;
};

}  // namespace

TEST(DrawPlanTest, FiguresThatWearTheSameAreDrawnInOneCall) {
  View view;
  for (int i = -2; i <= 2; ++i) view.Place("art/models/human_male", {static_cast<float>(i), 0, 0});
  EXPECT_THAT(view.Counts(), testing::ElementsAre(5)) << "head, hair, torso and all the rest are one shape";
  const auto renderers = view.Place("art/models/human_male", {0, 0, 3}).GetComponentsInChildren<SkinnedMeshRenderer>();
  ASSERT_GT(renderers.size(), 2u);
  renderers[0]->SetForcedOff(true);
  EXPECT_THAT(view.Counts(), testing::ElementsAre(1, 5));
  renderers[0]->SetForcedOff(false);
  EXPECT_THAT(view.Counts(), testing::ElementsAre(6));
  view.app.assets.Create<Material>("Ghost").color.a = 0.5f;
  for (SkinnedMeshRenderer* renderer : renderers) renderer->SetMaterials({view.app.assets.Load<Material>("Ghost")});
  EXPECT_THAT(view.Counts(), testing::ElementsAre(1, 5));
}

TEST(DrawPlanTest, SkinFollowsTheBones) {
  View view;
  const auto parts = view.Place("art/models/human_male", {1, 0, 0}).GetComponentsInChildren<SkinnedMeshRenderer>();
  for (const auto& bone : parts.at(0)->Bones())
    bone->transform.SetLocalRotation(bone->transform.LocalRotation() * Quaternion::Euler(10, 20, 5));
  const auto calls = view.Calls();
  ASSERT_EQ(calls.size(), 1u);
  const LookShape shape = MakeShape(*calls[0].look);
  const BoneMatrix* bones = &view.queue.Bones()[view.queue.Places()[calls[0].firstPlace]];
  size_t next = 0;
  float worst = 0;
  for (const auto& [mesh, slot] : calls[0].look->pieces) {
    const auto part = std::ranges::find(parts, mesh, &SkinnedMeshRenderer::GetMesh);
    const ModelMesh& model = mesh->Shape();
    for (uint32_t i = 0; i < model.slots[slot].indexCount; ++i) {
      const LookVertex& vertex = shape.vertices[shape.indices.at(next++)];
      const uint32_t corner = model.indices[model.slots[slot].firstIndex + i];
      Vector3 drawn, meant;
      for (size_t k = 0; k < 4; ++k) {
        const auto& place = bones[vertex.bones[k]].rows;
        const Vector3& at = vertex.position;
        for (int axis = 0; axis < 3 && std::cmp_less(k, shape.bonesPerVertex); ++axis)
          drawn[axis] += (Dot(Vector3{place[axis][0], place[axis][1], place[axis][2]}, at) + place[axis][3]) *
                         static_cast<float>(vertex.weights[k]) / 255;
        const uint16_t joint = model.joints[corner][k];
        const Matrix4x4 moved = (*part)->Bones()[joint]->transform.LocalToWorld() * mesh->InverseBind()[joint];
        meant += moved.MultiplyPoint3x4(model.positions[corner]) * model.weights[corner][k];
      }
      worst = std::max(worst, Distance(drawn, meant));
    }
  }
  EXPECT_GT(next, 1000u);
  EXPECT_LT(worst, 0.01f);
}

TEST(DrawPlanTest, ClothesFollowTheBonesTheyAreGiven) {
  View view;
  auto* body = view.Place("art/models/human_male", {0, 0, 0}).GetComponentInChildren<SkinnedMeshRenderer>();
  GameObject& coat = view.Place("art/models/armor_leather", {100, 0, 0});
  EXPECT_EQ(view.Calls().size(), 1u) << "the coat lies far away";
  for (SkinnedMeshRenderer* part : coat.GetComponentsInChildren<SkinnedMeshRenderer>())
    part->SetBones(body->Bones(), body->RootBone());
  EXPECT_EQ(view.Calls().size(), 1u);
  EXPECT_GT(view.Calls()[0].look->pieces.size(), 6u) << "body and coat are one";
  EXPECT_NEAR(coat.GetComponentInChildren<SkinnedMeshRenderer>()->WorldBounds().center.x, 0, 0.5f);
}

TEST(DrawPlanTest, DrawsLessOfLandAndGrassWhereQualityCaresLittleForDetail) {
  View view;
  view.Place("places/Camp", {-48, -5, -46});
  const auto corners = [&] {
    size_t sum = 0;
    for (const DrawCall& call : view.Calls()) sum += MakeShape(*call.look).indices.size() * call.placeCount;
    return sum;
  };
  const size_t all = corners();
  Quality::Current().detail = 0.5f;
  EXPECT_LT(corners(), all * 2 / 3);
  EXPECT_GT(corners(), all / 10);
}

TEST(DrawPlanTest, BladesRightBeforeTheEyeFade) {
  View view;
  view.Place("places/Camp", {-48, -5, -46});
  const auto calls = view.Calls();
  const auto grass = std::ranges::max_element(calls, {}, [](const DrawCall& call) {  // trees sway, too, but are few
    return call.look->material->sway > 0 ? call.placeCount : 0;
  });
  ASSERT_NE(grass, calls.end());
  EXPECT_NE(view.queue.Places()[grass->firstPlace], view.queue.Places()[grass->firstPlace + 1]);
  const auto& root = view.queue.Bones()[view.queue.Places()[grass->firstPlace]].rows;
  const Vector3 blade{root[0][3], root[1][3], root[2][3]};
  const auto faded = [&](float before, float above) {  // those that can be seen through
    view.camera->transform->SetPose(blade + Vector3{0, above, -before}, {});
    std::vector<float> parts;
    for (const DrawCall& call : view.Calls())
      if (call.visibility) parts.push_back(*call.visibility);
    return parts;
  };
  EXPECT_THAT(faded(1.5f, 0.3f), testing::AllOf(testing::Not(testing::IsEmpty()),
                                                testing::Each(testing::AllOf(testing::Gt(0), testing::Lt(1)))));
  EXPECT_THAT(faded(1.5f, 3), testing::IsEmpty());
  view.camera->SetTargetTexture(&view.app.assets.Create<Texture>("Map"));
  EXPECT_THAT(faded(1.5f, 0.3f), testing::IsEmpty());
}

TEST(DrawPlanTest, LeavesOutWhatTheCameraCannotSee) {
  View view;
  view.Place("art/models/rock_1", {0, 0, 0});
  GameObject& behind = view.Place("art/models/rock_1", {0, 0, -20});
  GameObject& aside = view.Place("art/models/rock_1", {40, 0, 0});
  for (const char* hidden : {"art/models/rock_1", "art/models/human_male"})
    for (const auto& child : view.Place(hidden, {1, 0, 0}).Children()) child->layer = 9;
  view.camera->cullingMask.value &= ~(1 << 9);
  EXPECT_THAT(view.Counts(), testing::ElementsAre(1));
  aside.transform.SetPosition({2, 0, 0});
  behind.SetActive(false);
  EXPECT_THAT(view.Counts(), testing::ElementsAre(2)) << "what moves is looked at again";
  view.camera->transform->SetRotation(Quaternion::Euler(0, 180, 0));
  EXPECT_TRUE(view.Calls().empty());
}

TEST(DrawPlanTest, BlendedThingsComeLastAndFarOnesFirst) {
  View view;
  Material& glass = view.app.assets.Create<Material>("Glass");
  glass.blend = MaterialBlend::Alpha;
  for (const float z : {2.0f, 8.0f, 5.0f})
    view.Place("art/models/rock_1", {0, 0, z}).GetComponentInChildren<MeshRenderer>()->SetMaterials({&glass});
  view.Place("art/models/rock_1", {0, 0, 9});
  const auto calls = view.Calls();
  ASSERT_EQ(calls.size(), 4u);
  EXPECT_EQ(calls[0].look->material->blend, MaterialBlend::Opaque);
  std::vector<float> distances;
  for (size_t i = 1; i < 4; ++i)
    distances.push_back(view.queue.Bones()[view.queue.Places()[calls[i].firstPlace]].rows[2][3]);
  EXPECT_THAT(distances, testing::ElementsAre(8, 5, 2));
  EXPECT_EQ(view.Calls(DrawPass::Shadows).size(), 1u) << "glass throws no shadow";
}

TEST(DrawPlanTest, WhatFadesForThePlayerComesLastEachThingInOnePiece) {
  View view;
  const auto house = std::make_shared<const float>(0.5f), tree = std::make_shared<const float>(0.2f),
             roof = std::make_shared<const float>(0.0f);
  for (const auto& [z, visibility] :
       {std::pair(2.0f, house), {5.0f, tree}, {8.0f, house}, {6.0f, roof}, {9.0f, nullptr}})
    view.Place("art/models/rock_1", {0, 0, z}).GetComponentInChildren<MeshRenderer>()->visibility = visibility;
  std::vector<const float*> order;
  for (const DrawCall& call : view.Calls()) order.push_back(call.visibility);
  EXPECT_THAT(order, testing::ElementsAre(nullptr, house.get(), house.get(), tree.get()));
  std::vector<DrawCall> shadows;
  Vector3 grid;
  view.queue.Gather(ShadowView(*view.camera, Vector3::Up(), 30, 1024, grid), DrawPass::Shadows, shadows);
  ASSERT_EQ(shadows.size(), 1u);
  EXPECT_EQ(shadows[0].placeCount, 5) << "their shadows stay";
  view.camera->SetTargetTexture(&view.app.assets.Create<Texture>("Map"));
  EXPECT_THAT(view.Counts(), testing::ElementsAre(5)) << "on a map they stand as ever";
}
