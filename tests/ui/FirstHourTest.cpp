// The first hour of the starter game, played as a new player does: by what the screen shows, with keys and clicks, on
// foot, and with what can be earned. tests/play/hour plays it in a real window.
#include "character/CharacterRecords.h"
#include "core/localisation/UITextKeys.h"
#include "engine/view/Camera.h"
#include "tests/kit/GamePlayer.h"
#include "ui/character/UIPointsToSpend.h"
#include "ui/items/UIStorageItems.h"
#include "world/objects/VehicleEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

constexpr Vector3 MEADOW{34, 0, -1}, BEFORE_THE_GOBLINS{-38, 0, 10.5f}, THRONE{-57, 0, 10};

struct FirstHour : testing::Test {
  FirstHour() { friends.frame = 1.0 / 30; }
  HomeFriends friends;
};

}  // namespace

TEST_F(FirstHour, BringsAQuestAFightAndAReward) {
  GamePlayer maud(friends);
  maud.Enter("Single player", "Maud");
  maud.Picture("the village");
  EXPECT_TRUE(maud.Sees("Nan Willow")) << "somebody to begin with";
  maud.TalkTo("Nan Willow");
  const int mana = maud.Hero().CurrentMp();
  maud.Key(KeyCode::Alpha1);
  ASSERT_TRUE(maud.Sees("A Slippery Start"));
  maud.Picture("a quest");
  maud.Key(KeyCode::Alpha1);
  EXPECT_GE(maud.Hero().CurrentMp(), mana) << "who answers with a number doesn't strike";
  maud.Key(KeyCode::Escape);
  EXPECT_FALSE(maud.game.Run([&] { return maud.game.scenes.FindByName("NpcDialog"); })) << "escape ends the talk";
  EXPECT_FALSE(maud.game.Reads("Leave the world")) << "and opens nothing";
  EXPECT_TRUE(maud.Sees("Meadow Slime")) << "what to do next";

  maud.GoTo(MEADOW);
  maud.Picture("the meadow");
  ASSERT_TRUE(maud.Fight("MeadowSlime", [&] { return maud.Find("done!") != nullptr; })) << maud.Screen();
  EXPECT_TRUE(maud.Sees("Back to Nan Willow"));
  maud.Picture("a quest is done");
  const int potions = maud.Count("RedPotion");
  maud.TalkTo("Nan Willow");
  maud.Click("What is wrong with the cabbages?");
  maud.Click("It is done.");
  maud.Picture("the reward");
  EXPECT_EQ(maud.Count("RedPotion"), potions + 3);
  maud.Key(KeyCode::Escape);

  // The new level gives points to spend.
  ASSERT_GE(maud.Hero().Level(), 2);
  const float points = maud.Hero().StatPoint(), skillPoints = maud.Hero().SkillPoint();
  const auto badges = [&] { return maud.game.Run([&] { return maud.game.scenes.FindAll<UIPointsToSpend>(); }); };
  const auto calls = [](const UIPointsToSpend* badge) { return badge->mark->IsActive(); };
  EXPECT_TRUE(std::ranges::all_of(badges(), calls)) << "the screen says that there is something to spend";
  maud.With(KeyCode::H, [&] { maud.game.hand.Click("Add"); });
  EXPECT_EQ(maud.Hero().StatPoint(), points - 1);
  maud.With(KeyCode::K, [&] {
    maud.Click("Mighty Cleave");
    maud.Click("Learn");
    maud.Picture("a skill is learned");
  });
  EXPECT_EQ(maud.Hero().SkillPoint(), skillPoints - 1);
  EXPECT_EQ(std::ranges::count_if(badges(), calls), 1) << "what is spent, no more";

  // She puts the skill on a key and uses it in a fight.
  maud.With(KeyCode::K, [&] { maud.Drag("Mighty Cleave", "Slot3"); });
  const auto usages = [&] { return maud.Hero().SkillUsages().Count(); };
  ASSERT_EQ(usages(), 0);
  maud.GoTo(MEADOW);
  maud.Key(KeyCode::Tab);
  maud.Key(KeyCode::Alpha3);
  EXPECT_TRUE(maud.Until([&] { return usages() == 1; }));
  maud.Picture("the skill");
}

TEST_F(FirstHour, FeedsWhoGathersMakesAndTrades) {
  GamePlayer maud(friends);
  maud.Enter("Single player", "Maud");
  const auto gold = [&] { return maud.Hero().Gold(); };

  // She sells herbs and buys a tool.
  maud.TalkTo("Nan Willow");
  maud.Click("Do you need herbs?");
  maud.Click("I'll do it.");
  maud.Key(KeyCode::Escape);
  maud.Gather("Kingsleaf", "Herb", 6);
  maud.Gather("Pebbles", "Stone", 1);
  maud.TalkTo("Nan Willow");
  maud.Click("Do you need herbs?");
  const int purse = gold();
  maud.Click("It is done.");
  EXPECT_EQ(gold(), purse + 26);
  maud.Key(KeyCode::Escape);
  maud.TalkTo("Bram the Smith");
  maud.Click("Show me your work.");
  maud.Click("Pickaxe");
  maud.Picture("a shop");
  maud.Click("Buy");
  EXPECT_EQ(std::pair(maud.Count("Pickaxe"), gold()), std::pair(1, purse + 26 - 30));
  maud.Key(KeyCode::Escape);

  // She mines ore with the tool. The smith makes an ingot of it and refines her sword.
  const auto wear = [&](const char* item) {
    maud.With(KeyCode::I, [&] {
      maud.Choose(item);
      maud.Click("Wear");
      EXPECT_TRUE(maud.Until([&] { return maud.Count(item) == 0; })) << item;
    });
  };
  wear("Pickaxe");
  maud.Harvest("Iron Vein (pickaxe)", "IronOre", 3);
  maud.Picture("a vein of iron");
  maud.TalkTo("Bram the Smith");
  maud.Click("Would you smelt this ore?");
  maud.Click("Yes, please.");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("IronIngot") == 1; }));
  maud.Key(KeyCode::Escape);
  maud.TalkTo("Bram the Smith");
  maud.Click("Make it stronger.");
  maud.Click("Yes, please.");  // the bag opens to choose from
  const int stones = maud.Count("Stone");
  maud.Choose("TrainingSword");
  maud.game.hand.Click("ButtonRefine");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Stone") == stones - 1; }));
  maud.Picture("a better sword");
  maud.Key(KeyCode::Escape);
  wear("TrainingSword");

  // She sells what she doesn't need and buys a hood.
  maud.TalkTo("Bram the Smith");
  maud.Click("Show me your work.");
  maud.Key(KeyCode::I);
  maud.DragAll("Bread", "Wares");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Bread") == 0; }));
  maud.Click("Sell many");
  maud.Choose("Pickaxe");
  maud.Choose("RedPotion");
  maud.Picture("things to sell");
  maud.game.hand.Click("Do");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Pickaxe") + maud.Count("RedPotion") == 0; }));
  for (int windows = 0; windows < 3; ++windows) maud.Key(KeyCode::Escape);
  maud.TalkTo("Pip");
  maud.Click("Anything to wear?");
  maud.Click("Wayfarer’s Hat");
  maud.Click("Buy");
  maud.Key(KeyCode::Escape);
  wear("WayfarerHead");

  // She makes a campfire without a workbench.
  maud.Gather("Branches", "Wood", 5);
  maud.With(KeyCode::B, [&] {
    maud.Click("Campfire Kit");
    maud.Click("Make");
    EXPECT_TRUE(maud.Until([&] { return maud.Count("CampfireKit") == 1; })) << maud.Screen();
    maud.Picture("made by hand");
  });
}

TEST_F(FirstHour, EndsWhereItGoesOn) {
  GamePlayer maud(friends);
  maud.Enter("Single player", "Maud");
  maud.TalkTo("Nan Willow");
  maud.Click("Keep this safe for me.");
  maud.Click("Open it, please.");  // the bag opens, too
  const int bread = maud.Count("Bread");
  maud.Choose("Bread");
  maud.Click("Store");
  maud.Click("Okay");  // the whole stack
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Bread") == 0; }));
  maud.Picture("the inn's chest");
  maud.Choose<UIStorageItems>("Bread");
  maud.Click("Take out");
  maud.Click("Okay");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("Bread") == bread; }));
  maud.Key(KeyCode::Escape);

  maud.With(KeyCode::I, [&] {
    const int32_t purse = maud.Hero().Gold();
    maud.game.hand.Click("OpenBank");
    maud.Click("Deposit");
    maud.game.hand.Type("20");
    maud.Click("Okay");
    EXPECT_TRUE(maud.Until([&] { return maud.Hero().UserGold() == 20 && maud.Hero().Gold() == purse - 20; }))
        << maud.Hero().UserGold() << " and " << maud.Hero().Gold();
    maud.Wait(0.5);
    maud.Picture("the bank");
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

  // She rides to the goblins on a horse of the village. Their king kills her, and she comes back to life.
  const auto rides = [&] { return maud.game.Run([&] { return maud.Hero().PassengingVehicleEntity() != nullptr; }); };
  const auto horse = maud.Nearest<VehicleEntity>([](const VehicleEntity&) { return true; });
  ASSERT_TRUE(horse);
  maud.GoTo(horse->transform->Position(), 5);
  maud.ClickOn(horse->transform->Position() + Vector3{0, 1, 0});
  ASSERT_TRUE(maud.Until(rides));
  maud.GoTo(BEFORE_THE_GOBLINS, 4);
  maud.Picture("on horseback");
  maud.Key(KeyCode::X);
  EXPECT_TRUE(maud.Until([&] { return !rides(); }));
  maud.GoTo(THRONE);
  ASSERT_TRUE(maud.Until([&] { return maud.Hero().IsDead(); }, 60)) << "a king wants to be left alone";
  maud.Picture("fallen");
  maud.Click("Come back");
  EXPECT_TRUE(maud.Until([&] { return !maud.Hero().IsDead(); }));
  EXPECT_FALSE(maud.Find("You have fallen"));

  const int32_t gold = maud.Hero().Gold();
  maud.Key(KeyCode::Escape);
  maud.Click("Leave the world");
  ASSERT_TRUE(maud.Until([&] { return HomeFriends::PlaceOf(maud.game) == "Home"; }));
  maud.Wait(1);
  maud.game.Click("Single player");
  maud.Play();
  EXPECT_EQ(std::tuple(maud.Hero().Gold(), maud.Hero().UserGold(), maud.Count("Bread")), std::tuple(gold, 20, bread));
}

TEST_F(FirstHour, HasAButtonForEveryWindow) {
  GamePlayer maud(friends);
  maud.Enter("Single player", "Maud");
  const auto isOpen = [&] { return maud.game.Run([&] { return maud.game.scenes.FindByName("Close") != nullptr; }); };
  const auto look = [&](const std::string& name) {
    maud.Wait(0.5);
    EXPECT_TRUE(isOpen()) << name;
    maud.Picture(name);
  };
  for (const std::string name : {"Character", "Bag", "Skills", "Quests", "Crafting", "Party", "Guild", "Menu"}) {
    maud.game.hand.Click("Open" + name);
    look(name);
    maud.Key(KeyCode::Escape);
    EXPECT_FALSE(isOpen()) << name << " stays";
  }
  for (const char* missing : {"OpenFriends", "OpenMail"})
    EXPECT_FALSE(maud.game.Run([&] { return maud.game.scenes.FindByName(missing); })) << "only online games have it";
  maud.game.hand.Click("Slot7", 1);
  look("A hotkey");
  maud.Key(KeyCode::Escape);
  EXPECT_FALSE(isOpen()) << "the window that fills a hotkey stays";
  maud.Key(KeyCode::Escape);
  maud.Click("Cash shop");
  look("Cash shop");
  maud.Key(KeyCode::Escape);
  maud.Key(KeyCode::Escape);
  maud.Click("Settings");
  for (const char* page : {"Graphics", "Sound", "Keys", "Camera", "Language"}) {
    maud.Click(page);
    look(page);
  }
}

TEST_F(FirstHour, SaysWhatIsWrongInFrontOfAllWindows) {
  GamePlayer maud(friends);
  maud.Enter("Single player", "Maud");
  maud.TalkTo("Nan Willow");
  maud.game.Run([&] { maud.Hero().SendGameMessage(UITextKeys::UI_ERROR_NOT_JOINED_GUILD); });
  EXPECT_TRUE(maud.Sees("You're in no guild")) << maud.Screen();
  for (const KeyCode window : {KeyCode::K, KeyCode::G}) {
    maud.Key(window);
    maud.game.Run([&] {
      maud.Hero().SetCurrentHp(0);
      maud.Hero().ValidateRecovery(maud.Hero().GetInfo());
    });
    ASSERT_TRUE(maud.Sees("You have fallen"));
    maud.Key(KeyCode::I);
    const auto order = [&](const char* name) { return maud.game.scenes.FindByName(name)->SiblingIndex(); };
    EXPECT_LT(order("Dead"), order("Windows")) << "what he opens now lies in front";
    maud.Key(KeyCode::Escape);
    maud.Click("Come back");
    EXPECT_TRUE(maud.Until([&] { return !maud.Hero().IsDead(); })) << maud.Screen();
  }
}

TEST_F(FirstHour, IsBetterWithAFriend) {
  GamePlayer wilmot(friends), maud(friends);
  wilmot.Enter("Host a game", "Wilmot");
  maud.game.Click("Join a friend");
  HomeFriends::Hear(maud.game, wilmot.game);
  maud.Click("Wilmot");
  maud.Picture("a friend's game");
  maud.game.hand.Click("ButtonJoin");
  HomeFriends::MakeHero(maud.game, "Maud");
  maud.Play();

  wilmot.Key(KeyCode::Return);
  wilmot.game.hand.Type("Over here!");
  wilmot.Key(KeyCode::Return);
  EXPECT_TRUE(maud.Sees("Over here!"));

  const auto greet = [&](const char* what) {
    wilmot.GoTo(maud.Hero().transform->Position(), 6);
    wilmot.ClickOn(maud.Hero().transform->Position() + Vector3{0, 1.1f, 0});  // walks up to her
    wilmot.Wait(1.5);
    wilmot.Key(KeyCode::E);
    wilmot.Click(what);
  };
  greet("Trade");
  maud.game.hand.Click("Accept");
  maud.Wait(0.5);
  EXPECT_FALSE(maud.Hero().Dealing().IsDealing()) << "so soon a click was meant for something else";
  maud.game.Run([&] {  // the request must not cover enemies ahead of her
    const engine::Transform& eyes = *maud.Camera().transform;
    const Vector3 ahead = Cross(eyes.Right(), Vector3::Up()), body = maud.Hero().transform->Position() + Vector3::Up();
    for (const float aside : {-1.0f, 0.0f, 1.0f}) {
      const Vector3 enemy = body + ahead * 8 + eyes.Right() * aside;
      EXPECT_FALSE(engine::Interface::Current().FrontHit(maud.Camera().WorldToScreenPoint(enemy).XY())) << aside;
    }
  });
  maud.game.hand.Click("Accept");
  ASSERT_TRUE(wilmot.Sees("My offer stands"));
  wilmot.Choose("Bread");
  wilmot.Click("Offer");
  wilmot.Click("Okay");  // answers the question how many
  wilmot.DragAll("Water", "Dealing");
  for (GamePlayer* each : {&wilmot, &maud}) each->Picture("a trade");
  for (const char* step : {"My offer stands", "Agree"}) {
    for (GamePlayer* each : {&wilmot, &maud}) each->Click(step);
    wilmot.Wait(0.5);  // until the button accepts clicks
  }
  EXPECT_TRUE(wilmot.Until([&] { return wilmot.Count("Bread") + wilmot.Count("Water") == 0; }))
      << maud.Count("Bread") << wilmot.Screen() << "\nMAUD " << maud.Screen();
  EXPECT_FALSE(maud.Find("Supplies")) << "the bag that came with the trade goes with it";

  wilmot.With(KeyCode::P, [&] {
    wilmot.Click("Found a party");
    wilmot.Click("Okay");
    EXPECT_TRUE(wilmot.Until([&] { return wilmot.Hero().PartyId() > 0; }));
  });
  greet("Invite to my party");
  maud.Picture("an invitation");
  maud.Click("Accept");
  EXPECT_TRUE(wilmot.Until([&] { return maud.Hero().PartyId() == wilmot.Hero().PartyId(); }));

  // The hero sells potions to pay for a guild.
  wilmot.TalkTo("Pip");
  wilmot.Click("Show me your wares.");
  wilmot.Click("Sell many");
  wilmot.Choose("RedPotion");
  wilmot.game.hand.Click("Do");
  EXPECT_TRUE(wilmot.Until([&] { return wilmot.Count("RedPotion") == 0; }));
  for (int windows = 0; windows < 3; ++windows) wilmot.Key(KeyCode::Escape);
  wilmot.With(KeyCode::G, [&] {
    wilmot.Click("Found a guild");
    wilmot.Click("Name");
    wilmot.game.hand.Type("Wolves");
    wilmot.Picture("a new guild");
    wilmot.Click("Found");
    EXPECT_TRUE(wilmot.Until([&] { return wilmot.Hero().GuildId() > 0; }));
  });
  greet("Invite to my guild");
  maud.Click("Accept");
  EXPECT_TRUE(wilmot.Until([&] { return maud.Hero().GuildId() == wilmot.Hero().GuildId(); }));
  for (GamePlayer* each : {&wilmot, &maud}) each->Picture("two wolves");
}
