#include "tests/kit/Picture.h"

#include <stb/stb_image_write.h>

#include "engine/input/Input.h"
#include "engine/view/Texture.h"

using namespace engine;

namespace {

struct Texels {
  const uint8_t* data;
  int width, height;
  bool multiplied;  // the colours are already multiplied by alpha

  Color At(int x, int y) const {
    x = std::clamp(x, 0, width - 1);
    y = std::clamp(y, 0, height - 1);
    const uint8_t* p = data + (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) * 4;
    const float a = static_cast<float>(p[3]) / 255, by = (multiplied ? 1 : a) / 255;
    return {static_cast<float>(p[0]) * by, static_cast<float>(p[1]) * by, static_cast<float>(p[2]) * by, a};
  }
  Color Sample(float u, float v) const {
    u -= 0.5f;
    v -= 0.5f;
    const int x = FloorToInt(u), y = FloorToInt(v);
    const float fx = u - static_cast<float>(x), fy = v - static_cast<float>(y);
    return Lerp(Lerp(At(x, y), At(x + 1, y), fx), Lerp(At(x, y + 1), At(x + 1, y + 1), fx), fy);
  }
};

float Side(const InterfaceVertex& a, const InterfaceVertex& b, float x, float y) {
  return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
}

}  // namespace

Picture Picture::Of(App& app) {
  const Input& input = app.Shared<Input>();
  Picture picture(input.screenWidth, input.screenHeight);
  const auto& frame = app.Shared<InterfaceFrame>();
  picture.Draw(frame.screen, frame.atlas);
  return picture;
}

void Picture::Draw(const DrawList& list, const InterfaceAtlas& atlas) {
  for (const DrawCommand& command : list.commands) {
    const Texels texels = command.texture ? Texels{command.texture->Pixels().data(), command.texture->Width(),
                                                   command.texture->Height(), false}
                                          : Texels{atlas.pixels.data(), atlas.width, atlas.height, true};
    if (!texels.data) continue;
    for (uint32_t quad = command.firstQuad; quad < command.firstQuad + command.quadCount; ++quad) {
      const InterfaceVertex* v = &list.vertices[quad * 4];
      for (int half = 0; half < 2; ++half) {
        const InterfaceVertex &a = v[0], &b = v[1 + half], &c = v[2 + half];
        const float area = Side(a, b, c.x, c.y);
        if (area == 0) continue;
        const int left = std::max(0, FloorToInt(std::min({a.x, b.x, c.x}))),
                  right = std::min(width, CeilToInt(std::max({a.x, b.x, c.x})));
        const int low = std::max(0, FloorToInt(std::min({a.y, b.y, c.y}))),
                  high = std::min(height, CeilToInt(std::max({a.y, b.y, c.y})));
        for (int y = low; y < high; ++y)
          for (int x = left; x < right; ++x) {
            const float px = static_cast<float>(x) + 0.5f, py = static_cast<float>(y) + 0.5f;
            const float wa = Side(b, c, px, py) / area, wb = Side(c, a, px, py) / area, wc = 1 - wa - wb;
            // A point on an edge that two triangles share belongs to the first one only.
            if (wa < 0 || wb < 0 || wc < 0 || (half == 1 && wc == 0)) continue;
            const Color texel = texels.Sample(wa * a.u + wb * b.u + wc * c.u, wa * a.v + wb * b.v + wc * c.v);
            const auto part = [&](int shift) { return static_cast<float>(a.color >> shift & 255) / 255; };
            const Color top = texel * Color{part(0), part(8), part(16), part(24)};
            Color& under = pixels[static_cast<size_t>((height - 1 - y) * width + x)];
            const float rest = 1 - top.a;
            under = {top.r + under.r * rest, top.g + under.g * rest, top.b + under.b * rest, top.a + under.a * rest};
          }
      }
    }
  }
}

bool Picture::Save(const std::string& file) const {
  std::vector<uint8_t> bytes;
  bytes.reserve(pixels.size() * 3);
  for (const Color& pixel : pixels)
    for (const float part : {pixel.r, pixel.g, pixel.b})
      bytes.push_back(static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f));
  return stbi_write_png(file.c_str(), width, height, 3, bytes.data(), width * 3) != 0;
}
