// The way to people, and what he has to do with them: quests, shops and the smith.
#include "character/CharacterDataExtension.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/Placements.h"
#include "engine/view/Camera.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "tests/play/Career.h"
#include "tests/play/Valley.h"
#include "ui/hud/UINpcSellItem.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "ui/items/UIEquipItems.h"
#include "ui/items/UIItemCraftFormulas.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/WarpPortalEntity.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

// ---------------------------------------------------------------- who has which quest

void Career::LearnErrands() {
  game.Run([&] {
    for (const Npcs& map : GameInstance::Singleton()->npcDatabase->maps)
      for (const Npc& npc : map.npcs)
        if (const auto* talk = engine::Cast<NpcDialog>(npc.startDialog))
          for (const NpcDialogMenu& menu : talk->menus)
            if (const auto* next = engine::Cast<NpcDialog>(menu.dialog); next && next->type == NpcDialogType::Quest)
              errands_.push_back({map.mapInfo->Id(), npc.entityPrefab->EntityTitle(), menu.Title(), next->quest});
  });
}

// He can take the quest, or tell that it is done.
bool Career::HasErrand(const Errand& errand) {
  if (failures_["errand " + errand.quest->Id()] > 2) return false;
  return game.Run([&] {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), errand.quest->DataId());
    const CharacterQuestPtr record = index < 0 ? nullptr : Hero().Quests()[index];
    if (record && !record->isComplete) return record->IsAllTasksDone(Hero());
    if (!errand.quest->CanReceiveQuest(Hero())) return false;
    // Again only when nothing else is left to do, and as long as it brings something.
    return !seen_.contains("quest " + errand.quest->Id()) ||
           (errand.quest->canRepeat && !HasQuestToDo() && CanDo(*errand.quest) &&
            errand.quest->rewardExp * 15 > CharacterDataExtension::GetNextLevelExp(Hero()));
  });
}

bool Career::IsUnderWay(const Quest& quest) {
  return game.Run([&] {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), quest.DataId());
    return index >= 0 && !Hero().Quests()[index]->isComplete;
  });
}

bool Career::RunErrands() {
  const std::string here = HomeFriends::PlaceOf(game);
  const Errand* next = nullptr;
  for (const Errand& each : errands_) {
    if (!HasErrand(each)) continue;
    if (!next || (each.map == here && next->map != here)) next = &each;
  }
  if (!next) return false;
  doing_ = "errands";
  const Errand errand = *next;
  const bool isTaken = IsUnderWay(*errand.quest);
  const bool came = errand.map == here ? (errand.map != "Willowmere" || (GoHome(), true)) : Travel(errand.map);
  if (!came || !TryToTalkTo(errand.person) || !Ask(errand.words) || !Ask(isTaken ? "It is done." : "I'll do it.")) {
    if (!Hero().IsDead()) {
      ++failures_["errand " + errand.quest->Id()];
      Say("couldn't talk to " + errand.person + " about " + errand.quest->Id() + ": " + Screen().substr(0, 600));
    }
    Leave();
    return true;
  }
  if (isTaken) {
    if (Sees("I'll take this", 0.7)) TakeReward(*errand.quest);
    const bool isDone = Until([&] { return !IsUnderWay(*errand.quest); }, 1);
    Say((isDone ? "done: " : "isn't rid of ") + errand.quest->Id() + (isDone ? "" : Screen()));
    if (!isDone) GoShopping();  // his bag is full
  } else {
    Note("quest " + errand.quest->Id());
  }
  Leave();
  return true;
}

// What he can wear best, or else the first.
void Career::TakeReward(const Quest& quest) {
  const std::string item = game.Run([&] {
    const ItemAmount* best = &quest.selectableRewardItems.front();
    float gain = 0;
    for (const ItemAmount& each : quest.selectableRewardItems)
      if (const float more = Gain(CharacterItem::Create(*each.item)); more > gain) gain = more, best = &each;
    return best->item->Id();
  });
  Choose<UIQuestRewardItemSelection>(item.c_str());
  TryToClick("I'll take this");
}

bool Career::Ask(const std::string& words) { return TryToClick(words, 1); }

void Career::Leave() {
  for (int windows = 0; windows < 5; ++windows) {
    if (!game.Run([&] { return game.scenes.FindByName("Close") || game.scenes.FindByName("NpcDialog"); })) return;
    Key(KeyCode::Escape);
  }
}

// ---------------------------------------------------------------- ways

void Career::GoHome() {
  constexpr float FAR = 60;
  if (HomeFriends::PlaceOf(game) == "Willowmere" && Away({}) < FAR) return;
  if (Count("HomewardScroll") > 0) {
    const std::string before = HomeFriends::PlaceOf(game);
    With(KeyCode::I, [&] {
      Choose("HomewardScroll");
      TryToClick("Use", 1);
    });
    if (Until([&] { return HomeFriends::HeroOf(game) && Away({}) < 20 && HomeFriends::PlaceOf(game) == "Willowmere"; },
              8)) {
      Wait(1);
      return;
    }
    Say("the scroll doesn't work");
  }
  if (HomeFriends::PlaceOf(game) != "Willowmere") Travel("Willowmere");
  else Ride({0, 0, 3}, 8);
}

bool Career::IsRiding() {
  return HomeFriends::HeroOf(game) && game.Run([&] { return Hero().PassengingVehicleEntity() != nullptr; });
}
bool Career::Ride(const Vector3& place, float near) {
  constexpr float WORTH_IT = 45;
  const auto hotkey = game.Run([&] {
    for (const CharacterHotkeyPtr& each : Hero().Hotkeys().Items())
      if (each->type == HotkeyType::Skill && each->relateId == "WhistleForHorse") return std::stoi(each->hotkeyId);
    return 0;
  });
  if (hotkey && Away(place) > WORTH_IT && !IsRiding()) {
    Key(static_cast<KeyCode>(static_cast<int>(KeyCode::Alpha0) + hotkey));
    if (Until([&] { return IsRiding(); }, 3)) Note("rides");
  }
  const bool came = TryToGo(place, near);
  if (HomeFriends::HeroOf(game) && !Hero().IsDead() && IsRiding()) {
    Key(KeyCode::X);
    Until([&] { return !IsRiding(); }, 2);
  }
  return came;
}

bool Career::Travel(const std::string& map) {
  const auto here = [&] { return HomeFriends::PlaceOf(game); };
  for (int gates = 0; gates < 6 && here() != map && !Hero().IsDead(); ++gates) {
    const std::string from = here(), to = from == "Willowmere" ? map : "Willowmere";
    const auto gate = game.Run([&] {
      for (const WarpPortals& each : GameInstance::Singleton()->warpPortalDatabase->maps)
        for (const WarpPortal& portal : each.warpPortals)
          if (each.mapInfo->Id() == from && portal.warpToMapInfo->Id() == to) return portal.position;
      return Vector3{};
    });
    const auto isThere = [&] { return here() == to && HomeFriends::HeroOf(game); };
    const bool isAtGate = Ride(gate, 2);
    if (isAtGate && !Until(isThere, 1) && HomeFriends::HeroOf(game)) Key(KeyCode::E);
    if (isAtGate || !HomeFriends::HeroOf(game)) Until(isThere, 15);
    Wait(1);
  }
  if (here() == map) Note("place " + map);
  return here() == map;
}

// ---------------------------------------------------------------- shops

bool Career::NeedsSupplies() {
  const bool hasNothingToShoot = className_ == "Ranger" && Count("WoodenArrow") < 10;
  if (Now() - shoppedAt_ < (hasNothingToShoot ? 30 : 240)) return false;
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
  if (className_ == "Ranger" && Count("WoodenArrow") < 150) BuyFrom("Willowmere", "Pip", "WoodenArrow", 100);
  const int potions = std::min(20 - Count("RedPotion"), Hero().Gold() / 3 / 12);
  if (potions > 0) BuyFrom("Willowmere", "Pip", "RedPotion", Count("RedPotion") + potions);
  if (className_ == "Mage" && Count("BluePotion") < 10 && Hero().Gold() > 60)
    BuyFrom("Willowmere", "Pip", "BluePotion", Count("BluePotion") + 5);
  if (Count("HomewardScroll") < 2 && Hero().Gold() > 100)
    BuyFrom("Willowmere", "Pip", "HomewardScroll", Count("HomewardScroll") + 2);
  if (Hero().Level() > 8 && Hero().Gold() > 700 && Count("GreatRedPotion") < 8)
    BuyFrom("Willowmere", "Pip", "GreatRedPotion", std::min(10, Hero().Gold() / 200));
  BuyBetter();
  WearBetter();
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

// All that neither a quest nor he himself will want.
void Career::SellJunk() {
  const std::set<std::string> kept{"RedPotion",    "GreatRedPotion", "BluePotion",     "GreenPotion", "WoodenArrow",
                                   "FrostArrow",   "HomewardScroll", "HorseWhistle",   "GoldOre",     "GoldIngot",
                                   "GiantsElixir", "GolemCore",      "StoneskinTonic", "Pickaxe",     "Hatchet",
                                   "CampfireKit",  "Bread",          "Water",          "LanternBrew", "OldBone"};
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

// Until he has so many.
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

void Career::Refine() {
  constexpr int16_t TIMES = 3;  // the fourth may make it worse
  constexpr int DEAR = 3;       // he keeps so much more gold than it takes
  while (!Hero().IsDead()) {
    const CharacterItemPtr weapon = Hero().EquipWeapons()->rightHand;
    const BaseItem* item = weapon->GetItem();
    if (!item || !item->itemRefine || weapon->level > TIMES) return;
    const ItemRefineLevel& next = item->itemRefine->levels[static_cast<size_t>(weapon->level - 1)];
    if (Hero().Gold() < DEAR * next.requireGold) return;
    for (const ItemAmount& each : next.requireItems)
      if (Count(each.item->Id().c_str()) < each.amount &&
          (each.item->Id() != "IronIngot" || !BuyFrom("Willowmere", "Bram the Smith", "IronIngot", each.amount)))
        return;
    if (!TryToTalkTo("Bram the Smith") || !Ask("Make it stronger.") || !Ask("Yes, please.")) return Leave();
    const engine::GameObject* worn = game.Run([&]() -> const engine::GameObject* {
      for (const auto* panel : game.scenes.FindAll<UIEquipItems>())
        for (const auto* slot : panel->gameObject->GetComponentsInChildren<UICharacterItem>())
          if (slot->Item() == item) return slot->gameObject;
      return nullptr;
    });
    if (worn) game.hand.Click(Hand::MiddleOf(*worn));
    const int gold = Hero().Gold();
    if (worn && TryToClick("Refine", 1)) TryToPress("ButtonRefine");
    Until([&] { return Hero().Gold() < gold; }, 2);
    Leave();
    Say(Str("refined ", item->Id(), " to ", Hero().EquipWeapons()->rightHand->level - 1, " for ",
            gold - Hero().Gold()));
    if (Hero().Gold() == gold) return;
  }
}

// A fire, to have done it once.
void Career::BuildOnce() {
  constexpr Vector3 BEYOND_THE_VILLAGE{26, 0, 12};
  hasBuilt_ = true;
  doing_ = "building";
  TryToGather("Branches", "Wood", 5);
  if (TryToGo(BEYOND_THE_VILLAGE, 2) && Build("CampfireKit")) Note("builds a fire");
}

bool Career::Make(const char* item) {
  const int before = Count(item);
  With(KeyCode::B, [&] {
    if (!EntryOf<UIItemCraftFormulas>(item)) return;
    Choose<UIItemCraftFormulas>(item);
    TryToPress("Order");
    Until([&] { return Count(item) > before; }, 10);
  });
  if (Count(item) == before) Say(Str("couldn't make ", item, ": ", Screen()));
  return Count(item) > before;
}

bool Career::Build(const char* item) {
  if (Count(item) == 0 && !Make(item)) return false;
  for (const Vector3& aside : {Vector3{3, 0, 0}, Vector3{0, 0, 3.5f}, Vector3{-3, 0, 0}, Vector3{0, 0, -3.5f}}) {
    Key(KeyCode::I);
    Choose(item);
    TryToClick("Use", 1);
    Key(KeyCode::I);
    const Vector3 place = Hero().transform->Position() + aside;
    game.hand.Click(game.Run([&] { return Camera().WorldToScreenPoint(place).XY(); }));
    if (TryToClick("Build here", 1) && Until([&] { return Count(item) == 0; }, 2)) return true;
    Leave();
  }
  Say(Str("couldn't build ", item, ": ", Screen()));
  return false;
}

bool Career::TieKits(int amount) {
  GoHome();
  while (Count("CampfireKit") < amount)
    if (!TryToGather("Branches", "Wood", 5) || !Make("CampfireKit")) return false;
  return true;
}

// With a pickaxe, out of the veins that are nearest.
bool Career::Dig(const char* vein, const char* ore, int amount) {
  if (Count(ore) >= amount) return true;
  const std::string held = game.Run([&] { return Hero().EquipWeapons()->rightHand->GetItem()->Id(); });
  if (held != "Pickaxe" && Count("Pickaxe") == 0 && !BuyFrom("Willowmere", "Bram the Smith", "Pickaxe", 1))
    return false;
  if (held != "Pickaxe" && !Wear("Pickaxe")) return false;
  const bool hasDug = TryToHarvest(vein, ore, amount);
  Say(Str("has dug ", Count(ore), " ", ore));
  WearBetter();
  return hasDug;
}

bool Career::SmeltGold(int ingots) {
  constexpr Vector3 QUARRY{7, 0, 110}, BEYOND_THE_VILLAGE{24, 0, 14};
  const int ore = 2 * (ingots - Count("GoldIngot")), before = Count("GoldOre") + Count("IronOre") + Count("Stone");
  const auto furnace = [&] {
    return Nearest<BuildingEntity>([&](const BuildingEntity& each) { return each.EntityTitle() == "Furnace"; });
  };
  if (!Travel("Willowmere")) return false;
  if (Count("GoldOre") < ore && (!Ride(QUARRY, 6) || !Dig("Gold Vein (pickaxe)", "GoldOre", ore)))
    return Count("GoldOre") + Count("IronOre") + Count("Stone") > before;
  if (!Dig("Iron Vein (pickaxe)", "IronOre", ore) || (!furnace() && !Dig("Rock (pickaxe)", "Stone", 20)))
    return Count("IronOre") + Count("Stone") > before;
  if (!furnace()) {
    if (!BuyFrom("Willowmere", "Bram the Smith", "IronIngot", 2) || !TryToGo(BEYOND_THE_VILLAGE, 2) ||
        !Build("Furnace"))
      return false;
    Note("builds a furnace");
  }
  if (!TryToGo(furnace()->transform->Position(), 3)) return false;
  Key(KeyCode::E);
  Wait(0.5);
  if (EntryOf<UIItemCraftFormulas>("GoldIngot")) {
    Choose<UIItemCraftFormulas>("GoldIngot");
    TryToPress("HowMany");
    game.hand.Type(Str(ore / 2));
    TryToPress("Order");
    Until([&] { return Count("GoldIngot") >= ingots; }, 40);
  }
  if (Count("GoldIngot") < ingots) Say("couldn't smelt: " + Screen());
  Leave();
  return Count("GoldIngot") >= ingots;
}

// The best thing that he can pay for and wear, of all shops in the village.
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
          if (ware.sellPrice <= 0 || ware.sellPrice * 10 > Hero().Gold() * 9) continue;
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
