// Small components that layouts combine with panels.

#include "engine/ui/Modal.h"
#include "engine/ui/Text.h"
#include "presentation/control/input/IMobileInputArea.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/DeleteUIComponentsFromChildren.h"
#include "ui/framework/UIBlockController.h"
#include "ui/framework/UIClick.h"
#include "ui/framework/UIGroup.h"
#include "ui/framework/UIHistory.h"
#include "ui/framework/UISelectionEntryLooks.h"
#include "ui/framework/UIToggler.h"

using namespace Kalvora;
using engine::CreateObject;
using engine::KeyCode;
using testing::ElementsAre;

namespace {

// Panels named by single letters; Shown lists the visible ones.
struct Panels : TestApp {
  explicit Panels(std::string_view names) {
    for (const char name : names) panels.push_back(&CreateObject(std::string(1, name)).AddComponent<UIBase>());
  }
  UIBase& operator[](char name) const {
    for (const auto& panel : panels)
      if (panel && panel->Name()[0] == name) return *panel;
    throw std::out_of_range("no such panel");
  }
  std::string Shown() const {
    std::string shown;
    for (const auto& panel : panels)
      if (panel && panel->IsVisible()) shown += panel->Name();
    return shown;
  }
  void HideAll() const {
    for (const auto& panel : panels) panel->Hide();
  }
  std::vector<Ref<UIBase>> panels;
};

// Two kinds of components that the tool removes.
class TouchPanel : public Described<TouchPanel, UIBase>, public virtual IMobileInputArea {};

class Entry : public Described<Entry, UISelectionEntry<int>> {
 protected:
  void UpdateData() override {}
};

}  // namespace

TEST(UIGroup, TakesItsMembersAlong) {
  Panels panels("AB");
  auto& group = CreateObject("Group").AddComponent<UIGroup>();
  group.subSet = panels.panels;
  int told = 0;
  group.onShow.Add(nullptr, [&] { ++told; });
  group.Hide();
  EXPECT_EQ(panels.Shown(), "");
  group.Show();
  panels['B'].Hide();
  group.Show();
  EXPECT_EQ(panels.Shown(), "AB");
  EXPECT_EQ(told, 1) << "the group itself was visible";
}

TEST(UIToggleGroup, OneHidesTheOthersWhileItIsEnabled) {
  Panels panels("ABC");
  GameObject& object = CreateObject("Group");
  object.SetActive(false);
  auto& group = object.AddComponent<UIToggleGroup>();
  group.uis = panels.panels;
  object.SetActive(true);
  panels['A'].Show();
  EXPECT_EQ(panels.Shown(), "ABC");
  panels['B'].Hide();
  panels['B'].Show();
  EXPECT_EQ(panels.Shown(), "B");
  object.SetActive(false);
  panels['C'].Show();
  EXPECT_EQ(panels.Shown(), "BC");
}

TEST(UIHistory, GoesBackTheWayItCame) {
  Panels panels("HABC");
  panels.HideAll();
  GameObject& object = CreateObject("Menu");
  object.SetActive(false);
  auto& history = object.AddComponent<UIHistory>();
  history.firstUI = &panels['H'];
  object.SetActive(true);
  std::string way = panels.Shown();
  const auto note = [&] { way += " " + panels.Shown(); };
  history.Next(&panels['A']), note();
  history.Next(nullptr), note();
  history.Next(&panels['B']), note();
  history.Back(), note();
  history.Back(), note();
  history.Back(), note();
  EXPECT_EQ(way, "H A A B A H H");

  history.Next(&panels['A']);
  history.Next(&panels['A']);
  history.Back();
  EXPECT_EQ(panels.Shown(), "A") << "it was opened twice";
  history.Next(&panels['B']);
  history.Next(&panels['C']);
  engine::Destroy(*panels['B'].gameObject);
  history.Back();
  EXPECT_EQ(panels.Shown(), "A") << "the way leads past what is gone";
  history.Next(&panels['C']);
  history.ClearHistory();
  EXPECT_EQ(panels.Shown(), "H");
  history.Back();
  EXPECT_EQ(panels.Shown(), "H");
}

TEST(UIHistory, IsCalledByTheButtonsOfALayout) {
  TestWindow window(R"({ "name": "Menu", "UIHistory": { "firstUI": "#First" }, "children": [
      { "name": "First", "UIBase": {}, "children": [
        { "name": "Open", "template": "ui/Button", "onClick": { "call": "#Menu.Next", "with": "#Settings" } } ] },
      { "name": "Settings", "UIBase": { "hideOnAwake": true } } ] })");
  window.hand.Click("Open");
  EXPECT_TRUE(window.Get<UIBase>("Settings").IsVisible());
  EXPECT_FALSE(window.Get<UIBase>("First").IsVisible());
}

TEST(UIToggler, ListensToItsKeyUnlessThePlayerWritesOrIsAsked) {
  TestWindow window(
      R"({ "name": "Field", "template": "ui/InputField", "size": [200, 40] }, { "name": "Bag", "UIBase": {} },
                       { "name": "Keys", "UIToggler": { "ui": "#Bag", "keyCode": "I", "buttonName": "Jump" } })");
  auto& bag = window.Get<UIBase>("Bag");
  window.hand.Key(KeyCode::I);
  EXPECT_FALSE(bag.IsVisible());
  window.hand.Key(KeyCode::O);
  EXPECT_FALSE(bag.IsVisible());
  window.hand.Click("Field");
  window.hand.Key(KeyCode::I);
  EXPECT_FALSE(bag.IsVisible());
  window.hand.Click(Vector2{5, 5});
  engine::Input::Current().SimulateButton("Jump", true);
  window.Frame();
  EXPECT_TRUE(bag.IsVisible());

  for (GameObject* place : {window.canvas, bag.gameObject}) {
    CreateObject("Question", place).AddComponent<engine::Modal>();
    window.hand.Key(KeyCode::I);
    EXPECT_TRUE(bag.IsVisible());
  }
  bag.gameObject->AddComponent<engine::Modal>();  // a modal window gets the keys, and may close by its own
  window.hand.Key(KeyCode::I);
  EXPECT_FALSE(bag.IsVisible());
}

TEST(UIClick, TellsTheButtonsApart) {
  TestWindow window(R"({ "name": "Item", "size": [60, 60], "Image": {}, "UIClick": {} })");
  auto& click = window.Get<UIClick>("Item");
  std::string told;
  click.onLeftClick.Add(nullptr, [&] { told += 'L'; });
  click.onRightClick.Add(nullptr, [&] { told += 'R'; });
  click.onMiddleClick.Add(nullptr, [&] { told += 'M'; });
  for (const int button : {1, 0, 2, 3}) window.hand.Click("Item", button);
  EXPECT_EQ(told, "RLM");
}

TEST(UIHint, IsThereWhileTheMousePoints) {
  TestWindow window(R"({ "children": [ { "name": "Open", "template": "ui/hud/WindowButton", "keyName": "Bag" } ] })");
  const auto isShown = [&] { return window.scenes.FindByName("Hint") != nullptr; };
  EXPECT_FALSE(isShown());
  window.hand.MoveTo(window.hand.MiddleOf("Open"));
  window.Frames(2);
  EXPECT_TRUE(isShown());
  window.hand.MoveTo({1, 1});
  window.Frames(2);
  EXPECT_FALSE(isShown());
}

TEST(UIBlockController, BlocksWhileAnyPanelNeedsThePlayer) {
  Panels panels("AB");
  for (const auto& panel : panels.panels) panel->gameObject->AddComponent<UIBlockController>();
  panels['A'].gameObject->AddComponent<UIBlockController>();
  panels['A'].Hide();
  EXPECT_TRUE(UIBlockController::IsBlockController());
  engine::Destroy(*panels['B'].gameObject);
  panels.Frame();
  EXPECT_FALSE(UIBlockController::IsBlockController());
}

TEST(UISelectionEntryLooks, FollowTheMarkFromTheNextFrameOn) {
  TestApp app;
  GameObject& object = CreateObject("Entry");
  auto& entry = object.AddComponent<Entry>();
  auto& text = CreateObject("Text", &object).AddComponent<engine::Text>();
  GameObject &plain = CreateObject("Plain", &object), &marked = CreateObject("Marked", &object);
  object.SetActive(false);
  object.AddComponent<UISelectionEntryGraphicColors>().settings = {{}, {&text, Color::White(), Color::Clear()}};
  object.AddComponent<UISelectionEntryActiveObject>().settings = {{&plain, &marked}, {}};
  const auto looksMarked = [&] {
    EXPECT_EQ(plain.IsActive(), !marked.IsActive());
    EXPECT_EQ(text.GetColor() == Color::Clear(), marked.IsActive());
    return marked.IsActive();
  };
  object.SetActive(true);
  entry.Select();
  EXPECT_FALSE(looksMarked());
  app.Frame();
  EXPECT_TRUE(looksMarked());
  object.SetActive(false);
  object.SetActive(true);
  EXPECT_FALSE(looksMarked()) << "it begins with the default look";
  app.Frame();
  EXPECT_TRUE(looksMarked());
  entry.Deselect();
  app.Frame();
  EXPECT_FALSE(looksMarked());
}

TEST(DeleteUIComponentsFromChildren, LeavesTheWidgets) {
  TestApp app;
  GameObject &window = CreateObject("Window"), &hidden = CreateObject("Hidden", &window);
  hidden.SetActive(false);
  window.AddComponent<UIBase>();
  hidden.AddComponent<TouchPanel>();
  hidden.AddComponent<MobileSwipeAndPinchArea>();
  hidden.AddComponent<engine::Text>();
  window.AddComponent<DeleteUIComponentsFromChildren>().DeleteUIComponents();
  EXPECT_TRUE(window.GetComponentsInChildren<UIBase>(true).empty());
  EXPECT_TRUE(window.GetComponentsInChildren<IMobileInputArea>(true).empty());
  EXPECT_TRUE(hidden.GetComponent<engine::Text>());
}
