// The screen that hides one scene going and the next one coming, with how far it is. One for the whole program: the
// first to wake stays, through all scenes. A game without one changes scenes in plain sight.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/task/Task.h"
#include "engine/ui/Image.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

// The widgets of such a screen.
class BaseSceneLoading : public Described<BaseSceneLoading, Component> {
 public:
  static void Describe(ClassBuilder<BaseSceneLoading>& screen);
  Ref<GameObject> rootObject;  // shown while a scene loads
  Ref<TextWrapper> uiTextProgress;
  Ref<engine::Image> imageGage;

 protected:
  void Show(bool visible);
  void ShowProgress(float progress);
  engine::Task<> ShowCompletion();  // for a moment, so that players see that it was all; it doesn't hide the screen
};

class UISceneLoading : public Described<UISceneLoading, BaseSceneLoading> {
 public:
  static UISceneLoading* Singleton();
  // Done when the new scene is in full view, or the old one again if there is no such scene. The one that is open
  // already isn't loaded again.
  engine::Task<> LoadScene(const std::string& sceneName) { return LoadSceneRoutine(sceneName); }
  engine::Task<> LoadSceneRoutine(std::string sceneName);

  void Awake() override;
};

}  // namespace Kalvora
