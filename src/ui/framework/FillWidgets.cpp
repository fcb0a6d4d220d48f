#include "ui/framework/FillWidgets.h"

#include "core/BaseGameData.h"
#include "core/localisation/LanguageManager.h"

namespace Kalvora {

void WriteTextOrHide(const Ref<TextWrapper>& widget, std::string_view text) {
  if (!widget) return;
  widget->SetText(text);
  widget->SetGameObjectActive(!text.empty());
}

void ShowIcon(const Ref<engine::Image>& widget, engine::Sprite* icon) {
  if (!widget) return;
  widget->keepAspect = true;
  widget->SetSprite(icon);
  widget->gameObject->SetActive(icon != nullptr);
}

Marked TitleOf(const BaseGameData* data) { return {data ? data->Title() : LanguageManager::GetUnknowTitle()}; }
Marked DescriptionOf(const BaseGameData* data) {
  return {data ? data->Description() : LanguageManager::GetUnknowDescription()};
}

void AddLine(std::string& text, std::string_view line) {
  if (!text.empty()) text += '\n';
  text += line;
}

}  // namespace Kalvora
