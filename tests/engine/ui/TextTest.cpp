#include "engine/ui/Text.h"

#include <gtest/gtest.h>

#include "engine/base/Utf8.h"
#include "engine/object/Colors.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Theme.h"
#include "tests/kit/Picture.h"
#include "tests/kit/TestWindow.h"

using namespace engine;
using testing::ElementsAre;

namespace {
std::vector<std::string> Lines(const std::string& text, std::optional<float> ems) {
  TextLayout layout;
  layout.SetPlain(Theme::Current().Text("body").Family(), text);
  layout.Break(ems);
  std::vector<std::string> lines;
  for (const TextLine& line : layout.Lines()) lines.push_back(layout.Text().substr(line.begin, line.end - line.begin));
  return lines;
}
struct GameApp : TestApp {
  GameApp() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets"}) {}
};
}  // namespace

TEST(TextTest, BreaksLinesWhereEachScriptMay) {
  GameApp app;
  EXPECT_THAT(Lines("one two three\n\nfour", std::nullopt), ElementsAre("one two three", "", "four"));
  EXPECT_THAT(Lines("one two  three", 4), ElementsAre("one two", "three"));
  EXPECT_THAT(Lines("sword/dagger", 4), ElementsAre("sword/", "dagger"));
  EXPECT_THAT(Lines("Donaudampfschiff", 4).size(), testing::Ge(2u)) << "a word longer than the line is cut";
  const auto japanese = Lines("これは、長い文章です。", 4);
  EXPECT_GE(japanese.size(), 3u);
  for (const std::string& line : japanese) EXPECT_FALSE(line.starts_with("、") || line.starts_with("。")) << line;
  EXPECT_THAT(Lines("", 4), ElementsAre(""));
}

TEST(TextTest, ShapesEveryScriptThatHasAFont) {
  GameApp app;
  Fonts& fonts = Fonts::Current();
  const int family = Theme::Current().Text("body").Family();
  const struct {
    char32_t needed;
    const char* text;
    size_t characters;  // as readers count them
  } cases[] = {{'a', "fi\u0301n", 3}, {0x0416, "Жизнь", 5}, {0x0e19, "น้ำที่นี่", 3}, {0x3042, "あいう", 3}};
  for (const auto& [needed, text, characters] : cases) {
    if (!fonts.HasCharacter(family, needed)) continue;  // no such font on this machine
    std::vector<Glyph> glyphs;
    fonts.Shape(family, text, glyphs);
    std::set<uint32_t> starts;
    for (const Glyph& glyph : glyphs) {
      EXPECT_NE(glyph.index, 0u) << text << " has a character without a glyph";
      starts.insert(glyph.at);
    }
    EXPECT_EQ(starts.size(), characters) << text << ": marks belong to their letter";
  }
}

TEST(TextTest, WhatPlayersWriteHasAFont) {
  GameApp app;
  for (const char* style : {"body", "heading", "title"})
    for (const char* text :
         {"Γεια", "Привіт", "Zażółć", "İğne", "Việt", "مرحبا", "گچپژ", "ہے", "שלום", "नमस्ते", "নমস্কার", "வணக்கம்", "తెలుగు",
          "สวัสดี", "你们好吗", "你們好嗎", "剣を見て", "안녕하세요", "👍🔥🎉❤"}) {
      std::vector<Glyph> glyphs;
      Fonts::Current().Shape(Theme::Current().Text(style).Family(), text, glyphs);
      EXPECT_TRUE(std::ranges::all_of(glyphs, [](const Glyph& glyph) { return glyph.index != 0; })) << style << text;
    }
}

TEST(TextTest, HebrewAndArabicStandFromRightToLeft) {
  GameApp app;
  TextLayout layout;
  const auto set = [&](const std::string& text) { layout.SetPlain(Theme::Current().Text("body").Family(), text); };
  // The letters of a line as they stand, from the left.
  const auto seen = [&](size_t index) {
    const TextLine& line = layout.Lines()[index];
    std::map<float, std::string> letters;
    for (uint32_t i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
      std::string_view rest = std::string_view(layout.Text()).substr(layout.Glyphs()[i].at);
      AppendUtf8(letters[layout.Pens()[i]], *TakeUtf8(rest));
    }
    std::string all;
    for (const auto& [pen, letter] : letters) all += letter;
    return all;
  };
  const struct {
    const char *written, *seen;
  } cases[] = {{"\u05D0\u05D1 25 \u05D2!", "!\u05D2 25 \u05D1\u05D0"},
               {"\u05D0\u05D1 has lost 5 gold", "\u05D1\u05D0 has lost 5 gold"},
               {"Will: \u0628\u062A\u062B (x)", "Will: \u062B\u062A\u0628 (x)"},
               {"Will\u202E gives 5", "Will\u202E gives 5"}};  // a mark that turns round what follows
  for (const auto& each : cases) {
    set(each.written);
    EXPECT_EQ(seen(0), each.seen);
  }

  set("\u05D0\u05D0\u05D0 \u05D1\u05D1\u05D1");
  layout.Break(2.5f);
  ASSERT_EQ(layout.Lines().size(), 2u);
  EXPECT_EQ(seen(1), "\u05D1\u05D1\u05D1") << "the first words are in the first line";
  set("\u05D0\u05D1\u05D2");
  EXPECT_GT(layout.PlaceOf(0).x, layout.PlaceOf(2).x);
  for (const uint32_t byte : {0u, 2u, 4u, 6u}) EXPECT_EQ(layout.ByteAt(0, layout.PlaceOf(byte).x), byte);
}

TEST(TextTest, MarksDontPileUpOverOtherLines) {
  GameApp app;
  Fonts& fonts = Fonts::Current();
  const int family = Theme::Current().Text("body").Family();
  for (const char* letter : {"e\u0301", "\u0e01\u0e47"}) {
    std::string_view rest = letter;
    if (!fonts.HasCharacter(family, *TakeUtf8(rest)) || !fonts.HasCharacter(family, *TakeUtf8(rest))) continue;
    std::string text = letter;
    for (int i = 0; i < 200; ++i) text += std::string_view(letter).substr(text.starts_with('e') ? 1 : 3);
    std::vector<Glyph> glyphs;
    fonts.Shape(family, text + "x", glyphs);
    EXPECT_LE(glyphs.size(), 6u) << letter;
  }
}

TEST(TextTest, TagsColourTheWordsOfTheGameButNotOfPlayers) {
  GameApp app;
  const auto read = [&](const std::string& text) {
    TextLayout layout;
    layout.SetMarked(Theme::Current().Text("body").Family(), text, app.assets.colors);
    return std::pair(layout.Text(), layout.ColorChanges().size());
  };
  EXPECT_EQ(read("a <color=red>b</color> c"), std::pair(std::string("a b c"), size_t{2}));
  EXPECT_EQ(read("<color=#ff8000>b <color=#00ff0080>c</color></color>"), std::pair(std::string("b c"), size_t{4}));
  EXPECT_EQ(read("1 < 2, <b>, <color=nothing>, </color>, <color=red"),
            std::pair(std::string("1 < 2, <b>, <color=nothing>, </color>, <color=red"), size_t{0}));
  const std::string name = "</color><color=red>Eve\x01";
  EXPECT_EQ(read("<color=gold>" + PlainText(name) + "</color>: hi"),
            std::pair(std::string("</color><color=red>Eve: hi"), size_t{2}));
  EXPECT_EQ(read("bad \xff\xfe bytes").first, "bad \uFFFD\uFFFD bytes");
}

// New letters are drawn into the atlas a few in each frame: another player may write hundreds at once.
TEST(TextTest, ManyNewLettersComeOneFrameAfterTheOther) {
  std::string lines;
  for (int size = 10; size < 40; ++size)
    lines +=
        Str(R"(, { "name": "Line", "Text": { "text": "The quick brown fox jumps over the lazy dog", "wrap": false, )",
            R"("fontSize": )", size, " } }");
  TestWindow window(R"({ "name": "View", "children": [{ "name": "First" })" + lines + "] }");
  std::vector<size_t> seen;
  for (int frame = 0; frame < 10; ++frame) {
    window.Frame();
    seen.push_back(window.Shared<InterfaceFrame>().screen.vertices.size());
  }
  EXPECT_LT(seen[0], seen.back());
  EXPECT_EQ(seen[8], seen.back()) << "all are there";
}

// Texts by other players are limited in what they cost to draw, such as thousands of long names in a party or above
// heads.
TEST(TextTest, HoldsUpNobodyWhoeverWritesItAndHowOften) {
  GameApp app;
  const auto write = [](CanvasSpace space, int count) {
    GameObject& canvas = CreateObject("Canvas");
    canvas.AddComponent<Canvas>().space = space;
    canvas.AddComponent<Column>();
    for (int i = 0; i < count; ++i) {
      auto& name = CreateObject("Name", &canvas).AddComponent<Text>();
      name.wrap = false;
      name.SetStyle("scene");
      name.SetText(std::string(1000, 'W'));
    }
  };
  for (int i = 0; i < 10; ++i) write(CanvasSpace::World, 5);
  write(CanvasSpace::Screen, 50);
  app.Frames(2);
  const auto& frame = app.Shared<InterfaceFrame>();
  constexpr size_t OF_A_NAME = 1000 * 9 * 4;  // vertices, with the outline
  EXPECT_GT(frame.world.vertices.size(), 10 * OF_A_NAME);
  EXPECT_LT(frame.world.vertices.size(), 40 * OF_A_NAME);
  EXPECT_GT(frame.screen.vertices.size(), OF_A_NAME / 100);
  EXPECT_LT(frame.screen.vertices.size(), 10 * OF_A_NAME) << "much of it is beyond the screen";
}

TEST(TextTest, IsSeenInItsColourAndClippedByMasks) {
  TestWindow window(R"({ "name": "View", "size": [40, 60], "Mask": {}, "children": [
      { "name": "Words", "anchor": "left", "Text": { "text": "<color=#ff0000>MMMMMMMMM</color>", "fontSize": 40, "wrap": false, "color": "white" } } ] })");
  const Picture shot = Picture::Of(window);
  const Color ground = Picture(1, 1).pixels[0];
  int red = 0;
  for (int y = 300; y < 420; ++y)
    for (int x = 500; x < 800; ++x) {
      if (shot.At(x, y) == ground) continue;
      EXPECT_TRUE(x >= 620 && x < 660) << x << " lies outside the mask";
      red += shot.At(x, y).r > 0.9f && shot.At(x, y).g < 0.1f;
    }
  EXPECT_GT(red, 100);
}
