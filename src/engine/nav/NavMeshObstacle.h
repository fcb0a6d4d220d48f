// Carves the mesh while it is enabled: a door, a player's building. Agents find another path then. A moving one stays
// carved at its old position until it has come to rest.
//
//   "NavMeshObstacle": { "center": [0, 1, 0], "size": [2, 2, 0.3] }
//
// It is a box in the object's space; without a size, as large as the colliders on the object, or else below it.
#pragma once

#include "engine/nav/NavMesh.h"
#include "engine/object/Component.h"

namespace engine {

class NavMeshObstacle : public Described<NavMeshObstacle, Component> {
 public:
  static void Describe(ClassBuilder<NavMeshObstacle>& obstacle);

  Vector3 center, size;

 protected:
  virtual NavBlock Box() const;
  void Awake() override { WatchTransform(); }
  void OnEnable() override;
  void OnDisable() override;
  void OnTransformMoved() override;

 private:
  Task<> ComeToRest();

  Task<> moving_;
  bool hasMoved_ = false;
};

// Adds ground to the mesh in the same way: floors and stairs that players build. It is made of the object's colliders.
class NavMeshGround : public Described<NavMeshGround, NavMeshObstacle> {
 public:
  static void Describe(ClassBuilder<NavMeshGround>&) {}

 protected:
  NavBlock Box() const override;
};

}  // namespace engine
