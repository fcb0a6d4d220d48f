#include "ui/framework/localisation/LanguageSwitches.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

static const engine::Register<OnClickChangeLanguage, OnToggleChangeLanguage> registered;

void OnClickChangeLanguage::Describe(ClassBuilder<OnClickChangeLanguage>& button) {
  button.Fields<&OnClickChangeLanguage::languageKey>().Methods<&OnClickChangeLanguage::OnClick>();
}
void OnToggleChangeLanguage::Describe(ClassBuilder<OnToggleChangeLanguage>& toggle) {
  toggle.Fields<&OnToggleChangeLanguage::languageKey>().Methods<&OnToggleChangeLanguage::OnToggle>();
}

void SwitchLanguage(const std::string& languageKey) {
  LanguageManager::ChangeLanguage(languageKey);
  std::vector<Ref<UIBase>> panels;  // a redraw may end others: a list rebuilds its entries
  for (UIBase* panel : engine::App::Current().scenes.FindAll<UIBase>()) panels.emplace_back(panel);
  for (const Ref<UIBase>& panel : panels)
    if (panel && panel->IsVisible())
      if (auto* entry = engine::Cast<IUISelectionEntry>(panel.Get())) entry->ForceUpdate();
}

void OnClickChangeLanguage::OnClick() { SwitchLanguage(languageKey); }

void OnToggleChangeLanguage::Start() {
  auto* toggle = gameObject->GetComponent<engine::Toggle>();
  if (!toggle) return;
  toggle->SetOnSilently(LanguageManager::CurrentLanguageKey() == languageKey);
  toggle->onValueChanged.Add(this, &OnToggleChangeLanguage::OnToggle);
}

void OnToggleChangeLanguage::OnToggle(bool selected) {
  if (selected) SwitchLanguage(languageKey);
}

}  // namespace Kalvora
