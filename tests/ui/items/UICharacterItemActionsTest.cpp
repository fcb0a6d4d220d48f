// The buttons for an item: each sends the server a request for exactly that item, or none.
#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/StorageMessages.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UICharacterItem.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using testing::ElementsAre;

namespace {

struct Chosen : HeroWindow {
  Chosen() : HeroWindow("ui/items/Item") {}
  // Shows an item of the bag.
  UICharacterItem& InBag(std::string_view id) {
    const int16_t place = PlaceOf(id);
    return Show(hero.NonEquipItems()[place], InventoryType::NonEquipItems, place);
  }
  UICharacterItem& Show(const CharacterItemPtr& item, InventoryType from, int32_t index) {
    ui.Setup({item, from}, nullptr, index);
    return ui;
  }
  UIInputDialog& question = *UISceneGlobal::Singleton()->uiInputDialog;
  UICharacterItem& ui = engine::CreateObject("View").AddComponent<UICharacterItem>();
};

}  // namespace

TEST(UICharacterItemActions, AskHowManyAndGiveOneAtOnce) {
  Chosen chosen;
  KeptRequests sales(Consts::SELL_ITEM);
  chosen.InBag("Letter").OnClickSell();
  chosen.Frames(2);
  ASSERT_EQ(sales.asked.size(), 1u);
  EXPECT_EQ(sales.asked[0].index, chosen.PlaceOf("Letter"));
  EXPECT_EQ(sales.asked[0].amount, 1);
  EXPECT_FALSE(chosen.question.IsVisible());
  sales.Answer(engine::AckCode::Error, {UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD});
  sales.results[0](engine::AckCode::Success);  // a late second answer
  chosen.Frames(2);
  EXPECT_THAT(chosen.messages, ElementsAre(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD));

  chosen.InBag("Potion").OnClickSell();
  ASSERT_TRUE(chosen.question.IsVisible());
  EXPECT_EQ(chosen.question.InputFieldText(), "20");
  chosen.question.SetInputFieldText("99");  // more than the 20 there are
  chosen.question.OnClickConfirm();
  chosen.Frames(2);
  ASSERT_EQ(sales.asked.size(), 2u);
  EXPECT_EQ(sales.asked[1].amount, 20);
}

TEST(UICharacterItemActions, ActOnWhatWasClickedWhateverHasChangedSince) {
  Chosen chosen;
  KeptRequests sales(Consts::SELL_ITEM);
  const auto answer = [&] {
    chosen.question.OnClickConfirm();
    chosen.Frames(2);
  };
  chosen.InBag("Potion").OnClickSell();
  chosen.hero.NonEquipItems().RemoveAt(0);  // the potions move up,
  chosen.hero.NonEquipItems()[chosen.PlaceOf("Potion")]->amount = 6;
  chosen.InBag("Arrow");  // and another item is shown
  answer();
  ASSERT_EQ(sales.asked.size(), 1u);
  EXPECT_EQ(sales.asked[0].index, 1);
  EXPECT_EQ(sales.asked[0].amount, 6);

  chosen.InBag("Arrow").OnClickSell();
  chosen.hero.NonEquipItems().RemoveAt(chosen.PlaceOf("Arrow"));
  answer();
  EXPECT_EQ(sales.asked.size(), 1u);

  chosen.InBag("Potion").OnClickSell();
  GameInstance::SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData>());  // the player leaves the game
  answer();
  chosen.ui.OnClickEquip();
  EXPECT_EQ(sales.asked.size(), 1u);
}

TEST(UICharacterItemActions, DestroyASingleThingOnlyAfterAYes) {
  Chosen chosen;
  chosen.instance.playerDropItemMode = PlayerDropItemMode::DestroyItem;
  UIMessageDialog& question = *UISceneGlobal::Singleton()->uiMessageDialog;
  chosen.InBag("Letter").OnClickDrop();
  question.OnClickNo();
  chosen.Frames(2);
  EXPECT_GE(chosen.PlaceOf("Letter"), 0);
  chosen.ui.OnClickDrop();
  EXPECT_TRUE(question.IsVisible());
  question.OnClickYes();
  chosen.Frames(2);
  EXPECT_EQ(chosen.PlaceOf("Letter"), -1);
}

TEST(UICharacterItemActions, DropWhatWasClickedDuringABlowAfterIt) {
  Chosen chosen;
  chosen.instance.playerDropItemMode = PlayerDropItemMode::DestroyItem;
  chosen.hero.animActionType = AnimActionType::AttackRightHand;
  chosen.InBag("Stone").OnClickDrop();
  chosen.question.OnClickConfirm();
  chosen.Frames(2);
  EXPECT_GE(chosen.PlaceOf("Stone"), 0);
  chosen.hero.NonEquipItems().RemoveAt(0);  // the others move up
  const int left = chosen.hero.NonEquipItems().Count();
  chosen.hero.animActionType = AnimActionType::None;
  chosen.Frames(2);
  EXPECT_EQ(chosen.PlaceOf("Stone"), -1);
  EXPECT_EQ(chosen.hero.NonEquipItems().Count(), left - 1);
}

TEST(UICharacterItemActions, SellAfterABlowAndNotAfterATalk) {
  Chosen chosen;
  KeptRequests sales(Consts::SELL_ITEM);
  chosen.hero.animActionType = AnimActionType::AttackRightHand;
  chosen.InBag("Letter").OnClickSell();
  chosen.Frames(2);
  EXPECT_TRUE(sales.asked.empty()) << "the server would refuse it without a word";
  chosen.hero.animActionType = AnimActionType::None;
  chosen.Frames(2);
  ASSERT_EQ(sales.asked.size(), 1u);
  chosen.hero.NpcAction().CallServerHideNpcDialog();
  sales.Answer(engine::AckCode::Error);
  chosen.Frames(3);
  EXPECT_EQ(sales.asked.size(), 1u) << "it isn't asked again, and the hero can strike";
  EXPECT_FALSE(chosen.hero.wishes.NeedHands());
}

TEST(UICharacterItemActions, MoveThingsIntoAndOutOfTheOpenStorage) {
  Chosen chosen;
  KeptRequests stored(Consts::MOVE_ITEM_TO_STORAGE);
  KeptRequests taken(Consts::MOVE_ITEM_FROM_STORAGE);
  GameInstance::OpenedStorageType() = StorageType::Building;
  GameInstance::OpenedStorageOwnerId() = "chest";
  chosen.ui.SetupAsEquipSlot("HEAD", 3);
  chosen.Show(chosen.hero.EquipItems()[0], InventoryType::EquipItems, 0).OnClickMoveToStorage();
  chosen.Frames(2);
  ASSERT_EQ(stored.asked.size(), 1u);
  EXPECT_EQ(stored.asked[0].storageOwnerId, "chest");
  EXPECT_EQ(stored.asked[0].storageItemIndex, -1);
  EXPECT_EQ(stored.asked[0].inventoryType, InventoryType::EquipItems);
  EXPECT_EQ(stored.asked[0].equipSlotIndexOrWeaponSet, 3);

  chosen.InBag("Potion").OnClickMoveToStorage();
  GameInstance::OpenedStorageOwnerId() = "another chest";
  chosen.question.OnClickConfirm();
  chosen.Frames(2);
  EXPECT_EQ(stored.asked.size(), 1u);
  GameInstance::OpenedStorageOwnerId() = "chest";

  // Items in a storage are found by their place in the list.
  auto& entry = engine::CreateObject("Entry").AddComponent<UICharacterItem>();
  auto& list = engine::CreateObject("List").AddComponent<UICharacterItemSelectionManager>();
  list.Add(&entry);
  entry.Setup({chosen.Piece(chosen.potion, 5), InventoryType::StorageItems}, nullptr, 4);
  chosen.hero.SetEquipWeaponSet(1);
  entry.OnClickMoveFromStorage();
  entry.SetIndexOfData(2);  // another player has taken something
  chosen.question.OnClickConfirm();
  chosen.Frames(2);
  ASSERT_EQ(taken.asked.size(), 1u);
  EXPECT_EQ(taken.asked[0].storageItemIndex, 2);
  EXPECT_EQ(taken.asked[0].storageItemAmount, 5);
  EXPECT_EQ(taken.asked[0].inventoryItemIndex, -1);
  EXPECT_EQ(taken.asked[0].inventoryType, InventoryType::NonEquipItems);
  EXPECT_EQ(taken.asked[0].equipSlotIndexOrWeaponSet, 1);

  entry.OnClickMoveFromStorage();
  GameInstance::OpenedStorageOwnerId() = "another chest";
  chosen.question.OnClickConfirm();
  chosen.Frames(2);
  EXPECT_EQ(taken.asked.size(), 1u);
}

// The server moves whole stacks onto a place. With a smaller number, the request must not name a place.
TEST(UICharacterItemActions, MoveNoMoreOfAStackThanThePlayerSays) {
  Chosen chosen;
  KeptRequests stored(Consts::MOVE_ITEM_TO_STORAGE);
  KeptRequests taken(Consts::MOVE_ITEM_FROM_STORAGE);
  GameInstance::OpenedStorageType() = StorageType::Player;
  auto& entry = engine::CreateObject("Entry").AddComponent<UICharacterItem>();
  engine::CreateObject("List").AddComponent<UICharacterItemSelectionManager>().Add(&entry);
  entry.Setup({chosen.Piece(chosen.potion, 5), InventoryType::StorageItems}, nullptr, 4);
  for (const char* part : {"3", "99"}) {
    chosen.InBag("Potion").OnClickMoveToStorage(7);
    chosen.question.SetInputFieldText(part);
    chosen.question.OnClickConfirm();
    entry.OnClickMoveFromStorage(InventoryType::NonEquipItems, 0, 8);
    chosen.question.SetInputFieldText(part);
    chosen.question.OnClickConfirm();
    chosen.Frames(2);
  }
  ASSERT_EQ(stored.asked.size(), 2u);
  ASSERT_EQ(taken.asked.size(), 2u);
  EXPECT_EQ(stored.asked[0].storageItemIndex, -1);
  EXPECT_EQ(taken.asked[0].inventoryItemIndex, -1);
  EXPECT_EQ(stored.asked[1].storageItemIndex, 7);
  EXPECT_EQ(taken.asked[1].inventoryItemIndex, 8);

  // The server has one text for all that is full.
  stored.Answer(engine::AckCode::Error, {UITextKeys::UI_ERROR_WILL_OVERWHELMING});
  taken.Answer(engine::AckCode::Error, {UITextKeys::UI_ERROR_WILL_OVERWHELMING});
  chosen.Frames(2);
  EXPECT_THAT(chosen.messages,
              ElementsAre(UITextKeys::UI_ERROR_STORAGE_WILL_OVERWHELMING, UITextKeys::UI_ERROR_WILL_OVERWHELMING));
}

TEST(UICharacterItemActions, RefineOnlyTheWeaponThatIsInTheHand) {
  Chosen chosen;
  KeptRequests refined(Consts::REFINE_ITEM);
  const auto click = [&](int set) {
    UICharacterItem& weapon =
        chosen.Show(chosen.hero.SelectableWeaponSets()[set]->rightHand, InventoryType::EquipWeaponRight, 0);
    weapon.OnClickRefineItem();
    weapon.OnClickSetRefineItem();
    chosen.Frames(2);
  };
  click(0);  // needs the refining window
  EXPECT_TRUE(refined.asked.empty());
  EXPECT_EQ(chosen.windows.shown, "Refine 2 0; ");
  chosen.instance.canRefineItemByPlayer = true;
  click(0);
  chosen.ui.OnClickRefineItem();  // a double click counts once
  chosen.Frames(2);
  EXPECT_EQ(refined.asked.size(), 1u);
  click(1);  // not in the hand: the server would refine the sword
  EXPECT_EQ(refined.asked.size(), 1u);
  EXPECT_EQ(chosen.windows.shown, "Refine 2 0; Refine 2 0; ");
  EXPECT_THAT(chosen.messages, ElementsAre(UITextKeys::UI_ERROR_NOT_IN_HANDS, UITextKeys::UI_ERROR_NOT_IN_HANDS));
}

TEST(UICharacterItemActions, LeaveTheThingsOfOthersAlone) {
  Chosen chosen;
  KeptRequests sales(Consts::SELL_ITEM);
  KeptRequests worn(Consts::EQUIP_WEAPON);
  const auto other = std::make_shared<PlayerCharacterData>();
  other->NonEquipItems().Add(chosen.Piece(chosen.dagger));
  chosen.ui.Setup({other->NonEquipItems()[0], InventoryType::NonEquipItems}, other.get(), 0);
  chosen.ui.OnClickSell();
  chosen.ui.OnClickEquip();
  chosen.ui.OnClickDrop();
  chosen.Frames(2);
  EXPECT_TRUE(sales.asked.empty() && worn.asked.empty());
  chosen.InBag("Dagger").OnClickEquip();
  chosen.Frames(2);
  ASSERT_EQ(worn.asked.size(), 1u);
  EXPECT_TRUE(worn.asked[0].isLeftHand);  // the right hand is full
}

// Some games have no friends and mail, and any game may end while a window is open.
TEST(UICharacterItemActions, AreSafeWhereNobodyAnswers) {
  Chosen chosen;
  GameInstance::ClientInventoryHandlers() = nullptr;
  GameInstance::ClientStorageHandlers() = nullptr;
  chosen.InBag("Letter").OnClickSell();
  chosen.InBag("Dagger").OnClickEquip();
  EXPECT_THAT(chosen.messages,
              ElementsAre(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE, UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE));
}

TEST(UICharacterItemActions, ARightClickDoesWhatTheOpenWindowIsFor) {
  Chosen chosen;
  KeptRequests stored(Consts::MOVE_ITEM_TO_STORAGE);
  KeptRequests sales(Consts::SELL_ITEM);
  chosen.windows.isStorageOpen = true;
  chosen.InBag("Letter").OnRightClick();
  chosen.Frames(2);
  ASSERT_EQ(stored.asked.size(), 1u);
  EXPECT_EQ(stored.asked[0].inventoryItemIndex, chosen.PlaceOf("Letter"));

  chosen.windows.isStorageOpen = false;
  chosen.windows.isShopOpen = true;
  chosen.InBag("Letter").OnRightClick();
  chosen.Frames(2);
  EXPECT_TRUE(sales.asked.empty()) << "a slip sells nothing";

  chosen.windows.isShopOpen = false;
  KeptRequests worn(Consts::EQUIP_WEAPON);
  engine::CreateObject("Controller")
      .AddComponent<BasePlayerCharacterController>()
      .SetPlayerCharacterEntity(&chosen.hero);
  chosen.InBag("Dagger").OnRightClick();
  chosen.Frames(2);
  ASSERT_EQ(worn.asked.size(), 1u);
  EXPECT_EQ(worn.asked[0].nonEquipIndex, chosen.PlaceOf("Dagger"));
}
