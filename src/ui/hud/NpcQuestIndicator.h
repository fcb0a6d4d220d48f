// Shows over an NPC's head, or on the map, whether it has a quest for the player: a completed one, else one in
// progress, else a new one.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class NpcQuestIndicator : public Described<NpcQuestIndicator, Component> {
 public:
  static void Describe(ClassBuilder<NpcQuestIndicator>& indicator);
  Ref<GameObject> haveTasksDoneQuestsIndicator, haveInProgressQuestsIndicator, haveNewQuestsIndicator;
  // Variants of the icon for a quest in progress: it leads the player here, there is a new one as well, or neither.
  Ref<GameObject> awaitsTalkPart, hasNewTooPart, onlyUnderWayPart;
  float updateWithinRange = 30;   // of the player; farther away nothing is shown
  float updateRepeatRate = 0.5f;  // seconds
  Ref<NpcEntity> npcEntity;       // set by the NPC; else the one it hangs on

  void Awake() override;
  void Update() override;

 private:
  double lastUpdateTime_ = -1e9;  // on the unscaled clock
};

}  // namespace Kalvora
