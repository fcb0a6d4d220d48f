#include "engine/view/Sprite.h"

#include "engine/object/App.h"

namespace engine {

static const Register<Sprite, SpriteBorders> registered;
static const AssetFile<Sprite> png(".png"), jpeg(".jpg");

void Sprite::Describe(ClassBuilder<Sprite>& sprite) {
  sprite.Fields<&Sprite::sheet, &Sprite::area, &Sprite::pivot, &Sprite::pixelsPerUnit, &Sprite::border>();
}
void SpriteBorder::Describe(ClassBuilder<SpriteBorder>& border) {
  border.Fields<&SpriteBorder::name, &SpriteBorder::border>();
}
void SpriteBorders::Describe(ClassBuilder<SpriteBorders>& borders) { borders.Fields<&SpriteBorders::pictures>(); }

Rect Sprite::Area() const {
  if (area.width > 0) return area;
  return {0, 0, static_cast<float>(Source().Width()), static_cast<float>(Source().Height())};
}

const Vector4& Sprite::Border() const {
  if (border) return *border;
  border.emplace();
  Assets& assets = App::Current().assets;
  const std::string beside = Path().substr(0, Path().rfind('/') + 1) + "interface";
  if (!File().empty() && assets.Exists(beside))
    if (const auto* borders = assets.Load<SpriteBorders>(beside))
      for (const auto& [name, edges] : borders->pictures)
        if (name == Name()) border = edges;
  return *border;
}

}  // namespace engine
