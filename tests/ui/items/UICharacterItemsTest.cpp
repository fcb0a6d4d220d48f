// The bag: its list, its selection while items come and go, and the buttons for the selected item.
#include "ui/items/UICharacterItems.h"

#include <gmock/gmock.h>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/StorageMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/framework/UIDragHandler.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

struct Bag : HeroWindow {
  Bag() : HeroWindow("ui/items/NonEquipItems") {}
  std::vector<std::string> Listed() {  // with their places in the bag
    std::vector<std::string> names;
    for (const auto* entry : Entries())
      names.push_back(engine::Str(entry->IndexOfData(), entry->Item() ? " " + entry->Item()->Id() : ""));
    return names;
  }
  std::vector<UICharacterItem*> Entries() { return list.uiContainer->GetComponentsInChildren<UICharacterItem>(); }
  void Choose(std::string_view id, float pause = 0.4f) {  // no double click
    Seconds(pause);
    for (auto* entry : Entries())
      if (entry->Item() && entry->CharacterItem()->id == id) {
        hand.Click(Hand::MiddleOf(*entry->gameObject));
        return Frame();
      }
    throw std::runtime_error("the bag does not show " + std::string(id));
  }
  std::string Explained() {
    Frame();
    return dialog.IsVisible() ? dialog.CharacterItem()->id : "nothing";
  }
  std::string Buttons() {
    Frames(2);
    std::string words;
    for (const auto* button : Get<engine::Rectangle>("Buttons").gameObject->GetComponentsInChildren<engine::Button>())
      words += button->Name() + " ";
    return words;
  }

  UINonEquipItems& list = Get<UINonEquipItems>("Window");
  UICharacterItem& dialog = *list.uiDialog;
};

}  // namespace

TEST(UICharacterItems, ListsSlotsOrOnlyWhatIsWanted) {
  Bag bag;
  bag.instance.inventorySystem = InventorySystem::LimitSlots;
  CharacterItemList& items = bag.hero.NonEquipItems();
  items.Clear();
  for (int i = 0; i < 30; ++i) items.Add(CharacterItem::CreateEmptySlot());
  items.Set(2, bag.Piece(bag.dagger));
  items.Set(3, bag.Piece(bag.potion));
  items.Set(9, bag.Piece(bag.stone));
  bag.Open();
  EXPECT_EQ(bag.Listed().size(), 30u);

  bag.list.doNotShowEmptySlots = true;
  bag.list.GenerateList();
  EXPECT_THAT(bag.Listed(), ElementsAre("2 Dagger", "3 Potion", "9 Stone"));
  bag.list.doNotShowEmptySlots = false;
  bag.list.filterCategories = {"POTION "};
  bag.list.GenerateList();
  EXPECT_THAT(bag.Listed(), ElementsAre("3 Potion"));
  bag.list.filterCategories.clear();
  bag.Click("Gear");
  EXPECT_THAT(bag.Listed(), ElementsAre("2 Dagger"));
  items.Set(2, CharacterItem::CreateEmptySlot());
  bag.Frame();
  EXPECT_THAT(bag.Listed(), ElementsAre());
  EXPECT_TRUE(bag.list.listEmptyObject->IsActive());
}

TEST(UICharacterItems, FingersScrollThroughThemOnAPhone) {
  Bag bag;
  bag.list.uiPrefab = bag.assets.Load<engine::GameObject>("ui/mobile/OwnItem")->GetComponent<UICharacterItem>();
  for (int i = 0; i < 90; ++i) bag.hero.NonEquipItems().Add(bag.Piece(bag.stone));
  bag.Open();
  const auto& view = bag.Get<engine::ScrollView>("List");
  const Vector2 start = Hand::MiddleOf(*bag.Entries()[14]->gameObject);
  const auto swipe = [&](Vector2 way) {
    using enum engine::TouchPhase;
    bag.hand.Finger(1, Began, start);
    bag.hand.Finger(1, Moved, start + way);
    const bool isLifted = !UIDragHandler::DraggingObjects().empty();
    bag.hand.Finger(1, Ended, start + way);
    return isLifted;
  };
  EXPECT_FALSE(swipe({5, 90}));
  EXPECT_LT(view.VerticalPosition(), 1);
  EXPECT_TRUE(swipe({60, 5}));
}

TEST(UICharacterItems, KeepWhatWasChosenWhereverItGoes) {
  Bag bag;
  bag.Open();
  bag.Choose("Cap");
  EXPECT_EQ(bag.Explained(), "Cap");
  EXPECT_TRUE(bag.Get<UICharacterItem>("Worn1").IsVisible());
  bag.windows.isRefineOpen = true;
  bag.hero.NonEquipItems().RemoveAt(0);
  EXPECT_EQ(bag.Explained(), "Cap");
  EXPECT_EQ(bag.windows.shown, "") << "only a click hands it to the smith";
  EXPECT_EQ(bag.dialog.IndexOfData(), 0);
  bag.hero.NonEquipItems().RemoveAt(0);  // the next item in its place isn't selected
  EXPECT_EQ(bag.Explained(), "nothing");
  EXPECT_EQ(bag.list.CacheSelectionManager().SelectedUI(), nullptr);

  bag.Choose("Arrow");
  bag.dialog.Hide();
  EXPECT_EQ(bag.list.CacheSelectionManager().SelectedUI(), nullptr);
  bag.Choose("Arrow");
  bag.list.CacheSelectionManager().selectionMode = UISelectionMode::SelectMultiple;
  EXPECT_EQ(bag.Explained(), "nothing");
  bag.Choose("Arrow");
  bag.Choose("Ruby");
  EXPECT_EQ(bag.Explained(), "nothing");
  EXPECT_EQ(bag.list.CacheSelectionManager().GetSelectedUIs().size(), 2u);
  bag.list.CacheSelectionManager().selectionMode = UISelectionMode::SelectSingle;
  bag.Frame();
  EXPECT_TRUE(bag.list.CacheSelectionManager().GetSelectedUIs().empty());
  bag.Choose("Arrow");
  bag.list.Hide();
  EXPECT_EQ(bag.Explained(), "nothing");
}

TEST(UICharacterItems, OfferWhatFitsTheItemAndTheOpenWindows) {
  Bag bag;
  bag.Open();
  const struct {
    const char* item;
    bool byPlayer;  // players can refine etc. without a window
    bool StubWindows::* open;
    const char* buttons;
  } cases[] = {
      {"Dagger", false, nullptr, "Equip SocketEnhance Drop "},
      {"Dagger", true, nullptr, "Equip Refine Repair SocketEnhance Dismantle Drop "},
      {"Dagger", true, &StubWindows::isRefineOpen, "Equip Refine Repair SocketEnhance Dismantle Drop "},
      {"Potion", false, nullptr, "Use Drop "},
      {"Potion", true, &StubWindows::isShopOpen, "Use Sell Drop "},
      {"Stone", false, &StubWindows::isStorageOpen, "MoveToStorage Drop "},
      {"Stone", false, &StubWindows::isDealing, "Offer Drop "},
  };
  for (const auto& each : cases) {
    GameInstance& game = bag.instance;
    game.canRefineItemByPlayer = game.canRepairItemByPlayer = game.canDismantleItemByPlayer = each.byPlayer;
    if (each.open) bag.windows.*each.open = true;
    bag.Choose(each.item);
    EXPECT_EQ(bag.Buttons(), each.buttons) << each.item;
    if (each.open) bag.windows.*each.open = false;
    bag.dialog.Hide();
  }
  bag.Choose("Dagger");
  bag.Click("Sockets");
  EXPECT_EQ(std::exchange(bag.windows.shown, ""), "EnhanceSocket 0 0; ");
  // To a smith who waits for it, a click hands it at once.
  for (const auto& [open, service] : {std::pair{&StubWindows::isDismantleOpen, "Dismantle 0 0; "},
                                      {&StubWindows::isRepairOpen, "Repair 0 0; "},
                                      {&StubWindows::isRefineOpen, "Refine 0 0; "}}) {
    bag.windows.isDismantleOpen = bag.windows.isRepairOpen = false;
    bag.windows.*open = true;
    bag.Choose("Dagger");
    EXPECT_EQ(std::exchange(bag.windows.shown, ""), service);
    EXPECT_EQ(bag.Explained(), "nothing");
  }
  bag.Choose("Stone");
  EXPECT_EQ(bag.Explained(), "Stone") << "he can't do anything for it";
  // An item that isn't the player's, such as a reward, has no buttons.
  bag.instance.canRefineItemByPlayer = bag.instance.canRepairItemByPlayer = false;
  bag.windows.isRefineOpen = bag.windows.isRepairOpen = true;
  for (const auto& [from, buttons] : {std::pair{InventoryType::Unknow, ""},
                                      {InventoryType::StorageItems, "MoveFromStorage "},
                                      {InventoryType::ItemsContainer, "PickUp "}}) {
    bag.dialog.Setup({bag.Piece(bag.sword), from}, nullptr, 0);
    bag.dialog.Show();
    EXPECT_EQ(bag.Buttons(), buttons);
  }
}

TEST(UICharacterItems, ADoubleClickDoesTheObvious) {
  Bag bag;
  KeptRequests stored(GameNetworkingConsts::MOVE_ITEM_TO_STORAGE);
  bag.Open();
  const auto clickTwice = [&](const char* id) { bag.Choose(id), bag.Choose(id, 0); };
  bag.windows.isStorageOpen = true;
  clickTwice("Letter");
  EXPECT_EQ(stored.asked.size(), 1u);
  EXPECT_EQ(bag.Explained(), "nothing");
  bag.windows.isStorageOpen = false;
  bag.windows.isShopOpen = true;
  clickTwice("Letter");
  EXPECT_EQ(bag.Explained(), "Letter") << "with the button that sells it";
  bag.windows.isRefineOpen = true;
  bag.windows.isStorageOpen = true;
  clickTwice("Dagger");
  EXPECT_EQ(stored.asked.size(), 1u) << "it lies before the smith";
}
