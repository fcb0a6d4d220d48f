#include "world/buildings/BuildingMaterial.h"

#include <algorithm>

#include "core/GenericUtils.h"
#include "engine/object/Layers.h"
#include "engine/physics/Colliders2D.h"
#include "world/buildings/BuildingArea.h"

namespace Kalvora {

static const engine::Register<BuildingMaterial> registered;

void BuildingMaterial::Describe(ClassBuilder<BuildingMaterial>& material) {
  material.Fields<&BuildingMaterial::canBuildMaterials, &BuildingMaterial::cannotBuildMaterials,
                  &BuildingMaterial::canBuildColor, &BuildingMaterial::cannotBuildColor,
                  &BuildingMaterial::meshRenderer, &BuildingMaterial::spriteRenderer, &BuildingMaterial::tilemap,
                  &BuildingMaterial::boundsSizeRateWhilePlacing>();
}

void BuildingMaterial::Setup(int32_t index) {
  DamageableHitBox::Setup(index);
  building_ = engine::Cast<class BuildingEntity>(DamageableEntity());
  if (!building_) return;
  building_->RegisterMaterial(*this);
  if (!spriteRenderer) spriteRenderer = gameObject->GetComponent<engine::SpriteRenderer>();
  if (!tilemap) tilemap = gameObject->GetComponent<engine::Tilemap>();
  if (!meshRenderer && !spriteRenderer && !tilemap) meshRenderer = gameObject->GetComponent<engine::Renderer>();
  if (meshRenderer) defaultMaterials_ = meshRenderer->Materials();
  if (spriteRenderer) defaultColor_ = spriteRenderer->color;
  if (tilemap) defaultColor_ = tilemap->color;
  currentState_ = State::Default;
}

// ---------------------------------------------------------------- its looks

void BuildingMaterial::SetCurrentState(State state) {
  if (currentState_ == state) return;
  currentState_ = state;
  if (state == State::Unknow) return;
  const auto choose = [state](const auto& usual, const auto& can, const auto& cannot) {
    return state == State::CanBuild ? can : state == State::CannotBuild ? cannot : usual;
  };
  if (meshRenderer) meshRenderer->SetMaterials(choose(defaultMaterials_, canBuildMaterials, cannotBuildMaterials));
  const Color color = choose(defaultColor_, canBuildColor, cannotBuildColor);
  if (spriteRenderer) spriteRenderer->color = color;
  if (tilemap) tilemap->color = color;
}

// ---------------------------------------------------------------- what it touches

bool BuildingMaterial::ReachesInto(const engine::Collider& other) const {
  return std::ranges::any_of(gameObject->GetComponents<engine::Collider>(), [&](const engine::Collider* own) {
    return GenericUtils::ColliderIntersect(*own, other, boundsSizeRateWhilePlacing);
  });
}

void BuildingMaterial::Touches(engine::Collider& other) {
  GameObject& object = *other.gameObject;
  if (!building_ || !building_->IsBuildMode() || object.layer == engine::Layers::TRANSPARENT_EFFECTS) return;
  auto* part = object.GetComponent<BuildingMaterial>();
  if (part && !ReachesInto(other)) return;
  building_->TriggerEnterNoConstructionArea(object.GetComponent<NoConstructionArea>());
  // What carries the socket doesn't block what is built into it.
  if (building_->buildingArea && &building_->buildingArea->gameObject->Root() == &object.Root()) return;
  if (part) building_->TriggerEnterBuildingMaterial(part);
  else if (auto* entity = object.GetComponent<IGameEntity>()) building_->TriggerEnterEntity(entity->Entity());
  building_->TriggerEnterTilemap(engine::Cast<engine::TilemapCollider2D>(&other));
}

}  // namespace Kalvora
