// What the hero saves for in the last third of the way: what Bram makes for heroes, and gems to put into it.
#include "character/CharacterQuest.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "tests/play/Career.h"
#include "tests/play/Valley.h"
#include "ui/items/UIEnhanceSocketItem.h"
#include "ui/items/UIEquipItems.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

Career::Wish Career::NextWish() {
  constexpr int LEVEL = 14;  // Bram speaks of it from then on
  if (Hero().Level() < LEVEL) return {};
  return game.Run([&]() -> Wish {
    for (const NpcDialogMenu& menu : engine::App::Current().assets.Load<NpcDialog>("data/dialogs/BramSongs")->menus)
      if (const auto* next = engine::Cast<NpcDialog>(menu.dialog); next && next->type == NpcDialogType::CraftItem)
        if (Gain(CharacterItem::Create(*next->itemCraft.craftingItem)) > 0) return {menu.Title(), &next->itemCraft};
    return {};
  });
}

int Career::SpareGold() {
  const ItemCraft* wish = NextWish().craft;
  return Hero().Gold() - (wish ? wish->requireGold : 0);
}

// The NPC with a quest for hunting what drops this, if there is one.
const Quest* Career::HuntFor(const BaseItem& item) {
  const Source* source = SourceOf(item.Id());
  if (!source || source->way != Source::Hunted) return nullptr;
  for (const Errand& each : errands_)
    if (!each.quest->canRepeat && !IsDone(*each.quest))
      for (const QuestTask& task : each.quest->tasks)
        if (task.taskType == QuestTaskType::KillMonster && task.monsterCharacterAmount.monster->Id() == source->what)
          return each.quest;
  return nullptr;
}

bool Career::FulfilWish() {
  constexpr int POTIONS = 100;  // gold that is kept for them
  const Wish wish = NextWish();
  if (!wish.craft || SpareGold() < POTIONS) return false;
  const std::string item = wish.craft->craftingItem->Id();
  if (failures_["wish " + item] > 3) return false;
  for (const ItemAmount& each : wish.craft->craftRequirements) {
    const Quest* hunt = Count(each.item->Id().c_str()) < each.amount ? HuntFor(*each.item) : nullptr;
    if (!hunt) continue;
    for (const CharacterQuestPtr& quest : QuestsToDo())
      if (quest->GetQuest() == hunt) return Do(*quest);
    return false;
  }
  doing_ = "wishes";
  Note("wants " + item);
  for (const ItemAmount& each : wish.craft->craftRequirements) {
    if (Count(each.item->Id().c_str()) >= each.amount) continue;
    if (!Collect(each.item->Id(), each.amount) && !Hero().IsDead()) {
      ++failures_["wish " + item];
      Say("got no " + each.item->Id());
    }
    return true;
  }
  GoHome();
  const bool isMade = TryToTalkTo("Bram the Smith") && Ask("I want something that songs are sung about.") &&
                      Ask(wish.words) && Ask("Yes, please.") && Until([&] { return Count(item.c_str()) > 0; }, 2);
  if (isMade) Note("has " + item + " made");
  else ++failures_["wish " + item], Say("can't have it made: " + Screen());
  Leave();
  return true;
}

const engine::GameObject* Career::Worn(const BaseItem* item) {
  return game.Run([&]() -> const engine::GameObject* {
    for (const auto* panel : game.scenes.FindAll<UIEquipItems>())
      for (const auto* slot : panel->gameObject->GetComponentsInChildren<UICharacterItem>())
        if (slot->Item() == item) return slot->gameObject;
    return nullptr;
  });
}

// Those that were found, and then those that cost less than half of the gold: fire for the weapon, health for the
// armour.
void Career::SetGems() {
  constexpr int PRICE = 400;
  constexpr const char* GEMS[] = {"Ruby", "Topaz", "Emerald", "Sapphire"};
  for (int times = 0; times < 4; ++times) {
    const BaseItem* item = game.Run([&]() -> const BaseItem* {
      std::vector<CharacterItemPtr> worn = Hero().EquipItems().Items();
      worn.insert(worn.begin(), Hero().EquipWeapons()->rightHand);
      for (const CharacterItemPtr& each : worn)
        if (NotEmptySlot(each) &&
            each->GetEquipmentItem()->MaxSocket() > std::ranges::count_if(each->sockets, std::identity()))
          return each->GetItem();
      return nullptr;
    });
    if (!item || failures_["gem for " + item->Id()] > 1) return;
    const auto* found = std::ranges::find_if(GEMS, [&](const char* each) { return Count(each) > 0; });
    const char* gem = found != std::end(GEMS) ? *found : item->ItemType() == ItemType::Weapon ? "Ruby" : "Emerald";
    if (Count(gem) == 0 && (SpareGold() < 2 * PRICE || !BuyFrom("Willowmere", "Pip", gem, 1))) return;
    const int before = Count(gem);
    With(KeyCode::I, [&] {
      const engine::GameObject* worn = Worn(item);
      if (!worn) return;
      game.hand.Click(Hand::MiddleOf(*worn));
      if (!TryToClick("Sockets", 1) || !Sees("Put in", 1)) return;
      const engine::GameObject* stone = game.Run([&]() -> const engine::GameObject* {
        for (const auto* each : game.Get<UIEnhanceSocketItem>()
                                    .uiSocketEnhancerItems->uiContainer->GetComponentsInChildren<UICharacterItem>())
          if (each->Item() && each->Item()->Id() == gem) return each->gameObject;
        return nullptr;
      });
      if (stone) game.hand.Click(Hand::MiddleOf(*stone)), Wait(0.2);
      TryToClick("Put in");
      Until([&] { return Count(gem) < before; }, 2);
    });
    Leave();
    if (Count(gem) < before) Note(Str("puts gems into ", item->Id()));
    else ++failures_["gem for " + item->Id()], Say(Str("can't put in a ", gem, ": ", Screen()));
  }
}
