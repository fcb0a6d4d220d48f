// After a change, only the window that contains it is drawn again.
#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Graphic.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// A box that counts how often it is painted.
class CountedBox : public Described<CountedBox, Graphic> {
 public:
  int painted = 0;

 protected:
  void Paint(Painter& painter, const Rect& area) override {
    ++painted;
    painter.Plain(area, GetColor());
  }
};

struct Windows : TestApp {
  // Adds a box of 10 x 10 units at x, to a window on the screen or in the world.
  CountedBox& Box(GameObject& parent, float x) {
    auto& box = CreateObject("Box", &parent).AddComponent<CountedBox>();
    box.Rectangle().SetSize({10, 10});
    box.transform->SetLocalPosition({x, 0, 0});
    return box;
  }
  // How often each box was painted since the last call.
  std::vector<int> Painted() {
    Frame();
    std::vector<int> counts;
    for (CountedBox* box : {&bag, &inBag, &sheet, &label}) counts.push_back(std::exchange(box->painted, 0));
    return counts;
  }
  const DrawList& Screen() { return Shared<InterfaceFrame>().screen; }

  static GameObject& Make(CanvasSpace space) {
    GameObject& canvas = CreateObject("Canvas");
    canvas.AddComponent<Canvas>().space = space;
    return canvas;
  }
  GameObject &screen = Make(CanvasSpace::Screen), &overHead = Make(CanvasSpace::World);
  CountedBox &bag = Box(screen, 0), &inBag = Box(*bag.gameObject, 20), &sheet = Box(screen, 40);
  CountedBox& label = Box(overHead, 0);
};

}  // namespace

TEST(DrawnAnew, IsOnlyTheWindowThatHasChanged) {
  Windows windows;
  windows.Frames(2);
  windows.Painted();
  const std::vector<int> none{0, 0, 0, 0}, bag{1, 1, 0, 0}, sheet{0, 0, 1, 0}, label{0, 0, 0, 1};
  const uint32_t version = windows.Screen().version;
  EXPECT_EQ(windows.Painted(), none);
  windows.overHead.transform.SetPosition({3, 0, 0});
  EXPECT_EQ(windows.Painted(), label);
  EXPECT_EQ(windows.Screen().version, version);

  windows.inBag.SetColor(Color::Black());
  EXPECT_EQ(windows.Painted(), bag);
  EXPECT_NE(windows.Screen().version, version);
  windows.sheet.transform->SetLocalPosition({50, 0, 0});
  EXPECT_EQ(windows.Painted(), sheet);
  windows.inBag.gameObject->SetActive(false);
  EXPECT_EQ(windows.Painted(), (std::vector{1, 0, 0, 0}));
  windows.screen.AddComponent<GroupAlpha>().SetAlpha(0.5f);
  EXPECT_EQ(windows.Painted(), (std::vector{1, 0, 1, 0}));
  windows.inBag.gameObject->SetActive(true);
  EXPECT_EQ(windows.Painted(), bag);
  Input::Current().Feed(WindowResized{640, 360, 0});
  windows.Frame();
  EXPECT_EQ(windows.bag.painted + windows.sheet.painted, 2);
}

TEST(DrawnAnew, AFadedObjectFadesItselfToo) {
  Windows windows;
  windows.sheet.gameObject->AddComponent<GroupAlpha>().SetAlpha(0);  // after its picture
  EXPECT_EQ(windows.Painted()[2], 0);
}

// When windows are closed, opened, moved to the front or destroyed, the draw list must still contain all of them, from
// back to front.
TEST(DrawnAnew, LeavesTheOthersInTheirPlaces) {
  Windows windows;
  const auto lefts = [&] {
    windows.Frame();
    const DrawList& list = windows.Screen();
    std::vector<int> lefts;
    for (size_t i = 0; i < list.vertices.size(); i += 4) lefts.push_back(RoundToInt(list.vertices[i].x) - 635);
    EXPECT_EQ(list.commands.size(), lefts.empty() ? 0u : 1u);
    EXPECT_TRUE(list.commands.empty() || list.commands[0].quadCount == lefts.size());
    return lefts;
  };
  EXPECT_EQ(lefts(), (std::vector{0, 20, 40}));
  windows.bag.gameObject->SetActive(false);
  EXPECT_EQ(lefts(), (std::vector{40}));
  windows.bag.gameObject->SetActive(true);
  EXPECT_EQ(lefts(), (std::vector{0, 20, 40}));
  windows.sheet.gameObject->SetSiblingIndex(0);
  EXPECT_EQ(lefts(), (std::vector{40, 0, 20}));
  Destroy(*windows.sheet.gameObject);
  EXPECT_EQ(lefts(), (std::vector{0, 20}));
  windows.screen.GetComponent<Canvas>()->SetEnabled(false);
  EXPECT_EQ(lefts(), std::vector<int>());
}
