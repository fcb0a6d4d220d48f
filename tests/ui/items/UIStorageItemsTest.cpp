// The window of an open storage: its list, how full it is, and when the server is told that it was closed.
#include "ui/items/UIStorageItems.h"

#include <gmock/gmock.h>

#include "engine/physics/Colliders3D.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientStorageActions.h"
#include "tests/kit/HeroWindow.h"
#include "world/buildings/CampFireEntity.h"

using namespace Kalvora;
using testing::Contains;

namespace {

struct Chest : HeroWindow {
  explicit Chest(const std::string& layout = "ui/items/StorageItems") : HeroWindow(layout) { stone.weight = 1.5f; }
  void Show(const char* owner, int16_t weightLimit = 0, int16_t slotLimit = 0) {
    window.Show(StorageType::Building, owner, nullptr, weightLimit, slotLimit);
    Frame();
  }
  void Hear(const std::vector<CharacterItemPtr>& items) {
    ClientStorageActions::NotifyStorageItemsUpdated(items);
    Frames(2);
  }
  std::vector<UICharacterItem*> Entries() { return window.uiContainer->GetComponentsInChildren<UICharacterItem>(); }
  UIStorageItems& window = Get<UIStorageItems>("Window");
  KeptRequests<engine::EmptyMessage, ResponseCloseStorageMessage> closed{GameNetworkingConsts::CLOSE_STORAGE};
};

}  // namespace

TEST(UIStorageItems, SaysWhatIsInItAndHowFullItIs) {
  Chest storage;
  storage.instance.inventorySystem = InventorySystem::LimitSlots;
  storage.Show("chest");
  EXPECT_THAT(storage.Texts(), Contains("Unlimit Weight"));
  EXPECT_THAT(storage.Texts(), Contains("Unlimit Slot"));
  storage.Show("chest", 40, 3);
  storage.Hear({storage.Piece(storage.stone, 5), CharacterItem::CreateEmptySlot(), storage.Piece(storage.letter)});
  EXPECT_THAT(storage.Texts(), Contains("Weight: 7.50/40.00"));
  EXPECT_THAT(storage.Texts(), Contains("Slot: 2/3"));
  EXPECT_EQ(storage.Entries().size(), 3u);

  storage.hand.Click(Hand::MiddleOf(*storage.Entries()[2]->gameObject));
  storage.Frame();
  storage.Hear({storage.Piece(storage.letter)});  // the letter moves up
  EXPECT_TRUE(storage.window.uiDialog->IsVisible());
  EXPECT_EQ(storage.window.uiDialog->IndexOfData(), 0);
  const size_t many = 3100;  // more than other lists show
  storage.Hear(std::vector(many, storage.Piece(storage.letter)));
  EXPECT_EQ(storage.Entries().size(), many);
  storage.Hear({});
  EXPECT_FALSE(storage.window.uiDialog->IsVisible());
  EXPECT_TRUE(storage.window.listEmptyObject->IsActive());
  EXPECT_EQ(storage.window.UsedSlots(), 0);
  EXPECT_THAT(storage.Texts(), Contains("Weight: 0.00/40.00"));
}

TEST(UIStorageItems, NeverShowsTheThingsOfAnother) {
  Chest storage;
  storage.Show("chest");
  storage.Hear({storage.Piece(storage.letter)});
  storage.window.Hide();
  storage.Show("chest");
  EXPECT_EQ(storage.Entries().size(), 1u);  // until the server sends news
  storage.window.Hide();
  storage.Show("another chest");
  EXPECT_TRUE(storage.Entries().empty());
}

TEST(UIStorageItems, TellsTheServerOnceThatItIsClosed) {
  Chest storage;
  storage.window.Show();  // without a storage
  storage.window.Hide();
  storage.Frames(2);
  EXPECT_EQ(storage.closed.asked.size(), 0u);
  storage.Show("chest");
  storage.window.Hide(true);  // to make room for another storage
  storage.Frames(2);
  EXPECT_EQ(storage.closed.asked.size(), 0u);
  storage.Show("chest");
  storage.window.Hide();
  storage.Frames(2);
  EXPECT_EQ(storage.closed.asked.size(), 1u);
  EXPECT_EQ(storage.window.StorageType(), StorageType::None);

  storage.Show("chest");
  GameInstance::ClientStorageHandlers() = nullptr;  // the game has ended
  storage.window.Hide();
  EXPECT_TRUE(storage.messages.empty());
}

TEST(UIStorageItems, ClosesWithItsChest) {
  Chest storage;
  auto& chest = SpawnEntity<StorageEntity>("Chest");
  storage.window.Show(StorageType::Building, "chest", &chest, 0, 0);
  storage.Frames(2);
  EXPECT_TRUE(storage.window.IsVisible());
  engine::Destroy(*chest.gameObject);
  storage.Frames(2);
  EXPECT_FALSE(storage.window.IsVisible());
  EXPECT_EQ(storage.closed.asked.size(), 1u);
}

TEST(UICampfireItems, LightsTheFireAndTellsHowLongItBurns) {
  Chest storage("ui/items/CampfireItems");
  auto& fire = SpawnEntity<CampFireEntity>("Fire");
  for (const BaseGameEntity* each : std::initializer_list<BaseGameEntity*>{&storage.hero, &fire})
    each->gameObject->AddComponent<engine::SphereCollider>();
  storage.window.Show(StorageType::Building, "fire", &fire, 0, 0);
  storage.Frame();
  storage.hero.animActionType = AnimActionType::AttackRightHand;
  storage.Click("Light it");
  storage.hero.animActionType = AnimActionType::None;
  storage.Frames(2);
  EXPECT_TRUE(fire.IsTurnOn());
  for (const auto& [seconds, text] : {std::pair{3725.9f, "01:02:05"}, std::pair{90000.0f, "01:00:00"}}) {
    fire.turnOnElapsed.Set(seconds);
    storage.Frame();
    EXPECT_THAT(storage.Texts(), Contains(text));
  }
  storage.Get<UICampfireItems>("Window").OnClickTurnOff();
  storage.Frames(2);
  EXPECT_FALSE(fire.IsTurnOn());
}
