// A map with 500 monsters, of which a player sees 50, against a map with only these 50. The others should cost next to
// nothing.
#include "bench/Bench.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

struct Map {
  explicit Map(int unseen) {
    const engine::App::Use use(app);
    app.scenes.LoadNow("init");
    GameInstance::Singleton()->loadHomeScenePreventions["bench"] = true;
    for (int i = 0; i < 5; ++i) app.Step(FRAME);
    BaseGameNetworkManager::SetCurrentMapInfo(app.assets.Load<MapInfo>("data/maps/Willowmere"));
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({4000, 0.01f, 4000});
    auto& manager = engine::CreateObject("Network").AddComponent<BaseGameNetworkManager>();
    manager.StartHost(true);
    app.Step(FRAME);
    auto& hero = engine::CreateObject("Hero").AddComponent<BasePlayerCharacterEntity>();
    manager.Spawn(hero.Identity(), manager.ClientConnectionId());
    const uint32_t wolf = app.assets.Load<engine::GameObject>("entities/monsters/GreyWolf")->TemplateHash();
    const auto place = [&](int i, float x) {
      manager.Spawn(
          *manager.Instantiate(wolf, {x + static_cast<float>(i % 25) * 2, 0, 10 + static_cast<float>(i / 25) * 2}));
    };
    for (int i = 0; i < 50; ++i) place(i, 0);
    for (int i = 0; i < unseen; ++i) place(i, 1000);
    for (int i = 0; i < 200; ++i) app.Step(FRAME);
  }
  void Step() {
    const engine::App::Use use(app);
    app.Step(FRAME);
  }

  static constexpr double FRAME = 1.0 / 30;
  engine::App app;
};

}  // namespace

static const Benchmark monsters("monsters", [] {
  Map full(450), small(0);
  Report("monsters", Measure([&] { full.Step(); }, [&] { small.Step(); }, 3), "µs a frame");
});
