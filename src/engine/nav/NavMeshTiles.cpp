// How geometry becomes a mesh: it is rasterised into a grid of voxel columns, walkable ones are kept, and their
// outlines become polygons.
#include "engine/nav/NavMeshTiles.h"

#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

#include <atomic>
#include <bit>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace engine {
namespace {

constexpr int TILE_CELLS = 80;  // on each side: 16 m, a few milliseconds to make anew
constexpr int MAX_PARTS = 4;    // of a tile, on each side
constexpr int MARGIN = 6;       // cells that it sees beyond its edge: half of a link
constexpr int MAX_TILES_BITS = 14;
constexpr int REFERENCE_BITS = 22;  // the library numbers tiles and their polygons with these
constexpr int MAX_NODES = 8192;     // looked at in the search for one way
constexpr int MAX_POLYGONS = 1024, MAX_CORNERS = 256;
// Links over edges, by their height. A way around is taken when it is no longer than this many links.
constexpr unsigned char HOP_AREA = 1, LEAP_AREA = 2;
constexpr float HIGHEST_HOP = 1, HOP_COST = 4, LEAP_COST = 10;

Bounds BoundsOf(const Vector3& a, const Vector3& b, const Vector3& c) {
  Bounds bounds{a, {}};
  bounds.Encapsulate(b);
  bounds.Encapsulate(c);
  return bounds;
}
Bounds BoundsOf(const NavBlock& block, float margin) {
  // As large as the box is when turned, whichever way.
  const float reach = 0.5f * Vector2{block.size.x, block.size.z}.Magnitude() + margin;
  return {block.center, {2 * reach, block.size.y, 2 * reach}};
}

template <class T, void (*Free)(T*)>
struct Freed {
  void operator()(T* object) const { Free(object); }
};
template <class T, void (*Free)(T*)>
using Held = std::unique_ptr<T, Freed<T, Free>>;

}  // namespace

float NavMesh::Tiles::Margin() const { return settings.radius + (MARGIN + 2) * settings.cellSize; }

template <class Visit>
void NavMesh::Tiles::ForTiles(const Bounds& bounds, const Visit& visit) {
  const Vector3 from = bounds.Min() - bounds_.Min(), to = bounds.Max() - bounds_.Min();
  for (int z = std::max(0, FloorToInt(from.z / tileSize_)); z <= std::min(rows_ - 1, FloorToInt(to.z / tileSize_)); ++z)
    for (int x = std::max(0, FloorToInt(from.x / tileSize_)); x <= std::min(columns_ - 1, FloorToInt(to.x / tileSize_));
         ++x)
      visit(tiles_[static_cast<size_t>(z * columns_ + x)], x, z);
}

NavMesh::Tiles::Tiles(const NavGeometry& geometry, const NavMeshSettings& given, const Blocks& blocks)
    : settings(given), solids_(geometry.solids) {
  bool first = true;
  const auto add = [&](const std::vector<Vector3>& corners) {
    for (const Vector3& corner : corners) {
      if (std::exchange(first, false)) bounds_ = {corner, {}};
      bounds_.Encapsulate(corner);
    }
  };
  add(geometry.surfaces);
  for (const auto& solid : solids_) add(solid);
  if (first || !bounds_.center.IsFinite() || !bounds_.size.IsFinite()) return;
  if (settings.cellSize <= 0) {
    LogError("NavMesh", "the cellSize must be above 0");
    return;
  }

  // A huge world gets larger tiles: there is a limit to their number. A quarter of it is for tiles that are in parts.
  int cells = TILE_CELLS;
  do {
    tileSize_ = static_cast<float>(cells) * settings.cellSize;
    columns_ = std::max(1, CeilToInt(bounds_.size.x / tileSize_));
    rows_ = std::max(1, CeilToInt(bounds_.size.z / tileSize_));
    cells += 4 * MAX_PARTS;
  } while (static_cast<int64_t>(columns_) * rows_ > 3 << (MAX_TILES_BITS - 2));
  tiles_.resize(static_cast<size_t>(columns_ * rows_));

  const Vector3 margin = Vector3::One() * Margin();
  const auto wider = [&](Bounds bounds) { return Bounds{bounds.center, bounds.size + margin * 2}; };
  // Walls around a map may be much higher than its land.
  const auto addLand = [&](const Bounds& part) {
    constexpr float THICK = 5;  // metres
    const bool isWall = std::min(part.size.x, part.size.z) < THICK;
    landHeight_ = std::max(landHeight_, (isWall ? part.Min() : part.Max()).y - bounds_.Min().y);
  };
  for (size_t i = 0; i + 2 < geometry.surfaces.size(); i += 3) {
    const Vector3* corners = &geometry.surfaces[i];
    const Bounds bounds = BoundsOf(corners[0], corners[1], corners[2]);
    addLand(bounds);
    ForTiles(wider(bounds),
             [&](Tile& tile, int, int) { tile.surfaces.insert(tile.surfaces.end(), corners, corners + 3); });
  }
  for (uint32_t i = 0; i < solids_.size(); ++i) {
    if (solids_[i].empty()) continue;
    Bounds bounds{solids_[i][0], {}};
    for (const Vector3& corner : solids_[i]) bounds.Encapsulate(corner);
    addLand(bounds);
    ForTiles(wider(bounds), [&](Tile& tile, int, int) { tile.solids.push_back(i); });
  }

  const int tileBits = static_cast<int>(std::bit_width(tiles_.size() * 4 / 3 - 1));
  dtNavMeshParams params{};
  params.orig[0] = bounds_.Min().x;
  params.orig[1] = bounds_.Min().y;
  params.orig[2] = bounds_.Min().z;
  params.tileWidth = params.tileHeight = tileSize_;
  params.maxTiles = 1 << tileBits;
  params.maxPolys = 1 << (REFERENCE_BITS - tileBits);
  filter.setAreaCost(HOP_AREA, HOP_COST);
  filter.setAreaCost(LEAP_AREA, LEAP_COST);
  mesh = dtAllocNavMesh();
  if (dtStatusFailed(mesh->init(&params)) || dtStatusFailed(query.init(mesh, MAX_NODES))) {
    LogError("NavMesh", "there is not enough memory for a mesh");
    dtFreeNavMesh(mesh);
    mesh = nullptr;
    return;
  }

  for (const auto& block : blocks) Add(block);
  stale_.clear();
  std::vector<Job> all;
  for (int i = 0; i < columns_ * rows_; ++i) all.push_back(JobFor(i));
  Finish(Make(std::move(all)));
}
NavMesh::Tiles::~Tiles() {
  if (making_.valid())
    for (const Job& job : making_.get())
      for (const Data& part : job.made) dtFree(part.bytes);
  dtFreeNavMesh(mesh);
}

// ---------------------------------------------------------------- what changes

// The tiles that a block lies in, and those close by, which see it: all have to be made anew.
template <class Visit>
void NavMesh::Tiles::ChangeAround(const NavBlock& block, const Visit& visit) {
  ForTiles(BoundsOf(block, Margin()), [&](Tile& tile, int x, int z) {
    visit(tile.blocks);
    stale_.insert(z * columns_ + x);
  });
}
void NavMesh::Tiles::Add(const Blocks::value_type& block) {
  ChangeAround(block.second, [&](auto& blocks) { blocks.push_back(&block); });
}
void NavMesh::Tiles::Remove(const Blocks::value_type& block) {
  ChangeAround(block.second, [&](auto& blocks) { std::erase(blocks, &block); });
}

// Other threads make the stale tiles, with a limit per second, so that players can't overload a server with doors. They
// are in the mesh a fixed number of frames later, so that the same game gives the same ways.
void NavMesh::Tiles::Refresh() {
  constexpr size_t MAX_AT_ONCE = 4;
  constexpr int32_t FRAMES = 3;  // a tenth of a second on a server; making a tile takes up to a fifth of that
  const Time& time = App::Current().time;
  if (making_.valid()) {
    if (time.frameCount < readyIn_) return;
    Finish(making_.get());
    ++version;
    vain_.clear();
  }
  std::vector<Job> jobs;
  while (!stale_.empty() && jobs.size() < MAX_AT_ONCE && mayMake_.HasLeft(time.unscaledTime)) {
    auto next = stale_.lower_bound(nextTurn_);
    if (next == stale_.end()) next = stale_.begin();
    mayMake_.Take(1);
    jobs.push_back(JobFor(*next));
    nextTurn_ = *next + 1;
    stale_.erase(next);
  }
  if (jobs.empty()) return;
  readyIn_ = time.frameCount + FRAMES;
  making_ = std::async(std::launch::async, [this, jobs = std::move(jobs)]() mutable { return Make(std::move(jobs)); });
}

// Sorts its blocks by their places: the same ones give the same mesh, whichever was there first.
NavMesh::Tiles::Job NavMesh::Tiles::JobFor(int tile) const {
  std::vector<const Blocks::value_type*> blocks = tiles_[static_cast<size_t>(tile)].blocks;
  std::ranges::sort(blocks, {}, [](const auto* each) {
    const NavBlock& block = each->second;
    return std::tuple(block.center.x, block.center.y, block.center.z, block.size.x, block.size.y, block.size.z,
                      block.yaw);
  });
  Job job{tile, {}};
  for (const auto* block : blocks) job.blocks.emplace_back(*block);
  return job;
}

// Tiles don't know each other while they are made, so every processor makes some.
std::vector<NavMesh::Tiles::Job> NavMesh::Tiles::Make(std::vector<Job> jobs) const {
  std::atomic<size_t> next = 0;
  const auto work = [&] {
    for (size_t i; (i = next++) < jobs.size();)
      jobs[i].made = BuildTile(jobs[i].tile % columns_, jobs[i].tile / columns_, jobs[i].blocks);
  };
  {
    std::vector<std::jthread> helpers;
    const size_t count = std::min<size_t>(jobs.size(), std::max(1u, std::thread::hardware_concurrency()));
    for (size_t i = 1; i < count; ++i) helpers.emplace_back(work);
    work();
  }
  return jobs;
}

void NavMesh::Tiles::Finish(const std::vector<Job>& jobs) {
  for (const Job& job : jobs) SetTile(job.tile % columns_, job.tile / columns_, job.made);
}

void NavMesh::Tiles::SetTile(int x, int z, const std::vector<Data>& parts) {
  const dtMeshTile* old[MAX_PARTS * MAX_PARTS];
  for (int count = mesh->getTilesAt(x, z, old, MAX_PARTS * MAX_PARTS); count > 0; --count)
    mesh->removeTile(mesh->getTileRef(old[count - 1]), nullptr, nullptr);
  for (size_t i = 0; i < parts.size(); ++i) {
    parts[i].Header().layer = static_cast<int>(i);
    if (parts[i].Header().polyCount <= mesh->getParams()->maxPolys &&
        dtStatusSucceed(mesh->addTile(parts[i].bytes, parts[i].size, DT_TILE_FREE_DATA, 0, nullptr)))
      continue;
    LogWarning("NavMesh",
               Str("the ground near ", tileSize_ * (static_cast<float>(x) + 0.5f) + bounds_.Min().x, ", ",
                   tileSize_ * (static_cast<float>(z) + 0.5f) + bounds_.Min().z, " is too ragged to walk on"));
    dtFree(parts[i].bytes);
  }
}

// ---------------------------------------------------------------- one tile

// Where a floor lies on the land, it is added ground.
static constexpr unsigned char MAP_AREA = RC_WALKABLE_AREA - 1, ADDED_AREA = RC_WALKABLE_AREA;

static void DrawTriangles(rcContext& context, const std::vector<Vector3>& corners, float slope, int climb,
                          rcHeightfield& field, unsigned char area = MAP_AREA) {
  const float flattest = std::cos(slope * DEG_TO_RAD);
  std::vector<unsigned char> areas(corners.size() / 3);
  for (size_t i = 0; i < areas.size(); ++i) {
    const Vector3 normal = Cross(corners[i * 3 + 1] - corners[i * 3], corners[i * 3 + 2] - corners[i * 3]).Normalized();
    areas[i] = normal.y >= flattest - 1e-4f ? area : RC_NULL_AREA;
  }
  if (!areas.empty())
    rcRasterizeTriangles(&context, &corners[0].x, areas.data(), static_cast<int>(areas.size()), field, climb);
}

namespace {

// The grid that one tile is drawn into, a little wider than the tile.
struct TileGrid {
  TileGrid(const NavMeshSettings& settings, const Bounds& world, float landHeight, float tileSize, int x, int z)
      : cell(settings.cellSize),
        layer(landHeight < cell * 0.5f * MAX_LAYERS ? cell * 0.5f : (landHeight + BUILDINGS) / MAX_LAYERS),
        climb(FloorToInt(settings.climb / layer)),
        height(CeilToInt(settings.height / layer)),
        radius(CeilToInt(settings.radius / cell)),
        border(radius + MARGIN),
        width(RoundToInt(tileSize / cell) + 2 * border) {
    const Vector3 corner = world.Min() + Vector3{static_cast<float>(x) * tileSize, 0, static_cast<float>(z) * tileSize};
    const float edge = static_cast<float>(border) * cell;
    low = corner - Vector3{edge, layer + Lift(), edge};
    high = corner + Vector3{tileSize + edge, world.size.y + BUILDINGS, tileSize + edge};
  }
  static constexpr float BUILDINGS = 30;                       // metres that players build above the highest land
  static constexpr float MAX_LAYERS = RC_SPAN_MAX_HEIGHT - 1;  // higher land gets thicker ones
  // By which rounding up to whole layers lifts surfaces, on average; taken off at the end.
  float Lift() const { return layer * 0.5f; }

  float cell, layer;                         // metres: a column's width, and a step of its height
  int climb, height, radius, border, width;  // in those
  Vector3 low, high;
};

using Field = Held<rcHeightfield, rcFreeHeightField>;
using OpenField = Held<rcCompactHeightfield, rcFreeCompactHeightfield>;
struct Polygons {
  Held<rcContourSet, rcFreeContourSet> contours{rcAllocContourSet()};
  Held<rcPolyMesh, rcFreePolyMesh> flat{rcAllocPolyMesh()};
  Held<rcPolyMeshDetail, rcFreePolyMeshDetail> detail{rcAllocPolyMeshDetail()};
};

Field MakeField(rcContext& context, const TileGrid& grid) {
  Field field(rcAllocHeightfield());
  if (!rcCreateHeightfield(&context, *field, grid.width, grid.width, &grid.low.x, &grid.high.x, grid.cell, grid.layer))
    field.reset();
  return field;
}

// Drawn alone at first: what lies between its lowest and its highest point is full.
bool DrawSolid(rcContext& context, const std::vector<Vector3>& corners, float slope, const TileGrid& grid,
               rcHeightfield& field) {
  const Field alone = MakeField(context, grid);
  if (!alone) return false;
  DrawTriangles(context, corners, slope, grid.climb, *alone);
  for (int i = 0; i < grid.width * grid.width; ++i) {
    const rcSpan* lowest = alone->spans[i];
    if (!lowest) continue;
    const rcSpan* highest = lowest;
    while (highest->next) highest = highest->next;
    rcAddSpan(&context, field, i % grid.width, i / grid.width, static_cast<unsigned short>(lowest->smin),
              static_cast<unsigned short>(highest->smax), static_cast<unsigned char>(highest->area), grid.climb);
  }
  return true;
}

// Keeps ways clear of the sides of stairs, which would lift a wide body.
void BlockBesideStairs(const TileGrid& grid, const rcHeightfield& solids, rcCompactHeightfield& open) {
  constexpr float HEAD = 1.4f;  // metres: ways may lead below what is higher
  const int head = FloorToInt(HEAD / grid.layer);
  const int step = 2 * grid.climb;  // at their foot and top, ways may lead onto them from beside
  const auto rises = [&](int x, int z, int from) {
    for (const rcSpan* span = solids.spans[x + z * solids.width]; span; span = span->next)
      if (static_cast<int>(span->smax) > from + step && static_cast<int>(span->smin) < from + head) return true;
    return false;
  };
  for (int z = 1; z + 1 < open.height; ++z)
    for (int x = 1; x + 1 < open.width; ++x) {
      const rcCompactCell& cell = open.cells[x + z * open.width];
      for (unsigned i = cell.index; i < cell.index + cell.count; ++i)
        for (int side = 0; side < 4; ++side)
          if (rises(x + rcGetDirOffsetX(side), z + rcGetDirOffsetY(side), open.spans[i].y))
            open.areas[i] = RC_NULL_AREA;
    }
}

// By the radius; on added ground, which is narrow, by a cell less. What players build there has a margin of its own.
bool KeepFromEdges(rcContext& context, const TileGrid& grid, bool hasFloors, const rcHeightfield& solids,
                   rcCompactHeightfield& open) {
  if (!hasFloors) return rcErodeWalkableArea(&context, grid.radius, open);
  const std::span areas(open.areas, static_cast<size_t>(open.spanCount));
  const std::vector<unsigned char> all(areas.begin(), areas.end());
  BlockBesideStairs(grid, solids, open);
  if (!rcErodeWalkableArea(&context, std::max(0, grid.radius - 1), open)) return false;
  const std::vector<unsigned char> wider(areas.begin(), areas.end());
  std::ranges::copy(all, areas.begin());
  if (!rcErodeWalkableArea(&context, grid.radius, open)) return false;
  for (size_t i = 0; i < areas.size(); ++i)
    if (areas[i] != RC_NULL_AREA || wider[i] == ADDED_AREA) areas[i] = RC_WALKABLE_AREA;
  return true;
}

void BlockOff(rcContext& context, const NavBlock& block, const NavMeshSettings& settings, rcCompactHeightfield& open) {
  const Quaternion turn = Quaternion::Euler(0, block.yaw, 0);
  const float bottom = block.center.y - block.size.y / 2, top = block.center.y + block.size.y / 2;
  const auto mark = [&](float margin, float from, float to) {
    Vector3 corners[4];
    size_t count = 0;
    for (const auto& [x, z] : {std::pair{-1.f, -1.f}, {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}})
      corners[count++] =
          block.center + turn * Vector3{(block.size.x / 2 + margin) * x, 0, (block.size.z / 2 + margin) * z};
    rcMarkConvexPolyArea(&context, &corners[0].x, 4, from, to, RC_NULL_AREA, open);
  };
  // Stairs and floors lead over a wall that ends hardly above them. What only a head would bump into is passed closely.
  const float overlap = block.size.y > settings.height ? settings.climb : 0;
  mark(settings.radius, bottom - settings.height / 2, top - overlap);
  mark(settings.cellSize / 2, bottom - settings.height + settings.climb, bottom);
}

// All parts of a tile have its bounds: within those the library links steps between them.
void MoveIntoTile(rcPolyMesh& part, int x, int z, int parts) {
  const float side = part.bmax[0] - part.bmin[0];
  const int cells = RoundToInt(side / part.cs);
  for (int i = 0; i < part.nverts; ++i) {
    part.verts[i * 3] += static_cast<unsigned short>(x * cells);
    part.verts[i * 3 + 2] += static_cast<unsigned short>(z * cells);
  }
  part.bmin[0] -= static_cast<float>(x) * side, part.bmax[0] += static_cast<float>(parts - 1 - x) * side;
  part.bmin[2] -= static_cast<float>(z) * side, part.bmax[2] += static_cast<float>(parts - 1 - z) * side;
}

bool HasArea(const rcPolyMesh& mesh, int polygon) {
  const unsigned short* corners = mesh.polys + polygon * mesh.nvp * 2;
  const auto corner = [&](int i) { return mesh.verts + corners[i] * 3; };
  int area = 0;
  for (int i = 2; i < mesh.nvp && corners[i] != RC_MESH_NULL_IDX; ++i)
    area += (corner(i - 1)[0] - corner(0)[0]) * (corner(i)[2] - corner(0)[2]) -
            (corner(i)[0] - corner(0)[0]) * (corner(i - 1)[2] - corner(0)[2]);
  return area != 0;
}

// False where there is nothing to walk on.
bool MakePolygons(rcContext& context, const TileGrid& grid, bool hasFloors, rcCompactHeightfield& open,
                  Polygons& found) {
  constexpr int MERGED_REGION = 20 * 20, MAX_VERTICES = 6;  // in cells; of a polygon
  constexpr float MAX_EDGE = 12;                            // metres
  // In cells. Floors without stairs are small, and of stairs that end beside the tile's edge only a strip is left.
  const int minIsland = hasFloors ? 3 * 3 : 8 * 8;
  const float outlineError = hasFloors ? 0.99f : 1.3f;
  if (!rcBuildDistanceField(&context, open) || !rcBuildRegions(&context, open, grid.border, minIsland, MERGED_REGION) ||
      !rcBuildContours(&context, open, outlineError, FloorToInt(MAX_EDGE / grid.cell), *found.contours) ||
      found.contours->nconts == 0 || !rcBuildPolyMesh(&context, *found.contours, MAX_VERTICES, *found.flat) ||
      found.flat->npolys == 0 ||
      !rcBuildPolyMeshDetail(&context, *found.flat, open, grid.cell * 6, grid.layer, *found.detail))
    return false;
  // A ray never ends on the line between two tiles where a polygon without any area lies: nobody walks there.
  for (int i = 0; i < found.flat->npolys; ++i) found.flat->flags[i] = HasArea(*found.flat, i);
  found.flat->bmin[1] -= grid.Lift();
  found.flat->bmax[1] -= grid.Lift();
  for (int i = 0; i < found.detail->nverts; ++i)
    found.detail->verts[i * 3 + 1] -= grid.Lift() + grid.layer;  // these the library puts a layer higher
  return true;
}

}  // namespace

// Where a tile is divided, x and z are those of the part.
std::vector<NavMesh::Tiles::Data> NavMesh::Tiles::BuildTile(int x, int z,
                                                            std::span<const std::pair<const void*, NavBlock>> blocks,
                                                            int parts) const {
  const Tile& tile = tiles_[static_cast<size_t>(z / parts * columns_ + x / parts)];
  if (tile.surfaces.empty() && tile.solids.empty()) return {};
  const TileGrid grid(settings, bounds_, landHeight_, tileSize_ / static_cast<float>(parts), x, z);
  rcContext context(false);

  const Field field = MakeField(context, grid);
  if (!field) return {};
  DrawTriangles(context, tile.surfaces, settings.slope, grid.climb, *field);
  for (const uint32_t solid : tile.solids)
    if (!DrawSolid(context, solids_[solid], settings.slope, grid, *field)) return {};
  const Bounds here = Bounds::FromMinMax(grid.low, grid.high);
  std::vector<const NavBlock*> near;
  for (const auto& [owner, block] : blocks)
    if (here.Intersects(BoundsOf(block, settings.radius))) near.push_back(&block);
  bool hasFloors = false;
  for (const NavBlock* block : near) {
    if (block->ground.empty()) continue;
    DrawTriangles(context, block->ground, settings.slope, grid.climb, *field, ADDED_AREA);
    hasFloors = true;
  }
  rcFilterLowHangingWalkableObstacles(&context, grid.climb, *field);
  // A ledge is what is steeper than the steepest ground from one neighbour to the other.
  rcFilterLedgeSpans(
      &context, grid.height,
      std::max(grid.climb, CeilToInt(2 * grid.cell * std::tan(settings.slope * DEG_TO_RAD) / grid.layer) + 1), *field);
  rcFilterWalkableLowHeightSpans(&context, grid.height, *field);

  const OpenField open(rcAllocCompactHeightfield());
  if (!rcBuildCompactHeightfield(&context, grid.height, grid.climb, *field, *open) ||
      !KeepFromEdges(context, grid, hasFloors, *field, *open))
    return {};
  for (const NavBlock* block : near)
    if (block->ground.empty()) BlockOff(context, *block, settings, *open);

  Polygons found;
  if (!MakePolygons(context, grid, hasFloors, *open, found)) return {};
  MoveIntoTile(*found.flat, x % parts, z % parts, parts);
  const Data all = Pack(*found.flat, *found.detail, FindNavLinks(*field, *open, settings, near), x / parts, z / parts);
  if (!all.bytes) return {};
  if (all.Header().polyCount <= mesh->getParams()->maxPolys || parts == MAX_PARTS) return {all};
  dtFree(all.bytes);
  std::vector<Data> quarters;
  for (const auto& [right, up] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}})
    for (const Data& part : BuildTile(2 * x + right, 2 * z + up, blocks, 2 * parts)) quarters.push_back(part);
  return quarters;
}

// As the mesh keeps it.
NavMesh::Tiles::Data NavMesh::Tiles::Pack(const rcPolyMesh& polygons, const rcPolyMeshDetail& detail,
                                          const std::vector<NavLink>& links, int x, int z) const {
  std::vector<Vector3> ends;
  std::vector<unsigned char> areas, directions;
  for (const NavLink& link : links) {
    ends.insert(ends.end(), {link.from, link.to});
    areas.push_back(std::abs(link.from.y - link.to.y) < HIGHEST_HOP ? HOP_AREA : LEAP_AREA);
    directions.push_back(link.isOneWay ? 0 : DT_OFFMESH_CON_BIDIR);
  }
  const std::vector<float> reach(links.size(), settings.radius);
  const std::vector<unsigned short> flags(links.size(), 1);
  dtNavMeshCreateParams params{};
  params.offMeshConVerts = links.empty() ? nullptr : &ends[0].x;
  params.offMeshConRad = reach.data();
  params.offMeshConFlags = flags.data();
  params.offMeshConAreas = areas.data();
  params.offMeshConDir = directions.data();
  params.offMeshConCount = static_cast<int>(links.size());
  params.verts = polygons.verts;
  params.vertCount = polygons.nverts;
  params.polys = polygons.polys;
  params.polyAreas = polygons.areas;
  params.polyFlags = polygons.flags;
  params.polyCount = polygons.npolys;
  params.nvp = polygons.nvp;
  params.detailMeshes = detail.meshes;
  params.detailVerts = detail.verts;
  params.detailVertsCount = detail.nverts;
  params.detailTris = detail.tris;
  params.detailTriCount = detail.ntris;
  params.walkableHeight = settings.height;
  params.walkableRadius = settings.radius;
  params.walkableClimb = settings.climb;
  params.tileX = x;
  params.tileY = z;
  rcVcopy(params.bmin, polygons.bmin);
  rcVcopy(params.bmax, polygons.bmax);
  params.cs = polygons.cs;
  params.ch = polygons.ch;
  params.buildBvTree = true;
  Data data;
  return dtCreateNavMeshData(&params, &data.bytes, &data.size) ? data : Data{};
}

// ---------------------------------------------------------------- questions

NavMesh::Tiles::Place NavMesh::Tiles::FindNearest(const Vector3& point, float distance) const {
  // Most questions are answered near by: the search widens only until nothing outside it can be nearer.
  for (float reach = std::min(distance, 2.0f);;) {
    const Vector3 extents{reach, distance, reach};
    Place found;
    query.findNearestPoly(&point.x, &extents.x, &filter, &found.polygon, &found.point.x);
    const float away = found.polygon ? Distance(point, found.point) : distance * 2;
    if (away <= reach || reach >= distance) return away <= distance ? found : Place{};
    reach = std::min(distance, found.polygon ? away : reach * 4);
  }
}

// Whether each polygon leads to the next one.
static bool IsConnected(const dtNavMesh& mesh, std::span<const dtPolyRef> polygons) {
  for (size_t i = 1; i < polygons.size(); ++i) {
    const dtMeshTile* tile = nullptr;
    const dtPoly* polygon = nullptr;
    mesh.getTileAndPolyByRefUnsafe(polygons[i - 1], &tile, &polygon);
    unsigned int link = polygon->firstLink;
    while (link != DT_NULL_LINK && tile->links[link].ref != polygons[i]) link = tile->links[link].next;
    if (link == DT_NULL_LINK) return false;
  }
  return true;
}

std::vector<dtPolyRef> NavMesh::Tiles::FindPolygons(const Place& from, const Place& to) {
  const std::pair ends{from.polygon, to.polygon};
  if (const auto known = vain_.find(ends); known != vain_.end()) return known->second;
  std::vector<dtPolyRef> polygons(MAX_POLYGONS);
  int count = 0;
  // Straight ahead is the best way, where it is one; the search below walks from edge to edge and sees it too late.
  float hit = 0, normal[3];
  query.raycast(from.polygon, &from.point.x, &to.point.x, &filter, &hit, normal, polygons.data(), &count, MAX_POLYGONS);
  if (hit <= 1 || count == 0 || polygons[static_cast<size_t>(count) - 1] != to.polygon) {
    // Shortcuts look from above: one may end on the floor below the one where it should lead.
    for (const bool mayCutCorners : {true, false}) {
      int looked = 0;
      count = 0;
      query.initSlicedFindPath(from.polygon, to.polygon, &from.point.x, &to.point.x, &filter,
                               mayCutCorners ? DT_FINDPATH_ANY_ANGLE : 0);
      query.updateSlicedFindPath(MAX_NODES, &looked);
      searched += looked;
      query.finalizeSlicedFindPath(polygons.data(), &count, MAX_POLYGONS);
      if (IsConnected(*mesh, {polygons.data(), static_cast<size_t>(count)})) break;
    }
  }
  polygons.resize(static_cast<size_t>(count));
  // A shortcut may begin a polygon before the one where the last ended: the way would go there and back.
  for (auto each = polygons.begin(); each != polygons.end(); ++each)
    polygons.erase(each + 1, std::find(polygons.rbegin(), polygons.rend(), *each).base());
  if (count == 0 || polygons.back() != to.polygon) {
    constexpr size_t MAX_VAIN = 256;
    if (vain_.size() >= MAX_VAIN) vain_.clear();
    vain_[ends] = polygons;
  }
  return polygons;
}

std::vector<Vector3> NavMesh::Tiles::FindCorners(const Vector3& from, const Vector3& to,
                                                 const std::vector<dtPolyRef>& polygons) const {
  std::vector<Vector3> corners(MAX_CORNERS);
  int count = 0;
  query.findStraightPath(&from.x, &to.x, polygons.data(), static_cast<int>(polygons.size()), &corners[0].x, nullptr,
                         nullptr, &count, MAX_CORNERS);
  corners.resize(static_cast<size_t>(count));
  return corners;
}

bool NavMesh::Tiles::HasLink(const Vector3& from, const Vector3& to) const {
  constexpr float SAME = 0.01f;  // metres
  int x, z;
  mesh->calcTileLoc(&from.x, &x, &z);
  const dtMeshTile* parts[MAX_PARTS * MAX_PARTS];
  const int count = mesh->getTilesAt(x, z, parts, MAX_PARTS * MAX_PARTS);
  return std::ranges::any_of(std::span(parts, static_cast<size_t>(count)), [&](const dtMeshTile* part) {
    const auto isAt = [&](const Vector3& end, unsigned short vertex) {
      return Distance(end, ToVector(part->verts + vertex * 3)) < SAME;
    };
    const std::span links(part->offMeshCons, static_cast<size_t>(part->header->offMeshConCount));
    return std::ranges::any_of(links, [&](const dtOffMeshConnection& link) {
      const dtPoly& ends = part->polys[link.poly];
      return isAt(from, ends.verts[0]) && isAt(to, ends.verts[1]);
    });
  });
}

NavMesh::Tiles::Place NavMesh::Tiles::NearestAround(dtPolyRef from, const Vector3& to) const {
  constexpr float DETOUR = 1;  // metres that a way may lead off, around a corner
  dtPolyRef around[MAX_CORNERS];
  int count = 0;
  Place nearest{from, to};
  query.closestPointOnPoly(from, &to.x, &nearest.point.x, nullptr);
  query.findPolysAroundCircle(from, &to.x, Distance(nearest.point, to) + DETOUR, &filter, around, nullptr, nullptr,
                              &count, MAX_CORNERS);
  for (const dtPolyRef polygon : std::span(around, static_cast<size_t>(count))) {
    Vector3 point;
    if (dtStatusSucceed(query.closestPointOnPoly(polygon, &to.x, &point.x, nullptr)) &&
        Distance(point, to) < Distance(nearest.point, to))
      nearest = {polygon, point};
  }
  return nearest;
}

}  // namespace engine
