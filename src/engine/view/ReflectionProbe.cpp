#include "engine/view/ReflectionProbe.h"

#include <algorithm>

#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<ReflectionProbe> registered;

void ReflectionProbe::Describe(ClassBuilder<ReflectionProbe>& probe) {
  probe.Fields<&ReflectionProbe::range, &ReflectionProbe::resolution>();
}

void ReflectionProbe::OnEnable() { ViewWorld::Current().probes.push_back(this); }
void ReflectionProbe::OnDisable() { std::erase(ViewWorld::Current().probes, this); }

ReflectionProbe* ReflectionProbe::Nearest(const Vector3& eye) {
  const auto& probes = ViewWorld::Current().probes;
  const auto far = [&](const ReflectionProbe* probe) {
    return Distance(eye, probe->transform->Position()) - probe->range;
  };
  const auto nearest =
      std::min_element(probes.begin(), probes.end(), [&](const auto* a, const auto* b) { return far(a) < far(b); });
  return nearest == probes.end() ? nullptr : *nearest;
}

RenderView ReflectionProbe::ViewOf(int side) const {
  constexpr Vector3 UP = Vector3::Up(), AHEAD = Vector3::Forward();
  constexpr Vector3 WAYS[6][2] = {{{1, 0, 0}, UP}, {{-1, 0, 0}, UP}, {UP, -AHEAD},
                                  {-UP, AHEAD},    {AHEAD, UP},      {-AHEAD, UP}};
  const auto& [forward, up] = WAYS[side];
  const Quaternion rotation = Quaternion::LookRotation(forward, up), back = rotation.Inverse();
  const Vector3 eye = transform->Position();
  return {Matrix4x4::Perspective(90, 1, 0.3f, 400) * Matrix4x4::TRS(back * -eye, back, Vector3::One()), eye, rotation};
}

}  // namespace engine
