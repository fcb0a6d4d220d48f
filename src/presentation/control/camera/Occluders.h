// Lets the player see the hero: what stands between the camera and the hero fades, and comes back when it no longer
// does. Stands beside a FollowCamera, behind it.
//
// - What hides the hero: whatever meets the lines from the camera to the head, the chest, both sides and the knees, if
//   two of them are met. What fills a part of the picture before the hero fades as well: leaves, and walls that hide
//   what the hero can see.
// - With a crosshair, the hero fades as well while hiding the foe that is fought, as in a doorway.
// - It fades as a whole: a tree with its crown, a horse with its rider, a monster with all it wears.
// - Under a ceiling the player sees the room: what lies above the ceiling fades while the camera is above it, and so do
//   the walls before the hero. With a wall or a roof to build, the house has to be seen: then only the lines count.
// - Land doesn't fade, nor does what the hero stands on: there the camera comes nearer, as it needn't for the rest.
// - Clicks and what is built go past what has faded. Foes still take clicks, and so does a tree that the hero can fell.
//
// Its numbers stand at the beginning of the .cpp.
#pragma once

#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/physics/CollisionMesh.h"

namespace engine {
class Mesh;
class MeshRenderer;
}  // namespace engine

namespace Kalvora {

class BasePlayerCharacterEntity;

class Occluders : public Described<Occluders, Component> {
 public:
  static void Describe(ClassBuilder<Occluders>&) {}

  static bool IsFaint(const GameObject& part);            // so that what lies behind it is seen
  static bool HasFaded(const GameObject& part);           // the same, and the player means what lies behind it
  bool CanFade(const GameObject& part) const;             // when it comes between
  static bool HidesAny(std::span<const Vector3> points);  // trees, houses and the like, from the camera

 protected:
  void Awake() override { engine::Live<Occluders>() = this; }
  void LateUpdate() override;
  void OnDisable() override;

 private:
  struct Fading {
    Ref<GameObject> whole;
    std::shared_ptr<float> visibility;
    double inTheWayAt = 0;  // the last time
    float least = 0;        // so much stays visible
    const GameObject* Whole() const { return whole; }
  };
  static float VisibilityOf(const GameObject& part);
  void FindGround(const BasePlayerCharacterEntity& hero);
  void FindInTheWay(const BasePlayerCharacterEntity& hero);
  void FindFilling(const BasePlayerCharacterEntity& hero);
  void FindRoom(const BasePlayerCharacterEntity& hero);
  void FindFoe(const BasePlayerCharacterEntity& hero);
  void FindBeforePreview(const BasePlayerCharacterEntity& hero);
  void FindDoors(const BasePlayerCharacterEntity& hero);
  bool IsBetween(const engine::MeshRenderer& shape, const Vector3& from, const Vector3& to);
  void Fade(GameObject& whole, float away);
  static void Show(const Fading& one, float part);

  std::vector<Fading> fading_;
  std::unordered_map<const engine::Mesh*, engine::CollisionMesh> surfaces_;
  Ref<GameObject> ground_;  // what the hero stands on
  float feet_ = 0;          // how high that is
  bool isAboveCeiling_ = false;
  double looksAgainAt_ = 0;
};

}  // namespace Kalvora
