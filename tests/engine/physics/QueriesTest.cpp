#include <gtest/gtest.h>

#include "engine/object/App.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

#define EXPECT_VECTOR(actual, expected, tolerance) \
  EXPECT_LT(Distance(actual, Vector3 expected), tolerance) << Print(actual)
std::string Print(const Vector3& v) { return Str("(", v.x, ", ", v.y, ", ", v.z, ")"); }

std::vector<std::string> Names(std::span<const PhysicsHit> hits) {
  std::vector<std::string> names;
  for (const PhysicsHit& hit : hits) names.push_back(hit.Object()->name);
  return names;
}
std::vector<std::string> Names(std::span<const Ref<Collider>> found) {
  std::vector<std::string> names;
  for (const auto& each : found) names.push_back(each->Name());
  return names;
}

}  // namespace

TEST(QueriesTest, RaysMeetEveryKindOfShape) {
  const struct {
    const char* object;
    Vector3 from, direction;
    float distance;
    Vector3 normal;
  } cases[] = {
      {R"("BoxCollider": { "size": [2, 2, 2], "center": [0, 1, 0] })", {0, 10, 0}, {0, -3, 0}, 8, {0, 1, 0}},
      {R"("rotation": [0, 45, 0], "BoxCollider": {})",
       {-5, 0, 0.1f},
       {1, 0, 0},
       5 - std::sqrt(0.5f) + 0.1f,
       {-0.7071f, 0, 0.7071f}},
      {R"("scale": [4, 1, 1], "BoxCollider": {})", {-5, 0, 0}, {1, 0, 0}, 3, {-1, 0, 0}},
      {R"("SphereCollider": { "radius": 1 })", {0, 0, -900}, {0, 0, 1}, 899, {0, 0, -1}},
      {R"("CapsuleCollider": { "radius": 0.5, "height": 3 })", {0, 5, 0}, {0, -1, 0}, 3.5f, {0, 1, 0}},
      {R"("CapsuleCollider": { "radius": 0.5, "height": 3 })", {-5, 0.9f, 0}, {1, 0, 0}, 4.5f, {-1, 0, 0}},
      {R"("CapsuleCollider": { "radius": 0.5, "height": 3, "direction": "X" })",
       {-5, 0, 0},
       {1, 0, 0},
       3.5f,
       {-1, 0, 0}},
      {R"("scale": [2, 2, 2], "MeshCollider": { "mesh": "Roof" })",
       {0.5f, 5, 0.5f},
       {0, -1, 0},
       4.5f,
       {0, 0.7071f, -0.7071f}},
      {R"("position": [-2, 1, -2], "TerrainCollider": { "terrain": "Hill" })",
       {0, 10, 0},
       {0, -1, 0},
       7,
       {-0.8944f, 0.4472f, 0}},
  };
  for (const auto& each : cases) {
    TestApp app({{"scenes/Yard", Str(R"({ "objects": [ { "name": "Thing", )", each.object, " } ] }")},
                 {"Roof", R"({ "class": "CollisionMesh", "vertices": [[-1, 0, 0], [1, 0, 0], [-1, 1, 1], [1, 1, 1]],
                               "triangles": [0, 2, 1, 1, 2, 3] })"},
                 {"Hill", R"({ "class": "Terrain", "size": [4, 4, 4], "heights": [0, 0, 0,  0, 0.5, 0,  0, 0, 0] })"}});
    ASSERT_TRUE(app.scenes.LoadNow("Yard"));
    ASSERT_EQ(app.assets.ProblemCount(), 0) << each.object;
    PhysicsHit hit;
    ASSERT_TRUE(Physics3D().Raycast(each.from, each.direction, 1000, hit)) << each.object;
    EXPECT_NEAR(hit.distance, each.distance, 1e-3f) << each.object;
    EXPECT_LT(Distance(hit.point, each.from + each.direction.Normalized() * each.distance), 2e-3f) << each.object;
    if (std::string_view(each.object).find("Terrain") == std::string_view::npos)  // the peak has no single slope
      EXPECT_LT(Distance(hit.normal, each.normal), 1e-3f) << each.object << Print(hit.normal);
    EXPECT_FALSE(Physics3D().Raycast(each.from, each.direction, each.distance - 0.01f, hit)) << "it is too far away";
    EXPECT_FALSE(Physics3D().Raycast(each.from, -each.direction, 1000, hit)) << "it is behind";
  }
}

TEST(QueriesTest, FiltersByLayerAndTrigger) {
  TestApp app({{"scenes/Yard", R"({ "objects": [
      { "name": "Wall", "position": [0, 0, 2], "BoxCollider": {} },
      { "name": "Water", "layer": "Water", "position": [0, 0, 4], "BoxCollider": { "isTrigger": true } },
      { "name": "Crate", "layer": "Water", "position": [0, 0, 6], "BoxCollider": {} } ] })"}});
  ASSERT_TRUE(app.scenes.LoadNow("Yard"));
  PhysicsSpace& space = Physics3D();
  constexpr LayerMask water{1 << Layers::WATER};
  const auto ray = [&](const QueryFilter& filter) {
    PhysicsHit hits[9];
    return Names(std::span(hits, space.RaycastAll({}, {0, 0, 1}, 10, hits, filter)));
  };
  EXPECT_THAT(ray({}), UnorderedElementsAre("Wall", "Water", "Crate"));
  EXPECT_THAT(ray({.triggers = QueryTriggers::Ignore}), UnorderedElementsAre("Wall", "Crate"));
  EXPECT_THAT(ray({.layers = water}), UnorderedElementsAre("Water", "Crate"));
  space.queriesHitTriggers = false;
  EXPECT_THAT(ray({.layers = water}), ElementsAre("Crate"));
  EXPECT_THAT(ray({.layers = water, .triggers = QueryTriggers::Include}), UnorderedElementsAre("Water", "Crate"));
  Ref<Collider> found[9];
  EXPECT_THAT(
      Names(std::span(found, space.Overlap(Shape::Sphere({0, 0, 4}, 3), found, {.triggers = QueryTriggers::Ignore}))),
      UnorderedElementsAre("Wall", "Crate"));
  PhysicsHit one[1];
  EXPECT_EQ(space.RaycastAll({}, {0, 0, 1}, 10, one), 1u) << "what doesn't fit is dropped";
}

TEST(QueriesTest, SeeWhatWasWrittenJustBefore) {
  TestApp app;
  GameObject& cart = CreateObject("Cart");
  auto& box = CreateObject("Box", &cart).AddComponent<BoxCollider>();
  PhysicsSpace& space = Physics3D();
  const auto boxIsAt = [&](const Vector3& place) {
    Ref<Collider> found[4];
    return space.Overlap(Shape::Point(place), found) == 1;
  };
  EXPECT_TRUE(boxIsAt({}));
  cart.transform.SetPosition({0, 0, 9});
  EXPECT_TRUE(boxIsAt({0, 0, 9}));
  EXPECT_FALSE(boxIsAt({}));
  box.SetSize({8, 1, 1});
  EXPECT_TRUE(boxIsAt({3.9f, 0, 9}));
  box.SetEnabled(false);
  EXPECT_FALSE(boxIsAt({0, 0, 9}));
  EXPECT_EQ(box.WorldBounds(), (Bounds{{0, 0, 9}, {8, 1, 1}})) << "bounds don't need an enabled collider";
  box.SetEnabled(true);
  EXPECT_TRUE(boxIsAt({0, 0, 9}));
  Destroy(cart);
  EXPECT_FALSE(boxIsAt({0, 0, 9})) << "what is destroyed is gone at once";
}

TEST(QueriesTest, NeverMeetWhatTheyStartIn) {
  TestApp app;
  CreateObject("Around").AddComponent<BoxCollider>().SetSize({4, 4, 4});
  GameObject& ahead = CreateObject("Ahead");
  ahead.AddComponent<SphereCollider>();
  ahead.transform.SetPosition({0, 0, 5});
  PhysicsHit hits[4];
  EXPECT_THAT(Names(std::span(hits, Physics3D().RaycastAll({}, {0, 0, 1}, 9, hits))), ElementsAre("Ahead"));
  EXPECT_THAT(Names(std::span(hits, Physics3D().CastAll(Shape::Sphere({0, 0, 2.4f}, 0.5f), {0, 0, 1}, 9, hits))),
              ElementsAre("Ahead"));
  EXPECT_THAT(Names(std::span(hits, Physics3D().CastAll(Shape::Sphere({0, 0, 2.6f}, 0.5f), {0, 0, -1}, 9, hits))),
              ElementsAre("Around"));
}

// Where a cast says that two shapes meet, they must touch, and just before that they must not.
TEST(QueriesTest, MovingShapesStopWhereTheyTouch) {
  Random random(5);
  const auto place = [&](float reach) {
    return Vector3{random.Range(-reach, reach), random.Range(-reach, reach), random.Range(-reach, reach)};
  };
  const auto make = [&](const Vector3& at) {
    const Vector3 size = place(1) + Vector3::One() * 1.2f;
    switch (random.Range(0, 3)) {
      case 0:
        return Shape::Sphere(at, size.x);
      case 1:
        return Shape::Capsule(at, at + place(2), size.x);
      default:
        return Shape::Box(at, size, Quaternion::Euler(place(180)));
    }
  };
  const auto moved = [](Shape shape, const Vector3& by) {
    shape.pose.position += by;
    shape.bounds.center += by;
    return shape;
  };
  int met = 0;
  for (int i = 0; i < 2000; ++i) {
    const Shape a = make(place(3)), b = make(place(3) + Vector3{0, 0, 8});
    const Vector3 direction = (place(1) + Vector3{0, 0, 3}).Normalized();
    if (Overlap(a, b)) continue;
    ShapeHit hit;
    if (!Cast(a, direction, 20, b, hit)) {
      for (float t = 0; t < 20; t += 0.5f)
        ASSERT_FALSE(Overlap(moved(a, direction * t), b)) << "missed it in round " << i;
      continue;
    }
    ++met;
    ASSERT_TRUE(Overlap(moved(a, direction * hit.distance - hit.normal * 0.002f), b)) << i;
    ASSERT_FALSE(Overlap(moved(a, direction * hit.distance + hit.normal * 0.002f), b)) << i;
    ASSERT_LT(Distance(ClosestPoint(b, hit.point), hit.point), 1e-3f) << i;
    ASSERT_LT(Dot(hit.normal, direction), 0) << i;
  }
  EXPECT_GT(met, 500);
}

TEST(QueriesTest, TerrainIsWhatItsHeightsSay) {
  TestApp app(
      {{"Hills",
        R"({ "class": "Terrain", "size": [100, 20, 100], "hills": { "seed": 3, "width": 20, "points": 65 } })"}});
  auto* terrain = app.assets.Load<Terrain>("Hills");
  GameObject& ground = CreateObject("Ground");
  ground.AddComponent<TerrainCollider>().SetTerrain(terrain);
  ground.transform.SetPosition({-50, 3, -50});
  Random random(2);
  float lowest = 100, highest = -100;
  for (int i = 0; i < 500; ++i) {
    const Vector3 at{random.Range(0.0f, 100.0f), 0, random.Range(0.0f, 100.0f)};
    const float height = terrain->HeightAt(at.x, at.z);
    lowest = std::min(lowest, height);
    highest = std::max(highest, height);
    PhysicsHit hit;
    ASSERT_TRUE(Physics3D().Raycast(at + Vector3{-50, 100, -50}, {0, -1, 0}, 200, hit));
    ASSERT_NEAR(hit.point.y, height + 3, 1e-3f);
    ASSERT_LT(Distance(hit.normal, terrain->NormalAt(at.x, at.z)), 1e-3f);
    // A slanted ray ends on the ground as well, and doesn't pass through any of it before.
    const Vector3 from{random.Range(-49.0f, 49.0f), 40, random.Range(-49.0f, 49.0f)}, to = hit.point;
    ASSERT_TRUE(Physics3D().Raycast(from, to - from, 1000, hit));
    ASSERT_NEAR(hit.point.y, terrain->HeightAt(hit.point.x + 50, hit.point.z + 50) + 3, 2e-3f);
    ASSERT_LE(hit.distance, Distance(from, to) + 0.05f);
    ASSERT_FALSE(Physics3D().Raycast(to - Vector3{0, 1, 0}, {0, 1, 0}, 100, hit))
        << "the ground stops nothing from below";
  }
  EXPECT_GT(highest - lowest, 5);
}

TEST(QueriesTest, TerrainCanBeAPicture) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/tests/assets"});
  const auto* peak = app.assets.Load<Terrain>("terrains/Peak");
  ASSERT_TRUE(peak);
  EXPECT_EQ(peak->Points(), 3);
  EXPECT_NEAR(peak->HeightAt(20, 20), 8, 1e-4f) << "its upper right corner";
  EXPECT_NEAR(peak->HeightAt(10, 10), 4, 1e-3f);
  EXPECT_NEAR(peak->HeightAt(0, 0), 8 * 100 / 65535.0f, 1e-5f) << "all sixteen bits";
}

// Navigation needs the surface of every collider as triangles that face outwards.
TEST(QueriesTest, CollidersGiveTheirSurface) {
  TestApp app({{"scenes/Yard", R"({ "objects": [
      { "name": "Box", "position": [1, 2, 3], "rotation": [0, 30, 0], "BoxCollider": { "size": [1, 2, 3] } },
      { "name": "Capsule", "position": [9, 2, 3], "rotation": [50, 0, 0], "CapsuleCollider": { "radius": 1, "height": 5 } },
      { "name": "Ball", "position": [1, 2, 19], "SphereCollider": {} } ] })"}});
  ASSERT_TRUE(app.scenes.LoadNow("Yard"));
  for (const Collider3D* collider : app.scenes.FindAll<Collider3D>()) {
    std::vector<Vector3> corners;
    collider->AddTriangles(corners);
    ASSERT_FALSE(corners.empty());
    const Bounds bounds = collider->WorldBounds();
    Bounds found{corners[0], {}};
    float volume = 0;
    for (size_t i = 0; i < corners.size(); i += 3) {
      const Vector3 &a = corners[i], &b = corners[i + 1], &c = corners[i + 2];
      found.Encapsulate(Bounds::FromMinMax(a, a));
      found.Encapsulate(b);
      found.Encapsulate(c);
      EXPECT_GE(Dot(Cross(b - a, c - a), a - bounds.center), -1e-3f) << collider->Name();
      volume += Dot(Cross(b - bounds.center, c - bounds.center), a - bounds.center) / 6;
    }
    EXPECT_LT((found.size - bounds.size).Magnitude(), 0.4f) << collider->Name();
    if (collider->Name() == "Box") EXPECT_NEAR(volume, 6, 1e-3f);
    if (collider->Name() == "Capsule")
      EXPECT_NEAR(volume, PI * 3 + 4 * PI / 3, 3.5f);  // a coarse mesh inside the real shape
  }
}

TEST(QueriesTest, ModelsCanBeTouched) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  auto* surface = app.assets.Load<CollisionMesh>("art/models/house#surface");
  ASSERT_TRUE(surface);
  const Bounds bounds = surface->LocalBounds();
  CreateObject("House").AddComponent<MeshCollider>().SetMesh(surface);
  PhysicsHit hit;
  ASSERT_TRUE(Physics3D().Raycast({0.1f, bounds.Max().y + 5, 0.1f}, {0, -1, 0}, 50, hit));
  EXPECT_GT(hit.distance, 4.99f);
  EXPECT_GT(hit.normal.y, 0.1f);
}

// The ball meets the far one, which is large, in an earlier part of its way than the near one.
TEST(QueriesTest, ABallMeetsTheNearerOfTwoSlopes) {
  TestApp app;
  auto& mesh = app.assets.Create<CollisionMesh>("House");
  mesh.Set({{0, -20, -10}, {0, -20, 10}, {40, 20, 0}, {10, -1, -1}, {10, -1, 1}, {10, 2, 0}}, {0, 1, 2, 3, 4, 5});
  CreateObject("House").AddComponent<MeshCollider>().SetMesh(&mesh);
  PhysicsHit hit;
  ASSERT_TRUE(Physics3D().Cast(Shape::Sphere({}, 0.1f), Vector3::Right(), 50, hit));
  EXPECT_NEAR(hit.distance, 9.9f, 1e-3f);
}

TEST(QueriesTest, TheSameQuestionsIn2D) {
  TestApp app({{"scenes/Yard", R"({ "objects": [
      { "name": "Coin", "position": [3, 0, 7], "CircleCollider2D": { "radius": 1 } },
      { "name": "Arrow", "position": [6, 0, 0], "PolygonCollider2D": { "points": [[0, 0], [-1, 1], [2, 0], [-1, -1]] } },
      { "name": "Map", "position": [0, -4, 0], "TilemapCollider2D": { "rows": ["#..#", "####"] } } ] })"}});
  ASSERT_TRUE(app.scenes.LoadNow("Yard"));
  PhysicsSpace& space = Physics2D();
  PhysicsHit hit, hits[9];
  ASSERT_TRUE(space.Raycast({0, 0.5f, -3}, {5, 0, 0}, 10, hit)) << "z doesn't count";
  EXPECT_VECTOR(hit.point, (3 - std::sqrt(0.75f), 0.5f, 0), 1e-3f);
  ASSERT_TRUE(space.Raycast({4.1f, 0, 0}, {1, 0, 0}, 10, hit));
  EXPECT_VECTOR(hit.point, (6, 0, 0), 1e-3f) << "into the notch of the arrow";
  EXPECT_FALSE(space.Raycast({5.5f, 3, 0}, {0, -1, 0}, 2, hit));
  ASSERT_TRUE(space.Raycast({2, 0, 0}, {0, -1, 0}, 10, hit));
  EXPECT_VECTOR(hit.point, (2, -3, 0), 1e-3f) << "between the upper cells";
  EXPECT_VECTOR(hit.normal, (0, 1, 0), 1e-3f);
  EXPECT_THAT(Names(std::span(hits, space.LinecastAll({3, 0.5f, 0}, {3, 0.5f, 9}, hits))), ElementsAre("Coin"))
      << "a line of no length";
  EXPECT_EQ(space.LinecastAll({5.5f, 0, 0}, {5.5f, 0, 0}, hits), 0u) << "the notch is outside";
  Ref<Collider> found[9];
  EXPECT_THAT(Names(std::span(found, space.Overlap(Shape::Sphere({4.6f, 0.8f, 0}, 0.9f), found))),
              UnorderedElementsAre("Coin", "Arrow"));
  ASSERT_TRUE(space.Cast(Shape::Box({2, 0, 0}, {0.6f, 0.1f, 0.5f}), {0, -1, 0}, 10, hit));
  EXPECT_NEAR(hit.distance, 2.9f, 1e-3f);
  EXPECT_EQ(Physics3D().Overlap(Shape::Sphere({}, 99), found), 0u) << "the two worlds never meet";
}
