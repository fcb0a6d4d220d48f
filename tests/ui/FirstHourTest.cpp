// The first hour of the starter game, played through its windows: by what a new player reads, and with the keys and
// clicks that he has. Ways that take long are made short, and he has a rich uncle, who also finds what isn't for sale.
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/ui/Button.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MonsterCharacter.h"
#include "inventory/ItemStacks.h"
#include "tests/kit/HomeFriends.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/items/UICharacterItems.h"
#include "ui/items/UIStorageItems.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

constexpr Vector3 AT_NAN{4, 0, 6.5f}, AT_BRAM{-6.5f, 0, 3}, AT_PIP{6.5f, 0, -2.4f}, IN_THE_MEADOW{34, 0, -1},
    BY_THE_WELL{0, 0, -1}, BEFORE_THE_GOBLINS_THRONE{-57, 0, 10};

// Somebody who plays, with eyes and hands.
struct FirstHourPlayer {
  HomeFriends& friends;
  HomeScreen& game;

  BasePlayerCharacterEntity& Hero() { return *HomeFriends::HeroOf(game); }
  bool Until(const std::function<bool()>& holds, double seconds = 5) { return friends.Until(holds, seconds); }
  void Wait(double seconds) {
    friends.Until([] { return false; }, seconds);
  }

  // The text in front that says this, whatever is written around it.
  const GameObject* Find(std::string_view words) {
    return game.Run([&] {
      const GameObject *found = nullptr, *exactly = nullptr, *button = nullptr;
      for (const auto* text : game.scenes.FindAll<engine::BaseText>())
        if (text->GetText() == words)
          (text->gameObject->GetComponentInParent<engine::Button>() ? button : exactly) = text->gameObject;
        else if (text->GetText().find(words) != std::string::npos) found = text->gameObject;
      return button ? button : exactly ? exactly : found;
    });
  }
  bool Sees(std::string_view words, double seconds = 3) {
    return Until([&] { return Find(words) != nullptr; }, seconds);
  }
  std::string Screen() {  // all that can be read
    return game.Run([&] {
      std::string all;
      for (const auto* text : game.scenes.FindAll<engine::BaseText>())
        if (!text->GetText().empty()) all += text->GetText() + " | ";
      return all;
    });
  }
  void Click(std::string_view words) {
    ASSERT_TRUE(Sees(words)) << "nothing says " << words << ": " << Screen();
    Wait(0.1);  // it may still be on its way to its place
    game.hand.Click(Hand::MiddleOf(*Find(words)));
    Wait(0.2);
  }
  void Drag(std::string_view words, const char* target) {  // what says so, to the object of that name
    ASSERT_TRUE(Sees(words));
    Drag(*Find(words), target);
  }
  void Drag(const GameObject& object, const char* target) {
    game.hand.MoveTo(Hand::MiddleOf(object));
    game.hand.Press();
    for (int step = 0; step < 2; ++step) game.hand.MoveTo(game.hand.MiddleOf(target));
    game.hand.Release();
    Wait(0.2);
  }
  void Key(KeyCode key) {
    game.hand.Key(key);
    Wait(0.2);
  }
  // Opens a window by its key, works in it, and closes it with the key that closes everything.
  void With(KeyCode window, const std::function<void()>& work) {
    Key(window);
    work();
    Key(KeyCode::Escape);
  }

  void GoTo(const Vector3& place) {
    game.Run([&] { Hero().Teleport(place, {}); });
    Wait(0.5);
  }
  void TalkTo(const char* name, const Vector3& beside) {
    GoTo(beside);
    Key(KeyCode::E);
    ASSERT_TRUE(Until([&] { return game.Run([&] { return game.scenes.FindByName("NpcDialog") != nullptr; }); }))
        << name << ": " << Screen();
    EXPECT_EQ(game.Get<UINpcDialog>().uiTextTitle->GetText(), name);
  }

  int Count(const char* item) {
    return game.Run([&] { return CharacterDataExtension::CountNonEquipItems(Hero(), BaseGameData::MakeDataId(item)); });
  }
  void Receive(const char* item, int16_t amount) {
    game.Run([&] {
      CharacterDataExtension::IncreaseItems(Hero(), CharacterItem::Create(BaseGameData::MakeDataId(item), 1, amount));
    });
    Wait(0.2);
  }
  // Something in the bag, or in another window that lists things.
  template <class Items = UINonEquipItems>
  const GameObject* EntryOf(const char* item) {
    return game.Run([&]() -> const GameObject* {
      for (auto* each : game.Get<Items>().uiContainer->template GetComponentsInChildren<UICharacterItem>())
        if (each->Item() && each->Item()->Id() == item) return each->gameObject;
      return nullptr;
    });
  }
  template <class Items = UINonEquipItems>
  void Choose(const char* item) {
    const GameObject* entry = EntryOf<Items>(item);
    ASSERT_TRUE(entry) << "there is no " << item;
    game.hand.Click(Hand::MiddleOf(*entry));
    Wait(0.2);
  }
  // Out of the bag, as many as there are.
  void DragAll(const char* item, const char* target) {
    const GameObject* entry = EntryOf(item);
    ASSERT_TRUE(entry) << "there is no " << item;
    Drag(*entry, target);
    if (Find("Okay")) Click("Okay");  // how many?
  }

  // Goes from one monster of a kind to the next and strikes with the keys of a fight, until that has come of it.
  bool Fight(const char* kind, const std::function<bool()>& done) {
    auto& input = game.Shared<engine::Input>();
    for (int round = 0; round < 30 && !done() && !Hero().IsDead(); ++round) {
      const auto place = game.Run([&] {
        Vector3 nearest{1e6f, 0, 0};
        const Vector3 here = Hero().transform->Position();
        for (const auto* each : game.scenes.FindAll<BaseMonsterCharacterEntity>())
          if (const Vector3 at = each->transform->Position();
              !each->IsDead() && each->characterDatabase->Id() == kind && Distance(at, here) < Distance(nearest, here))
            nearest = at;
        return nearest;
      });
      if (Hero().CurrentHp() < Hero().MaxHp() / 2) Key(KeyCode::Alpha2);  // a potion lies there
      GoTo(place + Vector3{1.2f, 0.2f, 0});
      Key(KeyCode::Tab);
      input.Feed(engine::KeyPressed{KeyCode::LeftControl});
      Until(done, 4);
      input.Feed(engine::KeyReleased{KeyCode::LeftControl});
    }
    return done();
  }
};

struct FirstHour : testing::Test {
  FirstHourPlayer Sit() { return {friends, friends.Sit()}; }
  // From the home screen into the world, by one of its ways, with a new hero.
  void Enter(FirstHourPlayer& player, const char* way, const char* name) {
    player.game.Click(way);
    HomeFriends::MakeHero(player.game, name);
    Play(player);
  }
  void Play(FirstHourPlayer& player) {
    player.game.Click("Play");
    ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(player.game); }));
    player.Wait(1);
  }
  HomeFriends friends;
};

}  // namespace

TEST_F(FirstHour, BringsAQuestAFightAndAReward) {
  FirstHourPlayer maud = Sit();
  Enter(maud, "Single player", "Maud");
  EXPECT_TRUE(maud.Sees("Nan Willow")) << "somebody to begin with";
  maud.TalkTo("Nan Willow", AT_NAN);
  const int mana = maud.Hero().CurrentMp();
  maud.Key(KeyCode::Alpha1);
  ASSERT_TRUE(maud.Sees("A Slippery Start"));
  maud.Key(KeyCode::Alpha1);
  EXPECT_GE(maud.Hero().CurrentMp(), mana) << "who answers with a number doesn't strike";
  maud.Key(KeyCode::Escape);
  EXPECT_FALSE(maud.game.Run([&] { return maud.game.scenes.FindByName("NpcDialog"); })) << "escape ends the talk";
  EXPECT_FALSE(maud.game.Reads("Leave the world")) << "and opens nothing";
  EXPECT_TRUE(maud.Sees("Meadow Slime")) << "what to do next";

  maud.GoTo(IN_THE_MEADOW);
  ASSERT_TRUE(maud.Fight("MeadowSlime", [&] { return maud.Find("done!") != nullptr; })) << maud.Screen();
  ASSERT_FALSE(maud.Hero().IsDead());
  if (maud.Find("Take all")) maud.Click("Take all");
  const int potions = maud.Count("RedPotion");
  maud.TalkTo("Nan Willow", AT_NAN);
  maud.Click("What is wrong with the cabbages?");
  maud.Click("It is done.");
  EXPECT_EQ(maud.Count("RedPotion"), potions + 3);
  maud.Key(KeyCode::Escape);

  // A new level: stronger, and on with it.
  ASSERT_GE(maud.Hero().Level(), 2);
  const float points = maud.Hero().StatPoint(), skillPoints = maud.Hero().SkillPoint();
  maud.With(KeyCode::H, [&] { maud.game.hand.Click("Add"); });
  EXPECT_EQ(maud.Hero().StatPoint(), points - 1);
  maud.With(KeyCode::K, [&] {
    maud.Click("Mighty Cleave");
    maud.Click("Learn");
  });
  EXPECT_EQ(maud.Hero().SkillPoint(), skillPoints - 1);

  // The skill goes on a key of her choice, and into the next fight.
  maud.With(KeyCode::K, [&] { maud.Drag("Mighty Cleave", "Slot3"); });
  const auto usages = [&] { return maud.Hero().SkillUsages().Count(); };
  ASSERT_EQ(usages(), 0);
  maud.GoTo(IN_THE_MEADOW);
  maud.Key(KeyCode::Tab);
  maud.Key(KeyCode::Alpha3);
  EXPECT_TRUE(maud.Until([&] { return usages() == 1; }));
}

TEST_F(FirstHour, FillsTheBagAndEndsWhereItGoesOn) {
  FirstHourPlayer maud = Sit();
  Enter(maud, "Single player", "Maud");
  maud.game.Run([&] { maud.Hero().SetGold(1000); });

  maud.TalkTo("Bram the Smith", AT_BRAM);
  maud.Click("Show me your work.");
  maud.Click("Hatchet");
  maud.Click("Buy");
  EXPECT_EQ(std::pair(maud.Count("Hatchet"), maud.Hero().Gold()), std::pair(1, 970));
  maud.Click("Training Sword");
  maud.Click("Buy");
  maud.Key(KeyCode::I);
  maud.DragAll("Bread", "Wares");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Bread") == 0; }));
  maud.Click("Sell many");
  maud.Choose("Hatchet");
  maud.Choose("Water");
  maud.game.hand.Click("Do");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Hatchet") + maud.Count("Water") == 0; }));
  EXPECT_GT(maud.Hero().Gold(), 970 - 40);
  maud.Key(KeyCode::Escape);
  maud.Key(KeyCode::Escape);
  maud.Key(KeyCode::Escape);

  maud.Receive("IronOre", 3);
  maud.TalkTo("Bram the Smith", AT_BRAM);
  maud.Click("Would you smelt this ore?");
  maud.Click("Yes, please.");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("IronIngot") == 1; }));
  maud.Key(KeyCode::Escape);

  maud.TalkTo("Pip", AT_PIP);
  maud.Click("Anything to wear?");
  maud.Click("Wayfarer’s Hood");
  maud.Click("Buy");
  maud.Key(KeyCode::Escape);
  maud.With(KeyCode::I, [&] {
    maud.Choose("WayfarerHead");
    maud.Click("Wear");
    EXPECT_TRUE(maud.Until([&] { return maud.Count("WayfarerHead") == 0; }));
  });
  maud.Receive("Stone", 1);
  maud.TalkTo("Bram the Smith", AT_BRAM);
  maud.Click("Make it stronger.");
  maud.Click("Yes, please.");
  maud.With(KeyCode::I, [&] {
    maud.Choose("TrainingSword");
    maud.Click("Refine");  // opens the window
    maud.game.hand.Click("ButtonRefine");
    EXPECT_TRUE(maud.Until([&] { return maud.Count("Stone") == 0; }));
    maud.Key(KeyCode::Escape);
  });

  maud.TalkTo("Nan Willow", AT_NAN);
  maud.Click("Keep this safe for me.");
  maud.Click("Open it, please.");  // the bag opens with it
  maud.Choose("IronIngot");
  maud.Click("Store");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("IronIngot") == 0; }));
  maud.Choose<UIStorageItems>("IronIngot");
  maud.Click("Take out");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("IronIngot") == 1; }));
  maud.Key(KeyCode::Escape);

  maud.game.Run([&] { maud.Hero().SetGold(700); });
  maud.With(KeyCode::I, [&] {
    maud.game.hand.Click("OpenBank");
    maud.Click("Deposit");
    maud.game.hand.Type("200");
    maud.Click("Okay");
    EXPECT_TRUE(maud.Until([&] { return maud.Hero().UserGold() == 200; }));
    maud.game.hand.Click("OpenCurrencies");
    EXPECT_TRUE(maud.Sees("Currencies"));
    EXPECT_FALSE(maud.Find("Withdraw")) << "one purse over the bag is enough";
    maud.Key(KeyCode::Escape);
  });

  maud.Key(KeyCode::I);
  maud.With(KeyCode::B, [&] { EXPECT_TRUE(maud.Sees("Recipes")); });
  EXPECT_FALSE(maud.Find("Recipes")) << "what was opened last lies in front, and closes first";
  EXPECT_TRUE(maud.Find("Supplies"));
  maud.Key(KeyCode::Escape);

  maud.Receive("HorseWhistle", 1);
  const auto rides = [&] { return maud.game.Run([&] { return maud.Hero().PassengingVehicleEntity() != nullptr; }); };
  maud.With(KeyCode::I, [&] {
    maud.Choose("HorseWhistle");
    maud.Click("Use");
  });
  EXPECT_TRUE(maud.Until(rides));
  maud.Key(KeyCode::X);
  EXPECT_TRUE(maud.Until([&] { return !rides(); }));

  maud.GoTo(BEFORE_THE_GOBLINS_THRONE);
  ASSERT_TRUE(maud.Until([&] { return maud.Hero().IsDead(); }, 60)) << "a king wants to be left alone";
  maud.Click("Come back");
  EXPECT_TRUE(maud.Until([&] { return !maud.Hero().IsDead(); }));
  EXPECT_FALSE(maud.Find("You have fallen"));

  const int32_t gold = maud.Hero().Gold();
  maud.Key(KeyCode::Escape);
  maud.Click("Leave the world");
  ASSERT_TRUE(maud.Until([&] { return HomeFriends::PlaceOf(maud.game) == "Home"; }));
  maud.Wait(1);
  maud.game.Click("Single player");
  Play(maud);
  EXPECT_EQ(std::pair(maud.Hero().Gold(), maud.Count("IronIngot")), std::pair(gold, 1));
}

TEST_F(FirstHour, IsBetterWithAFriend) {
  FirstHourPlayer rowan = Sit(), maud = Sit();
  Enter(rowan, "Host a game", "Rowan");
  rowan.game.Run([&] { rowan.Hero().SetGold(5000); });
  maud.game.Click("Join a friend");
  HomeFriends::Hear(maud.game, rowan.game);
  maud.game.Click("Rowan");
  maud.game.hand.Click("ButtonJoin");
  HomeFriends::MakeHero(maud.game, "Maud");
  Play(maud);

  rowan.Key(KeyCode::Return);
  rowan.game.hand.Type("Over here!");
  rowan.Key(KeyCode::Return);
  EXPECT_TRUE(maud.Sees("Over here!"));

  rowan.GoTo(BY_THE_WELL);
  const auto greet = [&](const char* what) {
    rowan.Key(KeyCode::E);
    rowan.Click(what);
  };
  greet("Trade");
  maud.game.hand.Click("Accept");
  ASSERT_TRUE(rowan.Sees("My offer stands"));
  rowan.Choose("Bread");
  rowan.Click("Offer");
  if (rowan.Find("Okay")) rowan.Click("Okay");  // how many?
  rowan.DragAll("RedPotion", "Dealing");
  for (const char* step : {"My offer stands", "Agree"})
    for (FirstHourPlayer* each : {&rowan, &maud}) each->Click(step);
  EXPECT_TRUE(rowan.Until([&] { return rowan.Count("Bread") + rowan.Count("RedPotion") == 0; }))
      << maud.Count("Bread") << rowan.Screen() << "\nMAUD " << maud.Screen();
  rowan.Key(KeyCode::Escape);

  rowan.With(KeyCode::P, [&] {
    rowan.Click("Found a party");
    rowan.Click("Okay");
    EXPECT_TRUE(rowan.Until([&] { return rowan.Hero().PartyId() > 0; }));
  });
  greet("Invite to my party");
  maud.Click("Accept");
  EXPECT_TRUE(rowan.Until([&] { return maud.Hero().PartyId() == rowan.Hero().PartyId(); }));

  rowan.With(KeyCode::G, [&] {
    rowan.Click("Found a guild");
    rowan.Click("Name");
    rowan.game.hand.Type("Wolves");
    rowan.Click("Found");
    EXPECT_TRUE(rowan.Until([&] { return rowan.Hero().GuildId() > 0; }));
  });
  greet("Invite to my guild");
  maud.Click("Accept");
  EXPECT_TRUE(rowan.Until([&] { return maud.Hero().GuildId() == rowan.Hero().GuildId(); }));
}
