// Rules for every window class of the game, including those that are added later.
#include <gtest/gtest.h>

#include "tests/kit/TestGame.h"
#include "ui/framework/UISelectionEntry.h"

using namespace Kalvora;

TEST(EveryWindow, IsHarmlessWithoutItsPartsAndItsData) {
  for (const engine::ClassInfo* kind : engine::ClassesDerivedFrom(engine::ClassOf<UIBase>())) {
    if (!kind->create) continue;
    SCOPED_TRACE(kind->name);
    TestGame game;
    GameObject& object = engine::CreateObject(std::string(kind->name));
    auto& window = static_cast<UIBase&>(*object.AddComponent(*kind));
    game.Frames(2);
    for (const engine::ClassInfo* info = kind; info; info = info->base)
      for (const engine::MethodInfo& method : info->methods)  // as buttons do
        if (*method.arguments == typeid(std::tuple<>*)) method.call(window, nullptr);
    window.Show();
    if (auto* entry = engine::Cast<IUISelectionEntry>(&window)) entry->ForceUpdate();
    game.Frames(2);
    window.Hide();
    engine::Destroy(object);
    game.Frame();
  }
}
