/*
 * Asks at each Update which guild holds the castle and writes a colour worked out from that
 * guild's id into the shared cloth. Without a war manager or a holder it writes undyed.
 */
#include "net/guildwar/GuildWarBanners.h"

#include <cmath>

#include "net/guildwar/GuildWarManager.h"

namespace Kalvora::MMO::GuildWar {

static const engine::Register<GuildWarBanners> registered;

void GuildWarBanners::Describe(ClassBuilder<GuildWarBanners>& banners) {
  banners.Fields<&GuildWarBanners::cloth, &GuildWarBanners::undyed>();
}

void GuildWarBanners::Update() {
  const GuildWarManager* war = GuildWarManager::Singleton();
  const int32_t guildId = war ? war->DefenderGuildId() : 0;
  if (cloth) cloth->color = guildId > 0 ? ColorOf(guildId) : undyed;
}

engine::Color GuildWarBanners::ColorOf(int32_t guildId) {
  constexpr double GOLDEN_RATIO = 0.6180339887498949;                // steps of it around the circle of hues never meet
  constexpr float SATURATION = 0.76f, BRIGHT = 0.86f, DARK = 0.58f;  // in turns, for those who see red and green alike
  const auto hue = static_cast<float>(std::fmod(guildId * GOLDEN_RATIO, 1.0)) * 6;
  const float brightness = guildId % 2 ? BRIGHT : DARK;
  // The hue runs from 0 to 6, and the shift sets where a channel is dimmed. Guild 1 has hue 3.71
  // and brightness 0.86, which gives red 0.21, green 0.40 and blue 0.86.
  const auto channel = [&](float shift) {
    const float at = std::fmod(hue + shift, 6.0f);
    return brightness * (1 - SATURATION * engine::Clamp01(std::min(at, 4 - at)));
  };
  return {channel(5), channel(3), channel(1), 1};
}

}  // namespace Kalvora::MMO::GuildWar
