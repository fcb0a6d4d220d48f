#include "device/Pass.h"

#include "engine/object/App.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/Light.h"

namespace device {

using namespace engine;

static Vector4 Light4(const Color& color, float by, float w = 0) {
  return {color.r * by, color.g * by, color.b * by, w};
}
static float Brightness(const Color& color) { return color.r * 0.3f + color.g * 0.6f + color.b * 0.1f; }

PassBlock LightOfScene() {
  const Atmosphere& air = Atmosphere::Current();
  const class Light* sun = Light::Sun();
  const Vector3 towards = sun ? -sun->transform->Forward() : Vector3::Up();
  const float height = Clamp01(towards.y * 5 + 0.5f);  // it has set when it is a little below the horizon
  const float strength = sun ? sun->intensity * height : 0;
  const Color sunColor = sun ? sun->color : Color::Black();

  // The sky shows what the scene is lit by: dark without sun and ambient light, warm when the sun stands low.
  const float day = Clamp01(Brightness(sunColor) * strength * 0.75f + Brightness(air.ambient));
  const float low = Clamp01(1 - std::abs(towards.y) * 3) * strength;
  const Color night = Lerp(Color{0.6f, 0.75f, 1.1f}, Color::White(), height);
  const Color horizon = Lerp(air.horizon, Color{1, 0.72f, 0.45f} * sunColor, low * 0.6f) * night;

  PassBlock light;
  light.eye.w = static_cast<float>(std::fmod(App::Current().time.time, 3600.0));
  light.sunWay = {towards.x, towards.y, towards.z, 0};
  light.sunLight = Light4(sunColor, strength);
  light.skyLight = Light4(air.ambient, 1);
  light.groundLight = Light4(air.ambient * Color{0.75f, 0.62f, 0.45f}, 1);  // what grass and earth throw back
  light.zenith = Light4(air.zenith * night, day);
  light.horizon = Light4(horizon, day, air.fogDistance > 0 ? 1 / air.fogDistance : 0);
  light.glow = Light4(sunColor, 0.16f * strength);
  return light;
}

}  // namespace device
