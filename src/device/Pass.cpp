#include "device/Pass.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/Lamp.h"
#include "engine/view/Light.h"
#include "engine/view/Quality.h"
#include "engine/view/ViewWorld.h"

namespace device {

using namespace engine;

static Vector4 Light4(const Color& color, float by, float w = 0) {
  return {color.r * by, color.g * by, color.b * by, w};
}
static float Brightness(const Color& color) { return color.r * 0.3f + color.g * 0.6f + color.b * 0.1f; }

// The nearest to what one looks at. The last of them are dim, so that none appears or goes at once.
static void AddLamps(PassBlock& light, float darkness) {
  constexpr float AHEAD = 8, SEEN_WITHIN = 60, DIMMED = 0.25f;  // metres, and a part of the way
  const Camera* camera = Camera::Main();
  if (!camera || darkness <= 0) return;
  const Vector3 middle = camera->transform->Position() + camera->transform->Forward() * AHEAD;
  std::vector<std::pair<float, const Lamp*>> lamps;
  for (const Lamp* lamp : ViewWorld::Current().lamps)
    if (const float far = Distance(middle, lamp->transform->Position());
        far < SEEN_WITHIN && lamp->range > 0 && lamp->Brightness() > 0)
      lamps.emplace_back(far, lamp);
  std::ranges::sort(lamps);
  const float end = lamps.size() > PassBlock::MAX_LAMPS ? lamps[PassBlock::MAX_LAMPS].first : SEEN_WITHIN;
  const size_t count = std::min(lamps.size(), PassBlock::MAX_LAMPS);
  for (size_t i = 0; i < count; ++i) {
    const auto& [far, lamp] = lamps[i];
    const Vector3 at = lamp->transform->Position();
    light.lampPlaces[i] = {at.x, at.y, at.z, 1 / (lamp->range * lamp->range)};
    light.lampLights[i] = Light4(lamp->color, lamp->Brightness() * darkness * Clamp01((1 - far / end) / DIMMED));
  }
  // What draws no soft shadows has no time to work out lamps for each pixel either.
  light.groundLight.w = static_cast<float>(count) * (Quality::Current().shadows == ShadowQuality::Soft ? 1.0f : -1.0f);
}

PassBlock LightOfScene() {
  constexpr float SET = -0.1f;  // the sun, a little below the horizon; the moon rises opposite of it
  const Atmosphere& air = Atmosphere::Current();
  const class Light* sun = Light::Sun();
  Vector3 towards = sun ? -sun->transform->Forward() : Vector3::Up();
  const float height = Clamp01(towards.y * 5 + 0.5f);
  const bool isMoon = towards.y < SET;
  float strength = sun ? sun->intensity * height : 0;
  Color sunColor = sun ? sun->color : Color::Black();
  const float low = Clamp01(1 - std::abs(towards.y) * 3) * strength;
  if (isMoon) {
    strength = Clamp01((SET - towards.y) * 5);
    sunColor = air.moonlight;
    towards = -towards;
  }

  // The sky shows what the scene is lit by: dark without sun and ambient light, warm when the sun stands low. The moon
  // lights the ground more than the sky, so that a bright night is still one.
  const float brightness = Brightness(sunColor) * strength * (isMoon ? 0.25f : 0.75f) + Brightness(air.ambient);
  const float day = Clamp01(brightness);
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
  light.glow = Light4(sunColor, (isMoon ? 0.25f : 0.16f) * strength, Clamp01((0.95f - brightness) * 2));
  AddLamps(light, Clamp01((1.2f - brightness) * 3));
  return light;
}

}  // namespace device
