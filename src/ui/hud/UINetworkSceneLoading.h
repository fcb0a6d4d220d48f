// The same screen for scenes that a game's server asks for, and for the way back from them. Files tie it to the events
// of the network manager:
//
//   "DadEzuNetworkManager": { "onLoadSceneStart": "#SceneLoading.OnLoadSceneStart", ... }
#pragma once

#include "ui/framework/UISceneLoading.h"

namespace Kalvora {

class UINetworkSceneLoading : public Described<UINetworkSceneLoading, BaseSceneLoading> {
 public:
  static void Describe(ClassBuilder<UINetworkSceneLoading>& screen);
  static UINetworkSceneLoading* Singleton();

  void OnLoadSceneStart(const std::string& sceneName, bool isOnline, float progress);
  void OnLoadSceneProgress(const std::string& sceneName, bool isOnline, float progress);
  void OnLoadSceneFinish(const std::string& sceneName, bool isOnline, float progress);

  void Awake() override;

 private:
  engine::Task<> Finish();
  engine::Task<> completion_;
};

}  // namespace Kalvora
