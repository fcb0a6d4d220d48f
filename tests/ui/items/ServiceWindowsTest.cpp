// The windows for refining, repairing, dismantling and sockets: what they tell before a click, and that each click is
// for the shown item, once.
#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "gamedata/ItemRefine.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UICharacterItems.h"
#include "ui/items/UIDismantleItem.h"
#include "ui/items/UIEnhanceSocketItem.h"
#include "ui/items/UIRefineItem.h"
#include "ui/items/UIRepairEquipItems.h"
#include "ui/items/UIRepairItem.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::AckCode;
using enum InventoryType;

namespace {

struct Service : HeroWindow {
  explicit Service(const std::string& layout) : HeroWindow(layout) {
    plain.levels = {{.successRate = 1, .requireItems = {{&stone, 2}}, .requireGold = 50},
                    {.successRate = 0.25f, .requireGold = 60, .refineFailDecreaseLevels = 1},
                    {.successRate = 0.25f, .requireGold = 60},
                    {.successRate = 0.25f, .requireGold = 60}};
    plain.repairPrices = {{0.5f, 30}, {1, 10}};
    for (WeaponItem* weapon : {&sword, &dagger, &bow}) weapon->itemRefine = &plain, weapon->maxDurability = 100;
    for (ArmorItem* armor : {&hood, &cap}) armor->itemRefine = &plain, armor->maxDurability = 100;
    for (const auto& set : hero.SelectableWeaponSets()) set->rightHand->durability = 100;
    hero.EquipItems()[0]->durability = 100;
    hero.SetGold(100);
    Speak();
  }
  UIBaseOwningCharacterItem& Dialog() const { return Get<UIBaseOwningCharacterItem>("Window"); }
  void Serve(InventoryType from, int32_t index) {
    Dialog().SetData({from, index});
    Frame();
  }
  std::string Served() const { return Dialog().CharacterItem() ? Dialog().CharacterItem()->id : "nothing"; }
  // A text of the window; empty while it is hidden.
  std::string Says(const std::string& name) const {
    const auto& text = Get<TextWrapper>(name);
    return text.gameObject->IsActiveInHierarchy() ? text.GetText() : "";
  }
  bool CanClick(const std::string& button) const { return Get<engine::Button>(button).IsInteractable(); }
  void Press(const std::string& button) {
    hand.Click(button);
    Frame();
  }
  ItemRefine& plain = Make<ItemRefine>("Plain");
};

}  // namespace

TEST(ServiceWindows, SayWhatRefiningTakesAndWhatMayGoWrong) {
  Service window("ui/items/Refine");
  window.Open();
  EXPECT_FALSE(window.CanClick("ButtonRefine"));
  const struct {
    int16_t level;
    int32_t gold;
    const char *goldText, *materials, *chance, *risk, *refusal;
  } cases[] = {
      {1, 100, "Gold: 100/50", "Stone: 5/2", "Chance of success: 100.00%", "", ""},
      {1, 49, "Gold: <color=red>49/50</color>", "Stone: 5/2", "Chance of success: 100.00%", "", "Not enough gold"},
      {2, 100, "Gold: 100/60", "", "Chance of success: 25.00%", "If it fails, the piece falls to +0.", ""},
      {3, 100, "Gold: 100/60", "", "Chance of success: 25.00%", "If it fails, only the price is lost.", ""},
      {4, 100, "Gold: 0/0", "", "Chance of success: 0.00%", "", "The item can't be refined any further"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.goldText);
    window.hero.SetGold(each.gold);
    window.hero.NonEquipItems()[0]->level = each.level;
    window.Serve(NonEquipItems, 0);
    EXPECT_EQ(window.Says("Gold"), each.goldText);
    EXPECT_EQ(window.Says("Materials"), each.materials);
    EXPECT_EQ(window.Says("Chance"), each.chance);
    EXPECT_EQ(window.Says("Risk"), each.risk);
    EXPECT_EQ(window.Says("Refusal"), each.refusal);
    EXPECT_EQ(window.CanClick("ButtonRefine"), each.refusal[0] == 0);
    if (each.level < 4) EXPECT_EQ(window.Get<UIRefineItem>("Window").uiRefinedItem->Level(), each.level + 1);
  }
  EXPECT_TRUE(window.Get<UIRefineItem>("Window").ReachedMaxLevel());
}

TEST(ServiceWindows, RefineOnTheServerAndSayWhatCameOfIt) {
  Service window("ui/items/Refine");
  window.Open();
  window.Serve(EquipWeaponRight, 0);
  KeptRequests refined(Consts::REFINE_ITEM);
  window.Press("ButtonRefine");
  ASSERT_EQ(refined.asked.size(), 1u);
  EXPECT_EQ(refined.asked[0].inventoryType, EquipWeaponRight);
  EXPECT_FALSE(window.CanClick("ButtonRefine"));
  refined.Answer(AckCode::Success, {UITextKeys::UI_REFINE_FAIL});
  window.hero.SelectableWeaponSets().Set(0, std::make_shared<EquipWeapons>());  // the sword broke
  window.Frames(3);
  EXPECT_EQ(window.Says("Result"), "<color=bad>Refining failed</color>");
  EXPECT_EQ(window.Served(), "nothing");
  window.Serve(EquipItems, 0);  // the next item clears the result
  EXPECT_EQ(window.Says("Result"), "");
  EXPECT_EQ(window.Says("Gold"), "Gold: 100/50");
}

TEST(ServiceWindows, ServeTheThingThatIsSeenWhereverItGoes) {
  Service window("ui/items/Repair");
  KeptRequests repaired(Consts::REPAIR_ITEM);
  window.Open();
  window.hero.NonEquipItems()[1]->durability = 20;
  window.Serve(NonEquipItems, 1);
  EXPECT_EQ(window.Served(), "Cap");
  EXPECT_EQ(window.Says("State"), "Durability: 20/100");
  EXPECT_EQ(window.Says("Gold"), "Gold: 100/30");
  window.hero.NonEquipItems().RemoveAt(0);  // it moves up
  window.Frame();
  EXPECT_EQ(window.Served(), "Cap");
  window.Press("ButtonRepair");
  ASSERT_EQ(repaired.asked.size(), 1u);
  EXPECT_EQ(repaired.asked[0].index, 0);

  const CharacterItemPtr cap = window.hero.NonEquipItems()[0];
  window.hero.NonEquipItems().RemoveAt(0);
  window.hero.EquipItems().Add(cap);
  window.Frame();
  EXPECT_EQ(window.Served(), "Cap");
  EXPECT_EQ(window.Dialog().InventoryType(), EquipItems);

  window.Serve(EquipWeaponRight, 0);
  EXPECT_EQ(window.Served(), "Sword");
  window.hero.SetEquipWeaponSet(1);  // the server would repair the bow now
  window.Frame();
  EXPECT_EQ(window.Served(), "nothing");
  window.hero.SetEquipWeaponSet(0);
  window.Serve(EquipWeaponRight, 0);
  window.Dialog().Hide();
  EXPECT_EQ(window.Served(), "nothing");
}

TEST(ServiceWindows, TakeApartOneThingHoweverOftenOneClicks) {
  Service window("ui/items/Dismantle");
  KeptRequests dismantled(Consts::DISMANTLE_ITEM);
  CharacterItemList& bag = window.hero.NonEquipItems();
  window.Open();
  window.Serve(NonEquipItems, 0);
  for (int i = 0; i < 3; ++i) window.Press("ButtonDismantle");
  EXPECT_EQ(dismantled.asked.size(), 1u);
  dismantled.Answer();  // the list hasn't changed yet
  window.Frames(2);
  window.Get<UIDismantleItem>("Window").OnClickDismantle();
  window.Frame();
  EXPECT_EQ(dismantled.asked.size(), 1u);
  bag.RemoveAt(0);
  window.Frame();
  EXPECT_EQ(window.Served(), "nothing");
  EXPECT_EQ(window.Says("Result"), "<color=good>Taken apart</color>");

  window.Serve(NonEquipItems, 0);  // the cap
  window.Press("ButtonDismantle");
  dismantled.results[0](AckCode::Error);  // an old answer arrives again
  window.Frames(2);
  window.Press("ButtonDismantle");
  EXPECT_EQ(dismantled.asked.size(), 2u);
  dismantled.Answer(AckCode::Error, {UITextKeys::UI_ERROR_WILL_OVERWHELMING});
  window.Frames(2);
  EXPECT_TRUE(window.CanClick("ButtonDismantle"));  // can be tried again at once
  window.Press("ButtonDismantle");
  window.Seconds(4);
  dismantled.Answer(AckCode::Error);  // late, and it still saw a blow
  window.Frames(2);
  window.Press("ButtonDismantle");
  EXPECT_EQ(dismantled.asked.size(), 4u);
  window.Seconds(35);  // no answer
  EXPECT_TRUE(window.CanClick("ButtonDismantle"));
  EXPECT_EQ(window.messages.back(), UITextKeys::UI_ERROR_REQUEST_TIMEOUT);
}

TEST(ServiceWindows, TakeApartAsManyAsThePlayerSays) {
  Service window("ui/items/Dismantle");
  KeptRequests dismantled(Consts::DISMANTLE_ITEM);
  window.instance.dismantleFilter.includePotion = window.instance.dismantleFilter.includeJunk = true;
  window.potion.dismantleReturnGold = 4;
  window.potion.dismantleReturnItems = {{&window.stone, 3}};
  UIInputDialog& question = *UISceneGlobal::Singleton()->uiInputDialog;
  auto& dialog = window.Get<UIDismantleItem>("Window");
  window.Open();
  window.Serve(NonEquipItems, window.PlaceOf("Letter"));
  dialog.OnClickSetDismantleAmount();
  EXPECT_FALSE(question.IsVisible());
  EXPECT_EQ(dialog.DismantleAmount(), 1);

  window.Serve(NonEquipItems, window.PlaceOf("Potion"));
  EXPECT_EQ(window.Says("Returned"), "Stone: 60");
  EXPECT_EQ(window.Says("Gold"), "Gold: 80");
  window.Press("SetAmount");
  EXPECT_EQ(question.InputFieldText(), "20");
  question.SetInputFieldText("5");
  question.OnClickConfirm();
  window.Frame();
  EXPECT_EQ(window.Says("Returned"), "Stone: 15");
  window.hero.NonEquipItems()[window.PlaceOf("Potion")]->amount = 3;  // as if the others had been drunk
  window.hero.NonEquipItems().Dirty(window.PlaceOf("Potion"));
  window.Frame();
  EXPECT_EQ(dialog.DismantleAmount(), 3);

  window.Press("SetAmount");
  window.Serve(NonEquipItems, window.PlaceOf("Stone"));
  question.SetInputFieldText("1");
  question.OnClickConfirm();  // the answer was for the potions
  EXPECT_EQ(dialog.DismantleAmount(), 5);

  window.Serve(EquipItems, 0);
  EXPECT_EQ(window.Says("Refusal"), "Take it off first");
  dialog.OnClickDismantle();
  window.Frame();
  EXPECT_TRUE(dismantled.asked.empty());

  CharacterItemList& bag = window.hero.NonEquipItems();
  window.Serve(NonEquipItems, window.PlaceOf("Cap"));
  window.hero.animActionType = AnimActionType::AttackRightHand;
  dialog.OnClickDismantle();
  window.hero.EquipItems().Add(bag[window.PlaceOf("Cap")]);
  bag.RemoveAt(window.PlaceOf("Cap"));
  window.Frame();
  window.hero.animActionType = AnimActionType::None;
  window.Frames(2);
  EXPECT_EQ(dismantled.asked.at(0).index, -1) << "it was put on before the blow ended";
}

TEST(ServiceWindows, PutGemsIntoSocketsAndTakeThemOut) {
  Service window("ui/items/Sockets");
  KeptRequests filled(Consts::ENHANCE_SOCKET_ITEM);
  KeptRequests emptied(Consts::REMOVE_ENHANCER_FROM_ITEM);
  window.instance.enhancerRemoval = {.returnEnhancerItem = true, .requireGold = 70};
  window.dagger.maxSocket = 3;
  window.hero.NonEquipItems()[0]->sockets = {0, window.ruby.DataId(), 0};
  window.Open();
  window.Serve(NonEquipItems, 0);
  EXPECT_EQ(window.Says("Filled"), "1 of 3");
  EXPECT_EQ(window.Says("Gold"), "");
  EXPECT_FALSE(window.CanClick("PutIn") || window.CanClick("TakeOut"));

  const auto choose = [&](const char* list) {
    const auto entries = window.Get<UICharacterItems>(list).uiContainer->GetComponentsInChildren<UICharacterItem>();
    ASSERT_EQ(entries.size(), 1u);
    window.hand.Click(Hand::MiddleOf(*entries[0]->gameObject));
    window.Frame();
  };
  choose("Applied");
  EXPECT_EQ(window.Says("Gold"), "Gold: 100/70");
  EXPECT_EQ(window.Says("Removal"), "You get it back.");
  window.Press("TakeOut");
  ASSERT_EQ(emptied.asked.size(), 1u);
  EXPECT_EQ(emptied.asked[0].socketIndex, 1);
  emptied.Answer(AckCode::Error, {UITextKeys::UI_ERROR_WILL_OVERWHELMING});
  window.Frames(2);

  choose("Carried");
  window.hero.animActionType = AnimActionType::AttackRightHand;
  for (int click = 0; click < 2; ++click) window.Press("PutIn");  // no socket is chosen: the first free one
  EXPECT_TRUE(filled.asked.empty()) << "during a blow the server refuses it";
  window.hero.animActionType = AnimActionType::None;
  window.Frames(2);
  ASSERT_EQ(filled.asked.size(), 1u);
  EXPECT_EQ(filled.asked[0].enhancerId, window.ruby.DataId());
  EXPECT_EQ(filled.asked[0].socketIndex, -1);
}

TEST(ServiceWindows, RepairAllThatIsWornForOnePrice) {
  Service window("ui/items/RepairWorn");
  KeptRequests repaired(Consts::REPAIR_EQUIP_ITEMS);
  auto& panel = window.Get<UIRepairEquipItems>("Window");
  panel.inactiveIfGoldZero = true;
  panel.uiTextSimpleRequireGold = &engine::CreateObject("Price", window.canvas).AddComponent<TextWrapper>();
  window.Open();
  EXPECT_EQ(window.Says("Gold") + window.Says("Price"), "");
  EXPECT_EQ(window.Says("Refusal"), "As good as new");
  EXPECT_FALSE(window.CanClick("ButtonRepair"));
  const auto wear = [&](const CharacterItemPtr& item, float durability) { item->durability = durability; };
  wear(window.hero.SelectableWeaponSets()[0]->rightHand, 20);
  wear(window.hero.SelectableWeaponSets()[1]->rightHand, 20);  // the set that isn't in the hands
  wear(window.hero.EquipItems()[0], 80);
  window.hero.EquipItems().Dirty(0);
  window.Frame();
  EXPECT_EQ(window.Says("Gold"), "Gold: 100/40");
  EXPECT_EQ(window.Says("Price"), "40");
  window.hero.animActionType = AnimActionType::AttackRightHand;
  window.Press("ButtonRepair");
  EXPECT_TRUE(repaired.asked.empty()) << "the server would refuse it during a blow";
  window.hero.animActionType = AnimActionType::None;
  window.Press("ButtonRepair");
  EXPECT_EQ(repaired.asked.size(), 1u);
  repaired.Answer(AckCode::Success, {UITextKeys::UI_REPAIR_SUCCESS});
  window.Frames(2);
  EXPECT_EQ(window.Says("Result"), "<color=good>Repaired</color>");
}

TEST(ServiceWindows, StandInTheViewOfWhatIsThePlayersOwn) {
  Service window("ui/items/Refine");
  auto& view = engine::CreateObject("View").AddComponent<UICharacterItem>();
  auto& refine = engine::CreateObject("Refine").AddComponent<UIRefineItem>();
  auto& dismantle = engine::CreateObject("Dismantle").AddComponent<UIDismantleItem>();
  view.uiRefineItem = &refine, view.uiDismantleItem = &dismantle;
  const auto services = [&](const CharacterItemPtr& item, ICharacterData* whose, int32_t index,
                            InventoryType place = NonEquipItems) {
    view.Setup({item, place}, whose, index);
    return engine::Str(refine.IsVisible() ? "refine " : "", dismantle.IsVisible() ? "dismantle" : "");
  };
  const CharacterItemList& bag = window.hero.NonEquipItems();
  EXPECT_EQ(services(bag[1], nullptr, 1), "refine dismantle");
  EXPECT_EQ(refine.CharacterItem()->id, "Cap");
  EXPECT_EQ(services(bag[2], nullptr, 2), "");  // a stack of potions
  const auto& sets = window.hero.SelectableWeaponSets();
  EXPECT_EQ(services(sets[0]->rightHand, nullptr, 0, EquipWeaponRight), "refine dismantle");
  EXPECT_EQ(services(sets[1]->rightHand, nullptr, 0, EquipWeaponRight), "");  // not in the hands
  const auto other = std::make_shared<PlayerCharacterData>();
  EXPECT_EQ(services(window.Piece(window.cap), other.get(), 1), "");  // that place is another cap
}
