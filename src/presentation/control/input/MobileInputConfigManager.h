// Lets the player arrange the controls below it: drag them about, and make the one touched last larger or clearer with
// the two sliders of a small panel. The buttons beside them call the methods here.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Slider.h"
#include "presentation/control/input/MobileInputConfig.h"

namespace Kalvora {

class MobileInputConfigManager : public Described<MobileInputConfigManager, Component> {
 public:
  static void Describe(ClassBuilder<MobileInputConfigManager>& manager);
  static MobileInputConfigManager* Instance();  // the one that is shown

  Ref<GameObject> uiRoot;  // holds the sliders; shown while a control is selected
  Ref<engine::Slider> scaleSlider, alphaSlider;
  bool turnOnEditModeOnEnable = false;

  void TurnOnEditMode();
  void TurnOffEditMode();
  void SelectMobileInput(MobileInputConfig* input);
  void DeselectMobileInput();

  void LoadConfig();   // all controls of the scene, those that the player plays with too
  void SaveConfig();   // and then loads
  void ResetConfig();  // to the defaults, to look at; nothing is kept

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  std::vector<MobileInputConfig*> Inputs() const;
  void ShowSelected();  // its values may have changed
  Ref<MobileInputConfig> selected_;
};

}  // namespace Kalvora
