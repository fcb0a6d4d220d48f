#include "engine/nav/NavMeshAgent.h"

#include <recastnavigation/DetourObstacleAvoidance.h>
#include <recastnavigation/DetourPathCorridor.h>
#include <recastnavigation/DetourProximityGrid.h>

#include "engine/nav/NavMeshTiles.h"
#include "engine/object/App.h"

namespace engine {

static const Register<NavMeshAgent> registered;

void NavMeshAgent::Describe(ClassBuilder<NavMeshAgent>& agent) {
  agent.Fields<&NavMeshAgent::speed, &NavMeshAgent::acceleration, &NavMeshAgent::angularSpeed,
               &NavMeshAgent::stoppingDistance, &NavMeshAgent::radius, &NavMeshAgent::avoidance,
               &NavMeshAgent::movesTransform, &NavMeshAgent::turnsTransform>();
}

static constexpr int MAX_ROUTE = 255;       // polygons; a longer way is planned again when this part has been walked
static constexpr float NEAR_MESH = 2;       // how far beside the mesh it may stand or be sent
static constexpr float MIN_LEAP_SPEED = 3;  // metres a second, also for one that is slowed

// The polygons ahead, and where it stands among them.
struct NavMeshAgent::Route {
  Route() { corridor.init(MAX_ROUTE + 1); }  // it wants room for one more
  dtPathCorridor corridor;
  const NavMesh::Tiles* tiles = nullptr;  // that they belong to
  uint32_t version = 0;
  bool isPart = false;  // of the way
};

// Steps every agent of one App.
class NavMeshAgents {
 public:
  NavMeshAgents() {
    App::Current().At(Stage::Animation).Add(nullptr, [this] { Step(App::Current().time.deltaTime); });
    avoidance_.init(MAX_NEIGHBOURS, 0);
  }
  static NavMeshAgents& Current() { return App::Current().Shared<NavMeshAgents>(); }

  void Join(NavMeshAgent& agent) {
    agent.place_ = static_cast<int32_t>(agents_.size());
    agents_.push_back(&agent);
  }
  void Leave(NavMeshAgent& agent) {
    if (agent.place_ < 0) return;
    agents_.erase(agents_.begin() + agent.place_);
    for (size_t i = static_cast<size_t>(agent.place_); i < agents_.size(); ++i)
      agents_[i]->place_ = static_cast<int32_t>(i);
    agent.place_ = -1;
  }

 private:
  static constexpr int MAX_NEIGHBOURS = 6;
  static constexpr float LOOK_AHEAD = 4;  // metres: others farther away are no matter yet

  void Step(float seconds);
  void Move(NavMeshAgent& agent, NavMesh::Tiles& tiles, float seconds);
  Vector3 Avoid(const NavMeshAgent& agent, const Vector3& wanted);
  void FillGrid();

  std::vector<NavMeshAgent*> agents_;
  dtObstacleAvoidanceQuery avoidance_;
  dtProximityGrid grid_;
  size_t gridRoom_ = 0;
  bool gridFilled_ = false;
};

// ---------------------------------------------------------------- an agent

NavMeshAgent::NavMeshAgent() = default;
NavMeshAgent::~NavMeshAgent() = default;

void NavMeshAgent::OnEnable() { NavMeshAgents::Current().Join(*this); }
void NavMeshAgent::OnDisable() {
  NavMeshAgents::Current().Leave(*this);
  ForgetWay();
}

void NavMeshAgent::ForgetWay() {
  hasWay_ = false;
  leapsFrom_.reset();
  remaining_ = 0;
  velocity_ = {};
  corners_.clear();
}
void NavMeshAgent::SetStopped(bool stopped) {
  stopped_ = stopped;
  if (stopped) velocity_ = {};
}

bool NavMeshAgent::Locate() {
  const NavMesh::Tiles* tiles = NavMesh::Current().Ready();
  if (!tiles) return false;
  if (!route_) route_ = std::make_unique<Route>();
  const Vector3& position = transform->Position();
  const bool known = route_->tiles == tiles && position == lastPosition_ && route_->corridor.getFirstPoly() != 0 &&
                     (route_->version == tiles->version ||
                      tiles->query.isValidPolyRef(route_->corridor.getFirstPoly(), &tiles->filter));
  if (known) return true;
  if (position != lastPosition_) leapsFrom_.reset();
  const auto place = tiles->FindNearest(leapsFrom_ ? ToVector(route_->corridor.getPos()) : position, NEAR_MESH);
  route_->corridor.reset(place.polygon, &place.point.x);
  route_->tiles = tiles;
  route_->version = tiles->version;
  lastPosition_ = position;
  if (hasWay_ && place.polygon) return Plan();
  return place.polygon != 0;
}

bool NavMeshAgent::IsOnMesh() { return IsActiveAndEnabled() && Locate(); }

bool NavMeshAgent::Warp(const Vector3& point) {
  ForgetWay();
  const NavMesh::Tiles* tiles = NavMesh::Current().Ready();
  const auto place = tiles ? tiles->FindNearest(point, NEAR_MESH) : NavMesh::Tiles::Place{};
  transform->SetPosition(place.polygon ? place.point : point);
  return place.polygon != 0;
}

bool NavMeshAgent::SetDestination(const Vector3& destination) {
  if (!IsOnMesh() || !destination.IsFinite()) return false;
  const Vector3 before = std::exchange(destination_, destination);
  if (Plan()) return true;
  destination_ = before;
  return false;
}

// From where it stands, which is known.
bool NavMeshAgent::Plan() {
  NavMesh::Tiles& tiles = *NavMesh::Current().Ready();
  dtPathCorridor& corridor = route_->corridor;
  const NavMesh::Tiles::Place from{corridor.getFirstPoly(), ToVector(corridor.getPos())},
      to = tiles.FindNearest(destination_, NEAR_MESH);
  if (!to.polygon) return false;
  std::vector<dtPolyRef> polygons = tiles.FindPolygons(from, to);
  if (polygons.empty()) return false;
  Vector3 end = to.point;
  route_->isPart = polygons.size() > MAX_ROUTE;
  if (route_->isPart) polygons.resize(MAX_ROUTE);
  if (polygons.back() != to.polygon) tiles.query.closestPointOnPoly(polygons.back(), &to.point.x, &end.x, nullptr);
  corners_ = tiles.FindCorners(from.point, end, polygons);
  corridor.reset(from.polygon, &from.point.x);
  corridor.setCorridor(&end.x, polygons.data(), static_cast<int>(polygons.size()));
  remaining_ = 0;
  for (size_t i = 1; i < corners_.size(); ++i) remaining_ += Distance(corners_[i - 1], corners_[i]);
  hasWay_ = true;
  return true;
}

// ---------------------------------------------------------------- all of them

void NavMeshAgents::Step(float seconds) {
  if (seconds <= 0) return;
  gridFilled_ = false;
  NavMesh::Tiles* tiles = nullptr;
  for (NavMeshAgent* agent : agents_) {
    const bool stands = !agent->hasWay_ || (agent->stopped_ && !agent->leapsFrom_);  // none stops in the air
    if (stands || !agent->movesTransform) {
      agent->velocity_ = {};
      continue;
    }
    if (!tiles) tiles = NavMesh::Current().Ready();
    if (!tiles) return;
    Move(*agent, *tiles, seconds);
  }
}

namespace {

// The way's next corners, and how long all of it still is.
struct WayAhead {
  static constexpr int MAX_CORNERS = 4;
  float corners[MAX_CORNERS * 3];
  unsigned char flags[MAX_CORNERS];
  dtPolyRef polygons[MAX_CORNERS];
  int count = 0;
  float length = 0;

  WayAhead(dtPathCorridor& corridor, dtNavMeshQuery& query, const dtQueryFilter& filter) {
    count = corridor.findCorners(corners, flags, polygons, MAX_CORNERS, &query, &filter);
    Vector3 last = ToVector(corridor.getPos());
    for (int i = 0; i < count; ++i) length += Distance(std::exchange(last, Corner(i)), Corner(i));
    length += Distance(last, ToVector(corridor.getTarget()));
  }
  Vector3 Corner(int i) const { return ToVector(corners + i * 3); }
  bool IsBeforeLeap(const Vector3& here) const {
    constexpr float NEAR = 0.1f;
    return count > 0 && (flags[0] & DT_STRAIGHTPATH_OFFMESH_CONNECTION) && Distance(here, Corner(0)) < NEAR;
  }
};

// Goes exactly along the corners, however long the frame; as far as to a leap, which begins right there.
void Follow(const WayAhead& way, float distance, dtPathCorridor& corridor, dtNavMeshQuery& query,
            const dtQueryFilter& filter) {
  Vector3 last = ToVector(corridor.getPos());
  for (int i = 0; i < way.count && distance > 0; ++i) {
    const Vector3 corner = way.Corner(i);
    const float toCorner = Distance(last, corner);
    const Vector3 next = toCorner <= distance ? corner : Lerp(last, corner, distance / toCorner);
    corridor.movePosition(&next.x, &query, &filter);
    if (way.flags[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION) return;
    distance -= toCorner;
    last = corner;
  }
}

}  // namespace

void NavMeshAgents::Move(NavMeshAgent& agent, NavMesh::Tiles& tiles, float seconds) {
  if (!agent.Locate()) return agent.ForgetWay();
  dtPathCorridor& corridor = agent.route_->corridor;
  if (agent.route_->version != tiles.version) {  // something has opened or shut
    agent.route_->version = tiles.version;
    if (!corridor.isValid(MAX_ROUTE, &tiles.query, &tiles.filter) && !agent.Plan()) return agent.ForgetWay();
  }

  if (agent.leapsFrom_) {
    const Vector3 end = ToVector(corridor.getPos()), leap = end - *agent.leapsFrom_;
    const float stride = std::max(agent.speed, MIN_LEAP_SPEED) * seconds;
    agent.leapt_ = std::min(agent.leapt_ + stride / std::max(leap.Magnitude(), 0.01f), 1.0f);
    const float left = 1 - agent.leapt_;
    const float risen = leap.y > 0 ? 1 - left * left : agent.leapt_ * agent.leapt_;  // as a body flies
    agent.transform->SetPosition(*agent.leapsFrom_ + leap.Horizontal() * agent.leapt_ + Vector3{0, leap.y * risen, 0});
    agent.lastPosition_ = agent.transform->Position();
    if (agent.leapt_ == 1) agent.leapsFrom_.reset();
    return;
  }
  const WayAhead way(corridor, tiles.query, tiles.filter);
  agent.remaining_ = way.length;
  if (way.IsBeforeLeap(ToVector(corridor.getPos()))) {
    dtPolyRef between[2];
    Vector3 from, to;
    if (corridor.moveOverOffmeshConnection(way.polygons[0], between, &from.x, &to.x, &tiles.query))
      agent.leapsFrom_ = agent.transform->Position(), agent.leapt_ = 0;
    return;
  }
  const bool isPart = agent.route_->isPart;  // which is walked to its end
  if (way.count == 0 || way.length <= std::max(isPart ? 0 : agent.stoppingDistance, 1e-3f)) {
    if (isPart && agent.Plan()) return;
    agent.velocity_ = {};
    agent.hasWay_ = false;
    return;
  }

  const Vector3 start = ToVector(corridor.getPos()), toCorner = way.Corner(0) - start;
  const Vector3 wanted = toCorner.Horizontal().Normalized() * agent.speed;
  const Vector3 chosen = agent.avoidance == ObstacleAvoidance::None ? wanted : Avoid(agent, wanted);
  const Vector3 velocity = MoveTowards(agent.velocity_, chosen, agent.acceleration * seconds);
  if (chosen == wanted) {  // no agent is in the way
    Follow(way, velocity.Magnitude() * seconds, corridor, tiles.query, tiles.filter);
  } else {
    const Vector3 next = start + velocity * seconds;
    corridor.movePosition(&next.x, &tiles.query, &tiles.filter);
  }

  const Vector3 position = ToVector(corridor.getPos());
  agent.velocity_ = velocity;
  if (position == start) agent.velocity_ = {};
  agent.transform->SetPosition(position);
  agent.lastPosition_ = agent.transform->Position();
  if (agent.turnsTransform && velocity.SqrMagnitude() > 1e-6f) {
    const float yaw = agent.transform->EulerAngles().y, wantedYaw = std::atan2(velocity.x, velocity.z) * RAD_TO_DEG;
    agent.transform->SetRotation(
        Quaternion::Euler(0, MoveTowardsAngle(yaw, wantedYaw, agent.angularSpeed * seconds), 0));
  }
}

void NavMeshAgents::FillGrid() {
  gridFilled_ = true;
  if (agents_.size() > gridRoom_) {
    gridRoom_ = std::min<size_t>(UINT16_MAX / 4, agents_.size() * 2);
    grid_.init(static_cast<int>(gridRoom_ * 4), LOOK_AHEAD);
  }
  grid_.clear();
  for (size_t i = 0; i < std::min(agents_.size(), gridRoom_); ++i) {
    const Vector3& position = agents_[i]->transform->Position();
    grid_.addItem(static_cast<uint16_t>(i), position.x, position.z, position.x, position.z);
  }
}

// The wanted velocity, or one near it that doesn't lead into another agent.
Vector3 NavMeshAgents::Avoid(const NavMeshAgent& agent, const Vector3& wanted) {
  if (!gridFilled_) FillGrid();
  const Vector3& position = agent.transform->Position();
  uint16_t near[32];
  const int count = grid_.queryItems(position.x - LOOK_AHEAD, position.z - LOOK_AHEAD, position.x + LOOK_AHEAD,
                                     position.z + LOOK_AHEAD, near, 32);
  avoidance_.reset();
  for (int i = 0; i < count; ++i) {
    const NavMeshAgent& other = *agents_[near[i]];
    const Vector3 way = other.transform->Position() - position;
    const float distance = Vector2{way.x, way.z}.Magnitude();
    if (&other == &agent || distance > LOOK_AHEAD || distance < 0.01f || std::abs(way.y) > 2) continue;
    // One that stands inside another walks out.
    const float radius = std::min(other.radius, distance * 0.99f - agent.radius);
    avoidance_.addCircle(&other.transform->Position().x, radius, &other.velocity_.x, &other.velocity_.x);
  }
  if (avoidance_.getObstacleCircleCount() == 0) return wanted;

  static constexpr struct {
    unsigned char directions, rings, depth;  // how many velocities are tried
  } QUALITIES[] = {{}, {5, 2, 1}, {5, 2, 2}, {7, 2, 3}, {7, 3, 3}};
  const auto& [directions, rings, depth] = QUALITIES[static_cast<size_t>(agent.avoidance)];
  const dtObstacleAvoidanceParams params{.velBias = 0.5f,
                                         .weightDesVel = 2,
                                         .weightCurVel = 0.75f,
                                         .weightSide = 0.75f,
                                         .weightToi = 2.5f,
                                         .horizTime = 2.5f,
                                         .gridSize = 33,
                                         .adaptiveDivs = directions,
                                         .adaptiveRings = rings,
                                         .adaptiveDepth = depth};
  Vector3 chosen;
  avoidance_.sampleVelocityAdaptive(&position.x, agent.radius, agent.speed, &agent.velocity_.x, &wanted.x, &chosen.x,
                                    &params);
  return chosen;
}

}  // namespace engine
