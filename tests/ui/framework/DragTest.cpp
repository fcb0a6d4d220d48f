#include <map>

#include "tests/kit/TestWindow.h"
#include "ui/framework/UIDragHandler.h"
#include "ui/framework/UIList.h"

using namespace Kalvora;

namespace {

class Pocket : public Described<Pocket, Component>, public virtual engine::IDrop {
 public:
  void OnDrop(const engine::PointerEvent& event) override {
    ++drops;
    event.dragged->GetComponent<UIDragHandler>()->isDropped = true;
  }
  int drops = 0;
};
const engine::Register<Pocket> registered;

// A list of items in slots, and a pocket beside it.
class Drag : public testing::Test {
 protected:
  Drag()
      : window(R"(
          { "name": "Bag", "template": "ui/ScrollList", "anchor": "left", "margins": 20, "size": [300, 200], "#Entries": { "children": [
            { "name": "Row", "size": [0, 64], "gap": 4, "row": [
              { "template": "ui/Slot" },
              { "name": "Place", "size": [64, 64], "Image": {}, "children": [
                { "name": "Thing", "anchor": "stretch", "margins": 6, "Image": { "sprite": "art/icons/sword" }, "Button": {}, "UIDragHandler": {}, "children": [
                  { "name": "Number", "anchor": "stretch" } ] } ] } ] },
            { "size": [0, 900], "Image": {} } ] } },
          { "name": "Pocket", "anchor": "right", "size": [100, 100], "Image": {}, "Pocket": {} } )") {
    thing.onBeginDrag.Add(nullptr, [this] { ++begun; });
    thing.onEndDrag.Add(nullptr, [this] { ++ended; });
    window.Get<engine::Button>("Thing").onClick.Add(nullptr, [this] { ++clicks; });
  }

  void Lift() {
    window.hand.MoveTo(window.hand.MiddleOf("Thing"));
    window.hand.Grab();
    window.hand.MoveTo({600, 300});
    ASSERT_EQ(UIDragHandler::DraggingObjects().size(), 1u);
  }
  void ExpectInItsSlot() const {
    EXPECT_EQ(thing.gameObject->Parent()->name, "Place");
    EXPECT_EQ(window.hand.MiddleOf("Thing"), window.hand.MiddleOf("Place"));
    EXPECT_EQ(window.Get<engine::Rectangle>("Thing").Size(), (Vector2{52, 52}));
    EXPECT_TRUE(window.Get<engine::Image>("Thing").takesPointer);
    EXPECT_TRUE(window.Get<engine::Button>("Thing").IsEnabled());
  }

  TestWindow window;
  UIDragHandler& thing = window.Get<UIDragHandler>("Thing");
  int begun = 0, ended = 0, clicks = 0;
};

}  // namespace

TEST_F(Drag, RisesAboveAllAndGoesBack) {
  Lift();
  EXPECT_EQ(thing.gameObject->Parent(), window.canvas);
  EXPECT_EQ(window.hand.MiddleOf("Thing"), (Vector2{600, 300}));
  EXPECT_EQ(window.Get<engine::Rectangle>("Thing").Size(), (Vector2{52, 52}));  // keeps its size

  window.hand.MoveTo(window.hand.MiddleOf("Pocket"));
  window.hand.Release();
  EXPECT_EQ(window.Get<Pocket>("Pocket").drops, 1);
  EXPECT_TRUE(thing.isDropped);
  EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
  ExpectInItsSlot();
  EXPECT_EQ(begun, 1);
  EXPECT_EQ(ended, 1);

  Lift();
  EXPECT_FALSE(thing.isDropped);
}

TEST(DragOnTheScreen, AWindowFollowsItsTitleBarAndGoesBack) {
  TestWindow window(R"({ "name": "Map", "anchor": "top-left", "margins": 20, "size": [300, 200], "children": [
    { "name": "Bar", "anchor": "top-stretch", "size": [0, 30], "Image": {}, "UIDragHandler": { "rootTransform": "#Map" } } ] })");
  const Vector2 place = window.hand.MiddleOf("Map");
  window.hand.MoveTo(window.hand.MiddleOf("Bar"));
  window.hand.Grab();
  window.hand.MoveTo(window.hand.MiddleOf("Bar") + Vector2{200, -100});
  EXPECT_EQ(window.hand.MiddleOf("Map"), place + (Vector2{200, -100}));
  window.hand.Release();
  window.Frame();
  EXPECT_EQ(window.hand.MiddleOf("Map"), place);
}

// The icon at the end of a long row stays under the pointer, so that it lands where the player sees it.
TEST_F(Drag, HangsWhereItWasPressed) {
  const Vector2 corner = window.hand.MiddleOf("Thing") + Vector2{-20, 16};
  window.hand.MoveTo(corner);
  window.hand.Grab();
  window.hand.MoveTo({600, 300});
  window.Frame();
  EXPECT_EQ(window.hand.MiddleOf("Thing"), (Vector2{620, 284}));
  EXPECT_EQ(window.hand.MiddleOf("Number"), (Vector2{620, 284}));
  window.hand.Release();
  ExpectInItsSlot();
}

// A very quick drag must not drop or take off an item.
TEST_F(Drag, WhatIsLiftedAndLetGoWithinOneFrameIsBackInItsSlot) {
  const Vector2 from = window.hand.MiddleOf("Thing");
  window.hand.MoveTo(from);
  window.hand.Grab();
  window.Shared<engine::Input>().Feed(engine::PointerMoved{from + Vector2{14, 4}, {14, 4}});
  window.hand.Release();
  EXPECT_EQ(begun, 1);
  EXPECT_TRUE(thing.isDropped);
  ExpectInItsSlot();
}

TEST_F(Drag, ASwipeAlongTheListScrollsIt) {
  using enum UIDragHandler::ScrollRectAllowing;
  const struct {
    UIDragHandler::ScrollRectAllowing allowing;
    Vector2 way;
    bool scrolls;
  } swipes[] = {{AllowVerticalScrolling, {2, 20}, true},    {AllowVerticalScrolling, {20, 2}, false},
                {AllowVerticalScrolling, {20, 20}, false},  {AllowHorizontalScrolling, {20, 2}, true},
                {AllowHorizontalScrolling, {2, 20}, false}, {None, {2, 20}, false}};
  auto& list = window.Get<engine::ScrollView>("Bag");
  for (const auto& [allowing, way, scrolls] : swipes) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(allowing) << " " << way.x << " " << way.y);
    begun = 0;
    thing.scrollRectAllowing = allowing;
    list.SetVerticalPosition(1);
    window.Frame();
    window.hand.Drag("Thing", way, 1);
    EXPECT_EQ(begun, scrolls ? 0 : 1);
    EXPECT_EQ(list.VerticalPosition() < 1, scrolls);
    EXPECT_FALSE(thing.IsScrolling());
  }
  EXPECT_EQ(clicks, 0);
  window.hand.Click("Thing");
  EXPECT_EQ(clicks, 1);
}

TEST_F(Drag, ASecondFingerDoesNotPullAtIt) {
  using enum engine::TouchPhase;
  const Vector2 start = window.hand.MiddleOf("Thing");
  window.hand.Finger(1, Began, start);
  window.hand.Finger(2, Began, start + Vector2{10, 0});
  window.hand.Finger(1, Moved, {600, 300});
  window.hand.Finger(2, Moved, {200, 500});
  EXPECT_EQ(window.hand.MiddleOf("Thing"), (Vector2{600, 300}));
  window.hand.Finger(2, Ended, {200, 500});
  EXPECT_EQ(ended, 0);
  window.hand.Finger(1, Ended, {600, 300});
  EXPECT_EQ(ended, 1);
  ExpectInItsSlot();
}

TEST_F(Drag, EndsWhenItOrItsWindowIsHidden) {
  for (GameObject* hidden : {thing.gameObject, window.canvas, window.Get<engine::ScrollView>("Bag").gameObject}) {
    Lift();
    ended = 0;
    hidden->SetActive(false);
    EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
    EXPECT_TRUE(thing.isDropped);  // or it would count as dropped on the ground
    hidden->SetActive(true);
    window.hand.MoveTo(window.hand.MiddleOf("Pocket"));
    window.hand.Release();
    EXPECT_EQ(window.Get<Pocket>("Pocket").drops, 0);
    EXPECT_EQ(ended, 1);
    ExpectInItsSlot();
  }
}

TEST_F(Drag, IsNotForTheRightButton) {
  window.hand.MoveTo(window.hand.MiddleOf("Thing"));
  window.hand.Press(1);
  window.hand.MoveTo({600, 300});
  EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
  window.hand.Release(1);
}

// The list changes while one of its entries is dragged: the 2 of 1, 2, 3.
TEST(DragInAList, GoesOnWithItsRecordAndEndsWithIt) {
  TestWindow window(R"({ "name": "Bag", "anchor": "left", "size": [300, 600],
      "UIList": { "uiPrefab": "#Row", "uiContainer": "#Rows" }, "children": [
        { "name": "Row", "active": false, "size": [200, 40], "Image": {}, "UIDragHandler": {} },
        { "name": "Rows", "anchor": "stretch", "column": [] } ] })");
  std::map<int, GameObject*> rows;
  const auto fill = [&](std::vector<int> numbers) {
    rows.clear();
    window.Get<UIList>("Bag").Generate(numbers, [&](int, int number, GameObject& row) { rows[number] = &row; });
    window.Frame();
  };
  const auto expectInOrder = [&](std::vector<int> numbers) {
    for (size_t i = 1; i < numbers.size(); ++i)
      EXPECT_GT(Hand::MiddleOf(*rows[numbers[i - 1]]).y, Hand::MiddleOf(*rows[numbers[i]]).y) << numbers[i];
  };
  fill({1, 2, 3});
  const GameObject* dragged = rows[2];
  window.hand.MoveTo(Hand::MiddleOf(*dragged));
  window.hand.Grab();
  window.hand.MoveTo({600, 300});
  fill({5, 1, 3, 2, 4});
  EXPECT_EQ(rows[2], dragged);
  EXPECT_EQ(Hand::MiddleOf(*dragged), (Vector2{600, 300}));
  window.hand.Release();
  window.Frame();
  expectInOrder({5, 1, 3, 2, 4});

  window.hand.MoveTo(Hand::MiddleOf(*dragged));
  window.hand.Grab();
  window.hand.MoveTo({600, 300});
  fill({1, 3});
  EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
  window.hand.Release();
  fill({1, 2, 3, 4, 5});
  expectInOrder({1, 2, 3, 4, 5});
}

TEST_F(Drag, EndsWhenSomethingOfItIsDestroyed) {
  Lift();
  engine::Destroy(*thing.gameObject->Parent());  // the whole window
  EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
  window.hand.Release();
}

TEST_F(Drag, GoesWithThePlaceItCameFrom) {
  Lift();
  engine::Destroy(*window.Get<engine::Rectangle>("Place").gameObject);
  window.hand.MoveTo({700, 300});
  window.hand.Release();
  EXPECT_FALSE(window.scenes.FindByName("Thing"));
}
