// Where the next part of a house goes: on a meadow, a slope and a bank, wherever the player looks, by mouse, crosshair
// or fingers. The hero stands at the origin.
#include "presentation/control/BuildingPlacer.h"

#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/Camera.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

enum class Land { Meadow, UpHill, DownHill, Bank };  // ahead of the hero; a bank goes down by a metre
enum class By { Mouse, Crosshair, Fingers };

constexpr float STEEP = 15;  // degrees of a slope

struct Part {
  const char* name;
  Vector3 place;
  float turned = 0, tilted = 0;  // degrees
};
struct Case {
  const char* name;
  Land land;
  std::vector<Part> house;
  By by;
  const char* part;
  Vector3 looksAt;
  Vector3 goes;
  UITextKeys refused = UITextKeys::NONE;
};

class BuildingPlaces : public testing::Test {
 protected:
  BuildingPlaces() {
    engine::NetworkObject& made = *Host().Instantiate(engine::NameHash("entities/heroes/ValefolkMale"), {});
    hero = made.gameObject->GetComponent<BasePlayerCharacterEntity>();
    hero->SetId("Rowan");
    hero->SetDataId(game.Find<PlayerCharacter>("data/classes/Warrior").DataId());
    Host().Spawn(made, Host().ClientConnectionId());
    hero->SetCurrentHp(hero->MaxHp());
    hero->ActiveMovement()->SetEnabled(false);
    camera.SetAspect(16.0f / 9);
  }

  static GameObject& Make(Land land) {
    GameObject& ground = engine::CreateObject("Ground");
    const auto slab = [&](const Vector3& place, float tilt) {
      GameObject& part = engine::CreateObject("Slab", &ground);
      part.transform.SetPose(place + engine::Quaternion::Euler(tilt, 0, 0) * Vector3{0, -1, 0},
                             engine::Quaternion::Euler(tilt, 0, 0));
      part.AddComponent<engine::BoxCollider>().SetSize({60, 2, 60});
    };
    if (land == Land::Bank) slab({0, 0, -25.7f}, 0), slab({0, -1, 34.3f}, 0);
    else slab({}, land == Land::UpHill ? -STEEP : land == Land::DownHill ? STEEP : 0);
    return ground;
  }
  BuildingEntity& Stand(const Part& part) {
    engine::NetworkObject& made =
        *Host().Instantiate(engine::NameHash(engine::Str("entities/buildings/", part.name)), part.place,
                            engine::Quaternion::Euler(part.tilted, part.turned, 0));
    auto& building = *made.gameObject->GetComponent<BuildingEntity>();
    building.SetCreatorId(hero->Id());
    Host().Spawn(made);
    building.SetCurrentHp(building.MaxHp());
    return building;
  }
  std::optional<Vector3> Look(const Case& each) {
    const Vector3 ahead = each.looksAt.Horizontal().Normalized();
    const auto lookFrom = [&](const Vector3& eye) {
      camera.transform->SetPose(eye, engine::Quaternion::LookRotation(each.looksAt - eye));
    };
    switch (each.by) {
      case By::Mouse:
        lookFrom(ahead * -7 + Vector3{0, 8, 0});
        return placer.FindAtPointer(camera, camera.WorldToScreenPoint(each.looksAt).XY());
      case By::Crosshair:
        lookFrom(engine::Quaternion::LookRotation(ahead) * Vector3{0.5f, 1.7f, 0.5f});
        return placer.FindAtCrosshair({camera.transform->Position(), camera.transform->Forward()}, 16);
      case By::Fingers:
        lookFrom(ahead * -7 + Vector3{0, 8, 0});
        return placer.FindAhead(camera, {0, 0.6f});
    }
    return std::nullopt;
  }

  StarterGame game;
  BasePlayerCharacterEntity* hero = nullptr;
  engine::Camera& camera = engine::CreateObject("Camera").AddComponent<engine::Camera>();
  BuildingPlacer& placer = engine::CreateObject("Placer").AddComponent<BuildingPlacer>();
};

using enum Land;
using enum By;
constexpr auto TAKEN = UITextKeys::UI_ERROR_PLACE_IS_TAKEN, NEEDS_FLOOR = UITextKeys::UI_ERROR_NEEDS_OWN_BUILDING;
constexpr Vector3 FLOOR{0, 0, 5}, UP{0, 3, 0};
const Part FLOORED{"Floor", FLOOR}, FRONT{"Wall", {0, 0, 3.5f}, 180}, BACK{"Wall", {0, 0, 6.5f}},
    CEILING{"Floor", FLOOR + UP}, NEAR{"Floor", {0.2f, 0, 3}}, FAR{"Floor", {0.2f, 0, 6}},
    BESIDE{"Floor", {1.6f, 0, 0}}, ASIDE{"Floor", {1.93f, 0, 0}}, OVER_NEAR{"Floor", NEAR.place + UP},
    OVER_FAR{"Floor", FAR.place + UP};
// On a slope a floor lies as high as the highest ground below it.
const float TILT = std::tan(STEEP * engine::DEG_TO_RAD), HIGH = 6.5f * TILT, LOW = -3.5f * TILT;
const Part HIGH_FLOOR{"Floor", {0, HIGH, 5}}, HIGH_WALL{"Wall", {0, HIGH, 6.5f}}, LOW_FLOOR{"Floor", {0, LOW, 5}};

const std::vector<Part> VALLEY{{"Wall", {0, 0, 3.8f}, 0, -25}, {"Wall", {0, 0, 4.1f}, 0, 25}};  // as steep roofs make

const Case CASES[] = {
    // ---- a house begins
    {"on grass", Meadow, {}, Mouse, "Floor", {1, 0, 4}, {1, 0, 4}},
    {"on grass", Meadow, {}, Crosshair, "Floor", FLOOR, FLOOR},
    {"on grass", Meadow, {}, Fingers, "Floor", FLOOR, {0, 0, 4.7f}},
    {"the horizon is out of reach", Meadow, {}, Crosshair, "Floor", {0.5f, 1.7f, 50}, {0.24f, 0, 7.85f}},
    {"the hero stands at the feet", Meadow, {}, Crosshair, "Floor", {0.5f, 0, 1}, {0.25f, 0, 2.1f}},
    {"up a slope", UpHill, {}, Mouse, "Floor", {0, 5 * TILT, 5}, {0, HIGH, 5}},
    {"down a slope", DownHill, {}, Mouse, "Floor", {0, -5 * TILT, 5}, {0, LOW, 5}},
    {"over a bank", Bank, {}, Mouse, "Floor", {0, -1, 5.75f}, {0, 0, 5.75f}},
    {"no wall without a floor", Meadow, {}, Mouse, "Wall", {0, 0, 4}, {0, 0, 4}, NEEDS_FLOOR},

    // ---- it grows
    {"at the edge", Meadow, {FLOORED}, Mouse, "Wall", {0.4f, 0, 3.7f}, {0, 0, 3.5f}},
    {"at the far edge", Meadow, {FLOORED}, Crosshair, "Wall", {0, 0, 6.3f}, {0, 0, 6.5f}},
    {"at the far edge", Meadow, {FLOORED}, Fingers, "Wall", FLOOR, {0, 0, 6.5f}},
    {"just in reach", Meadow, {{"Floor", {0, 0, 6.4f}}}, Mouse, "Wall", {0.9f, 0, 8.5f}, {0, 0, 7.9f}},
    {"at the edge of a high floor", UpHill, {HIGH_FLOOR}, Crosshair, "Wall", {0, HIGH, 3.6f}, {0, HIGH, 3.5f}},
    {"where a wall stands", Meadow, {FLOORED, FRONT}, Mouse, "Doorway", {1.2f, 1.8f, 3.5f}, {0, 0, 3.5f}, TAKEN},
    {"where a floor lies", Meadow, {FLOORED}, Mouse, "Floor", FLOOR, FLOOR, TAKEN},
    {"beside a floor", Meadow, {FLOORED}, Mouse, "Floor", {3, 0, 5}, {3, 0, 5}},
    {"behind a floor", Meadow, {FLOORED}, Fingers, "Floor", FLOOR, {0, 0, 8}},
    {"beside a high floor", UpHill, {HIGH_FLOOR}, Mouse, "Floor", {3, HIGH, 5}, {3, HIGH, 5}},
    {"before a high floor", UpHill, {HIGH_FLOOR}, Fingers, "Floor", FLOOR, {0, HIGH, 2}},
    {"beside a low floor", DownHill, {LOW_FLOOR}, Crosshair, "Floor", {3, LOW, 5}, {3, LOW, 5}},
    {"beside a floor at a bank", Bank, {FLOORED}, Crosshair, "Floor", {3, 0, 5}, {3, 0, 5}},
    {"over a bank behind a floor", Bank, {FLOORED}, Fingers, "Floor", FLOOR, {0, 0, 8}},
    {"not where the hero stands", Meadow, {BESIDE}, Fingers, "Wall", FLOOR, BESIDE.place + Vector3{0, 0, 1.5f}},
    {"not where the hero stands", Meadow, {ASIDE}, Fingers, "Wall", FLOOR, ASIDE.place + Vector3{0, 0, 1.5f}},
    {"not where the hero stands", Meadow, {{"Floor", {-1.93f, 0, 0.8f}}}, Fingers, "Doorway", FLOOR, {-1.93f, 0, 2.3f}},
    {"not where the hero stands", Meadow, {NEAR, FAR}, Fingers, "Floor", FLOOR, {-2.8f, 0, 3}},

    {"into no other", Meadow, {{"Floor", {1.9f, 0, 2.2f}}}, Fingers, "Floor", FLOOR, {-1.1f, 0, 2.2f}},

    // ---- upwards
    {"a ceiling", Meadow, {FLOORED, BACK}, Mouse, "Floor", FLOOR, FLOOR + UP},
    {"a ceiling", Meadow, {FLOORED, BACK}, Crosshair, "Floor", FLOOR, FLOOR + UP},
    {"a ceiling", UpHill, {HIGH_FLOOR, HIGH_WALL}, Fingers, "Floor", FLOOR, HIGH_FLOOR.place + UP},
    {"no third storey over a room without walls", Meadow, {FLOORED, BACK, CEILING}, Fingers, "Floor", FLOOR, {0, 0, 2}},
    {"nor beside stairs", Meadow, {FLOORED, BACK, {"Stairs", FLOOR}, CEILING}, Fingers, "Floor", FLOOR, {0, 0, 2}},
    {"no ceiling over a chest", Meadow, {FLOORED, {"Chest", FLOOR}}, Fingers, "Floor", FLOOR, {0, 0, 8}},
    {"under a ceiling", Meadow, {FLOORED, BACK, CEILING}, Mouse, "Wall", {0, 0, 3.6f}, {0, 0, 3.5f}},
    {"over a wall", Meadow, {FLOORED, FRONT, CEILING}, Mouse, "Wall", {1.2f, 1.8f, 3.5f}, FRONT.place + UP},
    {"not through a floor", Meadow, {NEAR, FAR, OVER_NEAR, OVER_FAR}, Mouse, "Wall", {0, 3, 2.45f}, {0.2f, 3, 1.5f}},
    {"behind stairs", Meadow, {FLOORED, {"Stairs", FLOOR}, BACK}, Mouse, "Wall", {0, 3, 6.4f}, BACK.place + UP},
    {"beside stairs", Meadow, {FLOORED, {"Stairs", FLOOR}}, Mouse, "Wall", {1.5f, 0, 5}, {1.5f, 0, 5}},
    {"beside stairs", Meadow, {{"Floor", {2, 0, 4}}, {"Stairs", {2, 0, 4}}}, Fingers, "Wall", FLOOR, {0.5f, 0, 4}},
    {"over stairs", Meadow, {FLOORED, {"Stairs", FLOOR}}, Mouse, "Roof", {0, 3, 5}, FLOOR + UP * 2},
    {"over stairs", Meadow, {FLOORED, {"Stairs", FLOOR}}, Fingers, "Roof", FLOOR, FLOOR + UP * 2},
    {"onto a wall", Meadow, {FLOORED, FRONT}, Mouse, "Roof", {0.5f, 2, 3.5f}, FLOOR + UP},
    {"onto a wall's foot", Meadow, {FLOORED, FRONT}, Crosshair, "Roof", {0, 0.5f, 3.4f}, FLOOR + UP},
    {"onto the room pointed into", Meadow, {FLOORED, BACK}, Mouse, "Roof", FLOOR, FLOOR + UP},
    {"onto the second storey", Meadow, {FLOORED, FRONT, CEILING}, Fingers, "Roof", FLOOR, FLOOR + UP * 2},

    // ---- in the room
    {"anywhere on a floor", Meadow, {FLOORED}, Mouse, "Stairs", {1.2f, 0, 3.9f}, FLOOR},
    {"at a wall", Meadow, {FLOORED, BACK}, Mouse, "Stairs", {-1.2f, 1.8f, 6.4f}, FLOOR},
    {"beside others", Meadow, {FLOORED, {"Stairs", FLOOR}, {"Floor", {3, 0, 5}}}, Fingers, "Stairs", FLOOR, {3, 0, 5}},
    {"where it is pointed at", Meadow, {FLOORED}, Mouse, "Chest", {0.5f, 0, 4.5f}, {0.5f, 0, 4.5f}},
    {"between steep roofs", Meadow, VALLEY, Mouse, "Chest", {0, 2, 5}, {0, 0, 4.5f}, TAKEN},
    {"before a wall", Meadow, {NEAR, {"Wall", {0, 0, 4.5f}}}, Mouse, "Chest", {0, 1, 4.4f}, {0, 0, 4}},
};

}  // namespace

TEST_F(BuildingPlaces, AreWhereThePlayerMeans) {
  for (const Case& each : CASES) {
    SCOPED_TRACE(engine::Str(each.part, ' ', each.name, ", by ", engine::EnumName(each.by)));
    game.Shared<engine::Input>().platform = each.by == Fingers ? engine::Platform::Mobile : engine::Platform::Desktop;
    GameObject& ground = Make(each.land);
    std::vector<Ref<BuildingEntity>> house;
    for (const Part& part : each.house) house.emplace_back(&Stand(part));
    game.Frames(2);
    BuildingEntity& preview =
        placer.Hold(game.Find<BuildingEntity>(engine::Str("entities/buildings/", each.part)), *hero);
    for (int frame = 0; frame < 5; ++frame) {
      game.Frame();
      if (const std::optional<Vector3> place = Look(each)) preview.SetPosition(*place);
    }
    EXPECT_LT(Distance(preview.Position(), each.goes), 0.15f)
        << preview.Position().x << ' ' << preview.Position().y << ' ' << preview.Position().z;
    EXPECT_EQ(preview.PlacementError(), each.refused) << preview.NameInTheWay();
    placer.Drop();
    for (const auto& part : house) engine::DestroyNow(*part->gameObject);
    engine::DestroyNow(ground);
    game.Frame();
  }
}
