/*
 * Moves an alpha a little each frame and shows it as a black box over the screen, in the materials
 * of an object's renderers or as the group alpha of a sign. The first two share NextAlpha, led by
 * their FadeState; the sign goes by whether its words can be seen whole. The object's renderers
 * work with copies of their materials from Awake until OnDestroy gives the former ones back.
 */
#include "ui/framework/utils/Fades.h"

#include <array>

#include "engine/object/App.h"
#include "engine/ui/ImmediatePass.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Rectangle.h"
#include "engine/view/Camera.h"
#include "presentation/control/camera/Occluders.h"

namespace Kalvora {

static const engine::Register<SimpleFade, SimpleFadeStandardMaterial, SignFade> registered;

// Where a fade is after this frame.
template <class State>
static float NextAlpha(State state, float alpha, float speed) {
  if (state == State::None) return alpha;
  // At speed 0.2 the whole way takes 5 seconds: from 0.5, a frame of 0.1 seconds leads to 0.52. A
  // negative speed counts as 0, or the alpha would run away from its goal.
  return engine::MoveTowards(alpha, state == State::FadeIn ? 1.0f : 0.0f,
                             engine::App::Current().time.deltaTime * std::max(speed, 0.0f));
}

// ---------------------------------------------------------------- the screen

void SimpleFade::Describe(ClassBuilder<SimpleFade>& fade) {
  fade.Fields<&SimpleFade::awakeAlpha, &SimpleFade::fadeSpeed, &SimpleFade::currentFadeState>()
      .Methods<&SimpleFade::FadeIn, &SimpleFade::FadeOut, &SimpleFade::PrepareToFadeIn,
               &SimpleFade::PrepareToFadeOut>();
}

void SimpleFade::Awake() { alpha_ = awakeAlpha; }
void SimpleFade::Update() { Set(NextAlpha(currentFadeState, alpha_, fadeSpeed), currentFadeState); }
void SimpleFade::Set(float alpha, FadeState state) {
  currentFadeState = state;
  // The exchange returns the former alpha, so a fade that has arrived no longer calls Show, even
  // though its state stays FadeIn or FadeOut.
  if (std::exchange(alpha_, alpha) != alpha) Show();
}

// Nothing is drawn where there is nothing to see: that would cost the windows their rest.
void SimpleFade::Show() {
  auto& drawn = engine::Interface::Current().onImmediate;
  // A disabled fade keeps its alpha but isn't drawn until OnEnable calls Show again.
  if (alpha_ > 0 && IsActiveAndEnabled()) drawn.Add(this, &SimpleFade::Draw);
  else drawn.Remove(this, &SimpleFade::Draw);
}
void SimpleFade::Draw(engine::ImmediatePass& pass) {
  pass.Box({0, 0, pass.ScreenWidth(), pass.ScreenHeight()}, {0, 0, 0, alpha_});
}

// ---------------------------------------------------------------- an object

void SimpleFadeStandardMaterial::Describe(ClassBuilder<SimpleFadeStandardMaterial>& fade) {
  fade.Fields<&SimpleFadeStandardMaterial::currentFadeState, &SimpleFadeStandardMaterial::fadeSpeed>()
      .Methods<&SimpleFadeStandardMaterial::FadeIn, &SimpleFadeStandardMaterial::FadeOut>();
}

void SimpleFadeStandardMaterial::Awake() {
  for (engine::Renderer* renderer : gameObject->GetComponentsInChildren<engine::Renderer>(true)) {
    // Good only until the next emplace_back, which may move the entries.
    Faded& faded =
        cacheRenderers_.emplace_back(Faded{.renderer = renderer, .before = renderer->Materials(), .surfaces = {}});
    std::vector<engine::Material*> materials;
    for (size_t part = 0; part < faded.before.size(); ++part) {
      const engine::Material& before = *renderer->MaterialOf(part);
      auto own = std::make_unique<engine::Material>();
      engine::CopyRecord(own.get(), &before, before.Class());
      materials.push_back(own.get());
      // The cutoff is kept apart, since UpdateMaterials sets the copy's own to 0 during a fade.
      faded.surfaces.push_back({std::move(own), before.alphaCutoff});
    }
    renderer->SetMaterials(materials);
  }
  UpdateMaterials();
}

void SimpleFadeStandardMaterial::Update() {
  const float next = NextAlpha(currentFadeState, alpha_, fadeSpeed);
  if (std::exchange(alpha_, next) != next) UpdateMaterials();
}

void SimpleFadeStandardMaterial::UpdateMaterials() {
  const bool opaque = alpha_ >= 1;
  for (const Faded& faded : cacheRenderers_)
    for (const auto& [material, alphaCutoff] : faded.surfaces) {
      // Even at 0.99 the surface is blended and its cutoff is 0: with a cutoff of 0.5 it would
      // vanish at once when the alpha fell below one half.
      material->blend = opaque ? engine::MaterialBlend::Opaque : engine::MaterialBlend::Alpha;
      material->alphaCutoff = opaque ? alphaCutoff : 0;
      material->color.a = alpha_;
    }
}

void SimpleFadeStandardMaterial::OnDestroy() {
  // The copies are freed with this component, so the renderers must let go of them first.
  for (const Faded& faded : cacheRenderers_)
    if (faded.renderer) faded.renderer->SetMaterials(faded.before);
}

// ---------------------------------------------------------------- a sign

void SignFade::Describe(ClassBuilder<SignFade>& fade) { fade.Fields<&SignFade::words>(); }

void SignFade::LateUpdate() {
  constexpr float FADE_SECONDS = 0.25f;
  constexpr double CHECK_SECONDS = 0.2, GONE_SECONDS = 0.5;  // at least: no flicker along a row of trees
  const engine::Time& time = engine::App::Current().time;
  const engine::Camera* camera = engine::Camera::Main();
  if (!camera || !words) return;
  // Seen whole at 10.0, the sign is checked again from 10.2 on; not whole, from 10.5 on. Between
  // checks the alpha still moves each frame towards the last answer.
  if (time.unscaledTime >= looksAgainAt_) {
    isWhole_ = IsWhole(*camera);
    looksAgainAt_ = time.unscaledTime + (isWhole_ ? CHECK_SECONDS : GONE_SECONDS);
  }
  auto& group = gameObject->GetOrAddComponent<engine::GroupAlpha>();
  group.SetAlpha(engine::MoveTowards(group.alpha, isWhole_ ? 1.0f : 0.0f, time.unscaledDeltaTime / FADE_SECONDS));
}

bool SignFade::IsWhole(const engine::Camera& camera) const {
  const engine::Rect area = words->Area(), picture = camera.PixelArea();
  const auto at = [&](float x, float y) {
    return words->transform->TransformPoint({area.x + x * area.width, area.y + y * area.height});
  };
  const Vector3 low = camera.WorldToScreenPoint(at(0, 0)), high = camera.WorldToScreenPoint(at(1, 1));
  // A point behind the camera can still fall inside the picture, so its depth is checked too.
  // Occluders are asked only when these tests pass.
  if (low.z <= 0 || !picture.Contains(low.XY()) || !picture.Contains(high.XY()) ||
      engine::Interface::Current().IsCovered({low.x, low.y, high.x - low.x, high.y - low.y}))
    return false;
  std::array<Vector3, 16> line;  // about one for each letter
  // The middles of 16 equal parts along the words' centre line, from 1/32 to 31/32 of the width.
  for (size_t i = 0; i < line.size(); ++i)
    line[i] = at((static_cast<float>(i) + 0.5f) / static_cast<float>(line.size()), 0.5f);
  return !Occluders::HidesAny(line);
}

}  // namespace Kalvora
