#include "engine/ui/Control.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/ImmediatePass.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/kit/Picture.h"
#include "tests/kit/TestWindow.h"
#include "tests/kit/TinyServer.h"

using namespace engine;
using testing::ElementsAre;

TEST(ControlTest, AButtonIsPressedByMouseFingerAndKeysWhileItMayBe) {
  TestWindow window(R"({ "name": "Go", "template": "ui/Button", "size": [120, 44], "text": "Go" })");
  auto& button = window.Get<Button>("Go");
  int clicks = 0;
  button.onClick.Add(nullptr, [&] { ++clicks; });
  window.hand.Click("Go");
  window.hand.Click("Go", 1);
  EXPECT_EQ(clicks, 1) << "the right button doesn't press it";
  window.hand.Key(KeyCode::Return);
  EXPECT_EQ(clicks, 2) << "it is selected by now";
  Pointers::Current().navigation = false;
  window.hand.Key(KeyCode::Space);
  EXPECT_EQ(clicks, 2) << "keys belong to the game now";
  window.hand.MoveTo(window.hand.MiddleOf("Go"));
  window.hand.Grab();
  window.hand.MoveTo({10, 10});
  window.hand.Release();
  EXPECT_EQ(clicks, 2) << "let go beside it";
  window.hand.MoveTo(window.hand.MiddleOf("Go"));
  const Picture usable = Picture::Of(window);
  button.SetInteractable(false);
  window.hand.Click("Go");
  EXPECT_EQ(clicks, 2);
  EXPECT_TRUE(Picture::Of(window).pixels != usable.pixels) << "and looks disabled";
}

TEST(ControlTest, TheOneGoingOffReportsBeforeTheOneGoingOn) {
  TestWindow window(R"({ "name": "Tabs", "template": "ui/Tabs", "size": [400, 40], "children": [
      { "name": "A", "template": "ui/Tab", "group": "#Tabs", "isOn": true }, { "name": "B", "template": "ui/Tab", "group": "#Tabs" } ] })");
  std::vector<std::string> told;
  for (const char* name : {"A", "B"})
    window.Get<Toggle>(name).onValueChanged.Add(
        nullptr, [&told, name](bool on) { told.push_back(Str(name, on ? " on" : " off")); });
  window.hand.Click("B");
  window.hand.Click("B");
  EXPECT_THAT(std::exchange(told, {}), ElementsAre("A off", "B on")) << "one of them stays on";
  EXPECT_TRUE(window.Get<Toggle>("B").mark->IsActive() && !window.Get<Toggle>("A").mark->IsActive());
  window.Get<Toggle>("A").SetOnSilently(true);
  EXPECT_TRUE(told.empty());
  EXPECT_FALSE(window.Get<Toggle>("B").IsOn());
  window.Get<Toggle>("A").SetOn(true);
  EXPECT_TRUE(told.empty()) << "an equal write is none";
  window.Get<Toggle>("A").gameObject->SetActive(false);
  window.hand.Click("B");
  EXPECT_FALSE(window.Get<Toggle>("A").IsOn()) << "its page would stay open";
}

TEST(ControlTest, ASliderKeepsItsValueBetweenItsEnds) {
  TestWindow window(R"({ "name": "Volume", "template": "ui/Slider", "size": [232, 32] })");
  auto& slider = window.Get<Slider>("Volume");
  std::vector<float> told;
  slider.onValueChanged.Add(nullptr, [&](float value) { told.push_back(value); });
  slider.SetMaximum(200);
  slider.SetValue(160);
  slider.SetValue(160);
  slider.SetValue(900);
  slider.SetMaximum(50);
  slider.SetValueSilently(20);
  EXPECT_THAT(std::exchange(told, {}), ElementsAre(160, 200, 50));
  slider.wholeNumbers = true;
  window.Frame();
  window.hand.Drag("Volume", {500, 0});
  EXPECT_EQ(slider.Value(), 50);
  window.hand.Click("Volume");
  EXPECT_EQ(slider.Value(), 25);
  window.hand.Key(KeyCode::LeftArrow);
  EXPECT_EQ(slider.Value(), 24);
  slider.SetValue(7.6f);
  EXPECT_EQ(slider.Value(), 8);
  slider.SetValue(0);
  window.Frame();
  EXPECT_LT(Hand::MiddleOf(*slider.knob->gameObject).x, window.hand.MiddleOf("Volume").x - 50);
  const auto& filled = window.Get<Rectangle>("Filled");
  EXPECT_LE(filled.transform->TransformPoint({filled.Area().x + filled.Area().width, 0}).x,
            Hand::MiddleOf(*slider.knob->gameObject).x + 1)
      << "nothing is filled beyond the knob";
}

TEST(ControlTest, ADropdownOffersItsOptionsAndClosesBesideThem) {
  TestWindow window(R"({ "name": "Race", "template": "ui/Dropdown", "size": [200, 40], "position": [0, 60],
      "Dropdown": { "longest": 80 }, "options": [ { "text": "Human" }, { "text": "Elf", "image": "art/textures/check_mark" }, { "text": "Dwarf" } ] })");
  auto& dropdown = window.Get<Dropdown>("Race");
  std::vector<int32_t> told;
  dropdown.onValueChanged.Add(nullptr, [&](int32_t value) { told.push_back(value); });
  EXPECT_EQ(dropdown.label->GetText(), "Human");
  window.hand.Click("Race");
  ASSERT_TRUE(dropdown.IsOpen());
  const auto items = window.canvas->GetComponentsInChildren<DropdownItem>();
  ASSERT_EQ(items.size(), 3u);
  for (const size_t selected : {1, 2, 2}) {
    window.hand.Key(KeyCode::DownArrow);
    EXPECT_EQ(Pointers::Current().Selected(), items[selected]->gameObject);
  }
  const Rectangle& view = *items[2]->gameObject->GetComponentInParent<ScrollView>()->content->Parent();
  EXPECT_TRUE(view.Contains(Hand::MiddleOf(*items[2]->gameObject))) << "keys scroll a long list";
  window.hand.Click(Hand::MiddleOf(*items[1]->gameObject));
  EXPECT_FALSE(dropdown.IsOpen());
  EXPECT_EQ(dropdown.label->GetText(), "Elf");
  EXPECT_TRUE(dropdown.icon->gameObject->IsActiveInHierarchy());
  window.hand.Click("Race");
  window.hand.Click(Vector2{5, 5});
  EXPECT_FALSE(dropdown.IsOpen());
  window.hand.Click("Race");
  window.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(dropdown.IsOpen());
  EXPECT_FALSE(window.Shared<Input>().IsPressed(KeyCode::Escape)) << "the window around it stays open";
  dropdown.SetValue(7);
  EXPECT_THAT(told, ElementsAre(1, 2)) << "kept within the options";
  dropdown.SetOptions(std::nullopt);
  window.hand.Click("Race");
  EXPECT_FALSE(dropdown.IsOpen()) << "there is nothing to choose";
}

TEST(ControlTest, KeysWalkThroughTheControls) {
  TestWindow window(
      R"({ "size": [300, 200], "gap": 8, "column": [ { "name": "A", "template": "ui/Button" }, { "name": "B", "template": "ui/Button" },
      { "name": "C", "template": "ui/Button", "interactable": false }, { "name": "D", "template": "ui/Button" } ] })");
  const auto selected = [&] { return Pointers::Current().Selected() ? Pointers::Current().Selected()->name : "none"; };
  window.hand.Key(KeyCode::DownArrow);
  EXPECT_EQ(selected(), "none") << "arrows steer the figure until something is selected";
  window.hand.Key(KeyCode::Tab);
  EXPECT_EQ(selected(), "A");
  window.hand.Key(KeyCode::DownArrow);
  window.hand.Key(KeyCode::DownArrow);
  EXPECT_EQ(selected(), "D") << "C can't be used";
  window.hand.Key(KeyCode::Tab);
  EXPECT_EQ(selected(), "A");
  window.hand.Key(KeyCode::Tab, KeyCode::LeftShift);
  EXPECT_EQ(selected(), "D");
  window.Get<Button>("D").gameObject->SetActive(false);
  EXPECT_EQ(selected(), "none");
}

TEST(ControlTest, AFilledPictureShowsItsPart) {
  TestWindow window(R"({ "name": "Bar", "size": [100, 100], "Image": { "color": "#ff0000", "fill": 0.25 } })");
  auto& bar = window.Get<Image>("Bar");
  const auto isRed = [&](int x, int y) { return Picture::Of(window).At(590 + x, 310 + y).r > 0.99f; };
  EXPECT_TRUE(isRed(24, 50) && !isRed(26, 50));
  bar.fillFrom = FillFrom::Clockwise;
  bar.SetFill(0.3f);
  window.Frame();
  EXPECT_TRUE(isRed(90, 90) && isRed(95, 45) && !isRed(60, 10) && !isRed(10, 90));
  bar.SetFill(7);
  window.Frame();
  EXPECT_TRUE(isRed(1, 1) && isRed(98, 98)) << "more than all is all";
}

TEST(ControlTest, GroupsFadeAllBelowThemAndHigherCanvasesLieOnTop) {
  TestWindow window(
      R"({ "alpha": 0.5, "size": [100, 100], "children": [ { "alpha": 0.5, "size": [100, 100], "children": [ { "color": "white", "size": [100, 100] } ] } ] })");
  const Color ground = Picture(1, 1).pixels[0];
  EXPECT_NEAR(Picture::Of(window).At(640, 360).r, ground.r + (1 - ground.r) / 4, 0.01f);
  GameObject& lower = CreateObject("Lower");
  lower.AddComponent<Canvas>().order = -1;
  auto& red = CreateObject("Red", &lower).AddComponent<Image>();
  red.Rectangle().SetSize({300, 300});
  red.SetColor({1, 0, 0, 1});
  window.Frame();
  EXPECT_NEAR(Picture::Of(window).At(640, 360).g, 0.25f, 0.01f) << "the faded one still lies over it";
}

TEST(ControlTest, ADisabledCanvasHidesWhatIsOnItWhereverItLies) {
  TestWindow window(R"({ "name": "Target", "anchor": "stretch", "Canvas": {}, "children": [
      { "name": "Box", "template": "ui/Button", "size": [200, 200] } ] })");
  const Vector2 middle = window.hand.MiddleOf("Box");
  for (GameObject* hidden : {window.Get<Canvas>("Target").gameObject, window.canvas}) {
    EXPECT_NE(Interface::Current().FrontHit(middle), nullptr);
    EXPECT_FALSE(window.Shared<InterfaceFrame>().screen.vertices.empty());
    hidden->GetComponent<Canvas>()->SetEnabled(false);
    window.Frame();
    EXPECT_EQ(Interface::Current().FrontHit(middle), nullptr);
    EXPECT_TRUE(window.Shared<InterfaceFrame>().screen.vertices.empty());
    window.hand.Key(KeyCode::Tab);
    EXPECT_EQ(Pointers::Current().Selected(), nullptr);
    hidden->GetComponent<Canvas>()->SetEnabled(true);
    window.Frame();
  }
}

TEST(ControlTest, TheImmediatePassScrollsLabelsAndCoversTheScreen) {
  TestWindow window("");
  Texture black;
  black.SetPixels(1, 1, {0, 0, 0, 128});
  Vector2 scroll{0, 1e9f};
  Interface::Current().onImmediate.Add(nullptr, [&](ImmediatePass& pass) {
    scroll = pass.BeginScroll({0, 0, pass.ScreenWidth(), 100}, scroll);
    for (int i = 0; i < 20; ++i) pass.Label(Str("line ", i), i == 19 ? Color{1, 0, 0, 1} : Color::White());
    pass.EndScroll();
    pass.Picture({0, 360, pass.ScreenWidth(), 360}, black);
  });
  window.Frames(2);
  scroll.y = 1e9f;
  window.Frame();
  const Picture shot = Picture::Of(window);
  const Color ground = Picture(1, 1).pixels[0];
  bool red = false;
  for (int y = 620; y < 640; ++y)
    for (int x = 0; x < 60; ++x) red |= shot.At(x, y).r > 0.9f && shot.At(x, y).g < 0.3f;
  EXPECT_TRUE(red) << "the last line stands at the end of the strip";
  EXPECT_NEAR(shot.At(5, 5).g, ground.g * 127 / 255, 0.01f);
  EXPECT_EQ(shot.At(5, 500), ground);
  window.hand.MoveTo({50, 700});
  window.Shared<Input>().Feed(WheelTurned{{0, 100}});
  window.Frame();
  EXPECT_EQ(scroll.y, 0);
}

TEST(ControlTest, ARawImageFetchesItsPictureAndShowsNoneWhenItCannot) {
  const LogCapture log;
  const std::string picture = *ReadFile(KALVORA_SOURCE_DIR "/assets/art/icons/sword.png");
  const TinyServer server({{"/sword", Str("HTTP/1.1 200 OK\r\nContent-Length: ", picture.size(), "\r\n\r\n", picture)},
                           {"/rubbish", "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello"}});
  TestWindow window(R"({ "name": "Face", "size": [64, 64], "RawImage": { "texture": "art/textures/slot_selected" } })");
  auto& face = window.Get<RawImage>("Face");
  const auto waitFor = [&](const std::function<bool()>& done) {
    for (int i = 0; i < 2000 && !done(); ++i) {
      window.Frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return done();
  };
  face.SetAddress(server.root + "/rubbish");
  EXPECT_TRUE(waitFor([&] { return log.Has("no picture came from"); }));
  EXPECT_EQ(face.Shown(), nullptr) << "the one before was of something else";
  face.SetAddress(server.root + "/sword");
  EXPECT_TRUE(waitFor([&] { return face.Shown() != nullptr; }));
  EXPECT_EQ(face.Shown()->Width(), 64);
  window.Frame();
  EXPECT_EQ(window.Shared<InterfaceFrame>().screen.commands.back().texture, face.Shown());
  EXPECT_EQ(Instantiate(*face.gameObject).GetComponent<RawImage>()->Shown(), nullptr) << "it would outlive it";
  face.SetAddress("");
  EXPECT_EQ(face.Shown(), nullptr);
  face.gameObject->SetActive(false);
  face.SetAddress(server.root + "/sword");
  face.gameObject->SetActive(true);
  EXPECT_TRUE(waitFor([&] { return face.Shown() != nullptr; })) << "the same once more";
}

TEST(ControlTest, TheGalleryOfAllPartsLoadsWithoutAMistake) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  const auto* gallery = app.assets.Load<GameObject>("ui/Gallery");
  ASSERT_TRUE(gallery);
  Instantiate(*gallery, {.active = true});
  app.Frames(2);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
  EXPECT_EQ(app.Shared<InterfaceFrame>().screen.commands.size(), 1u);
}
