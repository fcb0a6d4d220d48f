// The plain way to move capsules: Bullet alone, with the same obstacles as in our world.
#pragma once

#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>
#include <btBulletCollisionCommon.h>

#include <memory>
#include <vector>

#include "engine/base/Math.h"

inline btVector3 Bullet(const engine::Vector3& v) { return {v.x, v.y, v.z}; }
inline btTransform At(const engine::Vector3& v) { return btTransform(btQuaternion::getIdentity(), Bullet(v)); }

struct BareWorld {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btCollisionWorld world{&dispatcher, &broadphase, &configuration};
  std::vector<std::unique_ptr<btCollisionShape>> shapes;
  std::vector<std::unique_ptr<btCollisionObject>> objects;

  void Add(std::unique_ptr<btCollisionShape> shape, const engine::Vector3& position) {
    auto object = std::make_unique<btCollisionObject>();
    object->setCollisionShape(shape.get());
    object->setWorldTransform(At(position));
    world.addCollisionObject(object.get());
    shapes.push_back(std::move(shape));
    objects.push_back(std::move(object));
  }
  // Heights are in metres, in rows along x. The corner with the lowest x and z is at the origin.
  void AddTerrain(const std::vector<float>& heights, int points, float side, float highest) {
    auto ground = std::make_unique<btHeightfieldTerrainShape>(points, points, heights.data(), 0.0f, highest, 1, false);
    ground->setLocalScaling({side / static_cast<float>(points - 1), 1, side / static_cast<float>(points - 1)});
    Add(std::move(ground), {side / 2, highest / 2, side / 2});
  }
  // How far the capsule gets before it hits something, from 0 to 1.
  float Sweep(const btCapsuleShape& capsule, const engine::Vector3& from, const engine::Vector3& way) const {
    btCollisionWorld::ClosestConvexResultCallback result(Bullet(from), Bullet(from + way));
    world.convexSweepTest(&capsule, At(from), At(from + way), result);
    return result.m_closestHitFraction;
  }
  ~BareWorld() {
    for (const auto& object : objects) world.removeCollisionObject(object.get());
  }
};
