#include "tests/play/Career.h"

#include <iostream>

#include "character/CharacterDataExtension.h"
#include "character/CharacterQuest.h"
#include "character/PlayerCharacterDataExtension.h"
#include "engine/ui/Button.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "tests/play/Valley.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

namespace {

// How each class spends its points. Skills: what comes first is learned first.
struct Plan {
  const char *attribute, *weaponType;
  std::vector<const char*> skills;
};
const std::map<std::string, Plan> PLANS{
    {"Warrior",
     {"Strength",
      "Sword",
      {"WhistleForHorse", "TheLastWord", "TableTurner", "MightyCleave", "ShieldBash", "StoneSkin", "BattleSong"}}},
    {"Ranger",
     {"Agility",
      "Bow",
      {"WhistleForHorse", "OneForEverybody", "ArrowWeather", "SureShot", "NettleArrow", "EagleEye", "CallWolf",
       "FleetFeet"}}},
    {"Mage",
     {"Wisdom",
      "Staff",
      {"WhistleForHorse", "ThunderParty", "HotWeather", "Fireball", "LightningBolt", "KindLight", "Snowfall",
       "EmberCloak", "QuietGarden"}}}};

}  // namespace

Career::Career(HomeFriends& friends, std::string className) : GamePlayer(friends), className_(std::move(className)) {}

void Career::Begin() {
  game.Click("Single player");
  game.Click("New hero");
  game.Click(className_);
  game.hand.Click("Name");
  game.hand.Type(className_);
  game.Click("Create");
  game.Frames(2);
  GoOn();
}
void Career::GoOn() {
  Play();
  countedAt_ = Now();
  LearnErrands();
}

void Career::Join(Career& host) {
  game.Click("Join a friend");
  HomeFriends::Hear(game, host.game);
  Click(host.className_);
  TryToPress("ButtonJoin");
  GoOn();
}

// ---------------------------------------------------------------- what is recorded

void Career::Say(const std::string& words) {
  const Vector3 here = Hero().transform->Position();
  std::cout << Str(className_, " ", Hero().Level(), " at ", static_cast<int>(Now() / 60), " min, ", Hero().Gold(),
                   " gold, ", HomeFriends::PlaceOf(game), " ", static_cast<int>(here.x), " ", static_cast<int>(here.z),
                   ": ", words)
            << std::endl;
}
void Career::Note(const std::string& news) {
  if (!seen_.insert(news).second) return;
  Today().news.push_back(news);
  Say("new: " + news);
}
void Career::CountTime() {
  const double passed = Now() - std::exchange(countedAt_, Now());
  Level& today = Today();
  today.seconds += passed;
  today.gold = Hero().Gold();
  if (doing_ == "practising") today.withoutQuest += passed;
}

std::string Career::Table() const {
  std::string text =
      "| level | minutes | without a quest | deaths | kills | gold | new |\n|---|---|---|---|---|---|---|\n";
  for (const auto& [level, each] : levels) {
    std::string news;
    for (const std::string& one : each.news) news += (news.empty() ? "" : ", ") + one;
    text += Str("| ", level, " | ", engine::FormatNumber(each.seconds / 60, "F1"), " | ",
                engine::FormatNumber(each.withoutQuest / 60, "F1"), " | ", each.deaths, " | ", each.kills, " | ",
                each.gold, " | ", news, " |\n");
  }
  return text;
}

// ---------------------------------------------------------------- what next

void Career::LiveUntil(int16_t level) {
  int16_t before = Hero().Level();
  constexpr double TOO_LONG = 3600;  // seconds on one level: the hero is stuck
  while (Hero().Level() < level) {
    ASSERT_LT(Today().seconds, TOO_LONG) << className_ << " " << Hero().Level() << ": " << Screen();
    DoSomething();
    CountTime();
    if (Hero().Level() != before) {
      before = Hero().Level();
      Say("a new level");
      if (onLevel) onLevel(before);
    }
  }
}

void Career::DoSomething() {
  doing_ = "";
  if (Hero().IsDead()) return ComeBack();
  Leave();
  Loot();
  SpendPoints();
  WearBetter();
  if (RunErrands()) return;
  if (NeedsSupplies()) return GoShopping();
  if (Hero().Level() >= 3 && Hero().Level() < 7 && !hasBuilt_ && HomeFriends::PlaceOf(game) == "Willowmere" &&
      Away({}) < 30)
    return BuildOnce();
  if (FulfilWish()) return;
  for (const CharacterQuestPtr& each : QuestsToDo())
    if (Do(*each)) return;
  Practise();
}

void Career::ComeBack() {
  ++Today().deaths;
  std::string enemies;
  game.Run([&] {
    for (const Monster* each : game.scenes.FindAll<Monster>())
      if (!each->IsDead() && Away(each->transform->Position()) < 12)
        enemies += Str(" ", each->characterDatabase->Id(), " ", each->Level(), " (", each->CurrentHp(), ")");
  });
  Say("has fallen among" + enemies);
  Wait(2);
  TryToClick("Come back");
  Until([&] { return HomeFriends::HeroOf(game) && !Hero().IsDead(); }, 20);
  Wait(1);
}

std::vector<CharacterQuestPtr> Career::QuestsToDo() {
  std::vector<CharacterQuestPtr> quests = Hero().Quests().Items();
  std::erase_if(quests, [&](const CharacterQuestPtr& each) {
    return each->isComplete || !each->GetQuest() || !CanDo(*each->GetQuest());
  });
  std::ranges::sort(quests, {}, [](const CharacterQuestPtr& each) { return each->GetQuest()->requirement.level; });
  return quests;
}

// ---------------------------------------------------------------- points

void Career::SpendPoints() {
  const Plan& plan = PLANS.at(className_);
  if (Hero().StatPoint() >= 1)
    With(KeyCode::H, [&] {
      while (Hero().StatPoint() >= 1) {
        const float before = Hero().StatPoint();
        const bool isThird = static_cast<int>(before) % 3 == 0;
        const engine::GameObject* add = game.Run([&]() -> const engine::GameObject* {
          const auto* line = game.scenes.FindByName(isThird ? "Vitality" : plan.attribute);
          const auto* button = line ? line->GetComponentInChildren<engine::Button>() : nullptr;
          return button ? button->gameObject : nullptr;
        });
        if (add) game.hand.Click(Hand::MiddleOf(*add));
        Wait(0.2);
        if (Hero().StatPoint() == before) {
          Say("can't raise an attribute");
          break;
        }
      }
    });

  for (const char* id : plan.skills) {
    auto* skill = game.Run([&] { return GameInstance::Skills().Get(BaseGameData::MakeDataId(id)); });
    if (!skill || Hero().SkillPoint() < 1) continue;
    const auto level = [&] {
      return game.Run([&] {
        for (const CharacterSkillPtr& each : Hero().Skills().Items())
          if (each->GetSkill() == skill) return each->level;
        return int16_t{0};
      });
    };
    const auto canLearn = [&] {
      return game.Run([&] {
        UITextKeys why{};
        return skill->CanLevelUp(Hero(), level(), why);
      });
    };
    while (canLearn()) {
      const int16_t before = level();
      const std::string title = game.Run([&] { return skill->Title(); });
      With(KeyCode::K, [&] {
        TryToClick(title);
        TryToClick("Learn", 0.5);
        Wait(0.3);
        if (before > 0 || level() == 0) return;
        Note("skill " + title);
        if (skill->IsPassive()) return;
        const auto liesOnKey = [&](const CharacterHotkeyPtr& each) { return each->relateId == id; };
        if (game.Run([&] { return std::ranges::any_of(Hero().Hotkeys().Items(), liesOnKey); })) return;
        for (int slot = 4; slot <= 9; ++slot) {
          if (game.Run([&] { return PlayerCharacterDataExtension::IndexOfHotkey(Hero(), Str(slot)) >= 0; })) continue;
          Drag(title, Str("Slot", slot).c_str());
          break;
        }
      });
      if (level() == before) {
        Say("can't learn " + title);
        break;
      }
    }
  }
}

// ---------------------------------------------------------------- clothes and weapons

float Career::Gain(const CharacterItemPtr& item) {
  const Plan& plan = PLANS.at(className_);
  const auto worth = [&](const CharacterItemPtr& piece) {
    if (!piece || piece->dataId == 0) return 0.0f;
    if (!piece->GetWeaponItem()) return piece->GetDefendItem() ? piece->GetArmorAmount().second : 0.0f;
    const MinMaxFloat damage = piece->GetDamageAmount(Hero()).second;
    return piece->GetWeaponItem()->WeaponType()->Id() == plan.weaponType ? damage.min + damage.max : 0;
  };
  const IEquipmentItem* equipment = item && item->dataId ? item->GetEquipmentItem() : nullptr;
  if (!equipment || equipment->Requirement().level > Hero().Level() || item->IsBroken()) return 0;
  const EquipWeaponsPtr hands = Hero().EquipWeapons();
  float now = 0;
  if (item->GetWeaponItem()) now = worth(hands->rightHand);
  else if (item->GetShieldItem()) now = className_ == "Warrior" ? worth(hands->leftHand) : 1e9f;
  else if (const IArmorItem* armor = item->GetArmorItem())
    for (const CharacterItemPtr& worn : Hero().EquipItems().Items())
      if (worn->GetArmorItem() && worn->GetArmorItem()->ArmorType() == armor->ArmorType())
        now = std::max(now, worth(worn));
  return worth(item) - now * 1.02f;
}

void Career::WearBetter() {
  const auto better = [&] {
    return game.Run([&]() -> std::string {
      for (const CharacterItemPtr& item : Hero().NonEquipItems().Items())
        if (Gain(item) > 0.01f && failures_["wear " + item->GetItem()->Id()] < 3) return item->GetItem()->Id();
      return "";
    });
  };
  for (std::string item = better(); !item.empty() && !Hero().IsDead(); item = better()) {
    const bool wears = Wear(item);
    if (!wears) ++failures_["wear " + item];
    Say((wears ? "wears " : "can't wear ") + item);
  }
}
bool Career::Wear(const std::string& item) {
  const int before = Count(item.c_str());
  With(KeyCode::I, [&] {
    if (before > 0) Choose(item.c_str());
    TryToClick("Wear", 1);
    Until([&] { return Count(item.c_str()) != before; }, 2);
  });
  return Count(item.c_str()) != before;
}

// ---------------------------------------------------------------- quests

bool Career::CanDo(const Quest& quest) {
  if (failures_[quest.Id()] > 3) return false;
  for (const QuestTask& task : quest.tasks)
    if (task.taskType == QuestTaskType::KillMonster) {
      const MonsterCharacter& monster = *task.monsterCharacterAmount.monster;
      const bool isBoss = IsBoss(monster.Id());
      if (monster.defaultLevel > Hero().Level() + (isBoss ? -3 : 1) && Hero().Level() < 20) return false;
      if (!LairOf(monster.Id())) return false;
    }
  return true;
}

bool Career::Do(const CharacterQuest& record) {
  const Quest& quest = *record.GetQuest();
  const int32_t id = record.dataId;
  // The record is another one after each change.
  const auto isDone = [&](int32_t task) {
    return game.Run([&] {
      const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(Hero(), id);
      std::string title;
      int32_t wanted = 0;
      bool isComplete = false;
      if (index >= 0) Hero().Quests()[index]->GetProgress(Hero(), task, title, wanted, isComplete);
      return index < 0 || isComplete;
    });
  };
  for (int32_t i = 0; i < static_cast<int32_t>(quest.tasks.size()); ++i) {
    if (isDone(i)) continue;
    const QuestTask& task = quest.tasks[i];
    doing_ = quest.Id();
    bool came = false;
    if (task.taskType == QuestTaskType::KillMonster)
      came = Hunt(task.monsterCharacterAmount.monster->Id(), [&] { return isDone(i); });
    else if (task.taskType == QuestTaskType::CollectItem)
      came = Collect(task.itemAmount.item->Id(), task.itemAmount.amount);
    else if (task.taskType == QuestTaskType::TalkToNpc)
      came = TryToTalkTo(game.Run([&] { return task.npcEntity->EntityTitle(); }));
    Leave();
    if (!came && !isDone(i) && !Hero().IsDead()) {
      ++failures_[quest.Id()];
      Say("got nowhere with " + quest.Id());
      continue;
    }
    return true;
  }
  return false;
}

bool Career::Collect(const std::string& item, int amount) {
  const auto has = [&] { return Count(item.c_str()) >= amount; };
  if (item == "GoldIngot") return SmeltGold(amount);
  if (item == "CampfireKit") return TieKits(amount);
  if (item == "GoldOre")
    return Travel("Willowmere") && Ride(QUARRY, 6) && Dig("Gold Vein (pickaxe)", "GoldOre", amount);
  if (item == "Wood") return GoHome(), TryToGather("Branches", "Wood", amount);
  if (item == "IronOre") return Travel("Willowmere") && Dig("Iron Vein (pickaxe)", "IronOre", amount);
  const Source* source = SourceOf(item);
  if (!source) return false;
  switch (source->way) {
    case Source::Hunted:
      return Hunt(source->what, has);
    case Source::Picked: {
      const int before = Count(item.c_str());
      if (!Travel(source->map) || !Ride(source->place, 12)) return false;
      TryToGather(source->what, item.c_str(), amount);
      return Count(item.c_str()) > before;
    }
    case Source::Bought:
      return BuyFrom(source->map, source->what, item, amount);
  }
  return false;
}

void Career::Practise() {
  doing_ = "practising";
  const int16_t level = Hero().Level();
  const Lair* best = nullptr;
  for (const Lair& each : LAIRS)
    if (!IsBoss(each.kind) && each.level <= level + 1 && (!best || each.level > best->level) &&
        failures_[std::string("hunt ") + each.kind] < 3)
      best = &each;
  const int kills = Today().kills;
  if (!best ||
      (!Hunt(best->kind, [&] { return Hero().Level() != level || Today().kills >= kills + 6; }) && !Hero().IsDead())) {
    if (best) ++failures_[std::string("hunt ") + best->kind];
    Say("has nothing to do");
    Wait(10);
  }
}
