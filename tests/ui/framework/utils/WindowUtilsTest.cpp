#include "tests/kit/Picture.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/utils/Events.h"
#include "ui/framework/utils/Fades.h"
#include "ui/framework/utils/Pages.h"
#include "ui/framework/utils/Placement.h"
#include "ui/framework/utils/Toggles.h"

using namespace Kalvora;
using engine::Image;
using engine::Toggle;

TEST(WindowUtils, LooksFollowTheirToggleOneFrameLater) {
  TestWindow window(R"(
    { "name": "Sound", "template": "ui/Toggle", "isOn": true,
      "ToggleImageSprite": { "settings": [ { "image": "#Picture", "defaultSprite": "art/icons/sword", "selectedSprite": "art/icons/potion_hp" }, {} ] },
      "ToggleGraphicColor": { "settings": [ { "graphic": "#Picture", "defaultColor": "gold", "selectedColor": "bad" }, {} ] },
      "ToggleActiveObject": { "settings": [ { "defaultObject": "#Off", "selectedObject": "#On" }, {} ] } },
    { "name": "Picture", "anchor": "top", "size": [32, 32], "Image": {} }, { "name": "Off" }, { "name": "On" },
    { "ToggleActivator": { "toggle": "#Sound", "turnOnObjects": [ "#More" ], "turnOffObjects": [ "#Less", null ] } },
    { "name": "More", "active": false }, { "name": "Less" } )");
  Image& picture = window.Get<Image>("Picture");
  const auto shown = [&](const char* name) {
    return window.scenes.FindByName(name) != nullptr && window.scenes.FindByName(name)->IsActiveInHierarchy();
  };
  const auto expect = [&](bool on) {
    EXPECT_EQ(picture.sprite, window.assets.Load<engine::Sprite>(on ? "art/icons/potion_hp" : "art/icons/sword"));
    EXPECT_EQ(picture.GetColor().r > 0.95f, on);
    EXPECT_EQ(shown("On"), on);
    EXPECT_EQ(shown("Off"), !on);
  };
  expect(true);
  GameObject& toggle = *window.Get<Toggle>("Sound").gameObject;
  toggle.SetActive(false);
  toggle.SetActive(true);
  expect(false);  // not in the same frame
  window.Frame();
  expect(true);
  window.hand.Click("Sound");
  window.Frame();
  expect(false);
  EXPECT_TRUE(shown("Less") && !shown("More"));
  window.hand.Click("Sound");
  EXPECT_TRUE(shown("More") && !shown("Less"));
}

TEST(WindowUtils, PagesAndTextsStayWithinTheirLists) {
  TestWindow window(R"(
    { "name": "Pages", "SimplePageManager": { "pages": [ "#A", "#B", "#C", null ] } },
    { "name": "A", "UIBase": {} }, { "name": "B", "UIBase": {} }, { "name": "C", "UIBase": {} },
    { "name": "Texts", "SimpleNextPreviousTextManager": { "textComponent": "#Line", "index": 1,
        "settings": [ { "text": "One" }, { "text": "Two" }, { "text": "Three", "onEnter": "#Pages.HideAll" } ] } },
    { "name": "None", "SimpleNextPreviousTextManager": {} },
    { "name": "Line", "template": "ui/Label" } )");
  auto& pages = window.Get<SimplePageManager>("Pages");
  const auto visible = [&] {
    std::string names;
    for (const auto& page : pages.pages)
      if (page && page->IsVisible()) names += page->Name();
    return names;
  };
  pages.GoTo(2);
  pages.GoTo(0);
  pages.GoBack();
  EXPECT_EQ(visible(), "A");
  for (const int index : {-1, 4}) pages.GoTo(index);
  EXPECT_EQ(visible(), "A");

  auto& texts = window.Get<SimpleNextPreviousTextManager>("Texts");
  const auto& line = window.Get<TextWrapper>("Line");
  EXPECT_EQ(line.GetText(), "Two");
  texts.Next();
  texts.Next();
  EXPECT_EQ(line.GetText(), "Three");
  EXPECT_EQ(visible(), "");
  for (int i = 0; i < 4; ++i) texts.Previous();
  EXPECT_EQ(line.GetText(), "One");
  window.Get<SimpleNextPreviousTextManager>("None").Next();
}

TEST(WindowUtils, OfAGroupOnlyTheLastPanelIsOpen) {
  TestWindow window(R"(
    { "name": "Skills", "active": false, "UIBase": {}, "OneOfGroup": { "group": "middle" } },
    { "name": "Guild", "active": false, "UIBase": { "onHide": "#Bank.Hide" }, "OneOfGroup": { "group": "middle" } },
    { "name": "Bag", "active": false, "UIBase": {}, "OneOfGroup": { "group": "right" } },
    { "name": "Bank", "UIBase": {} } )");
  const auto open = [&] {
    std::string names;
    for (const char* name : {"Skills", "Guild", "Bag", "Bank"})
      if (window.Get<UIBase>(name).IsVisible()) names += std::string(name) + " ";
    return names;
  };
  window.Get<UIBase>("Bag").Show();
  window.Get<UIBase>("Guild").Show();
  EXPECT_EQ(open(), "Guild Bag Bank ");
  window.Get<UIBase>("Skills").Toggle();
  EXPECT_EQ(open(), "Skills Bag ") << "what the guild had opened closes with it";
  window.Get<UIBase>("Skills").Toggle();
  window.Get<UIBase>("Skills").Toggle();
  EXPECT_EQ(open(), "Skills Bag ");
}

TEST(WindowUtils, WhatAPanelHasBroughtClosesWithIt) {
  TestWindow window(R"(
    { "name": "Refine", "active": false, "UIBase": {}, "BringsAlong": { "panels": ["#Bag"] }, "OneOfGroup": { "group": "service" } },
    { "name": "Repair", "active": false, "UIBase": {}, "BringsAlong": { "panels": ["#Bag"] }, "OneOfGroup": { "group": "service" } },
    { "name": "Bag", "active": false, "UIBase": {} } )");
  auto &refine = window.Get<UIBase>("Refine"), &repair = window.Get<UIBase>("Repair"), &bag = window.Get<UIBase>("Bag");
  refine.Show();
  EXPECT_TRUE(bag.IsVisible());
  repair.Show();
  EXPECT_TRUE(bag.IsVisible()) << "one after the other";
  repair.Hide();
  EXPECT_FALSE(bag.IsVisible());
  bag.Show();
  refine.Show();
  refine.Hide();
  EXPECT_TRUE(bag.IsVisible()) << "the player had opened it himself";
}

TEST(WindowUtils, TheScreenFadesInFiveSeconds) {
  TestWindow window(R"({ "name": "Fade", "SimpleFade": { "awakeAlpha": 0 } })");
  auto& fade = window.Get<SimpleFade>("Fade");
  const auto brightness = [&] { return Picture::Of(window).At(100, 100).g; };
  const float ground = brightness();
  fade.FadeIn();
  window.Seconds(2.5);
  EXPECT_NEAR(brightness(), ground / 2, 0.02f);
  window.Seconds(3);
  EXPECT_EQ(fade.Alpha(), 1);
  EXPECT_EQ(brightness(), 0);
  fade.gameObject->SetActive(false);
  window.Frame();
  EXPECT_EQ(brightness(), ground);
  fade.gameObject->SetActive(true);
  fade.PrepareToFadeOut();
  window.Seconds(1);
  EXPECT_EQ(brightness(), 0);
  fade.FadeOut();
  window.Seconds(5.1);
  EXPECT_EQ(brightness(), ground);
}

TEST(WindowUtils, EntriesOutOfViewAreTransparent) {
  TestWindow window(R"(
    { "name": "List", "template": "ui/ScrollList", "size": [300, 216], "#Entries": { "children": [ { "size": [0, 1000], "Image": {} } ] } },
    { "name": "Entry", "GroupAlpha": {} } )");
  auto& list = window.Get<engine::ScrollView>("List");
  list.SetVerticalPosition(0.5f);  // shows 400 to 600 of 1,000
  ScrollHider::Setup(list);
  auto& alpha = window.Get<engine::GroupAlpha>("Entry");
  const struct {
    float position, height;
    bool seen;
  } entries[] = {{-400, 50, true}, {-450, 50, true},  {-350, 40, false}, {-350, 50, false},
                 {-599, 50, true}, {-600, 50, false}, {-300, 500, false}};
  for (const auto& [position, height, seen] : entries) {
    EXPECT_EQ(ScrollHider::HideObject(alpha.gameObject, nullptr, position, height), seen) << position;
    EXPECT_EQ(alpha.alpha, seen ? 1 : 0);
  }
  ScrollHider::HideObject(nullptr, nullptr, 0, 0);
}

TEST(WindowUtils, EventsComeWithTheirObject) {
  TestWindow window(R"(
    { "name": "It", "active": false, "OnEnableEvent": { "onEnable": "#A.Show" }, "OnDisableEvent": { "onDisable": "#A.Hide" },
      "RepeatingEvent": { "firstDelay": 1, "repeatDelay": 0.5, "repeating": "#B.Toggle" } },
    { "name": "A", "UIBase": { "hideOnAwake": true } }, { "name": "B", "UIBase": {} },
    { "name": "Grid", "size": [300, 300], "columns": 1, "cell": [20, 20], "grid": [ { "name": "Cell" } ] },
    { "name": "Align", "SetLayoutChildElement": { "layoutGroup": "#Grid" } } )");
  GameObject& it = *window.Get<OnEnableEvent>("It").gameObject;
  auto &a = window.Get<UIBase>("A"), &b = window.Get<UIBase>("B");
  it.SetActive(true);
  EXPECT_TRUE(a.IsVisible());
  window.Seconds(0.9);
  EXPECT_TRUE(b.IsVisible());
  window.Seconds(0.2);
  EXPECT_FALSE(b.IsVisible());
  window.Seconds(0.5);
  EXPECT_TRUE(b.IsVisible());
  it.SetActive(false);
  window.Seconds(2);
  EXPECT_FALSE(a.IsVisible());
  EXPECT_TRUE(b.IsVisible());

  auto& align = window.Get<SetLayoutChildElement>("Align");
  align.SetLowerRight();
  window.Frame();
  EXPECT_EQ(align.layoutGroup->align, engine::Align::LowerRight);
  align.SetChildElement(9);
  EXPECT_EQ(align.layoutGroup->align, engine::Align::LowerRight);
}
