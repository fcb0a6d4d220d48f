#include "engine/ui/Image.h"

#include <cmath>
#include <optional>

#include "engine/base/Log.h"
#include "engine/data/Download.h"

namespace engine {

static const Register<Image, RawImage> registered;
static const ObjectKeys<Image> keys({"sprite"});
static const ObjectKeys<Graphic, Image> graphicKeys({"color", "takesPointer"});

void Image::Describe(ClassBuilder<Image>& image) {
  image.Fields<&Image::sprite, &Image::keepAspect, &Image::fill, &Image::fillFrom>()
      .Methods<&Image::SetSprite, &Image::SetFill>();
}

void Image::SetFill(float value) {
  if (std::exchange(fill, value) != value) Changed();
}

void Image::ShowInstead(const Sprite* other, const Color& tint) {
  if (instead_ == other && tint_ == tint) return;
  instead_ = other;
  tint_ = tint;
  Changed();
}

float Image::NaturalHeight(float width) {
  if (!sprite) return 0;
  const Vector2 size = sprite->Size();
  return keepAspect && size.x > 0 && width > 0 ? width * size.y / size.x : size.y;
}

static Rect KeepAspect(const Rect& area, Vector2 size) {
  if (size.x <= 0 || size.y <= 0) return area;
  const float scale = std::min(area.width / size.x, area.height / size.y);
  const Vector2 fits = size * scale;
  return {area.x + (area.width - fits.x) / 2, area.y + (area.height - fits.y) / 2, fits.x, fits.y};
}

namespace {

// Where the painter finds a picture, and how much that place enlarges it.
struct Source {
  Rect texels;
  float texelsPerPixel = 1;
};

// The atlas has it, unless it is large: then its own texture does. None while there is nothing to see.
std::optional<Source> Use(Painter& painter, const Sprite* sprite, float pixelsWanted) {
  if (!sprite) {
    painter.UseAtlas();
    return Source{{painter.atlas.WhitePixel().x, painter.atlas.WhitePixel().y, 0, 0}};
  }
  const int halvings = pixelsWanted > 0 ? std::clamp(FloorToInt(std::log2(1 / pixelsWanted) + 0.3f), 0, 5) : 0;
  if (const Atlas::Place* place = painter.atlas.Picture(*sprite, halvings)) {
    painter.UseAtlas();
    const Rect texels{static_cast<float>(place->x), static_cast<float>(place->y), static_cast<float>(place->width),
                      static_cast<float>(place->height)};
    return Source{texels, texels.width / sprite->Size().x};
  }
  if (!sprite->Source().IsTarget() && sprite->Source().Pixels().empty()) return std::nullopt;
  painter.UseTexture(&sprite->Source());
  return Source{sprite->Area()};
}

// Leaves a share of a rectangle, at its beginning or at its end.
void Shorten(Rect& area, bool across, float share, bool atEnd) {
  float& start = across ? area.x : area.y;
  float& length = across ? area.width : area.height;
  if (atEnd) start += length * (1 - share);
  length *= share;
}

// Stretched, a picture's edge would mix with what lies beside it in the texture.
void LeaveOutEdges(Rect& texels, const Rect& area, float pixelsPerUnit) {
  if (area.width * pixelsPerUnit > texels.width * 1.01f && texels.width > 1)
    texels = {texels.x + 0.5f, texels.y, texels.width - 1, texels.height};
  if (area.height * pixelsPerUnit > texels.height * 1.01f && texels.height > 1)
    texels = {texels.x, texels.y + 0.5f, texels.width, texels.height - 1};
}

}  // namespace

void Image::Paint(Painter& painter, const Rect& given) {
  const Sprite* sprite = instead_ ? instead_ : this->sprite;
  const float shown = Clamp01(fill);
  if (shown <= 0 || (keepAspect && !sprite)) return;
  Rect area = sprite && keepAspect ? KeepAspect(given, sprite->Size()) : given;
  const bool bordered = sprite && sprite->Border() != Vector4{};
  const float enlarged =
      !sprite || bordered ? 1 : std::max(area.width / sprite->Size().x, area.height / sprite->Size().y);
  std::optional<Source> source = Use(painter, sprite, enlarged * painter.pixelsPerUnit);
  if (!source) return;

  Rect& texels = source->texels;
  if (shown < 1) {
    if (fillFrom >= FillFrom::Clockwise) return PaintPie(painter, area, texels);
    // A bordered picture gets shorter, any other is cut. The rows of a texture go down.
    const bool across = fillFrom <= FillFrom::Right;
    Shorten(area, across, shown, fillFrom == FillFrom::Right || fillFrom == FillFrom::Top);
    if (!bordered) Shorten(texels, across, shown, fillFrom == FillFrom::Right || fillFrom == FillFrom::Bottom);
  }
  if (bordered) return PaintNine(painter, area, sprite->Border(), texels, source->texelsPerPixel);
  LeaveOutEdges(texels, area, painter.pixelsPerUnit);
  painter.Box(area, texels, Shown());
}

// border: left, top, right, bottom
void Image::PaintNine(Painter& painter, const Rect& area, const Vector4& border, const Rect& texels,
                      float texelsPerPixel) const {
  const float narrow = std::min(1.0f, area.width / std::max(1.0f, border.x + border.z));
  const float low = std::min(1.0f, area.height / std::max(1.0f, border.y + border.w));
  const float x[] = {area.x, area.x + border.x * narrow, area.x + area.width - border.z * narrow, area.x + area.width};
  const float y[] = {area.y + area.height, area.y + area.height - border.y * low, area.y + border.w * low, area.y};
  const float t = texelsPerPixel;
  const float u[] = {texels.x, texels.x + border.x * t, texels.x + texels.width - border.z * t,
                     texels.x + texels.width};
  const float v[] = {texels.y, texels.y + border.y * t, texels.y + texels.height - border.w * t,
                     texels.y + texels.height};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column)
      painter.Box({x[column], y[row + 1], x[column + 1] - x[column], y[row] - y[row + 1]},
                  {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}, Shown());
}

// Round its middle, from the top.
void Image::PaintPie(Painter& painter, const Rect& area, const Rect& texels) const {
  const auto at = [&](float turn) {
    const float angle = turn * 2 * PI, sine = std::sin(angle), cosine = std::cos(angle);
    const float reach = std::max(std::abs(sine), std::abs(cosine));
    const float side = fillFrom == FillFrom::Clockwise ? 1.0f : -1.0f;
    const Vector2 p{0.5f + side * sine / reach / 2, 0.5f + cosine / reach / 2};
    return Painter::Corner{{area.x + area.width * p.x, area.y + area.height * p.y},
                           {texels.x + texels.width * p.x, texels.y + texels.height * (1 - p.y)}};
  };
  const Painter::Corner middle{{area.x + area.width / 2, area.y + area.height / 2},
                               {texels.x + texels.width / 2, texels.y + texels.height / 2}};
  const float end = Clamp01(fill);
  float from = 0;
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
    const float to = std::min(corner, end);
    if (to <= from) break;
    const Painter::Corner a = at(from), b = at(to);
    painter.Quad({middle, a, b, b}, Shown());
    from = to;
  }
}

// ---------------------------------------------------------------- raw images

void RawImage::Describe(ClassBuilder<RawImage>& image) {
  image.Fields<&RawImage::texture, &RawImage::part, &RawImage::address>();
}

void RawImage::SetTexture(Texture* value) {
  const bool isNew = Shown() != value;
  texture = value;
  own_ = nullptr;
  if (isNew) SizeChanged();
}

void RawImage::OnEnable() {
  Graphic::OnEnable();
  if (!address.empty() && fetched_ != address) Fetch(address).Forget();
}
void RawImage::SetAddress(std::string_view value) {
  if (address == value) return;
  address = value;
  fetched_.clear();  // what was fetched before goes, or comes too late
  if (address.empty()) ShowFetched(nullptr);
  else if (IsActiveAndEnabled()) Fetch(address).Forget();
}

Task<> RawImage::Fetch(std::string from) {
  fetched_ = from;
  static constexpr size_t MAX_BYTES = 16u << 20;
  const auto download = Download::Start(from, MAX_BYTES);
  while (download->Result() == DownloadResult::InProgress) co_await NextFrame();
  if (from != address) co_return;  // another one is wanted by now
  const auto& body = download->Body();
  auto picture = std::make_shared<Texture>();
  if (download->Result() != DownloadResult::Success ||
      !picture->SetFile({reinterpret_cast<const char*>(body.data()), body.size()})) {
    LogWarning("RawImage", Str("no picture came from ", from, ": ", download->Error()));
    fetched_.clear();
    picture = nullptr;
  }
  ShowFetched(std::move(picture));
}
void RawImage::ShowFetched(std::shared_ptr<Texture> picture) {
  SetTexture(nullptr);  // it was of something else
  own_ = std::move(picture);
  if (own_) SizeChanged();
}

void RawImage::Paint(Painter& painter, const Rect& area) {
  const Texture* texture = Shown();
  if (!texture || texture->Width() <= 0) return;
  painter.UseTexture(texture);
  const auto width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
  painter.Box(area, {part.x * width, (1 - part.y - part.height) * height, part.width * width, part.height * height},
              GetColor());
}

}  // namespace engine
