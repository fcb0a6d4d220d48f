// How players choose their language: a button for one language, or a group of toggles that shows which one is chosen.
// All that is seen follows by itself in the next frame.
//
//   { "template": "ui/Tab", "text": "English", "group": "#Languages", "OnToggleChangeLanguage": { "languageKey": "ENG" } }
#pragma once

#include <string>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

class OnClickChangeLanguage : public Described<OnClickChangeLanguage, Component> {
 public:
  static void Describe(ClassBuilder<OnClickChangeLanguage>& button);
  std::string languageKey;
  void OnClick();  // for its button: "onClick": "#ButtonEnglish.OnClick"
};

class OnToggleChangeLanguage : public Described<OnToggleChangeLanguage, Component> {
 public:
  static void Describe(ClassBuilder<OnToggleChangeLanguage>& toggle);
  std::string languageKey;
  void OnToggle(bool selected);

 protected:
  void Start() override;
};

}  // namespace Kalvora
