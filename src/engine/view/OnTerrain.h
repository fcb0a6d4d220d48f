// Sets down on the land what is placed below its object, so that scenes name places by x and z alone; y is how far
// above the ground. The object stands at the terrain's corner, or says where that is from its own place.
//
//   { "name": "Props", "OnTerrain": { "terrain": "terrains/Camp" }, "children": [
//       { "template": "art/models/tent", "position": [43, 0, 52] } ] }
#pragma once

#include "engine/object/GameObject.h"
#include "engine/physics/Terrain.h"

namespace engine {

class OnTerrain : public Described<OnTerrain, Component> {
 public:
  static void Describe(ClassBuilder<OnTerrain>& on) { on.Fields<&OnTerrain::terrain, &OnTerrain::corner>(); }

 protected:
  void Awake() override {
    for (const auto& child : gameObject->Children()) {
      const Vector3 place = child->transform.LocalPosition(), from = place - corner;
      if (terrain)
        child->transform.SetLocalPosition(place + Vector3{0, corner.y + terrain->HeightAt(from.x, from.z), 0});
    }
  }

 private:
  Terrain* terrain = nullptr;
  Vector3 corner;
};

}  // namespace engine
