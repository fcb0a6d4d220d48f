// What is shown beside an entity: labels and marks over its head, signs on the map.
#pragma once

#include "engine/object/GameObject.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

// In place of the one before: where its designer wants it, or else over its head.
template <class Part>
bool HangOver(const BaseGameEntity& entity, const Ref<GameObject>& place, const Ref<Part>& prefab, Ref<Part>& part) {
  if (!prefab) return false;
  if (part) engine::Destroy(*part->gameObject);
  const float height = place == entity.gameObject ? entity.MakeLocalBounds().Max().y : 0;
  part = &engine::Instantiate(*prefab, {.position = Vector3{0, height, 0}, .parent = place, .worldPose = false});
  return true;
}

// One of each, where that place is, and with it wherever it goes.
inline std::vector<Ref<GameObject>> InstantiateAt(GameObject& place, const std::vector<Ref<GameObject>>& templates) {
  std::vector<Ref<GameObject>> made;
  const engine::Transform& at = place.transform;
  for (const Ref<GameObject>& each : templates)
    if (each)
      made.emplace_back(
          &engine::Instantiate(*each, {.position = at.Position(), .rotation = at.Rotation(), .parent = &place}));
  return made;
}

}  // namespace Kalvora
