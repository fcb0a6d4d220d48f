// The way to people, and their quests.
#include "character/CharacterDataExtension.h"
#include "character/CharacterQuest.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/Placements.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "tests/play/Career.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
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

bool Career::HasErrand(const Errand& errand) {
  if (failures_["errand " + errand.quest->Id()] > 2) return false;
  return game.Run([&] {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), errand.quest->DataId());
    const CharacterQuestPtr record = index < 0 ? nullptr : Hero().Quests()[index];
    if (record && !record->isComplete) return record->IsAllTasksDone(Hero());
    if (!errand.quest->CanReceiveQuest(Hero())) return false;
    // Again only when nothing else is left to do, and as long as it brings something.
    return !seen_.contains("quest " + errand.quest->Id()) ||
           (errand.quest->canRepeat && QuestsToDo().empty() && CanDo(*errand.quest) &&
            errand.quest->rewardExp * 15 > CharacterDataExtension::GetNextLevelExp(Hero()));
  });
}

bool Career::IsUnderWay(const Quest& quest) {
  return game.Run([&] {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), quest.DataId());
    return index >= 0 && !Hero().Quests()[index]->isComplete;
  });
}

bool Career::IsDone(const Quest& quest) {
  return game.Run([&] {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), quest.DataId());
    return index >= 0 && Hero().Quests()[index]->isComplete;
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
    if (!isDone) GoShopping();  // the bag is full
  } else {
    Note("quest " + errand.quest->Id());
  }
  Leave();
  return true;
}

// The best that can be worn, or else the first.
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
