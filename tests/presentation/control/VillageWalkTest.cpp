// A player walks from the meadow over the bridge and through the village to the goblins, and wins a fight there: with
// real presses and a real pointer, in the starter game as it is.
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/Toggle.h"
#include "engine/view/Camera.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "tests/kit/Hand.h"
#include "tests/net/LanPlayers.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

// The way, from the meadow; y is what the ground says.
constexpr Vector3 MEADOW{34, 0, -1};
const std::vector<Vector3> WAY{{20, 0, 0},  {12, 0, -1}, {2, 0, 0},      {-7, 0, 0.8f},
                               {-17, 0, 2}, {-24, 0, 9}, {-38, 0, 10.5f}};
constexpr Vector3 GOBLINS{-50, 0, 11};

class VillageWalk : public LanPlayers {
 protected:
  void SetUp() override {
    player = &Start("Ada");
    Play(*player, StartType::SinglePlayer, "Ada", [this](PlayerCharacterData& ada) {
      ada.SetLevel(20);
      ada.SetCurrentPosition(MEADOW);
      for (const CharacterAttributePtr& each : ada.Attributes().Items()) each->amount = 40;
      Prepare(ada);
    });
    ASSERT_TRUE(Until([&] { return player->Me() != nullptr; }));
    Seconds(1);
    controller = player->Run([] { return BasePlayerCharacterController::Singleton(); });
    ASSERT_TRUE(controller);
    player->Run([&] { Ada().SetCurrentHp(Ada().MaxHp()); });
  }
  virtual void Prepare(PlayerCharacterData&) {}

  Hero& Ada() { return *player->Me(); }
  const Vector3& Here() { return Ada().transform->Position(); }
  engine::Input& Input() { return player->app.Shared<engine::Input>(); }
  const engine::Camera& Camera() {
    return *player->Run([&] { return controller->CacheGameplayCameraController().Camera(); });
  }

  // ---- hands
  void Press(KeyCode key) { Input().Feed(engine::KeyPressed{key}); }
  void Release(KeyCode key) { Input().Feed(engine::KeyReleased{key}); }
  void MovePointer(const Vector2& to) {
    Input().Feed(engine::PointerMoved{to, to - Input().PointerPosition()});
    Frame();
  }
  void Button(int32_t button, bool isDown) {
    Input().Feed(engine::PointerButton{button, isDown});
    Frame();
  }
  void Click(const Vector2& point) {
    MovePointer(point);
    Button(0, true);
    Button(0, false);
  }
  // Degrees from where he looks to where something is; positive: to the right.
  float AngleTo(const Vector3& place) {
    const Vector3 way = place - Here(), look = Camera().transform->Forward();
    return engine::DeltaAngle(std::atan2(look.x, look.z) * engine::RAD_TO_DEG,
                              std::atan2(way.x, way.z) * engine::RAD_TO_DEG);
  }
  void LookAt(const Vector3& place) {
    if (std::abs(AngleTo(place)) < 4) return;
    Button(1, true);
    for (int i = 0; i < 120 && std::abs(AngleTo(place)) > 2; ++i)
      MovePointer(Input().PointerPosition() + Vector2{std::clamp(AngleTo(place), -30.0f, 30.0f) * 2, 0});
    Button(1, false);
  }

  void ClickOn(const Vector3& place) {
    LookAt(place);
    Click(player->Run([&] { return Camera().WorldToScreenPoint(place).XY(); }));
  }
  template <class T>
  T* Nearest() {
    return player->Run([&] {
      const auto all = engine::App::Current().scenes.FindAll<T>();
      return *std::ranges::min_element(all, {},
                                       [&](const T* each) { return Flat(each->transform->Position(), Here()); });
    });
  }

  static float Flat(const Vector3& a, const Vector3& b) {
    return Distance(GenericUtils::GetXZ(a), GenericUtils::GetXZ(b));
  }
  BaseMonsterCharacterEntity* NearestGoblin() {
    return player->Run([&] {
      BaseMonsterCharacterEntity* nearest = nullptr;
      for (auto* each : engine::App::Current().scenes.FindAll<BaseMonsterCharacterEntity>())
        if (!each->IsDead() &&
            (!nearest || Flat(each->transform->Position(), Here()) < Flat(nearest->transform->Position(), Here())))
          nearest = each;
      return nearest;
    });
  }

  std::string Tell(const Ref<BaseMonsterCharacterEntity>& goblin) {
    return player->Run([&] {
      return engine::Str("she has ", Ada().CurrentHp(), " of ", Ada().MaxHp(), ", it has ",
                         goblin ? goblin->CurrentHp() : 0, " of ", goblin ? goblin->MaxHp() : 0);
    });
  }

  Player* player = nullptr;
  BasePlayerCharacterController* controller = nullptr;
};

// The same on a phone.
class VillageTouch : public VillageWalk {
 protected:
  void Prepare(PlayerCharacterData&) override { Input().platform = engine::Platform::Mobile; }

  void Finger(int64_t finger, engine::TouchPhase phase, const Vector2& point) {
    Input().Feed(engine::FingerTouched{finger, phase, point});
    Frame();
  }
  GameObject* Control(const char* name) {
    return player->Run([&] { return player->app.scenes.FindByName("Touch")->FindChild(name); });
  }
  Vector2 MiddleOf(const char* name) {
    return player->Run([&] { return Hand::MiddleOf(*Control(name)); });
  }
  void Tap(const Vector2& point) {
    Finger(9, engine::TouchPhase::Began, point);
    Finger(9, engine::TouchPhase::Ended, point);
  }
};

// The same with a bow, by the other way to steer: the mouse turns the view, and what lies in its middle is shot at.
class VillageHunt : public VillageWalk {
 protected:
  void SetUp() override {
    VillageWalk::SetUp();
    Ref<GameObject> settings = player->Run([&] {
      return Ref<GameObject>(&engine::Instantiate(*player->app.assets.Load<GameObject>("ui/settings/Camera")));
    });
    Frame();
    player->Run([&] {
      player->app.scenes.FindByName("Crosshair")->GetComponent<engine::Toggle>()->SetOn(true);
      engine::Destroy(*settings);
      controller = BasePlayerCharacterController::Singleton();
    });
    ASSERT_TRUE(controller->IsShooter());
    Seconds(0.5);
  }
  void Prepare(PlayerCharacterData& ada) override {
    const auto take = [](const char* item, int16_t amount) {
      return CharacterItem::Create(GenericUtils::GenerateHashId(item), 1, amount);
    };
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = take("HuntingBow", 1);
    ada.SetEquipWeapons(hands);
    ada.NonEquipItems().Add(take("WoodenArrow", 99));
    ada.NonEquipItems().Add(take("HorseWhistle", 1));
  }

  // Turns the view until a place lies in the middle of the screen, as quickly as a hand does.
  bool AimAt(const Vector3& place) {
    constexpr float QUICKEST = 60, DEGREES_A_PIXEL = 0.3f, NEAR = 0.6f;
    const engine::Transform& eye = *Camera().transform;
    const Vector3 way = Quaternion::LookRotation(place - eye.Position()).EulerAngles(), now = eye.EulerAngles();
    const Vector2 off{engine::DeltaAngle(now.y, way.y), engine::DeltaAngle(way.x, now.x)};
    const auto pixels = [=](float degrees) { return std::clamp(degrees / DEGREES_A_PIXEL, -QUICKEST, QUICKEST); };
    MovePointer(Input().PointerPosition() + Vector2{pixels(off.x), pixels(off.y)});
    return std::abs(off.x) < NEAR && std::abs(off.y) < NEAR;
  }
  bool GoTowards(const Vector3& place, float near) {
    return Until([&] { return AimAt({place.x, Here().y + 1.2f, place.z}), Flat(Here(), place) < near; }, 15);
  }
};

}  // namespace

TEST_F(VillageWalk, ByKeys) {
  const Vector3 before = Here();
  Press(KeyCode::W);
  Frame();
  EXPECT_GT(Distance(Here(), before), 0.02f) << "he answers in the frame of the press";
  for (const Vector3& next : WAY)
    ASSERT_TRUE(Until([&] { return LookAt(next), Flat(Here(), next) < 2; }, 15))
        << engine::Str(Here().x, " ", Here().z);
  ASSERT_TRUE(Until([&] { return LookAt(GOBLINS), Flat(NearestGoblin()->transform->Position(), Here()) < 8; }, 15));
  Release(KeyCode::W);

  Ref<BaseMonsterCharacterEntity> goblin = NearestGoblin();
  Press(KeyCode::LeftControl);
  EXPECT_TRUE(Until([&] { return !goblin || goblin->IsDead(); }, 30));
  EXPECT_FALSE(Ada().IsDead()) << Tell(goblin);
}

TEST_F(VillageWalk, ByClicks) {
  for (const Vector3& next : WAY) {
    ClickOn({next.x, Here().y, next.z});
    ASSERT_TRUE(Until([&] { return Flat(Here(), next) < 3; }, 15)) << engine::Str(Here().x, " ", Here().z);
  }
  ClickOn({GOBLINS.x, Here().y, GOBLINS.z});
  ASSERT_TRUE(Until([&] { return Flat(NearestGoblin()->transform->Position(), Here()) < 8; }, 15));

  Ref<BaseMonsterCharacterEntity> goblin = NearestGoblin();
  ClickOn(goblin->OpponentAimTransform().transform.Position());
  EXPECT_EQ(controller->TargetEntity(), goblin.Get());
  EXPECT_TRUE(Until([&] { return !goblin || goblin->IsDead(); }, 30));
  EXPECT_FALSE(Ada().IsDead()) << Tell(goblin);
}

TEST_F(VillageHunt, ByCrosshair) {
  AimAt({MEADOW.x - 10, Here().y + 1.2f, MEADOW.z});
  const Vector3 before = Here();
  Press(KeyCode::W);
  Frame();
  EXPECT_GT(Distance(Here(), before), 0.02f) << "he answers in the frame of the press";
  for (const Vector3& next : WAY) ASSERT_TRUE(GoTowards(next, 2)) << engine::Str(Here().x, " ", Here().z);
  Release(KeyCode::W);

  Ref<BaseMonsterCharacterEntity> goblin = NearestGoblin();
  ASSERT_LT(Flat(goblin->transform->Position(), Here()), 18) << "within a bow's shot";
  const int32_t unhurt = goblin->CurrentHp();
  EXPECT_TRUE(Until([&] { return AimAt(goblin->OpponentAimTransform().transform.Position()); }, 3));
  Button(0, true);
  Button(0, false);
  EXPECT_TRUE(Until([&] { return !goblin || goblin->CurrentHp() < unhurt; }, 2)) << "the first arrow hits";
  const auto isDead = [&] { return !goblin || goblin->IsDead(); };
  EXPECT_TRUE(Until(
      [&] {
        if (isDead()) return true;
        if (AimAt(goblin->OpponentAimTransform().transform.Position())) {
          Button(0, true);
          Button(0, false);
        }
        return isDead();
      },
      20));
  EXPECT_FALSE(Ada().IsDead());
}

TEST_F(VillageHunt, FromHorseback) {
  player->Run([&] {
    Ada().CallServerUseItem(static_cast<int16_t>(
        CharacterDataExtension::IndexOfNonEquipItem(Ada(), GenericUtils::GenerateHashId("HorseWhistle"))));
  });
  ASSERT_TRUE(Until([&] { return Ada().PassengingVehicleEntity() != nullptr; }, 10));
  Press(KeyCode::W);
  EXPECT_TRUE(GoTowards(WAY[0], 4)) << engine::Str(Here().x, " ", Here().z);
  Release(KeyCode::W);
}

TEST_F(VillageWalk, OneClickTalksToPeopleAndPicksUpWhatLiesThere) {
  player->Run([&] { Ada().Teleport({0, 0, 8}, {}); });
  Seconds(0.5);
  int talks = 0;
  player->Run([&] { Ada().NpcAction().onShowNpcDialog.Add(nullptr, [&](int32_t) { ++talks; }); });
  ClickOn(Nearest<NpcEntity>()->transform->Position() + Vector3{0, 1, 0});
  EXPECT_TRUE(Until([&] { return talks > 0; }, 10));
  Seconds(1);
  EXPECT_EQ(talks, 1) << "he greets her once";

  Ref<ItemDropEntity> branches = Nearest<ItemDropEntity>();
  ClickOn(branches->transform->Position());
  EXPECT_TRUE(Until([&] { return !branches; }, 10));
}

TEST_F(VillageTouch, OneThumbWalksAndRestsWhileTheOtherFights) {
  using enum engine::TouchPhase;
  EXPECT_FALSE(Control("ExitVehicle")->IsActive());
  const Vector2 stick = MiddleOf("Stick"), ahead = stick + Vector2{0, 60};
  const Vector3 start = Here();
  Finger(1, Began, stick);
  Finger(1, Moved, ahead);
  Seconds(0.5);
  const float walked = Flat(Here(), start);
  Tap(MiddleOf("Sprint"));
  const Vector3 half = Here();
  Seconds(0.5);
  EXPECT_GT(Flat(Here(), half), walked * 1.2f);
  Tap(MiddleOf("Sprint"));
  Seconds(0.2);
  EXPECT_EQ(Ada().ExtraMovementState(), ExtraMovementState::None);

  Finger(1, Moved, stick);
  player->Run([&] { Ada().Teleport(NearestGoblin()->transform->Position() + Vector3{4, 0, 0}, {}); });
  Seconds(0.5);
  const Ref<BaseMonsterCharacterEntity> goblin = NearestGoblin();
  Tap(MiddleOf("Attack"));
  EXPECT_TRUE(Until([&] { return !goblin || goblin->IsDead(); }, 30)) << Tell(goblin);
}
