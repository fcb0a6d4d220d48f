// The one look of all windows: fonts, text styles and sounds by name. It is the file assets/ui/Theme.json:
//
//   { "class": "Theme",
//     "fonts": [ { "name": "body", "files": ["Cabin-Medium.otf", "DejaVuSans.ttf"] } ],
//     "otherScripts": ["wqy-microhei.ttc"],
//     "texts": [ { "name": "title", "font": "body", "size": 26, "color": "gold", "shadow": "#000000a0" } ],
//     "sounds": [ { "name": "click", "clip": "art/sounds/click" } ] }
//
// Colours have names in assets/colors.json. How a button or a panel looks stands in its template below assets/ui.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

struct FontList {
  std::string name;
  std::vector<std::string> files;  // the first that has a character draws it
  static void Describe(ClassBuilder<FontList>& font);
};

struct TextStyle {
  std::string name;
  std::string font;
  float size = 18;
  Color color = Color::White();
  Color shadow = Color::Clear();
  bool outlined = false;  // the shadow lies all around it: for what is read over the scene
  static void Describe(ClassBuilder<TextStyle>& style);

  int Family() const;

 private:
  friend class Theme;
  mutable int family_ = -1;
};

struct NamedSound {
  std::string name;
  std::string clip;  // the sound's path
  float volume = 1;
  static void Describe(ClassBuilder<NamedSound>& sound);
};

class Theme : public Described<Theme, Asset> {
 public:
  static void Describe(ClassBuilder<Theme>& theme);
  static Theme& Current();

  std::vector<FontList> fonts;
  std::vector<std::string> otherScripts;  // fallback fonts, for what none of a style's own can draw
  std::vector<TextStyle> texts;           // the first is used where no other is named
  std::vector<NamedSound> sounds;

  const TextStyle& Text(std::string_view name) const;
  const NamedSound* Sound(std::string_view name) const;
};

}  // namespace engine
