// How players choose their language: a button for one language, or a group of toggles that shows which one is chosen.
//
//   { "template": "ui/Tab", "text": "English", "group": "#Languages", "OnToggleChangeLanguage": { "languageKey": "ENG" } }
#pragma once

#include <string>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

// Changes the language and redraws at once whatever shows data. Texts of layouts follow by themselves in the next
// frame.
void SwitchLanguage(const std::string& languageKey);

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
