// The windows for equipment, weapon sets and ammunition.
#include "ui/items/UIEquipItems.h"

#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "engine/ui/Toggle.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/hud/UIGameMessageHandler.h"
#include "ui/items/UIAmmoAmount.h"
#include "ui/items/UICharacterItems.h"
#include "ui/items/UIItemDropHandlers.h"
#include "ui/items/UIWeaponSets.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

struct Gear : HeroWindow {
  explicit Gear(const std::string& layout = "ui/items/NonEquipItems") : HeroWindow(layout) {}
  std::vector<std::string> Worn() {
    std::vector<std::string> all;
    for (const auto& [key, slot] : Panel().CacheEquipItemSlots())
      if (slot->Item()) all.push_back(key + " " + slot->Item()->Id());
    return all;
  }
  std::string Explained() {
    Frame();
    return Panel().uiDialog->IsVisible() ? Panel().uiDialog->CharacterItem()->id : "nothing";
  }
  void Choose(const char* place) {
    hand.Click(Hand::MiddleOf(*Get<UICharacterItem>(place).gameObject));
    Frame();
  }
  std::vector<UICharacterItem*> Carried() {
    return Get<UINonEquipItems>("Window").uiContainer->GetComponentsInChildren<UICharacterItem>();
  }
  UIEquipItems& Panel() { return Get<UIEquipItems>("Worn"); }
};

EquipWeaponsPtr Hands(const CharacterItemPtr& right) {
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = right;
  return hands;
}

}  // namespace

TEST(UIEquipItems, ShowsEachPieceInItsPlaceAndKeepsWhatWasChosen) {
  Gear gear;
  auto ring = gear.Piece(gear.cap, 1, 1);  // there is no place for a second hat
  ring->id = "second";
  gear.hero.EquipItems().Add(ring);
  gear.Open();
  EXPECT_THAT(gear.Worn(),
              ElementsAre("<RIGHT_HAND>:0 Sword", "<LEFT_HAND>:0 Shield", "<RIGHT_HAND>:1 Bow", "HEAD:0 Hood"));
  EXPECT_EQ(UIEquipItems::GetEquipSlotIndexFromEquipPosition("<LEFT_HAND>:1"), 1);

  gear.Choose("Head");
  EXPECT_EQ(gear.Explained(), "Hood");
  gear.windows.isRefineOpen = true;
  gear.hero.EquipItems().RemoveAt(1);
  EXPECT_EQ(gear.Explained(), "Hood");
  EXPECT_EQ(gear.windows.shown, "") << "only a click hands it to the smith";
  gear.windows.isRefineOpen = false;
  EXPECT_TRUE(gear.Panel().CacheSelectionManager().SelectedUI());
  gear.Choose("Right2");
  EXPECT_EQ(gear.Explained(), "Bow");
  gear.hero.SetEquipWeaponSet(1);
  EXPECT_EQ(gear.Explained(), "Bow");
  gear.hero.SelectableWeaponSets().Set(1, Hands(gear.Piece(gear.dagger)));
  EXPECT_EQ(gear.Explained(), "nothing");
  gear.Choose("Left2");  // an empty place
  EXPECT_EQ(gear.Explained(), "nothing");
  gear.Panel().UpdateData(nullptr);
  EXPECT_THAT(gear.Worn(), ElementsAre());
}

TEST(UIEquipItems, ExplainsOneThingOfBothListsAtATime) {
  Gear gear;
  gear.Open();
  auto& bag = *gear.Get<UICharacterItem>("Dialog").gameObject;
  gear.Choose("Head");
  EXPECT_EQ(gear.Explained(), "Hood");
  gear.hand.Click(Hand::MiddleOf(*gear.Carried()[0]->gameObject));
  EXPECT_EQ(gear.Explained(), "nothing");
  EXPECT_TRUE(bag.IsActive());
  gear.Choose("Worn1");  // the details of the weapon cover the clothes until they are closed
  gear.Choose("Head");
  EXPECT_EQ(gear.Explained(), "Hood");
  EXPECT_FALSE(bag.IsActive());
}

TEST(UIEquipItems, ShinesWhereAThingCanBeWorn) {
  Gear gear;
  gear.hero.SetLevel(1);
  gear.Open();
  const auto shining = [&](size_t place) {
    gear.hand.MoveTo(Hand::MiddleOf(*gear.Carried()[place]->gameObject));
    gear.hand.Grab();
    gear.hand.MoveTo({640, 20});
    std::string all;
    for (const auto* target : gear.Panel().gameObject->GetComponentsInChildren<UIEquipItemSlotDropHandler>())
      if (target->objectFits->IsActive()) all += target->Name() + " ";
    gear.hand.MoveTo(gear.hand.MiddleOf("Quiver"));
    gear.hand.Release();
    gear.Frame();
    return all;
  };
  EXPECT_EQ(shining(0), "Right1 Left1 Right2 Left2 ");  // the dagger
  EXPECT_EQ(shining(1), "Head ");
  EXPECT_EQ(shining(2), "");  // potions
  gear.cap.requirement.level = 5;
  EXPECT_EQ(shining(1), "");

  KeptRequests takenOff(GameNetworkingConsts::UN_EQUIP_ARMOR);
  gear.hand.MoveTo(Hand::MiddleOf(*gear.Get<UICharacterItem>("Head").gameObject));
  gear.hand.Grab();
  gear.hand.MoveTo({640, 20});
  gear.hand.MoveTo(Hand::MiddleOf(*gear.Carried()[3]->gameObject));
  gear.hand.Release();
  gear.Frames(2);
  ASSERT_EQ(takenOff.asked.size(), 1u) << "what is worn can be dragged into the bag";
  EXPECT_EQ(takenOff.asked[0].nonEquipIndex, 3);
}

TEST(UIWeaponSets, ShowTheOthersInOrderAndAskForTheOneClicked) {
  Gear gear("ui/items/WeaponSets");
  KeptRequests switches(GameNetworkingConsts::SWITCH_EQUIP_WEAPON_SET);
  auto& sets = gear.Get<UIWeaponSets>("Window");
  gear.instance.maxEquipWeaponSet = 3;
  gear.hero.SetEquipWeaponSet(1);
  gear.Open();
  EXPECT_EQ(sets.currentWeaponSet->Set(), 1);
  EXPECT_EQ(sets.otherWeaponSets[0]->Set(), 0);
  EXPECT_EQ(sets.currentWeaponSet->uiRightHandItem->Item(), &gear.bow);
  EXPECT_EQ(sets.otherWeaponSets[0]->uiLeftHandItem->Item(), &gear.shield);

  auto& third = engine::CreateObject("Third").AddComponent<UIWeaponSet>();
  sets.otherWeaponSets.push_back(&third);
  gear.hero.SetEquipWeaponSet(0);
  gear.Frame();
  EXPECT_EQ(sets.otherWeaponSets[0]->Set(), 1);
  EXPECT_EQ(third.Set(), 2);
  EXPECT_FALSE(third.gameObject->IsActive());  // nobody takes up nothing by a careless click
  gear.hand.Click(Hand::MiddleOf(*sets.otherWeaponSets[0]->uiRightHandItem->gameObject));
  gear.Frames(2);
  ASSERT_EQ(switches.asked.size(), 1u);
  EXPECT_EQ(switches.asked[0].equipWeaponSet, 1);
}

TEST(UIWeaponSets, TellOnceWhatWearsOut) {
  Gear gear("ui/items/WeaponSets");
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  engine::GameObject& lines = engine::CreateObject("Lines");
  ticker.messageContainer = &lines;
  ticker.visibleDuration = 60;
  auto& sets = gear.Get<UIWeaponSets>("Window");
  sets.messageHandler = &ticker;
  sets.wearMessagePrefab = &engine::CreateObject("Line").AddComponent<TextWrapper>();
  gear.sword.maxDurability = 10;
  const CharacterItemPtr sword = gear.Piece(gear.sword);
  gear.hero.SelectableWeaponSets().Set(0, Hands(sword));
  gear.Open();
  const auto wearTo = [&](float durability) {
    sword->durability = durability;
    gear.hero.SelectableWeaponSets().Dirty(0);
    gear.Frame();
    return lines.ChildCount();
  };
  EXPECT_EQ(wearTo(6), 0);
  EXPECT_EQ(wearTo(5), 1);
  EXPECT_EQ(wearTo(2), 1);
  EXPECT_EQ(wearTo(10), 1);  // repaired
  EXPECT_EQ(wearTo(4), 2);
}

TEST(UIEquipWeaponsManager, FollowsTheHandsAndSwitchesForThePlayerAlone) {
  Gear gear;
  KeptRequests switches(GameNetworkingConsts::SWITCH_EQUIP_WEAPON_SET);
  const auto on = [&] {
    return gear.Get<engine::Toggle>("Set1").IsOn() ? 1 : gear.Get<engine::Toggle>("Set2").IsOn() ? 2 : 0;
  };
  gear.Open();
  EXPECT_EQ(on(), 1);
  gear.hero.SetEquipWeaponSet(1);
  gear.Frames(2);
  EXPECT_EQ(on(), 2);
  EXPECT_TRUE(switches.asked.empty());
  gear.hand.Click("Set1");
  gear.Frames(2);
  ASSERT_EQ(switches.asked.size(), 1u);
  EXPECT_EQ(on(), 1);  // at once
  switches.Answer(engine::AckCode::Error, {UITextKeys::UI_ERROR_NOT_ALLOWED});
  gear.Frames(2);
  EXPECT_EQ(on(), 2);

  gear.hand.Click("Set1");
  gear.hand.Click("Set2");  // a change of mind before the answer
  gear.Frames(2);
  switches.Answer();
  gear.Frames(2);
  ASSERT_EQ(switches.asked.size(), 3u);
  EXPECT_EQ(switches.asked[2].equipWeaponSet, 1);
}

TEST(UIAmmoAmount, ShowsWhatTheWeaponNeeds) {
  const struct {
    bool shoots;
    int16_t capacity;
    std::vector<std::string> texts;
  } cases[] = {{false, 5, {}}, {true, 0, {"15"}}, {true, 1, {"3", "15"}}, {true, 5, {"3", "15"}}};
  for (const auto& each : cases) {
    Gear gear("ui/items/Ammo");
    gear.bows.requireAmmoType = each.shoots ? &gear.arrows : nullptr;
    gear.bow.ammoCapacity = each.capacity;
    auto& amount = gear.Get<UIAmmoAmount>("Window");
    auto& gauge = engine::CreateObject("Gauge").AddComponent<engine::Image>();
    amount.gageRightHandAmmo.imageGage = &gauge;
    gear.hero.SelectableWeaponSets()[1]->rightHand->ammo = 3;
    gear.hero.SetEquipWeaponSet(1);
    gear.Open();
    EXPECT_EQ(gear.Texts(), each.texts) << each.capacity;
    EXPECT_EQ(gauge.gameObject->IsActive(), each.shoots && each.capacity > 1);
    const int16_t arrows = gear.PlaceOf("Arrow");
    gear.hero.NonEquipItems()[arrows]->amount = 14;
    gear.hero.NonEquipItems().Dirty(arrows);
    gear.Frame();
    EXPECT_EQ(testing::Value(gear.Texts(), testing::Contains("14")), each.shoots);
  }
}
