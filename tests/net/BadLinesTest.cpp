// Two guests play on lines that lose up to a third of all messages. Each gets in, trades, and leaves with its own
// gold.
// BAD_LINES=1000 sets how many sessions are played, SEED=3 draws other ones.
#include "engine/base/Log.h"
#include "tests/kit/Dice.h"
#include "tests/net/LanPlayers.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;

class BadLines : public LanPlayers {
 protected:
  struct Guest {
    std::string name;
    Player* program = nullptr;
    int32_t gold = -1;  // when the guest left last
  };
  Hero* OnHost(const Guest& guest) {
    return host->Run([&]() -> Hero* {
      for (Hero* hero : engine::App::Current().scenes.FindAll<Hero>())
        if (hero->CharacterName() == guest.name) return hero;
      return nullptr;
    });
  }
  static void Deal(const Guest& guest, const std::function<void(PlayerCharacterDealingComponent&)>& say) {
    guest.program->Run([&] {
      if (Hero* me = guest.program->Me()) say(me->Dealing());
    });
  }
  void Trade(const Guest& from, const Guest& to, int32_t gift) {
    Hero &giver = *OnHost(from), &taker = *OnHost(to);
    const int32_t had = giver.Gold(), all = had + taker.Gold();
    Deal(from, [&](auto& deal) { deal.CallServerSendDealingRequest(taker.ObjectId()); });
    Seconds(1);
    for (int tries = 0; tries < 8 && !giver.Dealing().IsDealing(); ++tries) {
      Deal(to, [](auto& deal) { deal.CallServerAcceptDealingRequest(); });
      Until([&] { return giver.Dealing().IsDealing(); }, 1);
    }
    EXPECT_TRUE(giver.Dealing().IsDealing());
    Deal(from, [&](auto& deal) { deal.CallServerSetDealingGold(gift); });
    for (const Guest* each : {&from, &to}) Deal(*each, [](auto& deal) { deal.CallServerLockDealing(); });
    Seconds(2.5);
    for (const Guest* each : {&from, &to}) Deal(*each, [](auto& deal) { deal.CallServerConfirmDealing(); });
    EXPECT_TRUE(Until([&] { return giver.Gold() == had - gift; }, 15));
    EXPECT_EQ(giver.Gold() + taker.Gold(), all);
  }

  Player* host = nullptr;
};

TEST_F(BadLines, LeadToARightEnd) {
  const engine::LogCapture log;
  host = &Start("Rowan");
  ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
  std::vector<Guest> guests{{"Maud"}, {"Odo"}};
  for (Guest& guest : guests) {
    guest.program = &Start(guest.name);
    guest.program->home = host->home;
  }
  Dice dice(Setting("SEED", 2718));
  for (int sessions = Setting("BAD_LINES", 8); sessions > 0; sessions -= 2) {
    const engine::LoopbackLine line{.delayMs = dice.Any(10, 150),
                                    .jitterMs = dice.Any(0, 60),
                                    .loss = static_cast<float>(dice.Any(0, 30)) / 100,
                                    .duplicate = static_cast<float>(dice.Any(0, 10)) / 100,
                                    .reorder = static_cast<float>(dice.Any(0, 20)) / 100};
    SCOPED_TRACE(engine::Str("one way ", line.delayMs, " + ", line.jitterMs, " ms, ", line.loss, " lost"));
    network.SetLine(line);
    for (const Guest& guest : guests) Play(*guest.program, StartType::Client, guest.name);
    ASSERT_TRUE(Until([&] { return std::ranges::all_of(guests, [](auto& each) { return each.program->Me(); }); }, 60));
    for (const Guest& guest : guests)
      if (guest.gold >= 0) EXPECT_EQ(OnHost(guest)->Gold(), guest.gold) << guest.name;
    host->Run([&] {
      const Vector3 place = host->Me()->transform->Position();
      for (const Guest& guest : guests) OnHost(guest)->Teleport(place + Vector3{0, 0, 1}, {});
    });
    Seconds(1.5);
    const size_t richer = guests[0].gold < guests[1].gold;  // or one of them would run out of gold
    Trade(guests[richer], guests[1 - richer], dice.Any(1, 5));
    for (Guest& guest : guests) {
      ASSERT_TRUE(guest.program->Me()) << guest.name << " is out";
      EXPECT_TRUE(Until([&] { return OnHost(guest)->Gold() == guest.program->Me()->Gold(); }, 10)) << guest.name;
      guest.gold = guest.program->Me()->Gold();
      guest.program->Run([&] { guest.program->manager->StopClient(); });
    }
    network.SetLine({});
    ASSERT_TRUE(Until([&] { return host->manager->Players().size() == 1; }, 30)) << "somebody is still there";
    Seconds(3);
  }
}
