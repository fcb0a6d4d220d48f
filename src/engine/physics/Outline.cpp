#include "engine/physics/Outline.h"

namespace engine {

// Above 0 when the way from a over b to c turns left.
static float Turn(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

static bool IsConvex(const std::vector<Vector2>& outline) {
  for (size_t i = 0; i < outline.size(); ++i)
    if (Turn(outline[i], outline[(i + 1) % outline.size()], outline[(i + 2) % outline.size()]) < 0) return false;
  return true;
}

void SplitOutline(std::vector<Vector2> outline, std::vector<Vector3>& corners, std::vector<uint32_t>& ends) {
  float area = 0;
  for (size_t i = 2; i < outline.size(); ++i) area += Turn(outline[0], outline[i - 1], outline[i]);
  if (area < 0) std::reverse(outline.begin(), outline.end());
  const auto add = [&](std::initializer_list<Vector2> polygon) {
    corners.insert(corners.end(), polygon.begin(), polygon.end());
    ends.push_back(static_cast<uint32_t>(corners.size()));
  };
  constexpr size_t MAX_CORNERS = 8;
  if (outline.size() >= 3 && outline.size() <= MAX_CORNERS && IsConvex(outline)) {
    corners.insert(corners.end(), outline.begin(), outline.end());
    ends.push_back(static_cast<uint32_t>(corners.size()));
    return;
  }
  // Cuts off one corner after another whose triangle lies inside and holds no other corner.
  while (outline.size() >= 3) {
    const size_t count = outline.size();
    size_t cut = count;
    for (size_t i = 0; i < count && cut == count; ++i) {
      const Vector2 a = outline[(i + count - 1) % count], b = outline[i], c = outline[(i + 1) % count];
      if (Turn(a, b, c) < 0) continue;
      const bool isFree = std::none_of(outline.begin(), outline.end(), [&](Vector2 p) {
        return p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
      });
      if (isFree) cut = i;
    }
    if (cut == count) cut = 0;  // the outline crosses itself: any cut is as good
    const Vector2 a = outline[(cut + count - 1) % count], b = outline[cut], c = outline[(cut + 1) % count];
    if (Turn(a, b, c) > 0) add({a, b, c});
    outline.erase(outline.begin() + static_cast<std::ptrdiff_t>(cut));
  }
}

}  // namespace engine
