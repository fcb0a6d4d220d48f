// Hangs a label, a mark or the like on an entity, in place of the one before: where its designer wants it, or else over
// its head.
#pragma once

#include "engine/object/GameObject.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

template <class Part>
bool HangOver(const BaseGameEntity& entity, const Ref<GameObject>& place, const Ref<Part>& prefab, Ref<Part>& part) {
  if (!prefab) return false;
  if (part) engine::Destroy(*part->gameObject);
  const float height = place == entity.gameObject ? entity.MakeLocalBounds().Max().y : 0;
  part = &engine::Instantiate(*prefab, {.position = Vector3{0, height, 0}, .parent = place, .worldPose = false});
  return true;
}

}  // namespace Kalvora
