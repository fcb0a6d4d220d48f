// Repairs all that the player wears and holds, for one price.
#pragma once

#include "engine/ui/Button.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/localisation/LanguageWatch.h"
#include "ui/items/OneRequest.h"
#include "ui/items/RequiredGoldWidgets.h"

namespace Kalvora {

class UIRepairEquipItems : public Described<UIRepairEquipItems, FollowsPlayingCharacter<UIBase>>,
                           public RequiredGoldWidgets {
 public:
  static void Describe(ClassBuilder<UIRepairEquipItems>& panel);
  Ref<TextWrapper> uiTextRefusal, uiTextResult;  // why there is nothing to do, and what came of the last time
  Ref<engine::Button> buttonRepair;

  void OnClickRepairEquipItems();

  void Update() override;

 protected:
  void OnHide() override;
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  bool isAnyDamaged_ = false;
  OneRequest request_;
  LanguageWatch language_;
};

}  // namespace Kalvora
