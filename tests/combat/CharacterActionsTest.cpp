#include <map>

#include "character/CharacterBuff.h"
#include "combat/DefaultCharacterAttackComponent.h"
#include "combat/DefaultCharacterChargeComponent.h"
#include "combat/LegacyCharacterAttackComponent.h"
#include "combat/LegacyCharacterUseSkillComponent.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// A model without clips: even seeds swing once, odd ones twice. Both take a second.
class ClipModel : public Described<ClipModel, BaseCharacterModel> {
 public:
  static ActionAnimation Swing(int32_t index) {
    return index == 0 ? ActionAnimation{.index = 0, .triggerDurations = {0.5f}, .totalDuration = 1}
                      : ActionAnimation{.index = 1, .triggerDurations = {0.4f, 0.4f}, .totalDuration = 1};
  }
  ActionAnimation GetRandomRightHandAttackAnimation(int32_t, int32_t seed) const override {
    return special ? *special : Swing(seed & 1);
  }
  ActionAnimation GetRightHandAttackAnimation(int32_t, int32_t index) const override { return Swing(index); }
  ActionAnimation GetSkillActivateAnimation(int32_t) const override { return special ? *special : Swing(1); }
  ActionAnimation GetRightHandReloadAnimation(int32_t) const override { return special ? *special : Swing(0); }
  SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill&) const override { return ofSkills; }
  void PlayActionAnimation(AnimActionType type, int32_t, int32_t index, float) override {
    played.push_back(static_cast<int>(type) * 10 + index);
  }
  void StopActionAnimation() override { ++stops; }
  void PlayEquippedWeaponLaunch(bool) override { ++launches; }
  void PlayWeaponChargeClip(int32_t, bool) override { isCharging = true; }
  void StopWeaponChargeAnimation() override { isCharging = false; }
  void PlaySkillCastClip(int32_t, float) override { isCasting = true; }
  void StopSkillCastAnimation() override { isCasting = false; }

  std::optional<ActionAnimation> special;
  SkillActivateAnimationType ofSkills = SkillActivateAnimationType::UseActivateAnimation;
  std::vector<int> played;  // kind and clip of each action
  int stops = 0, launches = 0;
  bool isCharging = false, isCasting = false;
};

// An attack component that notes its shots, and can send any attack message, as a changed program does.
class Blade : public Described<Blade, DefaultCharacterAttackComponent> {
 public:
  std::vector<int32_t> shots;  // the seeds of its shots
  std::vector<int64_t> times;
  std::function<void()> onShot;
  bool SayAttack(uint8_t seed) { return Call<&Blade::AllPlayAttackAnimation>(seed, false); }
  bool SayLaunch(uint8_t seed, int64_t time = 0) {
    return Call<&Blade::AllSimulateLaunchDamageEntity>(
        SimulateLaunchDamageEntityData{.randomSeed = seed, .time = time});
  }

 protected:
  bool ApplyAttack(const AttackingWeapon& arms, const AimPosition& aim, int32_t randomSeed,
                   std::optional<int64_t> time) override {
    const bool isShot = DefaultCharacterAttackComponent::ApplyAttack(arms, aim, randomSeed, time);
    if (isShot) shots.push_back(randomSeed), times.push_back(time.value_or(0));
    if (isShot && onShot) onShot();
    return isShot;
  }
};

class Spell : public Described<Spell, BaseSkill> {
 public:
  enum SkillType SkillType() const override { return SkillType::Active; }
  bool IsAttack() const override { return isAttack; }
  float GetCastDistance(const BaseCharacterEntity&, int16_t, bool) const override { return 10; }
  float GetCastFov(const BaseCharacterEntity&, int16_t, bool) const override { return 90; }
  void ApplySkillImplement(const SkillUse& use) override {
    uses.push_back({use.hitIndex, use.randomSeed, use.targetObjectId, use.aimPosition});
  }
  struct Use {
    int32_t hitIndex, seed;
    uint32_t target;
    AimPosition aim;
  };
  std::vector<Use> uses;  // in this program
  bool isAttack = false;
};

// The game data that all programs need.
struct Data {
  PlayerCharacter& knight;
  WeaponItem &gun, &shards;
  AmmoItem& bullet;
  Spell& flame;
  SkillItem& scroll;
  StatusEffect& stun;
};
Data& TheData() {
  struct Kept {
    std::optional<Data> data;
  };
  std::optional<Data>& data = engine::App::Current().Shared<Kept>().data;
  if (data) return *data;
  engine::Assets& assets = engine::App::Current().assets;
  data.emplace(Data{assets.Create<PlayerCharacter>("Knight"), assets.Create<WeaponItem>("Gun"),
                    assets.Create<WeaponItem>("Shards"), assets.Create<AmmoItem>("Bullet"),
                    assets.Create<Spell>("Flame"), assets.Create<SkillItem>("Scroll"),
                    assets.Create<StatusEffect>("Stun")});
  data->knight.stats.baseStats = {.hp = 100, .mp = 100, .moveSpeed = 5, .atkSpeed = 1};
  data->gun.weaponType = &assets.Create<WeaponType>("Guns");
  data->gun.weaponType->requireAmmoType = data->bullet.ammoType = &assets.Create<AmmoType>("Bullets");
  data->gun.ammoCapacity = 3;
  data->gun.moveSpeedRateWhileReloading = data->gun.moveSpeedRateWhileCharging = 0.5f;
  data->shards.weaponType = &assets.Create<WeaponType>("Knives");
  data->shards.weaponType->damageInfo.hitDistance = 5;
  data->shards.weaponType->damageInfo.hitFov = 360;
  data->shards.damageAmount.amount.baseAmount = {2, 2};
  data->shards.fireSpread = 4;
  data->shards.fireStagger = {5, 5};
  data->bullet.maxStack = 99;
  data->flame.castDuration.baseAmount = 1;
  data->flame.coolDownDuration.baseAmount = 30;
  data->flame.consumeMp.baseAmount = 10;
  data->flame.canBeInterruptedWhileCasting = true;
  data->scroll.usingSkill = &data->flame;
  data->scroll.usingSkillLevel = 2;
  data->stun.buff.ailment = AilmentPresets::Stun;
  GameInstance::AddCharacters({&data->knight});
  GameInstance::AddItems({&data->gun, &data->shards, &data->bullet, &data->scroll});
  GameInstance::AddSkills({&data->flame});
  GameInstance::AddStatusEffects({&data->stun});
  return *data;
}

template <class Attack, class UseSkill>
void MakeTemplate(const std::string& name) {
  GameObject& object = engine::App::Current().assets.CreateTemplate(name);
  object.AddComponent<ClipModel>();
  object.AddComponent<engine::SphereCollider>();
  object.AddComponent<Attack>();
  if constexpr (!std::same_as<UseSkill, void>) object.AddComponent<UseSkill>();
  object.AddComponent<BasePlayerCharacterEntity>();
}
void MakeGame(engine::WorldNetworkManager&) {
  GameInstance& game = MakeGameInstance();
  // Nobody recovers or gets hungry, so that hits can be counted.
  auto& rule = dynamic_cast<DefaultGameplayRule&>(*game.gameplayRule);
  rule.foodDecreasePerSeconds = rule.waterDecreasePerSeconds = rule.hpRecoveryRatePerSeconds =
      rule.mpRecoveryRatePerSeconds = 0;
  TheData();
  MakeTemplate<Blade, void>("Duellist");
  MakeTemplate<LegacyCharacterAttackComponent, LegacyCharacterUseSkillComponent>("Veteran");
}

// A host and two clients. The first client controls the hero, the second one watches.
class CharacterActions : public testing::Test {
 protected:
  using Entity = BasePlayerCharacterEntity;
  using Program = NetProgram<BaseGameNetworkManager>;
  TestNet<BaseGameNetworkManager> net{{.clients = 2, .prepare = MakeGame}};
  Program &player = *net.clients[0], &watcher = *net.clients[1];
  Entity& hero = Spawn("Duellist", player);
  Entity& other = Spawn("Duellist", watcher);

  Entity& Spawn(const std::string& name, Program& owner) {
    Entity& made = net.host.Run([&]() -> Entity& {
      engine::NetworkObject& object = *net.host.manager.Instantiate(engine::NameHash(name));
      auto& entity = *object.gameObject->GetComponent<Entity>();
      entity.SetDataId(TheData().knight.DataId());
      entity.SetLevel(1);
      entity.SetCurrentHp(100);
      entity.SetCurrentMp(100);
      entity.Skills().Add(CharacterSkill::Create(TheData().flame));
      net.host.manager.Spawn(object, owner.manager.ClientConnectionId());
      return entity;
    });
    EXPECT_TRUE(net.Until([&] { return Find(owner, made) != nullptr; }));
    net.Seconds(1.5);  // until the others see it
    return made;
  }
  Entity* Find(Program& program, const Entity& entity) { return program.manager.Find<Entity>(entity.ObjectId()); }
  Entity& At(Program& program) { return *Find(program, hero); }
  Blade& BladeAt(Program& program) { return *At(program).gameObject->GetComponent<Blade>(); }
  static ClipModel& ModelOf(const Entity& entity) { return *entity.gameObject->GetComponent<ClipModel>(); }
  std::vector<Program*> Everybody() { return {&net.host, &player, &watcher}; }
  template <class Do>
  auto AsPlayer(Do what) {
    return player.Run([&] { return what(At(player)); });
  }
  void GiveGun(int16_t ammo) { Give("Gun", ammo); }
  void Give(std::string_view weapon, int16_t ammo = 0) {
    net.host.Run([&] {
      auto hands = std::make_shared<EquipWeapons>();
      hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId(weapon));
      hands->rightHand->ammo = ammo;
      hero.SetEquipWeapons(hands);
    });
    net.Seconds(0.5);
  }
  void Kill() {
    net.host.Run([&] {
      hero.SetCurrentHp(0);
      hero.ValidateRecovery(EntityInfo::Empty);
    });
  }
  void ExpectIdleEverywhere() {
    for (Program* program : Everybody()) {
      const Entity& seen = At(*program);
      EXPECT_FALSE(seen.AttackComponent()->IsAttacking());
      EXPECT_FALSE(seen.UseSkillComponent()->IsUsingSkill());
      EXPECT_LE(seen.UseSkillComponent()->CastingSkillCountDown(), 0);
      EXPECT_FALSE(seen.ReloadComponent()->IsReloading());
      EXPECT_FALSE(seen.ChargeComponent()->IsCharging());
      EXPECT_EQ(seen.animActionType, AnimActionType::None);
      EXPECT_FALSE(ModelOf(seen).isCharging || ModelOf(seen).isCasting);
    }
  }
};

}  // namespace

// ---------------------------------------------------------------- attacks

TEST_F(CharacterActions, AnAttackIsTheSameForAllWhoSeeIt) {
  for (int attacks = 0; attacks < 6; ++attacks) {
    EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Attack(false); }));
    EXPECT_FALSE(AsPlayer([](Entity& me) { return me.Attack(false); }));
    net.Seconds(1.3);
  }
  ExpectIdleEverywhere();
  EXPECT_THAT(ModelOf(At(player)).played, SizeIs(6));
  for (Program* program : {&net.host, &watcher}) {
    EXPECT_EQ(ModelOf(At(*program)).played, ModelOf(At(player)).played);
    ASSERT_EQ(BladeAt(*program).shots.size(), BladeAt(player).shots.size());
    for (size_t i = 0; i < BladeAt(player).shots.size(); ++i)
      EXPECT_EQ(BladeAt(*program).shots[i], BladeAt(player).shots[i] + 16);
  }
}

TEST_F(CharacterActions, AClientStrikesNoMoreOftenThanItsClipsDo) {
  Blade &mine = BladeAt(player), &real = BladeAt(net.host);
  const auto say = [&](auto what) { player.Run([&] { what(); }); };

  say([&] { mine.SayAttack(1); });
  for (int i = 0; i < 5; ++i) say([&] { mine.SayLaunch(1); });
  net.Seconds(0.2);
  EXPECT_THAT(real.shots, IsEmpty()) << "its first trigger is still to come";
  net.Seconds(0.35);
  EXPECT_THAT(real.shots, ElementsAre(1 + 16));
  net.Seconds(0.8);
  EXPECT_THAT(real.shots, ElementsAre(1 + 16, 1 + 32));
  net.Seconds(3);

  real.shots.clear();
  for (int frame = 0; frame < 600; ++frame) {  // ten seconds
    say([&] { mine.SayAttack(2), mine.SayLaunch(2); });
    net.Frame();
  }
  net.Seconds(2);
  EXPECT_GE(real.shots.size(), 9u);
  EXPECT_LE(real.shots.size(), 11u);
  EXPECT_LE(ModelOf(At(watcher)).played.size(), 16u) << "nor do the others see more";
  net.Seconds(3);

  real.shots.clear();
  for (const uint8_t seed : {2, 4, 6}) {
    say([&] { mine.SayAttack(seed); });
    net.Seconds(1.1);
  }
  for (const uint8_t seed : {2, 4, 6}) say([&] { mine.SayLaunch(seed); });
  net.Seconds(0.2);
  EXPECT_THAT(real.shots, ElementsAre(6 + 16)) << "blows can't be saved up";
  say([&] { mine.SayAttack(8); });
  net.Seconds(5);
  say([&] { mine.SayLaunch(8); });
  net.Seconds(0.2);
  EXPECT_THAT(real.shots, SizeIs(1)) << "nor kept for later";
}

TEST_F(CharacterActions, AClientCannotStrikeInThePast) {
  Blade &mine = BladeAt(player), &real = BladeAt(net.host);
  const int64_t now = net.host.manager.ServerTimestamp();
  player.Run([&] { mine.SayAttack(1), mine.SayLaunch(1, now - 900), mine.SayLaunch(1, now + 90'000); });
  net.Seconds(1.5);
  ASSERT_THAT(real.times, SizeIs(2));
  EXPECT_GE(real.times[0], now + 400 - 300);
  EXPECT_LE(real.times[1], now + 800 + 100);

  net.network.SetLine({.delayMs = 500});  // or so the attacker claims
  net.Seconds(5);
  real.times.clear();
  player.Run([&] { mine.SayAttack(2), mine.SayLaunch(2, now); });
  EXPECT_TRUE(net.Until([&] { return !real.times.empty(); }));
  EXPECT_GE(real.times[0], net.host.manager.ServerTimestamp() - 400);
}

TEST_F(CharacterActions, WhoMayNotAttackOnTheServerDoesNot) {
  Blade &mine = BladeAt(player), &real = BladeAt(net.host);
  const auto attack = [&] {
    player.Run([&] { mine.SayAttack(2); });
    net.Seconds(0.7);
    player.Run([&] { mine.SayLaunch(2); });
    net.Seconds(1);
    return std::exchange(real.shots, {}).size();
  };
  EXPECT_EQ(attack(), 1u);
  GiveGun(1);
  EXPECT_EQ(attack(), 1u);
  EXPECT_EQ(hero.EquipWeapons()->rightHand->ammo, 0);
  EXPECT_EQ(attack(), 0u) << "no ammunition";
  GiveGun(3);
  net.host.Run([&] {
    const auto stunned = CharacterBuff::Create(BuffType::StatusEffect, TheData().stun.DataId(), 1);
    stunned->buffRemainsDuration = 60;
    hero.Buffs().Add(stunned);
  });
  EXPECT_EQ(attack(), 0u) << "stunned";
  EXPECT_LT(At(player).Buffs()[0]->buffRemainsDuration, 59.5f) << "its owner sees how long it lasts";
  net.host.Run([&] { hero.Buffs().Clear(); });
  EXPECT_EQ(attack(), 1u);
  player.Run([&] { mine.SayAttack(2); });
  net.Seconds(0.3);
  Kill();
  player.Run([&] { mine.SayLaunch(2); });
  net.Seconds(1);
  EXPECT_THAT(real.shots, IsEmpty()) << "dead";
}

TEST_F(CharacterActions, OneBulletIsOneShotHoweverLongTheBurst) {
  for (Program* program : Everybody()) ModelOf(At(*program)).special = ClipModel::Swing(1);
  GiveGun(1);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Attack(false); }));
  net.Seconds(2);
  for (Program* program : Everybody()) EXPECT_THAT(BladeAt(*program).shots, SizeIs(1));
  for (Program* program : {&player, &watcher}) EXPECT_EQ(ModelOf(At(*program)).launches, 1);
  EXPECT_EQ(At(player).EquipWeapons()->rightHand->ammo, 0);
}

TEST_F(CharacterActions, EachShardOfAThrownWeaponHitsOnce) {
  for (Program* program : Everybody()) program->Run([] { TheData().shards.destroyImmediatelyAfterFired = true; });
  Give("Shards");
  std::map<Program*, std::vector<Vector3>> staggers;
  for (Program* program : Everybody())
    At(*program).onLaunchDamageEntity.Add(nullptr,
                                          [&, program](const DamageLaunch& launch, const DamageHitObjects& hitObjects) {
                                            staggers[program].push_back(launch.stagger);
                                            EXPECT_THAT(hitObjects, SizeIs(1));
                                          });
  player.Run([&] { BladeAt(player).SayAttack(2); });
  net.Seconds(0.8);
  EXPECT_EQ(hero.EquipWeapons()->rightHand->dataId, 0);
  player.Run([&] { BladeAt(player).SayLaunch(2); });
  net.Seconds(1);
  ASSERT_THAT(staggers[&net.host], SizeIs(5));
  EXPECT_EQ(staggers[&watcher], staggers[&net.host]);
  EXPECT_NE(staggers[&net.host][0], staggers[&net.host][1]);
  EXPECT_EQ(other.CurrentHp(), 90);
  EXPECT_EQ(Find(watcher, other)->CurrentHp(), 90);
  EXPECT_EQ(At(watcher).EquipWeapons()->rightHand->dataId, 0) << "the hand is seen empty";
}

TEST_F(CharacterActions, AWeaponPutAwayGivesNothingAndStaysOne) {
  GiveGun(2);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Attack(false); }));
  net.Seconds(0.2);
  net.host.Run([&] {
    hero.NonEquipItems().Add(hero.EquipWeapons()->rightHand);
    hero.SetEquipWeapons(std::make_shared<EquipWeapons>());
  });
  net.Seconds(1.5);
  EXPECT_THAT(BladeAt(net.host).shots, IsEmpty());
  EXPECT_EQ(hero.EquipWeapons()->rightHand->dataId, 0);
  EXPECT_EQ(hero.NonEquipItems()[0]->ammo, 2);
}

TEST_F(CharacterActions, AnHonestClientLosesNothingOnABadLine) {
  net.network.SetLine({.delayMs = 80, .jitterMs = 60, .loss = 0.03});
  int attacks = 0;
  for (int frame = 0; frame < 60 * 60; ++frame) {  // holds one button, then the other, for a minute
    if (frame % 600 == 0) net.host.Run([&] { hero.SkillUsages().Clear(), hero.SetCurrentMp(100); });
    if (frame % 600 < 300) attacks += AsPlayer([](Entity& me) { return me.Attack(false); });
    else AsPlayer([](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); });
    net.Frame();
  }
  net.Seconds(4);
  EXPECT_GE(attacks, 24);
  EXPECT_EQ(BladeAt(net.host).shots.size(), BladeAt(player).shots.size());
  EXPECT_EQ(ModelOf(At(watcher)).played.size(), ModelOf(At(player)).played.size()) << "others see all of it";
  const auto uses = [](Program& program) { return program.Run([] { return TheData().flame.uses.size(); }); };
  EXPECT_EQ(uses(player), 12u);
  EXPECT_EQ(uses(net.host), 12u);
}

// In a game of its own.
static BasePlayerCharacterEntity& MakeDuellist(const ActionAnimation& clip) {
  TheData();
  MakeTemplate<Blade, void>("Duellist");
  engine::NetworkObject& object = *Host().Instantiate(engine::NameHash("Duellist"));
  auto& hero = *object.gameObject->GetComponent<BasePlayerCharacterEntity>();
  hero.SetDataId(TheData().knight.DataId());
  hero.SetLevel(1);
  hero.SetCurrentHp(100);
  object.gameObject->GetComponent<ClipModel>()->special = clip;
  Host().Spawn(object);
  return hero;
}

TEST(CharacterAttacks, AreAsManyHoweverLongFramesTake) {
  for (const double frame : {0.005, 0.03, 0.08}) {
    TestGame game;
    BasePlayerCharacterEntity& hero = MakeDuellist({.triggerDurations = {0.27f}, .totalDuration = 0.57f});
    game.Frames(10);
    int blows = 0;
    for (double time = 0; time < 57; time += frame) {
      hero.SetCurrentHp(100);  // or it would starve
      if (!hero.AttackComponent()->IsAttacking()) blows += hero.Attack(false);
      game.Frame(frame);
    }
    EXPECT_NEAR(blows, 100, 2) << frame;
  }
}

TEST(CharacterAttacks, KeepTimeWithTheirClips) {
  struct Case {
    ActionAnimation clip;
    std::vector<double> triggers;
    double end;
  };
  const std::vector<Case> cases{
      {{.animSpeedRate = 2, .triggerDurations = {0.3f, 0.2f}, .totalDuration = 1}, {0.15, 0.25}, 0.5},
      {{.triggerDurations = {0.6f, 0.6f, 0.6f}, .totalDuration = 1}, {0.6, 1.2}, 1.2},
      {{.animSpeedRate = 0, .triggerDurations = {0.1f}, .totalDuration = 0.2f}, {0.1}, 0.2},
      {{.triggerDurations = {}, .totalDuration = 0.2f}, {}, 0.2}};
  for (const Case& each : cases) {
    TestGame game;
    BasePlayerCharacterEntity& hero = MakeDuellist(each.clip);
    game.Frames(10);

    const double start = game.time.unscaledTime;
    std::vector<double> triggers;
    hero.onAttackRoutine.Add(nullptr,
                             [&](const AttackTrigger&) { triggers.push_back(game.time.unscaledTime - start); });
    EXPECT_TRUE(hero.Attack(false));
    while (hero.AttackComponent()->IsAttacking() && game.time.unscaledTime < start + 5) game.Frame(0.005);
    EXPECT_NEAR(game.time.unscaledTime - start, each.end, 0.03);
    EXPECT_NEAR(hero.AttackComponent()->LastAttackEndTime() - start, each.end, 0.03);
    EXPECT_THAT(triggers, testing::Pointwise(testing::DoubleNear(0.02), each.triggers));

    game.time.unscaledTime = 30 * 86400;  // a server that has run for a month
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(TheData().shards);
    hero.SetEquipWeapons(hands);
    game.Frames(10);
    EXPECT_TRUE(hero.Attack(false));
    game.Frames(2);
    EXPECT_EQ(hero.GetMoveSpeed(), 0) << "he stands while he strikes";
    while (hero.AttackComponent()->IsAttacking() && game.time.unscaledTime < 30 * 86400 + 5) game.Frame(0.005);
    game.Frames(24, 0.005);
    EXPECT_GT(hero.GetMoveSpeed(), 0) << "his own program lets him go";
  }
}

TEST(CharacterAttacks, AnArrowAddsItsOwnHarm) {
  TestGame game;
  BasePlayerCharacterEntity& hero = MakeDuellist({.triggerDurations = {0.1f}, .totalDuration = 0.2f});
  auto& bow = game.Make<WeaponItem>("Bow");
  bow.weaponType = TheData().gun.weaponType;
  TheData().bullet.increaseDamages = {{game.instance.defaultDamageElement, {.baseAmount = {50, 50}}}};
  GameInstance::AddItems({&bow});
  hero.NonEquipItems().Add(CharacterItem::Create(TheData().bullet, 1, 1));
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(bow);
  hero.SetEquipWeapons(hands);
  float harm = 0;
  hero.onLaunchDamageEntity.Add(nullptr, [&](const DamageLaunch& shot, const DamageHitObjects&) {
    for (const auto& [element, amount] : *shot.damageAmounts) harm += amount.min;
  });
  game.Frames(10);
  EXPECT_TRUE(hero.Attack(false));
  game.Seconds(0.5);
  EXPECT_GE(harm, 50);
}

// ---------------------------------------------------------------- skills

TEST_F(CharacterActions, ASkillIsCastThenStrikesForEverybody) {
  const uint32_t target = other.ObjectId();
  EXPECT_TRUE(AsPlayer([&](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, target, {}); }));
  net.Seconds(0.8);
  for (Program* program : Everybody()) {
    EXPECT_EQ(At(*program).UseSkillComponent()->UsingSkill(), program->Run([] { return &TheData().flame; }));
    EXPECT_GT(At(*program).UseSkillComponent()->CastingSkillCountDown(), 0);
    EXPECT_TRUE(ModelOf(At(*program)).isCasting);
    EXPECT_EQ(program->Run([&] { return At(*program).GetMoveSpeed(); }), 0) << "it stands while it casts";
  }
  EXPECT_EQ(hero.CurrentMp(), 90);
  EXPECT_FALSE(AsPlayer([&](Entity& me) { return me.Attack(false); }));
  net.Seconds(1.6);
  const auto uses = [](Program& program) { return program.Run([] { return TheData().flame.uses; }); };
  ASSERT_THAT(uses(player), SizeIs(2));
  for (Program* program : {&net.host, &watcher}) {
    ASSERT_THAT(uses(*program), SizeIs(2));
    for (size_t i = 0; i < 2; ++i) {
      EXPECT_EQ(uses(*program)[i].hitIndex, uses(player)[i].hitIndex + 1);
      EXPECT_EQ(uses(*program)[i].seed, uses(player)[i].seed + 16);
      EXPECT_EQ(uses(*program)[i].target, target);
    }
  }
  UITextKeys told{};
  player.Run([&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [&](UITextKeys message) { told = message; });
  });
  EXPECT_FALSE(AsPlayer([&](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, target, {}); }));
  AsPlayer([&](Entity& me) { me.UseSkillComponent()->UseSkill(TheData().flame.DataId(), false, target, {}); });
  net.Seconds(2.5);
  EXPECT_EQ(told, UITextKeys::UI_ERROR_SKILL_IS_COOLING_DOWN);
  EXPECT_THAT(uses(net.host), SizeIs(2)) << "the server refuses a modified program, too";
  EXPECT_LT(At(player).SkillUsages()[0]->coolDownRemainsDuration, 28) << "its owner sees how long it cools down";
}

TEST_F(CharacterActions, ASkillMayLookLikeABlow) {
  for (Program* program : Everybody())
    program->Run([&] {
      TheData().flame.isAttack = true;
      ModelOf(At(*program)).ofSkills = SkillActivateAnimationType::UseAttackAnimation;
    });
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); }));
  net.Seconds(2.5);
  for (Program* program : Everybody()) {
    ASSERT_THAT(ModelOf(At(*program)).played, SizeIs(1));
    EXPECT_EQ(ModelOf(At(*program)).played[0] / 10, static_cast<int>(AnimActionType::AttackRightHand));
  }
}

TEST_F(CharacterActions, AQuickSkillComesBetweenTwoBlowsOnASlowLine) {
  net.network.SetLine({.delayMs = 100});
  for (Program* program : Everybody())
    program->Run([&] {
      TheData().flame.castDuration.baseAmount = 0;
      ModelOf(At(*program)).special = ActionAnimation{.triggerDurations = {0.3f}, .totalDuration = 0.5f};
    });
  for (const bool isScroll : {false, true}) {
    net.host.Run([&] {
      hero.SkillUsages().Clear();
      hero.NonEquipItems().Add(CharacterItem::Create(TheData().scroll, 1, 1));
    });
    net.Seconds(1);
    EXPECT_TRUE(AsPlayer([&](Entity& me) {
      return isScroll ? me.UseSkillItem(0, false, 0, {}) : me.UseSkill(TheData().flame.DataId(), false, 0, {});
    }));
    for (int frame = 0; frame < 90; ++frame) {
      AsPlayer([](Entity& me) { return me.Attack(false); });
      net.Frame();
    }
    EXPECT_THAT(net.host.Run([] { return TheData().flame.uses; }), SizeIs(isScroll ? 2 : 1));
  }
  EXPECT_THAT(BladeAt(net.host).shots, SizeIs(testing::Ge(1)));
}

TEST_F(CharacterActions, AnInterruptedCastLeavesNothingBehind) {
  AsPlayer([&](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); });
  net.Seconds(0.5);
  net.host.Run([&] { hero.InterruptCastingSkill(); });
  net.Seconds(0.2);
  ExpectIdleEverywhere();
  for (Program* program : Everybody()) EXPECT_TRUE(At(*program).UseSkillComponent()->IsCastingSkillInterrupted());
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Attack(false); })) << "its hands are free at once";
  net.Seconds(2);
  for (Program* program : Everybody()) EXPECT_THAT(program->Run([] { return TheData().flame.uses; }), IsEmpty());
  EXPECT_FALSE(BladeAt(net.host).shots.empty());
  ASSERT_EQ(hero.SkillUsages().Count(), 1) << "what it cost is spent";

  const int stops = ModelOf(hero).stops;
  net.host.Run([&] { hero.InterruptCastingSkill(); });
  EXPECT_EQ(ModelOf(hero).stops, stops) << "nothing is being cast any more";

  for (Program* program : Everybody()) program->Run([] { TheData().flame.canBeInterruptedWhileCasting = false; });
  net.host.Run([&] { hero.SkillUsages().Clear(); });
  net.Seconds(0.2);
  EXPECT_TRUE(AsPlayer([&](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); }));
  net.Seconds(0.5);
  net.host.Run([&] { hero.InterruptCastingSkill(); });
  net.Seconds(2);
  EXPECT_THAT(net.host.Run([] { return TheData().flame.uses; }), SizeIs(2)) << "nothing breaks it off";
}

TEST_F(CharacterActions, AScrollIsSpentOnceForOneSpell) {
  net.host.Run([&] {
    hero.NonEquipItems().Add(CharacterItem::Create(TheData().scroll, 1, 1));
    hero.NonEquipItems().Add(CharacterItem::Create(TheData().bullet, 1, 1));
  });
  net.Seconds(0.5);
  EXPECT_FALSE(AsPlayer([](Entity& me) { return me.UseSkillItem(1, false, 0, {}); }));
  net.Seconds(0.2);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.UseSkillItem(0, false, 0, {}); }));
  for (const int16_t index : {-1, 0, 1, 7})
    AsPlayer([&](Entity& me) { me.UseSkillComponent()->UseSkillItem(index, false, 0, {}); });
  net.Seconds(2.5);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, TheData().scroll.DataId()), 0);
  EXPECT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_THAT(net.host.Run([] { return TheData().flame.uses; }), SizeIs(2));
}

TEST_F(CharacterActions, ASkillMayCostALife) {
  for (Program* program : Everybody()) program->Run([] { TheData().flame.consumeHp.baseAmount = 100; });
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  AsPlayer([&](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); });
  net.Seconds(3);
  EXPECT_EQ(deaths, 1);
  ExpectIdleEverywhere();
  EXPECT_THAT(net.host.Run([] { return TheData().flame.uses; }), IsEmpty());
}

// ---------------------------------------------------------------- reloading, charging, dying

TEST_F(CharacterActions, AMagazineTakesWhatIsMissing) {
  GiveGun(1);
  net.host.Run([&] { hero.NonEquipItems().Add(CharacterItem::Create(TheData().bullet, 1, 10)); });
  net.Seconds(0.5);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Reload(false); }));
  net.Seconds(0.3);
  EXPECT_EQ(At(watcher).ReloadComponent()->ReloadingAmmoAmount(), 2);
  EXPECT_THAT(ModelOf(At(watcher)).played, SizeIs(1));
  EXPECT_FLOAT_EQ(AsPlayer([](const Entity& me) { return me.GetMoveSpeed(); }), 2.5f);
  EXPECT_EQ(hero.EquipWeapons()->rightHand->ammo, 1);
  net.Seconds(1.5);
  EXPECT_EQ(At(player).EquipWeapons()->rightHand->ammo, 3);
  EXPECT_EQ(hero.NonEquipItems()[0]->amount, 8);
  EXPECT_FALSE(AsPlayer([](Entity& me) { return me.Reload(false); }));
  ExpectIdleEverywhere();

  net.host.Run([&] { hero.EquipWeapons()->rightHand->ammo = 0, hero.SetEquipWeapons(hero.EquipWeapons()); });
  net.Seconds(0.5);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Reload(false); }));
  net.Seconds(0.2);
  net.host.Run([&] { hero.SetEquipWeapons(std::make_shared<EquipWeapons>()); });
  net.Seconds(1.5);
  EXPECT_EQ(hero.EquipWeapons()->rightHand->dataId, 0) << "it is not in the hand again";
  EXPECT_EQ(hero.NonEquipItems()[0]->amount, 8);
}

TEST_F(CharacterActions, AMagazineIsFullAtLastHoweverManyMovesThatTakes) {
  const ActionAnimation inTwo{.triggerDurations = {0.2f, 0.2f}, .totalDuration = 0.5f};
  for (Program* program : Everybody()) program->Run([&] { ModelOf(At(*program)).special = inTwo; });
  GiveGun(0);
  net.host.Run([&] { hero.NonEquipItems().Add(CharacterItem::Create(TheData().bullet, 1, 10)); });
  for (const int32_t loaded : {2, 3}) {  // what can't be shared out evenly is left for the next time
    net.Seconds(0.5);
    EXPECT_TRUE(AsPlayer([](Entity& me) { return me.Reload(false); }));
    net.Seconds(1.5);
    EXPECT_EQ(hero.EquipWeapons()->rightHand->ammo, loaded);
    EXPECT_EQ(hero.NonEquipItems()[0]->amount, 10 - loaded);
  }
}

TEST_F(CharacterActions, WhatIsDrawnIsLoweredForAllWhoSeeIt) {
  GiveGun(1);
  EXPECT_TRUE(AsPlayer([](Entity& me) { return me.StartCharge(false); }));
  net.Seconds(0.3);
  EXPECT_TRUE(ModelOf(At(watcher)).isCharging);
  EXPECT_FLOAT_EQ(AsPlayer([](const Entity& me) { return me.GetMoveSpeed(); }), 2.5f);
  AsPlayer([](Entity& me) { return me.StopCharge(); });
  net.Seconds(0.3);
  ExpectIdleEverywhere();
}

TEST_F(CharacterActions, DeathEndsWhateverItWasDoing) {
  GiveGun(1);
  net.host.Run([&] { hero.NonEquipItems().Add(CharacterItem::Create(TheData().bullet, 1, 10)); });
  net.Seconds(0.5);
  const std::vector<std::function<bool(Entity&)>> actions{
      [](Entity& me) { return me.StartCharge(false); }, [](Entity& me) { return me.Reload(false); },
      [](Entity& me) { return me.Attack(false); },
      [](Entity& me) { return me.UseSkill(TheData().flame.DataId(), false, 0, {}); }};
  for (const auto& action : actions) {
    EXPECT_TRUE(AsPlayer(action));
    net.Seconds(0.3);
    EXPECT_TRUE(At(watcher).ChargeComponent()->IsCharging() || At(watcher).animActionType != AnimActionType::None);
    Kill();
    net.Seconds(0.2);
    ExpectIdleEverywhere();
    net.Seconds(2);
    EXPECT_THAT(BladeAt(net.host).shots, IsEmpty());
    EXPECT_THAT(net.host.Run([] { return TheData().flame.uses; }), IsEmpty());
    EXPECT_EQ(hero.EquipWeapons()->rightHand->ammo, 1);
    net.host.Run([&] { hero.SetCurrentHp(100), hero.OnRespawn(); });
    net.Seconds(0.5);
  }
}

TEST_F(CharacterActions, ABlowMayBeTheLastThingItsAttackerDoes) {
  BladeAt(net.host).onShot = [&] { Kill(); };
  player.Run([&] { BladeAt(player).SayAttack(1), BladeAt(player).SayLaunch(1), BladeAt(player).SayLaunch(1); });
  net.Seconds(2);
  EXPECT_THAT(BladeAt(net.host).shots, SizeIs(1));
  ExpectIdleEverywhere();

  net.host.Run([&] { hero.SetCurrentHp(100), hero.OnRespawn(); });
  net.Seconds(0.5);
  const uint32_t id = hero.ObjectId();
  BladeAt(net.host).onShot = [&] { hero.NetworkDestroy(); };
  player.Run([&] { BladeAt(player).SayAttack(1), BladeAt(player).SayLaunch(1), BladeAt(player).SayLaunch(1); });
  net.Seconds(2);
  EXPECT_FALSE(watcher.manager.Find(id));
}

// ---------------------------------------------------------------- decided by the server

TEST_F(CharacterActions, AVeteranAsksTheServerAndAimsThere) {
  net.host.Run([&] { hero.NetworkDestroy(); });  // a player has one character
  Entity& veteran = Spawn("Veteran", player);
  Entity &mine = *Find(player, veteran), &seen = *Find(watcher, veteran);
  std::vector<int> triggers;
  int launches = 0;
  for (Entity* each : {&veteran, &mine, &seen}) {
    triggers.push_back(0);
    each->onAttackRoutine.Add(nullptr, [&triggers, i = triggers.size() - 1](const AttackTrigger&) { ++triggers[i]; });
    each->onLaunchDamageEntity.Add(nullptr, [&](const DamageLaunch&, const DamageHitObjects&) { ++launches; });
  }
  const auto aim = AimPosition::CreatePosition({3, 4, 5});
  mine.aimPosition = aim;
  EXPECT_TRUE(player.Run([&] { return mine.Attack(false); }));
  EXPECT_FALSE(mine.AttackComponent()->IsAttacking());
  net.Seconds(0.3);
  EXPECT_TRUE(mine.AttackComponent()->IsAttacking());
  EXPECT_EQ(veteran.aimPosition.position, aim.position);
  net.Seconds(1.2);
  EXPECT_THAT(triggers, Each(triggers[0]));
  EXPECT_GT(triggers[0], 0);
  EXPECT_EQ(launches, 3 * triggers[0]);
  EXPECT_EQ(ModelOf(mine).played, ModelOf(veteran).played);
  EXPECT_EQ(ModelOf(seen).played, ModelOf(veteran).played);

  EXPECT_TRUE(player.Run([&] { return mine.UseSkill(TheData().flame.DataId(), false, 0, {}); }));
  net.Seconds(2.5);
  const auto uses = [](Program& program) { return program.Run([] { return TheData().flame.uses; }); };
  for (Program* program : Everybody()) {
    ASSERT_THAT(uses(*program), SizeIs(2));
    for (size_t i = 0; i < 2; ++i) {
      EXPECT_EQ(uses(*program)[i].hitIndex, static_cast<int32_t>(i));
      EXPECT_EQ(uses(*program)[i].seed, uses(net.host)[i].seed);
      EXPECT_EQ(uses(*program)[i].aim.position, aim.position);
    }
  }
}
