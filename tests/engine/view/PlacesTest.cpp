// Terrain, plants, things that stand on it, and equipment.
#include <gtest/gtest.h>

#include "engine/view/Camera.h"
#include "engine/view/Clearing.h"
#include "engine/view/Garment.h"
#include "engine/view/OnTerrain.h"
#include "engine/view/RenderQueue.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/TerrainRenderer.h"
#include "engine/view/ViewWorld.h"
#include "tests/kit/TestApp.h"

using namespace engine;

TEST(PlacesTest, TheLandIsDrawnWhereItIsWalkedOnAndPaintedAsItSays) {
  TestApp app(
      {{"Hill", R"({ "class": "Terrain", "size": [8, 4, 8], "heights": [0, 0, 0,  0, 1, 0,  0, 0, 0],
                             "levels": [ { "center": [0, 0], "radius": 1, "slope": 0, "height": 2 } ] })"},
       {"Land", R"({ "TerrainRenderer": { "terrain": "Hill", "ground": ["#00ff00"], "steep": "#00ff00", "waterLevel": 1,
                             "shore": "#00ff00", "paths": [ { "color": "#ff0000", "width": 0, "softness": 0, "points": [[7, 7]] } ] },
                             "OnTerrain": { "terrain": "Hill" }, "children": [ { "name": "Thing", "position": [4, 0.5, 4] } ] })"}});
  GameObject& land = Instantiate(*app.assets.Load<GameObject>("Land"), {.position = Vector3{10, 0, 0}});
  EXPECT_EQ(land.FindChild("Thing")->transform.Position(), Vector3(14, 4.5f, 4)) << "half a metre above the top";
  EXPECT_EQ(land.GetComponent<TerrainRenderer>()->WorldBounds().Max(), Vector3(18, 4, 8));

  const auto& pieces = ViewWorld::Current().Drawables();
  ASSERT_EQ(pieces.size(), 2u) << "ground and water";
  const ModelMesh& ground = pieces[0]->looks[0]->pieces[0].mesh->Shape();
  EXPECT_EQ(ground.indices.size(), 4u * 6);
  const Terrain& terrain = *land.GetComponent<TerrainRenderer>()->Terrain();
  for (size_t i = 0; i < ground.positions.size(); ++i) {
    EXPECT_FLOAT_EQ(ground.positions[i].y, terrain.HeightAt(ground.positions[i].x, ground.positions[i].z));
    EXPECT_GT(ground.normals[i].y, 0);
    EXPECT_NEAR(ground.colors[i].g, 1, 0.101f) << "a little lighter or darker here and there";
    EXPECT_EQ(ground.colors[i].r, 0);
  }
  EXPECT_FLOAT_EQ(terrain.HeightAt(0, 0), 2) << "made level";
  const ModelMesh& water = pieces[1]->looks[0]->pieces[0].mesh->Shape();
  EXPECT_EQ(water.positions[0].y, 1);
  EXPECT_EQ(water.indices.size(), 4u * 6);
  EXPECT_EQ(water.colors.at(1).a, 0.5f) << "a metre deep";
  land.SetActive(false);
  EXPECT_TRUE(pieces.empty());
}

TEST(PlacesTest, ThingsStandOnTheLandWhereverItsCornerIs) {
  TestApp app({{"Valley", R"({ "class": "Terrain", "size": [20, 4, 20], "heights": [0.5, 0.5, 0.5, 0.5],
                             "levels": [ { "way": [[0, 0], [20, 0]], "radius": 2, "slope": 0, "height": 0 } ] })"},
               {"Things", R"({ "OnTerrain": { "terrain": "Valley", "corner": [-10, -2, -10] }, "children": [
                             { "name": "Beside", "position": [5, 0, 10] }, { "name": "OnTheRoad", "position": [5, 0, -10] } ] })"}});
  GameObject& things = Instantiate(*app.assets.Load<GameObject>("Things"));
  EXPECT_EQ(things.FindChild("Beside")->transform.Position(), Vector3(5, 0, 10));
  EXPECT_EQ(things.FindChild("OnTheRoad")->transform.Position(), Vector3(5, -2, -10));
}

TEST(PlacesTest, PlantsKeepOffPathsWaterAndSteepSlopes) {
  TestApp app({{"Flat", R"({ "class": "Terrain", "size": [40, 4, 40], "heights": [0.5, 0.5, 0.5, 0.5],
                             "levels": [ { "center": [40, 40], "radius": 10, "slope": 4, "height": 0 } ] })"},
               {"Grass", R"({ "class": "Mesh" })"},
               {"Land", R"({ "TerrainRenderer": { "terrain": "Flat", "waterLevel": 1,
                             "paths": [ { "width": 10, "softness": 0, "points": [[0, 20], [40, 20]] } ],
                             "plants": [ { "mesh": "Grass", "perSquareMetre": 1, "clusters": 0 } ] } })"}});
  app.assets.Load<Mesh>("Grass")->SetShape(ModelMesh{.positions = {{}, {0, 1, 0}, {1, 0, 0}}, .indices = {0, 1, 2}});
  Instantiate(*app.assets.Load<GameObject>("Land"));
  std::vector<BoneMatrix> places;
  for (const Drawable* piece : ViewWorld::Current().Drawables())
    if (piece->seenWithin > 0) piece->AddBones(places);
  EXPECT_GT(places.size(), 500u);
  for (const BoneMatrix& place : places) EXPECT_GE(std::abs(place.rows[2][3] - 20), 5) << "on the path";
}

TEST(PlacesTest, NothingIsSeenToGrowInAClearing) {
  TestApp app({{"Flat", R"({ "class": "Terrain", "size": [40, 4, 40], "heights": [0, 0, 0, 0] })"},
               {"Grass", R"({ "class": "Mesh" })"},
               {"Land", R"({ "TerrainRenderer": { "terrain": "Flat",
                             "plants": [ { "mesh": "Grass", "perSquareMetre": 2, "clusters": 0 } ] } })"}});
  app.assets.Load<Mesh>("Grass")->SetShape(ModelMesh{.positions = {{}, {0, 1, 0}, {1, 0, 0}}, .indices = {0, 1, 2}});
  Instantiate(*app.assets.Load<GameObject>("Land"));
  const auto seenIn = [](const Bounds& box) {
    std::vector<BoneMatrix> places;
    for (const Drawable* piece : ViewWorld::Current().Drawables())
      if (piece->seenWithin > 0) piece->AddBones(places);
    return std::ranges::count_if(places, [&](const BoneMatrix& place) {
      return place.rows[1][1] > 0 && box.Contains({place.rows[0][3], place.rows[1][3], place.rows[2][3]});
    });
  };
  const Bounds land{{20, 0, 20}, {40, 2, 40}}, there{{10, 0, 10}, {4, 1, 4}}, here{{30, 0, 20}, {4, 1, 4}};
  const auto all = seenIn(land), hidden = seenIn(there);
  ASSERT_GT(hidden, 10);
  auto& clearing = CreateObject("Floor").AddComponent<Clearing>();
  clearing.size = there.size;
  clearing.transform->SetPosition(there.center);
  EXPECT_EQ(seenIn(there), 0);
  EXPECT_EQ(seenIn(land), all - hidden);
  clearing.transform->SetPosition(here.center);
  EXPECT_EQ(seenIn(there), hidden);
  EXPECT_EQ(seenIn(here), 0);
  clearing.transform->SetPosition({30, 3, 20});
  EXPECT_EQ(seenIn(land), all) << "an upper floor";
  clearing.transform->SetPosition(here.center);
  auto& other = CreateObject("House").AddComponent<Clearing>();
  other.size = there.size;
  other.transform->SetPosition(there.center);
  DestroyNow(*clearing.gameObject);
  EXPECT_EQ(seenIn(land), all - hidden);
  DestroyNow(*other.gameObject);
  EXPECT_EQ(seenIn(land), all);
}

TEST(PlacesTest, AGarmentFollowsTheFigureAndHidesWhatItCovers) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  GameObject& figure = Instantiate(*app.assets.Load<GameObject>("art/models/human_male"));
  GameObject& coat =
      Instantiate(*app.assets.Load<GameObject>("art/models/armor_leather"), {.parent = &figure, .worldPose = false});
  auto& garment = coat.AddComponent<Garment>();
  garment.SetEnabled(false);
  garment.hides = {"torso"};
  garment.SetEnabled(true);
  auto* torso = figure.FindChild("torso") ? figure.FindChild("torso")->GetComponent<SkinnedMeshRenderer>() : nullptr;
  ASSERT_TRUE(torso);
  EXPECT_TRUE(torso->IsForcedOff());
  EXPECT_FALSE(figure.FindChild("head")->GetComponent<SkinnedMeshRenderer>()->IsForcedOff());
  for (SkinnedMeshRenderer* part : coat.GetComponentsInChildren<SkinnedMeshRenderer>()) {
    EXPECT_FALSE(part->IsForcedOff()) << "its own torso is seen";
    EXPECT_EQ(part->RootBone(), torso->RootBone());
  }
  torso->SetForcedOff(true);
  torso->SetForcedOff(false);
  EXPECT_TRUE(torso->IsForcedOff()) << "the figure was hidden for a while, and still wears the coat";

  GameObject& shirt = CreateObject("Shirt", &figure);
  shirt.AddComponent<Garment>().SetEnabled(false);
  shirt.GetComponent<Garment>()->hides = {"torso"};
  shirt.GetComponent<Garment>()->SetEnabled(true);
  Destroy(coat);
  app.Frame();
  EXPECT_TRUE(torso->IsForcedOff()) << "the shirt covers it, too";
  Destroy(shirt);
  app.Frame();
  EXPECT_FALSE(torso->IsForcedOff());
}
