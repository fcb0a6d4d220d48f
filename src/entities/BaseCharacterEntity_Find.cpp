#include <algorithm>
#include <array>

#include "core/GameInstance.h"
#include "engine/physics/Physics.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/IUnHittable.h"

namespace Kalvora {

// Calls for every collider in the ball, until one answers true.
template <class Visit>
static bool ForTouched(const Vector3& center, float radius, const engine::QueryFilter& filter, Visit visit) {
  const bool is2D = GameInstance::Singleton()->dimensionType == DimensionType::Dimension2D;
  std::array<Ref<engine::Collider>, 512> found;
  const size_t count =
      (is2D ? engine::Physics2D() : engine::Physics3D()).Overlap(engine::Shape::Sphere(center, radius), found, filter);
  return std::any_of(found.begin(), found.begin() + static_cast<ptrdiff_t>(count),
                     [&](const Ref<engine::Collider>& collider) { return visit(*collider->gameObject); });
}

std::vector<BaseCharacterEntity*> BaseCharacterEntity::FindAliveCharacters(float distance, bool findForAlly,
                                                                           bool findForEnemy,
                                                                           bool findForNeutral) const {
  const EntityInfo self = GetInfo();
  const int32_t layers = GameInstance::Singleton()->characterLayer.Mask();
  std::vector<BaseCharacterEntity*> found;
  ForTouched(transform->Position(), distance, {{layers}}, [&](const GameObject& object) {
    auto* part = object.GetComponent<IGameEntity>();
    auto* character = part ? engine::Cast<BaseCharacterEntity>(part->Entity()) : nullptr;
    if (!character || character == this || character->IsDead() || std::ranges::count(found, character)) return false;
    const bool isAlly = character->IsAlly(self), isEnemy = character->IsEnemy(self);
    if ((findForAlly && isAlly) || (findForEnemy && isEnemy) || (findForNeutral && !isAlly && !isEnemy))
      found.push_back(character);
    return false;
  });
  return found;
}

bool BaseCharacterEntity::IsGameEntityInDistance(const BaseGameEntity& target, float distance,
                                                 bool includeUnHittable) const {
  const engine::QueryFilter filter{{LayerReference{target.gameObject->layer}.Mask()}, engine::QueryTriggers::Include};
  return ForTouched(
      transform->Position(), distance + FIND_ENTITY_DISTANCE_BUFFER, filter, [&](const GameObject& object) {
        auto* part = object.GetComponent<IGameEntity>();
        return part && part->Entity() == &target && (includeUnHittable || !object.GetComponent<IUnHittable>());
      });
}

}  // namespace Kalvora
