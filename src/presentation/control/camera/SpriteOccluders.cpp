#include "presentation/control/camera/SpriteOccluders.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "engine/view/SpriteRenderer.h"
#include "engine/view/ViewWorld.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<SpriteOccluders> registered;

void SpriteOccluders::Describe(ClassBuilder<SpriteOccluders>& occluders) {
  occluders.Fields<&SpriteOccluders::alpha>();
}

// Objects farther down are in front. Characters are no cover: they go away again.
static bool Covers(const engine::SpriteRenderer& picture, const engine::Bounds& hero) {
  if (!picture.IsShown() || !picture.facesCamera || !picture.Sprite()) return false;
  const engine::Bounds bounds = picture.WorldBounds();
  const Vector3 low = bounds.Min(), high = bounds.Max(), &middle = hero.center;
  return bounds.center.y < middle.y && middle.x > low.x && middle.x < high.x && middle.y < high.y &&
         !picture.gameObject->GetComponentInParent<BaseCharacterEntity>();
}

void SpriteOccluders::LateUpdate() {
  constexpr float PER_SECOND = 4, SAME = 0.01f;
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  const auto* figure = hero ? hero->gameObject->GetComponentInChildren<engine::SpriteRenderer>() : nullptr;
  const engine::Bounds shape = figure ? figure->WorldBounds() : engine::Bounds();
  const auto covers = [&](const engine::SpriteRenderer& picture) { return figure && Covers(picture, shape); };
  for (engine::QuadRenderer* quad : engine::ViewWorld::Current().quads) {
    auto* picture = engine::Cast<engine::SpriteRenderer>(quad);
    const auto isIt = [&](const Cover& one) { return one.picture == picture; };
    if (picture && covers(*picture) && std::ranges::none_of(faded_, isIt))
      faded_.push_back({picture, picture->color.a});
  }
  const float step = PER_SECOND * engine::App::Current().time.deltaTime;
  std::erase_if(faded_, [&](const Cover& one) {
    if (!one.picture) return true;
    const bool isCover = covers(*one.picture);
    float& now = one.picture->color.a;
    now = engine::MoveTowards(now, isCover ? one.full * alpha : one.full, step);
    return !isCover && one.full - now < SAME;
  });
}

void SpriteOccluders::OnDisable() {
  for (const Cover& one : faded_)
    if (one.picture) one.picture->color.a = one.full;
  faded_.clear();
}

}  // namespace Kalvora
