// Gives a scene a navigation mesh, made of its static colliders: "NavMeshSurface": { "settings": { "radius": 0.5 } }.
// Triggers are no ground, and what may open and shut (NavMeshObstacle) isn't either. A scene without 3D colliders is a
// flat world: what is at (x, y) there is at (x, 0, y) on the mesh.
#pragma once

#include "engine/nav/NavMesh.h"
#include "engine/object/Component.h"

namespace engine {

class NavMeshSurface : public Described<NavMeshSurface, Component> {
 public:
  static void Describe(ClassBuilder<NavMeshSurface>& surface);

  NavMeshSettings settings;

  void Build();  // anew, after the scene has changed

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  bool IsPartOfIt(const class Collider& collider) const;
  void AddFlatWorld(NavGeometry& geometry) const;
};

}  // namespace engine
