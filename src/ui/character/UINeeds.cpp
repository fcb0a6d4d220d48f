/*
 * Switches the two warnings on or off in every Update, as the gameplay rule judges the played
 * character.
 */
#include "ui/character/UINeeds.h"

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "ui/character/PlayingCharacter.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UINeeds> registered;

void UINeeds::Describe(ClassBuilder<UINeeds>& needs) { needs.Fields<&UINeeds::hungry, &UINeeds::thirsty>(); }

void UINeeds::Update() {
  BasePlayerCharacterEntity* hero = PlayingCharacterEntity();
  BaseGameplayRule& rule = *GameInstance::Singleton()->gameplayRule;
  // Checked first, so that the rule gets a living character; with none or a dead one both warnings
  // go off.
  const bool isAlive = hero && !hero->IsDead();
  if (hungry) hungry->SetActive(isAlive && rule.IsHungry(*hero));
  if (thirsty) thirsty->SetActive(isAlive && rule.IsThirsty(*hero));
}

}  // namespace Kalvora
