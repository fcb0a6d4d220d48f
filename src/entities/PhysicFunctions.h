// Asks the world what is where, alike in 3D and in 2D games. An answer stands in the asker's own buffer until its next
// question:
//
//   for (const Ref<engine::Collider>& collider : functions.OverlapObjects(position, 5, layers)) ...
#pragma once

#include "core/PhysicUtils.h"

namespace engine {
class Camera;
}

namespace Kalvora {

class PhysicFunctions {
 public:
  using Triggers = engine::QueryTriggers;
  using Hits = std::span<const engine::PhysicsHit>;
  using Colliders = std::span<const Ref<engine::Collider>>;

  explicit PhysicFunctions(size_t allocSize = 512);  // at most so many answers

  // ---- every hit, nearest first
  Hits Raycast(const Vector3& start, const Vector3& end, int32_t layerMask, Triggers triggers = {});
  Hits Raycast(const Vector3& origin, const Vector3& direction, float distance, int32_t layerMask,
               Triggers triggers = {});
  Hits RaycastPickObjects(const engine::Camera& camera, const Vector2& mousePosition, int32_t layerMask, float distance,
                          Vector3& raycastPosition, Triggers triggers = {});
  Hits RaycastDown(const Vector3& position, int32_t layerMask, float distance,
                   Triggers triggers = {});  // half the distance is above
  // The first one alone.
  bool SingleRaycast(const Vector3& start, const Vector3& end, engine::PhysicsHit& result, int32_t layerMask,
                     Triggers triggers = {}) const;
  bool SingleRaycast(const Vector3& origin, const Vector3& direction, engine::PhysicsHit& result, float distance,
                     int32_t layerMask, Triggers triggers = {}) const;

  // ---- everything that a ball touches; sorted: by where their objects stand
  Colliders OverlapObjects(const Vector3& position, float radius, int32_t layerMask, bool sort = false,
                           Triggers triggers = {});

  // ---- entities, each once, whatever of them is touched
  template <class T>
  std::vector<T*> FindGameEntitiesInDistance(const Vector3& position, float distance, int32_t layerMask) {
    std::vector<T*> found;
    for (BaseGameEntity* entity : FindEntities(position, distance, layerMask))
      if (T* wanted = dynamic_cast<T*>(entity)) found.push_back(wanted);
    return found;
  }
  bool IsGameEntityInDistance(const BaseGameEntity& target, const Vector3& position, float distance,
                              bool includeUnHittable);
  bool IsGameEntityHitBoxInDistance(const BaseGameEntity& target, const Vector3& position, float distance,
                                    bool includeUnHittable);

 private:
  std::vector<BaseGameEntity*> FindEntities(const Vector3& position, float distance, int32_t layerMask);

  bool is2D_;
  uint32_t most_;
  std::vector<engine::PhysicsHit> hits_;
  std::vector<Ref<engine::Collider>> colliders_;
};

}  // namespace Kalvora
