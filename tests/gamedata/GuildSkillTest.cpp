#include "gamedata/GuildSkill.h"

#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(GuildSkills, AreLearnedWithTheGuildsPoints) {
  TestGame game;
  auto& skill = game.Make<GuildSkill>("Banner");
  PlayerCharacterData hero;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0)) << "not a server";
  auto& guilds = engine::CreateObject("Guilds").AddComponent<DefaultServerGuildHandlers>();
  guilds.SetGuild(7, {});
  GuildData& guild = *guilds.TryGetGuild(7);
  GameInstance::ServerGuildHandlers() = Ref<IServerGuildHandlers>(&guilds);
  guild.skillPoint = 1;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0)) << "not a member";
  hero.SetGuildId(7);
  EXPECT_TRUE(skill.CanLevelUp(hero, 0));
  EXPECT_FALSE(skill.CanLevelUp(hero, 1));
  guild.skillPoint = 0;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0));
}

TEST(GuildSkills, CoolDown) {
  TestGame game;
  auto& skill = game.Make<GuildSkill>("Banner");
  PlayerCharacterData hero;
  EXPECT_FALSE(skill.CanUse(hero, 0));
  EXPECT_TRUE(skill.CanUse(hero, 1));
  const auto usage = CharacterSkillUsage::Create(SkillUsageType::GuildSkill, skill.DataId());
  hero.SkillUsages().Add(usage);
  usage->coolDownRemainsDuration = 0.5f;
  EXPECT_FALSE(skill.CanUse(hero, 1));
  usage->coolDownRemainsDuration = 0;
  EXPECT_TRUE(skill.CanUse(hero, 1));
}
