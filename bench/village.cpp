// The longest step of a server while its players build: 100 parts are put up in a row, a castle of 500 parts falls in
// one moment, a world of 5,000 parts loads. The plain way is the same with a navigation mesh that doesn't know what
// they built.
#include <chrono>
#include <thread>

#include "bench/Bench.h"
#include "core/GameInstance.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "tests/kit/Village.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

using Parts = std::span<const BuildingSaveData>;

class World {
 public:
  explicit World(bool knowsBuildings) {
    const engine::App::Use use(app_);
    app_.scenes.LoadNow("init");
    GameInstance::Singleton()->loadHomeScenePreventions["bench"] = true;
    for (int i = 0; i < 5; ++i) app_.Step(STEP);
    for (const auto* part : app_.assets.LoadAll<BuildingEntity>("entities/buildings"))
      for (auto* block : part->gameObject->GetComponentsInChildren<engine::NavMeshObstacle>(true))
        block->SetEnabled(knowsBuildings);
    BaseGameNetworkManager::SetCurrentMapInfo(app_.assets.Load<MapInfo>("data/maps/Willowmere"));
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({300, 0.01f, 300});
    engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
    GameObject& network = engine::CreateObject("Network");
    network.AddComponent<DefaultServerBuildingHandlers>();
    manager_ = &network.AddComponent<BaseGameNetworkManager>();
    manager_->StartHost(true);
    Vector3 ground;
    engine::NavMesh::Current().FindNearest({}, 1, ground);  // makes the mesh
  }

  // Both let two more seconds pass, and return the milliseconds of the longest step.
  double PutUp(Parts parts, size_t inAStep) {
    double longest = 0;
    for (; !parts.empty(); parts = parts.subspan(std::min(inAStep, parts.size())))
      longest = std::max(longest, Step([&] {
                           for (const BuildingSaveData& part : parts.first(std::min(inAStep, parts.size())))
                             manager_->CreateBuildingEntity(part, true);
                         }));
    return std::max(longest, Wait());
  }
  double TearDown() {
    const double first = Step([] {
      for (BuildingEntity* part : GameInstance::ServerBuildingHandlers()->GetBuildings()) part->NetworkDestroy();
    });
    return std::max(first, Wait());
  }

 private:
  static constexpr double STEP = 1.0 / 30;

  double Step(const std::function<void()>& work) {
    const engine::App::Use use(app_);
    const auto begun = std::chrono::steady_clock::now();
    work();
    app_.Step(STEP);
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - begun;
    std::this_thread::sleep_until(begun + std::chrono::duration<double>(STEP));
    return took.count();
  }
  double Wait() {
    double longest = 0;
    for (int i = 0; i < (IsBrief() ? 3 : 60); ++i) longest = std::max(longest, Step([] {}));
    return longest;
  }

  engine::App app_;
  BaseGameNetworkManager* manager_ = nullptr;
};

const Benchmark village("village", [] {
  constexpr int ROW = 12, STOREYS = 3;
  constexpr size_t CASTLE = 500, ALL = 5000;
  std::vector<BuildingSaveData> parts;
  for (int i = 0; parts.size() < ALL; ++i)
    for (BuildingSaveData& part :
         MakeHouse({static_cast<float>(i % ROW) * 7 - 42, 0, static_cast<float>(i / ROW) * 8 - 36}, 0, STOREYS))
      parts.push_back(std::move(part));
  parts.resize(ALL);

  World ours(true), plain(false);
  for (World* world : {&ours, &plain})
    world->PutUp(parts, ALL), world->TearDown();  // the first one asks for the memory
  const auto compare = [&](const char* what, const std::function<double(World&)>& play) {
    Pair least{1e9, 1e9};  // of several times, since other programs make some steps longer
    for (int i = 0; i < (IsBrief() ? 1 : 3); ++i) {
      least.ours = std::min(least.ours, play(ours));
      least.plain = std::min(least.plain, play(plain));
    }
    Report(engine::Str("village, ", what), least, "ms at most");
  };
  compare("100 parts in a row", [&](World& world) {
    const double longest = world.PutUp(Parts(parts).first(100), 1);
    world.TearDown();
    return longest;
  });
  compare("a castle falls", [&](World& world) {
    world.PutUp(Parts(parts).first(CASTLE), CASTLE);
    return world.TearDown();
  });
  compare("a world loads", [&](World& world) {
    const double longest = world.PutUp(parts, ALL);
    world.TearDown();
    return longest;
  });
});

}  // namespace
