// What is asked for during a blow is done right after it, whichever window it came from.
#include "entities/Wishes.h"

#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

namespace {

class WeaponWishes : public LanPlayers {
 protected:
  void SetUp() override {
    player = &Start("Ada");
    ASSERT_TRUE(Enters(*player, StartType::Host, "Ada"));
    player->Run([&] {
      player->Me()->SetLevel(10);
      for (const char* weapon : {"Hatchet", "IronSword"})
        player->Me()->NonEquipItems().Add(CharacterItem::Create(Item(weapon), 1, 1));
    });
    Seconds(0.5);
  }
  static BaseItem& Item(const std::string& id) {
    return *engine::App::Current().assets.Load<BaseItem>("data/items/" + id);
  }
  void Strike() {
    player->Run([&] { EXPECT_TRUE(player->Me()->Attack(false)); });
    Seconds(0.1);
    EXPECT_FALSE(player->Run([&] { return player->Me()->CanDoActions(); }));
  }
  void Take(const std::string& weapon) {
    player->Run([&] {
      const int place = CharacterDataExtension::IndexOfNonEquipItem(*player->Me(), Item(weapon).DataId());
      ClientInventoryHandlersExtensions::RequestEquipItem(*GameInstance::ClientInventoryHandlers(), *player->Me(),
                                                          static_cast<int16_t>(place));
    });
    Seconds(0.05);
  }
  bool Holds(const std::string& weapon) {
    return player->Run([&] { return player->Me()->EquipWeapons()->rightHand->dataId == Item(weapon).DataId(); });
  }
  void PlayAsGuest() {
    Player& host = *player;
    player = &Start("Maud");
    ASSERT_TRUE(Enters(*player, StartType::Client, "Maud"));
    host.Run([&] {
      Hero& maud = *host.manager->Find<Hero>(player->Me()->ObjectId());
      maud.SetLevel(10);
      for (const char* weapon : {"Hatchet", "IronSword"})
        maud.NonEquipItems().Add(CharacterItem::Create(Item(weapon), 1, 1));
    });
    Seconds(0.5);
  }
  Player* player = nullptr;
};

}  // namespace

TEST_F(WeaponWishes, TheLastOneCounts) {
  Strike();
  Take("Hatchet");
  Take("IronSword");
  player->Run([&] { player->Me()->NonEquipItems().RemoveAt(0); });  // moves all other items to other places
  EXPECT_TRUE(player->Run([&] { return player->Me()->wishes.NeedHands(); }));
  EXPECT_TRUE(Until([&] { return Holds("IronSword"); }, 2));
  Seconds(1);
  EXPECT_TRUE(Holds("IronSword"));
  EXPECT_FALSE(player->Run([&] { return player->Me()->wishes.NeedHands(); }));
}

TEST_F(WeaponWishes, GoIntoTheHandsAsTheyAreByThen) {
  player->Run([&] {
    auto& bag = player->Me()->NonEquipItems();
    bag.Clear();
    for (int i = 0; i < 2; ++i) bag.Add(CharacterItem::Create(Item("Whisper"), 1, 1));  // a blade for either hand
  });
  Strike();
  player->Run([&] {
    IClientInventoryHandlers& inventory = *GameInstance::ClientInventoryHandlers();
    ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(inventory, 1);
    for (const int16_t place : {0, 1})
      ClientInventoryHandlersExtensions::RequestEquipItem(inventory, *player->Me(), place);
  });
  Seconds(2);
  player->Run([&] {
    const EquipWeapons& hands = *player->Me()->SelectableWeaponSets()[1];
    EXPECT_EQ(player->Me()->EquipWeaponSet(), 1);
    EXPECT_EQ(hands.rightHand->dataId, Item("Whisper").DataId());
    EXPECT_EQ(hands.leftHand->dataId, Item("Whisper").DataId());
  });
}

TEST_F(WeaponWishes, OfAGuestAreHeardWhenOnlyTheHostStillSeesHerBlow) {
  PlayAsGuest();
  network.SetLine({.delayMs = 300});
  Strike();
  network.SetLine({});  // the host hears of the blow later than of the wish
  ASSERT_TRUE(Until([&] { return player->Run([&] { return player->Me()->CanDoActions(); }); }, 3));
  Take("IronSword");
  EXPECT_FALSE(Holds("IronSword"));
  EXPECT_TRUE(Until([&] { return Holds("IronSword"); }, 2));
}

TEST_F(WeaponWishes, OfAGuestWhoClicksTwiceAreFulfilledOnce) {
  PlayAsGuest();
  network.SetLine({.delayMs = 75});
  for (const char* weapon : {"Hatchet", "IronSword"}) {
    Take(weapon);
    Take(weapon);  // at the host, the one that she held lies in its place by now
    Seconds(1);
    EXPECT_TRUE(Holds(weapon));
  }
}

TEST_F(WeaponWishes, ForArmorCountEach) {
  const auto worn = [&] { return player->Me()->EquipItems().Count(); };
  player->Run([&] {
    player->Me()->EquipItems().Clear();
    for (const char* piece : {"WayfarerHead", "WayfarerHands"})
      player->Me()->NonEquipItems().Add(CharacterItem::Create(Item(piece), 1, 1));
  });
  Strike();
  Take("WayfarerHead");
  Take("WayfarerHands");
  EXPECT_EQ(worn(), 0);
  EXPECT_TRUE(Until([&] { return worn() == 2; }, 2));
  Seconds(0.5);

  Strike();
  player->Run([&] {
    for (const int16_t index : {0, 1})
      ClientInventoryHandlersExtensions::RequestUnEquipItem(*GameInstance::ClientInventoryHandlers(),
                                                            InventoryType::EquipItems, index, 0, -1);
  });
  Seconds(0.05);
  EXPECT_EQ(worn(), 2);
  EXPECT_TRUE(Until([&] { return worn() == 0; }, 2));
}

// In a bag without slots, what lies behind a thing moves up when it goes.
TEST_F(WeaponWishes, MeanWhatWasClickedWhereverItLiesByThen) {
  const auto useNoSlots = [] { GameInstance::Singleton()->inventorySystem = InventorySystem::Simple; };
  player->Run(useNoSlots);
  Player& host = *player;
  PlayAsGuest();
  player->Run(useNoSlots);
  const auto carried = [&] {
    return player->Run([&] {
      std::string all;
      for (const CharacterItemPtr& item : player->Me()->NonEquipItems()) all += item->GetItem()->Id() + " ";
      return all;
    });
  };
  host.Run([&] {
    auto& bag = host.manager->Find<Hero>(player->Me()->ObjectId())->NonEquipItems();
    bag.Clear();
    for (const char* item : {"Hatchet", "IronSword", "WayfarerHead", "WayfarerHands"})
      bag.Add(CharacterItem::Create(Item(item), 1, 1));
  });
  network.SetLine({.delayMs = 75});
  Seconds(0.5);
  Strike();
  player->Run([&] {
    for (const int16_t place : {0, 1}) player->Me()->CallServerDropItem(place, 1);
  });
  EXPECT_EQ(carried(), "Hatchet IronSword WayfarerHead WayfarerHands ");
  Seconds(2);
  EXPECT_EQ(carried(), "WayfarerHead WayfarerHands ");
}

// The server says nothing of it: its list stays as it was.
TEST_F(WeaponWishes, ThatAreRefusedKeepNobodyFromFighting) {
  const auto needsHands = [&] { return player->Run([&] { return player->Me()->wishes.NeedHands(); }); };
  player->Run([&] {
    Hero& hero = *player->Me();
    const int place = CharacterDataExtension::IndexOfNonEquipItem(hero, Item("Hatchet").DataId());
    for (int i = 0; i < 5; ++i) hero.wishes.Add(Wishes::Thing(hero, hero.NonEquipItems(), place), [](int16_t) {});
  });
  EXPECT_TRUE(needsHands());
  EXPECT_TRUE(Until([&] { return !needsHands(); }, 0.6));
}

// The bag is full, and the player clicks on one thing after the other.
TEST_F(WeaponWishes, DontWaitForLootThatIsRefused) {
  player->Run([&] {
    Hero& hero = *player->Me();
    const engine::Object& corpse = *hero.gameObject;
    for (int i = 0; i < 4; ++i) hero.wishes.Add(Wishes::Thing(corpse, hero.EquipItems(), 0), [](int16_t) {});
    ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(*GameInstance::ClientInventoryHandlers(), 1);
  });
  EXPECT_TRUE(Until([&] { return player->Run([&] { return player->Me()->EquipWeaponSet() == 1; }); }, 0.5));
}

TEST_F(WeaponWishes, EndWithDeath) {
  Strike();
  Take("IronSword");
  player->Run([&] { player->Me()->SetCurrentHp(0); });
  Seconds(0.3);
  player->Run([&] { player->Me()->SetCurrentHp(100); });
  Seconds(2);
  EXPECT_FALSE(Holds("IronSword"));
}
