// Measures the fights of the starter game. Each class fights each monster of its level, and the three classes together
// each boss, all at once on a wide meadow, with the real rules and clips. The map is in a guild war, since the guards
// of Turnabout Keep can't be hurt otherwise. docs/starter-game.md says how fights should be, and shows the resulting
// table.
#include <iomanip>
#include <map>
#include <sstream>

#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "tests/kit/FridayEvening.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

struct Gear {
  int16_t fromLevel;
  std::string armour, shield;
  std::map<std::string, std::string> weapons;  // by class
};
const Gear GEAR[] = {
    {1, "Wayfarer", "PotLid", {{"Warrior", "TrainingSword"}, {"Ranger", "HuntingBow"}, {"Mage", "CrookedStaff"}}},
    {7, "Greenwood", "OakShield", {{"Warrior", "IronSword"}, {"Ranger", "WillowBow"}, {"Mage", "RiverStaff"}}},
    {14, "Oakguard", "OakShield", {{"Warrior", "Dawnbringer"}, {"Ranger", "Farsight"}, {"Mage", "Emberheart"}}},
};
struct Calling {
  std::string name, attribute, skill;  // skill: the one that the class begins with
  float distance;                      // at which it fights
};
const Calling CALLINGS[] = {{"Warrior", "Strength", "MightyCleave", 1.4f},
                            {"Ranger", "Agility", "SureShot", 8},
                            {"Mage", "Wisdom", "Fireball", 8}};

template <class T>
T& Data(const std::string& path) {
  return *engine::App::Current().assets.Load<T>("data/" + path);
}

constexpr float APART = 24;  // metres between fights, farther than monsters see
constexpr int ROUNDS = 1;    // repeats of each fight; the page shows means of 24
constexpr double FRAME = 1.0 / 30;

void MakeMeadow(engine::WorldNetworkManager&) {
  engine::Instantiate(*engine::App::Current().assets.Load<GameObject>("GameInstance"));
  GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
  BaseGameNetworkManager::SetCurrentMapInfo(&Data<MapInfo>("maps/Turnabout"));
  MakeItFridayEvening();
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({9 * APART, -0.5f, 1.5f * ROUNDS * APART});
  ground.AddComponent<engine::BoxCollider>().SetSize({20 * APART, 1, (3 * ROUNDS + 2) * APART});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>().settings.cellSize = 1;
}

class StarterFights : public testing::Test {
 protected:
  using Hero = BasePlayerCharacterEntity;
  using Monster = BaseMonsterCharacterEntity;

  TestNet<BaseGameNetworkManager> net{
      {.clients = 0, .app = {.assets = KALVORA_SOURCE_DIR "/assets"}, .prepare = MakeMeadow}};
  engine::App::Use use{net.host.app};

  template <class T>
  T& Spawn(const std::string& name, const Vector3& position, const std::function<void(T&)>& fill) {
    engine::NetworkObject& made = *net.host.manager.Instantiate(engine::NameHash("entities/" + name), position);
    T& entity = *made.gameObject->GetComponent<T>();
    fill(entity);
    // Monsters rest while no player sees them.
    net.host.manager.Spawn(made,
                           std::is_same_v<T, Hero> ? net.host.manager.ClientConnectionId() : engine::NO_CONNECTION);
    return entity;
  }

  // Makes a hero as players have them at this level: two thirds of the points in the main attribute, equipment of the
  // level, refined a little, and the first skill.
  Hero& MakeHero(const Calling& calling, int16_t level, const Vector3& position = {}) {
    const Gear* gear = &GEAR[0];
    for (const Gear& each : GEAR)
      if (level >= each.fromLevel) gear = &each;
    const auto refined = static_cast<int16_t>(std::min(1 + (level - gear->fromLevel) / 2, 3));
    const auto item = [](const std::string& name, int16_t itemLevel, int16_t amount = 1) {
      return CharacterItem::Create(Data<BaseItem>("items/" + name), itemLevel, amount);
    };
    Hero& made = Spawn<Hero>("heroes/ValefolkMale", position, [&](Hero& hero) {
      hero.SetDataId(Data<PlayerCharacter>("classes/" + calling.name).DataId());
      hero.SetLevel(level);
      hero.SetId(engine::Str(position.x, ' ', position.z));
      hero.SetGuildId(1);
      const auto points = static_cast<int16_t>(level - 1);
      hero.Attributes().Add(CharacterAttribute::Create(Data<Attribute>("attributes/" + calling.attribute),
                                                       static_cast<int16_t>(2 * points)));
      hero.Attributes().Add(CharacterAttribute::Create(Data<Attribute>("attributes/Vitality"), points));
      auto hands = std::make_shared<EquipWeapons>();
      hands->rightHand = item(gear->weapons.at(calling.name), refined);
      if (calling.name == "Warrior") hands->leftHand = item(gear->shield, refined);
      hero.SetEquipWeapons(hands);
      for (const std::string part : {"Head", "Torso", "Hands", "Legs", "Feet"})
        hero.EquipItems().Add(item(gear->armour + part, refined));
      hero.NonEquipItems().Add(item("RedPotion", 1, 10));
      if (calling.name == "Ranger") hero.NonEquipItems().Add(item("WoodenArrow", 1, 200));
      hero.Skills().Add(CharacterSkill::Create(Data<BaseSkill>("skills/" + calling.skill),
                                               static_cast<int16_t>(std::min(1 + (level - 1) / 2, 5))));
      CharacterDataCacheManager::MarkToMakeCaches(hero);
    });
    made.SetCurrentHp(made.MaxHp()), made.SetCurrentMp(made.MaxMp());
    made.SetCurrentFood(made.MaxFood()), made.SetCurrentWater(made.MaxWater());
    return made;
  }

  struct Strength {
    float blow = 0, skill = 0;  // mean damage of a plain blow, and of the class's first skill
  };
  static Strength StrengthOf(const Hero& hero, const Calling& calling, int16_t skillLevel) {
    const auto average = [](const DamageMap& damages) {
      float sum = 0;
      for (const auto& [element, amount] : damages) sum += (amount.min + amount.max) / 2;
      return sum;
    };
    bool isLeftHand = false;
    DamageMap blow;
    GameDataHelpers::CombineDamages(blow, CharacterDataExtension::GetWeaponDamages(hero, isLeftHand));
    const BaseSkill& skill = Data<BaseSkill>("skills/" + calling.skill);
    return {average(blow), average(skill.GetAttackDamages(hero, skillLevel, isLeftHand))};
  }

  struct Fight {
    MonsterCharacter* kind = nullptr;
    Ref<Monster> monster;
    std::vector<std::pair<const Calling*, Ref<Hero>>> heroes;
    int blows = 0;
    double seconds = 0;  // since the first blow
    bool isOver = false;
    float healthLeft = 0;  // mean of all heroes, from 0 to 1

    void CheckEnd() {
      isOver = monster->IsDead() || std::ranges::all_of(heroes, [](const auto& each) { return each.second->IsDead(); });
      healthLeft = 0;
      for (const auto& [calling, hero] : heroes)
        healthLeft += static_cast<float>(hero->CurrentHp()) / static_cast<float>(hero->MaxHp() * heroes.size());
    }
  };
  Fight Begin(MonsterCharacter& kind, std::vector<const Calling*> callings, const Vector3& place) {
    Fight fight{.kind = &kind};
    fight.monster = &Spawn<Monster>("monsters/" + kind.Name(), place, [](Monster&) {});
    for (const Calling* calling : callings) {
      const Vector3 side{fight.heroes.empty() ? 0 : 1.2f * static_cast<float>(fight.heroes.size()), 0, 0};
      fight.heroes.emplace_back(
          calling, &MakeHero(*calling, kind.defaultLevel, place + side - Vector3(0, 0, calling->distance)));
    }
    return fight;
  }
  // Fights as a player does: uses the skill when it is ready, strikes in between, and drinks potions when hurt.
  static void Strike(Fight& fight) {
    for (const auto& [calling, hero] : fight.heroes) {
      if (hero->IsDead()) continue;
      if (hero->CurrentHp() < hero->MaxHp() / 2) hero->CallServerUseItem(0);
      const Vector3 way = fight.monster->transform->Position() - hero->transform->Position();
      hero->SetLookRotation(Quaternion::LookRotation(way.Horizontal()));
      hero->SetTargetEntity(fight.monster);
      hero->aimPosition = hero->GetAttackAimPosition(false);
      if (calling->distance < 2 && way.Magnitude() > 1.8f) {
        hero->PointClickMovement(fight.monster->transform->Position());
        continue;
      }
      hero->StopMove();
      if (!hero->CanAttack() || !hero->CanDoNextAction()) continue;
      const BaseSkill& skill = Data<BaseSkill>("skills/" + calling->skill);
      const bool isReady =
          CharacterDataExtension::IndexOfSkillUsage(*hero, skill.DataId(), SkillUsageType::Skill) < 0 &&
          hero->CurrentMp() >= skill.GetTotalConsumeMp(hero->Skills()[0]->level, *hero);
      if (isReady ? hero->UseSkill(skill.DataId(), false, fight.monster->ObjectId(), {}) : hero->Attack(false))
        ++fight.blows;
    }
  }
  void Play(std::vector<Fight>& fights, double seconds) {
    for (Fight& fight : fights) fight.monster->SetAttackTarget(fight.heroes.front().second);
    for (int frames = engine::RoundToInt(seconds / FRAME); frames > 0; --frames) {
      for (Fight& fight : fights) {
        if (fight.isOver) continue;
        fight.CheckEnd();
        if (fight.isOver) continue;
        Strike(fight);
        if (fight.blows > 0) fight.seconds += FRAME;
      }
      if (std::ranges::all_of(fights, &Fight::isOver)) return;
      net.network.Advance(FRAME);
      net.host.app.Step(FRAME);
    }
  }

  // The mean of several fights, since chance makes them differ.
  struct Mean {
    double blows = 0, seconds = 0, healthLeft = 0;
  };
  static Mean MeanOf(const std::vector<Fight>& fights, const MonsterCharacter& kind, const Calling& first) {
    Mean mean;
    int count = 0;
    for (const Fight& fight : fights) {
      if (fight.kind != &kind || fight.heroes.front().first != &first) continue;
      ++count;
      mean.blows += fight.blows, mean.seconds += fight.seconds;
      mean.healthLeft += fight.healthLeft;
    }
    for (double* each : {&mean.blows, &mean.seconds, &mean.healthLeft}) *each /= count;
    return mean;
  }
};

}  // namespace

TEST_F(StarterFights, AreQuickAndFairAndBossesAreForFriends) {
  std::vector<MonsterCharacter*> kinds = engine::App::Current().assets.LoadAll<MonsterCharacter>("data/monsters");
  std::erase_if(kinds, [](const MonsterCharacter* kind) { return kind->randomExp.baseAmount.max == 0; });  // friends
  std::ranges::sort(kinds, {}, &MonsterCharacter::defaultLevel);
  const auto isBoss = [](const MonsterCharacter& kind) { return !kind.randomCurrencies.empty(); };

  net.Seconds(0.2);
  std::vector<Fight> fights;
  for (size_t column = 0; column < kinds.size(); ++column)
    for (int row = 0; row < 3 * ROUNDS; ++row) {
      const Vector3 place{APART * static_cast<float>(column), 0, APART * static_cast<float>(row)};
      if (!isBoss(*kinds[column])) fights.push_back(Begin(*kinds[column], {&CALLINGS[row % 3]}, place));
      else if (row < ROUNDS) fights.push_back(Begin(*kinds[column], {&CALLINGS[0], &CALLINGS[1], &CALLINGS[2]}, place));
    }
  net.Seconds(1);
  Play(fights, 150);

  std::ostringstream table;  // the table of the page: copy it there when it has changed
  table << std::fixed << std::setprecision(0);
  for (const MonsterCharacter* kind : kinds) {
    table << "| " << kind->defaultTitle << " | " << kind->defaultLevel << " |";
    if (isBoss(*kind)) {
      const Mean friends = MeanOf(fights, *kind, CALLINGS[0]);
      table << " the three together: " << friends.seconds << " s, " << friends.healthLeft * 100 << " % | | |\n";
      EXPECT_GT(friends.seconds, 15) << kind->Name();
      EXPECT_LT(friends.seconds, 80) << kind->Name();
      EXPECT_GT(friends.healthLeft, 0.15) << kind->Name();
      EXPECT_LT(friends.healthLeft, 0.95) << kind->Name();
      continue;
    }
    for (const Calling& calling : CALLINGS) {
      const Mean mean = MeanOf(fights, *kind, calling);
      table << " " << mean.blows << " blows, " << mean.seconds << " s, " << mean.healthLeft * 100 << " % |";
      const std::string who = calling.name + " and " + kind->Name();
      EXPECT_GT(mean.seconds, 1) << who;
      EXPECT_LT(mean.seconds, kind->defaultLevel == 1 ? 7 : 25) << who;
      EXPECT_GT(mean.healthLeft, 0.3) << who;
    }
    table << "\n";
  }
  if (HasFailure()) std::cout << table.str();
}

// A class's first skill must be better than a plain blow, but not by too much for its mana.
TEST_F(StarterFights, FirstSkillsBeatAPlainBlowByHalf) {
  for (const Calling& calling : CALLINGS) {
    const Strength strength = StrengthOf(MakeHero(calling, 1), calling, 1);
    EXPECT_GE(strength.skill, 1.4f * strength.blow) << calling.skill;
    EXPECT_LE(strength.skill, 1.8f * strength.blow) << calling.skill;
  }
}

// What the windows say about the attributes: ten more points of a class's own attribute count in each blow, in its
// first skill, and in what else is promised.
TEST_F(StarterFights, EachClassFeelsItsAttribute) {
  const std::map<std::string, std::vector<float CharacterStats::*>> promises{
      {"Strength", {&CharacterStats::hp, &CharacterStats::weightLimit}},
      {"Agility", {&CharacterStats::criRate, &CharacterStats::evasion, &CharacterStats::atkSpeed}},
      {"Wisdom", {&CharacterStats::mp, &CharacterStats::mpRecovery}}};
  for (const Calling& calling : CALLINGS) {
    Hero& hero = MakeHero(calling, 10);
    const Strength before = StrengthOf(hero, calling, 5);
    const CharacterStats stats = hero.Caches().stats;
    hero.Attributes().Add(CharacterAttribute::Create(Data<Attribute>("attributes/" + calling.attribute), 10));
    CharacterDataCacheManager::MarkToMakeCaches(hero);
    const Strength after = StrengthOf(hero, calling, 5);
    EXPECT_GT(after.blow, 1.1f * before.blow) << calling.name;
    EXPECT_GT(after.skill, 1.1f * before.skill) << calling.name;
    for (const auto promised : promises.at(calling.attribute))
      EXPECT_GT(hero.Caches().stats.*promised, stats.*promised) << calling.attribute;
  }
}
