// Fonts: which glyphs stand for a text, how wide they are, and what they look like. Works without a screen, since
// layouts measure text everywhere.
//
// A family is a list of font files that are tried in turn for each character, so that one text may mix Latin, Cyrillic,
// Thai and Japanese. Lengths are in ems: multiply by the font size.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Glyph {
  uint16_t face = 0;
  uint8_t level = 0;   // in bidirectional text: odd when its character is read from right to left
  uint32_t index = 0;  // in that face
  uint32_t at = 0;     // the byte of the text where its character begins
  float advance = 0;   // to the next glyph
  float x = 0, y = 0;  // from the pen, y upwards
};

struct GlyphPicture {
  int32_t width = 0, height = 0;
  int32_t left = 0, top = 0;  // from the pen to its upper left corner, top upwards
  std::vector<uint8_t> coverage;
};

struct FontMetrics {
  float ascent = 0.8f, descent = 0.2f, lineHeight = 1.2f;
};

class Fonts {
 public:
  Fonts();
  ~Fonts();
  static Fonts& Current();

  // A number for a list of files, best first. A file is looked for below assets/fonts and where the system keeps its
  // fonts; missing ones are left out.
  int Family(const std::vector<std::string>& files);

  // Appends the glyphs of one line of text, in the order in which it is read.
  void Shape(int family, std::string_view text, std::vector<Glyph>& glyphs);
  const FontMetrics& Metrics(int family) const;
  bool HasCharacter(int family, char32_t character) const;

  // shift: how far right of a whole pixel it begins, 0..1.
  GlyphPicture Draw(uint16_t face, uint32_t glyph, float pixels, float shift) const;

 private:
  struct Face;
  struct FamilyFaces {
    std::vector<std::string> files;
    std::vector<uint16_t> faces;
    FontMetrics metrics;
  };
  int OpenFace(const std::string& file);

  struct Library;
  std::unique_ptr<Library> library_;
  std::vector<std::unique_ptr<Face>> faces_;
  std::vector<FamilyFaces> families_;
};

}  // namespace engine
