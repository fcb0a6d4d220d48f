// The view of an item: its texts and events for every kind of item and every place.
#include "ui/items/UICharacterItem.h"

#include <gmock/gmock.h>

#include "combat/BaseMonsterCharacterEntity.h"
#include "tests/kit/HeroWindow.h"
#include "ui/character/UIAmountLists.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

// A view with all texts that it can fill. `told` notes its events.
struct View : HeroWindow {
  View() : HeroWindow("ui/items/Item") {
    for (auto* text : {&ui.uiTextTitle, &ui.uiTextLevel, &ui.uiTextStack, &ui.uiTextExp, &ui.uiTextCurrentAmmo,
                       &ui.uiTextReserveAmmo, &ui.uiTextSumAmmo, &ui.uiTextCoolDownRemainsDuration})
      *text = &engine::CreateObject("Text").AddComponent<TextWrapper>();
    ui.gageAmmo.textValue = &engine::CreateObject("Ammo").AddComponent<TextWrapper>();
    const std::pair<const char*, Event<> UICharacterItem::*> events[] = {
        {"level 0", &UICharacterItem::onSetLevelZeroData},
        {"worn", &UICharacterItem::onSetEquippedData},
        {"wearable", &UICharacterItem::onSetUnEquippedData},
        {"no equipment", &UICharacterItem::onSetUnEquippableData},
        {"usable", &UICharacterItem::onSetUsableData},
        {"stored", &UICharacterItem::onSetStorageItemData},
        {"in container", &UICharacterItem::onSetItemsContainerItemData},
        {"elsewhere", &UICharacterItem::onSetUnknowSourceData},
        {"shop", &UICharacterItem::onNpcSellItemDialogAppear},
        {"refine", &UICharacterItem::onRefineItemDialogAppear},
        {"dismantle", &UICharacterItem::onDismantleItemDialogAppear},
        {"repair", &UICharacterItem::onRepairItemDialogAppear},
        {"sockets", &UICharacterItem::onEnhanceSocketItemDialogAppear},
        {"storage", &UICharacterItem::onStorageDialogAppear},
        {"deal", &UICharacterItem::onEnterDealingState},
        {"no deal", &UICharacterItem::onExitDealingState}};
    for (const auto& [name, event] : events)
      (ui.*event).Add(&ui, [this, name = name] { told += (told.empty() ? "" : ", ") + std::string(name); });
  }
  void Show(const CharacterItemPtr& item, InventoryType from = InventoryType::NonEquipItems) {
    told.clear();
    ui.Setup({item, from}, nullptr, 0);
  }
  static std::string Said(const Ref<TextWrapper>& text) {
    return text->gameObject->IsActive() ? text->GetText() : "nothing";
  }

  UICharacterItem& ui = engine::CreateObject("View").AddComponent<UICharacterItem>();
  std::string told;
};

}  // namespace

TEST(UICharacterItem, TellsWhatTheItemIsAndWhichWindowsTakeIt) {
  using enum InventoryType;
  View view;
  StubWindows& all = view.windows;
  all.isShopOpen = all.isRefineOpen = all.isDismantleOpen = all.isRepairOpen = true;
  all.isEnhanceSocketOpen = all.isStorageOpen = all.isDealing = true;
  const struct {
    const BaseItem* item;
    InventoryType from;
    const char* told;
  } cases[] = {
      {&view.dagger, NonEquipItems, "wearable, shop, refine, dismantle, repair, sockets, storage, deal"},
      {&view.potion, NonEquipItems, "no equipment, usable, shop, storage, deal"},
      {&view.stone, NonEquipItems, "no equipment, shop, storage, deal"},
      {nullptr, EquipItems, "level 0, no equipment, no deal"},
      {&view.hood, EquipItems, "worn, refine, repair, sockets, no deal"},
      {&view.sword, EquipWeaponRight, "worn, refine, repair, sockets, no deal"},
      {&view.dagger, StorageItems, "stored, no deal"},
      {&view.dagger, ItemsContainer, "in container, refine, repair, sockets, no deal"},
      {&view.dagger, Unknow, "elsewhere, refine, repair, sockets, no deal"},
  };
  for (const auto& each : cases) {
    view.Show(each.item ? view.Piece(*each.item) : nullptr, each.from);
    EXPECT_EQ(view.told, each.told);
  }

  // After that, only changes raise events.
  view.Show(view.Piece(view.dagger));
  view.told.clear();
  view.Seconds(0.6);
  EXPECT_EQ(view.told, "");
  all.isDealing = false;
  view.Seconds(0.6);
  EXPECT_EQ(view.told, "no deal");
  engine::Destroy(*all.gameObject);  // without windows nothing is open
  view.Frames(2);
  view.Show(view.Piece(view.dagger));
  EXPECT_EQ(view.told, "wearable, no deal");
}

TEST(UICharacterItem, SaysHowManyAndHowOftenRefined) {
  View view;
  const auto item = [](const BaseItem& of, int16_t amount, int16_t level) {
    CharacterItemPtr piece = HeroWindow::Piece(of, amount);
    piece->level = level;
    return piece;
  };
  const struct {
    CharacterItemPtr item;
    const char *title, *level, *stack;
  } cases[] = {
      {item(view.dagger, 1, 1), "Dagger", "+0", "nothing"},
      {item(view.dagger, 1, 3), "Dagger +2", "+2", "nothing"},
      {item(view.potion, 7, 1), "Potion", "nothing", "7/20"},
      {item(view.bell, 1, 4), "Bell", "Lv: 4", "nothing"},
      {item(view.potion, 0, 1), "Unknow", "nothing", "nothing"},
  };
  for (const auto& each : cases) {
    view.Show(each.item);
    EXPECT_EQ(view.Said(view.ui.uiTextTitle), each.title);
    EXPECT_EQ(view.Said(view.ui.uiTextLevel), each.level);
    EXPECT_EQ(view.Said(view.ui.uiTextStack), each.stack);
  }
  view.ui.showAmountWhenMaxIsOne = view.ui.showLevelAsDefault = true;
  view.Show(item(view.dagger, 1, 1));
  EXPECT_EQ(view.Said(view.ui.uiTextStack), "1/1");
  view.Show(item(view.potion, 1, 1), InventoryType::Unknow);
  EXPECT_EQ(view.Said(view.ui.uiTextStack), "1/20");
  view.Show(item(view.dagger, 1, 1));
  EXPECT_EQ(view.Said(view.ui.uiTextLevel), "Lv: 1");
  view.ui.dontShowRefineLevelZero = true;
  view.ui.showLevelAsDefault = false;
  view.Show(item(view.dagger, 1, 1));
  EXPECT_EQ(view.Said(view.ui.uiTextLevel), "nothing");
}

TEST(UICharacterItem, CountsWhatAWeaponHasToShoot) {
  View view;
  const struct {
    int16_t capacity;
    const char *loaded, *gauge;
  } cases[] = {{0, "nothing", "nothing"}, {1, "1", "nothing"}, {2, "1", "1/2"}};
  for (const auto& each : cases) {
    view.bow.ammoCapacity = each.capacity;
    const CharacterItemPtr bow = view.Piece(view.bow);
    bow->ammo = 1;
    view.Show(bow);
    EXPECT_EQ(view.Said(view.ui.uiTextCurrentAmmo), each.loaded);
    EXPECT_EQ(view.Said(view.ui.uiTextReserveAmmo), "15");
    EXPECT_EQ(view.Said(view.ui.uiTextSumAmmo), "16");
    EXPECT_EQ(view.Said(view.ui.gageAmmo.textValue), each.gauge);
  }
  view.Show(view.Piece(view.sword));
  EXPECT_EQ(view.Said(view.ui.uiTextReserveAmmo), "nothing");
}

TEST(UICharacterItem, TellsWhatAnArrowAdds) {
  View view;
  TextWrapper& damages = engine::CreateObject("Damages").AddComponent<TextWrapper>();
  view.ui.uiIncreaseDamages = &damages.gameObject->AddComponent<UIDamageElementAmounts>();
  view.ui.uiIncreaseDamages->uiTextAllDamages = &damages;
  view.arrow.increaseDamages = {{&view.Make<DamageElement>("Frost"), {.baseAmount = {5, 8}}}};
  view.Show(view.Piece(view.arrow));
  EXPECT_EQ(view.Said(&damages), "Frost Damage: +5.0~8.0");
  view.Show(view.Piece(view.stone));
  EXPECT_EQ(view.Said(&damages), "nothing");
}

TEST(UICharacterItem, ShowsAGrownPetWithAFullMeasure) {
  View view;
  view.bell.petEntity = &engine::CreateObject("Puddle").AddComponent<BaseMonsterCharacterEntity>();
  view.instance.expTree = {10, 20, 30, 40};
  const struct {
    int16_t level;
    const char* exp;
  } cases[] = {{1, "Exp: 7"}, {5, "Exp: 40"}, {9, "Exp: 0"}};
  for (const auto& each : cases) {
    const CharacterItemPtr bell = view.Piece(view.bell);
    bell->level = each.level;
    bell->exp = 7;
    view.Show(bell);
    EXPECT_EQ(view.Said(view.ui.uiTextExp), each.exp);
  }
}

TEST(UICharacterItem, KeepsItsOwnCountdownUnlessTheCharacterKnowsMuchBetter) {
  View view;
  view.spark.coolDownDuration.baseAmount = 60;
  const CharacterSkillUsagePtr usage = CharacterSkillUsage::Create(SkillUsageType::Skill, view.spark.DataId());
  usage->coolDownRemainsDuration = 10;
  view.hero.SkillUsages().Add(usage);
  const CharacterItemPtr scroll = view.Piece(view.scroll, 3);
  const auto remains = [&] {
    view.Show(scroll);
    view.Frame(0.001);
    return view.Said(view.ui.uiTextCoolDownRemainsDuration);
  };
  EXPECT_EQ(remains(), "10");
  usage->coolDownRemainsDuration = 10.9f;
  EXPECT_EQ(remains(), "10");
  usage->coolDownRemainsDuration = 12;
  EXPECT_EQ(remains(), "12");

  view.hero.SkillUsages().Clear();
  view.Show(view.Piece(view.potion));  // the view changes to another item and back to another scroll
  scroll->id = "another";
  EXPECT_EQ(remains(), "nothing");
}

TEST(UICharacterItem, ComparesWithWhatIsWornInItsPlace) {
  View view;
  for (int i = 0; i < 2; ++i)
    view.ui.uiComparingEquipments.emplace_back(&engine::CreateObject("Worn").AddComponent<UICharacterItem>());
  const auto compared = [&](const CharacterItemPtr& item) {
    view.Show(item);
    std::string ids;
    for (const Ref<UICharacterItem>& panel : view.ui.uiComparingEquipments)
      if (panel->IsVisible()) ids += panel->CharacterItem()->id + " ";
    return ids;
  };
  EXPECT_EQ(compared(view.Piece(view.dagger)), "Sword ");
  EXPECT_EQ(compared(view.Piece(view.cap)), "Hood ");
  EXPECT_EQ(compared(view.Piece(view.potion)), "");
  EXPECT_EQ(compared(view.hero.EquipItems()[0]), "");  // not with itself

  auto blades = std::make_shared<EquipWeapons>();
  blades->rightHand = view.Piece(view.sword);
  blades->leftHand = view.Piece(view.dagger);
  view.hero.SetEquipWeapons(blades);
  EXPECT_EQ(compared(view.Piece(view.bow)), "Sword Dagger ");
  EXPECT_EQ(compared(blades->leftHand), "Sword ");
}

TEST(UICharacterItem, HasItsKindsPicturesBehindAndOverTheIcon) {
  View view;
  auto& slot = view.Get<UICharacterItem>("Window");
  const auto shows = [&](const Ref<engine::Image>& picture) { return picture && picture->gameObject->IsActive(); };
  engine::Sprite& plate = view.assets.Create<engine::Sprite>("Plate");
  for (engine::Sprite* each : {&plate, static_cast<engine::Sprite*>(nullptr)}) {
    view.potion.icon = view.potion.iconBack = view.potion.iconRank = each;
    slot.Setup({HeroWindow::Piece(view.potion), InventoryType::NonEquipItems}, nullptr, 0);
    EXPECT_EQ(slot.imageIcon->sprite, each);
    EXPECT_EQ(shows(slot.imageIconBack), each != nullptr);
    EXPECT_EQ(shows(slot.imageIconRank), each != nullptr);
  }
}

TEST(UICharacterItem, TellsInDetailWhatAPieceIsGoodFor) {
  HeroWindow window("ui/items/ItemDetails");
  window.Speak();
  auto& details = window.Get<UICharacterItem>("Window");
  window.dagger.damageAmount.amount.baseAmount = {10, 20};
  window.dagger.requirement.level = 5;
  window.dagger.increaseStats.baseStats.hp = 7;
  window.dagger.weight = 2.5f, window.dagger.sellPrice = 30, window.dagger.maxDurability = 100;
  window.cap.armorAmount.amount.baseAmount = 4;
  window.potion.buff.recoveryHp.baseAmount = 25;
  window.Open();
  const std::pair<const BaseItem*, std::vector<std::string>> cases[] = {
      {&window.dagger,
       {"Blades", "Physical damage: 10–20", "Hp: +7", "Needs level: <color=red>0/5</color>", "Durability: 100/100",
        "Weight: 2.50", "Sells for 30"}},
      {&window.cap, {"Head", "Physical armour: 4"}},
      {&window.potion, {"Restores 25 Hp", "1 of 20"}},
      {&window.scroll, {"Casts Spark, level 2"}}};
  for (const auto& [item, texts] : cases) {
    details.Setup({window.Piece(*item), InventoryType::NonEquipItems}, &window.hero, 0);
    window.Frames(2);
    EXPECT_THAT(window.Texts(), testing::IsSupersetOf(texts));
  }
}
