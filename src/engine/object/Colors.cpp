#include "engine/object/Colors.h"

#include <array>
#include <utility>

namespace engine {

static constexpr std::pair<std::string_view, uint32_t> STANDARD[] = {
    {"aqua", 0x00ffff},      {"black", 0x000000},   {"blue", 0x0000ff},    {"brown", 0xa52a2a},  {"cyan", 0x00ffff},
    {"darkblue", 0x0000a0},  {"fuchsia", 0xff00ff}, {"gray", 0x808080},    {"green", 0x008000},  {"grey", 0x808080},
    {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},    {"magenta", 0xff00ff}, {"maroon", 0x800000}, {"navy", 0x000080},
    {"olive", 0x808000},     {"orange", 0xffa500},  {"purple", 0x800080},  {"red", 0xff0000},    {"silver", 0xc0c0c0},
    {"teal", 0x008080},      {"white", 0xffffff},   {"yellow", 0xffff00}};

static Color FromBytes(uint32_t rgba) {
  const auto part = [&](int shift) { return static_cast<float>(rgba >> shift & 255) / 255; };
  return {part(24), part(16), part(8), part(0)};
}

static std::optional<Color> ReadDigits(std::string_view digits) {
  if (digits.size() != 6 && digits.size() != 8) return std::nullopt;
  uint32_t value = 0;
  for (const char c : digits) {
    const int digit = c >= '0' && c <= '9'   ? c - '0'
                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                             : -1;
    if (digit < 0) return std::nullopt;
    value = value << 4 | static_cast<uint32_t>(digit);
  }
  return FromBytes(digits.size() == 6 ? value << 8 | 255 : value);
}

void Colors::SetName(std::string name, Color color) { names_[std::move(name)] = color; }

std::optional<Color> Colors::Find(std::string_view text) const {
  if (text.starts_with('#')) return ReadDigits(text.substr(1));
  if (!names_.empty())
    if (const auto own = names_.find(std::string(text)); own != names_.end()) return own->second;
  for (const auto& [name, rgb] : STANDARD)
    if (name == text) return FromBytes(rgb << 8 | 255);
  return std::nullopt;
}

}  // namespace engine
