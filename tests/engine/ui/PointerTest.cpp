#include "engine/ui/Pointers.h"

#include <gtest/gtest.h>

#include "engine/physics/Colliders3D.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "tests/kit/TestWindow.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::vector<std::string> told;

// Notes all pointer events that it gets.
class Ear : public Described<Ear, Component>,
            public virtual IPointerEnter,
            public virtual IPointerLeave,
            public virtual IPointerDown,
            public virtual IPointerUp,
            public virtual IPointerClick,
            public virtual IBeginDrag,
            public virtual IDrag,
            public virtual IEndDrag,
            public virtual IDrop {
 public:
  void Note(const char* what) { told.push_back(Name() + " " + what); }
  void OnPointerEnter(const PointerEvent&) override { Note("enter"); }
  void OnPointerLeave(const PointerEvent&) override { Note("leave"); }
  void OnPointerDown(const PointerEvent&) override { Note("down"); }
  void OnPointerUp(const PointerEvent&) override { Note("up"); }
  void OnPointerClick(const PointerEvent& event) override {
    Note(event.clicks == 2 ? "double click" : event.button == 1 ? "right click" : "click");
  }
  void OnBeginDrag(const PointerEvent&) override { Note("begin"); }
  void OnDrag(const PointerEvent&) override { Note("drag"); }
  void OnEndDrag(const PointerEvent&) override { Note("end"); }
  void OnDrop(const PointerEvent& event) override { told.push_back(Name() + " gets " + event.dragged->name); }
};
// Hears no clicks, as the stick that a thumb holds.
struct Stick : Described<Stick, Component>, virtual IPointerDown {
  void OnPointerDown(const PointerEvent&) override { told.push_back("held"); }
};
const Register<Ear, Stick> registered;

std::vector<std::string> Told() { return std::exchange(told, {}); }

constexpr const char* TWO = R"({ "name": "A", "Image": {}, "Ear": {}, "size": [100, 100], "position": [-200, 0] },
                               { "name": "B", "Image": {}, "Ear": {}, "size": [100, 100], "position": [200, 0] })";

}  // namespace

TEST(PointerTest, TellsEachPressInItsOrder) {
  TestWindow window(TWO);
  Told();
  window.hand.Click("A");
  EXPECT_THAT(Told(), ElementsAre("A enter", "A down", "A up", "A click"));
  window.hand.Click("A");
  EXPECT_THAT(Told(), ElementsAre("A down", "A up", "A double click"));
  window.hand.Click("A", 1);
  EXPECT_THAT(Told(), ElementsAre("A down", "A up", "A right click"));
  window.hand.MoveTo({5, 5});
  EXPECT_THAT(Told(), ElementsAre("A leave"));
}

TEST(PointerTest, ADragStaysWithItsSourceAndTheDropComesBeforeItsEnd) {
  TestWindow window(TWO);
  Told();
  window.hand.Drag("A", {400, 0}, 2);
  EXPECT_THAT(Told(), ElementsAre("A enter", "A down", "A leave", "A begin", "A drag", "B enter", "A drag", "A up",
                                  "B gets A", "A end"));
}

TEST(PointerTest, AQuickHandDragsAlsoWhenItRestsBeforeItLetsGo) {
  TestWindow window(TWO);
  const Vector2 edge = window.hand.MiddleOf("A") + Vector2{40, 0};
  for (const auto& [to, rest] : {std::pair(window.hand.MiddleOf("B"), 0.0), {edge + Vector2{30, 0}, 0.3}}) {
    window.hand.MoveTo(edge);
    window.hand.Press();
    window.hand.MoveTo(to);
    window.Seconds(rest);
    window.hand.Release();
    EXPECT_THAT(Told(), testing::Contains("A end")) << rest;
  }
}

TEST(PointerTest, AFingerDoesWhatAMouseDoes) {
  TestWindow window(TWO);
  Told();
  window.hand.Finger(7, TouchPhase::Began, window.hand.MiddleOf("B"));
  window.hand.Finger(7, TouchPhase::Ended, window.hand.MiddleOf("B"));
  EXPECT_THAT(Told(), ElementsAre("B enter", "B down", "B up", "B click", "B leave"));

  window.Shared<Input>().Feed(WindowResized{1280, 720, 400});  // on phones, a tap may move a little
  window.hand.Finger(8, TouchPhase::Began, window.hand.MiddleOf("B"));
  window.hand.Finger(8, TouchPhase::Moved, window.hand.MiddleOf("B") + Vector2{15, 0});
  window.hand.Finger(8, TouchPhase::Ended, window.hand.MiddleOf("B") + Vector2{15, 0});
  EXPECT_THAT(Told(), ElementsAre("B enter", "B down", "B up", "B double click", "B leave"));
}

TEST(PointerTest, AFingerLetsGoAlthoughAnotherComesDownInTheSameFrame) {
  TestWindow window(TWO);
  Told();
  window.hand.Finger(7, TouchPhase::Began, window.hand.MiddleOf("B"));
  window.Shared<Input>().Feed(FingerTouched{7, TouchPhase::Ended, window.hand.MiddleOf("B")});
  window.hand.Finger(7, TouchPhase::Began, window.hand.MiddleOf("A"));  // phones use its number again
  window.hand.Finger(7, TouchPhase::Ended, window.hand.MiddleOf("A"));
  window.Frame();
  EXPECT_THAT(Told(), ElementsAre("B enter", "B down", "B up", "B click", "B leave", "A enter", "A down", "A up",
                                  "A click", "A leave"));
}

TEST(PointerTest, AFingerMeansTheNearestControlOfItsWindow) {
  TestWindow window(R"({ "name": "Behind", "Image": {}, "Button": {}, "size": [100, 100], "position": [-240, 0] },
    { "name": "Window", "Image": {}, "size": [400, 200], "children": [
      { "name": "A", "Image": {}, "Button": {}, "Ear": {}, "size": [60, 40], "position": [-40, 0] },
      { "name": "B", "Image": {}, "Button": {}, "Ear": {}, "size": [60, 40], "position": [36, 0] },
      { "name": "Off", "Image": {}, "Button": { "interactable": false }, "size": [60, 40], "position": [0, 70] } ] })");
  const Vector2 middle{640, 360};
  const auto tap = [&](Vector2 place) {
    window.hand.Finger(1, TouchPhase::Began, middle + place);
    const GameObject* selected = window.Shared<Pointers>().Selected();
    window.hand.Finger(1, TouchPhase::Ended, middle + place + Vector2{0, 5});
    return selected ? selected->name : "none";
  };
  struct {
    Vector2 place;
    const char* meant;
    const char* why;
  } const cases[] = {
      {{-40, 0}, "A", "on it"},
      {{-40, 29}, "A", "above it"},
      {{-7, 0}, "A", "much nearer than the other"},
      {{-2, 0}, "none", "between the two"},
      {{-40, 40}, "none", "too far away"},
      {{0, 45}, "none", "what can't be used is nobody's aim"},
      {{-195, 0}, "none", "another window's, which lies partly below"},
      {{-300, 0}, "none", "beside all windows is the world"},
  };
  for (const auto& [place, meant, why] : cases) EXPECT_EQ(tap(place), meant) << why;
  window.Seconds(0.5);
  Told();
  tap({-40, 29});
  EXPECT_THAT(Told(), testing::Contains("A click")) << "though it slid off a little";
}

TEST(PointerTest, LosingTheWindowLetsEverythingGoWithoutAClick) {
  TestWindow window(TWO);
  window.hand.MoveTo(window.hand.MiddleOf("A"));
  window.hand.Press();
  Told();
  window.Shared<Input>().Feed(WindowFocused{false});
  window.Frame();
  EXPECT_THAT(Told(), ElementsAre("A up", "A leave"));
}

TEST(PointerTest, AnotherPressEndsOneWhoseReleaseWasLost) {
  TestWindow window(TWO);
  window.hand.MoveTo(window.hand.MiddleOf("A"));
  window.hand.Grab();
  window.hand.MoveTo(window.hand.MiddleOf("B"));
  Told();
  window.hand.Press();
  EXPECT_THAT(Told(), ElementsAre("A up", "A end", "B down"));
}

TEST(PointerTest, TheSecondOfTwoQuickClicksAnswersNoQuestionThatTheFirstHasOpened) {
  TestWindow window(R"(
      { "name": "Ask", "Image": {}, "Button": {}, "size": [100, 100] },
      { "name": "Question", "active": false, "Modal": {}, "anchor": "stretch", "children": [
        { "name": "Yes", "Image": {}, "Ear": {}, "size": [100, 100] } ] })");
  GameObject& question = *window.Get<Button>("Ask").gameObject->Parent()->FindChild("Question");
  window.Get<Button>("Ask").onClick.Add(nullptr, [&] { question.SetActive(true); });
  const Vector2 place = window.hand.MiddleOf("Ask");
  window.hand.Click(place);
  ASSERT_TRUE(question.IsActive());
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("Yes enter"));
  window.Seconds(0.5);
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("Yes down", "Yes up", "Yes click"));
}

TEST(PointerTest, NorDoesItPressWhatLayBehindTheOneThatTheFirstHasAnswered) {
  TestWindow window(R"(
      { "name": "Behind", "Image": {}, "Ear": {}, "size": [100, 100] },
      { "name": "Question", "Modal": {}, "anchor": "stretch", "children": [
        { "name": "Yes", "Image": {}, "Button": {}, "size": [100, 100] } ] })");
  GameObject& question = *window.Get<Button>("Yes").gameObject->Parent();
  window.Get<Button>("Yes").onClick.Add(nullptr, [&] { question.SetActive(false); });
  const Vector2 place = window.hand.MiddleOf("Yes");
  window.hand.Click(place);
  ASSERT_FALSE(question.IsActive());
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("Behind enter"));
  window.Seconds(0.5);
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("Behind down", "Behind up", "Behind click"));
}

// On phones, buttons that open windows lie behind the crosses that close others.
TEST(PointerTest, NorWhatLayBehindAWindowThatTheFirstHasClosed) {
  TestWindow window(R"({ "name": "Open", "Image": {}, "Ear": {}, "size": [100, 100] },
                       { "name": "Close", "Image": {}, "Button": {}, "size": [100, 100] })");
  const Button& close = window.Get<Button>("Close");
  window.Get<Button>("Close").onClick.Add(nullptr, [&] { close.gameObject->SetActive(false); });
  const Vector2 place = window.hand.MiddleOf("Close");
  window.hand.Click(place);
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("Open enter"));
}

TEST(PointerTest, AlsoWhenWhatTheFirstDidTookLong) {
  TestWindow window(R"({ "name": "Open", "Image": {}, "Ear": {}, "size": [100, 100] },
                       { "name": "Close", "Image": {}, "Button": {}, "size": [100, 100] })");
  const Button& close = window.Get<Button>("Close");
  window.Get<Button>("Close").onClick.Add(nullptr, [&] { close.gameObject->SetActive(false); });
  window.hand.Click("Close");
  window.Shared<Input>().Feed(PointerButton{0, true});
  window.Frame(0.6);
  window.hand.Release();
  EXPECT_THAT(Told(), ElementsAre("Open enter"));
}

TEST(PointerTest, WhatIsHeldThereHearsOfItAtOnce) {
  TestWindow window(R"({ "name": "Below", "Image": {}, "Stick": {}, "size": [100, 100] },
                       { "name": "Close", "Image": {}, "Button": {}, "size": [100, 100] })");
  const Button& close = window.Get<Button>("Close");
  window.Get<Button>("Close").onClick.Add(nullptr, [&] { close.gameObject->SetActive(false); });
  const Vector2 place = window.hand.MiddleOf("Close");
  window.hand.Click(place);
  window.hand.Click(place);
  EXPECT_THAT(Told(), ElementsAre("held"));
}

TEST(PointerTest, TwoTapsOfAFingerAreAFewMillimetresApart) {
  TestWindow window(R"({ "name": "A", "Image": {}, "Ear": {}, "size": [100, 100], "position": [-50, 0] },
                       { "name": "B", "Image": {}, "Ear": {}, "size": [100, 100], "position": [50, 0] })");
  window.Shared<Input>().Feed(WindowResized{1280, 720, 400});
  const Vector2 border = (window.hand.MiddleOf("A") + window.hand.MiddleOf("B")) / 2;
  const auto tap = [&](float aside) {
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
      window.hand.Finger(1, phase, border + Vector2{aside, 0});
    return Told();
  };
  tap(-60);
  EXPECT_THAT(tap(-20), testing::Contains("A double click"));
  EXPECT_THAT(tap(20), testing::Contains("B click")) << "A is still there, so B is meant";
  window.Get<Ear>("B").gameObject->SetActive(false);
  EXPECT_THAT(tap(-20), testing::Not(testing::Contains("A click")));
}

TEST(PointerTest, HitsAreFrontFirstAndOnlyWhatIsSeenAndWantsThem) {
  TestWindow window(R"({ "name": "Back", "Image": {}, "size": [300, 300], "children": [
      { "name": "Mask", "Mask": {}, "size": [100, 100], "children": [ { "name": "Inner", "Image": {}, "size": [200, 200] } ] },
      { "name": "Faded", "GroupAlpha": { "alpha": 0 }, "Image": {}, "size": [50, 50] },
      { "name": "Words", "text": "no obstacle", "size": [50, 50] },
      { "name": "Off", "Image": {}, "size": [50, 50], "active": false } ] },
    { "name": "Turned", "Image": {}, "size": [300, 20], "rotation": [0, 0, 90], "position": [100, 0] })");
  Interface& interface = Interface::Current();
  const auto names = [&](Vector2 point) {
    std::vector<std::string> found;
    for (const GameObject* hit : interface.Hits(point)) found.push_back(hit->name);
    return found;
  };
  EXPECT_THAT(names({640, 360}), ElementsAre("Faded", "Inner", "Back"));
  EXPECT_THAT(names({640 + 60, 360}), ElementsAre("Back")) << "the mask hides the rest of Inner";
  EXPECT_THAT(names({740, 360 + 140}), ElementsAre("Turned", "Back"));
  window.Get<Image>("Faded").takesPointer = false;
  EXPECT_EQ(interface.FrontHit({640, 360})->name, "Inner");
}

TEST(PointerTest, OnlyAGroundToReadOnCoversWhatIsBehindIt) {
  TestWindow window(R"({ "name": "Chat", "Image": { "color": "#14100c80", "takesPointer": false }, "size": [100, 100] },
    { "name": "Veil", "Image": { "color": "#00000010" }, "size": [400, 400] },
    { "name": "Faded", "GroupAlpha": { "alpha": 0 }, "Image": {}, "size": [50, 50], "position": [-120, 0] },
    { "name": "Words", "text": "a name", "size": [50, 50], "position": [120, 0] },
    { "name": "Crosshair", "Image": {}, "size": [8, 2], "position": [120, 0] },
    { "name": "Turned", "Image": {}, "size": [300, 20], "rotation": [0, 0, 90], "position": [300, 0] },
    { "name": "Mask", "Mask": {}, "size": [20, 20], "position": [0, -200], "children": [ { "Image": {}, "size": [200, 200] } ] })");
  Interface& interface = Interface::Current();
  EXPECT_TRUE(interface.IsCovered({640, 360, 5, 5})) << "whoever takes the pointer there";
  EXPECT_TRUE(interface.IsCovered({540, 400, 60, 5})) << "the end of it";
  EXPECT_TRUE(interface.IsCovered({935, 480, 5, 5}));
  for (const Rect free :
       {Rect{640, 480, 5, 5}, {510, 340, 70, 30}, {760, 360, 5, 5}, {850, 360, 70, 5}, {655, 160, 5, 5}})
    EXPECT_FALSE(interface.IsCovered(free)) << free.x;
}

TEST(PointerTest, AListIsScrolledByItsButtonsWithoutPressingThem) {
  TestWindow window(R"({ "name": "List", "template": "ui/ScrollList", "size": [200, 100], "#Entries": { "children": [
      { "name": "First", "template": "ui/Button", "text": "1" }, { "template": "ui/Button", "text": "2" },
      { "template": "ui/Button", "text": "3" }, { "template": "ui/Button", "text": "4" } ] } })");
  int clicks = 0;
  window.Get<Button>("First").onClick.Add(nullptr, [&] { ++clicks; });
  auto& list = window.Get<ScrollView>("List");
  EXPECT_EQ(list.VerticalPosition(), 1) << "a list begins at its top";
  window.hand.Drag("First", {0, 40});
  EXPECT_EQ(clicks, 0);
  EXPECT_LT(list.VerticalPosition(), 0.8f);
  list.SetVerticalPosition(1);
  window.Frame();
  window.hand.MoveTo(window.hand.MiddleOf("First"));
  window.hand.Press();
  window.hand.MoveTo(window.hand.MiddleOf("First") + Vector2{0, 60});
  window.hand.Release();
  EXPECT_EQ(std::exchange(clicks, 0), 1) << "a quick hand is on its way while it clicks";
  EXPECT_EQ(list.VerticalPosition(), 1);
  window.hand.Wheel("List", -100);
  EXPECT_EQ(list.VerticalPosition(), 0);
  EXPECT_EQ(list.verticalBar->value, 0) << "its bar shows where it is";
  list.SetVerticalPosition(1);
  window.hand.Click("First");
  EXPECT_EQ(clicks, 1);
}

TEST(PointerTest, AListIsScrolledByItsBar) {
  TestWindow window(R"({ "name": "List", "template": "ui/ScrollList", "size": [200, 300], "#Entries": { "children": [
      { "size": [0, 5000], "Image": {} } ] } })");
  auto& list = window.Get<ScrollView>("List");
  window.hand.Drag("Knob", {0, -1000});
  EXPECT_EQ(list.VerticalPosition(), 0);
  window.hand.Click("Bar");
  EXPECT_NEAR(list.VerticalPosition(), 0.5f, 0.01f) << "beside the knob, a press brings it there";
  window.hand.Drag("Knob", {0, 50});
  const float once = list.VerticalPosition() - 0.5f;
  window.hand.Drag("Knob", {0, 50});
  EXPECT_GT(once, 0.1f);
  EXPECT_NEAR(list.VerticalPosition() - 0.5f, 2 * once, 0.01f) << "the knob stays under the hand";
}

TEST(PointerTest, AListGlidesOnUnlessTheHandHasRested) {
  TestWindow window(R"({ "name": "List", "template": "ui/ScrollList", "size": [200, 300], "#Entries": { "children": [
      { "size": [0, 5000], "Image": {} } ] } })");
  auto& list = window.Get<ScrollView>("List");
  for (const bool rests : {false, true}) {
    list.SetVerticalPosition(1);
    window.hand.MoveTo({640, 300});
    window.hand.Press();
    for (float y = 320; y <= 400; y += 20) window.hand.MoveTo({640, y});
    if (rests) window.Seconds(0.5f);
    window.hand.Release();
    const float letGo = list.VerticalPosition();
    EXPECT_LT(letGo, 1);
    window.Seconds(0.5f);
    EXPECT_EQ(list.VerticalPosition() < letGo, !rests);
  }
}

TEST(PointerTest, OfALongListOnlyWhatIsSeenIsLookedAt) {
  TestWindow window(R"({ "name": "List", "template": "ui/ScrollList", "size": [200, 140] })");
  auto& view = window.Get<ScrollView>("List");
  for (int i = 0; i < 300; ++i) {
    auto& entry = CreateObject(Str("Entry ", i), view.content->gameObject).AddComponent<Image>();
    entry.Rectangle().SetSize({0, 40});
    auto& badge = CreateObject(Str("Badge ", i), entry.gameObject).AddComponent<Image>();  // reaches above its entry
    badge.Rectangle().SetAnchor(*Anchor::Named("top"), {0, -20, 0, 0});
    badge.Rectangle().SetSize({30, 20});
  }
  window.Frame();
  EXPECT_LT(window.Shared<InterfaceFrame>().screen.vertices.size(), 400u);
  view.ScrollTo(*window.Get<Image>("Entry 150").gameObject->GetComponent<Rectangle>());
  window.Frame();
  EXPECT_EQ(Interface::Current().FrontHit(window.hand.MiddleOf("Entry 150"))->name, "Entry 150");
  const Vector2 badge = window.hand.MiddleOf("Badge 151");  // its entry is just below the visible part
  EXPECT_EQ(Interface::Current().FrontHit(badge)->name, "Badge 151");
}

TEST(PointerTest, WhatNoWindowTakesGoesToTheWorld) {
  TestWindow window(R"({ "name": "A", "Image": {}, "size": [100, 100] })");
  GameObject& stone = CreateObject("Stone");
  stone.transform.SetPosition({100, 100, 0});
  stone.AddComponent<BoxCollider>().SetSize({50, 50, 1});
  stone.AddComponent<Ear>();
  Interface::Current().lookThrough = [](Vector2 point) { return Ray{{point.x, point.y, -10}, {0, 0, 1}}; };
  Told();
  window.hand.MoveTo({100, 100});
  window.hand.Grab();
  window.hand.MoveTo({500, 100});
  window.hand.Release();
  EXPECT_THAT(Told(), ElementsAre("Stone down", "Stone begin", "Stone drag", "Stone up", "Stone end"));
  EXPECT_EQ(Interface::Current().FrontHit({100, 100}), nullptr) << "the pointer is over no window";
  window.hand.Click("A");
  EXPECT_TRUE(Told().empty());
}

TEST(PointerTest, AWindowInTheWorldIsPressedWhereItIsSeen) {
  TestWindow window("");
  GameObject& sign = CreateObject("Sign");
  sign.AddComponent<Rectangle>().SetSize({200, 100});
  sign.AddComponent<Canvas>().space = CanvasSpace::World;
  sign.transform.SetLocalScale({0.01f, 0.01f, 0.01f});
  sign.transform.SetPosition({0, 2, 5});
  sign.AddComponent<Image>();
  sign.AddComponent<Ear>();
  Interface::Current().lookThrough = [](Vector2 point) {
    return Ray{{0, 0, 0}, Vector3{(point.x - 640) / 360, (point.y - 360) / 360, 1}.Normalized()};
  };
  window.Frame();
  const DrawList& world = window.Shared<InterfaceFrame>().world;
  ASSERT_EQ(world.commands.size(), 1u);
  EXPECT_EQ(world.commands[0].center, Vector3(0, 2, 5));
  EXPECT_NEAR(world.vertices[2].x, 1, 1e-4);
  EXPECT_NEAR(world.vertices[2].y, 2.5, 1e-4);
  Told();
  window.hand.Click(Vector2{640, 360 + 360 * 2 / 5});
  EXPECT_THAT(Told(), ElementsAre("Sign enter", "Sign down", "Sign up", "Sign click"));
}
