// Sprites, tiles, lines and particles.
#include <gtest/gtest.h>

#include "engine/view/Camera.h"
#include "engine/view/LineRenderer.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/SpriteRenderer.h"
#include "engine/view/SwingTrail.h"
#include "engine/view/Tilemap.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

const TestFiles FILES = {
    {"Red",
     R"({ "class": "Sprite", "sheet": "Sheet", "area": [0, 0, 10, 20], "pivot": [0.4, 0], "pixelsPerUnit": 10 })"},
    {"Blue", R"({ "class": "Sprite", "sheet": "Sheet", "area": [10, 0, 10, 20] })"},
    {"Sheet", R"({ "class": "Texture" })"},
    {"Map",
     R"({ "Tilemap": { "cellSize": [2, 2], "tiles": [ { "letter": "r", "sprite": "Red" }, { "letter": "b", "sprite": "Blue" } ],
                                                   "rows": ["rb", "b."] } })"}};

struct Flat {
  Flat() {
    app.assets.Load<Texture>("Sheet")->SetPixels(20, 20, std::vector<uint8_t>(1600, 255));
    camera.orthographic = true;
    camera.transform->SetPosition({0, 0, -10});
  }
  const DrawList& Seen() {
    quads.Clear();
    GatherQuads(camera.GetRenderView(), quads);
    return quads.List();
  }
  TestApp app{FILES};
  Camera& camera = CreateObject("Camera").AddComponent<Camera>();
  QuadList quads;
};

}  // namespace

TEST(QuadsTest, ASpriteStandsOnItsPivotAndFlipsInPlace) {
  Flat flat;
  auto& sprite = CreateObject("Hero").AddComponent<SpriteRenderer>();
  sprite.SetSprite(flat.app.assets.Load<Sprite>("Red"));
  ASSERT_EQ(flat.Seen().vertices.size(), 4u);
  const InterfaceVertex& corner = flat.quads.List().vertices[0];
  EXPECT_FLOAT_EQ(corner.x, -0.4f);
  EXPECT_FLOAT_EQ(corner.y, 0);
  EXPECT_FLOAT_EQ(corner.u, 0.5f) << "its neighbour on the sheet stays out";
  EXPECT_FLOAT_EQ(corner.v, 19.5f) << "a picture's rows begin above";
  sprite.flipX = true;
  EXPECT_FLOAT_EQ(flat.Seen().vertices[0].u, 9.5f);
  EXPECT_FLOAT_EQ(flat.Seen().vertices[0].x, -0.6f);
  sprite.facesCamera = true;
  flat.camera.transform->SetPose({10, 5, 0}, Quaternion::Euler(30, -90, 0));
  EXPECT_NEAR(flat.Seen().vertices[0].z, -0.6f, 1e-5) << "turned, but upright";
  EXPECT_NEAR(flat.Seen().vertices[1].x, 0, 1e-5);
  sprite.transform->SetPosition({50, 0, 0});
  EXPECT_TRUE(flat.Seen().vertices.empty());
}

TEST(QuadsTest, OrderGoesBeforeDistance) {
  Flat flat;
  const auto add = [&](float z, int32_t order) {
    auto& sprite = CreateObject("Sprite").AddComponent<SpriteRenderer>();
    sprite.SetSprite(flat.app.assets.Load<Sprite>("Red"));
    sprite.transform->SetPosition({0, 0, z});
    sprite.sortingOrder = order;
  };
  add(1, 0);
  add(5, 0);
  add(0, -1);
  std::vector<float> depths;
  for (size_t i = 0; i < 12; i += 4) depths.push_back(flat.Seen().vertices[i].z);
  EXPECT_THAT(depths, testing::ElementsAre(0, 5, 1));
  EXPECT_EQ(flat.Seen().commands.size(), 1u) << "one sheet, one call";
}

TEST(QuadsTest, ATileMapIsDrawnAsItIsWrittenAndGrows) {
  Flat flat;
  auto& map = *Instantiate(*flat.app.assets.Load<GameObject>("Map")).GetComponent<Tilemap>();
  EXPECT_EQ(map.Size(), (Vector2Int{2, 2}));
  EXPECT_EQ(map.Tile({0, 1})->Name(), "Red") << "the first row is the upper one";
  EXPECT_EQ(map.Tile({1, 0}), nullptr);
  EXPECT_EQ(flat.Seen().vertices.size(), 12u);
  map.SetTile({3, 2}, map.Tile({0, 1}));
  EXPECT_EQ(map.Size(), (Vector2Int{4, 3}));
  EXPECT_EQ(map.WorldBounds().Max(), Vector3(8, 6, 0));
  EXPECT_EQ(map.Tile({-1, 9}), nullptr);
}

TEST(QuadsTest, ParticlesComeFlyAndEnd) {
  Flat flat;
  auto& sparks = CreateObject("Sparks").AddComponent<ParticleSystem>();
  sparks.rate = 10;
  sparks.lifetime = {1, 1};
  EXPECT_TRUE(sparks.IsPlaying()) << "play on awake";
  flat.app.Seconds(5);
  EXPECT_NEAR(sparks.Count(), 10, 1) << "as many as come in a lifetime, though nobody has looked before";
  sparks.Stop();
  EXPECT_TRUE(sparks.IsPlaying());
  flat.app.Seconds(1.1);
  EXPECT_FALSE(sparks.IsPlaying());

  sparks.loop = false;
  sparks.duration = 0.5f;
  sparks.burst = 7;
  sparks.Play();
  EXPECT_EQ(sparks.Count(), 7);
  EXPECT_EQ(flat.Seen().vertices.size(), 28u);
  flat.app.Seconds(2);
  EXPECT_FALSE(sparks.IsPlaying());
  sparks.prewarm = true;
  sparks.loop = true;
  sparks.burst = 0;
  sparks.Play();
  EXPECT_NEAR(sparks.Count(), 10, 1);
}

TEST(QuadsTest, ParticlesWaitForTheirMomentAndCircleRoundTheirPlace) {
  Flat flat;
  auto& stars = CreateObject("Stars").AddComponent<ParticleSystem>();
  stars.loop = stars.inWorldSpace = false;
  stars.delay = 0.5f;
  stars.rate = 0;
  stars.burst = 4;
  stars.radius = stars.hollow = 1;
  stars.speed = {0, 0};
  stars.lifetime = {2, 2};
  stars.Play();
  flat.app.Seconds(0.4);
  EXPECT_EQ(stars.Count(), 0);
  flat.app.Seconds(0.2);
  EXPECT_EQ(stars.Count(), 4);

  const auto places = [&] {
    std::vector<Vector2> centers;
    const auto& corners = flat.Seen().vertices;
    for (size_t i = 0; i + 3 < corners.size(); i += 4)
      centers.push_back({(corners[i].x + corners[i + 2].x) / 2, (corners[i].y + corners[i + 2].y) / 2});
    return centers;
  };
  const std::vector<Vector2> before = places();
  ASSERT_EQ(before.size(), 4u);
  for (const Vector2& place : before) EXPECT_NEAR(place.Magnitude(), 1, 0.001f);
  EXPECT_NEAR(before[0].x, -before[2].x, 0.001f) << "evenly spread";
  EXPECT_NEAR(before[0].y, -before[2].y, 0.001f);
  stars.orbit = 90;
  const Vector2 start = places()[0];
  flat.app.Seconds(1);
  const Vector2 end = places()[0];
  EXPECT_NEAR(start.x * end.x + start.y * end.y, 0, 0.05f);
}

TEST(QuadsTest, ParticlesFlyAheadFallAndTire) {
  const struct {
    float fall, drag, stretch;
    Vector2 from, to;  // its corners a second later
  } cases[] = {{0, 0, 0, {1.5f, 0.5f}, {2.5f, 1.5f}},
               {-3, 0, 0, {1.5f, -1}, {2.5f, 0}},
               {0, 2, 0, {0.365f, 0.5f}, {1.365f, 1.5f}},
               {0, 0, 1, {0.5f, 0.5f}, {3.5f, 1.5f}}};
  for (const auto& [fall, drag, stretch, from, to] : cases) {
    Flat flat;
    auto& sparks = CreateObject("Sparks").AddComponent<ParticleSystem>();
    sparks.transform->SetPose({0, 1, 0}, Quaternion::Euler(0, 90, 0));
    sparks.rate = sparks.spread = 0;
    sparks.burst = 1;
    sparks.lifetime = sparks.speed = {2, 2};
    sparks.size = {0.5f, 0.5f};
    sparks.growth = 3;
    sparks.acceleration = {0, fall, 0};
    sparks.drag = drag;
    sparks.stretch = stretch;
    sparks.Play();
    flat.app.Seconds(1);
    const auto& corners = flat.Seen().vertices;
    ASSERT_EQ(corners.size(), 4u);
    const auto [left, right] = std::ranges::minmax(corners, {}, &InterfaceVertex::x);
    const auto [low, high] = std::ranges::minmax(corners, {}, &InterfaceVertex::y);
    EXPECT_LT(Distance(Vector2{left.x, low.y}, from), 0.01f) << fall << ' ' << drag << ' ' << stretch;
    EXPECT_LT(Distance(Vector2{right.x, high.y}, to), 0.01f) << fall << ' ' << drag << ' ' << stretch;
  }
}

TEST(QuadsTest, SmallParticlesOfOneSheetAreDrawnTogether) {
  Flat flat;
  for (const float size : {0.05f, 0.2f, 0.5f}) {
    auto& sparks = CreateObject("Sparks").AddComponent<ParticleSystem>();
    sparks.sprite = flat.app.assets.Load<Sprite>(size < 0.1f ? "Red" : "Blue");
    sparks.isAdditive = size > 0.1f;
    sparks.size = {size, size};
  }
  flat.app.Seconds(1);
  EXPECT_GT(flat.Seen().vertices.size(), 60u);
  EXPECT_EQ(flat.quads.List().commands.size(), 1u);
}

TEST(QuadsTest, AHundredFiresDontFillThePictureWithSmoke) {
  Flat flat;
  const auto add = [&](int times, float size) {
    for (int i = 0; i < times; ++i) {
      auto& particles = CreateObject("Particles").AddComponent<ParticleSystem>();
      particles.size = {size, size};
      particles.speed = {0, 0};
      particles.lifetime = {9, 9};
      particles.rate = 0;
      particles.burst = 10;
      particles.Play();
    }
  };
  const auto drawn = [&](bool areClouds) {
    uint32_t count = 0;
    for (const DrawCommand& command : flat.Seen().commands)
      if (command.softness > 0 == areClouds) count += command.quadCount;
    return count;
  };
  constexpr float SMOKE = 2, SPARKS = 0.1f;
  add(3, SMOKE);
  add(3, SPARKS);
  EXPECT_EQ(drawn(true), 30u);
  add(97, SMOKE);
  EXPECT_GT(drawn(true), 50u);
  EXPECT_LT(drawn(true), 300u);
  EXPECT_EQ(drawn(false), 30u);
}

TEST(QuadsTest, ALineShowsItsFaceFromEverywhere) {
  Flat flat;
  auto& line = CreateObject("Line").AddComponent<LineRenderer>();
  line.points = {{-1, 0, 0}, {1, 0, 0}, {1, 1, 0}};
  line.width = 0.2f;
  const auto width = [&] {
    const auto& corners = flat.Seen().vertices;
    return Distance({corners[0].x, corners[0].y, corners[0].z}, {corners[1].x, corners[1].y, corners[1].z});
  };
  EXPECT_NEAR(width(), 0.2f, 0.001f);
  EXPECT_EQ(flat.Seen().vertices.size(), 8u);
  line.loop = true;
  EXPECT_EQ(flat.Seen().vertices.size(), 12u);
  flat.camera.transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
  EXPECT_NEAR(width(), 0.2f, 0.001f);
}

TEST(QuadsTest, AnArrowsTrailDoesntBeginBehindTheArcher) {
  Flat flat;
  auto& trail = CreateObject("Trail").AddComponent<LineRenderer>();
  trail.points = {{}, {-0.9f, 0, 0}};
  trail.isTrail = true;
  const auto endAfter = [&](float way) {
    trail.transform->SetPosition({way, 0, 0});
    return flat.Seen().vertices[2].x;
  };
  for (const float way : {0.0f, 0.5f, 0.9f}) EXPECT_NEAR(endAfter(way), 0, 0.001f);
  EXPECT_NEAR(endAfter(3), 2.1f, 0.001f);
}

TEST(QuadsTest, ASwingLeavesATrailAndARunnerNone) {
  Flat flat;
  GameObject &runner = CreateObject("Runner"), &body = CreateObject("Body", &runner),
             &blade = CreateObject("Blade", &body);
  blade.AddComponent<SwingTrail>().to = {0, 1, 0};
  const auto move = [&](float degrees, float metres, float turned = 0) {
    size_t corners = 0;
    for (int i = 0; i < 6; ++i) {
      blade.transform.SetLocalRotation(blade.transform.LocalRotation() * Quaternion::Euler(0, 0, degrees));
      runner.transform.SetPosition(runner.transform.Position() + Vector3{metres, 0, 0});
      body.transform.SetLocalRotation(body.transform.LocalRotation() * Quaternion::Euler(0, 0, turned));
      flat.app.Frame();
      corners = flat.Seen().vertices.size();
      EXPECT_EQ(flat.Seen().vertices.size(), corners) << "a second camera sees the same";
    }
    return corners;
  };
  EXPECT_EQ(move(0, 0.2f), 0u) << "twelve metres a second, with a still hand";
  EXPECT_EQ(move(1, 0), 0u);
  EXPECT_EQ(move(0, 0, 18), 0u) << "it turns as a whole";
  EXPECT_GT(move(15, 0), 0u);
  flat.app.Seconds(0.2);
  EXPECT_EQ(move(0, 0), 0u) << "it has faded";
}
