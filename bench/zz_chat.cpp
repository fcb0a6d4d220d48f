// What the windows of the game cost in a fight, with all everyday ones open: a bag of 100 things, the sheet, hotkeys,
// quests, chat, the map and 30 labels over heads. A frame with them against the same frame without any; then how long
// the first opening of each window takes, against such a frame.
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
#include "net/client/ClientGenericActions.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/GameMessages.h"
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
    hero.SetCurrentHp(hero.MaxHp() - ++steps_ % 7);  // he is hit, and lives on
    app_.Step(FRAME);
  }
  void Say(int lines, const std::function<std::string()>& text) {
    const engine::App::Use use(app_);
    for (; lines > 0; --lines)
      ClientGenericActions::ClientReceiveChatMessage({.channel = ChatChannel::Global, .message = text(), .sender = "Eve"});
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
  // Nothing of all that lies on a canvas is there any more.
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


const Benchmark chatlag("chatlag", [] {
  Fight game;
  for (int i = 0; i < 60; ++i) game.Step();
  const auto run = [&](const char* what, int each, const std::function<std::string(int)>& text) {
    std::vector<double> times;
    int n = 0;
    for (int i = 0; i < 200; ++i) {
      game.Say(each, [&] { return text(n++); });
      const auto start = std::chrono::steady_clock::now();
      game.Step();
      times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(times);
    std::printf("%s, %d lines a frame: median %.1f ms, 90%% %.1f, longest %.1f\n", what, each, times[100], times[180], times.back());
  };
  const auto utf8 = [](std::string& out, char32_t c) {
    if (c < 0x800) out += char(0xc0 | c >> 6), out += char(0x80 | (c & 63));
    else out += char(0xe0 | c >> 12), out += char(0x80 | (c >> 6 & 63)), out += char(0x80 | (c & 63));
  };
  run("nothing", 0, [](int) { return ""; });
  run("short", 1, [](int n) { return engine::Str("hello ", n); });
  run("long latin", 1, [](int n) { return engine::Str(n, std::string(980, 'x')); });
  run("words", 1, [](int n) { std::string t = engine::Str(n); while (t.size() < 970) t += " all sorts of words"; return t; });
  for (const int each : {1, 10, 40})
    run("new kanji", each, [&](int n) { std::string t; for (int i = 0; i < 330; ++i) utf8(t, 0x4e00 + (n * 330 + i) % 20000); return t; });
  run("same kanji", 1, [&](int) { std::string t; for (int i = 0; i < 330; ++i) utf8(t, 0x4e00 + i); return t; });
  run("mixed scripts", 1, [&](int n) { std::string t = engine::Str(n); while (t.size() < 980) t += 'a', utf8(t, 0x4e00 + n % 500), utf8(t, 0x0e01 + n % 40), utf8(t, 0x5d0 + n % 20); return t; });
  run("marks", 1, [&](int n) { std::string t = engine::Str(n, "a"); while (t.size() < 990) utf8(t, 0x300 + (n + t.size()) % 100); return t; });
  run("not there", 1, [&](int n) { std::string t = engine::Str(n); while (t.size() < 990) utf8(t, 0xa000 + (n + t.size()) % 1000); return t; });
});

}  // namespace
