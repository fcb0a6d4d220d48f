#include "engine/base/Log.h"
#include "engine/net/NetworkLink.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/UISceneGlobal.h"

using namespace Kalvora;
using engine::InputContent;
using engine::KeyCode;
using testing::ElementsAre;

namespace {

// The game's dialogs in front of a window with a button.
struct Dialogs : TestWindow {
  Dialogs()
      : TestWindow(
            R"({ "name": "Behind", "template": "ui/Button", "anchor": "top" }, { "template": "ui/SceneGlobal" })") {
    Get<engine::Button>("Behind").onClick.Add(nullptr, [this] { story.emplace_back("behind"); });
  }
  UIMessageDialog& Message() { return *UISceneGlobal::Singleton()->uiMessageDialog; }
  UIInputDialog& Input() { return *UISceneGlobal::Singleton()->uiInputDialog; }
  std::vector<std::string> Buttons() const {
    std::vector<std::string> shown;
    for (const auto* button :
         UISceneGlobal::Singleton()->uiMessageDialog->gameObject->GetComponentsInChildren<engine::Button>())
      shown.push_back(button->Name());
    return shown;
  }
  std::function<void()> Tell(const std::string& word) {
    return [this, word] { story.push_back(word); };
  }
  std::vector<std::string> story;
};

class Guard : public Described<Guard, Component> {
 public:
  void LetIn(const std::string& password) { heard = password; }
  std::string heard;
};

}  // namespace

TEST(MessageDialog, ShowsOneRequestAndClosesWhenItIsAnswered) {
  Dialogs dialogs;
  EXPECT_FALSE(UISceneGlobal::IsDialogVisible());
  UISceneGlobal::ShowMessageDialog(
      "Leave", "Really?", {.showButtonOkay = false, .showButtonYes = true, .onClickYes = dialogs.Tell("left")});
  EXPECT_TRUE(UISceneGlobal::IsDialogVisible());
  UISceneGlobal::ShowMessageDialog("Sorry", "The server is full.");
  EXPECT_THAT(dialogs.Buttons(), ElementsAre("ButtonOkay"));
  EXPECT_EQ(dialogs.Message().Title() + ": " + dialogs.Message().Description(), "Sorry: The server is full.");
  dialogs.Frame();
  dialogs.hand.Click("Behind");
  dialogs.hand.Click("ButtonOkay");
  EXPECT_FALSE(dialogs.Message().IsVisible());
  EXPECT_THAT(dialogs.story, ElementsAre())
      << "the dialog keeps presses from the window behind it, and old actions never run";
}

TEST(MessageDialog, StaysForWhatTheActionHasToSay) {
  Dialogs dialogs;
  UISceneGlobal::ShowMessageDialog(
      "Buy", "For 7 gold?", {.onClickOkay = [] { UISceneGlobal::ShowMessageDialog("Error", "Not enough gold"); }});
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_TRUE(dialogs.Message().IsVisible());
  EXPECT_EQ(dialogs.Message().Title(), "Error");
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_FALSE(dialogs.Message().IsVisible());
  engine::LogCapture log;
  UISceneGlobal::ShowMessageDialog("Buy", "For 7 gold?", {.onClickOkay = [] { throw std::runtime_error("no shop"); }});
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_FALSE(dialogs.Message().IsVisible());
}

TEST(MessageDialog, HasTheKeysToItself) {
  Dialogs dialogs;
  const MessageRequest question{.showButtonOkay = false,
                                .showButtonYes = true,
                                .showButtonNo = true,
                                .showButtonCancel = true,
                                .onClickYes = dialogs.Tell("yes"),
                                .onClickNo = dialogs.Tell("no"),
                                .onClickCancel = dialogs.Tell("cancel")};
  const auto& input = engine::Input::Current();
  engine::GameObject* behind = dialogs.Get<engine::Button>("Behind").gameObject;
  engine::Pointers::Current().Select(behind);
  engine::Pointers::Current().navigation = false;  // as while a character is controlled
  const struct {
    std::vector<KeyCode> keys;
    const char* answer;
  } cases[] = {{{KeyCode::Return}, "yes"},
               {{KeyCode::Escape}, "cancel"},
               {{KeyCode::Tab, KeyCode::Space}, "no"},
               {{KeyCode::Tab, KeyCode::Tab, KeyCode::Tab, KeyCode::Return}, "yes"}};
  for (const auto& [keys, answer] : cases) {
    dialogs.story.clear();
    UISceneGlobal::ShowMessageDialog("Save", "Before you go?", question);
    dialogs.Frame();
    for (const KeyCode key : keys) dialogs.hand.Key(key);
    EXPECT_THAT(dialogs.story, ElementsAre(answer));
    EXPECT_FALSE(input.IsPressed(keys.back()) || input.IsReleased(keys.back()))
        << "the game behind it doesn't see the key";
    EXPECT_EQ(engine::Pointers::Current().Selected(), behind) << "the keys are back where they were";
  }
}

TEST(MessageDialog, KeepsTheKeysWhenAWindowOpensBehindIt) {
  Dialogs dialogs;
  UISceneGlobal::ShowMessageDialog("Disconnected", "The server has been closed");
  dialogs.Frame();
  engine::CreateObject("Lobby", dialogs.canvas).AddComponent<engine::Modal>();
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_FALSE(dialogs.Message().IsVisible());
}

TEST(MessageDialog, KeepsTheKeysWhenAWindowClosesBehindIt) {
  Dialogs dialogs;
  engine::GameObject* behind = dialogs.Get<engine::Button>("Behind").gameObject;
  engine::Pointers::Current().Select(behind);
  engine::GameObject& lobby = engine::CreateObject("Lobby", dialogs.canvas);
  lobby.AddComponent<engine::Modal>();
  engine::CreateObject("Question", dialogs.canvas).AddComponent<engine::Modal>();
  lobby.SetActive(false);
  EXPECT_NE(engine::Pointers::Current().Selected(), behind);
}

TEST(MessageDialog, ScrollsWhatIsTooLong) {
  Dialogs dialogs;
  std::string text;
  for (int line = 0; line < 100; ++line) text += "One more thing\n";
  UISceneGlobal::ShowMessageDialog("News", text);
  dialogs.Frame();
  const auto& okay = dialogs.Get<engine::Button>("ButtonOkay");
  EXPECT_GT(dialogs.hand.MiddleOf(*okay.gameObject).y, 50) << "the button is still on the screen";
  const auto& description = *dialogs.Message().uiTextDescription->transform;
  const float before = description.Position().y;
  dialogs.hand.MoveTo({640, 360});
  engine::Input::Current().Feed(engine::WheelTurned{{0, -2}});
  dialogs.Frame();
  EXPECT_GT(description.Position().y, before + 50);
  UISceneGlobal::ShowMessageDialog("News", text + "And another");
  dialogs.Frame();
  EXPECT_NEAR(description.Position().y, before, 15) << "a new text is read from its beginning";
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_FALSE(dialogs.Message().IsVisible());
}

TEST(InputDialog, KeepsNumbersInBoundsWhileTheyAreTyped) {
  Dialogs dialogs;
  engine::LogCapture log;
  std::string got;
  const auto whole = [&](std::optional<int32_t> min, std::optional<int32_t> max) {
    return [&, min, max] {
      UISceneGlobal::ShowInputDialog(
          "Drop", "How many?",
          {.onConfirmInteger = [&](int32_t amount) { got = engine::Str(amount); }, .minAmount = min, .maxAmount = max});
    };
  };
  const auto decimal = [&](float max) {
    return [&, max] {
      UISceneGlobal::ShowInputDialog(
          "Rate", "", {.onConfirmDecimal = [&](float amount) { got = engine::Str(amount); }, .maxAmount = max});
    };
  };
  const struct {
    std::function<void()> ask;
    const char *typed, *shown, *confirmed;  // empty: not confirmed, the dialog stays
  } cases[] = {{whole(1, 10), "25", "10", "10"},       {whole(1, 10), "0", "1", "1"},
               {whole(1, 10), "-", "-", ""},           {whole({}, {}), "4000000000", "4000000000", ""},
               {whole({}, {}), "-12", "-12", "-12"},   {whole(10, 5), "7", "5", "5"},
               {whole(10, 5), "3", "3", "3"},          {decimal(2.5f), "3", "2.5", "2.5"},
               {decimal(2.5f), "1,25", "1.25", "1.25"}};
  for (const auto& [ask, typed, shown, confirmed] : cases) {
    got.clear();
    ask();
    dialogs.hand.Type(typed);  // replaces the selected default
    EXPECT_EQ(dialogs.Input().InputFieldText(), shown);
    dialogs.hand.Key(KeyCode::Return);
    EXPECT_EQ(got, confirmed);
    EXPECT_EQ(dialogs.Input().IsVisible(), got.empty()) << typed;
  }
  EXPECT_TRUE(log.Has("min amount is more than max amount"));
}

TEST(InputDialog, SetsAllAnewForEachRequest) {
  Dialogs dialogs;
  std::string got;
  const auto hear = [&](const std::string& text) { got = text; };
  UISceneGlobal::ShowInputDialog("Drop", "", {.onConfirmInteger = [](int32_t) { FAIL(); }, .maxAmount = 10});
  UISceneGlobal::ShowInputDialog("Code", "",
                                 {.onConfirmText = hear, .contentType = InputContent::Pin, .characterLimit = 4});
  dialogs.hand.Type("98765");
  EXPECT_EQ(dialogs.Get<engine::InputField>("InputField").label->GetText(), "••••");
  dialogs.hand.Click("ButtonConfirm");
  EXPECT_EQ(got, "9876") << "not kept below the 10 of the request before";

  UISceneGlobal::ShowInputDialog("Say", "", {.onConfirmText = hear, .defaultText = " what you like "});
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_EQ(got, " what you like ");

  UISceneGlobal::ShowInputDialog(
      "Year", "", {.onConfirmText = hear, .defaultText = "0700", .contentType = InputContent::IntegerNumber});
  dialogs.hand.Key(KeyCode::Return);
  EXPECT_EQ(got, "0700") << "who asks for a text gets one";

  UISceneGlobal::ShowInputDialog("Say", "", {.onConfirmText = hear});
  dialogs.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(dialogs.Input().IsVisible());
  EXPECT_EQ(got, "0700");
}

TEST(InputDialog, IsWrittenInAfterADoubleClickHasOpenedIt) {
  for (const bool isQuick : {false, true}) {  // quick: it is let go and pressed again in one frame
    Dialogs dialogs;
    dialogs.Get<engine::Button>("Behind").onClick.Add(
        nullptr, [] { UISceneGlobal::ShowInputDialog("Offer gold", "", {.onConfirmInteger = [](int32_t) {}}); });
    dialogs.hand.MoveTo(dialogs.hand.MiddleOf("Behind"));
    for (const bool pressed : {true, false, true, false}) {
      engine::Input::Current().Feed(engine::PointerButton{0, pressed});
      if (!isQuick) dialogs.Frame();
    }
    dialogs.Frames(3);
    dialogs.hand.Type("50");
    EXPECT_EQ(dialogs.Input().InputFieldText(), "50") << isQuick;
  }
}

TEST(InputDialog, DropsTheAnswerWhenNobodyWaitsForIt) {
  Dialogs dialogs;
  for (const bool gone : {false, true}) {
    auto& guard = engine::CreateObject("Guard").AddComponent<Guard>();
    UISceneGlobal::ShowPasswordDialog(
        "Door", "",
        {.onConfirmText = {&guard, &Guard::LetIn}, .defaultText = "1234", .contentType = InputContent::Pin});
    if (gone) engine::Destroy(*guard.gameObject);
    dialogs.hand.Key(KeyCode::Return);
    EXPECT_FALSE(UISceneGlobal::IsDialogVisible());
    if (!gone) EXPECT_EQ(guard.heard, "1234");
  }
}

TEST(SceneGlobal, TellsWhyTheConnectionHasEnded) {
  Dialogs dialogs;
  using enum engine::DisconnectReason;
  const std::pair<engine::DisconnectReason, const char*> cases[] = {
      {ConnectionFailed, "Cannot connect to the server"},
      {Timeout, "Connection timeout"},
      {HostUnreachable, "Host unreachable"},
      {RemoteConnectionClose, "Server has been closed"},
      {InvalidProtocol, "Invalid protocol"},
      {ConnectionRejected, "Connection rejected by server"},
      {NetworkUnreachable, "Unknow"},
      {DisconnectPeerCalled, "You have been kicked from server"}};
  for (const auto& [reason, text] : cases) {
    UISceneGlobal::ShowDisconnectDialog({.reason = reason, .data = {}});
    EXPECT_EQ(dialogs.Message().Title(), "Disconnected");
    EXPECT_EQ(dialogs.Message().Description(), text);
  }
  EXPECT_THAT(dialogs.Buttons(), ElementsAre("ButtonOkay"));
}

TEST(SceneGlobal, TheFirstOneServesAllScenes) {
  Dialogs dialogs;
  const Ref<UISceneGlobal> first = UISceneGlobal::Singleton();
  auto& second = engine::CreateObject("Second").AddComponent<UISceneGlobal>();
  EXPECT_FALSE(second.IsAlive());
  EXPECT_EQ(UISceneGlobal::Singleton(), first);
  EXPECT_EQ(first->gameObject->GetScene(), &dialogs.scenes.Surviving());

  engine::Destroy(*first->uiMessageDialog);
  engine::LogCapture log;
  UISceneGlobal::ShowMessageDialog("Lost", "Nobody can say it");
  engine::Destroy(*first);
  UISceneGlobal::ShowInputDialog("Lost", "Nobody can ask it", {.onConfirmText = [](const std::string&) {}});
  EXPECT_EQ(log.Lines().size(), 2u);
  EXPECT_FALSE(UISceneGlobal::IsDialogVisible());

  auto& plain = engine::CreateObject("Third").AddComponent<UISceneGlobal>();
  EXPECT_EQ(UISceneGlobal::Singleton(), &plain);
}
