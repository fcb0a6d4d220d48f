#include "ui/character/PlayingCharacter.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

IPlayerCharacterData* PlayingCharacter() { return GameInstance::PlayingCharacter(); }
BasePlayerCharacterEntity* PlayingCharacterEntity() { return GameInstance::PlayingCharacterEntity(); }

namespace {
struct ChangedViews {
  std::vector<std::pair<Ref<const engine::Object>, std::function<void()>>> list;
  ChangedViews() {
    for (const engine::Stage stage : {engine::Stage::NetworkIn, engine::Stage::NetworkOut})
      engine::App::Current().At(stage).Add(nullptr, [this] { ShowAll(); });
  }
  void ShowAll() {
    for (const auto& [view, show] : std::exchange(list, {})) {
      try {
        if (view) show();
      } catch (...) {
        engine::ReportFailedHandler();
      }
    }
  }
};
}  // namespace
void AfterAllChanges(const engine::Object& view, std::function<void()> show) {
  engine::App::Current().Shared<ChangedViews>().list.emplace_back(&view, std::move(show));
}

}  // namespace Kalvora
