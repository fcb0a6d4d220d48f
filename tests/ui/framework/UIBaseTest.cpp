#include "ui/framework/UIBase.h"

#include "engine/object/Hooks.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;
using engine::CreateObject;
using testing::ElementsAre;

namespace {

std::vector<std::string> story;

class StoryPanel : public Described<StoryPanel, UIBase> {
 protected:
  void OnShow() override { story.emplace_back("OnShow"); }
  void OnHide() override { story.emplace_back("OnHide"); }
};
const engine::Hook<StoryPanel> shown("Show", [](StoryPanel&) { story.emplace_back("hook Show"); });
const engine::Hook<StoryPanel> hidden("Hide", [](StoryPanel&) { story.emplace_back("hook Hide"); });

struct Panel {
  explicit Panel(bool hideOnAwake = false, bool active = true) {
    story.clear();
    GameObject& object = CreateObject("Panel");
    object.SetActive(false);
    panel = &object.AddComponent<StoryPanel>();
    panel->hideOnAwake = hideOnAwake;
    panel->onShow.Add(panel, [] { story.emplace_back("onShow"); });
    panel->onHide.Add(panel, [] { story.emplace_back("onHide"); });
    panel->onShowWithObject.Add(panel, [](UIBase& who) { story.push_back("onShow of " + who.Name()); });
    panel->onHideWithObject.Add(panel, [](UIBase& who) { story.push_back("onHide of " + who.Name()); });
    if (active) object.SetActive(true);
  }
  StoryPanel* panel;
};

}  // namespace

TEST(UIBase, TellsOfEachRealChangeInOrder) {
  TestApp app;
  UIBase& panel = *Panel().panel;
  panel.Show();
  EXPECT_THAT(story, ElementsAre());  // visible from the start

  panel.Toggle();
  panel.Hide();
  EXPECT_THAT(story, ElementsAre("onHide", "onHide of Panel", "OnHide", "hook Hide"));
  EXPECT_FALSE(panel.gameObject->IsActive());

  story.clear();
  panel.SetVisible(true);
  panel.SetVisible(true);
  EXPECT_THAT(story, ElementsAre("onShow", "onShow of Panel", "OnShow", "hook Show"));
}

TEST(UIBase, WakesHiddenUnlessCodeHasShownItBefore) {
  TestApp app;
  UIBase& panel = *Panel(true).panel;
  EXPECT_FALSE(panel.IsVisible());
  EXPECT_EQ(story.size(), 4u);

  UIBase& opened = *Panel(true, false).panel;
  opened.Show();
  EXPECT_TRUE(opened.IsVisible());

  GameObject& window = CreateObject("Window");  // not open yet
  window.SetActive(false);
  auto& page = CreateObject("Page", &window).AddComponent<UIBase>();
  page.hideOnAwake = true;
  page.SetVisible(true);
  window.SetActive(true);
  EXPECT_TRUE(page.IsVisible());
}

TEST(UIBase, SwitchesItsRootAndMayComeToTheFront) {
  TestApp app;
  UIBase& panel = *Panel(false, false).panel;
  GameObject& window = CreateObject("Window");
  GameObject& root = CreateObject("Root", &window);
  CreateObject("Other", &window);
  root.SetActive(false);
  panel.root = &root;
  panel.moveToLastSiblingOnShow = true;
  panel.gameObject->SetActive(true);  // shows itself when it awakes
  EXPECT_EQ(story.size(), 4u);
  EXPECT_TRUE(root.IsActive());
  EXPECT_EQ(root.SiblingIndex(), 1);

  window.SetActive(false);
  EXPECT_TRUE(panel.IsVisible());  // counts only its own state
  panel.Hide();
  EXPECT_TRUE(panel.gameObject->IsActive());

  engine::Destroy(root);
  panel.Hide();  // without a root it switches itself
  EXPECT_FALSE(panel.gameObject->IsActive());

  engine::Destroy(*panel.gameObject);  // as one of its handlers may do
  panel.Show();
  panel.Hide();
}

TEST(UIBase, IsNotClosedBehindAWindowThatHidesIt) {
  TestWindow window(R"({ "name": "Windows", "anchor": "stretch", "LastShownInFront": {}, "children": [
    { "name": "Skills", "active": false, "size": [300, 300], "UIBase": {} },
    { "name": "Bag", "active": false, "size": [400, 400], "UIBase": {} },
    { "name": "Map", "active": false, "anchor": "left", "size": [100, 100], "UIBase": {} } ] })");
  UIBase &skills = window.Get<UIBase>("Skills"), &bag = window.Get<UIBase>("Bag"), &map = window.Get<UIBase>("Map");
  for (UIBase* opened : {&skills, &bag, &map}) opened->Toggle();
  window.Frame();
  skills.Toggle();
  EXPECT_TRUE(skills.IsVisible());
  EXPECT_GT(skills.gameObject->SiblingIndex(), bag.gameObject->SiblingIndex());
  for (UIBase* closed : {&skills, &bag, &map}) {  // none lies before these
    closed->Toggle();
    EXPECT_FALSE(closed->IsVisible());
  }
}
