// Clothes and armour: the skinned parts below it follow the bones of the figure it is put on, found by name.
//
//   { "template": "art/models/human_male", "children": [
//       { "template": "art/models/armor_leather", "Garment": { "hides": ["torso", "legs", "feet"] } } ] }
//
// A single piece needs no skeleton of its own:
//
//   { "Garment": { "hides": ["torso"] }, "SkinnedMeshRenderer": { "mesh": "art/models/armor_leather#torso" } }
#pragma once

#include <string>
#include <vector>

#include "engine/object/GameObject.h"

namespace engine {

class SkinnedMeshRenderer;

class Garment : public Described<Garment, Component> {
 public:
  static void Describe(ClassBuilder<Garment>& garment);

  std::vector<std::string> hides;  // the parts of the figure that it covers, while it is worn

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Cover(const GameObject& figure);
  void Follow(GameObject& figure);

  std::vector<Ref<SkinnedMeshRenderer>> covered_;
};

}  // namespace engine
