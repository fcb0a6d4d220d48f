// The grid of a map: which cells a shape covers, what stands in them, and who sees whom because of it.
#include <gmock/gmock.h>

#include "engine/physics/Colliders3D.h"
#include "net/grid/GridManager.h"
#include "tests/kit/TestNet.h"

using namespace Varnel;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::string CellsOf(const IConvex2D& shape) {
  std::string cells;
  shape.Supercover(IGridDimensions2D({0, 0}, 4, 4, {1, 1}),
                   [&](const Cell& cell) { cells += engine::Str(cell.column, ",", cell.row, " "); });
  return cells;
}
bool Touch(const IConvex2D& a, const IConvex2D& b) { return !a.NoContactCertainty(b) && !b.NoContactCertainty(a); }

}  // namespace

TEST(Grid, ShapesCoverCells) {
  const struct {
    IConvex2D shape;
    const char* cells;
  } cases[] = {
      {Point({-3, 2.5f}), "0,2 "},
      {Point({9, 9}), "3,3 "},
      {Circle(1.5f, 1.5f, 0.5f), "1,1 1,2 2,1 2,2 "},
      {Circle(-0.7f, 1.5f, 0.5f), "0,1 0,2 "},
      {Circle(-2, 1.5f, 0.5f), ""},
      {Circle(NAN, 1.5f, 0.5f), ""},
      {Circle(2, 2, INFINITY), "0,0 0,1 0,2 0,3 1,0 1,1 1,2 1,3 2,0 2,1 2,2 2,3 3,0 3,1 3,2 3,3 "},
      {AABB({2.5f, 2.5f}, 9, 0.2f), "2,2 3,2 "},
      {Line(0.5f, 0.5f, 2.5f, 0.5f), "0,0 1,0 2,0 "},
      {Line(0.5f, 0.5f, 1.5f, 1.5f), "0,0 1,0 1,1 "},
      {Line(-1.5f, 0.5f, 1.5f, 0.5f), "0,0 1,0 "},
      {Line(2.5f, 3.2f, 2.5f, 0.5f), "2,3 2,2 2,1 2,0 "},
      {Line(-0.5f, 0.25f, 1.5f, 2.25f), "0,0 0,1 1,1 1,2 "},  // begins outside, crosses four cells
      {Line(0.5f, -0.5f, 0.5f, -0.5f), ""},
  };
  for (const auto& [shape, cells] : cases) EXPECT_EQ(CellsOf(shape), cells) << "case " << &shape - &cases[0].shape;
}

TEST(Grid, ShapesTouchWithTheirEdgesToo) {
  const Circle circle({2, 2}, 1);
  const AABB box({0, 0}, 2, 2);
  const Line line(0, 0, 2, 2);
  const struct {
    IConvex2D a, b;
    bool touch;
  } cases[] = {
      {Point({3, 2}), circle, true},        {Point({3.01f, 2}), circle, false},
      {Circle(4, 2, 1), circle, true},      {Circle(4.01f, 2, 1), circle, false},
      {Point({2, 1}), box, true},           {Point({2.01f, 1}), box, false},
      {Circle(3, 1, 1), box, true},         {Circle(2.8f, 2.8f, 1), box, false},
      {AABB({2, 2}, 1, 1), box, true},      {AABB({0, 2.01f}, 1, 1), box, false},
      {Point({1, 1}), Point({1, 1}), true}, {Point({1, 1}), Point({1, 1.01f}), false},
      {Point({2, 2}), line, true},          {Point({1, 1.1f}), line, false},
      {AABB({1, 0}, 1, 0.5f), line, false}, {Line(0, 2, 2, 0), line, true},
      {Point({NAN, 2}), circle, false},     {Circle(NAN, 2, 1), Point({2, 2}), false},
  };
  for (size_t i = 0; i < std::size(cases); ++i) {
    EXPECT_EQ(Touch(cases[i].a, cases[i].b), cases[i].touch) << "case " << i;
    EXPECT_EQ(Touch(cases[i].b, cases[i].a), cases[i].touch) << "case " << i << ", the other way";
  }
  float min = 0, max = 0;
  box.Project({-1, 1}, min, max);
  EXPECT_EQ(std::pair(min, max), std::pair(-2.0f, 2.0f));
}

TEST(Grid, MustHaveASize) {
  const struct {
    float width, height, cell;
    const char* problem;
  } cases[] = {{0, 5, 0, "Width and height must be greater than zero"},
               {5, 5, 0, "Cell width and height must be greater than zero"},
               {INFINITY, 5, 1, "Width and height must can't be infinite"},
               {5, 5, INFINITY, "Cell size can't be infinte"}};
  for (const auto& [width, height, cell, problem] : cases) {
    try {
      StaticGrid2D<int>({0, 0}, width, height, cell);
      ADD_FAILURE() << problem;
    } catch (const std::invalid_argument& error) {
      EXPECT_STREQ(error.what(), problem);
    }
  }
  const StaticGrid2D<int> wide({0, 0}, 250, 100, 100);
  EXPECT_EQ(std::pair(wide.Columns(), wide.Rows()), std::pair(3, 1));
}

TEST(Grid, TellsWhatTouches) {
  StaticGrid2D<int> grid({0, 0}, 6, 1, 1);
  grid.Add(1, Circle(4.5f, 0.5f, 0.2f));
  grid.Add(2, Circle(2, 0.5f, 0.9f));  // covers two cells
  grid.Add(3, Circle(90, 0.5f, 1));    // outside of the grid
  EXPECT_EQ(grid.Count(), 3);
  const AABB all({0, 0}, 99, 1);
  EXPECT_THAT(grid.Contact(all), ElementsAre(2, 1));
  EXPECT_THAT(grid.ContactWhich(all, [](int unit) { return unit == 1; }), ElementsAre(1));
  EXPECT_EQ(grid.AverageCellsSearched(), 3);
  EXPECT_EQ(grid.AverageUnitsPerCell(), 0.5f);
  EXPECT_EQ(grid.FirstContact(all), 2) << "the first on the way, not the nearest";
  EXPECT_EQ(grid.AverageCellsSearched(), 3);
  EXPECT_EQ(grid.FirstContact(Point({0.1f, 0.5f})), 0);
  EXPECT_EQ(grid.AverageCellsSearched(), 2);

  EXPECT_EQ(grid.GetNearest({5.5f, 0.5f}), 1);
  EXPECT_EQ(grid.GetNearestWhich({5.5f, 0.5f}, [](int unit) { return unit != 1; }), 2);
  EXPECT_EQ(grid.GetNearest({5.5f, 0.5f}, 0.8f), 0) << "at just that distance is too far";
  grid.Clear();
  EXPECT_EQ(grid.Count(), 0);
  EXPECT_THAT(grid.Contact(all), IsEmpty());
  EXPECT_EQ(grid.GetNearest({0, 0}, INFINITY), 0);
}

TEST(Grid, UnitsWithKeysMoveAndLeave) {
  DynamicGrid2D<std::string, int> grid({2, 2}, 2, 1);
  EXPECT_TRUE(grid.Add("cat", 1, Point({0.5f, 0.5f})));
  EXPECT_TRUE(grid.Add("dog", 2, Circle(2, 2, 1)));
  EXPECT_FALSE(grid.Add("cat", 9, Point({2, 2})));
  EXPECT_TRUE(grid.Update("cat", Point({3.5f, 3.5f})));
  EXPECT_THAT(grid.Contact(Point({0.5f, 0.5f})), IsEmpty());
  EXPECT_THAT(grid.Contact(Point({3.5f, 3.5f})), ElementsAre(1));
  EXPECT_TRUE(grid.Remove("dog"));
  EXPECT_FALSE(grid.Remove("dog"));
  EXPECT_FALSE(grid.Update("dog", Point({1, 1})));
  EXPECT_TRUE(grid.Add("owl", 3, Point({2, 2})));
  EXPECT_THAT(grid.Contact(Circle(2, 2, 3)), ElementsAre(3, 1));
  EXPECT_THAT(grid.All(), ElementsAre(1, 3));
  EXPECT_EQ(grid.Count(), 2);
}

// ---------------------------------------------------------------- who sees what

namespace {

using InterestGrid::GridManager;

// Whether a player sees an object whose visible range is 80. The map measures 200 by 200.
struct Look {
  engine::Vector3 player, object;
  bool seen;
};
void ExpectSight(const std::vector<Look>& looks, bool hasBounds) {
  TestNet net({.clients = 1, .prepare = [](engine::WorldNetworkManager& manager) {
                 engine::App::Current().assets.CreateTemplate("Thing").AddComponent<engine::NetworkObject>();
                 manager.gameObject->AddComponent<GridManager>().generateGridByCollider3D = true;
               }});
  const auto spawn = [&](engine::ConnectionId owner) {
    engine::NetworkObject* made = net.host.manager.Instantiate(engine::NameHash("Thing"), {5000, 0, 0});
    net.host.manager.Spawn(*made, owner);
    return made;
  };
  auto [player, object] = net.host.Run([&] {
    for (const float x : {-100.0f, 100.0f})
      if (hasBounds) {
        engine::GameObject& end = engine::CreateObject("End");
        end.AddComponent<engine::BoxCollider>();
        end.transform.SetPosition({x, 0, x});
      }
    auto& grid = *net.host.manager.gameObject->GetComponent<GridManager>();
    grid.InitGrid();
    EXPECT_EQ(grid.Grid() != nullptr, hasBounds);
    return std::pair(spawn(net.clients[0]->manager.ClientConnectionId()), spawn(engine::NO_CONNECTION));
  });
  for (const Look& look : looks) {
    net.host.Run([&] {
      player->transform->SetPosition(look.player);
      object->transform->SetPosition(look.object);
    });
    net.Seconds(1.2);
    EXPECT_EQ(net.clients[0]->manager.Find(object->ObjectId()) != nullptr, look.seen)
        << look.player.x << " sees " << look.object.x;
    EXPECT_TRUE(net.clients[0]->manager.Find(player->ObjectId()));
  }
}

}  // namespace

TEST(GridManager, ShowsWhatIsInRangeHoweverHigh) {
  ExpectSight({{{0, 0, 0}, {80, 0, 0}, true},
               {{0, 0, 0}, {80.01f, 0, 0}, false},
               {{0, 0, 0}, {10, 500, 0}, true},
               {{500, 0, 0}, {570, 0, 0}, true},  // both stand beyond the map's edge
               {{500, 0, 0}, {-570, 0, 0}, false},
               {{90, 0, 0}, {150, 0, 0}, true},
               {{0, 0, 0}, {NAN, 0, 0}, false}},
              true);
}
TEST(GridManager, LooksAtTheRangeWhereTheMapHasNoBounds) {
  ExpectSight({{{0, 0, 0}, {80, 0, 0}, true}, {{0, 0, 0}, {81, 0, 0}, false}}, false);
}
