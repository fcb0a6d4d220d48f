// On the root of a panel that needs the player's hands: while it is shown, keys and mouse don't steer the character.
#pragma once

#include <unordered_set>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UIBlockController : public Described<UIBlockController, Component> {
 public:
  static bool IsBlockController() { return !EnabledControllerBlockers().empty(); }
  static std::unordered_set<GameObject*>& EnabledControllerBlockers();

 protected:
  void OnEnable() override { EnabledControllerBlockers().insert(gameObject); }
  void OnDisable() override { EnabledControllerBlockers().erase(gameObject); }
};

// On every window: while one is open, a pointer that steers the view is free to click.
class UINeedsPointer : public Described<UINeedsPointer, Component> {
 public:
  static bool IsAnyOpen() { return !Open().empty(); }

 protected:
  void OnEnable() override { Open().insert(gameObject); }
  void OnDisable() override { Open().erase(gameObject); }

 private:
  static std::unordered_set<GameObject*>& Open();
};

}  // namespace Kalvora
