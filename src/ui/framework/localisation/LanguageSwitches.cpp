/*
 * Passes a click or a toggle's switch on to LanguageManager, with the languageKey that the
 * component holds. The toggle takes its state from the current language once, in Start.
 */
#include "ui/framework/localisation/LanguageSwitches.h"

#include "core/localisation/LanguageManager.h"

namespace Kalvora {

static const engine::Register<OnClickChangeLanguage, OnToggleChangeLanguage> registered;

void OnClickChangeLanguage::Describe(ClassBuilder<OnClickChangeLanguage>& button) {
  button.Fields<&OnClickChangeLanguage::languageKey>().Methods<&OnClickChangeLanguage::OnClick>();
}
void OnToggleChangeLanguage::Describe(ClassBuilder<OnToggleChangeLanguage>& toggle) {
  toggle.Fields<&OnToggleChangeLanguage::languageKey>().Methods<&OnToggleChangeLanguage::OnToggle>();
}

void OnClickChangeLanguage::OnClick() { LanguageManager::ChangeLanguage(languageKey); }

void OnToggleChangeLanguage::Start() {
  auto* toggle = gameObject->GetComponent<engine::Toggle>();
  if (!toggle) return;
  // Set before OnToggle is attached, so that showing the current language at the start doesn't
  // count as a choice.
  toggle->SetOnSilently(LanguageManager::CurrentLanguageKey() == languageKey);
  toggle->onValueChanged.Add(this, &OnToggleChangeLanguage::OnToggle);
}

void OnToggleChangeLanguage::OnToggle(bool selected) {
  // In a group, a switch also turns another toggle off; only the one that goes on may change the
  // language.
  if (selected) LanguageManager::ChangeLanguage(languageKey);
}

}  // namespace Kalvora
