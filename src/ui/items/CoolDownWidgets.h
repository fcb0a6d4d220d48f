// What views of skills, guild skills, and items that use one say of its cooldown: how long it is, how much is left, and
// a shade that goes round the icon. The time runs by itself between one message of the server and the next. A view
// derives from this beside its own base:
//
//   DescribeCoolDown(view);                     in Describe
//   TakeCoolDown(skill, Character());           in UpdateData
//   CatchUpWithCoolDown(skill, Character());    in UpdateUI
//   CountCoolDown(skill, Level());              in Update
#pragma once

#include "character/CharacterRef.h"
#include "core/localisation/LanguageManager.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/RunningTime.h"

namespace Kalvora {

class CoolDownWidgets {
 public:
  UILocaleKeySetting formatKeyCoolDownDuration = UIFormatKeys::UI_FORMAT_SKILL_COOLDOWN_DURATION;
  UILocaleKeySetting formatKeyCoolDownRemainsDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextCoolDownDuration, uiTextCoolDownRemainsDuration;
  Ref<engine::Image> imageCoolDownGage;                               // its fill: the part that is left
  std::vector<Ref<GameObject>> countDownObjects, noCountDownObjects;  // it cools down, or it doesn't

  template <class View>
  static void DescribeCoolDown(ClassBuilder<View>& view) {
    view.template Fields<&View::formatKeyCoolDownDuration, &View::formatKeyCoolDownRemainsDuration,
                         &View::uiTextCoolDownDuration, &View::uiTextCoolDownRemainsDuration, &View::imageCoolDownGage,
                         &View::countDownObjects, &View::noCountDownObjects>();
  }
  float CoolDownRemainsDuration() const { return remains_.Seconds(); }

 protected:
  // A BaseSkill, a GuildSkill, or none.
  template <class Skill>
  void TakeCoolDown(const Skill* skill, const CharacterRef& character);
  template <class Skill>
  void CatchUpWithCoolDown(const Skill* skill, const CharacterRef& character);  // once nothing runs any more
  template <class Skill>
  void CountCoolDown(const Skill* skill, int16_t level);
  void ForgetCoolDown() { remains_.Stop(); }

 private:
  RunningTime remains_;
  bool dirtyIsCountDown_ = false;
  int32_t coolingDataId_ = 0;  // of the skill
};

}  // namespace Kalvora
