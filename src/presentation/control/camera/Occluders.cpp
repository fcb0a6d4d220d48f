#include "presentation/control/camera/Occluders.h"

#include <array>
#include <bitset>
#include <optional>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/Camera.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewWorld.h"
#include "entities/DamageableHitBox.h"
#include "entities/PhysicFunctions.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/Uses.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<Occluders> registered;

constexpr float FADED = 0.2f;          // how much is seen of what has faded: enough not to walk into it
constexpr float FADED_FIGHTER = 0.4f;  // the same of the hero and the foe that is fought
constexpr float NEAR_DISTANCE = 3;  // metres from the camera: nearer things go wholly, or they would tint the picture
constexpr float FADE_OUT_SECONDS = 0.25f;  // to fade: quick enough for a fight, slow enough not to flash
constexpr float FADE_IN_SECONDS = 0.6f;    // to come back: slower, since it hides nothing
constexpr double KEEP_SECONDS = 0.35;      // seconds since it last hid the hero: no flicker along a row of trees
constexpr double CHECK_SECONDS = 0.05;
constexpr size_t MIN_LINES = 2;  // of five from the camera to the hero: a lone branch isn't enough
// Of 32 points of the picture before the hero: what hides so many fades.
constexpr int MIN_POINTS_OF_LEAVES = 3, MIN_POINTS_OF_WALLS = 8;
constexpr float MAX_WIDTH = 17;          // metres: wider things are land. The front of a castle's hall isn't
constexpr float STEP = 0.3f;             // metres above the feet: what ends lower is ground, too
constexpr float HOUSE_RADIUS = 12;       // metres around the hero: so far up there everything belongs to the house
constexpr float ROOM_RADIUS = 4.5f;      // metres from the line of sight: so far to each side the walls go
constexpr float CEILING_MARGIN = 0.2f;   // metres: or the house would come and go with each step
constexpr float CLICKED_THROUGH = 0.5f;  // how faint things pass that don't hide the hero
constexpr float CHEST_HEIGHT = 1.1f;     // metres above the hero's feet

// ---------------------------------------------------------------- what fades as one

// An entity, with its horse or rider; of other things, up to the topmost object that can be touched.
static GameObject& WholeOf(GameObject& part) {
  const auto* found = part.GetComponentInParent<IGameEntity>();
  if (const BaseGameEntity* entity = found ? found->Entity() : nullptr) return *entity->Carrier().gameObject;
  GameObject* whole = &part;
  for (GameObject* above = &part; above; above = above->Parent()) {
    const auto* shape = above->GetComponent<engine::Collider>();
    if (engine::Cast<engine::TerrainCollider>(shape)) break;
    if (shape && !shape->IsTrigger()) whole = above;
  }
  return *whole;
}
static std::vector<engine::Renderer*> RenderersOf(const GameObject& whole) {
  std::vector<engine::Renderer*> all = whole.GetComponentsInChildren<engine::Renderer>();
  if (const auto* vehicle = whole.GetComponent<IVehicleEntity>())
    for (const BaseGameEntity* rider : vehicle->GetAllPassengers())
      if (rider)
        std::ranges::copy(rider->gameObject->GetComponentsInChildren<engine::Renderer>(), std::back_inserter(all));
  return all;
}

// None of doors, chests and ovens: the player uses those where they are.
static bool IsPlainPartOfHouse(const GameObject& whole) {
  const auto* part = whole.GetComponent<BuildingEntity>();
  return part && !part->Activatable();
}

bool Occluders::CanFade(const GameObject& part) const {
  const GameObject& whole = WholeOf(const_cast<GameObject&>(part));
  const auto* building = whole.GetComponent<BuildingEntity>();
  if (&whole == ground_ || (building && building->IsBuildMode())) return false;
  if (!building && whole.GetComponent<IGameEntity>()) return true;
  const auto* shape = whole.GetComponentInChildren<engine::MeshRenderer>();
  if (!shape || whole.GetComponent<engine::TerrainCollider>()) return false;
  const engine::Bounds bounds = shape->WorldBounds();
  return std::max(bounds.size.x, bounds.size.z) < MAX_WIDTH && bounds.Max().y > feet_ + STEP;
}

// Targets of the equipped weapon, and things to use, take clicks also while they are faint.
static bool IsMeant(const GameObject& whole, const BasePlayerCharacterEntity& hero) {
  const auto* entity = whole.GetComponent<DamageableEntity>();
  if (const auto* building = engine::Cast<BuildingEntity>(entity)) return building->Activatable();
  if (const auto* tree = engine::Cast<HarvestableEntity>(entity)) return tree->CanBeHarvestedBy(hero);
  return entity && !entity->IsDead() && entity->CanReceiveDamageFrom(hero.GetInfo());
}

float Occluders::VisibilityOf(const GameObject& part) {
  const Occluders* occluders = engine::Live<Occluders>();
  if (!occluders || occluders->fading_.empty()) return 1;
  const auto one = std::ranges::find(occluders->fading_, &WholeOf(const_cast<GameObject&>(part)), &Fading::Whole);
  return one == occluders->fading_.end() ? 1 : *one->visibility;
}

bool Occluders::IsFaint(const GameObject& part) { return VisibilityOf(part) < CLICKED_THROUGH; }

bool Occluders::HasFaded(const GameObject& part) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  return hero && IsFaint(part) && (VisibilityOf(part) <= 0 || !IsMeant(WholeOf(const_cast<GameObject&>(part)), *hero));
}

// ---------------------------------------------------------------- what is in the way

void Occluders::LateUpdate() {
  const engine::Time& time = engine::App::Current().time;
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  if (hero && !IsFlatWorld() && time.unscaledTime >= looksAgainAt_) {
    looksAgainAt_ = time.unscaledTime + CHECK_SECONDS;
    FindGround(*hero);
    FindInTheWay(*hero);
    FindFilling(*hero);
    FindRoom(*hero);
    FindBeforePreview(*hero);
    FindFoe(*hero);
    FindDoors(*hero);
  }
  std::erase_if(fading_, [&](const Fading& one) {
    // A building that falls is no longer found, and would show again.
    const auto* building = one.whole ? one.whole->GetComponent<BuildingEntity>() : nullptr;
    const bool isInTheWay = time.unscaledTime < one.inTheWayAt + KEEP_SECONDS || (building && building->IsDestroyed());
    const float step = time.unscaledDeltaTime / (isInTheWay ? FADE_OUT_SECONDS : FADE_IN_SECONDS);
    Show(one, engine::MoveTowards(*one.visibility, isInTheWay ? one.least : 1, step));
    return *one.visibility >= 1;
  });
}

void Occluders::OnDisable() {
  for (const Fading& one : fading_) Show(one, 1);
  fading_.clear();
}

void Occluders::Show(const Fading& one, float part) {
  *one.visibility = part;  // also for the rider of a horse that is gone
  if (!one.whole) return;
  const bool isOfHouse = one.whole->GetComponent<BuildingEntity>();
  for (engine::Renderer* renderer : RenderersOf(*one.whole)) {
    renderer->visibility = one.visibility;
    if (isOfHouse) renderer->SetForcedOff(part <= 0);  // its shadow, too, or it would be dark in the room
  }
}

static bool IsInTheFight(const GameObject& whole) {
  const auto* foe = GameInstance::PlayingCharacterEntity()->TryGetTargetEntity<BaseCharacterEntity>();
  return IsOwn(whole) || (foe && foe->gameObject == &whole);
}

void Occluders::Fade(GameObject& whole, float away) {
  auto one = std::ranges::find(fading_, &whole, &Fading::Whole);
  if (one == fading_.end()) one = fading_.insert(one, {&whole, std::make_shared<float>(1.0f)});
  one->inTheWayAt = engine::App::Current().time.unscaledTime;
  one->least = IsPlainPartOfHouse(whole) ? 0
               : IsInTheFight(whole)     ? FADED_FIGHTER
                                         : FADED * engine::Clamp01(away / NEAR_DISTANCE);
}

void Occluders::FindGround(const BasePlayerCharacterEntity& hero) {
  constexpr float KNEES = 0.5f, DEEP = 2;  // metres
  const Vector3 feet = hero.MovementTransform().Position();
  feet_ = feet.y;
  engine::PhysicsHit ground;
  if (engine::Physics3D().Raycast(feet + Vector3{0, KNEES, 0}, Vector3::Down(), DEEP, ground,
                                  {.layers = {GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()},
                                   .triggers = engine::QueryTriggers::Ignore}))
    ground_ = &WholeOf(*ground.Object());
}

bool Occluders::IsBetween(const engine::MeshRenderer& shape, const Vector3& from, const Vector3& to) {
  const auto& [known, isNew] = surfaces_.try_emplace(shape.GetMesh());
  engine::CollisionMesh& surface = known->second;
  if (isNew) {
    const engine::ModelMesh& mesh = shape.GetMesh()->Shape();
    surface.Set(mesh.positions, {mesh.indices.begin(), mesh.indices.end()});
  }
  const Vector3 start = shape.transform->InverseTransformPoint(from), end = shape.transform->InverseTransformPoint(to);
  Vector3 normal;
  const auto meets = [&](const Vector3& origin, const Vector3& way) {
    float share = 1;
    return surface.Raycast(origin, way, share, normal);
  };
  return meets(start, end - start) || meets(end, start - end);  // surfaces are met from outside alone
}

template <class Act>
static void ForEachShape(const engine::Bounds& around, const Act& act) {
  for (engine::Drawable* drawable : engine::ViewWorld::Current().Drawables()) {
    drawable->Prepare();  // nothing else does without a screen
    if (!drawable->object || drawable->looks.empty() || !around.Intersects(drawable->bounds)) continue;
    if (const auto* shape = drawable->object->GetComponent<engine::MeshRenderer>())
      act(*drawable, *shape, WholeOf(*drawable->object));
  }
}

bool Occluders::HidesAny(std::span<const Vector3> points) {
  Occluders* occluders = engine::Live<Occluders>();
  if (!occluders) return false;
  const Vector3 eye = occluders->transform->Position();
  engine::Bounds around{eye, {}};
  for (const Vector3& point : points) around.Encapsulate(point);
  bool isHidden = false;
  ForEachShape(around, [&](const engine::Drawable&, const engine::MeshRenderer& shape, const GameObject& whole) {
    isHidden =
        isHidden ||
        (std::ranges::any_of(points, [&](const Vector3& point) { return occluders->IsBetween(shape, eye, point); }) &&
         !IsOwn(whole) && !HasFaded(whole));
  });
  return isHidden;
}

void Occluders::FindInTheWay(const BasePlayerCharacterEntity& hero) {
  constexpr float HEAD = 1.6f, KNEES = 0.5f, SIDE = 0.3f;  // metres
  constexpr float CLOSE = 0.2f;                            // metres: what touches the hero hides nothing
  const Vector3 eye = transform->Position(), feet = hero.transform->Position(), up = Vector3::Up();
  const Vector3 chest = feet + up * CHEST_HEIGHT, aside = transform->Right() * SIDE;
  std::array body{chest, feet + up * HEAD, chest + aside, chest - aside, feet + up * KNEES};
  engine::Bounds around{eye, {}};
  for (Vector3& goal : body) around.Encapsulate(goal = MoveTowards(goal, eye, CLOSE));

  struct Met {
    GameObject* whole;
    float away;
  };
  std::vector<Met> all;
  std::bitset<std::tuple_size_v<decltype(body)>> hidden;
  const auto meet = [&](GameObject& whole, size_t line, float away) {
    if (IsOwn(whole) || !CanFade(whole)) return;
    all.push_back({&whole, away});
    hidden.set(line);
  };
  ForEachShape(around, [&](const engine::Drawable& drawable, const engine::MeshRenderer& shape, GameObject& whole) {
    for (size_t line = 0; line < body.size(); ++line)
      if (IsBetween(shape, eye, body[line])) meet(whole, line, Distance(drawable.bounds.ClosestPoint(eye), eye));
  });
  // What moves by bones has a shape to be touched that is truer than its box; a giant is wider than what it walks with,
  // and is met where it can be struck, also when the hero stands between its feet.
  for (size_t line = 0; line < body.size(); ++line)
    for (const auto& [from, to] : {std::pair{body[line], eye}, std::pair{eye, body[line]}}) {
      engine::PhysicsHit hits[32];
      const size_t count = engine::Physics3D().RaycastAll(from, to - from, Distance(from, to), hits,
                                                          {.triggers = engine::QueryTriggers::Include});
      for (const engine::PhysicsHit& hit : std::span(hits, count))
        if (hit.Object()->GetComponentInParent<IGameEntity>() &&
            (!hit.collider->IsTrigger() || hit.Object()->GetComponent<DamageableHitBox>()))
          meet(WholeOf(*hit.Object()), line, Distance(eye, hit.point));
    }
  if (hidden.count() < MIN_LINES) return;
  // A foe at the hero's back stays visible, however near the camera it is.
  for (const Met& one : all) Fade(*one.whole, IsMeant(*one.whole, hero) ? NEAR_DISTANCE : one.away);
}

// Leaves count wherever they fill the picture, and so do posts right before the camera; the rest only before what the
// hero can see: a wall at the camera's back hides the room, one at its side is the room's.
void Occluders::FindFilling(const BasePlayerCharacterEntity& hero) {
  constexpr int ACROSS = 8, UP = 4;
  constexpr float BEFORE = 0.8f;  // of the way to the hero: what is farther off belongs to what the player looks at
  constexpr float POST = 2, AT_THE_EYE = 1.5f;  // metres: less wide than any wall, and nearer than one passes it
  const auto* camera = gameObject->GetComponent<engine::Camera>();
  if (!camera) return;
  const engine::Rect picture = camera->PixelArea();
  const Vector3 eye = transform->Position(), chest = hero.transform->Position() + Vector3::Up() * CHEST_HEIGHT;
  const float depth = std::max(NEAR_DISTANCE, transform->InverseTransformPoint(chest).z * BEFORE);
  struct Point {
    Vector3 place;
    std::optional<bool> isSeen;  // by the hero
  };
  std::array<Point, ACROSS * UP> points;
  engine::Bounds around{eye, {}};
  for (size_t i = 0; i < points.size(); ++i) {
    const float x = (static_cast<float>(i % ACROSS) + 0.5f) / ACROSS, y = (static_cast<float>(i / ACROSS) + 0.5f) / UP;
    points[i].place =
        camera->ScreenToWorldPoint({picture.x + x * picture.width, picture.y + y * picture.height, depth});
    around.Encapsulate(points[i].place);
  }
  const auto isSeen = [&](Point& point) {
    engine::PhysicsHit wall;
    if (!point.isSeen)
      point.isSeen = !engine::Physics3D().Raycast(chest, point.place - chest, Distance(chest, point.place), wall,
                                                  {.triggers = engine::QueryTriggers::Ignore});
    return *point.isSeen;
  };
  ForEachShape(around, [&](const engine::Drawable& drawable, const engine::MeshRenderer& shape, GameObject& whole) {
    const float away = Distance(drawable.bounds.ClosestPoint(eye), eye);
    const bool isPost = away < AT_THE_EYE && std::max(drawable.bounds.size.x, drawable.bounds.size.z) < POST;
    const bool isNoWall = isPost || drawable.looks[0]->material->sway > 0;
    const auto hidden = std::ranges::count_if(
        points, [&](Point& point) { return IsBetween(shape, eye, point.place) && (isNoWall || isSeen(point)); });
    const bool isFading = std::ranges::count(fading_, &whole, &Fading::Whole) > 0;  // it needs less: no flicker
    if (hidden >= (isNoWall ? MIN_POINTS_OF_LEAVES : MIN_POINTS_OF_WALLS) - isFading && !IsOwn(whole) &&
        CanFade(whole) && !IsMeant(whole, hero))
      Fade(whole, away);
  });
}

void Occluders::FindFoe(const BasePlayerCharacterEntity& hero) {
  constexpr float SIDE = 0.3f;  // metres: beside the hero, enough of the foe is seen
  const auto* controller = BasePlayerCharacterController::Singleton();
  const auto* foe = hero.TryGetTargetEntity<BaseCharacterEntity>();
  if (!controller || !controller->IsShooter() || !foe || !IsMeant(*foe->gameObject, hero)) return;
  const Vector3 eye = transform->Position(), middle = foe->OpponentAimTransform().transform.Position();
  const auto isHidden = [&](const Vector3& point) {
    engine::PhysicsHit hits[32];
    const size_t count = engine::Physics3D().RaycastAll(eye, point - eye, Distance(eye, point), hits,
                                                        {.triggers = engine::QueryTriggers::Ignore});
    return std::ranges::any_of(std::span(hits, count),
                               [](const engine::PhysicsHit& hit) { return IsOwn(*hit.Object()); });
  };
  const Vector3 aside = transform->Right() * SIDE;
  if (std::ranges::all_of(std::array{middle, middle + aside, middle - aside}, isHidden))
    Fade(WholeOf(*hero.gameObject), NEAR_DISTANCE);
}

// ---------------------------------------------------------------- houses

// What carries the next storey above the hero, or the roof: how high it lies. None below a house that stands on a
// slope. It is looked for from the height of a walker's head: a rider's touches the floor above.
static std::optional<float> FindCeiling(const BasePlayerCharacterEntity& hero) {
  constexpr float HEAD = 1.5f, DEPTH = 3, MAX_HEIGHT = 10;  // metres
  const Vector3 head = hero.MovementTransform().Position() + Vector3{0, HEAD, 0};
  const int32_t houses = GameInstance::Singleton()->buildingLayer.Mask();
  if (hero.FindPhysicFunctions().Raycast(head, Vector3::Down(), DEPTH, houses, engine::QueryTriggers::Ignore).empty())
    return std::nullopt;
  for (const engine::PhysicsHit& hit : hero.FindPhysicFunctions().Raycast(head, Vector3::Up(), MAX_HEIGHT, houses)) {
    const auto* part = hit.Object()->GetComponentInParent<BuildingEntity>();
    if (part && !part->IsBuildMode() && part->Position().y > head.y) return part->Position().y;
  }
  return std::nullopt;
}

// Whether the part is a wall, and the camera and the hero are on different sides of it.
static bool IsWallBefore(const BuildingEntity& part, const Vector3& eye, const Vector3& hero) {
  constexpr float HIGH = 2, THICK = 0.5f;  // metres: lower things don't hide the hero, and stairs lead somewhere
  const auto* shape = part.gameObject->GetComponentInChildren<engine::Collider>();
  const Vector3 size = shape ? shape->UnrotatedBounds().size : Vector3::Zero(), forward = part.transform->Forward();
  if (size.y < HIGH || size.z > THICK || Dot(eye - part.Position(), forward) * Dot(hero - part.Position(), forward) > 0)
    return false;
  const Vector3 way = eye - hero;
  const float along = engine::Clamp01(Dot(part.Position() - hero, way) / way.SqrMagnitude());
  return Distance(part.Position(), hero + way * along) < ROOM_RADIUS;
}

void Occluders::FindRoom(const BasePlayerCharacterEntity& hero) {
  const auto* controller = BasePlayerCharacterController::Singleton();
  const BuildingEntity* held = controller ? controller->ConstructingBuildingEntity() : nullptr;
  const std::optional<float> ceiling = held && !held->canBuildOnAnySurface ? std::nullopt : FindCeiling(hero);
  const Vector3 eye = transform->Position(), feet = hero.transform->Position();
  isAboveCeiling_ = ceiling && eye.y > *ceiling + (isAboveCeiling_ ? -CEILING_MARGIN : CEILING_MARGIN);
  if (!ceiling) return;
  for (const BuildingEntity* part : hero.FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
           feet, HOUSE_RADIUS, GameInstance::Singleton()->buildingLayer.Mask())) {
    const bool isUpThere = part->Position().y > *ceiling - CEILING_MARGIN;
    if ((isUpThere ? isAboveCeiling_ : IsPlainPartOfHouse(*part->gameObject) && IsWallBefore(*part, eye, feet)) &&
        CanFade(*part->gameObject))
      Fade(*part->gameObject, 0);
  }
}

// A door goes with its wall, and furniture with its floor, or they would hang in the air. They stay faint: the player
// still uses them.
void Occluders::FindDoors(const BasePlayerCharacterEntity& hero) {
  constexpr float AROUND = 2;  // metres: a floor has all that stands on it within them
  std::vector<const BuildingEntity*> parts;
  for (const Fading& one : fading_)
    if (one.whole && IsPlainPartOfHouse(*one.whole) && one.inTheWayAt == engine::App::Current().time.unscaledTime)
      parts.push_back(one.whole->GetComponent<BuildingEntity>());
  for (const BuildingEntity* part : parts)
    for (const BuildingEntity* door : hero.FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
             part->Position(), AROUND, GameInstance::Singleton()->buildingLayer.Mask()))
      if (door->Activatable() && door->ParentId() == part->Id()) Fade(*door->gameObject, NEAR_DISTANCE);
}

// Fingers don't point: the player has to see where the wall or roof goes that is held.
void Occluders::FindBeforePreview(const BasePlayerCharacterEntity& hero) {
  constexpr float MIDDLE = 1.5f;  // metres up a wall
  const auto* controller = BasePlayerCharacterController::Singleton();
  const BuildingEntity* held = controller ? controller->PartHeldByFingers() : nullptr;
  const auto* shape = held ? held->gameObject->GetComponentInChildren<engine::MeshRenderer>() : nullptr;
  const bool isShown = shape && shape->IsEnabled();  // not where one of its kind stands already
  if (!isShown || held->canBuildOnAnySurface) return;
  for (const engine::PhysicsHit& hit : hero.FindPhysicFunctions().Raycast(
           transform->Position(), held->Position() + Vector3{0, MIDDLE, 0},
           GameInstance::Singleton()->buildingLayer.Mask(), engine::QueryTriggers::Ignore))
    if (GameObject& whole = WholeOf(*hit.Object()); IsPlainPartOfHouse(whole) && CanFade(whole)) Fade(whole, 0);
}

}  // namespace Kalvora
