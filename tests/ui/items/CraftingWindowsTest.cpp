// The windows for recipes and the crafting queue. Each click makes or cancels what the player saw.
#include <gmock/gmock.h>

#include "character/CharacterDataCache.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "tests/kit/HeroWindow.h"
#include "ui/character/UIAmountLists.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIItemCrafts.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

struct Workshop : HeroWindow {
  explicit Workshop(const std::string& layout) : HeroWindow(layout) {
    Speak();
    auto& villager = Make<PlayerCharacter>("Villager");
    villager.stats.baseStats = {.hp = 100, .food = 100, .water = 100};
    GameInstance::AddCharacters({&villager});
    hero.SetDataId(villager.DataId());
    CharacterDataCacheManager::MarkToMakeCaches(hero);
    hero.SetCurrentHp(100);
    hero.SetCurrentFood(100), hero.SetCurrentWater(100);  // so that the hero doesn't starve
    hero.SetGold(99);
  }
  // The titles in a list, with * behind the selected one.
  template <class Entry>
  std::vector<std::string> Listed(const std::string& list) {
    std::vector<std::string> titles;
    for (const auto* entry : Get<engine::Rectangle>(list).gameObject->template GetComponentsInChildren<Entry>())
      if (entry->selectionManager) titles.push_back(TitleIn(*entry->gameObject) + (entry->IsSelected() ? "*" : ""));
    return titles;
  }
  static std::string TitleIn(const GameObject& entry) {
    return entry.GetComponentInChildren<UICharacterItem>()->Item()->Id();
  }
  std::string Says(const std::string& name) const { return Get<TextWrapper>(name).GetText(); }
  int32_t Carried(const BaseItem& item) const {
    return CharacterDataExtension::CountNonEquipItems(hero, item.DataId());
  }
};

// A workbench that recipes name by its id 7.
struct Furnace : Described<Furnace, QueuedWorkbenchEntity> {
  int32_t SourceId() const override { return 7; }
};

struct Orders : Workshop {
  Orders() : Workshop("ui/items/CraftingQueue") {
    for (const auto& [formula, made] :
         {std::pair<ItemCraftFormula*, BaseItem*>{&arrows, &arrow}, {&potions, &potion}, {&letters, &letter}}) {
      formula->itemCraft = {.craftingItem = made, .craftRequirements = {{&stone, 1}}};
      formula->craftDuration = 10;
    }
    furnace.SetCurrentHp(100);
    GameInstance::AddItemCraftFormulas(0, {&letters});
    GameInstance::AddItemCraftFormulas(furnace.SourceId(), {&arrows, &potions});
  }
  ItemCraftFormula &arrows = Make<ItemCraftFormula>("Arrows"), &potions = Make<ItemCraftFormula>("Potions");
  ItemCraftFormula& letters = Make<ItemCraftFormula>("Letters");
  Furnace& furnace = SpawnEntity<Furnace>("Furnace");
  UICraftingQueueItems& window = Get<UICraftingQueueItems>("Window");

  void Order(const ItemCraftFormula& formula, int16_t amount) {
    furnace.queueItems.Add({hero.ObjectId(), formula.DataId(), amount, formula.craftDuration});
  }
  std::vector<UICraftingQueueItem*> Entries() {
    return window.uiContainer->GetComponentsInChildren<UICraftingQueueItem>();
  }
  void Choose(size_t index) {
    hand.Click(Hand::MiddleOf(*Entries().at(index)->gameObject));
    Frame();
  }
  std::string Queue() const {
    std::string orders;
    for (const CraftingQueueItem& order : furnace.queueItems)
      orders += engine::Str(order.amount, " ", GameInstance::ItemCraftFormulas().Get(order.dataId)->Id(), " ");
    return orders;
  }
};

}  // namespace

TEST(CraftingWindows, SayWhatARecipeMakesAndTakes) {
  Workshop workshop("ui/items/RecipeDetails");
  auto& recipe = workshop.Get<UIItemCraft>("Window");
  workshop.Open();
  const struct {
    const BaseItem* makes;
    int16_t amount, shown;
    int32_t costs;
    const char *gold, *refusal;
  } cases[] = {
      {&workshop.arrow, 0, 1, 99, "Gold: 99/99", ""},
      {&workshop.arrow, 1, 1, 100, "Gold: <color=red>99/100</color>", "Not enough gold"},
      {&workshop.arrow, 5, 5, 0, "Gold: 99/0", ""},
      {nullptr, 5, 5, 7, "Gold: 0/0", ""},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.gold);
    recipe.SetData({const_cast<BaseItem*>(each.makes), each.amount, each.costs, {{&workshop.stone, 2}}});
    EXPECT_EQ(recipe.Amount(), each.shown);
    EXPECT_EQ(recipe.uiCraftingItem->IsVisible(), each.makes != nullptr);
    EXPECT_EQ(recipe.uiRequireItemAmounts->IsVisible(), each.makes != nullptr);
    if (each.makes) {
      EXPECT_EQ(recipe.uiCraftingItem->CharacterItem()->amount, each.shown);
    }
    EXPECT_EQ(workshop.Says("Gold"), each.gold);
    EXPECT_EQ(workshop.Says("Refusal"), each.refusal);
    EXPECT_FALSE(recipe.buttonCraft->IsInteractable());  // there is no workbench nearby
  }
}

TEST(CraftingWindows, MakeAtAWorkbenchWhatIsChosen) {
  Workshop workshop("ui/items/Recipes");
  auto& recipes = workshop.Get<UIItemCrafts>("Window");
  auto& bench = SpawnEntity<WorkbenchEntity>("Bench");
  bench.SetCurrentHp(100);
  bench.gameObject->AddComponent<engine::SphereCollider>();
  bench.itemCrafts = {{.craftingItem = &workshop.arrow, .amount = 5, .craftRequirements = {{&workshop.stone, 3}}},
                      {.craftingItem = &workshop.potion, .craftRequirements = {{&workshop.stone, 1}}}};
  recipes.Show(CrafterType::Workbench, &bench);
  workshop.Frames(2);
  workshop.Click("Arrow");
  EXPECT_THAT(workshop.Listed<UIItemCraft>("List"), ElementsAre("Arrow*", "Potion"));
  workshop.hero.animActionType = AnimActionType::AttackRightHand;
  workshop.hero.hands.busyUntil = workshop.time.unscaledTime + 1;
  workshop.Click("Make");
  workshop.Frames(3);
  workshop.hero.animActionType = AnimActionType::None;
  workshop.Frames(3);
  EXPECT_EQ(workshop.Carried(workshop.arrow), 20) << "made when the blow has ended";
  EXPECT_EQ(workshop.Carried(workshop.stone), 2);
  EXPECT_EQ(workshop.Says("Materials"), "Stone: <color=red>2/3</color>");
  EXPECT_EQ(workshop.Says("Owned"), "You have 20");
  EXPECT_FALSE(recipes.uiDialog->buttonCraft->IsInteractable());

  recipes.UpdateData({bench.itemCrafts[1], bench.itemCrafts[0]});  // the recipes change places
  EXPECT_THAT(workshop.Listed<UIItemCraft>("List"), ElementsAre("Potion", "Arrow*"));
  engine::Destroy(*bench.gameObject);
  workshop.Frames(2);
  EXPECT_FALSE(recipes.IsVisible());
}

TEST(CraftingWindows, ListWhatThePlayerHasLearnt) {
  Workshop workshop("ui/items/Recipes");
  auto& fletching = workshop.Make<Skill>("Fletching");
  fletching.skillType = SkillType::CraftItem;
  fletching.itemCraft.craftingItem = &workshop.arrow;
  GameInstance::AddSkills({&fletching});
  for (const int32_t skill : {workshop.spark.DataId(), 12345, fletching.DataId()})
    workshop.hero.Skills().Add(CharacterSkill::Create(skill, 1));
  workshop.Get<UIItemCrafts>("Window").Show(CrafterType::Character, nullptr);
  workshop.Frames(2);
  EXPECT_THAT(workshop.Listed<UIItemCraft>("List"), ElementsAre("Arrow"));
}

TEST(CraftingWindows, OrderWhatThePlaceOffers) {
  Orders orders;
  orders.window.Show(orders.furnace);
  orders.Frames(2);
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Arrow", "Potion"));
  EXPECT_TRUE(orders.window.listEmptyObject->IsActive());
  orders.Click("Potion");
  UIItemCraftFormula& dialog = *orders.window.uiFormulas->uiDialog;
  for (const char* amount : {"3", "", "many", "0", "-5"}) {
    dialog.inputAmount->SetText(amount);
    dialog.OnClickAppend();
    orders.Frame();
  }
  EXPECT_EQ(orders.Queue(), "3 Potions 1 Potions 1 Potions ");
  orders.furnace.queueItems.RemoveAt(2);
  orders.hero.animActionType = AnimActionType::AttackRightHand;
  dialog.inputAmount->SetText("2");
  dialog.OnClickAppend();
  orders.hero.animActionType = AnimActionType::None;
  orders.Frames(2);
  EXPECT_EQ(orders.Queue(), "3 Potions 1 Potions 2 Potions ") << "a blow only delays it";
  orders.Click("Arrow");
  EXPECT_EQ(dialog.inputAmount->GetText(), "") << "so many of another thing were meant";
  EXPECT_FALSE(orders.window.listEmptyObject->IsActive());
  orders.furnace.maxQueueSize = 3;
  orders.Frame();
  EXPECT_FALSE(dialog.buttonAppend->IsInteractable());
  EXPECT_EQ(orders.Says("Full"), "No room for more orders");

  UIItemCraftFormulas& formulas = *orders.window.uiFormulas;
  orders.arrow.category = "Weapon";
  formulas.filterCategories = {" weapon"};
  formulas.GenerateList();
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Arrow*"));
  formulas.filterCategories.clear();
  orders.Click("Supplies");
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Potion"));
  orders.window.ShowPlayerCraftingQueue();
  orders.Frame();
  EXPECT_FALSE(formulas.kinds->IsActive()) << "there is but one kind";
  EXPECT_EQ(orders.window.Source(), &orders.hero.Crafting());
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Letter"));
}

TEST(CraftingWindows, OfferFirstWhatCanBeMadeNow) {
  Orders orders;
  orders.arrows.itemCraft.craftRequirements = {{&orders.ruby, 9}};
  orders.window.Show(orders.furnace);
  orders.Frames(2);
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Potion", "Arrow"));

  auto& quest = orders.Make<Quest>("Archers");
  const auto oneMore = static_cast<int16_t>(orders.Carried(orders.arrow) + 1);
  quest.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&orders.arrow, oneMore}}};
  GameInstance::AddQuests({&quest});
  orders.hero.Quests().Add(CharacterQuest::Create(quest));
  orders.window.Show(orders.furnace);
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Arrow", "Potion")) << "a quest wants it";
  CharacterDataExtension::IncreaseItems(orders.hero, CharacterItem::Create(orders.arrow.DataId(), 1, 1));
  orders.window.Show(orders.furnace);
  EXPECT_THAT(orders.Listed<UIItemCraftFormula>("Formulas"), ElementsAre("Potion", "Arrow")) << "that will do";
}

TEST(CraftingWindows, CountDownTheFirstOrderAlone) {
  Orders orders;
  orders.Order(orders.arrows, 2);
  orders.Order(orders.potions, 1);
  orders.window.Show(orders.furnace);
  orders.Frames(2);
  EXPECT_EQ(orders.Entries().at(1)->uiItemCraft->Data().craftingItem, &orders.potion);
  const auto left = [&](size_t index) {
    const auto& text = *orders.Entries().at(index)->uiTextRemainsDuration;
    return text.gameObject->IsActive() ? text.GetText() : "";
  };
  EXPECT_EQ(left(0), "10");
  EXPECT_EQ(left(1), "");
  orders.Seconds(3);
  EXPECT_EQ(left(0), "7");
  orders.Seconds(7.5);  // until the first arrow is made
  EXPECT_THAT(left(0), testing::AnyOf("9", "10"));
  EXPECT_EQ(orders.Entries()[0]->uiTextAmount->GetText(), "1");

  // The next order begins with its own time after the first one is cancelled.
  orders.potions.craftDuration = 4;
  orders.furnace.queueItems.Set(1, {orders.hero.ObjectId(), orders.potions.DataId(), 1, 4});
  orders.furnace.queueItems.RemoveAt(0);
  orders.Frame();
  EXPECT_EQ(left(0), "4");
}

TEST(CraftingWindows, CancelTheOrderThatIsSeenAndNoOther) {
  Orders orders;
  orders.Order(orders.arrows, 1);
  orders.Order(orders.potions, 2);
  orders.Order(orders.arrows, 3);
  orders.Order(orders.potions, 4);
  orders.window.Show(orders.furnace);
  orders.Frames(2);
  orders.Choose(2);
  UICraftingQueueItem& dialog = *orders.window.uiDialog;
  ASSERT_TRUE(dialog.IsVisible());
  EXPECT_EQ(dialog.inputAmount->GetText(), "3");
  EXPECT_FALSE(dialog.uiTextRemainsDuration);

  orders.furnace.queueItems.RemoveAt(0);  // finished: the others move up
  orders.Frame();
  ASSERT_TRUE(dialog.IsVisible());
  EXPECT_EQ(dialog.IndexOfData(), 1);
  dialog.inputAmount->SetText("7");
  dialog.OnClickChange();
  orders.Frame();
  EXPECT_EQ(orders.Queue(), "2 Potions 7 Arrows 4 Potions ");
  const CraftingQueueItem chosen = dialog.Data();
  orders.hero.animActionType = AnimActionType::AttackRightHand;
  for (const size_t place : {0, 1}) {
    orders.Choose(place);
    for (int click = 0; click < 3; ++click) dialog.OnClickCancel();
  }
  orders.Frames(2);
  EXPECT_EQ(orders.Queue(), "2 Potions 7 Arrows 4 Potions ") << "after the blow";
  orders.hero.animActionType = AnimActionType::None;
  orders.Frames(9);
  EXPECT_EQ(orders.Queue(), "4 Potions ");
  EXPECT_EQ(chosen.amount, 7);
  EXPECT_FALSE(dialog.IsVisible());

  orders.furnace.queueItems.Add({77, orders.arrows.DataId(), 1, 10});  // another player's order
  orders.Choose(1);
  EXPECT_FALSE(orders.Get<engine::Button>("Cancel").IsInteractable());
  engine::Destroy(*orders.furnace.gameObject);
  orders.Frames(2);
  EXPECT_FALSE(orders.window.IsVisible());
}
