#include "engine/ui/Fonts.h"

#include <ft2build.h>
#include <harfbuzz/hb-ot.h>
#include <harfbuzz/hb.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include <filesystem>
#include <map>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"
#include "engine/object/App.h"

namespace engine {

static constexpr int EM = 16384;  // HarfBuzz counts in whole numbers: this many to an em

struct Fonts::Library {
  FT_Library freeType = nullptr;
  hb_buffer_t* buffer = hb_buffer_create();
  Library() { FT_Init_FreeType(&freeType); }
  ~Library() {
    hb_buffer_destroy(buffer);
    FT_Done_FreeType(freeType);
  }
};

// A part of a text with one face and one direction.
struct Run {
  uint16_t face = 0;
  uint8_t level = 0;
  size_t begin = 0, end = 0;
};

struct Fonts::Face {
  std::string file;
  FT_Face shape = nullptr;
  hb_font_t* font = nullptr;
  ~Face() {
    hb_font_destroy(font);
    FT_Done_Face(shape);
  }
  bool Has(char32_t character) const {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(font, character, &glyph);
  }
  bool Draws(std::string_view letter) const;  // with all its marks
  void Shape(hb_buffer_t* buffer, std::string_view text, const Run& run, std::vector<Glyph>& glyphs) const;
};

Fonts::Fonts() : library_(std::make_unique<Library>()) {}
Fonts::~Fonts() {
  faces_.clear();  // before the library they belong to
}
Fonts& Fonts::Current() { return App::Current().Shared<Fonts>(); }

// ---------------------------------------------------------------- files

// By file name, wherever below the system's font folders they are.
static const std::map<std::string, std::filesystem::path, std::less<>>& SystemFonts() {
  static const auto found = [] {
    std::map<std::string, std::filesystem::path, std::less<>> fonts;
    for (const char* folder :
         {"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts", "/System/Library/Fonts"}) {
      std::error_code error;
      for (std::filesystem::recursive_directory_iterator at(folder, error), end; !error && at != end;
           at.increment(error))
        if (at->is_regular_file(error)) fonts.emplace(at->path().filename().string(), at->path());
    }
    return fonts;
  }();
  return found;
}

int Fonts::OpenFace(const std::string& file) {
  for (size_t i = 0; i < faces_.size(); ++i)
    if (faces_[i]->file == file) return static_cast<int>(i);
  std::filesystem::path path = App::Current().assets.Folder() / "fonts" / file;
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) {
    const auto found = SystemFonts().find(file);
    if (found == SystemFonts().end()) return -1;
    path = found->second;
  }
  auto face = std::make_unique<Face>();
  face->file = file;
  if (FT_New_Face(library_->freeType, path.c_str(), 0, &face->shape) != 0) {
    LogWarning("Fonts", Str(path.string(), " is no font"));
    return -1;
  }
  hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
  hb_face_t* tables = hb_face_create(blob, 0);
  face->font = hb_font_create(tables);
  hb_font_set_scale(face->font, EM, EM);
  hb_face_destroy(tables);
  hb_blob_destroy(blob);
  faces_.push_back(std::move(face));
  return static_cast<int>(faces_.size()) - 1;
}

int Fonts::Family(const std::vector<std::string>& files) {
  for (size_t i = 0; i < families_.size(); ++i)
    if (families_[i].files == files) return static_cast<int>(i);
  FamilyFaces family{.files = files};
  for (const std::string& file : files)
    if (const int face = OpenFace(file); face >= 0) family.faces.push_back(static_cast<uint16_t>(face));
  if (family.faces.empty()) {
    LogError("Fonts", Str("none of these fonts is here: ", files.empty() ? "(none named)" : files.front()));
  } else {
    hb_font_extents_t extents;
    hb_font_get_h_extents(faces_[family.faces.front()]->font, &extents);
    family.metrics.ascent = static_cast<float>(extents.ascender) / EM;
    family.metrics.descent = static_cast<float>(-extents.descender) / EM;
    family.metrics.lineHeight =
        family.metrics.ascent + family.metrics.descent + static_cast<float>(extents.line_gap) / EM;
  }
  families_.push_back(std::move(family));
  return static_cast<int>(families_.size()) - 1;
}

const FontMetrics& Fonts::Metrics(int family) const { return families_[static_cast<size_t>(family)].metrics; }

bool Fonts::HasCharacter(int family, char32_t character) const {
  for (const uint16_t face : families_[static_cast<size_t>(family)].faces)
    if (faces_[face]->Has(character)) return true;
  return false;
}

// ---------------------------------------------------------------- shaping

static char32_t NextCharacter(std::string_view text, size_t& at) {
  std::string_view rest = text.substr(at);
  const char32_t character = TakeUtf8(rest).value_or(BROKEN_CHARACTER);
  at = text.size() - rest.size();
  return character;
}

static bool IsMark(char32_t character) {
  const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
  return kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
         kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

bool Fonts::Face::Draws(std::string_view letter) const {
  hb_codepoint_t before = 0, whole = 0;
  for (size_t at = 0; at < letter.size();) {
    const char32_t character = NextCharacter(letter, at);
    const bool composed =
        before && hb_unicode_compose(hb_unicode_funcs_get_default(), before, character, &whole) && Has(whole);
    if (!composed && !Has(character)) return false;
    before = composed ? whole : character;
  }
  return true;
}

void Fonts::Face::Shape(hb_buffer_t* buffer, std::string_view text, const Run& run, std::vector<Glyph>& glyphs) const {
  if (run.begin == run.end) return;
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(run.begin),
                     static_cast<int>(run.end - run.begin));
  hb_buffer_guess_segment_properties(buffer);
  const bool fromRight = run.level % 2 == 1;
  hb_buffer_set_direction(buffer, fromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_shape(font, buffer, nullptr, 0);
  if (fromRight) hb_buffer_reverse(buffer);  // it comes from left to right, whichever way it is read
  unsigned count;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
  const auto ems = [](hb_position_t value) { return static_cast<float>(value) / EM; };
  constexpr int MAX_MARKS = 4;  // on a letter: a hundred of them would pile up over all that stands above it
  int marks = 0;
  for (unsigned i = 0; i < count; ++i) {
    const bool isMark = i > 0 && infos[i].cluster == infos[i - 1].cluster && places[i].x_advance == 0;
    marks = isMark ? marks + 1 : 0;
    if (marks <= MAX_MARKS)
      glyphs.push_back({run.face, run.level, infos[i].codepoint, infos[i].cluster, ems(places[i].x_advance),
                        ems(places[i].x_offset), ems(places[i].y_offset)});
  }
}

// The levels of bidirectional text, one for each UTF-16 unit; empty when all is read from left to right.
static std::vector<UBiDiLevel> FindLevels(std::string_view text) {
  constexpr uint8_t HEBREW = 0xD6;  // the first byte of its letters; what is read from right to left begins there
  if (std::ranges::none_of(text, [](char c) { return static_cast<uint8_t>(c) >= HEBREW; })) return {};
  std::u16string units = ToUtf16(text);
  // Direction overrides and isolates are ignored: they would also turn round what stands beside a player's words.
  for (char16_t& unit : units)
    if ((unit >= 0x202A && unit <= 0x202E) || (unit >= 0x2066 && unit <= 0x2069)) unit = 0x200B;
  const auto size = static_cast<int32_t>(units.size());
  // A line's direction is that of most of its letters, not of the first one: many lines begin with a player's name.
  int fromRight = 0;  // how many more letters are read from the right than from the left
  for (int32_t i = 0; i < size;) {
    UChar32 letter;
    U16_NEXT(units.data(), i, size, letter);
    const UCharDirection way = u_charDirection(letter);
    fromRight += (way == U_RIGHT_TO_LEFT || way == U_RIGHT_TO_LEFT_ARABIC) - (way == U_LEFT_TO_RIGHT);
  }
  const std::unique_ptr<UBiDi, decltype(&ubidi_close)> rules(ubidi_open(), ubidi_close);
  UErrorCode error = U_ZERO_ERROR;
  ubidi_setPara(rules.get(), units.data(), size, fromRight > 0 ? UBIDI_RTL : UBIDI_LTR, nullptr, &error);
  if (U_FAILURE(error) || ubidi_getDirection(rules.get()) == UBIDI_LTR) return {};
  const UBiDiLevel* levels = ubidi_getLevels(rules.get(), &error);
  return U_FAILURE(error) ? std::vector<UBiDiLevel>() : std::vector(levels, levels + units.size());
}

// In runs, each of one font and one script. A letter takes its marks with it, and spaces and the like stay with what is
// before them.
void Fonts::Shape(int family, std::string_view text, std::vector<Glyph>& glyphs) {
  const auto& faces = families_[static_cast<size_t>(family)].faces;
  if (faces.empty()) {  // something to lay out by
    for (size_t at = 0; at < text.size();) {
      glyphs.push_back({.at = static_cast<uint32_t>(at), .advance = 0.5f});
      NextCharacter(text, at);
    }
    return;
  }

  const std::vector<UBiDiLevel> levels = FindLevels(text);
  size_t unit = 0;
  Run run{faces.front(), levels.empty() ? uint8_t{0} : levels.front()};
  hb_script_t runScript = HB_SCRIPT_COMMON;
  const auto end = [&](size_t at) {
    run.end = at;
    faces_[run.face]->Shape(library_->buffer, text, run, glyphs);
  };
  for (size_t at = 0; at < text.size();) {
    const size_t begin = at;
    const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), NextCharacter(text, at));
    for (size_t next = at; next < text.size() && IsMark(NextCharacter(text, next));) at = next;
    const std::string_view letter = text.substr(begin, at - begin);
    const bool joins = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED;
    uint16_t face = run.face;
    if (!joins || begin == run.begin || !faces_[face]->Draws(letter)) {
      const auto found = std::ranges::find_if(faces, [&](uint16_t each) { return faces_[each]->Draws(letter); });
      face = found != faces.end() ? *found : faces.front();
    }
    const bool newScript = !joins && runScript != HB_SCRIPT_COMMON && script != runScript;
    const uint8_t level = levels.empty() ? uint8_t{0} : levels[unit];
    if (!levels.empty()) unit += Utf16Length(letter);
    if (face != run.face || level != run.level || newScript) {
      end(begin);
      run = {face, level, begin};
      runScript = HB_SCRIPT_COMMON;
    }
    if (!joins) runScript = script;
  }
  end(text.size());
}

// ---------------------------------------------------------------- pictures

GlyphPicture Fonts::Draw(uint16_t face, uint32_t glyph, float pixels, float shift) const {
  GlyphPicture picture;
  if (face >= faces_.size()) return picture;
  FT_Face shape = faces_[face]->shape;
  FT_Set_Char_Size(shape, 0, std::max<FT_F26Dot6>(64, static_cast<FT_F26Dot6>(pixels * 64)), 72, 72);
  // Light hinting puts horizontal strokes on whole pixels and leaves widths alone.
  if (FT_Load_Glyph(shape, glyph, FT_LOAD_TARGET_LIGHT) != 0) return picture;
  if (shape->glyph->format == FT_GLYPH_FORMAT_OUTLINE)
    FT_Outline_Translate(&shape->glyph->outline, static_cast<FT_Pos>(shift * 64), 0);
  if (FT_Render_Glyph(shape->glyph, FT_RENDER_MODE_NORMAL) != 0) return picture;
  const FT_Bitmap& bitmap = shape->glyph->bitmap;
  if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return picture;
  picture.width = static_cast<int32_t>(bitmap.width);
  picture.height = static_cast<int32_t>(bitmap.rows);
  picture.left = shape->glyph->bitmap_left;
  picture.top = shape->glyph->bitmap_top;
  picture.coverage.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height));
  for (int32_t y = 0; y < picture.height; ++y)
    std::copy_n(bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch, picture.width,
                picture.coverage.begin() + static_cast<ptrdiff_t>(y) * picture.width);
  return picture;
}

}  // namespace engine
