#include "engine/ui/TextLayout.h"

#include <unicode/ubidi.h>

#include <algorithm>
#include <limits>
#include <numeric>
#include <span>

#include "engine/base/Utf8.h"
#include "engine/object/Colors.h"

namespace engine {

static constexpr char LITERAL = '\x01';  // before a "<" that is no tag

std::string PlainText(std::string_view text) {
  std::string plain;
  plain.reserve(text.size());
  for (const char c : text) {
    if (c == LITERAL) continue;
    if (c == '<') plain += LITERAL;
    plain += c;
  }
  return plain;
}

static bool IsShown(char c) { return static_cast<uint8_t>(c) >= 0x20 || c == '\n'; }

void TextLayout::SetPlain(int family, std::string_view text) {
  colors_.clear();
  text_.clear();
  for (const char c : text)
    if (IsShown(c)) text_ += c;
    else if (c == '\t') text_ += ' ';
  ShapeText(family);
}

void TextLayout::SetMarked(int family, std::string_view text, const Colors& colors) {
  if (text.find_first_of("<\x01") == std::string_view::npos) return SetPlain(family, text);
  colors_.clear();
  text_.clear();
  std::vector<std::optional<Color>> open;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == LITERAL && i + 1 < text.size() && text[i + 1] == '<') {
      text_ += text[++i];
      continue;
    }
    if (text[i] != '<') {
      if (IsShown(text[i])) text_ += text[i];
      else if (text[i] == '\t') text_ += ' ';
      continue;
    }
    const size_t end = text.find('>', i);
    const std::string_view tag = end == std::string_view::npos ? std::string_view{} : text.substr(i + 1, end - i - 1);
    if (tag == "/color" && !open.empty()) {
      open.pop_back();
    } else if (const auto color = tag.starts_with("color=") ? colors.Find(tag.substr(6)) : std::nullopt) {
      open.push_back(color);
    } else {
      text_ += '<';  // no tag of ours: it stands as written
      continue;
    }
    colors_.push_back({static_cast<uint32_t>(text_.size()), open.empty() ? std::nullopt : open.back()});
    i = end;
  }
  ShapeText(family);
}

void TextLayout::ShapeText(int family) {
  if (ValidUtf8Length(text_) != text_.size()) {
    text_ = MendUtf8(text_);
    colors_.clear();  // their places have moved
  }
  Fonts& fonts = Fonts::Current();
  metrics_ = fonts.Metrics(family);
  glyphs_.clear();
  paragraphs_.clear();
  naturalWidth_ = 0;
  for (size_t begin = 0;;) {
    const size_t end = std::min(text_.find('\n', begin), text_.size());
    const size_t first = glyphs_.size();
    fonts.Shape(family, std::string_view(text_).substr(begin, end - begin), glyphs_);
    float width = 0;
    for (size_t i = first; i < glyphs_.size(); ++i) {
      glyphs_[i].at += static_cast<uint32_t>(begin);
      width += glyphs_[i].advance;
    }
    paragraphs_.push_back({static_cast<uint32_t>(begin), static_cast<uint32_t>(end), static_cast<uint32_t>(first),
                           static_cast<uint32_t>(glyphs_.size() - first), width});
    naturalWidth_ = std::max(naturalWidth_, width);
    if (end == text_.size()) break;
    begin = end + 1;
  }
  lines_ = paragraphs_;
  width_.reset();
  PlaceGlyphs();
}

// Hebrew and Arabic stand from right to left, and numbers among them from left to right.
void TextLayout::PlaceGlyphs() {
  pens_.resize(glyphs_.size());
  std::vector<UBiDiLevel> levels;
  std::vector<int32_t> order;  // from left to right; empty when that is how they are read
  for (const TextLine& line : lines_) {
    const std::span glyphs(glyphs_.data() + line.firstGlyph, line.glyphCount);
    float* const pens = pens_.data() + line.firstGlyph;
    order.clear();
    if (std::ranges::any_of(glyphs, [](const Glyph& glyph) { return glyph.level > 0; })) {
      order.resize(glyphs.size());
      std::iota(order.begin(), order.end(), 0);
      levels.clear();  // without the spaces where the line was broken: they stay behind it
      for (const Glyph& glyph : glyphs)
        if (glyph.at < line.end) levels.push_back(glyph.level);
      ubidi_reorderVisual(levels.data(), static_cast<int32_t>(levels.size()), order.data());
    }
    float pen = 0;
    for (size_t i = 0; i < glyphs.size(); ++i) {
      const size_t next = order.empty() ? i : static_cast<size_t>(order[i]);
      pens[next] = pen;
      pen += glyphs[next].advance;
    }
  }
}

// ---------------------------------------------------------------- breaking lines

static char32_t CharacterAt(std::string_view text, size_t at) {
  text.remove_prefix(at);
  return TakeUtf8(text).value_or(BROKEN_CHARACTER);
}

static bool IsSpace(char32_t c) { return c == ' ' || c == 0x3000; }
static bool IsEastAsian(char32_t c) {
  return (c >= 0x3001 && c < 0xa000) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xff01 && c < 0xff61);
}
static bool IsThai(char32_t c) { return c >= 0x0e01 && c < 0x0e5c; }
static bool IsThaiLeadingVowel(char32_t c) { return c >= 0x0e40 && c <= 0x0e44; }
static bool IsOneOf(char32_t c, std::u32string_view list) { return list.find(c) != std::u32string_view::npos; }

static bool MayBreakBetween(char32_t before, char32_t after) {
  if (IsSpace(before)) return !IsSpace(after);
  if (before == '-' || before == '/') return after >= 'A';
  // Thai has no spaces between words; a vowel written before its consonant begins a new syllable.
  if (IsThai(before) && IsThaiLeadingVowel(after)) return !IsThaiLeadingVowel(before);
  if (!IsEastAsian(before) && !IsEastAsian(after)) return false;
  return !IsSpace(after) &&
         !IsOneOf(after, U"、。，．：；？！」』）］｝〉》】・ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ々,.!?)]}:;") &&
         !IsOneOf(before, U"「『（［｛〈《【([{");
}

bool TextLayout::Break(std::optional<float> width) {
  if (width && naturalWidth_ <= *width + 1e-3f) width.reset();
  if (width == width_) return false;
  width_ = width;
  if (!width) return lines_ = paragraphs_, PlaceGlyphs(), true;
  lines_.clear();
  for (const TextLine& paragraph : paragraphs_) {
    const size_t end = paragraph.firstGlyph + paragraph.glyphCount;
    size_t first = paragraph.firstGlyph, chance = first;
    float x = 0, inkEnd = 0, inkAtChance = 0, xAtChance = 0;  // a line's width leaves out the spaces at its end
    const auto finish = [&](size_t next, float ink) {
      uint32_t last = next == end ? paragraph.end : glyphs_[next].at;
      if (next != end)
        while (last > glyphs_[first].at && text_[last - 1] == ' ') --last;
      lines_.push_back({first < end ? glyphs_[first].at : paragraph.begin, last, static_cast<uint32_t>(first),
                        static_cast<uint32_t>(next - first), ink});
      first = next;
    };
    for (size_t i = first; i < end; ++i) {
      const char32_t character = CharacterAt(text_, glyphs_[i].at);
      const bool newCharacter = i > first && glyphs_[i].at != glyphs_[i - 1].at;
      if (newCharacter && MayBreakBetween(CharacterAt(text_, glyphs_[i - 1].at), character)) {
        chance = i;
        inkAtChance = inkEnd;
        xAtChance = x;
      }
      if (!IsSpace(character) && x + glyphs_[i].advance > *width + 1e-3f && i > first) {
        if (chance > first) {
          finish(chance, inkAtChance);
          x -= xAtChance;
          inkEnd -= xAtChance;
        } else if (newCharacter) {  // one word longer than the line
          finish(i, inkEnd);
          x = inkEnd = 0;
        }
        chance = first;
      }
      x += glyphs_[i].advance;
      if (!IsSpace(character)) inkEnd = x;
    }
    finish(end, first == paragraph.firstGlyph ? paragraph.width : inkEnd);
  }
  PlaceGlyphs();
  return true;
}

// ---------------------------------------------------------------- the caret

TextLayout::Place TextLayout::PlaceOf(uint32_t byte) const {
  Place place;
  while (place.line + 1 < lines_.size() && lines_[place.line + 1].begin <= byte) ++place.line;
  const TextLine& line = lines_[place.line];
  if (line.glyphCount == 0) return place;
  const uint32_t end = line.firstGlyph + line.glyphCount;
  uint32_t next = line.firstGlyph;
  while (next < end && glyphs_[next].at < byte) ++next;
  const bool isBehind = next == end;  // the last character
  if (isBehind) --next;
  const bool atItsRight = isBehind != (glyphs_[next].level % 2 == 1);
  place.x = pens_[next] + (atItsRight ? glyphs_[next].advance : 0);
  return place;
}

uint32_t TextLayout::ByteAt(size_t index, float x) const {
  const TextLine& line = lines_[std::min(index, lines_.size() - 1)];
  const uint32_t end = line.firstGlyph + line.glyphCount;
  uint32_t byte = line.end;
  float nearest = std::numeric_limits<float>::max();
  for (uint32_t i = line.firstGlyph; i < end;) {
    uint32_t next = i;  // the glyphs of one character
    float left = pens_[i], right = left;
    for (; next < end && glyphs_[next].at == glyphs_[i].at; ++next) {
      left = std::min(left, pens_[next]);
      right = std::max(right, pens_[next] + glyphs_[next].advance);
    }
    if (const float away = std::max({left - x, x - right, 0.0f}); away < nearest) {
      nearest = away;
      const bool isBefore = (x < (left + right) / 2) != (glyphs_[i].level % 2 == 1);
      byte = isBefore ? glyphs_[i].at : next < end ? glyphs_[next].at : line.end;
    }
    i = next;
  }
  return byte;
}

}  // namespace engine
