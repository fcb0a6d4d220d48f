// The mesh itself, as the libraries know it. Only the files of this folder see it.
//
// It is made of square tiles, so that a door that shuts changes a small part of it alone. Other threads make the
// changed tiles, while the game goes on.
#pragma once

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <future>
#include <map>
#include <set>

#include "engine/nav/NavMesh.h"
#include "engine/nav/NavMeshLinks.h"
#include "engine/net/ThroughputLimiter.h"

struct rcPolyMesh;
struct rcPolyMeshDetail;

namespace engine {

inline Vector3 ToVector(const float* v) { return {v[0], v[1], v[2]}; }

struct NavMesh::Tiles {
  Tiles(const NavGeometry& geometry, const NavMeshSettings& settings, const Blocks& blocks);
  ~Tiles();
  Tiles(const Tiles&) = delete;

  void Add(const Blocks::value_type& block);  // stays where it is until it is removed
  void Remove(const Blocks::value_type& block);
  void Refresh();

  // ---- questions. A place is a point with the polygon it lies in; polygon 0 is none.
  struct Place {
    dtPolyRef polygon = 0;
    Vector3 point;
  };
  Place FindNearest(const Vector3& point, float distance) const;
  // The polygons from place to place; as near as possible when it can't be reached.
  std::vector<dtPolyRef> FindPolygons(const Place& from, const Place& to);
  std::vector<Vector3> FindCorners(const Vector3& from, const Vector3& to,
                                   const std::vector<dtPolyRef>& polygons) const;
  bool HasLink(const Vector3& from, const Vector3& to) const;  // between exactly these
  // The nearest point to `to` that one gets to from there without going away from it.
  Place NearestAround(dtPolyRef from, const Vector3& to) const;

  NavMeshSettings settings;
  dtNavMesh* mesh = nullptr;
  dtNavMeshQuery query;
  dtQueryFilter filter;
  int64_t searched = 0;  // polygons, for ways that don't lead straight ahead
  uint32_t version = 1;  // grows when tiles change: ways planned before may be blocked

 private:
  struct Tile {
    std::vector<Vector3> surfaces;
    std::vector<uint32_t> solids;
    std::vector<const Blocks::value_type*> blocks;  // in it or beside it
  };
  struct Data {
    dtMeshHeader& Header() const { return *reinterpret_cast<dtMeshHeader*>(bytes); }
    unsigned char* bytes = nullptr;
    int size = 0;
  };
  // A tile to be made, with a copy of its blocks, which may change meanwhile.
  struct Job {
    int tile;
    std::vector<std::pair<const void*, NavBlock>> blocks;
    std::vector<Data> made{};
  };
  float Margin() const;  // seen beyond a tile's edge
  template <class Visit>
  void ForTiles(const Bounds& bounds, const Visit& visit);
  template <class Visit>
  void ChangeAround(const NavBlock& block, const Visit& visit);
  // A tile has one part, or more where one would have more polygons than the library can number.
  std::vector<Data> BuildTile(int x, int z, std::span<const std::pair<const void*, NavBlock>> blocks,
                              int parts = 1) const;
  Data Pack(const rcPolyMesh& polygons, const rcPolyMeshDetail& detail, const std::vector<NavLink>& links, int x,
            int z) const;
  void SetTile(int x, int z, const std::vector<Data>& parts);
  Job JobFor(int tile) const;
  std::vector<Job> Make(std::vector<Job> jobs) const;
  void Finish(const std::vector<Job>& jobs);

  Bounds bounds_;
  float landHeight_ = 0;  // metres from the lowest point
  float tileSize_ = 0;
  int columns_ = 0, rows_ = 0;
  std::vector<Tile> tiles_;
  std::vector<std::vector<Vector3>> solids_;
  std::set<int> stale_;
  int nextTurn_ = 0;
  ThroughputLimiter mayMake_{8, 200};  // anew; a large village at once
  std::future<std::vector<Job>> making_;
  int64_t readyIn_ = 0;  // the frame in which these are put in
  // What was found between two polygons where no way leads. Such a search looks at all the ground there is, and a
  // monster asks again ten times a second.
  std::map<std::pair<dtPolyRef, dtPolyRef>, std::vector<dtPolyRef>> vain_;
};

}  // namespace engine
