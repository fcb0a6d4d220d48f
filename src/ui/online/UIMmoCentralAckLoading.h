// Shows that the lobby is waiting for an answer. The first one stays, through all scenes.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora::MMO {

class UIMmoCentralAckLoading : public Described<UIMmoCentralAckLoading, Component> {
 public:
  static void Describe(ClassBuilder<UIMmoCentralAckLoading>& indicator);
  static UIMmoCentralAckLoading* Singleton();
  Ref<GameObject> rootObject;

  void Awake() override;
  void Update() override;

 private:
  float lastUpdateTime = 0;  // on the unscaled clock
};

}  // namespace Kalvora::MMO
