#include "ui/hud/NpcQuestIndicator.h"

#include "engine/object/App.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "world/objects/NpcEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<NpcQuestIndicator> registered;

void NpcQuestIndicator::Describe(ClassBuilder<NpcQuestIndicator>& indicator) {
  indicator.Fields<&NpcQuestIndicator::haveTasksDoneQuestsIndicator, &NpcQuestIndicator::haveInProgressQuestsIndicator,
                   &NpcQuestIndicator::haveNewQuestsIndicator, &NpcQuestIndicator::awaitsTalkPart,
                   &NpcQuestIndicator::hasNewTooPart, &NpcQuestIndicator::onlyUnderWayPart,
                   &NpcQuestIndicator::updateWithinRange, &NpcQuestIndicator::updateRepeatRate>();
}

void NpcQuestIndicator::Awake() {
  if (!npcEntity) npcEntity = gameObject->GetComponentInParent<NpcEntity>();
}

void NpcQuestIndicator::Update() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const bool isNear = npcEntity && player &&
                      Distance(npcEntity->transform->Position(), player->transform->Position()) <= updateWithinRange;
  const double now = engine::App::Current().time.unscaledTime;
  if (isNear && now - lastUpdateTime_ < static_cast<double>(updateRepeatRate)) return;
  lastUpdateTime_ = isNear ? now : -1e9;  // back in range, it is shown at once

  const bool isDone = isNear && npcEntity->HaveTasksDoneQuests(player);
  const bool isUnderWay = isNear && !isDone && npcEntity->HaveInProgressQuests(player);
  const bool isToTalkTo = isUnderWay && npcEntity->HaveQuestsToTalkAbout(player);
  const bool isNew = isNear && !isDone && !isToTalkTo && npcEntity->HaveNewQuests(player);
  ShowWhen(isDone, haveTasksDoneQuestsIndicator);
  ShowWhen(isUnderWay, haveInProgressQuestsIndicator);
  ShowWhen(isNew && !isUnderWay, haveNewQuestsIndicator);
  ShowWhen(isToTalkTo, awaitsTalkPart);
  ShowWhen(isNew, hasNewTooPart);
  ShowWhen(!isToTalkTo && !isNew, onlyUnderWayPart);
}

}  // namespace Kalvora
