#include "ui/hud/social/Asking.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/social/SocialGroups.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/framework/localisation/FormatText.h"

namespace Kalvora {

void AskFirst(const engine::Object* owner, std::string_view title, std::string_view question,
              std::function<void()> onYes) {
  UISceneGlobal::ShowMessageDialog(
      title, question,
      {.showButtonOkay = false, .showButtonYes = true, .showButtonNo = true, .onClickYes = {owner, std::move(onYes)}});
}

void AskFirst(const engine::Object* owner, UITextKeys title, std::string_view question, std::function<void()> onYes) {
  AskFirst(owner, LanguageManager::GetText(title), question, std::move(onYes));
}

void AskAbout(const engine::Object* owner, const SocialCharacterData* who, UITextKeys title, UITextKeys question,
              std::function<void(const std::string&)> onYes) {
  if (who)
    AskFirst(owner, title, FormatText(question, who->characterName),
             [onYes = std::move(onYes), id = who->id] { onYes(id); });
}

void TellSuccess(UITextKeys message) {
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS),
                                   LanguageManager::GetText(message));
}

bool IsAloneInParty() {
  const auto& party = GameInstance::JoinedParty();
  return party && party->CountMember() == 1;
}

}  // namespace Kalvora
