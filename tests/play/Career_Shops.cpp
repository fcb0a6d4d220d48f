// Buying, selling and repairs.
#include "character/CharacterQuest.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "tests/play/Career.h"
#include "ui/hud/UINpcSellItem.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

bool Career::NeedsSupplies() {
  const bool hasNothingToShoot = className_ == "Ranger" && Count("WoodenArrow") < 10;
  if (Now() - shoppedAt_ < (hasNothingToShoot ? 30 : 240)) return false;
  if (Now() - shoppedAt_ > 480 && NextRefinement().item) return true;  // there is gold to spend
  return game.Run([&] {
    const EquipWeaponsPtr hands = Hero().EquipWeapons();
    const bool isBlunt = hands->rightHand->durability < 0.3f * hands->rightHand->GetMaxDurability();
    const bool isFull = std::ranges::count_if(Hero().NonEquipItems().Items(),
                                              [](const CharacterItemPtr& item) { return NotEmptySlot(item); }) > 33;
    const bool lacksPotions = Count("RedPotion") + 2 * Count("GreatRedPotion") < 4 && Hero().Gold() > 60;
    const bool lacksArrows = className_ == "Ranger" && Count("WoodenArrow") < 50;
    const CharacterDataCache& totals = Hero().Caches();
    const bool isLaden = totals.totalItemWeight > 0.85f * totals.limitItemWeight;
    return isBlunt || isFull || isLaden || lacksPotions || lacksArrows;
  });
}

void Career::GoShopping() {
  doing_ = "shopping";
  shoppedAt_ = Now();
  GoHome();
  const int before = Hero().Gold();
  if (TryToTalkTo("Pip") && Ask("Show me your wares.")) {
    Key(KeyCode::I);
    SellAllBut("Stone", 25);
    SellAllBut("IronOre", 10);
    SellJunk();
    Leave();
  }
  const int sold = Hero().Gold() - before;
  if (TryToTalkTo("Bram the Smith") && Ask("Mend it, please.")) {
    TryToClick("Yes, please.", 0.5);
    if (Ask("Repair everything") && Sees("Repair", 0.5)) TryToPress("ButtonRepair");
    Wait(0.3);
  }
  Leave();
  Say(Str("sold for ", sold, ", mended for ", before + sold - Hero().Gold()));
  if (className_ == "Ranger" && Count("WoodenArrow") < 150)
    BuyFrom("Willowmere", "Pip", "WoodenArrow", std::min(300, 100 + Hero().Gold() / 4));
  const int potions = std::min(20 - Count("RedPotion"), Hero().Gold() / 3 / 12);
  if (potions > 0) BuyFrom("Willowmere", "Pip", "RedPotion", Count("RedPotion") + potions);
  if (className_ == "Mage" && Count("BluePotion") < 10 && Hero().Gold() > 60)
    BuyFrom("Willowmere", "Pip", "BluePotion", Count("BluePotion") + 5);
  if (Count("HomewardScroll") < 2 && Hero().Gold() > 100)
    BuyFrom("Willowmere", "Pip", "HomewardScroll", Count("HomewardScroll") + 2);
  if (Hero().Level() > 8 && SpareGold() > 700 && Count("GreatRedPotion") < 8)
    BuyFrom("Willowmere", "Pip", "GreatRedPotion", std::min(10, SpareGold() / 200));
  BuyBetter();
  WearBetter();
  SetGems();
  Refine();
}

// So many that others are left.
void Career::SellAllBut(const char* item, int kept) {
  const int amount = Count(item) - kept;
  if (amount <= 0) return;
  Choose(item);
  if (!TryToClick("Sell", 1) || !Sees("Okay", 1)) return;
  game.hand.Type(Str(amount));
  TryToClick("Okay");
}

// All that neither a quest nor the hero needs.
void Career::SellJunk() {
  const std::set<std::string> kept{
      "RedPotion", "GreatRedPotion", "BluePotion", "GreenPotion",    "WoodenArrow", "HomewardScroll", "GoldOre",
      "GoldIngot", "GiantsElixir",   "GolemCore",  "StoneskinTonic", "Pickaxe",     "CampfireKit",    "Bread",
      "Water",     "LanternBrew",    "OldBone",    "Ruby",           "Topaz",       "Emerald",        "Sapphire"};
  std::set<std::string> junk;
  game.Run([&] {
    for (const CharacterItemPtr& item : Hero().NonEquipItems().Items())
      if (item && item->dataId && !kept.contains(item->GetItem()->Id()) && Gain(item) <= 0 &&
          item->GetItem()->sellPrice > 0)
        junk.insert(item->GetItem()->Id());
    for (const CharacterQuestPtr& quest : Hero().Quests().Items())
      for (const QuestTask& task : quest->GetQuest()->tasks)
        if (!quest->isComplete && task.taskType == QuestTaskType::CollectItem) {
          junk.erase(task.itemAmount.item->Id());
          if (task.itemAmount.item->Id() == "GoldIngot") junk.erase("Stone"), junk.erase("IronOre");
        }
    if (const ItemCraft* wish = NextWish().craft)
      for (const ItemAmount& each : wish->craftRequirements) junk.erase(each.item->Id());
  });
  if (junk.empty()) return;
  if (!TryToClick("Sell many")) return;
  for (const std::string& item : junk)
    if (EntryOf(item.c_str())) Choose(item.c_str());
  TryToPress("Do");
  Wait(0.5);
}

bool Career::Buy(const std::string& item, int amount) {
  const engine::GameObject* ware = game.Run([&]() -> const engine::GameObject* {
    for (const auto* each : game.scenes.FindAll<UINpcSellItem>())
      if (each->Data().item && each->Data().item->Id() == item) return each->gameObject;
    return nullptr;
  });
  if (!ware) return false;
  const int before = Count(item.c_str());
  BringIntoView(*ware);
  game.hand.Click(Hand::MiddleOf(*ware));
  Wait(0.2);
  TryToClick("Buy");
  if (Sees("Okay", 0.3)) {
    game.hand.Type(Str(amount));
    TryToClick("Okay");
  }
  Until([&] { return Count(item.c_str()) > before; }, 2);
  if (Count(item.c_str()) == before) {
    std::string bag;
    game.Run([&] {
      for (const CharacterItemPtr& each : Hero().NonEquipItems().Items())
        if (NotEmptySlot(each)) bag += Str(" ", each->amount, " ", each->GetItem()->Id());
      bag += Str(", ", Hero().Caches().totalItemWeight, " of ", Hero().Caches().limitItemWeight);
    });
    Say("couldn't buy " + item + ", has" + bag);
  }
  return Count(item.c_str()) > before;
}

// Until the bag has so many.
bool Career::BuyFrom(const std::string& map, const std::string& person, const std::string& item, int amount) {
  if (!Travel(map)) return false;
  for (int times = 0; times < 4 && Count(item.c_str()) < amount; ++times) {
    const char* question = person == "Pip"              ? "Show me your wares."
                           : person == "Bram the Smith" ? "Show me your work."
                                                        : "What do you sell?";
    if (!TryToTalkTo(person) || !Ask(question)) break;
    const bool bought = Buy(item, amount - Count(item.c_str()));
    Leave();
    if (!bought) break;
  }
  return Count(item.c_str()) >= amount;
}

// What costs little for the hero: the weapon first, then the armour.
Career::Refinement Career::NextRefinement() {
  constexpr int DEAR = 3;  // so many times its price must be left
  std::vector<CharacterItemPtr> worn = Hero().EquipItems().Items();
  worn.insert(worn.begin(), Hero().EquipWeapons()->rightHand);
  for (const CharacterItemPtr& each : worn) {
    const BaseItem* item = NotEmptySlot(each) ? each->GetItem() : nullptr;
    if (!item || !item->itemRefine || each->level > REFINEMENTS) continue;
    const ItemRefineLevel& next = item->itemRefine->levels[static_cast<size_t>(each->level - 1)];
    if (SpareGold() >= DEAR * next.requireGold) return {item, &next};
  }
  return {};
}

void Career::Refine() {
  for (int times = 0; times < 10 && !Hero().IsDead(); ++times) {
    const auto [item, next] = NextRefinement();
    if (!item) return;
    for (const ItemAmount& each : next->requireItems)
      if (Count(each.item->Id().c_str()) < each.amount &&
          !BuyFrom("Willowmere", "Bram the Smith", each.item->Id(), each.amount))
        return;
    if (!TryToTalkTo("Bram the Smith") || !Ask("Make it stronger.") || !Ask("Yes, please.")) return Leave();
    const engine::GameObject* worn = Worn(item);
    if (worn) game.hand.Click(Hand::MiddleOf(*worn));
    const int gold = Hero().Gold();
    if (worn) TryToPress("ButtonRefine");
    Until([&] { return Hero().Gold() < gold; }, 2);
    Leave();
    Say(Str("refined ", item->Id(), " for ", gold - Hero().Gold()));
    if (Hero().Gold() == gold) return;
  }
}

// The best thing that the hero can pay for and wear, of all shops in the village.
void Career::BuyBetter() {
  struct Shop {
    const char *person, *question, *dialog;
  };
  constexpr Shop SHOPS[] = {{"Bram the Smith", "Show me your work.", "BramShop"},
                            {"Pip", "Show me your wares.", "PipShop"},
                            {"Pip", "Anything to wear?", "PipClothes"}};
  for (int things = 0; things < 6; ++things) {
    const Shop* best = nullptr;
    std::string item;
    game.Run([&] {
      float most = 0;
      for (const Shop& shop : SHOPS)
        for (const NpcSellItem& ware :
             engine::App::Current().assets.Load<NpcDialog>(Str("data/dialogs/", shop.dialog))->sellItems) {
          if (ware.sellPrice <= 0 || ware.sellPrice * 10 > SpareGold() * 9) continue;
          const float gain =
              Gain(CharacterItem::Create(*ware.item)) * (ware.item->ItemType() == ItemType::Weapon ? 100 : 1);
          if (gain > most) most = gain, best = &shop, item = ware.item->Id();
        }
    });
    if (!best || !TryToTalkTo(best->person) || !Ask(best->question)) break;
    const bool bought = Buy(item, 1);
    Leave();
    if (!bought) break;
    Say("bought " + item);
    WearBetter();
  }
}
