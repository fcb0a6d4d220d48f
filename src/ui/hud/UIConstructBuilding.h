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

// Shows why the building preview can't be placed where it is; empty where it can. Restarts, with its object's effects,
// when the player selects another building item.
class UIWhyNotHere : public Described<UIWhyNotHere, Component> {
 public:
  static void Describe(ClassBuilder<UIWhyNotHere>& hint);
  Ref<TextWrapper> text;
  void Update() override;

 private:
  std::string WayOut(const Vector3& here);  // to where the player may build, in words

  std::string shown_;
  int32_t kind_ = 0;   // of the building item
  double seenAt_ = 0;  // the preview, on the unscaled clock
  std::optional<Vector3> askedFrom_;
  std::string wayOut_;  // from there
};

}  // namespace Kalvora
