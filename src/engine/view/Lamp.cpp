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

// Photosensitive epilepsy: more than three flashes a second make some people ill. Those of one moment count as one.
struct LastFlash {
  double at = -1;
};
static bool ComesTooSoon(double now) {
  constexpr double APART = 0.4;  // seconds
  double& last = App::Current().Shared<LastFlash>().at;
  if (now > last && now < last + APART) return true;
  last = now;
  return false;
}

void Lamp::OnEnable() {
  enabledAt_ = App::Current().time.time;
  staysDark_ = seconds > 0 && ComesTooSoon(enabledAt_);
  ViewWorld::Current().lamps.push_back(this);
}
void Lamp::OnDisable() { std::erase(ViewWorld::Current().lamps, this); }

void Lamp::Switch(bool lit) {
  if (isLit == lit) return;
  burningThen_ = Burning();
  switchedAt_ = App::Current().time.time;
  isLit = lit;
}
float Lamp::Burning() const {
  constexpr double SECONDS = 2;
  const auto since = static_cast<float>((App::Current().time.time - switchedAt_) / SECONDS);
  return Clamp01(burningThen_ + (isLit ? since : -since));
}

float Lamp::Brightness() const {
  const float burning = Burning();
  if (burning <= 0 || staysDark_) return 0;
  const double now = App::Current().time.time;
  const float left = seconds > 0 ? Clamp01(1 - static_cast<float>(now - enabledAt_) / seconds) : 1;
  if (flicker <= 0) return intensity * burning * left;
  constexpr double FLICKERS_A_SECOND = 7, HOUR = 3600;
  const float flame = SmoothNoise(static_cast<float>(std::fmod(now, HOUR) * FLICKERS_A_SECOND), 0, InstanceId());
  return intensity * burning * left * (1 + flicker * (flame - 0.5f));
}

}  // namespace engine
