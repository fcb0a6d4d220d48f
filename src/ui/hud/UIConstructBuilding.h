// Asks whether the building that the player is placing shall stand there.
#pragma once

#include "engine/ui/Button.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/localisation/LanguageWatch.h"

namespace Kalvora {

class TextWrapper;

class UIConstructBuilding : public Described<UIConstructBuilding, UIBase> {
 public:
  static void Describe(ClassBuilder<UIConstructBuilding>& bar);
  Ref<TextWrapper> textTitle;
  Ref<engine::Button> buttonConfirm;  // can be pressed while the building may stand where it is

  void Show() override;  // only while there is such a building
  void OnClickConfirmBuild();
  void OnClickCancelBuild();

  void OnEnable() override;
  void Update() override;

 private:
  void LeavePlaceFree();
  void ShowTitle();
  std::optional<Vector3> asksAbout_;
  LanguageWatch language_;
};

// Says why the building that the player holds can't stand where it is; says nothing where it can. Begins anew, with all
// that its object does when it appears, when he has taken something else from his bag.
class UIWhyNotHere : public Described<UIWhyNotHere, Component> {
 public:
  static void Describe(ClassBuilder<UIWhyNotHere>& hint);
  Ref<TextWrapper> text;
  void Update() override;

 private:
  std::string WayOut();

  std::string shown_;
  int32_t kind_ = 0;  // of what he holds
  std::optional<Vector3> askedFrom_;
  std::string wayOut_;  // from there to where one may build
};

}  // namespace Kalvora
