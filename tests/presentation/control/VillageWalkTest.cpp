// A player walks from the meadow over the bridge and through the village to the goblins, and wins a fight there. All
// with real keys and a real pointer, in the unchanged starter game. In a real window (tests/play/hour) it uses the
// lowest quality and prints the frame rate of the fight.
#include "character/CharacterDataCache.h"
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/MonsterActivityComponent.h"
#include "combat/MonsterSpawnArea.h"
#include "core/GenericUtils.h"
#include "engine/animation/BaseAnimator.h"
#include "engine/view/Camera.h"
#include "engine/view/MeshRenderer.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientSocialActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/PartyMessages.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
#include "tests/kit/GamePlayer.h"
#include "ui/framework/IItemUIVisibilityManager.h"
#include "ui/framework/Wrappers.h"
#include "ui/hud/UINpcEntity.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/Loot.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

// The way, beginning at the meadow; heights are those of the ground.
constexpr Vector3 MEADOW{34, 0, -1};
const std::vector<Vector3> WAY{{20, 0, 0},  {12, 0, -1}, {2, 0, 0},      {-7, 0, 0.8f},
                               {-17, 0, 2}, {-24, 0, 9}, {-38, 0, 10.5f}};
constexpr Vector3 GOBLINS{-50, 0, 11};

class VillageWalk : public testing::Test {
 protected:
  // The hero is strong, and begins on the meadow.
  void SetUp() override {
    friends.frame = 1.0 / 30;
    ada.game.Shared<engine::Input>().platform = platform;
    ada.Enter("Single player", "Ada");
    ada.game.Run([&] {
      BasePlayerCharacterEntity& hero = ada.Hero();
      hero.SetLevel(20);
      for (int i = 0; i < hero.Attributes().Count(); ++i) {
        const CharacterAttributePtr attribute = hero.Attributes()[i];
        attribute->amount = 40;
        hero.Attributes().Set(i, attribute);
      }
      hero.Teleport(MEADOW, {});
      Prepare(hero);
    });
    ada.Wait(1);
    ada.game.Run([&] { ada.Hero().SetCurrentHp(ada.Hero().MaxHp()); });
    if (!ada.game.window) return;
    Set("Graphics", "Fastest");
  }
  virtual void Prepare(BasePlayerCharacterEntity&) {}
  void Set(const char* page, const char* choice) {
    ada.Key(KeyCode::Escape);
    ada.Click("Settings");
    ada.Click(page);
    ada.Click(choice);
    ada.Key(KeyCode::Escape);
  }

  const Vector3& Here() { return ada.Hero().transform->Position(); }
  std::string Place() { return engine::Str(Here().x, " ", Here().z); }
  engine::Ref<BaseMonsterCharacterEntity> NearestGoblin() {
    return ada.Nearest<BaseMonsterCharacterEntity>(
        [](const BaseMonsterCharacterEntity& each) { return !each.IsDead(); });
  }
  float AwayFromGoblins() { return ada.Away(NearestGoblin()->transform->Position()); }

  // Waits for the end of the fight that the last press or click began.
  void ExpectVictory(const engine::Ref<BaseMonsterCharacterEntity>& goblin) {
    if (ada.game.window) ada.game.window->Pace();
    EXPECT_TRUE(ada.Until([&] { return !goblin || goblin->IsDead(); }, 30));
    EXPECT_FALSE(ada.Hero().IsDead()) << ada.game.Run(
        [&] { return engine::Str("it has ", goblin ? goblin->CurrentHp() : 0, " of ", goblin ? goblin->MaxHp() : 0); });
    if (ada.game.window) std::cout << "The fight: " << ada.game.window->Pace() << std::endl;
    ada.Picture("victory");
  }

  Vector3 Before(float away) {  // her feet
    const engine::Transform& feet = ada.Hero().MovementTransform();
    return feet.Position() + feet.Forward() * away;
  }
  void SendMonstersAway() {  // one that strolls by would be clicked on
    ada.game.Run([&] {
      for (auto* each : ada.game.scenes.FindAll<MonsterSpawnArea>()) engine::Destroy(*each->gameObject);
      for (auto* each : ada.game.scenes.FindAll<BaseMonsterCharacterEntity>()) each->NetworkDestroy();
    });
  }
  engine::Ref<ItemDropEntity> DropApple(const Vector3& place) {
    const engine::Ref<ItemDropEntity> apple = ada.game.Run([&] {
      return ItemDropEntity::DropItem(GameInstance::Singleton()->itemDropEntityPrefab, LootPlace{place, {}},
                                      CharacterItem::Create(GenericUtils::GenerateHashId("Apple")), {}, 60);
    });
    ada.Wait(0.3);
    return apple;
  }
  // Something lies before her while she strikes.
  engine::Ref<ItemDropEntity> FindAppleInTheMiddleOfABlow(const std::function<void()>& strike) {
    const engine::Ref<ItemDropEntity> apple = DropApple(Before(0.8f));
    strike();
    EXPECT_TRUE(ada.Until([&] { return ada.game.Run([&] { return !ada.Hero().CanDoActions(); }); }, 1));
    return apple;
  }

  // The key that she came with is still held when the talk begins.
  void ExpectTalkOnTheRun(const std::function<bool(const Vector3&)>& turnTo) {
    const auto talks = [&] { return ada.game.Run([&] { return ada.game.scenes.FindByName("NpcDialog") != nullptr; }); };
    ada.game.Run([&] { ada.Hero().Teleport({0, 0, 8}, {}); });
    ada.Wait(0.5);
    const Vector3 nan = ada.Nearest<NpcEntity>([](const NpcEntity& each) { return each.EntityTitle() == "Nan Willow"; })
                            ->transform->Position();
    ada.Until([&] { return turnTo(nan + Vector3{0, 1.2f, 0}); }, 3);
    ada.game.hand.Hold(KeyCode::W);
    ada.Wait(0.2);
    ada.Key(KeyCode::E);
    ada.Wait(0.5);
    EXPECT_TRUE(talks());
    ada.game.hand.Let(KeyCode::W);
    ada.Wait(0.2);
    EXPECT_TRUE(talks());
  }

  // ---- what thumbs touch
  GameObject& Control(const char* name) {
    return *ada.game.Run([&] { return ada.game.scenes.FindByName("Touch")->FindChild(name); });
  }
  Vector2 MiddleOf(const char* name) {
    return ada.game.Run([&] { return Hand::MiddleOf(Control(name)); });
  }
  void Tap(const Vector2& point) {
    ada.game.hand.Finger(9, engine::TouchPhase::Began, point);
    ada.game.hand.Finger(9, engine::TouchPhase::Ended, point);
  }

  engine::Platform platform = engine::Platform::Desktop;
  HomeFriends friends;
  GamePlayer ada{friends};
};

// The same walk and fight on a phone.
class VillageTouch : public VillageWalk {
 protected:
  VillageTouch() { platform = engine::Platform::Mobile; }
};

// The same with a bow and a crosshair: the mouse turns the view, and shots go to its centre.
class VillageHunt : public VillageWalk {
 protected:
  void SetUp() override {
    VillageWalk::SetUp();
    Set("Camera", "Crosshair");
    ada.Wait(0.5);
    ASSERT_TRUE(ada.game.Run([] { return BasePlayerCharacterController::Singleton()->IsShooter(); }));
  }
  void Prepare(BasePlayerCharacterEntity& hero) override {
    const auto take = [](const char* item, int16_t amount) {
      return CharacterItem::Create(GenericUtils::GenerateHashId(item), 1, amount);
    };
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = take("HuntingBow", 1);
    hero.SetEquipWeapons(hands);
    CharacterDataExtension::IncreaseItems(hero, take("WoodenArrow", 99));
    CharacterDataExtension::IncreaseItems(hero, take("HorseWhistle", 1));
  }

  // Turns the view towards a place, no faster than a hand does. True once the place is in the centre.
  bool AimAt(const Vector3& place) {
    constexpr float MAX_PIXELS = 60, DEGREES_A_PIXEL = 0.3f, NEAR = 0.6f;
    const engine::Transform& eye = *ada.Camera().transform;
    const Vector3 way = Quaternion::LookRotation(place - eye.Position()).EulerAngles(), now = eye.EulerAngles();
    const Vector2 off{engine::DeltaAngle(now.y, way.y), engine::DeltaAngle(way.x, now.x)};
    const auto pixels = [=](float degrees) { return std::clamp(degrees / DEGREES_A_PIXEL, -MAX_PIXELS, MAX_PIXELS); };
    ada.game.hand.MoveTo(ada.game.Shared<engine::Input>().PointerPosition() + Vector2{pixels(off.x), pixels(off.y)});
    return std::abs(off.x) < NEAR && std::abs(off.y) < NEAR;
  }
  bool GoTowards(const Vector3& place, float near) {
    return ada.Until([&] { return AimAt({place.x, Here().y + 1.2f, place.z}), ada.Away(place) < near; }, 15);
  }
  // Attacks, if the place is in the centre.
  bool Shoot(const Vector3& place) {
    if (!AimAt(place)) return false;
    ada.game.hand.Press();
    ada.game.hand.Release();
    return true;
  }
};

// The same in first person.
class VillageEyes : public VillageHunt {
 protected:
  void SetUp() override {
    VillageHunt::SetUp();
    ada.Key(KeyCode::V);
    ada.Wait(0.7);
  }
  void Hold(const char* right, const char* left = nullptr) {
    ada.game.Run([&] {
      auto hands = std::make_shared<EquipWeapons>();
      hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId(right));
      if (left) hands->leftHand = CharacterItem::Create(GenericUtils::GenerateHashId(left));
      ada.Hero().SetEquipWeapons(hands);
    });
    ada.Wait(0.5);
  }
  float BetweenHerHands() {
    return ada.game.Run([&] {
      auto* hands =
          ada.Hero().ModelManager().MainFpsModel()->gameObject->GetComponentInChildren<engine::BaseAnimator>();
      return Distance(hands->FindBone("hand_l")->transform.Position(), hands->FindBone("hand_r")->transform.Position());
    });
  }
  void ExpectEyesInHerHead(const char* when) {
    const float aboveNeck = ada.game.Run([&] {
      auto* body = ada.Hero().gameObject->GetComponentInChildren<engine::BaseAnimator>(true);
      return ada.Camera().transform->Position().y - body->FindBone("neck")->transform.Position().y;
    });
    EXPECT_NEAR(aboveNeck, 0.2f, 0.1f) << when;
    ada.Picture(engine::Str("her eyes ", when));
  }
};

// The same with a crosshair on a phone.
class VillageTouchHunt : public VillageHunt {
 protected:
  VillageTouchHunt() { platform = engine::Platform::Mobile; }

  // Turns the view towards a place by swiping over the screen.
  bool SwipeTo(const Vector3& place) {
    using enum engine::TouchPhase;
    constexpr float DEGREES_A_PIXEL = 0.35f, NEAR = 0.8f;
    constexpr float MAX_SWIPE = 40;  // a swipe ends where it comes upon a button, like that for sprinting
    const engine::Transform& eye = *ada.Camera().transform;
    const Vector3 way = Quaternion::LookRotation(place - eye.Position()).EulerAngles(), now = eye.EulerAngles();
    const Vector2 off{std::clamp(engine::DeltaAngle(now.y, way.y), -MAX_SWIPE, MAX_SWIPE),
                      engine::DeltaAngle(way.x, now.x)};
    const Vector2 from{620, 300};  // left of what lies around, which has a list
    ada.game.hand.Finger(2, Began, from);
    ada.game.hand.Finger(2, Moved, from + off / DEGREES_A_PIXEL);
    ada.game.hand.Finger(2, Ended, from + off / DEGREES_A_PIXEL);
    ada.game.Frames(2);
    return std::abs(off.x) < NEAR && std::abs(off.y) < NEAR;
  }
};

}  // namespace

TEST_F(VillageWalk, ByKeys) {
  const Vector3 before = Here();
  ada.game.hand.Hold(KeyCode::W);
  ada.game.Frame();
  EXPECT_GT(Distance(Here(), before), 0.02f) << "he answers in the frame of the press";
  for (const Vector3& next : WAY)
    ASSERT_TRUE(ada.Until([&] { return ada.LookAt(next), ada.Away(next) < 2; }, 15)) << Place();
  ASSERT_TRUE(ada.Until([&] { return ada.LookAt(GOBLINS), AwayFromGoblins() < 8; }, 15));
  ada.game.hand.Let(KeyCode::W);

  const auto goblin = NearestGoblin();
  ada.game.hand.Hold(KeyCode::LeftControl);
  ExpectVictory(goblin);
  ada.game.hand.Let(KeyCode::LeftControl);
}

TEST_F(VillageWalk, ByClicks) {
  for (const Vector3& next : WAY) ASSERT_TRUE(ada.TryToGo({next.x, Here().y, next.z}, 3)) << Place();
  ASSERT_TRUE(ada.TryToGo({GOBLINS.x, Here().y, GOBLINS.z}, 8)) << Place();

  const auto goblin = NearestGoblin();
  ada.ClickOn(goblin->OpponentAimTransform().transform.Position());
  EXPECT_EQ(ada.game.Run([] { return BasePlayerCharacterController::Singleton()->TargetEntity(); }), goblin.Get());
  // She uses a skill on herself in the fight, and then goes on fighting.
  ada.game.Run([&] {
    const BaseSkill& song = *ada.game.assets.Load<BaseSkill>("data/skills/BattleSong");
    ada.Hero().Skills().Add(CharacterSkill::Create(song, 1));
    ada.Hero().AssignSkillHotkey("5", song);
  });
  ASSERT_TRUE(ada.Until([&] { return goblin->CurrentHp() < goblin->MaxHp(); }, 10));
  ada.Key(KeyCode::Alpha5);
  EXPECT_TRUE(ada.Until([&] { return ada.Hero().Buffs().Count() > 0; }));
  ExpectVictory(goblin);
}

TEST_F(VillageWalk, EndsAHunt) {
  const auto wolf = ada.Nearest<BaseMonsterCharacterEntity>(
      [](const BaseMonsterCharacterEntity& each) { return each.characterDatabase->Id() == "GreyWolf"; });
  ASSERT_TRUE(wolf);
  const Vector3 edge{-4, 0, 26};
  const auto isHunting = [&] { return ada.game.Run([&] { return wolf->GetTargetEntity() == &ada.Hero(); }); };
  ada.game.Run([&] {
    ada.Hero().Teleport(edge, {});
    wolf->Teleport(edge + Vector3{0, 0, 5}, {});
  });
  ASSERT_TRUE(ada.Until([&] { return ada.game.Run([&] { wolf->SetAttackTarget(&ada.Hero()); }), isHunting(); }));
  ada.GoTo({0, 0, 10});
  EXPECT_FALSE(isHunting());
  const int32_t hp = ada.Hero().CurrentHp();
  ada.Wait(3);
  EXPECT_GE(ada.Hero().CurrentHp(), hp);
  EXPECT_GT(wolf->transform->Position().z, 18) << "it goes home";

  // From here nobody hurts it, so she leaves the village to strike it.
  ada.game.Run([&] {
    ada.Hero().Teleport({-18, 0, 10}, {});
    wolf->Teleport({-23, 0, 10}, {});
  });
  ada.Wait(0.5);
  ada.Key(KeyCode::Tab);
  ada.Key(KeyCode::LeftControl);
  EXPECT_TRUE(ada.Until([&] { return !wolf || wolf->CurrentHp() < wolf->MaxHp(); }, 10))
      << Place() << " " << wolf->transform->Position().x << " " << wolf->transform->Position().z;
}

TEST_F(VillageWalk, BlowsMeetABoarThatStrollsAway) {
  const auto boar = ada.Nearest<BaseMonsterCharacterEntity>(
      [](const BaseMonsterCharacterEntity& each) { return each.characterDatabase->Id() == "GrumpyBoar"; });
  ASSERT_TRUE(boar);
  int hits = 0;
  ada.game.Run([&] {
    boar->gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
    boar->Teleport(MEADOW + Vector3{3, 0, 0}, {});
    boar->onReceivedDamage.Add(
        nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++hits; });
  });
  const auto stroll = [&] {
    ada.game.Run([&] {
      boar->SetCurrentHp(boar->MaxHp());
      boar->SetExtraMovementState(ExtraMovementState::IsWalking);
      boar->PointClickMovement(MEADOW + Vector3{15, 0, 0});
    });
    return hits > 1;
  };
  ada.Until(stroll, 0.5);
  ada.ClickOn(boar->OpponentAimTransform().transform.Position());
  EXPECT_TRUE(ada.Until(stroll, 5));
}

TEST_F(VillageHunt, ByCrosshair) {
  AimAt({MEADOW.x - 10, Here().y + 1.2f, MEADOW.z});
  const Vector3 before = Here();
  ada.game.hand.Hold(KeyCode::W);
  ada.game.Frame();
  EXPECT_GT(Distance(Here(), before), 0.02f) << "he answers in the frame of the press";
  for (const Vector3& next : WAY) ASSERT_TRUE(GoTowards(next, 2)) << Place();
  ada.game.hand.Let(KeyCode::W);

  const auto goblin = NearestGoblin();
  ASSERT_LT(AwayFromGoblins(), 18) << "within a bow's shot";
  int hits = 0;  // also parried ones
  ada.game.Run([&] {
    goblin->onReceivedDamage.Add(
        nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++hits; });
  });
  const auto shoot = [&] { return Shoot(goblin->OpponentAimTransform().transform.Position()); };
  for (int arrows = 0; arrows < 8 && hits == 0; ++arrows) {  // it walks about while they fly
    EXPECT_TRUE(ada.Until(shoot, 3));
    ada.Until([&] { return hits > 0; }, 1.5);
  }
  EXPECT_GT(hits, 0);
  EXPECT_TRUE(ada.Until([&] { return !goblin || goblin->IsDead() || (shoot(), false); }, 20));
  EXPECT_FALSE(ada.Hero().IsDead());
  ada.Picture("victory");
}

// While she stands, and while she runs in any direction.
TEST_F(VillageHunt, TheArrowOnTheStringPointsWhereSheAims) {
  constexpr double FULLY_DRAWN = 0.55;  // seconds
  const auto hand = [&](const char* name) {
    return ada.Hero().gameObject->GetComponentInChildren<engine::BaseAnimator>()->FindBone(name)->transform.Position();
  };
  for (const KeyCode way : {KeyCode::None, KeyCode::D})
    for (const float down : {-25.0f, 25.0f}) {
      const Vector3 ahead = Quaternion::Euler({down, 90, 0}) * Vector3::Forward();
      EXPECT_TRUE(ada.Until([&] { return AimAt(ada.Camera().transform->Position() + ahead * 50); }, 3));
      if (way != KeyCode::None) ada.game.hand.Hold(way);
      ada.Wait(0.3);
      ada.game.hand.Press();
      ada.game.hand.Release();
      ada.Wait(FULLY_DRAWN);
      const Vector3 arrow = ada.game.Run([&] { return hand("hand_l") - hand("hand_r"); });
      EXPECT_LT(Angle(arrow, ahead), 8) << down << " " << engine::Str(arrow.x, " ", arrow.y, " ", arrow.z);
      if (way != KeyCode::None) ada.game.hand.Let(way);
      ada.Wait(1);
    }
}

// A target that the crosshair follows is hit, though it walks on while the arrow flies.
TEST_F(VillageHunt, ShotsMeetAWolfThatWalksBy) {
  const auto wolf = ada.Nearest<BaseMonsterCharacterEntity>(
      [](const BaseMonsterCharacterEntity& each) { return each.characterDatabase->Id() == "GreyWolf"; });
  ASSERT_TRUE(wolf);
  const Vector3 path = MEADOW + Vector3{10, 0, -4};
  bool isHit = false;
  ada.game.Run([&] {
    const BaseSkill& fireball = *ada.game.assets.Load<BaseSkill>("data/skills/Fireball");
    ada.Hero().Skills().Add(CharacterSkill::Create(fireball, 1));
    ada.Hero().AssignSkillHotkey("5", fireball);
    wolf->gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
    wolf->Teleport(path, {});
    wolf->onReceivedDamage.Add(
        nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { isHit = true; });
  });
  struct Case {
    const char* weapon;
    KeyCode key;   // none: the mouse
    double pause;  // seconds until the next
  };
  for (const auto& [weapon, key, pause] : {Case{"CrookedStaff", KeyCode::Alpha5, 4.2},
                                           {"CrookedStaff", KeyCode::None, 1.5},
                                           {"HuntingBow", KeyCode::None, 1.5}}) {
    ada.game.Run([&] {
      auto hands = std::make_shared<EquipWeapons>();
      hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId(weapon));
      ada.Hero().SetEquipWeapons(hands);
      wolf->Teleport(path, {});
    });
    constexpr int SHOTS = 8;  // two of three hit
    int hits = 0;
    for (int i = 0; i < SHOTS; ++i) {
      const auto follow = [&] {
        ada.game.Run([&] {
          wolf->SetCurrentHp(wolf->MaxHp());
          wolf->SetExtraMovementState(ExtraMovementState::IsWalking);
          wolf->PointClickMovement(path + Vector3{0, 0, i % 2 ? 0.0f : 12.0f});
        });
        AimAt(wolf->OpponentAimTransform().transform.Position());
        return false;
      };
      ada.Until(follow, 1);
      if (key != KeyCode::None) ada.Key(key);
      else ada.game.hand.Press(), ada.game.hand.Release();
      isHit = false;
      ada.Until(follow, pause);
      hits += isHit;
    }
    EXPECT_GT(hits, SHOTS / 4) << weapon << " " << static_cast<int>(key);
  }
}

TEST_F(VillageHunt, FromHorseback) {
  ada.With(KeyCode::I, [&] {
    ada.Choose("HorseWhistle");
    ada.Click("Use");
  });
  ASSERT_TRUE(ada.Until([&] { return ada.game.Run([&] { return ada.Hero().PassengingVehicleEntity(); }); }, 10));
  ada.game.hand.Hold(KeyCode::W);
  EXPECT_TRUE(GoTowards(WAY[0], 4)) << Place();
  ada.game.hand.Let(KeyCode::W);
  // Shots begin at her chest, not above her head.
  const auto heightOf = [&](const char* bone) {
    auto* body = ada.Hero().gameObject->GetComponentInChildren<engine::BaseAnimator>();
    return body->FindBone(bone)->transform.Position().y;
  };
  const float shots = ada.Hero().missileDamageTransform->transform.Position().y;
  EXPECT_GT(shots, heightOf("spine"));
  EXPECT_LT(shots, heightOf("neck"));

  ada.Key(KeyCode::X);
  EXPECT_TRUE(ada.Until([&] { return !ada.game.Run([&] { return ada.Hero().PassengingVehicleEntity(); }); }, 2));
  ada.Key(KeyCode::BackQuote);
  EXPECT_TRUE(ada.Until([&] { return ada.Hero().EquipWeaponSet() == 1; }, 2));
}

TEST_F(VillageEyes, AreWhereHerHeadIs) {
  ExpectEyesInHerHead("standing");
  for (const auto& [key, when] : {std::pair{KeyCode::C, "crouching"}, {KeyCode::Z, "crawling"}}) {
    ada.Key(key);
    ada.Wait(1);
    ExpectEyesInHerHead(when);
  }
  ada.Key(KeyCode::Z);
  Hold("ThunderMusket");
  ada.With(KeyCode::I, [&] {
    ada.Choose("HorseWhistle");
    ada.Click("Use");
  });
  ASSERT_TRUE(ada.Until([&] { return ada.game.Run([&] { return ada.Hero().PassengingVehicleEntity(); }); }, 10));
  ada.Wait(1);
  ExpectEyesInHerHead("riding");

  // The horse's head isn't in the way, wherever she aims.
  for (const float down : {5.0f, 15.0f, 30.0f}) {
    const Vector3 ahead = Quaternion::Euler({down, 90, 0}) * Vector3::Forward();
    EXPECT_TRUE(ada.Until([&] { return AimAt(ada.Camera().transform->Position() + ahead * 50); }, 3));
    ada.Wait(0.5);
    const float beside = ada.game.Run([&] {
      const GameObject* horse = ada.Hero().PassengingVehicleEntity()->Entity()->gameObject;
      const GameObject* head = horse->GetComponentInChildren<engine::BaseAnimator>()->FindBone("head");
      const engine::Transform& eye = *ada.Camera().transform;
      return Cross(eye.Forward(), head->transform.Position() - eye.Position()).Magnitude();
    });
    EXPECT_GT(beside, 0.25f) << down;
  }
}

TEST_F(VillageEyes, StayWhereTheyAreWhileHerHorseTurnsToAFoe) {
  SendMonstersAway();
  Hold("IronSword");
  const engine::Transform& eye = *ada.Camera().transform;
  ada.game.Run([&] { ada.Hero().Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse")); });
  ada.Wait(1);
  ada.game.Run([&] {
    auto& manager = *BaseGameNetworkManager::Singleton();
    engine::NetworkObject& boar =
        *manager.Instantiate(engine::NameHash("entities/monsters/GrumpyBoar"), Here() + eye.Right() * 1.3f);
    manager.Spawn(boar);
    boar.gameObject->GetComponent<BaseMonsterCharacterEntity>()->SetAttackTarget(&ada.Hero());
  });
  ada.Wait(0.3);
  const Vector3 before = eye.Position();
  float turned = 0, moved = 0;
  ada.game.hand.Press();
  ada.Until(
      [&] {
        turned = std::max(turned, Angle(ada.Hero().transform->Forward(), eye.Forward()));
        moved = std::max(moved, Distance(eye.Position(), before));
        return false;
      },
      0.5);
  ada.game.hand.Release();
  EXPECT_GT(turned, 45);
  EXPECT_LT(moved, 0.15f);
}

TEST_F(VillageEyes, SeeBothHandsHoldWhatTakesTwoWhileSheWalks) {
  for (const char* weapon : {"ThunderMusket", "BarnDoorBlade", "CrookedStaff"}) {
    Hold(weapon);
    const float standing = BetweenHerHands();
    ada.Picture(engine::Str(weapon, " standing"));
    ada.game.hand.Hold(KeyCode::W);
    for (int i = 0; i < 5; ++i) {
      ada.Wait(0.13);
      EXPECT_NEAR(BetweenHerHands(), standing, 0.02f) << weapon;
    }
    ada.Picture(engine::Str(weapon, " walking"));
    ada.game.hand.Let(KeyCode::W);
  }
  Hold("IronSword", "OakShield");
  ada.Picture("sword and shield");
}

// The crosshair holds the pointer, but windows that must be answered free it.
TEST_F(VillageHunt, WhatHasToBeClickedCanBe) {
  ada.game.Run([&] {
    ada.Hero().SetCurrentHp(0);
    ada.Hero().ValidateRecovery(EntityInfo::Empty);
  });
  ada.Click("Come back");
  EXPECT_TRUE(ada.Until([&] { return !ada.Hero().IsDead(); }));

  // An invitation in a fight must not free the pointer by itself.
  ada.game.Run([] { ClientPartyActions::OnNotifyPartyInvitation().Raise({.inviterName = "Ben"}); });
  EXPECT_TRUE(ada.Sees("Decline"));
  ada.Picture("an invitation");
  ada.Key(KeyCode::Escape);
  ada.Click("Decline");
  EXPECT_FALSE(ada.Find("Decline"));
}

TEST_F(VillageHunt, AKeyAnswersAFriend) {
  ada.game.Run([] { ClientPartyActions::OnNotifyPartyInvitation().Raise({.inviterName = "Ben"}); });
  EXPECT_TRUE(ada.Sees("Decline"));
  ada.Wait(0.5);
  ada.Key(KeyCode::L);
  EXPECT_FALSE(ada.Find("Decline"));
}

TEST_F(VillageWalk, TakesHerOtherWeaponsInTheMiddleOfABlow) {
  for (const int next : {1, 0}) {
    ada.Key(KeyCode::LeftControl);
    ASSERT_TRUE(ada.Until([&] { return ada.game.Run([&] { return !ada.Hero().CanDoActions(); }); }));
    ada.Key(KeyCode::BackQuote);
    EXPECT_TRUE(ada.Until([&] { return ada.Hero().EquipWeaponSet() == next; }, 2)) << next;
    ada.Wait(1);
  }
}

TEST_F(VillageWalk, AKeyTakesUpASwordAndPutsItAwayAndAnotherReadsAScroll) {
  ada.game.Run([&] {
    BasePlayerCharacterEntity& hero = ada.Hero();
    for (const auto& [key, name] : {std::pair{"7", "IronSword"}, std::pair{"8", "FireballScroll"}}) {
      const int32_t id = GenericUtils::GenerateHashId(name);
      CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(id));
      hero.AssignItemHotkey(key, *hero.NonEquipItems()[CharacterDataExtension::IndexOfNonEquipItem(hero, id)]);
    }
  });
  for (const int inBag : {0, 1}) {
    ada.Key(KeyCode::Alpha7);
    EXPECT_TRUE(ada.Until([&] { return ada.Count("IronSword") == inBag; }, 2)) << inBag;
  }
  ada.Key(KeyCode::Alpha8);
  EXPECT_TRUE(ada.Until([&] { return ada.Count("FireballScroll") == 0; }, 3));
}

TEST_F(VillageWalk, PicksUpInTheMiddleOfABlow) {
  for (const char* by : {"key", "click"}) {
    const auto apple = FindAppleInTheMiddleOfABlow([&] { ada.Key(KeyCode::LeftControl); });
    if (by == std::string("key")) ada.Key(KeyCode::F);
    else ada.ClickOn(apple->transform->Position());
    EXPECT_TRUE(ada.Until([&] { return !apple; }, 4)) << by;
  }
}

TEST_F(VillageWalk, PicksUpWhileSheStrikesWithoutAPause) {
  const auto apple = FindAppleInTheMiddleOfABlow([&] { ada.game.hand.Hold(KeyCode::LeftControl); });
  ada.Key(KeyCode::F);
  EXPECT_TRUE(ada.Until([&] { return !apple; }, 4));
  ada.game.hand.Let(KeyCode::LeftControl);
}

// She sings a moment before the song is ready, and drinks before it has begun.
TEST_F(VillageWalk, NoPressInAFightIsLost) {
  ada.game.Run([&] {
    BasePlayerCharacterEntity& hero = ada.Hero();
    const BaseSkill& song = *ada.game.assets.Load<BaseSkill>("data/skills/BattleSong");
    hero.Skills().Add(CharacterSkill::Create(song, 1));
    hero.AssignSkillHotkey("5", song);
    const CharacterItemPtr potion = CharacterItem::Create(GenericUtils::GenerateHashId("GreatRedPotion"));
    CharacterDataExtension::IncreaseItems(hero, potion);
    hero.AssignItemHotkey("7", *potion);
  });
  ada.Key(KeyCode::Alpha7);
  ada.Wait(1);
  EXPECT_EQ(ada.Count("GreatRedPotion"), 1) << "she is well";
  ada.game.Run([&] {
    ada.Hero().SetCurrentHp(ada.Hero().MaxHp() / 2);
    const auto rest = CharacterSkillUsage::Create(SkillUsageType::Skill, BaseGameData::MakeDataId("BattleSong"));
    rest->coolDownRemainsDuration = 0.4f;
    ada.Hero().SkillUsages().Add(rest);
  });
  ada.Key(KeyCode::LeftControl);
  ada.Key(KeyCode::Alpha5);
  ada.Key(KeyCode::Alpha7);
  EXPECT_TRUE(ada.Until([&] { return ada.Count("GreatRedPotion") == 0; }, 2));
  const int32_t song = BaseGameData::MakeDataId("BattleSong");
  EXPECT_TRUE(ada.Until(
      [&] { return std::ranges::any_of(ada.Hero().Buffs(), [&](const auto& buff) { return buff->dataId == song; }); },
      3));
}

TEST_F(VillageWalk, ASkillStrikesWhileAKeyWalksAlsoBetweenTwoBlows) {
  for (const bool strikes : {false, true}) {
    const auto goblin = NearestGoblin();
    const int32_t mp = ada.game.Run([&] {
      goblin->SetCurrentHp(goblin->MaxHp());
      ada.Hero().Teleport(goblin->transform->Position() + Vector3{1.5f, 0, 0}, {});
      ada.Hero().SetCurrentMp(ada.Hero().MaxMp());
      ada.Hero().SkillUsages().Clear();  // it has rested
      return ada.Hero().CurrentMp();
    });
    ada.LookAt(goblin->transform->Position());
    if (strikes) ada.game.hand.Hold(KeyCode::LeftControl);
    ada.Wait(0.2);
    ada.game.hand.Hold(KeyCode::W);
    ada.Wait(0.1);
    ada.Key(KeyCode::Alpha1);
    EXPECT_TRUE(ada.Until([&] { return ada.Hero().CurrentMp() < mp; }, 2)) << strikes;
    for (const KeyCode held : {KeyCode::W, KeyCode::LeftControl}) ada.game.hand.Let(held);
    ada.Wait(2);
  }
}

TEST_F(VillageHunt, PicksUpInTheMiddleOfAShot) {
  const auto apple = FindAppleInTheMiddleOfABlow([&] { ada.game.hand.Press(), ada.game.hand.Release(); });
  ada.Key(KeyCode::F);
  EXPECT_TRUE(ada.Until([&] { return !apple; }, 4));
}

TEST_F(VillageWalk, SwimsAcrossTheLake) {
  constexpr Vector3 SHORE{42, 0, -46}, LAKE{42, 0, -68};
  constexpr float SURFACE = -0.9f, CHIN = 1.4f;
  const auto swims = [&] { return Has(ada.Hero().MovementState(), MovementState::IsUnderWater); };
  ada.game.Run([&] { ada.Hero().Teleport(SHORE, {}); });
  ada.Wait(0.5);
  EXPECT_FALSE(swims());
  ada.game.hand.Hold(KeyCode::W);
  EXPECT_TRUE(ada.Until([&] { return ada.LookAt(LAKE), ada.Away(LAKE) < 2; }, 20)) << Place();
  ada.game.hand.Let(KeyCode::W);
  EXPECT_TRUE(swims());
  EXPECT_GT(Here().y + CHIN, SURFACE) << "with her head above the water";
  ada.Picture("a swim");
  ada.GoTo(SHORE, 3);
  EXPECT_FALSE(swims());
}

TEST_F(VillageWalk, OneClickTalksToPeopleAndPicksUpWhatLiesThere) {
  ada.game.Run([&] { ada.Hero().Teleport({0, 0, 8}, {}); });
  ada.Wait(0.5);
  int talks = 0;
  ada.game.Run(
      [&] { ada.Hero().NpcAction().onShowNpcDialog.Add(nullptr, [&](int32_t dialog) { talks += dialog != 0; }); });
  ada.TalkTo("Nan Willow");
  ada.Wait(1);
  EXPECT_EQ(talks, 1) << "he greets her once";
  ada.Key(KeyCode::Escape);

  const auto hazel =
      ada.Nearest<NpcEntity>([](const NpcEntity& each) { return each.EntityTitle() == "Captain Hazel"; });
  ada.LookAt(hazel->transform->Position());  // the name stands where it is seen
  ada.ClickOn(ada.game.Run(
      [&] { return hazel->gameObject->GetComponentInChildren<UINpcEntity>()->uiTextTitle->transform->Position(); }));
  ada.Wait(4);
  EXPECT_EQ(talks, 2) << "by her name";

  const float besideCaptainHazel = -4;  // not behind her, where the click would meet her
  const auto branches = ada.Nearest<ItemDropEntity>(
      [&](const ItemDropEntity& each) { return each.transform->Position().x < besideCaptainHazel; });
  ada.ClickOn(branches->transform->Position());
  EXPECT_TRUE(ada.Until([&] { return !branches; }, 10));
}

TEST_F(VillageWalk, TalksToWhomSheRunsUpTo) {
  ExpectTalkOnTheRun([&](const Vector3& place) { return ada.LookAt(place), true; });
  ada.game.hand.Hold(KeyCode::S);
  ada.Wait(0.1);
  ada.Key(KeyCode::E);
  ada.Wait(1.5);
  const Vector3 before = Here();
  ada.Key(KeyCode::Escape);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(before) > 0.5f; }, 1)) << "the key is held on";
}
TEST_F(VillageHunt, TalksToWhomSheRunsUpTo) {
  ExpectTalkOnTheRun([&](const Vector3& place) { return AimAt(place); });
  ada.Key(KeyCode::Escape);
  const Vector3 before = Here();
  ada.game.hand.Hold(KeyCode::W);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(before) > 0.5f; }, 1)) << "one press is enough to go on";
}

// The view moves on with her while the button is held.
TEST_F(VillageWalk, AClickOnTheRunMeansWhatWasPressedOn) {
  SendMonstersAway();
  const engine::Ref<ItemDropEntity> apple = DropApple(Before(5));
  ada.LookAt(apple->transform->Position());
  ada.game.hand.Hold(KeyCode::D);
  ada.Wait(0.4);
  ada.game.hand.MoveTo(
      ada.game.Run([&] { return ada.Camera().WorldToScreenPoint(apple->transform->Position()).XY(); }));
  ada.game.hand.Press();
  ada.Wait(0.15);
  ada.game.hand.Let(KeyCode::D);
  ada.game.hand.Release();
  EXPECT_TRUE(ada.Until([&] { return !apple; }, 5)) << Place();
}

TEST_F(VillageWalk, AClickMeansOneThingOfAHeap) {
  SendMonstersAway();
  const engine::Ref<ItemDropEntity> nearer = DropApple(Before(2.6f)), apple = DropApple(Before(3));
  ada.LookAt(apple->transform->Position());
  ada.ClickOn(ada.game.Run(
      [&] { return apple->gameObject->GetComponentInChildren<engine::MeshRenderer>()->WorldBounds().center; }));
  EXPECT_TRUE(ada.Until([&] { return !apple; }, 4));
  EXPECT_TRUE(nearer);
}

TEST_F(VillageWalk, OneClickPicksUpFromHorseback) {
  SendMonstersAway();
  ada.game.Run([&] { ada.Hero().Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse")); });
  ada.Wait(3);  // until the view is still
  const auto expectPickedUp = [&](const Vector3& place) {
    const engine::Ref<ItemDropEntity> apple = DropApple(place);
    ada.ClickOn(apple->transform->Position());
    EXPECT_TRUE(ada.Until([&] { return !apple; }, 4)) << Place();
  };
  for (const float away : {4.0f, 4.06f, 4.12f, 4.18f}) expectPickedUp(Before(away));
  ada.game.Run([&] { ada.Hero().Teleport({81, 4.81f, 25}, {}); });
  ada.Wait(3);
  expectPickedUp({81, 2.35f, 30});  // down a slope
}

TEST_F(VillageWalk, TheBagMakesRoomForWhatIsBuiltFromIt) {
  ada.game.Run([&] {
    CharacterDataExtension::IncreaseItems(ada.Hero(),
                                          CharacterItem::Create(GenericUtils::GenerateHashId("CampfireKit")));
  });
  ada.Key(KeyCode::I);
  ada.Choose("CampfireKit");
  ada.Click("Use");
  EXPECT_TRUE(ada.Sees("Escape ends building"));
  EXPECT_FALSE(ada.Find("Materials")) << "a tab of the bag";
  ada.Picture("a place for a fire");
  ada.Key(KeyCode::Escape);
  EXPECT_FALSE(ada.Sees("Escape ends building", 0.2));
}

TEST_F(VillageTouch, OneThumbWalksAndRestsWhileTheOtherFights) {
  using enum engine::TouchPhase;
  EXPECT_FALSE(Control("ExitVehicle").IsActive());
  const Vector2 stick = MiddleOf("Stick"), ahead = stick + Vector2{0, 60};
  const Vector3 start = Here();
  ada.game.hand.Finger(1, Began, stick);
  ada.game.hand.Finger(1, Moved, ahead);
  ada.Wait(0.5);
  const float walked = ada.Away(start);
  Tap(MiddleOf("Sprint"));
  const Vector3 half = Here();
  ada.Wait(0.5);
  EXPECT_GT(ada.Away(half), walked * 1.2f);
  Tap(MiddleOf("Sprint"));
  ada.Wait(0.2);
  EXPECT_EQ(ada.Hero().ExtraMovementState(), ExtraMovementState::None);

  ada.game.hand.Finger(1, Moved, stick);
  ada.game.Run([&] { ada.Hero().Teleport(NearestGoblin()->transform->Position() + Vector3{4, 0, 0}, {}); });
  ada.Wait(0.5);
  const auto goblin = NearestGoblin();
  Tap(MiddleOf("Attack"));
  EXPECT_TRUE(ada.Until([&] { return !goblin || goblin->IsDead(); }, 30));
}

TEST_F(VillageTouch, ASkillComesWhileTheOtherThumbStrikes) {
  using enum engine::TouchPhase;
  ada.game.Run([&] { ada.Hero().Teleport(NearestGoblin()->transform->Position() + Vector3{2, 0, 0}, {}); });
  ada.Wait(0.5);
  const auto goblin = NearestGoblin();
  const auto feed = [&] {  // keeps it alive
    if (goblin) goblin->SetCurrentHp(goblin->MaxHp());
    return false;
  };
  const Vector2 slot = ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("Slot1")); });
  ada.game.hand.Finger(1, Began, MiddleOf("Attack"));
  ada.Until(feed, 1.5);
  const int32_t mp = ada.Hero().CurrentMp();
  Tap(slot);
  EXPECT_TRUE(ada.Until([&] { return feed(), ada.Hero().CurrentMp() < mp; }, 3));
  ada.game.hand.Finger(1, Ended, MiddleOf("Attack"));
}

TEST_F(VillageTouch, OneThumbPlacesAChestThatTheOtherTurns) {
  using enum engine::TouchPhase;
  ada.game.Run([&] {
    const CharacterItemPtr chest = CharacterItem::Create(GenericUtils::GenerateHashId("Chest"));
    CharacterDataExtension::IncreaseItems(ada.Hero(), chest);
    ada.Hero().AssignItemHotkey("7", *chest);
    ada.Hero().Teleport({26, 0, 12}, {});  // one may build here
  });
  ada.Wait(0.5);
  const auto preview = [] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity(); };
  const Vector2 slot = ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("Slot7")); });
  EXPECT_FALSE(Control("RotateRight").IsActive());
  ada.game.hand.Finger(1, Began, slot);
  ada.game.hand.Finger(1, Moved, slot + Vector2{0, 50});
  ada.Wait(0.2);
  ASSERT_TRUE(ada.game.Run(preview));
  const float before = ada.game.Run([&] { return preview()->buildYRotation; });
  ada.game.hand.Finger(2, Began, MiddleOf("RotateRight"));
  ada.Wait(0.3);
  ada.game.hand.Finger(2, Ended, MiddleOf("RotateRight"));
  EXPECT_GT(ada.game.Run([&] { return preview()->buildYRotation; }), before + 20);
  ada.game.hand.Finger(1, Ended, slot + Vector2{0, 50});
  ada.game.Frames(2);

  // A building from the bag can still be turned while the question is open.
  const float asked = ada.game.Run([&] { return preview()->transform->EulerAngles().y; });
  ada.game.hand.Finger(2, Began, MiddleOf("RotateRight"));
  ada.Wait(0.3);
  ada.game.hand.Finger(2, Ended, MiddleOf("RotateRight"));
  EXPECT_GT(ada.game.Run([&] { return preview()->transform->EulerAngles().y; }), asked + 20);
  // When the hero walks on, the preview moves along.
  const Vector3 first = ada.game.Run([&] { return preview()->Position(); });
  const Vector2 stick = MiddleOf("Stick");
  ada.game.hand.Finger(1, Began, stick);
  ada.game.hand.Finger(1, Moved, stick + Vector2{0, 60});
  ada.Wait(0.4);
  ada.game.hand.Finger(1, Ended, stick + Vector2{0, 60});
  EXPECT_GT(Distance(ada.game.Run([&] { return preview()->Position(); }), first), 0.5f);
  ada.Click("Build here");
  ada.game.Frames(2);
  EXPECT_FALSE(Control("RotateRight").IsActive());
}

// Beside the smith's window there is room for the bag alone.
TEST_F(VillageTouch, TheSmithRefinesWhatHeHolds) {
  ada.game.Run([&] {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId("IronSword"));
    ada.Hero().SetEquipWeapons(hands);
    GameInstance::ItemUIVisibilityManager()->ShowRefineItemDialog(InventoryType::NonEquipItems, -1);
  });
  ada.Wait(0.3);
  EXPECT_FALSE(ada.Sees("It takes", 0));
  Tap(ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("WornRow")->FindChild("Right1")); }));
  EXPECT_TRUE(ada.Sees("It takes"));
}

TEST_F(VillageTouch, HisButtonsAreMovedWhereHeIs) {
  using enum engine::TouchPhase;
  const GameObject& jump = Control("Jump");
  const Vector2 before = MiddleOf("Jump");
  ada.Key(KeyCode::Escape);
  for (const char* next : {"Settings", "Touch", "Edit layout"}) ada.Click(next);
  EXPECT_FALSE(jump.IsActiveInHierarchy()) << "he would see them twice";
  ada.game.hand.Finger(1, Began, before);
  ada.game.hand.Finger(1, Moved, before + Vector2{0, 20});
  ada.game.hand.Finger(1, Moved, before + Vector2{0, 60});
  ada.game.hand.Finger(1, Ended, before + Vector2{0, 60});
  for (const char* next : {"Save", "Close"}) ada.Click(next);
  ada.game.Frames(2);
  EXPECT_TRUE(jump.IsActiveInHierarchy());
  EXPECT_GT(MiddleOf("Jump").y, before.y + 30);
}

TEST_F(VillageTouch, NoWindowKeepsTheFallenFromComingBack) {
  Tap(ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("Slot4")); }));
  ASSERT_TRUE(ada.Sees("Put on this button"));
  ada.game.Run([&] {
    ada.Hero().SetCurrentHp(0);
    ada.Hero().Killed(EntityInfo{});
  });
  ada.Wait(1.5);  // the button waits for clicks that were meant for the enemy
  ada.Click("Come back");
  EXPECT_TRUE(ada.Until([&] { return !ada.Hero().IsDead(); }));
}

TEST_F(VillageTouchHunt, WhileSheShootsTheViewComesToWhomHerThumbHasNearlyFound) {
  constexpr float BESIDE = 0.8f;  // metres: without help the shot would miss
  ada.game.Run([&] { ada.Hero().Teleport(NearestGoblin()->transform->Position() + Vector3{7, 0, 0}, {}); });
  ada.Wait(0.5);
  const auto monster = NearestGoblin();
  const auto isAimedAt = [&] {
    return ada.game.Run([&] { return BasePlayerCharacterController::Singleton()->SelectedEntity() == monster.Get(); });
  };
  EXPECT_TRUE(ada.Until(
      [&] {
        const Vector3 there = monster->OpponentAimTransform().transform.Position();
        return SwipeTo(there + Cross(there - Here(), Vector3::Up()).Normalized() * BESIDE);
      },
      3));
  EXPECT_FALSE(isAimedAt());
  ada.game.hand.Finger(5, engine::TouchPhase::Began, MiddleOf("Attack"));
  EXPECT_TRUE(ada.Until(isAimedAt, 0.5));
  ada.game.hand.Finger(5, engine::TouchPhase::Ended, MiddleOf("Attack"));
}

TEST_F(VillageTouchHunt, OneThumbWalksBesideAnOpenBag) {
  using enum engine::TouchPhase;
  Tap(ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("OpenBag")); }));
  ASSERT_TRUE(ada.Sees("Bag"));
  const Vector2 stick = MiddleOf("Stick"), ahead = stick + Vector2{0, 60};
  const Vector3 start = Here();
  ada.game.hand.Finger(1, Began, stick);
  ada.game.hand.Finger(1, Moved, ahead);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(start) > 2; }, 2));
  ada.game.hand.Finger(1, Ended, ahead);
}

TEST_F(VillageTouchHunt, OneThumbWalksTheOtherAimsAndShoots) {
  using enum engine::TouchPhase;
  const Vector2 stick = MiddleOf("Stick");
  ada.game.hand.Finger(1, Began, stick);
  ada.game.hand.Finger(1, Moved, stick + Vector2{0, 60});
  const Vector3 gate = Here() + Vector3{-8, 1.2f, 4};
  EXPECT_TRUE(ada.Until([&] { return SwipeTo({gate.x, Here().y + 1.2f, gate.z}), ada.Away(gate) < 2.5f; }, 8))
      << Place();
  ada.game.hand.Finger(1, Ended, stick);

  ada.game.Run([&] { ada.Hero().Teleport(NearestGoblin()->transform->Position() + Vector3{9, 0, 0}, {}); });
  ada.Wait(0.5);
  const auto goblin = NearestGoblin();
  const auto shoot = [&] {
    if (SwipeTo(goblin->OpponentAimTransform().transform.Position())) Tap(MiddleOf("Attack"));
  };
  EXPECT_TRUE(ada.Until([&] { return !goblin || goblin->IsDead() || (shoot(), false); }, 30));
  EXPECT_FALSE(Control("Zoom").IsActive());
  ada.game.Run([&] {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId("ThunderMusket"));
    hands->rightHand->ammo = 1;
    ada.Hero().SetEquipWeapons(hands);
  });
  ada.Wait(0.5);
  const float view = ada.Camera().fieldOfView;
  Tap(MiddleOf("Zoom"));
  ada.Wait(1.2);
  EXPECT_LT(ada.Camera().fieldOfView, view);
}
