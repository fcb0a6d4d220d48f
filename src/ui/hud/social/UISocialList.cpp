#include "ui/hud/social/UISocialList.h"

#include "net/client/GameNetworkingReponseUtils.h"

namespace Kalvora {

void UISocialList::Describe(ClassBuilder<UISocialList>& list) { list.Fields<&UISocialList::notInThisGameObject>(); }

void UISocialList::TakeAnswer(engine::AckCode code, UITextKeys message,
                              const std::vector<SocialCharacterData>& characters, Failures failures) {
  const bool isMissing = code == engine::AckCode::Unimplemented && notInThisGameObject;
  ShowWhen(isMissing, notInThisGameObject);
  if (isMissing) return ShowWhen(false, memberListEmptyObject);
  if (code == engine::AckCode::Success) ShowCharacters(characters);
  else if (failures == Failures::AreTold) GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, message);
}

void UISocialList::ShowCharacters(const std::vector<SocialCharacterData>& characters) {
  GenerateMembers(characters,
                  [](const SocialCharacterData& character, UISocialCharacter& entry) { entry.SetData(character); });
}

}  // namespace Kalvora
