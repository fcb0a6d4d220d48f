// Crafting.
#include "engine/view/Camera.h"
#include "tests/play/Career.h"
#include "ui/items/UIItemCraftFormulas.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

constexpr Vector3 BEYOND_THE_VILLAGE{25, 0, 13};  // one may build there

// A fire, to have done it once.
void Career::BuildOnce() {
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
    if (Sees("Bag", 0)) Key(KeyCode::I);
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

// With a pickaxe, out of the veins that are nearest. After a fight, the hero holds a weapon again.
bool Career::Dig(const char* vein, const char* ore, int amount) {
  const auto holdsPickaxe = [&] {
    return game.Run([&] { return Hero().EquipWeapons()->rightHand->GetItem()->Id() == "Pickaxe"; });
  };
  for (int tries = 0; tries < 3 && Count(ore) < amount && !Hero().IsDead(); ++tries) {
    if (!holdsPickaxe() && Count("Pickaxe") == 0 && !BuyFrom("Willowmere", "Bram the Smith", "Pickaxe", 1)) break;
    if (!holdsPickaxe() && !Wear("Pickaxe")) break;
    TryToHarvest(vein, ore, amount);
    Say(Str("has dug ", Count(ore), " ", ore));
  }
  WearBetter();
  return Count(ore) >= amount;
}

bool Career::SmeltGold(int ingots) {
  const int ore = 2 * (ingots - Count("GoldIngot")), before = Count("GoldOre") + Count("IronOre") + Count("Stone");
  const auto furnace = [&] {
    return Nearest<BuildingEntity>([&](const BuildingEntity& each) { return each.EntityTitle() == "Furnace"; });
  };
  if (!Travel("Willowmere")) return false;
  if (Count("GoldOre") < ore && !Collect("GoldOre", ore))
    return Count("GoldOre") + Count("IronOre") + Count("Stone") > before;
  if (!Dig("Iron Vein (pickaxe)", "IronOre", ore) || (!furnace() && !Dig("Rock (pickaxe)", "Stone", 20)))
    return Count("IronOre") + Count("Stone") > before;
  if (!furnace()) {
    if (!BuyFrom("Willowmere", "Bram the Smith", "IronIngot", 2) || !TryToGo(BEYOND_THE_VILLAGE, 2) ||
        !Build("Furnace"))
      return false;
    Note("builds a furnace");
  }
  // By a click: the key would open whatever is nearest, such as a campfire.
  const Vector3 place = furnace()->transform->Position();
  if (!TryToGo(place, 4)) return false;
  ClickOn(place + Vector3{0, 1, 0});
  if (!Sees("Recipes")) Say("can't open his furnace: " + Screen());
  else if (EntryOf<UIItemCraftFormulas>("GoldIngot")) {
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
