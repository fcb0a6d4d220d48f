#include <gtest/gtest.h>

#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScreenSafeArea.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tests/kit/TestWindow.h"

using namespace engine;

namespace {
// An element's place on the screen, from the lower left corner, in whole pixels.
Rect Place(const TestWindow& window, const std::string& name) {
  const auto& rectangle = window.Get<Rectangle>(name);
  const Rect area = rectangle.Area();
  const Vector3 low = rectangle.transform->TransformPoint({area.x, area.y}),
                high = rectangle.transform->TransformPoint({area.x + area.width, area.y + area.height});
  return {std::round(low.x), std::round(low.y), std::round(high.x - low.x), std::round(high.y - low.y)};
}
}  // namespace

namespace engine {
void PrintTo(const Rect& r, std::ostream* out) { *out << r.x << ", " << r.y << ", " << r.width << " x " << r.height; }
}  // namespace engine

TEST(LayoutTest, AnchorsHoldAtCornersAndEdges) {
  const struct {
    const char* settings;
    Rect place;  // on a screen of 1280 x 720
  } cases[] = {
      {R"("size": [100, 50])", {590, 335, 100, 50}},
      {R"("size": [100, 50], "anchor": "top-left", "margins": 10)", {10, 660, 100, 50}},
      {R"("size": [100, 50], "anchor": "bottom-right", "margins": [0, 0, 30, 20])", {1150, 20, 100, 50}},
      {R"("size": [100, 50], "anchor": "right", "position": [-5, 7])", {1175, 342, 100, 50}},
      {R"("anchor": "stretch", "margins": [10, 20, 30, 40])", {10, 40, 1240, 660}},
      {R"("size": [0, 50], "anchor": "top-stretch", "margins": [100, 8])", {100, 662, 1080, 50}},
      {R"("size": [100, 50], "anchor": [0.25, 0.25, 0.25, 0.25])", {270, 155, 100, 50}},
      {R"("size": [100, 50], "pivot": [0, 0])", {640, 360, 100, 50}},
      {R"("sprite": "art/textures/panel")", {608, 328, 64, 64}},  // without a size, it gets that of its picture
  };
  for (const auto& [settings, place] : cases) {
    TestWindow window(Str(R"({ "name": "A", )", settings, "}"));
    EXPECT_EQ(Place(window, "A"), place) << settings;
  }
}

TEST(LayoutTest, EverythingGrowsWithTheScreen) {
  TestWindow window(R"({ "name": "A", "size": [100, 50], "anchor": "top-right" })");
  window.Shared<Input>().Feed(WindowResized{2560, 1440});
  window.Frame();
  EXPECT_EQ(Place(window, "A"), (Rect{2360, 1340, 200, 100}));
  window.Shared<Input>().Feed(WindowResized{1280, 1440});  // higher: the width decides
  window.Frame();
  EXPECT_EQ(Place(window, "A"), (Rect{1180, 1390, 100, 50}));
}

TEST(LayoutTest, GroupsPlaceTheirChildren) {
  TestWindow window(
      R"({ "name": "Box", "size": [300, 0], "padding": [10, 5], "gap": 4, "anchor": "bottom-left", "column": [
      { "name": "Line", "gap": 10, "align": "MiddleLeft", "row": [
          { "name": "Icon", "size": [40, 40] }, { "name": "Rest", "grow": 1 }, { "name": "Small", "size": [20, 20] } ] },
      { "name": "Hidden", "size": [0, 500], "active": false },
      { "name": "Cells", "cell": [50, 30], "gap": 5, "align": "UpperCenter", "grid": [
          { "name": "C1" }, { "name": "C2" }, { "name": "C3" }, { "name": "C4" }, { "name": "C5" }, { "name": "C6" } ] } ] })");
  EXPECT_EQ(Place(window, "Box"), (Rect{0, 0, 300, 10 + 40 + 4 + 65})) << "as high as what is inside";
  EXPECT_EQ(Place(window, "Icon"), (Rect{10, 74, 40, 40}));
  EXPECT_EQ(Place(window, "Rest"), (Rect{60, 74, 200, 40}));
  EXPECT_EQ(Place(window, "Small"), (Rect{270, 84, 20, 20}));
  EXPECT_EQ(Place(window, "C5"), (Rect{15 + 220, 40, 50, 30}));
  EXPECT_EQ(Place(window, "C6"), (Rect{15, 5, 50, 30}));

  window.Get<Rectangle>("Hidden").gameObject->SetActive(true);
  window.Get<Rectangle>("Cells").gameObject->transform.SetLocalPosition({0, 0, 0});
  window.Get<Rectangle>("Cells").gameObject->SetSiblingIndex(0);
  window.Frame();
  EXPECT_EQ(Place(window, "Box").height, 10 + 40 + 4 + 65 + 4 + 500);
  EXPECT_EQ(Place(window, "C1").y, Place(window, "Box").height - 5 - 30)
      << "the order of siblings is the order on the screen";
  Destroy(*window.Get<Rectangle>("Hidden").gameObject);
  window.Frame();
  EXPECT_EQ(Place(window, "Box").height, 10 + 40 + 4 + 65);
  window.Get<Rectangle>("Icon").gameObject->SetParent(window.Get<Rectangle>("Box").gameObject->Parent());
  window.Frame();
  EXPECT_EQ(Place(window, "Rest").width, 250) << "what leaves makes room for the others";
}

TEST(LayoutTest, AListThatNobodyCanScrollCutsNoEntry) {
  const auto heightOf = [](const char* limit) {
    TestWindow window(Str(
        R"({ "name": "Seen", "size": [100, 0], "LimitedColumn": { "endsWithEntry": true, "highest": )", limit, R"( },
      "children": [ { "gap": 4, "column": [ { "size": [0, 40] }, { "size": [0, 40] }, { "size": [0, 40] } ] } ] })"));
    return Place(window, "Seen").height;
  };
  EXPECT_EQ(heightOf("200"), 128);
  EXPECT_EQ(heightOf("112"), 84);
  EXPECT_EQ(heightOf("30"), 30) << "one that is too high by itself";
}

TEST(LayoutTest, AListStaysScrolledWhenSomethingInItChanges) {
  TestWindow window(R"({ "name": "List", "size": [100, 0], "ScrollView": { "content": "#Entries" }, "column": [
      { "LimitedColumn": { "highest": 100 }, "Mask": {}, "children": [ { "name": "Entries", "column": [
        { "size": [0, 80] }, { "name": "Changing", "size": [0, 80] }, { "name": "Last", "size": [0, 80] } ] } ] } ] })");
  window.Get<ScrollView>("List").SetVerticalPosition(0.5f);
  const float before = Place(window, "Last").y;
  window.Get<Rectangle>("Changing").SetSize({0, 90});
  window.Frame();
  EXPECT_EQ(Place(window, "Last").y, before - 10);
}

TEST(LayoutTest, AGridForRightThumbsBeginsInTheLowerRightCorner) {
  TestWindow window(
      R"({ "anchor": "bottom-left", "columns": 2, "cell": [50, 30], "gap": 5, "align": "LowerRight", "grid": [
      { "name": "C1" }, { "name": "C2" }, { "name": "C3" } ] })");
  EXPECT_EQ(Place(window, "C1"), (Rect{55, 0, 50, 30}));
  EXPECT_EQ(Place(window, "C2"), (Rect{0, 0, 50, 30}));
  EXPECT_EQ(Place(window, "C3"), (Rect{55, 35, 50, 30}));
}

// A phone's corners are round, and a camera looks out of one end.
TEST(LayoutTest, WidgetsKeepOffTheEndsOfLongPhones) {
  TestWindow window(R"({ "name": "A", "size": [100, 50], "anchor": "bottom-left" })");
  window.canvas->AddComponent<ScreenSafeArea>();
  const auto leftOn = [&](int32_t width, Platform platform) {
    window.Shared<Input>().platform = platform;
    window.Shared<Input>().Feed(WindowResized{width, 720});
    window.Frame();
    return Place(window, "A").x;
  };
  EXPECT_EQ(leftOn(1280, Platform::Mobile), 0);
  EXPECT_EQ(leftOn(1560, Platform::Mobile), 47);
  EXPECT_EQ(leftOn(1600, Platform::Desktop), 0);
}

TEST(LayoutTest, TheTransformAndTheAnchoredPositionAreOne) {
  TestWindow window(
      R"({ "name": "A", "size": [100, 50], "anchor": "top-left" }, { "name": "Other", "size": [400, 400], "anchor": "bottom-left" })");
  auto& a = window.Get<Rectangle>("A");
  a.transform->SetPosition({300, 500});
  EXPECT_EQ(a.AnchoredPosition(), Vector2(300, -220));
  a.SetAnchoredPosition({20, -20});
  EXPECT_EQ(a.transform->Position(), Vector3(20, 700, 0));

  GameObject& other = *window.Get<Rectangle>("Other").gameObject;
  a.gameObject->SetParent(&other);
  window.Frame();
  EXPECT_EQ(a.transform->Position(), Vector3(20, 700, 0)) << "it stays where it was on the screen";
  EXPECT_EQ(a.AnchoredPosition(), Vector2(20, 300));
  a.gameObject->SetParent(window.canvas);
  a.transform->SetLocalPosition({0, 0, 0});
  window.Frame();
  EXPECT_EQ(a.transform->Position(), Vector3(640, 360, 0));

  Rectangle& copy = Instantiate(a, {.parent = &other, .worldPose = false});
  window.Frame();
  EXPECT_EQ(copy.AnchoredPosition(), a.AnchoredPosition()) << "a copy stands at the same distance from its anchor";
}

TEST(LayoutTest, NothingIsDrawnAnewWhileNothingChanges) {
  TestWindow window(
      R"({ "name": "Words", "text": "abc" }, { "name": "Box", "sprite": "art/textures/panel", "position": [200, 0] })");
  const DrawList& list = window.Shared<InterfaceFrame>().screen;
  window.Frame();
  const uint32_t version = list.version;
  window.Get<Text>("Words").SetText("abc");
  window.Get<Image>("Box").SetColor(Color::White());
  window.Get<Rectangle>("Box").SetAnchoredPosition({200, 0});
  window.Frames(3);
  EXPECT_EQ(list.version, version + 1) << "the first colour is a change, equal writes aren't";
  window.Get<Rectangle>("Box").transform->SetLocalScale({2, 2, 2});
  window.Frame();
  EXPECT_EQ(list.version, version + 2);
  EXPECT_EQ(list.commands.size(), 1u) << "one draw call for everything";
}

TEST(LayoutTest, AWindowThatEndsInThisFrameIsNotLaidOutAnyMore) {
  TestWindow window(R"({ "name": "Box", "sprite": "art/textures/panel" })");
  Destroy(*window.canvas);
  Interface::Current().ForceLayout();
  EXPECT_EQ(Interface::Current().FrontHit({640, 360}), nullptr);
  window.Frame();
}
