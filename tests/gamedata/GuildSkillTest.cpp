#include "gamedata/GuildSkill.h"

#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "net/GameNetwork.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

class Guilds : public engine::Described<Guilds, Component>, public IServerGuildHandlers {
 public:
  GuildData* FindGuild(int32_t guildId) override { return guildId == guild.id ? &guild : nullptr; }
  GuildData guild{.id = 7};
};

}  // namespace

TEST(GuildSkills, AreLearnedWithTheGuildsPoints) {
  TestGame game;
  auto& skill = game.Make<GuildSkill>("Banner");
  PlayerCharacterData hero;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0)) << "not a server";
  auto& guilds = engine::CreateObject("Guilds").AddComponent<Guilds>();
  GameInstance::ServerGuildHandlers() = Ref<IServerGuildHandlers>(&guilds);
  guilds.guild.skillPoint = 1;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0)) << "not a member";
  hero.SetGuildId(7);
  EXPECT_TRUE(skill.CanLevelUp(hero, 0));
  EXPECT_FALSE(skill.CanLevelUp(hero, 1));
  guilds.guild.skillPoint = 0;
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
