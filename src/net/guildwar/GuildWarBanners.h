// Dyes the banners of a castle in the colour of the guild that holds it: all of them share one material.
//
//   "GuildWarBanners": { "cloth": "materials/GuildCloth", "undyed": "#efe3c8" }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/view/Material.h"

namespace Kalvora::MMO::GuildWar {

class GuildWarBanners : public Described<GuildWarBanners, Component> {
 public:
  static void Describe(ClassBuilder<GuildWarBanners>& banners);

  engine::Material* cloth = nullptr;
  engine::Color undyed = engine::Color::White();  // while no guild holds the castle

  void Update() override;

  // The same in every program, and far from that of guilds founded right before and after.
  static engine::Color ColorOf(int32_t guildId);
};

}  // namespace Kalvora::MMO::GuildWar
