// A buff that a character has: what brought it, and how much longer it lasts. The time runs by itself between one
// message of the server and the next.
#pragma once

#include "character/CharacterBuff.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/RunningTime.h"

namespace Kalvora {

class UIBuff;

class UICharacterBuff : public Described<UICharacterBuff, UIDataForCharacter<CharacterBuffPtr>> {
 public:
  static void Describe(ClassBuilder<UICharacterBuff>& entry);
  UILocaleKeySetting formatKeyTitle = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyBuffDuration = UIFormatKeys::UI_FORMAT_BUFF_DURATION;
  UILocaleKeySetting formatKeyBuffRemainsDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextTitle, uiTextDuration, uiTextRemainsDuration;
  Ref<engine::Image> imageIcon, imageIconBack;
  Ref<engine::Image> imageDurationGage;  // full at first
  Ref<UIBuff> uiBuff;

  const CharacterBuffPtr& CharacterBuff() const { return Data(); }
  float RemainsDuration() const { return remains_.Seconds(); }

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void ShowRemainsDuration();

  RunningTime remains_;
  std::string shownId_;  // of the buff that it belongs to
};

}  // namespace Kalvora
