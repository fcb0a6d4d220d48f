// What a press means, for each way to steer: the tables of docs/controls.md, played.
#include "presentation/control/Uses.h"

#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "presentation/control/ContextButtons.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "tests/kit/Hand.h"
#include "tests/presentation/control/Steered.h"
#include "world/buildings/DoorEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"

using namespace Kalvora;

namespace {

struct Thing {
  enum class Kind { Person, Door, Horse, Gate, Bag, Friend, Shell, Wall } kind;
  float x, z, y = 0;  // metres from the hero, who looks along z
};
using enum Thing::Kind;

// What the crosshair lies on stands there: the camera looks past the hero's shoulder.
constexpr float CROSSHAIR = 0.75f, EYES = 1.25f;
constexpr int NOTHING = -1;
struct Case {
  const char* rule;
  std::vector<Thing> things;
  int byPointer, byCrosshair;  // which of them "Activate" means
  bool isTold = false;         // that there is something, but out of reach
};
const std::vector<Case> CASES{
    {"of one kind the nearest", {{Person, -0.5f, 2.5f}, {Person, -1, 1.2f}}, 1, 1},
    {"people before nearer doors", {{Person, -1, 2.4f}, {Door, -0.9f, 1}}, 0, 0},
    {"doors before nearer horses", {{Door, -1, 2.2f}, {Horse, -0.9f, 1}}, 0, 0},
    {"horses are often in the way of a crosshair", {{Horse, -1, 1.2f}, {Gate, -1, 2.4f}}, 0, 1},
    {"gates before nearer bags", {{Gate, -1, 2.4f}, {Bag, -0.9f, 1}}, 0, 0},
    {"bags before friends", {{Friend, -1, 1}, {Bag, -1, 1.4f}}, 1, 1},
    {"what one looks at", {{Person, -1, 1}, {Door, CROSSHAIR, 2.2f, EYES}}, 0, 1},
    {"a friend keeps nobody from a gate", {{Friend, CROSSHAIR, 1.5f, EYES}, {Gate, -1, 2.4f}}, 1, 1},
    {"a friend who is looked at", {{Friend, CROSSHAIR, 1.5f, EYES}, {Horse, -0.9f, 1.5f}}, 1, 0},
    {"a friend at one's side", {{Friend, -1.8f, 0.2f}}, 0, NOTHING},
    {"a horse at one's side", {{Horse, -1.8f, 0.2f}}, 0, 0},
    {"what one looks towards", {{Door, -1.9f, 0.2f}, {Door, -0.8f, 2.2f}}, 0, 1},
    {"a gate at one's back", {{Gate, -0.5f, -1.5f}}, 0, 0},
    {"a horse at one's back", {{Horse, -0.5f, -1.5f}}, 0, 0},
    {"a door at one's back", {{Door, -0.5f, -2}}, 0, NOTHING},
    {"not through a wall", {{Door, -2.1f, 2.1f}, {Wall, -1.05f, 1.05f}}, NOTHING, NOTHING, true},
    {"what lies there has a key of its own", {{Shell, -0.3f, 0.5f}}, NOTHING, NOTHING},
};

// The hero stands in the middle, and reaches each goal at once.
template <class Controller>
class Surrounded : public Steered<Controller> {
 protected:
  template <class Design>
  explicit Surrounded(const Design& design)
      : Steered<Controller>([&](Controller& prefab, FollowCameraControls& camera) {
          GameInstance::Singleton()->pickUpItemDistance = 2;
          design(prefab, camera);
        }) {
    left.AddComponent<engine::SphereCollider>().SetTrigger(true);
    bag = &left.AddComponent<ItemsContainerEntity>();
  }
  using Steered<Controller>::game;

  BaseGameEntity& Put(const Thing& thing) {
    const Vector3 place{thing.x, thing.y, thing.z};
    const std::string name = engine::Str("Thing", ++count);
    const auto there = [&](BaseGameEntity& entity) -> BaseGameEntity& {
      entity.transform->SetPosition(place);
      return entity;
    };
    switch (thing.kind) {
      case Person:
        return there(Spawn<NpcEntity>(name));
      case Gate:
        return there(Spawn<WarpPortalEntity>(name));
      case Friend:
        return there(this->MakeHero(name));
      case Door:
        return Stand<DoorEntity>(name, place);
      case Wall: {
        BuildingEntity& wall = Stand<BuildingEntity>(name, place);
        wall.gameObject->template AddComponent<engine::BoxCollider>().SetSize({1, 1, 1});
        return wall;
      }
      case Shell:
        return this->DropShell(place);
      case Bag:
        return *ItemsContainerEntity::DropItems(bag, nullptr, LootPlace{place, {}},
                                                {CharacterItem::Create(this->shell)}, {}, 60);
      default:
        return this->MakeHorse(place);
    }
  }
  template <class Kind>
  Kind& Spawn(const std::string& name) {
    auto& made = game.template Spawn<Kind>(name);
    made.gameObject->template AddComponent<engine::CapsuleCollider>().SetTrigger(true);
    return made;
  }

  template <class Kind>
  Kind& Stand(const std::string& name, const Vector3& place) {
    Kind& made = this->Build(this->template MakeBuilding<Kind>(name), place);
    made.SetId(name);
    return made;
  }

  // The key, its hint on the screen and the button for thumbs agree.
  void PlayCases(int Case::* meant) {
    std::vector<UITextKeys> told;
    ClientGenericActions::OnClientReceiveGameMessage().Add(&*this->champion,
                                                           [&](UITextKeys why) { told.push_back(why); });
    GameObject& button = engine::CreateObject("Button");
    engine::CreateObject("Buttons").AddComponent<ActivateButtonActivator>().activateObjects = {&button};
    for (const Case& each : CASES) {
      SCOPED_TRACE(each.rule);
      this->champion->SetCurrentHp(100);  // or the hero would starve in the end
      std::vector<Ref<BaseGameEntity>> things;
      for (const Thing& thing : each.things) things.emplace_back(&Put(thing));
      game.Seconds(0.2);
      const int index = each.*meant;
      const BaseGameEntity* expected = index == NOTHING ? nullptr : things[static_cast<size_t>(index)].Get();
      EXPECT_EQ(this->controller->FindUseTarget(), expected);
      EXPECT_EQ(button.IsActive(), expected != nullptr);
      told.clear();
      if (!expected) this->Tap("Activate");
      game.Seconds(0.2);
      EXPECT_EQ(!told.empty(), each.isTold);
      for (const auto& thing : things) engine::DestroyNow(*thing->gameObject);
      game.Seconds(0.2);
    }
  }

  void PickUpOwnShellBehindOthers() {
    for (const auto& [distance, whose] : {std::pair(0.3f, "Somebody"), {0.6f, "Somebody"}, {0.9f, "Champion"}})
      this->DropShell({distance, 0, 0}, {whose});
    game.Frames(10);
    for (int presses = 0; presses < 3; ++presses) {
      this->Tap("PickUpItem");
      game.Frames(5);
    }
    EXPECT_EQ(this->Shells(), 1);
  }

  int count = 0;
  GameObject& left = game.assets.CreateTemplate("Left");
  Ref<ItemsContainerEntity> bag;
};

class UsesByPointer : public Surrounded<PlayerCharacterController> {
 protected:
  UsesByPointer() : Surrounded(SeeFromAbove) {}
  Hand hand{game};
};
class UsesByCrosshair : public Surrounded<ShooterPlayerCharacterController> {
 protected:
  UsesByCrosshair()
      : Surrounded([](ShooterPlayerCharacterController& prefab, FollowCameraControls& camera) {
          camera.startZoomDistance = prefab.tpsZoomDistance;
        }) {}
};

}  // namespace

TEST_F(UsesByPointer, WhatIsAtHandIsMeantInTheOrderOfItsKinds) { PlayCases(&Case::byPointer); }
TEST_F(UsesByCrosshair, WhatIsLookedAtIsMeantAndThenWhatIsAtHand) { PlayCases(&Case::byCrosshair); }
TEST_F(UsesByPointer, WhatIsKeptForOthersHidesNothingBehindIt) { PickUpOwnShellBehindOthers(); }
TEST_F(UsesByCrosshair, WhatIsKeptForOthersHidesNothingBehindIt) { PickUpOwnShellBehindOthers(); }

// A tap of a finger is a click.
TEST_F(UsesByPointer, AClickLeadsThereAndUsesIt) {
  const auto isUsed = [&](Thing::Kind kind, const BaseGameEntity* entity) {
    switch (kind) {
      case Person:
        return champion->NpcAction().person == entity;
      case Door:
        return static_cast<const DoorEntity*>(entity)->IsOpen();
      case Horse:
        return champion->PassengingVehicleEntity() != nullptr;
      case Gate:
        return Distance(champion->transform->Position(), entity->transform->Position()) < 0.1f;
      case Bag:
        return windows->bags > 0;
      case Friend:
        return windows->meetings > 0;
      default:
        return Shells() > 0;
    }
  };
  for (const auto platform : {engine::Platform::Desktop, engine::Platform::Mobile})
    for (const auto& [kind, clicks] :
         {std::pair{Person, 1}, {Door, 1}, {Horse, 1}, {Gate, 1}, {Bag, 1}, {Friend, 2}, {Shell, 1}}) {
      SCOPED_TRACE(engine::Str("kind ", static_cast<int>(kind), " on platform ", static_cast<int>(platform)));
      game.template Shared<engine::Input>().platform = platform;
      champion->transform->SetPosition({});
      champion->SetCurrentHp(100);
      game.Seconds(0.2);
      const Ref<BaseGameEntity> entity = &Put({kind, 6, 2});
      const Vector3 place = entity->transform->Position();
      game.Seconds(0.2);
      windows->bags = windows->meetings = 0;
      for (int click = 1; click <= clicks; ++click) {
        EXPECT_FALSE(isUsed(kind, entity)) << click;
        const Vector2 there = controller->CacheGameplayCameraController().Camera()->WorldToScreenPoint(place).XY();
        if (platform == engine::Platform::Mobile) {
          hand.Finger(1, engine::TouchPhase::Began, there);
          game.Frame();
          hand.Finger(1, engine::TouchPhase::Ended, there);
        } else {
          hand.Click(there);
        }
        game.Seconds(1);
      }
      EXPECT_TRUE(isUsed(kind, entity));
      champion->ExitVehicle();
      while (!champion->NonEquipItems().Empty()) champion->NonEquipItems().RemoveAt(0);
      controller->ClearTarget(false);
      if (entity) engine::DestroyNow(*entity->gameObject);
    }
}
