#include "engine/ui/Theme.h"

#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/ui/Fonts.h"

namespace engine {

static const Register<Theme> registered;

void FontList::Describe(ClassBuilder<FontList>& font) { font.Fields<&FontList::name, &FontList::files>(); }
void TextStyle::Describe(ClassBuilder<TextStyle>& style) {
  style.Fields<&TextStyle::name, &TextStyle::font, &TextStyle::size, &TextStyle::color, &TextStyle::shadow,
               &TextStyle::outlined>();
}
void NamedSound::Describe(ClassBuilder<NamedSound>& sound) {
  sound.Fields<&NamedSound::name, &NamedSound::clip, &NamedSound::volume>();
}
void Theme::Describe(ClassBuilder<Theme>& theme) {
  theme.Fields<&Theme::fonts, &Theme::otherScripts, &Theme::texts, &Theme::sounds>();
}

namespace {
struct LoadedTheme {
  Theme* theme = nullptr;
};
}  // namespace

Theme& Theme::Current() {
  App& app = App::Current();
  Theme*& theme = app.Shared<LoadedTheme>().theme;
  if (!theme && app.assets.Exists("ui/Theme")) theme = app.assets.Load<Theme>("ui/Theme");
  if (!theme) theme = &app.assets.Create<Theme>("Theme");
  if (theme->fonts.empty()) theme->fonts.push_back({"body", {"DejaVuSans.ttf"}});
  if (theme->texts.empty()) theme->texts.emplace_back();
  return *theme;
}

int TextStyle::Family() const {
  if (family_ >= 0) return family_;
  const Theme& theme = Theme::Current();
  const FontList* list = &theme.fonts.front();
  for (const FontList& each : theme.fonts)
    if (each.name == font) list = &each;
  std::vector<std::string> files = list->files;
  files.insert(files.end(), theme.otherScripts.begin(), theme.otherScripts.end());
  return family_ = Fonts::Current().Family(files);
}

const TextStyle& Theme::Text(std::string_view name) const {
  for (const TextStyle& style : texts)
    if (style.name == name) return style;
  if (!name.empty()) LogWarning("Theme", Str("there is no text style ", name));
  return texts.front();
}

const NamedSound* Theme::Sound(std::string_view name) const {
  for (const NamedSound& sound : sounds)
    if (sound.name == name) return &sound;
  return nullptr;
}

}  // namespace engine
