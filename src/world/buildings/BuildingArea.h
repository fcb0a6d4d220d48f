// Where one may build, and where not.
#pragma once

#include "core/IUnHittable.h"
#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

// A socket for buildings of one type: placed in a scene, or part of a building, as the edges of a floor are for walls.
// A village has tens of thousands of the latter, and only players who build need them: physics has them only while
// there is a preview.
class BuildingArea : public Described<BuildingArea, Component> {
 public:
  static void Describe(ClassBuilder<BuildingArea>& area);

  Ref<BuildingEntity> entity;  // the building it is part of; not set: the one above it, if any
  std::string buildingType;
  bool snapBuildingObject = false;  // what is built stands exactly as the area does
  bool allowRotateInSocket = false;

  uint32_t GetEntityObjectId() const { return entity ? entity->ObjectId() : 0; }
  bool IsPartOfBuildingEntity(const BuildingEntity& building) const {
    return entity && entity->ObjectId() == building.ObjectId();
  }
  static void CountPreviews(int32_t more, const BasePlayerCharacterEntity* builder = nullptr);

 protected:
  void Awake() override;
  void Start() override { OpenForBuilder(); }  // a building that comes from the network has its creator by now

 private:
  void OpenForBuilder() const;
};

// Nothing can be built in here. Aims and attacks go through it.
class NoConstructionArea : public Described<NoConstructionArea, Component>, public virtual IUnHittable {
 public:
  static bool AnyOverlaps(const engine::Shape& shape);
  // The way from there to the nearest ground outside of them with room for a house; none when it is too far off.
  static std::optional<Vector3> WayOut(const Vector3& from);

 protected:
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Kalvora
