#include "engine/ui/InputField.h"

#include <gtest/gtest.h>

#include "engine/ui/DrawList.h"
#include "engine/ui/Pointers.h"
#include "tests/kit/TestWindow.h"

using namespace engine;
using testing::ElementsAre;

TEST(InputFieldTest, EachKindOfContentTakesWhatFits) {
  const struct {
    InputContent content;
    const char *typed, *kept;
  } cases[] = {
      {InputContent::Standard, "Grün <b> 7", "Grün <b> 7"},
      {InputContent::IntegerNumber, "-1-2.5x", "-125"},
      {InputContent::DecimalNumber, "-1,2.5", "-1.25"},
      {InputContent::Alphanumeric, "a b-9ü", "ab9"},
      {InputContent::Name, " ann  o'neil7", "Ann O'neil"},
      {InputContent::EmailAddress, "a b@@c..d", "ab@c.d"},
      {InputContent::Pin, "12a4", "124"},
      {InputContent::Password, "s3 crét", "s3 crét"},
  };
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40] })");
  auto& field = window.Get<InputField>("Field");
  for (const auto& [content, typed, kept] : cases) {
    field.SetText("");
    field.SetContent(content);
    window.hand.Click("Field");
    window.hand.Type(typed);
    EXPECT_EQ(field.GetText(), kept) << static_cast<int>(content);
  }
  EXPECT_EQ(field.label->GetText(), "•••••••") << "a password isn't shown";

  TestWindow other(R"({ "name": "Field", "template": "ui/InputField", "InputField": { "kind": "Password" } })");
  other.Get<InputField>("Field").SetText("Rowan");
  EXPECT_EQ(other.Get<InputField>("Field").label->GetText(), "•••••") << "also where a file names its kind alone";
}

// Tab selects the text of the next field, so that typing replaces it: "50" must not become "500".
TEST(InputFieldTest, WhatIsTypedAfterTabTakesThePlaceOfWhatStoodThere) {
  TestWindow window(
      R"({ "size": [300, 200], "gap": 8, "column": [ { "name": "Field", "template": "ui/InputField", "size": [300, 40] },
      { "name": "Gold", "template": "ui/InputField", "size": [300, 40] } ] })");
  window.Get<InputField>("Gold").SetText("0");
  window.hand.Click("Field");
  window.hand.Key(KeyCode::Tab);
  window.hand.Type("50");
  EXPECT_EQ(window.Get<InputField>("Gold").GetText(), "50");
}

// A click means another number, the next one a place in what was typed.
TEST(InputFieldTest, WhatIsTypedAfterAClickTakesThePlaceOfANumber) {
  TestWindow window(
      R"({ "name": "Gold", "template": "ui/InputField", "size": [300, 40], "content": "IntegerNumber" })");
  auto& field = window.Get<InputField>("Gold");
  field.SetText("0");
  window.hand.Click("Gold");
  window.hand.Type("20");
  EXPECT_EQ(field.GetText(), "20");
  window.Frame();
  window.hand.Click("Gold");
  window.hand.Type("5");
  EXPECT_EQ(field.GetText(), "205");
}

TEST(InputFieldTest, WritesWhereTheCaretIs) {
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40], "characterLimit": 10 })");
  auto& field = window.Get<InputField>("Field");
  std::vector<std::string> told;
  field.onValueChanged.Add(nullptr, [&](const std::string& text) { told.push_back(text); });
  std::string clipboard;
  window.Shared<Input>().writeClipboard = [&](const std::string& text) { clipboard = text; };
  window.Shared<Input>().readClipboard = [&] { return clipboard; };

  field.SetText("one two");
  field.SetText("one two");
  field.SetTextSilently("one three");
  EXPECT_THAT(std::exchange(told, {}), ElementsAre("one two"));
  window.hand.Click("Field");
  EXPECT_TRUE(field.IsFocused());
  EXPECT_EQ(Pointers::Current().FocusedField(), &field);
  window.hand.Key(KeyCode::End);
  window.hand.Key(KeyCode::LeftArrow, KeyCode::LeftControl);
  window.hand.Key(KeyCode::End, KeyCode::LeftShift);
  window.hand.Key(KeyCode::X, KeyCode::LeftControl);
  EXPECT_EQ(clipboard, "three");
  window.hand.Key(KeyCode::Backspace);
  window.hand.Key(KeyCode::Home);
  window.hand.Type("ä");
  window.hand.Key(KeyCode::RightArrow);
  window.hand.Key(KeyCode::Delete);
  EXPECT_EQ(field.GetText(), "äoe");
  window.hand.Key(KeyCode::V, KeyCode::LeftControl);
  window.hand.Key(KeyCode::V, KeyCode::LeftControl);
  EXPECT_EQ(field.GetText(), "äothreethe") << "the limit cuts what is pasted";
  EXPECT_EQ(told.back(), field.GetText());

  // French keyboard: the key that types A isn't the one that walks to the left.
  window.hand.Hold(KeyCode::LeftControl);
  window.Shared<Input>().Feed(KeyPressed{.key = KeyCode::Q, .letter = KeyCode::A});
  window.hand.Let(KeyCode::LeftControl);
  window.hand.Type("all");
  EXPECT_EQ(field.GetText(), "all");
}

TEST(InputFieldTest, ArrowsLeadWhereTheyPointInHebrewToo) {
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40] })");
  window.hand.Click("Field");
  window.hand.Type("\u05D0\u05D1\u05D2");
  window.hand.Key(KeyCode::RightArrow);
  window.hand.Key(KeyCode::Backspace);
  EXPECT_EQ(window.Get<InputField>("Field").GetText(), "\u05D0\u05D2");
}

TEST(InputFieldTest, MarksWhatIsSelectedInMixedTexts) {
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40] })");
  auto& field = window.Get<InputField>("Field");
  window.hand.Click("Field");
  window.hand.Type("hello \u05D0\u05D1\u05D2");
  const auto boxes = [&] { return window.Shared<InterfaceFrame>().screen.vertices.size() / 4; };
  const size_t before = boxes();
  field.MoveToStart();
  for (int i = 0; i < 7; ++i) window.hand.Key(KeyCode::RightArrow, KeyCode::LeftShift);
  EXPECT_EQ(field.Selection(), "hello \u05D0");
  EXPECT_EQ(boxes(), before + 2) << "the first Hebrew letter stands at the right end";
}

TEST(InputFieldTest, ArrowsWalkThroughMixedTexts) {
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40] })");
  auto& field = window.Get<InputField>("Field");
  const struct {
    const char* text;
    KeyCode back;  // from the end of the text to its beginning
  } cases[] = {{"\u05D0\u05D1\u05D2 10:30 \u05D3\u05D4", KeyCode::RightArrow},
               {"\u05D0\u05D1\u05D2 ok \u05D3\u05D4", KeyCode::RightArrow},
               {"hello \u05D0\u05D1\u05D2", KeyCode::LeftArrow},
               {"\u05D0\u05D1\u05D2 hello", KeyCode::LeftArrow}};
  for (const auto& [text, back] : cases) {
    field.SetText("");
    window.hand.Click("Field");
    window.hand.Type(text);
    for (int i = 0; i < 20; ++i) window.hand.Key(back);
    window.hand.Type(".");
    EXPECT_EQ(field.GetText(), std::string(".") + text);
  }
}

// The text must not shrink: the caret would be in the wrong place.
TEST(InputFieldTest, ALongTextSlidesAndKeepsItsSize) {
  TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40], "characterLimit": 99 })");
  const auto heights = [&] {
    window.Frame();
    std::map<float, int> quads;
    const auto& corners = window.Shared<InterfaceFrame>().screen.vertices;
    for (size_t i = 0; i + 3 < corners.size(); i += 4) ++quads[std::abs(corners[i].y - corners[i + 2].y)];
    return quads;
  };
  auto& field = window.Get<InputField>("Field");
  field.SetText("nn");
  const std::map<float, int> two = heights();
  field.SetText("nnnn");
  std::map<float, int> four = heights();
  const auto letter = std::ranges::find_if(four, [&](const auto& each) { return each.second >= 4; });
  ASSERT_NE(letter, four.end());
  EXPECT_EQ(two.at(letter->first), letter->second - 2);
  field.SetText(std::string(40, 'n'));
  EXPECT_GT(heights()[letter->first], 20);

  window.Shared<Input>().readClipboard = [] { return std::string(40, 'n'); };
  const auto left = [&] { return field.label->Rectangle().AnchoredPosition().x; };
  window.hand.Click("Field");
  window.hand.Type(std::string(50, 'n'));
  window.hand.Key(KeyCode::A, KeyCode::LeftControl);
  window.hand.Key(KeyCode::V, KeyCode::LeftControl);
  const float room = field.label->Rectangle().Size().x;
  EXPECT_NEAR(left(), room - field.label->NaturalWidth(), 3) << "a shorter text ends where the field does";
  window.hand.Key(KeyCode::Escape);
  field.SetText("Ann");
  EXPECT_EQ(left(), 0);
}

TEST(InputFieldTest, InADialogCtrlAndShiftStillChangeTheNextKey) {
  TestWindow window(R"({ "Modal": {}, "children": [
    { "name": "Field", "template": "ui/InputField", "size": [300, 40], "content": "Password" } ] })");
  window.hand.Click("Field");
  window.hand.Type("wrong");
  auto& input = window.Shared<Input>();
  input.Feed(KeyPressed{KeyCode::LeftControl});
  window.Frame();
  window.hand.Key(KeyCode::A);
  input.Feed(KeyReleased{KeyCode::LeftControl});
  window.hand.Type("right");
  EXPECT_EQ(window.Get<InputField>("Field").GetText(), "right");
}

// It sends its last syllable only after the key that ends it, and after what that key types; after a click not at all.
TEST(InputFieldTest, KeepsWhatAnInputMethodIsAtWorkOn) {
  for (const KeyCode end : {KeyCode::Return, KeyCode::Space, KeyCode::None}) {
    TestWindow window(R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40] },
        { "name": "Next", "template": "ui/InputField", "size": [300, 40], "position": [0, 100] })");
    auto& input = window.Shared<Input>();
    std::string entered;
    window.Get<InputField>("Field").onEndEdit.Add(nullptr, [&](const std::string& text) { entered = text; });
    window.hand.Click("Field");
    window.hand.Type("홍길");
    input.Feed(TextComposed{"동"});
    window.Frame();
    if (end != KeyCode::None) {
      input.Feed(KeyPressed{end});
      if (end == KeyCode::Space) input.Feed(TextTyped{" "});
      input.Feed(TextComposed{});
      input.Feed(TextTyped{"동"});
    }
    window.Frames(2);
    window.hand.Click(Vector2{5, 5});
    EXPECT_EQ(entered, end == KeyCode::Space ? "홍길동 " : "홍길동");
    if (end != KeyCode::None) continue;
    window.hand.Click("Next");
    for (const InputEvent& event :
         std::initializer_list<InputEvent>{KeyPressed{KeyCode::R}, TextComposed{}, TextTyped{"동"}})
      input.Feed(event);
    window.Frames(2);
    EXPECT_EQ(window.Get<InputField>("Next").GetText(), "") << "it comes with the next key, for another field";
  }
}

TEST(InputFieldTest, TheMouseAndInputMethodsWorkInIt) {
  TestWindow window(
      R"({ "name": "Field", "template": "ui/InputField", "size": [300, 40], "InputField": { "text": "wide open" } })");
  auto& field = window.Get<InputField>("Field");
  const auto boxes = [&] { return window.Shared<InterfaceFrame>().screen.vertices.size() / 4; };
  const size_t before = boxes();
  window.hand.Click(window.hand.MiddleOf("Field") - Vector2{137, 0});
  EXPECT_EQ(field.Caret(), 0u);
  EXPECT_EQ(boxes(), before + 1) << "the caret is seen";
  window.hand.Drag("Field", {140, 0});
  EXPECT_TRUE(field.Selection().empty()) << "there is no text that far to the right";
  window.hand.MoveTo(window.hand.MiddleOf("Field") - Vector2{137, 0});
  window.hand.Press();
  window.hand.MoveTo(window.hand.MiddleOf("Field") - Vector2{77, 0});
  window.Seconds(0.3);
  window.hand.Release();
  EXPECT_EQ(field.Selection(), "wide op") << "by a quick hand, which rests before it lets go";
  EXPECT_EQ(boxes(), before + 2) << "and what is selected";
  window.hand.Click(window.hand.MiddleOf("Field") - Vector2{137, 0});
  window.Shared<Input>().Feed(TextComposed{"に"});
  window.Frame();
  EXPECT_EQ(field.GetText(), "wide open");
  EXPECT_EQ(field.label->GetText(), "にwide open");
  window.hand.Type("日");
  EXPECT_EQ(field.label->GetText(), "日wide open");
  window.Shared<Input>().Feed(TextComposed{"ni"});
  window.Frame();
  const float behindW = field.label->Layout().PlaceOf(6).x * field.label->FontSize();  // "日niw|ide open"
  window.hand.Click(window.hand.MiddleOf("Field") + Vector2{behindW - 138, 0});
  EXPECT_EQ(field.Caret(), 4u);
}

TEST(InputFieldTest, ReturnSubmitsEscapeTakesBackAndAPressBesideItEnds) {
  TestWindow window(
      R"({ "name": "Chat", "template": "ui/InputField", "size": [300, 40] }, { "name": "Story", "template": "ui/TextArea", "size": [300, 90], "position": [0, 200] })");
  auto& chat = window.Get<InputField>("Chat");
  std::vector<std::string> told;
  chat.onSubmit.Add(nullptr, [&](const std::string& text) { told.push_back("sent " + text); });
  chat.onEndEdit.Add(nullptr, [&](const std::string& text) { told.push_back("end " + text); });
  window.hand.Click("Chat");
  EXPECT_TRUE(window.Shared<Input>().wantsText) << "without that, no keyboard sends letters";
  window.hand.Type("hi");
  window.hand.Key(KeyCode::Return);
  EXPECT_FALSE(chat.IsFocused());
  chat.Focus();
  window.hand.Type("!");
  window.hand.Key(KeyCode::Escape);
  EXPECT_EQ(chat.GetText(), "hi");
  chat.Focus();
  window.hand.Click(Vector2{5, 5});
  EXPECT_THAT(told, ElementsAre("sent hi", "end hi", "end hi", "end hi"));
  EXPECT_FALSE(window.Shared<Input>().wantsText);

  auto& story = window.Get<InputField>("Story");
  window.hand.Click("Story");
  window.hand.Type("one");
  window.hand.Key(KeyCode::Return);
  window.hand.Type("two");
  window.hand.Key(KeyCode::UpArrow);
  window.hand.Type("!");
  EXPECT_EQ(story.GetText(), "one!\ntwo");
  story.gameObject->SetActive(false);
  EXPECT_FALSE(story.IsFocused());

  story.gameObject->SetActive(true);
  story.Focus();
  Destroy(*story.gameObject);
  chat.Focus();
  window.Frame();
  EXPECT_TRUE(window.Shared<Input>().wantsText) << "the other field has ended since";
  chat.Unfocus();
}
