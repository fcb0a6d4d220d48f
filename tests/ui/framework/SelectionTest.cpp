#include "ui/framework/UISelectionManager.h"

#include "engine/base/Log.h"
#include "engine/object/Hooks.h"
#include "tests/kit/TestApp.h"
#include "ui/framework/UIList.h"

using namespace Kalvora;
using engine::CreateObject;
using testing::ElementsAre;

namespace {

std::vector<std::string> story;

class NumberEntry : public Described<NumberEntry, UISelectionEntry<int>> {
 public:
  int dataUpdates = 0, redraws = 0;

 protected:
  void UpdateData() override { ++dataUpdates; }
  void UpdateUI() override { ++redraws; }
};
class TextEntry : public Described<TextEntry, UISelectionEntry<std::string>> {
 protected:
  void UpdateData() override {}
};
class NumberEntrySelectionManager : public Described<NumberEntrySelectionManager, UISelectionManagerOf<NumberEntry>> {};

NumberEntry& MakeEntry(int number) {
  auto& entry = CreateObject(std::to_string(number)).AddComponent<NumberEntry>();
  entry.SetData(number);
  return entry;
}

// A list of three entries, 0 to 2. `story` notes its events: "select 1" with data, "SELECT" with the entry.
struct Three {
  explicit Three(UISelectionMode mode) : manager(CreateObject("List").AddComponent<NumberEntrySelectionManager>()) {
    manager.selectionMode = mode;
    Tell(manager.eventOnSelect, manager.eventOnDataSelect, "select");
    Tell(manager.eventOnSelected, manager.eventOnDataSelected, "selected");
    Tell(manager.eventOnDeselect, manager.eventOnDataDeselect, "deselect");
    Tell(manager.eventOnDeselected, manager.eventOnDataDeselected, "deselected");
    story.clear();
    for (int i = 0; i < 3; ++i) manager.Add(entries[i] = &MakeEntry(i));
  }
  void Tell(Event<NumberEntry&>& event, Event<const int&>& dataEvent, const std::string& word) {
    event.Add(nullptr, [this, word](NumberEntry& who) {
      story.push_back(engine::Str(word, " ", who.Name(), " of", Marked(), ", last ",
                                  manager.SelectedUI() ? manager.SelectedUI()->Name() : "none"));
    });
    dataEvent.Add(nullptr, [word](int data) { story.push_back(engine::Str(word, " ", data)); });
  }
  std::string Marked() const {
    std::string marked;
    for (const NumberEntry* entry : entries)
      if (entry && entry->IsSelected()) marked += " " + entry->Name();
    return marked;
  }
  NumberEntrySelectionManager& manager;
  NumberEntry* entries[3] = {};
};

}  // namespace

TEST(UISelectionEntry, DrawsItselfAtOnceAndThenEveryHalfSecond) {
  TestApp app;
  NumberEntry& entry = MakeEntry(7);
  EXPECT_EQ(entry.dataUpdates, 1);
  EXPECT_EQ(entry.redraws, 2);  // for being activated and for the data
  entry.SetData(7);
  EXPECT_EQ(entry.dataUpdates, 2);
  entry.redraws = 0;
  app.Frames(1, 0.1);
  EXPECT_EQ(entry.redraws, 1);  // in the first frame
  app.Frames(4, 0.1);
  EXPECT_EQ(entry.redraws, 1);
  app.Frames(1, 0.11);
  EXPECT_EQ(entry.redraws, 2);
  app.time.timeScale = 0;
  app.Frames(20, 0.1);
  EXPECT_EQ(entry.redraws, 2);
  EXPECT_EQ(entry.dataUpdates, 2);
}

TEST(UISelectionEntry, TakesFromStrangersOnlyWhatItShows) {
  TestApp app;
  NumberEntry& entry = MakeEntry(7);
  IUISelectionEntry& anyEntry = entry;
  anyEntry.SetData(std::any(std::string("8")));
  anyEntry.SetData(std::any());
  EXPECT_EQ(entry.dataUpdates, 1);
  anyEntry.SetData(std::any(9));
  EXPECT_EQ(entry.Data(), 9);
  EXPECT_EQ(std::any_cast<int>(anyEntry.GetData()), 9);

  auto& text = CreateObject("Text").AddComponent<TextEntry>();
  text.SetData("nine");  // the owner may set anything that converts
  EXPECT_EQ(text.Data(), "nine");
}

TEST(UISelectionEntry, ShowsItsMarkAndLosesItWhenItWakes) {
  TestApp app;
  GameObject& object = CreateObject("Entry");
  object.SetActive(false);
  auto& entry = object.AddComponent<NumberEntry>();
  entry.objectSelected = &CreateObject("Mark", &object);
  entry.Select();
  EXPECT_TRUE(entry.objectSelected->IsActive());
  object.SetActive(true);
  EXPECT_FALSE(entry.IsSelected());
  EXPECT_FALSE(entry.objectSelected->IsActive());
  entry.OnClickSelect();  // has no manager
}

TEST(UISelectionManager, TellsInOrder) {
  TestApp app;
  Three list(UISelectionMode::SelectSingle);
  EXPECT_THAT(story, ElementsAre());
  list.entries[0]->OnClickSelect();
  story.clear();
  list.entries[1]->OnClickSelect();
  EXPECT_THAT(story, ElementsAre("select 1 of 0 1, last 0", "select 1", "selected 1 of 1, last 1", "selected 1"));
  story.clear();
  list.entries[1]->OnClickSelect();
  EXPECT_THAT(story,
              ElementsAre("deselect 1 of 1, last 1", "deselect 1", "deselected 1 of, last none", "deselected 1"));
  story.clear();
  list.manager.DeselectSelectedUI();
  list.manager.Select(5);
  list.manager.Select(-1);
  EXPECT_THAT(story, ElementsAre());
}

TEST(UISelectionManager, ToggleAlwaysKeepsOne) {
  TestApp app;
  Three list(UISelectionMode::Toggle);
  EXPECT_EQ(story.size(), 4u);  // selects the first one
  EXPECT_EQ(list.manager.SelectedUI(), list.entries[0]);
  list.entries[0]->OnClickSelect();
  EXPECT_EQ(story.size(), 4u);
  list.entries[2]->OnClickSelect();
  EXPECT_EQ(list.Marked(), " 2");
}

TEST(UISelectionManager, SeveralAreSelectedOneByOne) {
  TestApp app;
  Three list(UISelectionMode::SelectMultiple);
  list.entries[0]->OnClickSelect();
  list.entries[1]->OnClickSelect();
  EXPECT_EQ(list.manager.SelectedUI(), list.entries[1]);
  list.entries[0]->OnClickSelect();
  EXPECT_EQ(list.manager.SelectedUI(), nullptr);
  EXPECT_THAT(list.manager.GetSelectedUIs(), ElementsAre(list.entries[1]));
  list.manager.DeselectAll();
  EXPECT_EQ(list.Marked(), "");
}

TEST(UISelectionManager, PassesOverWhatIsGoneAndWhatDoesNotFit) {
  TestApp app;
  Three list(UISelectionMode::SelectSingle);
  list.manager.Select(1);
  engine::Destroy(*list.entries[1]->gameObject);
  list.entries[1] = nullptr;
  EXPECT_EQ(list.manager.SelectedUI(), nullptr);
  list.manager.Select(1);
  list.manager.Select(2);
  EXPECT_EQ(list.Marked(), " 2");
  EXPECT_TRUE(list.manager.Remove(list.entries[2]));
  EXPECT_EQ(list.manager.SelectedUI(), list.entries[2]);

  engine::LogCapture log;
  auto& stranger = CreateObject("Stranger").AddComponent<TextEntry>();
  list.manager.Add(&stranger);
  list.manager.Select(&stranger);
  EXPECT_FALSE(stranger.IsSelected());
  EXPECT_FALSE(stranger.selectionManager);
}

// ---------------------------------------------------------------- UIList

namespace {

struct ListOfNumbers {
  ListOfNumbers() : list(CreateObject("List").AddComponent<UIList>()) {
    list.uiContainer = &CreateObject("Container", list.gameObject);
    list.uiPrefab = &CreateObject("Entry", list.gameObject);
    list.uiPrefab->AddComponent<NumberEntry>();
    list.uiPrefab->SetActive(false);
  }
  std::vector<int> Generate(int count) {
    std::vector<int> numbers(static_cast<size_t>(count)), bound;
    for (int i = 0; i < count; ++i) numbers[static_cast<size_t>(i)] = i * 10;
    list.Generate<NumberEntry>(numbers, [&](int, int number, NumberEntry& entry) {
      entry.SetData(number);
      bound.push_back(number);
    });
    return bound;
  }
  std::vector<int> Shown() const {
    std::vector<int> shown;
    for (const NumberEntry* entry : list.uiContainer->GetComponentsInChildren<NumberEntry>())
      shown.push_back(entry->Data());
    return shown;
  }
  UIList& list;
};

}  // namespace

TEST(UIList, ReusesItsEntries) {
  TestApp app;
  ListOfNumbers numbers;
  CreateObject("Sample", numbers.list.uiContainer);
  numbers.Generate(5);
  app.Frame();
  EXPECT_EQ(numbers.list.uiContainer->ChildCount(), 5);
  const GameObject* fourth = numbers.list.uiContainer->Children()[3].get();
  numbers.Generate(3);
  EXPECT_THAT(numbers.Shown(), ElementsAre(0, 10, 20));
  numbers.Generate(5);
  EXPECT_THAT(numbers.Shown(), ElementsAre(0, 10, 20, 30, 40));
  EXPECT_EQ(numbers.list.uiContainer->Children()[3].get(), fourth);
  EXPECT_EQ(numbers.list.uiContainer->ChildCount(), 5);
  numbers.Generate(0);
  EXPECT_THAT(numbers.Shown(), ElementsAre());
  EXPECT_EQ(numbers.list.ListCount(), 0);
}

TEST(UIList, KeepsATemplateThatLiesAmongTheSamples) {
  for (const bool standsOnTheContainer : {false, true}) {
    TestApp app;
    ListOfNumbers numbers;
    if (standsOnTheContainer) numbers.list.uiContainer = numbers.list.gameObject;
    numbers.list.uiPrefab->SetParent(numbers.list.uiContainer);
    numbers.Generate(1);
    app.Frame();
    numbers.Generate(3);
    EXPECT_THAT(numbers.Shown(), ElementsAre(0, 10, 20));
  }
}

TEST(UIList, LeavesOutWhatItHasNoTemplateFor) {
  TestApp app;
  engine::LogCapture log;
  ListOfNumbers numbers;
  numbers.Generate(2);
  numbers.list.uiPrefab = nullptr;
  EXPECT_EQ(numbers.Generate(4).size(), 2u);
  EXPECT_EQ(numbers.Generate(4).size(), 2u);
  EXPECT_EQ(log.Lines().size(), 1u);
}
