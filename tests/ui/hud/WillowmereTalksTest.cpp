// The first quests in Willowmere, through the windows for talks, quests and items of the starter game.
#include <gtest/gtest.h>

#include "character/CharacterQuest.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "gamedata/BaseItem.h"
#include "gamedata/NpcDialog.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "tests/net/LanPlayers.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "ui/hud/UISceneGameplay.h"
#include "ui/items/UICharacterItems.h"
#include "ui/items/UICharacterSkills.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;

namespace {

class WillowmereTalks : public LanPlayers {
 protected:
  void SetUp() override {
    player = &Start("Ada");
    ASSERT_TRUE(Enters(*player, StartType::SinglePlayer, "Ada", [](PlayerCharacterData& ada) { ada.SetLevel(2); }));
    Seconds(0.5);
  }
  // The player's window of this class, open or not.
  template <class T>
  T& Window() {
    return *player->Run([&] { return player->app.scenes.FindAll<T>(true).at(0); });
  }
  Hero& Ada() { return *player->Me(); }

  void Greet(const char* person, const Vector3& beside) {
    player->Run([&] {
      Ada().Teleport(beside, {});
      const auto id = static_cast<int32_t>(engine::NameHash(engine::Str("entities/people/", person)));
      for (const NpcEntity* each : player->app.scenes.FindAll<NpcEntity>())
        if (each->EntityId() == id) Ada().NpcAction().CallServerNpcActivate(each->ObjectId());
    });
    Seconds(0.3);
  }
  // Clicks the button with this text, whatever its colour.
  void Choose(std::string_view words) {
    const bool isPressed = player->Run([&] {
      for (const engine::Canvas* canvas : player->app.scenes.FindAll<engine::Canvas>())
        for (const auto* text : canvas->gameObject->GetComponentsInChildren<engine::BaseText>())
          if (text->GetText() == words || text->GetText().find(engine::Str(">", words, "<")) != std::string::npos)
            if (auto* button = text->gameObject->GetComponentInParent<engine::Button>()) return button->Click(), true;
      return false;
    });
    EXPECT_TRUE(isPressed) << "nothing to press says " << words;
    Seconds(0.3);
  }
  bool IsOffered(std::string_view words) {
    return player->Run([&] {
      return std::ranges::any_of(Window<UINpcDialog>().gameObject->GetComponentsInChildren<engine::BaseText>(),
                                 [&](const engine::BaseText* text) { return text->GetText() == words; });
    });
  }
  int Count(const char* item) {
    return player->Run(
        [&] { return CharacterDataExtension::CountNonEquipItems(Ada(), BaseGameData::MakeDataId(item)); });
  }
  std::string Said() {
    return player->Run([&] {
      auto& talk = Window<UINpcDialog>();
      return talk.IsVisible() ? talk.Data()->Id() : std::string("nothing");
    });
  }

  Player* player = nullptr;
};

constexpr const char* GUILD_CHEST = "And the chest of our guild?";
constexpr Vector3 AT_NAN{4, 0, 6.5f}, AT_BRAM{-6.5f, 0, 3};

}  // namespace

TEST_F(WillowmereTalks, BringAQuestItsRewardAndAGoodSword) {
  Greet("NanWillow", AT_NAN);
  ASSERT_EQ(Said(), "NanWelcome");
  player->Run([&] {
    auto& talk = Window<UINpcDialog>();
    auto& skills = Window<UICharacterSkills>();
    skills.Show();
    EXPECT_GT(skills.CacheRoot().SiblingIndex(), talk.CacheRoot().SiblingIndex()) << "what he opens now lies in front";
    skills.Hide();
  });
  Choose("What is wrong with the cabbages?");
  ASSERT_EQ(Said(), "NanSlimes");
  Choose("I'll do it.");
  EXPECT_EQ(Said(), "NanSlimesTip");
  Choose("One more thing.");
  Choose("Do you need herbs?");
  Choose("Not now.");
  EXPECT_EQ(Said(), "NanWelcome") << "who declines may ask for something else";
  Choose("What is wrong with the cabbages?");
  Choose("Back");
  EXPECT_EQ(Said(), "NanWelcome") << "who has asked how it goes need not give up";
  Choose("What is wrong with the cabbages?");
  Choose("I give up.");
  Choose("Yes");
  EXPECT_EQ(Said(), "NanWelcome") << "there is more to talk about";
  Choose("What is wrong with the cabbages?");
  Choose("I'll do it.");

  player->Run([&] {
    const CharacterQuestPtr quest = Ada().Quests()[0];
    quest->AddKillMonster(BaseGameData::MakeDataId("MeadowSlime"), 5);
    Ada().Quests().Set(0, quest);
  });
  const int potions = Count("RedPotion"), gold = Ada().Gold();
  Greet("NanWillow", AT_NAN);
  Choose("What is wrong with the cabbages?");
  Choose("It is done.");
  EXPECT_EQ(Said(), "NanSlimesThanks");
  EXPECT_EQ(Count("RedPotion") - potions, 3);
  EXPECT_EQ(Ada().Gold() - gold, 30);
  Choose("Goodbye.");
  EXPECT_EQ(Said(), "nothing");

  // This quest lets her choose a reward.
  player->Run([&] {
    EXPECT_TRUE(
        CharacterDataExtension::IncreaseItems(Ada(), CharacterItem::Create(BaseGameData::MakeDataId("RawMeat"), 1, 4)));
  });
  Greet("NanWillow", AT_NAN);
  Choose("I could bring something for supper.");
  Choose("I'll do it.");
  Greet("NanWillow", AT_NAN);
  Choose("I could bring something for supper.");
  Choose("It is done.");
  EXPECT_EQ(Said(), "nothing");
  ASSERT_TRUE(Window<UIQuestRewardItemSelection>().IsVisible());
  Choose("Wayfarer’s Gloves");
  Choose("I'll take this");
  EXPECT_EQ(Said(), "NanSupperThanks");
  EXPECT_EQ(std::pair(Count("WayfarerHands"), Count("RawMeat")), std::pair(1, 0));

  // She buys a hatchet from the smith, and sells an old one.
  Greet("Bram", AT_BRAM);
  Choose("Show me your work.");
  ASSERT_EQ(Said(), "BramShop");
  const int purse = Ada().Gold();
  Choose("Hatchet");
  Choose("Buy");
  EXPECT_EQ(std::pair(Count("Hatchet"), Ada().Gold()), std::pair(1, purse - 30));
  player->Run([&] {
    auto& bag = Window<UINonEquipItems>();
    bag.Show();
    for (auto* entry : bag.uiContainer->GetComponentsInChildren<UICharacterItem>())
      if (entry->Item() && entry->Item()->Id() == "WayfarerHands") return entry->OnClickSelect();
  });
  Choose("Sell");
  EXPECT_EQ(Count("WayfarerHands"), 0);
  EXPECT_GT(Ada().Gold(), purse - 30);
}

TEST_F(WillowmereTalks, LeadToTheServicesOfTheVillage) {
  const std::pair<const char*, bool (UISceneGameplay::*)()> services[] = {
      {"Make it stronger.", &UISceneGameplay::IsRefineItemDialogVisible},
      {"Mend it, please.", &UISceneGameplay::IsRepairItemDialogVisible},
      {"Take it apart.", &UISceneGameplay::IsDismantleItemDialogVisible}};
  for (const auto& [wish, isOpen] : services) {
    Greet("Bram", AT_BRAM);
    Choose(wish);
    Choose("Yes, please.");
    EXPECT_TRUE(player->Run([&] { return (Window<UISceneGameplay>().*isOpen)(); })) << wish;
  }
  Ada().SetRespawnPosition({});
  Greet("NanWillow", AT_NAN);
  Choose("Do you have a room for me?");
  Choose("Yes, please.");
  EXPECT_LT(Distance(Ada().RespawnPosition(), AT_NAN), 5);
}

TEST_F(WillowmereTalks, OfferTheGuildsChestToItsMembers) {
  Greet("NanWillow", AT_NAN);
  EXPECT_TRUE(IsOffered("Keep this safe for me."));
  EXPECT_FALSE(IsOffered(GUILD_CHEST));
  player->Run([&] {
    Ada().SetGold(1000);
    GameInstance::ClientGuildHandlers()->RequestCreateGuild.Ask({.guildName = "Spoons"}).Forget();
  });
  Seconds(0.3);
  Greet("NanWillow", AT_NAN);
  EXPECT_TRUE(IsOffered(GUILD_CHEST));
  Choose(GUILD_CHEST);
  Choose("Open it, please.");
  EXPECT_TRUE(player->Run([&] { return Window<UISceneGameplay>().IsStorageDialogVisible(); }));
}
