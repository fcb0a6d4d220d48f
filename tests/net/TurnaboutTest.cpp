// The war for Turnabout Keep, for friends who arrive while it is running, take it, and lose it to each other.
#include "combat/GuildWarMonsters.h"
#include "engine/view/Material.h"
#include "net/guildwar/GuildWarManager.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/FridayEvening.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;
using namespace Kalvora::MMO::GuildWar;

namespace {

struct TurnaboutKeep : LanPlayers {};

}  // namespace

TEST_F(TurnaboutKeep, IsTakenByTheGuildThatPutsOutItsHearth) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  host.Run(MakeItFridayEvening);
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  const Vector3 camp{0, 0, -44}, kitchen{0, 3.1f, 24};
  host.Run([&] {
    GameInstance::ServerGuildHandlers()->SetGuild(1, {1, "Wolves", host.Me()->Id()});
    host.manager->WarpCharacter(*host.Me(), "Turnabout", camp, false, {});
  });
  const auto heroOf = [&](Player& player) {
    return host.manager->Find<Hero>(player.Me() ? player.Me()->ObjectId() : 0);
  };
  const auto areBothThere = [&] {
    return host.Run([] { return GuildWarManager::Singleton()->GuildWarRunning(); }) && heroOf(host) && heroOf(guest);
  };
  ASSERT_TRUE(Until(areBothThere));
  Seconds(1);
  ASSERT_TRUE(areBothThere()) << "sent home by the beginning of the war";
  const auto bannersOf = [](Player& player) {
    return player.Run(
        [] { return engine::App::Current().assets.Load<engine::Material>("materials/GuildCloth")->color; });
  };
  const engine::Color undyed = bannersOf(host);
  EXPECT_EQ(bannersOf(guest), undyed);

  host.Run([&] {
    for (Player* player : {&host, &guest}) heroOf(*player)->Teleport(kitchen, {});
  });
  Seconds(0.5);
  host.Run([&] {
    const Hero &rowan = *heroOf(host), &maud = *heroOf(guest);
    const auto hearths = engine::App::Current().scenes.FindAll<GuildWarCastleHeart>();
    ASSERT_EQ(hearths.size(), 1u);
    EXPECT_FALSE(hearths[0]->CanReceiveDamageFrom(maud.GetInfo())) << "she has no guild";
    ASSERT_TRUE(hearths[0]->CanReceiveDamageFrom(rowan.GetInfo()));
    hearths[0]->destroyRespawnDelay = 2;  // or the test would wait for five minutes
    hearths[0]->SetCurrentHp(0);
    hearths[0]->ValidateRecovery(rowan.GetInfo());
    EXPECT_EQ(GuildWarManager::Singleton()->DefenderGuildName(), "Wolves");
  });
  Seconds(1);
  ASSERT_TRUE(heroOf(host) && heroOf(guest));
  EXPECT_LT(Distance(heroOf(host)->transform->Position(), kitchen), 3);
  EXPECT_LT(Distance(heroOf(guest)->transform->Position(), camp), 6);
  guest.Run([] {
    const auto guards = engine::App::Current().scenes.FindAll<GuildWarMonsterCharacterEntity>();
    EXPECT_FALSE(guards.empty());
    for (const auto& guard : guards) EXPECT_EQ(guard->TitleB(), "Wolves") << "below his name: whose castle it is";
  });
  const engine::Color wolves = bannersOf(host);
  EXPECT_NE(wolves, undyed);
  EXPECT_EQ(bannersOf(guest), wolves) << "the same on every screen";

  host.Run([&] {  // the host's hero falls
    heroOf(host)->SetCurrentHp(0);
    heroOf(host)->ValidateRecovery({});
  });
  Seconds(1);
  ASSERT_TRUE(heroOf(host));
  EXPECT_FALSE(heroOf(host)->IsDead());
  EXPECT_LT(Distance(heroOf(host)->transform->Position(), camp), 6) << "not at home, with everybody else";

  // The guest founds a guild of her own, and takes the castle from the first one.
  const auto burningHearth = [&] {
    for (GuildWarCastleHeart* hearth : engine::App::Current().scenes.FindAll<GuildWarCastleHeart>())
      if (!hearth->IsDead()) return hearth;
    return static_cast<GuildWarCastleHeart*>(nullptr);
  };
  ASSERT_TRUE(Until([&] { return host.Run(burningHearth) != nullptr; }));
  host.Run([&] {
    GameInstance::ServerGuildHandlers()->SetGuild(2, {2, "Bears", heroOf(guest)->Id()});
    heroOf(guest)->SetGuildId(2);
    for (Player* player : {&host, &guest}) heroOf(*player)->Teleport(kitchen, {});
  });
  Seconds(0.5);
  host.Run([&] {
    GuildWarCastleHeart& hearth = *burningHearth();
    EXPECT_FALSE(hearth.CanReceiveDamageFrom(heroOf(host)->GetInfo())) << "it is his";
    ASSERT_TRUE(hearth.CanReceiveDamageFrom(heroOf(guest)->GetInfo()));
    hearth.SetCurrentHp(0);
    hearth.ValidateRecovery(heroOf(guest)->GetInfo());
    EXPECT_EQ(GuildWarManager::Singleton()->DefenderGuildName(), "Bears");
  });
  Seconds(1);
  EXPECT_LT(Distance(heroOf(guest)->transform->Position(), kitchen), 3);
  EXPECT_LT(Distance(heroOf(host)->transform->Position(), camp), 6);
  EXPECT_EQ(bannersOf(host), bannersOf(guest));
  EXPECT_NE(bannersOf(guest), wolves);
  EXPECT_NE(bannersOf(guest), undyed);
}
