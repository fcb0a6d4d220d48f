#include "ui/items/OneRequest.h"

#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Text.h"

namespace Kalvora {

std::string OneRequest::ResultText(bool isDone, UITextKeys message, std::string_view doneKey) {
  std::string text;
  if (message != UITextKeys::NONE) text = LanguageManager::GetText(message);
  else if (isDone && !doneKey.empty()) text = LanguageManager::GetText(doneKey);
  if (text.empty()) return text;
  const bool isGood = isDone && message != UITextKeys::UI_REFINE_FAIL;
  return engine::Str("<color=", isGood ? "good>" : "bad>", text, "</color>");
}

}  // namespace Kalvora
