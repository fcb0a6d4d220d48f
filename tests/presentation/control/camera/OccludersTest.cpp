#include "presentation/control/camera/Occluders.h"

#include "core/GenericUtils.h"
#include "engine/view/MeshRenderer.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Harvestable.h"
#include "presentation/control/PlayerCharacterController.h"
#include "tests/kit/GamePlayer.h"
#include "tests/presentation/control/Steered.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;

namespace {

// A hero seen from behind, from 7 m away and a little above.
class Hidden : public Steered<PlayerCharacterController> {
 protected:
  Hidden()
      : Steered([](PlayerCharacterController& prefab, FollowCameraControls& camera) {
          camera.startXRotation = 16;
          camera.startZoomDistance = DISTANCE;
          camera.targetOffset = {0, 1.8f, 0};
          camera.enableWallHitSpring = true;
          camera.closest = 2.4f;
          camera.gameObject->AddComponent<Occluders>();
          prefab.pointClickSetTargetImmediately = true;
        }) {}

  // A box that can be seen and touched.
  GameObject& Put(const Vector3& middle, const Vector3& size, GameObject* parent = nullptr) {
    engine::ModelMesh shape;
    for (const float x : {-0.5f, 0.5f})
      for (const float y : {-0.5f, 0.5f})
        for (const float z : {-0.5f, 0.5f}) shape.positions.push_back(Scale({x, y, z}, size));
    shape.indices = {0, 1, 3, 0, 3, 2, 4, 6, 7, 4, 7, 5, 0, 4, 5, 0, 5, 1,
                     2, 3, 7, 2, 7, 6, 0, 2, 6, 0, 6, 4, 1, 5, 7, 1, 7, 3};
    auto& mesh = game.assets.Create<engine::Mesh>("Box");
    mesh.SetShape(std::move(shape));
    GameObject& box = engine::CreateObject("Box", parent);
    box.transform.SetLocalPosition(middle);
    box.AddComponent<engine::MeshRenderer>().SetMesh(&mesh);
    box.AddComponent<engine::BoxCollider>().SetSize(size);
    return box;
  }
  static float VisibilityOf(const GameObject& object) {
    const auto& visibility = object.GetComponent<engine::Renderer>()->visibility;
    return visibility ? *visibility : 1;
  }
  const engine::Camera& Camera() const { return *controller->CacheGameplayCameraController().Camera(); }
  float Away() const {
    return Distance(Camera().transform->Position(), champion->transform->Position() + Vector3{0, 1.8f, 0});
  }

  static constexpr float DISTANCE = 7;
  Hand hand{game};
};

}  // namespace

TEST_F(Hidden, WhatHidesTheHeroFadesAndTheCameraStays) {
  struct Case {
    const char* what;
    Vector3 middle, size;
    bool fades, staysAway;
  };
  for (const auto& [what, middle, size, fades, staysAway] :
       {Case{"a wall before her", {0, 1.5f, -3}, {3, 3, 0.3f}, true, true},
        Case{"a wall at her back", {0, 1.5f, -0.5f}, {3, 3, 0.3f}, true, true},
        Case{"one around the camera", {0, 3, -6.5f}, {3, 3, 1}, true, true},
        Case{"the next piece of the wall behind the camera", {2, 2, -5.3f}, {3, 5, 0.3f}, true, true},
        Case{"a wall that she walks along", {1.3f, 2, -3}, {0.3f, 5, 8}, false, true},
        Case{"a post right before the camera", {0.5f, 3, -5.9f}, {0.2f, 6, 0.2f}, true, true},
        Case{"one farther off", {1, 3, -3}, {0.2f, 6, 0.2f}, false, true},
        Case{"a wall behind her", {0, 1.5f, 2}, {3, 3, 0.3f}, false, true},
        Case{"one beside the line", {3, 1.5f, -3}, {3, 3, 0.3f}, false, true},
        Case{"a lone branch", {0, 2.5f, -3}, {3, 0.05f, 0.05f}, false, true},
        Case{"a cliff", {0, 1.5f, -3}, {20, 6, 0.3f}, false, false}}) {
    GameObject& thing = Put(middle, size);
    game.Seconds(0.1);
    if (fades) EXPECT_GT(VisibilityOf(thing), 0.3f) << what << ": softly";
    game.Seconds(1);
    EXPECT_EQ(VisibilityOf(thing) < 0.25f, fades) << what << " " << VisibilityOf(thing);
    EXPECT_EQ(Occluders::HasFaded(thing), fades) << what;
    EXPECT_EQ(Away() > DISTANCE - 0.2f, staysAway) << what << " " << Away();
    thing.transform.SetPosition({50, 0, 0});
    game.Seconds(0.5);
    if (fades) EXPECT_LT(VisibilityOf(thing), 0.9f) << what << ": back softly, too";
    game.Seconds(1);
    EXPECT_EQ(VisibilityOf(thing), 1) << what;
    engine::DestroyNow(thing);
  }
}

TEST_F(Hidden, WhatStandsFarBeforeTheHeroHidesSigns) {
  const Vector3 eye = Camera().transform->Position(), ahead = Camera().transform->Forward(), up = Vector3::Up();
  const std::array sign{eye + ahead * 50, eye + ahead * 50 + up * 3};
  EXPECT_FALSE(Occluders::HidesAny(sign)) << "the hero doesn't count";
  GameObject& crown = Put(eye + ahead * 25 + up * 4.5f, {2, 2, 2});
  game.Frame();
  EXPECT_FALSE(Occluders::HidesAny(sign));
  crown.transform.SetPosition(eye + ahead * 25 + up * 2);
  game.Frame();
  EXPECT_TRUE(Occluders::HidesAny(sign)) << "the upper end";
  GameInstance::SetPlayingCharacter(static_cast<BasePlayerCharacterEntity*>(nullptr));  // the player leaves
  EXPECT_TRUE(Occluders::HidesAny(sign));
}

TEST_F(Hidden, LeavesThatFillASideOfThePictureFade) {
  auto& leaves = game.assets.Create<engine::Material>("Leaves");
  leaves.sway = 0.1f;
  for (const auto& [what, middle, size, fades] :
       {std::tuple{"a crown before her, beside the view", Vector3{2.2f, 3, -3.5f}, Vector3{2, 3, 1}, true},
        {"one farther off", {2.2f, 3, 1}, {2, 3, 1}, false},
        {"a twig", {2.2f, 3, -3.5f}, {0.3f, 0.3f, 0.3f}, false}}) {
    GameObject& crown = Put(middle, size);
    crown.GetComponent<engine::MeshRenderer>()->SetMaterials({&leaves});
    game.Seconds(1);
    EXPECT_EQ(VisibilityOf(crown) < 0.25f, fades) << what << " " << VisibilityOf(crown);
    engine::DestroyNow(crown);
  }
}

// It would see nothing else. Inside a thick one it still looks out.
TEST_F(Hidden, TheCameraStaysBeforeAThinWallThatDoesNotFade) {
  for (const auto& [thick, isBefore] : {std::pair{0.6f, true}, {6.0f, false}}) {
    GameObject& wall = Put({0, 3, -0.5f - thick / 2}, {30, 6, thick});
    game.Seconds(2);
    EXPECT_EQ(Camera().transform->Position().z > -0.5f, isBefore) << thick;
    engine::DestroyNow(wall);
  }
}

// She walks behind a row of trees: each of them fades and comes back once.
TEST_F(Hidden, NothingFlickersAlongARowOfTrunks) {
  std::vector<GameObject*> trunks;
  for (int i = 0; i < 5; ++i) trunks.push_back(&Put({static_cast<float>(i) * 1.5f, 2, -2}, {0.4f, 4, 0.4f}));
  std::vector<float> before(trunks.size(), 1);
  std::vector<int> fallings(trunks.size());
  std::vector<bool> isFalling(trunks.size());
  for (float x = -2; x < 8; x += 4.0f / 60) {
    champion->transform->SetPosition({x, 0, 0});
    game.Frame();
    for (size_t i = 0; i < trunks.size(); ++i) {
      const float now = VisibilityOf(*trunks[i]);
      if (now != before[i] && isFalling[i] != (now < before[i])) fallings[i] += isFalling[i] = now < before[i];
      before[i] = now;
    }
  }
  EXPECT_THAT(fallings, testing::Each(1));
}

// The boar stands behind a crown that hides the hero, too.
TEST_F(Hidden, AClickThroughAFadedTreeStrikesTheBoarUnlessSheCanFellTheTree) {
  auto& axe = game.Make<WeaponItem>("Axe");
  axe.weaponType = &game.Make<WeaponType>("Axes");
  GameInstance::AddItems({&axe});
  auto& wood = game.Make<Harvestable>("Wood");
  wood.harvestEffectivenesses = {{axe.weaponType, 1, {}}};
  auto& tree = game.Spawn<HarvestableEntity>("Tree");
  tree.harvestable = &wood;
  const GameObject& trunk = Put({0, 1, 0}, {0.4f, 2, 0.4f}, tree.gameObject);
  Put({0, 3, 0}, {5, 2, 1}, tree.gameObject);
  auto& shape = tree.gameObject->AddComponent<engine::BoxCollider>();
  shape.SetCenter({0, 3, 0});
  shape.SetSize({5, 2, 1});
  tree.transform->SetPosition({0, 0, -3});
  const MonsterCharacterEntity& boar = MakeIdleMonster({1.2f, 0, 1});
  const auto click = [&] {
    controller->ClearTarget(false);
    game.Seconds(1);
    hand.Click(Camera().WorldToScreenPoint(boar.transform->Position()).XY());
    game.Frames(2);
    return windows->target.Get();
  };
  EXPECT_EQ(click(), &boar);
  EXPECT_LT(VisibilityOf(trunk), 0.25f) << "it fades as a whole";
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(axe);
  champion->SetEquipWeapons(hands);
  champion->transform->SetPosition({});
  click();
  EXPECT_LT(champion->transform->Position().z, -2) << "she goes to the tree";
}

TEST_F(Hidden, AFriendOnHorsebackFadesWithTheHorse) {
  VehicleEntity& horse = MakeHorse({});
  const GameObject& back = Put({0, 1, 0}, {1, 2, 2}, horse.gameObject);
  Fighter& rider = MakeHero("Rider");
  const GameObject& hat = Put({0, 4, 0}, {0.5f, 0.5f, 0.5f}, rider.gameObject);
  EXPECT_TRUE(rider.EnterVehicle(&horse, 0));
  horse.transform->SetPosition({0, 0, -2});
  game.Seconds(1);
  EXPECT_LT(VisibilityOf(back), 0.25f);
  EXPECT_LT(VisibilityOf(hat), 0.25f);
  EXPECT_TRUE(Occluders::HasFaded(hat));
  rider.ExitVehicle();
  rider.transform->SetPosition({5, 0, 5});
  engine::DestroyNow(*horse.gameObject);
  game.Seconds(1.5);
  EXPECT_EQ(VisibilityOf(hat), 1) << "also when the horse is gone";
}

TEST_F(Hidden, AHorseFadesButTakesClicks) {
  VehicleEntity& horse = MakeHorse({});
  const GameObject& back = Put({0, 1, 0}, {1, 2, 2}, horse.gameObject);
  auto& shape = horse.gameObject->AddComponent<engine::BoxCollider>();
  shape.SetCenter({0, 1, 0});
  shape.SetSize({1, 2, 2});
  horse.transform->SetPosition({0, 0, -2});
  game.Seconds(1);
  EXPECT_LT(VisibilityOf(back), 0.25f);
  const MonsterCharacterEntity& boar = MakeIdleMonster({0.6f, 0, 1});
  game.Frames(2);
  hand.Click(Camera().WorldToScreenPoint(boar.transform->Position()).XY());
  game.Frames(2);
  EXPECT_EQ(windows->target, &boar) << "is seen through the horse";
  controller->ClearTarget(false);
  hand.Click(Camera().WorldToScreenPoint(back.transform.Position()).XY());
  game.Seconds(1);
  EXPECT_TRUE(champion->PassengingVehicleEntity()) << "the hero goes to the ground behind it";
}

TEST_F(Hidden, AFoeWhoIsSeenBesideAFriendIsMeant) {
  const Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition({2, 0, 1});
  game.Frames(5);
  const Vector3 eye = Camera().transform->Position(), way = friendly.transform->Position() - eye;
  for (const float aside : {0.4f, 0.1f}) {  // metres from the friend's middle
    const Vector3 behind =
        (eye + way * 1.05f + Cross(Vector3::Up(), way.Horizontal().Normalized()) * aside).Horizontal();
    MonsterCharacterEntity& boar = MakeIdleMonster(behind);
    game.Frames(2);
    hand.Click(Camera().WorldToScreenPoint(behind).XY());
    game.Frames(2);
    EXPECT_EQ(windows->target == &boar, aside > 0.25f) << aside;
    EXPECT_EQ(windows->target == &friendly, aside < 0.25f) << aside;
    controller->ClearTarget(false);
    champion->transform->SetPosition({});
    engine::DestroyNow(*boar.gameObject);
  }
}

TEST_F(Hidden, AHitBoxWithoutAnOwnerIsLikeAnyWall) {
  GameObject& dummy = Put({0, 1.5f, -3}, {3, 3, 0.3f});
  dummy.AddComponent<DamageableHitBox>();
  game.Seconds(1);
  EXPECT_TRUE(Occluders::HasFaded(dummy));
}

TEST_F(Hidden, AFoeFadesButTakesClicks) {
  MonsterCharacterEntity& boar = MakeIdleMonster({0, 0, -2});
  const GameObject& back = Put({0, 1, 0}, {1, 2, 1}, boar.gameObject);
  game.Seconds(1);
  EXPECT_LT(VisibilityOf(back), 0.25f);
  EXPECT_FALSE(Occluders::HasFaded(back));
  champion->SetTargetEntity(&boar);
  game.Seconds(1);
  EXPECT_GE(VisibilityOf(back), 0.4f) << "less, once it is fought";
}

// It is touched at its feet alone, and struck wherever it is seen.
TEST_F(Hidden, AGiantFadesThoughItsFeetAreNarrow) {
  MonsterCharacterEntity& golem = MakeIdleMonster({1.5f, 0, -1.5f});
  const GameObject& head = Put({0, 7, 0}, {1, 1, 1}, golem.gameObject);
  GameObject& body = engine::CreateObject("Body", golem.gameObject);
  body.transform.SetLocalPosition({0, 3, 0});
  auto& shape = body.AddComponent<engine::BoxCollider>();
  shape.SetSize({3.2f, 6, 3.2f}), shape.SetTrigger(true);
  body.AddComponent<DamageableHitBox>();
  champion->SetTargetEntity(&golem);
  game.Seconds(1);
  EXPECT_LT(VisibilityOf(head), 0.5f);
}

// ---------------------------------------------------------------- houses of players

// Two storeys, two rooms wide, with a door in the south, where the camera is.
TEST(HouseOfPlayers, ShowsTheRoomThatTheHeroIsIn) {
  HomeFriends friends;
  GamePlayer ada(friends);
  ada.Enter("Single player", "Ada");
  const Vector3 middle{44, 1, 12};
  std::map<std::string, engine::Ref<BuildingEntity>> parts;
  const auto stand = [&](const std::string& name, const char* part, const Vector3& place, float turned = 0) {
    BuildingSaveData building;
    building.id = name;
    building.entityId = static_cast<int32_t>(engine::NameHash(engine::Str("entities/buildings/", part)));
    building.currentHp = 100;
    building.position = middle + place;
    building.rotation = Quaternion::Euler(0, turned, 0);
    building.creatorId = ada.Hero().Id();
    parts[name] =
        dynamic_cast<BuildingEntity*>(DadEzuNetworkManager::Singleton()->CreateBuildingEntity(building, true));
  };
  ada.game.Run([&] {
    for (const auto& [storey, y] : {std::pair("lower ", 0.0f), {"upper ", 3.0f}})
      for (const auto& [side, x] : {std::pair("left ", -1.5f), {"right ", 1.5f}}) {
        const std::string where = engine::Str(storey, side);
        stand(where + "floor", "Floor", {x, y, 0});
        stand(where + "front", "Wall", {x, y, -1.5f}, 180);
        stand(where + "back", "Wall", {x, y, 1.5f});
        stand(where + "side", "Wall", {x * 2, y, 0}, x < 0 ? 270 : 90);
        if (y > 0) stand(where + "roof", "Roof", {x, 6, 0});
      }
  });
  const auto hidden = [&](const Vector3& place, bool rides = false) {
    ada.game.Run([&] {
      ada.Hero().Teleport(middle + place, {});
      if (rides) ada.Hero().Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse"));
    });
    ada.LookAt(middle + Vector3{0, 0, 30});
    ada.Wait(2);
    std::string names;
    for (const auto& [name, part] : parts)
      if (part->gameObject->GetComponentInChildren<engine::Renderer>()->IsForcedOff()) names += name + ", ";
    return names;
  };
  const std::string below =
      "lower left front, lower right front, upper left back, upper left floor, upper left front, upper left roof, "
      "upper left side, upper right back, upper right floor, upper right front, upper right roof, upper right side, ";
  EXPECT_EQ(hidden({-1.5f, 0.1f, 0}), below);
  EXPECT_EQ(hidden({-1.5f, 3.2f, 0}), "upper left front, upper left roof, upper right front, upper right roof, ");
  EXPECT_EQ(hidden({0, 0.1f, -12}), "") << "she stands before it";
  EXPECT_EQ(hidden({-1.5f, 0.1f, 0}, true), below) << "her head is near the ceiling";
  const BuildingEntity& roof = *parts["upper left roof"];
  ada.game.Run([&] { parts["upper left roof"]->Destroy(); });
  ada.Wait(1);
  EXPECT_TRUE(roof.gameObject->GetComponentInChildren<engine::Renderer>()->IsForcedOff()) << "nobody sees it fall";
}
