#include "engine/physics/Terrain.h"

#include <stb/stb_image.h>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/object/App.h"

namespace engine {

static const Register<Terrain> registered;

void TerrainHills::Describe(ClassBuilder<TerrainHills>& hills) {
  hills.Fields<&TerrainHills::seed, &TerrainHills::width, &TerrainHills::detail, &TerrainHills::points>();
}

void TerrainLevel::Describe(ClassBuilder<TerrainLevel>& level) {
  level.Fields<&TerrainLevel::center, &TerrainLevel::way, &TerrainLevel::radius, &TerrainLevel::slope,
               &TerrainLevel::height>();
}

void Terrain::Describe(ClassBuilder<Terrain>& terrain) {
  terrain.Fields<&Terrain::size, &Terrain::picture, &Terrain::heights, &Terrain::hills, &Terrain::levels>();
}

// Cells on each side of a tile: a ray looks at whole tiles before it looks at their cells.
static constexpr int TILE = 16;
static constexpr int MAX_POINTS = 8193;

// ---------------------------------------------------------------- the heights

static std::vector<float> MakeHills(const TerrainHills& hills, const Vector3& size) {
  const int points = std::clamp(hills.points, 2, MAX_POINTS);
  std::vector<float> heights;
  heights.reserve(static_cast<size_t>(points) * static_cast<size_t>(points));
  for (int row = 0; row < points; ++row)
    for (int column = 0; column < points; ++column) {
      const float x = size.x * static_cast<float>(column) / static_cast<float>(points - 1),
                  z = size.z * static_cast<float>(row) / static_cast<float>(points - 1);
      float height = 0, whole = 0, weight = 1, width = std::max(hills.width, 0.01f);
      for (int i = 0; i <= std::clamp(hills.detail, 0, 8); ++i, weight /= 2, width /= 2) {
        height += weight * SmoothNoise(x / width, z / width, hills.seed + i);
        whole += weight;
      }
      heights.push_back(height / whole);
    }
  return heights;
}

float DistanceToWay(Vector2 place, const std::vector<Vector2>& points) {
  float nearest = std::numeric_limits<float>::max();
  for (size_t i = 0; i < points.size(); ++i) {
    const Vector2 from = points[i], way = points[std::min(i + 1, points.size() - 1)] - from;
    const float along = way.SqrMagnitude() > 0 ? Clamp01(Dot(place - from, way) / way.SqrMagnitude()) : 0;
    nearest = std::min(nearest, Distance(place, from + way * along));
  }
  return nearest;
}

static void MakeLevel(const TerrainLevel& level, Vector2 cell, int points, std::vector<float>& heights) {
  for (int row = 0; row < points; ++row)
    for (int column = 0; column < points; ++column) {
      const Vector2 place{static_cast<float>(column) * cell.x, static_cast<float>(row) * cell.y};
      const float middle = level.way.empty() ? Distance(place, level.center) : DistanceToWay(place, level.way);
      const float outside = middle - level.radius;
      const float share = level.slope > 0 ? Clamp01(1 - outside / level.slope) : outside <= 0 ? 1.0f : 0.0f;
      float& height = heights[static_cast<size_t>(row * points + column)];
      height = Lerp(height, level.height, share * share * (3 - 2 * share));
    }
}

std::vector<float> Terrain::ReadPicture() const {
  const std::optional<std::string> content = App::Current().assets.ReadContent(picture);
  if (!content) return {};
  const auto* bytes = reinterpret_cast<const stbi_uc*>(content->data());
  const int size = static_cast<int>(content->size());
  int width = 0, height = 0, channels = 0;
  if (stbi_info_from_memory(bytes, size, &width, &height, &channels) &&
      (width != height || width < 2 || width > MAX_POINTS)) {
    LogError("Terrain",
             Str(picture, " is ", width, " by ", height, " points; it must be square, with 2 to ", MAX_POINTS));
    return {};
  }
  const std::unique_ptr<stbi_us, void (*)(void*)> grey(
      stbi_load_16_from_memory(bytes, size, &width, &height, &channels, 1), stbi_image_free);
  if (!grey) {
    LogError("Terrain", Str(picture, " can't be read: ", stbi_failure_reason()));
    return {};
  }
  std::vector<float> heights;
  for (int row = height - 1; row >= 0; --row)
    for (int column = 0; column < width; ++column)
      heights.push_back(static_cast<float>(grey.get()[row * width + column]) / 65535);
  return heights;
}

const Terrain::HeightGrid& Terrain::Grid() const {
  if (grid_.points) return grid_;
  std::vector<float> read = !picture.empty() ? ReadPicture() : hills ? MakeHills(*hills, size) : heights;
  int points = static_cast<int>(std::sqrt(static_cast<double>(read.size())));
  if (points < 2 || points > MAX_POINTS || static_cast<size_t>(points) * static_cast<size_t>(points) != read.size()) {
    if (!read.empty())
      LogError("Terrain", Str(Path(), " has ", read.size(), " heights, which make no square; it is flat instead"));
    points = 2;
    read.assign(4, 0);
  }
  for (float& height : read) height *= size.y;

  HeightGrid& grid = grid_;
  grid.points = points;
  grid.cell = Vector2{size.x, size.z} / static_cast<float>(points - 1);
  for (const TerrainLevel& level : levels) MakeLevel(level, grid.cell, points, read);
  grid.tiles = (points - 1 + TILE - 1) / TILE;
  grid.heights = std::move(read);
  for (int row = 0; row < grid.tiles; ++row)
    for (int column = 0; column < grid.tiles; ++column) {
      Vector2 range{std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()};
      for (int z = row * TILE; z <= std::min((row + 1) * TILE, points - 1); ++z)
        for (int x = column * TILE; x <= std::min((column + 1) * TILE, points - 1); ++x) {
          const float height = grid.heights[static_cast<size_t>(z * points + x)];
          range = {std::min(range.x, height), std::max(range.y, height)};
        }
      grid.ranges.push_back(range);
    }
  return grid;
}

void Terrain::SetHeights(const Vector3& newSize, std::vector<float> newHeights) {
  size = newSize;
  heights = std::move(newHeights);
  picture.clear();
  hills.reset();
  levels.clear();
  grid_ = {};
}

float Terrain::HeightOfPoint(int column, int row) const {
  const HeightGrid& grid = Grid();
  column = std::clamp(column, 0, grid.points - 1);
  row = std::clamp(row, 0, grid.points - 1);
  return grid.heights[static_cast<size_t>(row * grid.points + column)];
}

// ---------------------------------------------------------------- the triangles

// Each cell is two triangles that meet between its corners (1, 0) and (0, 1). Here is the plane of one of them.
struct Terrain::Place {
  float height;          // at the point asked for
  float alongX, alongZ;  // how much it rises over a cell
};

Terrain::Place Terrain::Find(float x, float z) const {
  const HeightGrid& grid = Grid();
  const float most = static_cast<float>(grid.points - 1);
  const float u = std::clamp(x / grid.cell.x, 0.0f, most), v = std::clamp(z / grid.cell.y, 0.0f, most);
  const int column = std::min(static_cast<int>(u), grid.points - 2),
            row = std::min(static_cast<int>(v), grid.points - 2);
  const float inX = u - static_cast<float>(column), inZ = v - static_cast<float>(row);
  const float right = HeightOfPoint(column + 1, row), far = HeightOfPoint(column, row + 1);
  if (inX + inZ <= 1) {
    const float corner = HeightOfPoint(column, row);
    return {corner + inX * (right - corner) + inZ * (far - corner), right - corner, far - corner};
  }
  const float corner = HeightOfPoint(column + 1, row + 1);
  return {corner + (1 - inX) * (far - corner) + (1 - inZ) * (right - corner), corner - far, corner - right};
}

float Terrain::HeightAt(float x, float z) const { return Find(x, z).height; }

Vector3 Terrain::NormalAt(float x, float z) const {
  const Place place = Find(x, z);
  return Vector3{-place.alongX / Grid().cell.x, 1, -place.alongZ / Grid().cell.y}.Normalized();
}

Bounds Terrain::LocalBounds() const {
  Vector2 range = Grid().ranges[0];
  for (const Vector2& each : Grid().ranges) range = {std::min(range.x, each.x), std::max(range.y, each.y)};
  return Bounds::FromMinMax({0, range.x, 0}, {size.x, range.y, size.z});
}

void Terrain::AddTriangles(const Bounds& within, std::vector<Vector3>& corners) const {
  const HeightGrid& grid = Grid();
  const Vector3 low = within.Min(), high = within.Max();
  const auto cellAt = [&](float value, float width) {
    return std::clamp(FloorToInt(value / width), 0, grid.points - 2);
  };
  if (high.x < 0 || high.z < 0 || low.x > size.x || low.z > size.z) return;
  const int lastColumn = cellAt(high.x, grid.cell.x), lastRow = cellAt(high.z, grid.cell.y);
  for (int row = cellAt(low.z, grid.cell.y); row <= lastRow; ++row)
    for (int column = cellAt(low.x, grid.cell.x); column <= lastColumn; ++column) {
      const float* heights = &grid.heights[static_cast<size_t>(row * grid.points + column)];
      const float x = static_cast<float>(column) * grid.cell.x, z = static_cast<float>(row) * grid.cell.y;
      const Vector3 near{x, heights[0], z}, right{x + grid.cell.x, heights[1], z},
          far{x, heights[grid.points], z + grid.cell.y},
          opposite{x + grid.cell.x, heights[grid.points + 1], z + grid.cell.y};
      const auto add = [&](const Vector3& a, const Vector3& b, const Vector3& c) {
        if (std::min({a.y, b.y, c.y}) <= high.y && std::max({a.y, b.y, c.y}) >= low.y)
          corners.insert(corners.end(), {a, b, c});
      };
      add(near, far, right);
      add(opposite, right, far);
    }
}

// ---------------------------------------------------------------- rays

// Goes through the squares under a line from one time to another: visit(column, row, from, to), until it answers true.
template <class Visit>
static bool ForSquares(const Vector3& origin, const Vector3& way, float from, float to, Vector2 width, int count,
                       Visit visit) {
  const Vector3 start = origin + way * from;
  int column = std::clamp(FloorToInt(start.x / width.x), 0, count - 1),
      row = std::clamp(FloorToInt(start.z / width.y), 0, count - 1);
  const int stepX = way.x > 0 ? 1 : -1, stepZ = way.z > 0 ? 1 : -1;
  const auto leaveAt = [](int square, int step, float squareWidth, float begin, float speed) {
    if (speed == 0) return std::numeric_limits<float>::max();
    return (static_cast<float>(square + (step > 0)) * squareWidth - begin) / speed;
  };
  for (float at = from;;) {
    const float leaveX = leaveAt(column, stepX, width.x, origin.x, way.x),
                leaveZ = leaveAt(row, stepZ, width.y, origin.z, way.z);
    const float leave = std::clamp(std::min(leaveX, leaveZ), at, to);
    if (visit(column, row, at, leave)) return true;
    if (std::min(leaveX, leaveZ) >= to) return false;
    if (leaveX <= leaveZ) column += stepX;
    else row += stepZ;
    if (column < 0 || row < 0 || column >= count || row >= count) return false;
    at = leave;
  }
}

namespace {

// A square of the ground under a ray: two triangles, the first at its near corner.
struct SquareUnderRay {
  const Vector3 &origin, &way;
  Vector2 width;
  int column, row;
  float near, right, far, opposite;  // how high its corners are

  Vector3 PointAt(float time) const { return origin + way * time; }
  bool IsInFirst(float time) const {
    const Vector3 point = PointAt(time);
    return point.x / width.x - static_cast<float>(column) + point.z / width.y - static_cast<float>(row) <= 1;
  }
  float HeightAbove(float time, bool first) const {
    const Vector3 point = PointAt(time);
    const float u = point.x / width.x - static_cast<float>(column), v = point.z / width.y - static_cast<float>(row);
    return point.y - (first ? near + u * (right - near) + v * (far - near)
                            : opposite + (1 - u) * (far - opposite) + (1 - v) * (right - opposite));
  }
  float LeavesFirstAt(float never) const {
    const float speed = way.x / width.x + way.z / width.y;
    if (speed == 0) return never;
    return (static_cast<float>(column + row + 1) - origin.x / width.x - origin.z / width.y) / speed;
  }
  Vector3 Normal(bool first) const {
    const float riseX = first ? right - near : opposite - far, riseZ = first ? far - near : opposite - right;
    return Vector3{-riseX / width.x, 1, -riseZ / width.y}.Normalized();
  }
};

}  // namespace

bool Terrain::Raycast(const Vector3& origin, const Vector3& way, float& t, Vector3& normal) const {
  const HeightGrid& grid = Grid();
  float from = 0, to = t;
  for (const size_t axis : {0, 2}) {
    if (way[axis] == 0 && (origin[axis] < 0 || origin[axis] > size[axis])) return false;
    if (way[axis] == 0) continue;
    const float a = -origin[axis] / way[axis], b = (size[axis] - origin[axis]) / way[axis];
    from = std::max(from, std::min(a, b));
    to = std::min(to, std::max(a, b));
  }
  if (from > to) return false;

  // The ray hits where it has been above the ground and gets below it.
  bool above = false;
  const auto inSquare = [&](int column, int row, float begin, float end) {
    const SquareUnderRay square{origin,
                                way,
                                grid.cell,
                                column,
                                row,
                                HeightOfPoint(column, row),
                                HeightOfPoint(column + 1, row),
                                HeightOfPoint(column, row + 1),
                                HeightOfPoint(column + 1, row + 1)};
    const float times[] = {begin, std::clamp(square.LeavesFirstAt(end), begin, end), end};
    for (int i = 0; i < 2; ++i) {
      const bool first = square.IsInFirst((times[i] + times[i + 1]) / 2);
      const float atStart = square.HeightAbove(times[i], first), atEnd = square.HeightAbove(times[i + 1], first);
      above = above || atStart >= 0;
      if (atEnd >= 0 || !above) continue;
      t = atStart <= 0 ? times[i] : times[i] + (times[i + 1] - times[i]) * atStart / (atStart - atEnd);
      normal = square.Normal(first);
      return true;
    }
    return false;
  };
  const Vector2 tile = grid.cell * static_cast<float>(TILE);
  return ForSquares(origin, way, from, to, tile, grid.tiles, [&](int column, int row, float begin, float end) {
    const Vector2 range = grid.ranges[static_cast<size_t>(row * grid.tiles + column)];
    const float a = origin.y + way.y * begin, b = origin.y + way.y * end;
    if (std::min(a, b) > range.y) {
      above = true;
      return false;
    }
    if (std::max(a, b) < range.x && !above) return false;
    return ForSquares(origin, way, begin, end, grid.cell, grid.points - 1, inSquare);
  });
}

}  // namespace engine
