#include <algorithm>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "entities/PhysicFunctions.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

namespace {

// Hears for a part of a preview what it touches. The parts of buildings that stand have none, so physics needn't look
// around each of them.
class BuildingPreviewSensor : public Described<BuildingPreviewSensor, Component> {
 public:
  void OnTriggerStay(engine::Collider& other) override {
    if (auto* part = gameObject->GetComponent<BuildingMaterial>()) part->Touches(other);
  }
};

}  // namespace

static void Show(const BuildingMaterial& part, bool isShown) {
  if (part.meshRenderer) part.meshRenderer->SetEnabled(isShown);
  if (part.spriteRenderer) part.spriteRenderer->SetEnabled(isShown);
}

void BuildingEntity::SetupAsBuildMode(BasePlayerCharacterEntity& builder) {
  for (engine::Collider* collider : gameObject->GetComponentsInChildren<engine::Collider>(true)) {
    collider->SetTrigger(true);
    engine::BaseRigidBody& body = PhysicUtils::MakeCarriedBody(*collider);
    body.freezePosition = body.freezeRotation = true;
  }
  for (const BuildingMaterial* part : gameObject->GetComponentsInChildren<BuildingMaterial>(true)) {
    part->gameObject->GetOrAddComponent<BuildingPreviewSensor>();
    Show(*part, false);  // until it has been placed and knows whether it fits: else it would flash up as if it stood
  }
  for (engine::NavMeshObstacle* obstacle : gameObject->GetComponentsInChildren<engine::NavMeshObstacle>(true))
    obstacle->SetEnabled(false);
  if (!std::exchange(isBuildMode_, true)) BuildingArea::CountPreviews(1, &builder);
  builder_ = &builder;
  JoinFrames();
}

void BuildingEntity::EntityOnDestroy() {
  DamageableEntity::EntityOnDestroy();
  if (std::exchange(isBuildMode_, false)) BuildingArea::CountPreviews(-1);
}

// ---------------------------------------------------------------- whether it may stand there

bool BuildingEntity::IsPositionInBuildDistance(const Vector3& builderPosition, const Vector3& placePosition) const {
  return Distance(builderPosition, placePosition) <= buildDistance;
}

bool BuildingEntity::IsInReachOf(const Vector3& builderPosition) const {
  constexpr float MARGIN = 1;  // metres: the player walks on while the request is in flight
  return Distance(builderPosition, Position()) <= buildDistance + MARGIN;
}

UITextKeys BuildingEntity::PlacementError(bool awaitsPassersBy) const {
  using enum UITextKeys;
  if (!builder_ || !IsPositionInBuildDistance(builder_->transform->Position(), Position()))
    return UI_ERROR_CHARACTER_IS_TOO_FAR;
  const auto isKeptFree = [](const auto& object) { return engine::Cast<NoConstructionArea>(object.Get()) != nullptr; };
  if (std::ranges::any_of(inTheWay_, isKeptFree)) return UI_ERROR_PLACE_IS_KEPT_FREE;
  if (buildingArea) {
    const bool isOthers = buildingArea->entity && !buildingArea->entity->IsCreator(*builder_);
    if (isOthers || std::ranges::find(buildingTypes, buildingArea->buildingType) == buildingTypes.end())
      return UI_ERROR_NEEDS_OWN_BUILDING;
  } else if (!canBuildOnAnySurface) {  // in a plane there is land wherever nothing lies on it
    return IsFlatWorld() ? UI_ERROR_PLACE_IS_TAKEN : UI_ERROR_NEEDS_OWN_BUILDING;
  } else if (!hitSurface) {
    return UI_ERROR_CHARACTER_IS_TOO_FAR;  // nothing within reach is pointed at: the preview stays where it was
  }
  return FindInPlace() ? UI_ERROR_PLACE_IS_TAKEN : ObstacleError(awaitsPassersBy);
}

bool BuildingEntity::SharesPlacesWith(const BuildingEntity& other) const {
  return other.EntityId() == EntityId() ||
         std::ranges::find_first_of(other.buildingTypes, buildingTypes) != other.buildingTypes.end();
}

// What has its very place already. It may not touch the preview: an open door has swung away, and a roof would lie on
// the planks of an upper floor.
const BuildingEntity* BuildingEntity::FindInPlace() const {
  constexpr float THERE = 0.1f, AROUND = 1;  // metres
  if (!builder_) return nullptr;
  const auto near = builder_->FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
      Position(), AROUND, GameInstance::Singleton()->buildingLayer.Mask());
  const auto found = std::ranges::find_if(near, [&](const BuildingEntity* other) {
    return other != this && SharesPlacesWith(*other) && Distance(other->Position(), Position()) < THERE;
  });
  return found == near.end() ? nullptr : *found;
}

void BuildingEntity::UpdatePreview() {
  if (buildingArea && buildingArea->snapBuildingObject) {
    transform->SetPose(buildingArea->transform->Position(), buildingArea->transform->Rotation());
    if (buildingArea->allowRotateInSocket)
      transform->SetLocalRotation(Quaternion::Euler(transform->LocalEulerAngles() + Vector3(0, buildYRotation, 0)));
  }
  const auto state = CanBuild() ? BuildingMaterial::State::CanBuild : BuildingMaterial::State::CannotBuild;
  // Where one of its kind stands already, as when that has just been built, the player sees that one.
  const BuildingEntity* standing = FindInPlace();
  const bool isShown = !standing || standing->EntityId() != EntityId();
  for (const Ref<BuildingMaterial>& part : materials_)
    if (part) part->SetCurrentState(state), Show(*part, isShown);
}

// ---------------------------------------------------------------- what is in the way

void BuildingEntity::EntityFixedUpdate() {
  DamageableEntity::EntityFixedUpdate();
  inTheWay_.clear();  // and this step says anew
}
UITextKeys BuildingEntity::ObstacleError(bool awaitsPassersBy) const {
  UITextKeys found = UITextKeys::NONE;
  for (const Ref<engine::Object>& object : inTheWay_) {
    if (!object || (awaitsPassersBy && engine::Cast<BaseCharacterEntity>(object.Get()))) continue;
    if (object == builder_) return UITextKeys::UI_ERROR_YOU_ARE_IN_THE_WAY;
    found = UITextKeys::UI_ERROR_PLACE_IS_TAKEN;
  }
  return found;
}

std::string BuildingEntity::NameInTheWay() const {
  for (const Ref<engine::Object>& object : inTheWay_) {
    const auto* part = engine::Cast<BuildingMaterial>(object.Get());
    const BaseGameEntity* other = part ? part->BuildingEntity() : engine::Cast<BaseGameEntity>(object.Get());
    if (other) return other->Title();
  }
  return {};
}

void BuildingEntity::RegisterMaterial(BuildingMaterial& material) {
  if (std::ranges::find(materials_, &material, &Ref<BuildingMaterial>::Get) == materials_.end())
    materials_.emplace_back(&material);
}
void BuildingEntity::TriggerEnterEntity(BaseGameEntity* entity) {
  // What was dropped blocks nothing, as the wood of a wall that was torn down: it comes to lie on the new part.
  const auto* drop = engine::Cast<ItemDropEntity>(entity);
  if (entity && entity != this && !(drop && drop->itemDropData.Get().putOnPlaceholder)) inTheWay_.emplace_back(entity);
}
void BuildingEntity::TriggerEnterBuildingMaterial(BuildingMaterial* material) {
  if (material && material->DamageableEntity() != this) inTheWay_.emplace_back(material);
}
void BuildingEntity::TriggerEnterTilemap(engine::Collider* collider) {
  if (collider) inTheWay_.emplace_back(collider);
}
void BuildingEntity::TriggerEnterNoConstructionArea(NoConstructionArea* area) {
  if (area) inTheWay_.emplace_back(area);
}

}  // namespace Kalvora
