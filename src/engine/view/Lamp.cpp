#include "engine/view/Lamp.h"

#include "engine/base/Random.h"
#include "engine/object/App.h"
#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<Lamp> registered;

void Lamp::Describe(ClassBuilder<Lamp>& lamp) {
  lamp.Fields<&Lamp::color, &Lamp::intensity, &Lamp::range, &Lamp::flicker, &Lamp::seconds, &Lamp::isLit>()
      .Methods<&Lamp::Kindle, &Lamp::PutOut>();
}

void Lamp::OnEnable() {
  enabledAt_ = App::Current().time.time;
  ViewWorld::Current().lamps.push_back(this);
}
void Lamp::OnDisable() { std::erase(ViewWorld::Current().lamps, this); }

float Lamp::Brightness() const {
  if (!isLit) return 0;
  const double now = App::Current().time.time;
  const float left = seconds > 0 ? Clamp01(1 - static_cast<float>(now - enabledAt_) / seconds) : 1;
  if (flicker <= 0) return intensity * left;
  constexpr double FLICKERS_A_SECOND = 7, HOUR = 3600;
  const float flame = SmoothNoise(static_cast<float>(std::fmod(now, HOUR) * FLICKERS_A_SECOND), 0, InstanceId());
  return intensity * left * (1 + flicker * (flame - 0.5f));
}

}  // namespace engine
