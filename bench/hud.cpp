// The windows of the game in a fight, with all everyday ones open: a bag with 100 items, character sheet, hotkeys,
// quests, chat, map and 30 labels. First a frame with them against the same frame without; then the time of each
// window's first opening, against such a frame.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "bench/Bench.h"
#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "combat/MonsterSpawnArea.h"
#include "core/GameInstance.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "gamedata/BaseItem.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/kit/TestApp.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBase.h"
#include "ui/hud/UIBaseGameEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

constexpr double FRAME = 1.0 / 60;
constexpr const char* WINDOWS[] = {"BagWindow", "CharacterWindow", "QuestsWindow"};

class Fight {
 public:
  Fight() {
    const engine::App::Use use(app_);
    app_.scenes.LoadNow("init");
    GameInstance::Singleton()->loadHomeScenePreventions["hud"] = true;
    Until([] { return !GameInstance::PlayerCharacters().Empty(); });
    auto hero = std::make_shared<PlayerCharacterData>();
    hero->SetId("Ada");
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(
        *hero, "Ada", app_.assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
        static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
    const BaseItem& sword = *app_.assets.Load<BaseItem>("data/items/IronSword");
    while (hero->NonEquipItems().Count() < 100) hero->NonEquipItems().Add(CharacterItem::Create(sword));
    auto& manager = *DadEzuNetworkManager::Singleton();
    manager.selectedCharacter = hero;
    manager.startType = DadEzuNetworkManager::GameStartType::SinglePlayer;
    manager.StartGame();
    Until([] { return GameInstance::PlayingCharacterEntity() && BaseUISceneGameplay::Singleton(); });

    auto& wolves = engine::CreateObject("Pack").AddComponent<MonsterSpawnArea>();
    wolves.transform->SetPosition(Hero().transform->Position());
    wolves.randomRadius = 8;
    const Ref<BaseMonsterCharacterEntity> wolf =
        app_.assets.Load<engine::GameObject>("entities/monsters/GreyWolf")->GetComponent<BaseMonsterCharacterEntity>();
    wolves.spawningTemplates.push_back({.entityTemplate = wolf, .level = 1, .amount = 30});
    wolves.SpawnAll();
    for (int i = 0; i < 180; ++i) Step();
  }

  void Step() {
    const engine::App::Use use(app_);
    BasePlayerCharacterEntity& hero = Hero();
    hero.SetCurrentHp(hero.MaxHp() - ++steps_ % 7);  // takes damage, but survives
    app_.Step(FRAME);
  }
  UIBase* Window(std::string_view name) {
    const engine::App::Use use(app_);
    const GameObject* window = BaseUISceneGameplay::Singleton()->gameObject->FindChild(engine::Str("Windows/", name));
    return window ? window->GetComponent<UIBase>() : nullptr;
  }
  void Show(UIBase& window) {
    const engine::App::Use use(app_);
    window.Show();
  }
  // Hides everything that is drawn on a canvas.
  void HideAll() {
    const engine::App::Use use(app_);
    BaseUISceneGameplay::Singleton()->gameObject->SetActive(false);
    for (const UIBaseGameEntity* label : app_.scenes.FindAll<UIBaseGameEntity>()) label->gameObject->SetActive(false);
  }
  size_t LabelCount() {
    const engine::App::Use use(app_);
    return static_cast<size_t>(std::ranges::count_if(app_.scenes.FindAll<engine::Canvas>(), [](const auto* canvas) {
      return canvas->space == engine::CanvasSpace::World;
    }));
  }
  const engine::InterfaceFrame& Drawn() { return app_.Shared<engine::InterfaceFrame>(); }

 private:
  static BasePlayerCharacterEntity& Hero() { return *GameInstance::PlayingCharacterEntity(); }
  void Until(const std::function<bool()>& holds) {
    for (int i = 0; i < 6000 && !holds(); ++i) app_.Step(FRAME);
    if (!holds()) std::fprintf(stderr, "hud: the game does not begin\n"), std::exit(1);
  }

  TestFolder folder_;
  engine::App app_{{.data = folder_.path}};
  int32_t steps_ = 0;
};

const Benchmark hud("hud", [] {
  Fight ours, plain;
  plain.HideAll();
  const double frame = Measure([&] { plain.Step(); });

  const auto open = [&](UIBase& window) {
    const auto start = std::chrono::steady_clock::now();
    ours.Show(window);
    ours.Step();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
  };
  for (const char* name : WINDOWS) Report(engine::Str("hud opening ", name), open(*ours.Window(name)), frame, "µs");
  for (int i = 0; i < 60; ++i) ours.Step();

  const Pair frames = Measure([&] { ours.Step(); }, [&] { plain.Step(); }, 4);
  Report("hud frame", frames, "µs a frame");
  std::printf("hud: the windows cost %.0f µs a frame: %zu quads on the screen, %zu labels with %zu\n",
              frames.ours - frames.plain, ours.Drawn().screen.vertices.size() / 4, ours.LabelCount(),
              ours.Drawn().world.vertices.size() / 4);
});

}  // namespace
