// Where characters can walk, and how they get from one place to another.
//
//   Vector3 ground;
//   if (NavMesh::Current().FindNearest(point, 5, ground)) ...
//   std::vector<Vector3> corners;
//   if (NavMesh::Current().FindPath(here, ground, corners)) ...      from here to there, both included
//
// A scene that wants one has a NavMeshSurface; the mesh is made of the scene's static colliders when it is first asked
// for. NavMeshObstacle.h cuts holes into it and adds ground, NavMeshAgent.h walks on it.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"
#include "engine/object/ClassInfo.h"

namespace engine {

// The agents that a mesh is made for. In metres and degrees.
struct NavMeshSettings {
  float radius = 0.4f;    // it keeps this far from walls
  float height = 1.9f;    // stairs pass below the next floor
  float climb = 0.4f;     // the highest step
  float jump = 1.4f;      // onto added ground that is no higher,
  float drop = 4.5f;      // and down from it
  float slope = 45;       // the steepest ground
  float cellSize = 0.2f;  // smaller ones see narrower gaps and take longer
  static void Describe(ClassBuilder<NavMeshSettings>& settings);
};

// What a mesh is made of: triangles whose Cross(b - a, c - a) points out of the surface.
struct NavGeometry {
  std::vector<Vector3> surfaces;             // three corners for each triangle
  std::vector<std::vector<Vector3>> solids;  // closed convex bodies: not walkable inside
};

// A box that blocks the way, and may turn about the vertical; or ground that is added.
struct NavBlock {
  Vector3 center, size;
  float yaw = 0;
  std::vector<Vector3> ground{};  // triangles that can be walked on: then the box only lies around them
  bool operator==(const NavBlock&) const = default;
};

class NavMesh {
 public:
  NavMesh();
  ~NavMesh();
  static NavMesh& Current();

  // Makes it anew; the same geometry gives the same mesh.
  void Build(const NavGeometry& geometry, const NavMeshSettings& settings = {});
  // The same when it is first needed.
  void BuildLater(std::function<void()> build) { build_ = std::move(build); }
  void Clear();

  // Cuts a hole into the mesh or adds ground to it, or moves what the owner has changed before. `block` is asked where
  // it lies in the next frame, or when the mesh is needed. It takes a few frames until the mesh shows it.
  void SetBlock(const void* owner, std::function<NavBlock()> block);
  void RemoveBlock(const void* owner);

  // The nearest point of the mesh that is no farther away than this.
  bool FindNearest(const Vector3& point, float distance, Vector3& found);
  // The corners of the way, its ends included. False, with the corners as they were, when either end is off the mesh or
  // no way leads there.
  bool FindPath(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners);
  // The same, but where no way leads there, it ends as near as one can get.
  bool FindPathTowards(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners);
  // Whether a way that has these two corners leaps from one to the other: up onto added ground, or down from it.
  bool IsLeap(const Vector3& from, const Vector3& to);
  // How many polygons have been looked at for ways so far, which is what ways cost: most of all ways that lead nowhere.
  int64_t Searched() const;

 private:
  friend class NavMeshAgent;
  friend class NavMeshAgents;
  struct Tiles;
  using Blocks = std::unordered_map<const void*, NavBlock>;  // by owner
  Tiles* Ready();                                            // up to date; null when there is no mesh
  void TakeChanges();
  bool FindWay(const Vector3& from, const Vector3& to, bool mayEndBefore, std::vector<Vector3>& corners);

  std::unique_ptr<Tiles> tiles_;
  std::function<void()> build_;
  Blocks blocks_;
  std::unordered_map<const void*, std::function<NavBlock()>> changedBlocks_;
};

}  // namespace engine
