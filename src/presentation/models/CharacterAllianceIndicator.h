// Shows over a character what it is to the player of this program: friend or foe. Sits below the character.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class CharacterAllianceIndicator : public Described<CharacterAllianceIndicator, Component> {
 public:
  static void Describe(ClassBuilder<CharacterAllianceIndicator>& indicator);
  // Any may be missing.
  Ref<GameObject> owningIndicator, allyIndicator, partyMemberIndicator, guildMemberIndicator, enemyIndicator,
      neutralIndicator;
  float updateWithinRange = 30;   // of the player's own character; farther away none is shown
  float updateRepeatRate = 0.5f;  // seconds

  void Awake() override;
  void Update() override;

 private:
  bool IsVisible() const;
  void Choose(const BasePlayerCharacterEntity& player);

  Ref<BaseCharacterEntity> characterEntity_;
  double lastUpdateTime_ = -1e9;  // on the unscaled clock
};

}  // namespace Kalvora
