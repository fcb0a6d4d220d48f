// A guest who leaves saves what the host's server says last. What she gave away a moment before is neither lost nor
// there twice.
#include "character/CharacterRelatesDataExtension.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "tests/net/LanPlayers.h"
#include "world/objects/ItemDropEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;

namespace {

class Quit : public LanPlayers {
 protected:
  using Table = PlayerCharacterDealingComponent;

  void SetUp() override {
    host = &Start("Rowan");
    ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
    Come();
    network.SetLine({.delayMs = 50});
    host->Run([&] {
      host->manager->Find<Hero>(maud->Me()->ObjectId())->Teleport({0, 0, 0}, {});
      host->Me()->Teleport({1, 0, 1}, {});
    });
    Seconds(2.5);  // until everything is saved
  }
  void Come() {
    maud = &Start("Maud");
    Play(*maud, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return maud->Me() && host->manager->Find<Hero>(maud->Me()->ObjectId()); }));
    Seconds(0.5);
  }
  static int32_t Potion() { return engine::App::Current().assets.Load<BaseItem>("data/items/RedPotion")->DataId(); }
  int16_t Place(Player& player) {
    return player.Run(
        [&] { return static_cast<int16_t>(CharacterDataExtension::IndexOfNonEquipItem(*player.Me(), Potion())); });
  }
  int Count(Player& player) {
    return player.Run([&] { return CharacterDataExtension::CountNonEquipItems(*player.Me(), Potion()); });
  }
  // Maud leaves, and joins again with the character that her program saved.
  void LeaveAndComeBack(const std::function<void()>& leave) {
    Frame();
    maud->Run(leave);
    EXPECT_TRUE(Until([&] { return !maud->manager->IsClient(); }, 1)) << "nobody waits for long";
    players.pop_back();
    Come();
  }

  Player *host = nullptr, *maud = nullptr;
};

}  // namespace

TEST_F(Quit, AfterATrade) {
  const int all = Count(*host) + Count(*maud);
  for (const bool shutsWindow : {false, true}) {
    const auto deal = [&](Player& player, const auto& work) {
      player.Run([&] { EXPECT_TRUE(work(player.Me()->Dealing())); });
      Seconds(0.3);
    };
    const int before = Count(*host);
    deal(*maud, [&](Table& table) { return table.CallServerSendDealingRequest(host->Me()->ObjectId()); });
    deal(*host, [](Table& table) { return table.CallServerAcceptDealingRequest(); });
    deal(*maud, [&](Table& table) { return table.CallServerSetDealingItem(Place(*maud), 2); });
    for (Player* each : {maud, host}) deal(*each, [](Table& table) { return table.CallServerLockDealing(); });
    deal(*host, [](Table& table) { return table.CallServerConfirmDealing(); });
    maud->Run([&] { EXPECT_TRUE(maud->Me()->Dealing().CallServerConfirmDealing()); });
    LeaveAndComeBack([&] { shutsWindow ? maud->app.Quit() : maud->manager->StopHost(); });
    EXPECT_EQ(Count(*host), before + 2);
    EXPECT_EQ(Count(*host) + Count(*maud), all) << shutsWindow;
  }
}

TEST_F(Quit, AfterSomethingWasThrownDown) {
  const int all = Count(*maud);
  maud->Run([&] { EXPECT_TRUE(maud->Me()->CallServerDropItem(Place(*maud), 3)); });
  LeaveAndComeBack([&] { maud->manager->StopHost(); });
  int lying = 0;
  host->Run([&] {
    for (const ItemDropEntity* each : engine::App::Current().scenes.FindAll<ItemDropEntity>())
      if (each->PutOnPlaceholder())
        for (const CharacterItemPtr& one : each->DropItems()) lying += one->amount;
  });
  EXPECT_EQ(lying, 3);
  EXPECT_EQ(Count(*maud), all - 3);
}

TEST_F(Quit, WhenTheHostSaysNothingMore) {
  const std::unique_ptr<Player> hangs = std::move(players.front());
  players.erase(players.begin());
  maud->Run([&] { maud->manager->StopHost(); });
  Seconds(1);
  EXPECT_TRUE(maud->manager->IsClient());
  EXPECT_TRUE(Until([&] { return !maud->manager->IsClient(); }, 1.5));
}

// She is given one coin after the other, faster than each change is sent.
TEST_F(Quit, TheHostWhileSheIsPaid) {
  constexpr int MORE = 3;
  const int32_t hers = maud->Me()->Gold();
  for (int i = 0; i < MORE; ++i) {
    host->Run([&] {
      Hero& hero = *host->manager->Find<Hero>(maud->Me()->ObjectId());
      hero.SetGold(hero.Gold() + 1);
    });
    Frame();
  }
  host->Run([&] { host->manager->StopHost(); });
  EXPECT_TRUE(Until([&] { return !maud->manager->IsClient(); }));
  ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(*maud, StartType::Client, "Maud"));
  EXPECT_EQ(maud->Me()->Gold(), hers + MORE);
}
