#include "character/CharacterDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/view/Camera.h"
#include "gamedata/BaseSkill.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/play/Career.h"
#include "tests/play/Valley.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;
using engine::KeyCode, engine::Str;

// From one monster of a kind to the next, where they live.
bool Career::Hunt(const std::string& kind, const std::function<bool()>& done, double seconds) {
  const Lair* lair = LairOf(kind);
  if (!lair || !Travel(lair->map)) return false;
  const double end = Now() + seconds;
  const int kills = Today().kills;
  int missed = 0;
  while (!done() && !Hero().IsDead() && Now() < end) {
    if (Away(lair->place) > 35 && !Ride(lair->place, 14)) break;
    const engine::Ref<Monster> enemy = Nearest<Monster>([&](const Monster& each) {
      return !each.IsDead() && each.characterDatabase->Id() == kind && Away(each.transform->Position()) < 40;
    });
    if (!enemy) {
      if (Away(lair->place) > 12) TryToGo(lair->place, 8);
      Wait(2);
      if (++missed > 40) break;
      continue;
    }
    Note("hunts " + kind);
    Rest();
    if (!enemy || !TryToGo(enemy->transform->Position(), 9)) {
      if (++missed > 40) break;
      continue;
    }
    Fight(enemy);
    Loot();
    if (NeedsSupplies()) break;
  }
  return done() || Today().kills > kills || NeedsSupplies();
}

bool Career::GoesOn() {
  CountTime();
  if (Hero().IsDead()) return false;
  if (isFleeing_) return Attacker();
  if (isFighting_) return true;
  if (const engine::Ref<Monster> enemy = Attacker()) Fight(enemy);
  return true;
}

bool Career::Dares(const Vector3& place) {
  return std::ranges::none_of(LAIRS, [&](const Lair& each) {
    return each.isBoss && each.map == HomeFriends::PlaceOf(game) && Distance(each.place, place) < 20;
  });
}

// Back to a safe area, until no monster follows.
void Career::Flee() {
  isFleeing_ = true;
  TryToGo(HomeFriends::PlaceOf(game) == "Willowmere" ? Vector3{0, 0, 3} : Vector3{-2, 0, -45}, 4);
  isFleeing_ = false;
  Until([&] { return HomeFriends::HeroOf(game); }, 15);  // through a gate, in the end
}

// The nearest one that attacks the hero.
engine::Ref<Career::Monster> Career::Attacker() {
  return Nearest<Monster>([&](const Monster& each) {
    return !each.IsDead() && !each.IsSummoned() && each.GetTargetEntity() == &Hero() &&
           Away(each.transform->Position()) < 10;
  });
}

bool Career::IsAtIt(const Monster* enemy) {
  return game.Run([&] { return BasePlayerCharacterController::Singleton()->TargetEntity() == enemy; });
}

void Career::Strike(Monster& enemy) {
  const engine::Ref<Monster> aim = &enemy;
  ClickOn(enemy.OpponentAimTransform().transform.Position());
  Wait(0.1);
  if (!aim || IsAtIt(aim)) return;
  // Something lies before it: by keys, then.
  const auto chosen = [&] {
    return game.Run([&] { return BasePlayerCharacterController::Singleton()->SelectedEntity() == aim.Get(); });
  };
  for (int presses = 0; presses < 5 && !chosen(); ++presses) Key(KeyCode::Tab);
  Key(KeyCode::LeftControl);
}

void Career::Help(uint32_t enemy) {
  constexpr double PATIENCE = 5;  // seconds until the attack is checked
  const auto find = [&] { return Nearest<Monster>([&](const Monster& each) { return each.ObjectId() == enemy; }); };
  if (Hero().IsDead()) return;
  if (const engine::Ref<Monster> aim = find(); aim && !aim->IsDead())
    if (!IsAtIt(aim) || Now() - struckAt_ > PATIENCE) Strike(*aim), struckAt_ = Now();
  LookAfterHimself();
  if (const engine::Ref<Monster> aim = find(); aim && !aim->IsDead()) UseSkills(*aim);
}

void Career::Fight(engine::Ref<Monster> enemy) {
  const bool wasFighting = std::exchange(isFighting_, true);
  WearBetter();  // the hero may hold a pickaxe
  double hurtAt = Now(), struckAt = Now();
  int32_t hp = enemy ? enemy->CurrentHp() : 0;
  while (enemy && !enemy->IsDead() && !Hero().IsDead()) {
    constexpr double PATIENCE = 3;  // seconds without a hit: the blows may go elsewhere
    if (!IsAtIt(enemy) || Now() - std::max(hurtAt, struckAt) > PATIENCE) Strike(*enemy), struckAt = Now();
    if (!enemy || enemy->IsDead()) break;
    CountTime();
    LookAfterHimself();
    if (!enemy || enemy->IsDead()) break;
    if (Hero().HpRate() < 0.3f && enemy->HpRate() > 0.2f && Now() - drankAt_ > 0.5) {
      Flee();
      isFighting_ = wasFighting;
      return;
    }
    UseSkills(*enemy);
    Wait(0.25);
    if (!enemy) break;
    if (enemy->CurrentHp() != hp) hp = enemy->CurrentHp(), hurtAt = Now();
    const engine::Ref<Monster> attacker = Attacker();
    if (attacker && attacker != enemy && enemy->GetTargetEntity() != &Hero()) enemy = attacker, hurtAt = Now();
    if (Now() - hurtAt > 15) {
      Say("can't get at " + enemy->characterDatabase->Id());
      TryToGo(enemy->transform->Position(), 2);
      if (Now() - hurtAt > 30) break;
    }
  }
  if (!Hero().IsDead() && (!enemy || enemy->IsDead())) ++Today().kills;
  isFighting_ = wasFighting;
}

// Clears the way, drinks potions, and fights until one of them has fallen.
bool Career::Challenge(const char* boss) {
  const Lair& lair = *LairOf(boss);
  GoShopping();
  if (!Travel(lair.map) || !Ride(lair.place - Vector3{0, 0, 22}, 3)) return false;
  const auto other = [&] {
    return Nearest<Monster>([&](const Monster& each) {
      return !each.IsDead() && each.Characteristic() == MonsterCharacteristic::Aggressive &&
             each.characterDatabase->Id() != boss && Away(each.transform->Position()) < 18;
    });
  };
  for (engine::Ref<Monster> enemy = other(); enemy && !Hero().IsDead(); enemy = other()) {
    Fight(enemy);
    Rest();
  }
  if (!TryToGo(lair.place - Vector3{0, 0, 22}, 3)) return false;
  for (const char* drink : {"StoneskinTonic", "GiantsElixir"})
    if (Count(drink) > 0)
      With(KeyCode::I, [&] {
        Choose(drink);
        TryToClick("Use", 1);
      });
  const auto find = [&] {
    return Nearest<Monster>(
        [&](const Monster& each) { return !each.IsDead() && each.characterDatabase->Id() == boss; });
  };
  if (!Until([&] { return find() != nullptr; }, 400)) return false;
  const double begun = Now();
  double steppedAt = begun;
  int32_t left = 0;
  while (const engine::Ref<Monster> enemy = find()) {
    left = enemy->CurrentHp();
    if (Hero().IsDead()) break;
    Help(enemy->ObjectId());
    Wait(0.2);
    // Whoever fights from afar keeps going, out of the way of rocks and fists, to where nobody else lives.
    if (className_ == "Warrior" || !enemy || Now() - steppedAt < 1.5) continue;
    const Vector3 here = Hero().transform->Position();
    const bool isTooNear = Away(enemy->transform->Position()) < 8;
    ClickOn(here + (isTooNear ? Vector3{0, 0, -6} : Vector3{here.x > 0 ? -4.0f : 4.0f, 0, 0}));
    Wait(0.8);
    steppedAt = Now();
  }
  Say(Str(Hero().IsDead() ? "has fallen, " : "has won, ", left, " left after ", static_cast<int>(Now() - begun), " s, ",
          Hero().CurrentHp(), " of ", Hero().MaxHp(), ", potions: ", Count("GreatRedPotion"), " and ",
          Count("RedPotion")));
  return !Hero().IsDead();
}

bool Career::Drink(const char* potion, const char* slot, KeyCode key) {
  const int before = Count(potion);
  if (before == 0) return false;
  if (game.Run([&] { return PlayerCharacterDataExtension::IndexOfHotkey(Hero(), slot); }) < 0)
    With(KeyCode::I, [&] {
      if (const engine::GameObject* entry = EntryOf(potion)) Drag(*entry, Str("Slot", slot).c_str());
    });
  Key(key);
  return Count(potion) < before;
}

void Career::LookAfterHimself() {
  constexpr double PATIENCE = 2;  // seconds between two looks at the bottles
  if (Now() - drankAt_ < PATIENCE) return;
  if (Hero().HpRate() < 0.45f) {
    drankAt_ = Now();
    if (Hero().MaxHp() < 250 || !Drink("GreatRedPotion", "10", KeyCode::Alpha0))
      Drink("RedPotion", "2", KeyCode::Alpha2);
  } else if (className_ == "Mage" && Hero().CurrentMp() < 15) {
    drankAt_ = Now();
    Drink("BluePotion", "3", KeyCode::Alpha3);
  }
}

void Career::UseSkills(Monster& enemy) {
  const engine::Ref<Monster> aim = &enemy;
  constexpr KeyCode KEYS[] = {KeyCode::Alpha1, KeyCode::Alpha2, KeyCode::Alpha3, KeyCode::Alpha4, KeyCode::Alpha5,
                              KeyCode::Alpha6, KeyCode::Alpha7, KeyCode::Alpha8, KeyCode::Alpha9};
  const float health = static_cast<float>(enemy.CurrentHp()) / static_cast<float>(enemy.MaxHp());
  struct Ready {
    KeyCode key{};
    bool isAimed = false;
  };
  const auto ready = game.Run([&]() -> std::optional<Ready> {
    for (const CharacterHotkeyPtr& each : Hero().Hotkeys().Items()) {
      if (each->type != HotkeyType::Skill) continue;
      BaseSkill* skill = GameInstance::Skills().Get(BaseGameData::MakeDataId(each->relateId));
      const std::string id = skill ? skill->Id() : "";
      if (!skill || !skill->IsActive() || id == "WhistleForHorse" || id == "RiseAndShine" || id == "Blink") continue;
      if (skill->IsAttack() && health < 0.25f) continue;  // a blow will do
      if ((id == "KindLight" || id == "QuietGarden") && Hero().HpRate() > 0.6f) continue;
      if (id == "EmberCloak" && Hero().Buffs().Count() > 0) continue;
      if (id == "CallWolf" && Hero().Summons().Count() > 0) continue;
      int16_t level = 0;
      for (const CharacterSkillPtr& learned : Hero().Skills().Items())
        if (learned->GetSkill() == skill) level = learned->level;
      UITextKeys why{};
      if (skill->CanUse(Hero(), level, false, enemy.ObjectId(), why))
        return Ready{KEYS[std::stoi(each->hotkeyId) - 1], skill->HasCustomAimControls()};
    }
    return std::nullopt;
  });
  if (!ready) return;
  if (ready->isAimed && Away(enemy.transform->Position()) > 9) return;
  game.hand.Key(ready->key);
  if (ready->isAimed && aim) {
    const Vector3 place = aim->transform->Position();
    game.hand.Click(game.Run([&] { return Camera().WorldToScreenPoint(place).XY(); }));
  }
  Wait(0.2);
}

void Career::Loot() {
  for (int things = 0; things < 6 && !Hero().IsDead(); ++things) {
    const engine::Ref<ItemDropEntity> drop = Nearest<ItemDropEntity>([&](const ItemDropEntity& each) {
      return each.PutOnPlaceholder() && each.IsAbleToLoot(Hero()) && Away(each.transform->Position()) < 12;
    });
    if (!drop || Attacker()) return;
    if (!TryToGo(drop->transform->Position(), 1.5f)) return;
    if (!TryToClick("Take all", 0)) Key(KeyCode::F);
    Wait(0.2);
  }
}

// Before the next fight: a potion if there are some to spare, or else a pause.
void Career::Rest() {
  constexpr float WELL = 0.65f;
  constexpr double MAX_SECONDS = 40;  // seconds
  const double begun = Now();
  while (!Hero().IsDead() && !Attacker() && Hero().HpRate() < WELL && Now() - begun < MAX_SECONDS) {
    if (Count("RedPotion") > 3) Drink("RedPotion", "2", KeyCode::Alpha2);
    Wait(1);
  }
}
