// Shows a player or a monster: the name plate over its head, and the panel of the one that is selected.
#pragma once

#include "ui/hud/UIBaseGameEntity.h"

namespace Kalvora {

class UICharacterBuffs;

class UICharacterEntity : public Described<UICharacterEntity, UIDamageableEntity> {
 public:
  static void Describe(ClassBuilder<UICharacterEntity>& view);
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeySkillCastDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextLevel;
  UIGageValue uiGageMp;
  Ref<GameObject> uiSkillCastContainer;  // shown while it casts
  Ref<TextWrapper> uiTextSkillCast;      // the seconds it still needs
  Ref<engine::Image> imageSkillCastGage;
  Ref<UICharacterBuffs> uiCharacterBuffs;
  std::vector<Ref<GameObject>> otherPlayerObjects;  // shown for another player

  BaseCharacterEntity* Character() const;
  void OnClickMeet();  // opens what one can do with another player

 protected:
  bool ValidateToUpdateUI() const override;
  void ShowEntity() override;
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void ShowCast();
  int32_t shownLevel_ = -1;
};

}  // namespace Kalvora
