#include "ui/hud/social/UISocialCharacter.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "engine/ui/Pointers.h"
#include "gamedata/PlayerCharacter.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/character/UICharacterBuffs.h"
#include "ui/character/UICharacterClass.h"
#include "ui/hud/social/Asking.h"
#include "ui/hud/social/TimeSince.h"
#include "ui/hud/social/UISocialGroup.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UISocialCharacter, UISocialCharacterSelectionManager> registered;

void UISocialCharacter::Describe(ClassBuilder<UISocialCharacter>& entry) {
  using Self = UISocialCharacter;
  DescribeFriendActions(entry);
  entry
      .Fields<&Self::formatKeyName, &Self::formatKeyLevel, &Self::uiSocialGroup, &Self::uiTextName, &Self::uiTextLevel,
              &Self::uiGageHp, &Self::uiGageMp, &Self::uiTextOnlineStatus, &Self::uiCharacterBuffs,
              &Self::uiCharacterClass, &Self::memberIsOnlineObjects, &Self::memberIsNotOnlineObjects,
              &Self::memberIsLeaderObjects, &Self::memberIsNotLeaderObjects, &Self::onGuildRequestAccepted,
              &Self::onGuildRequestDeclined>()
      .Methods<&Self::OnClickSelectEntity, &Self::OnClickAcceptGuildRequest, &Self::OnClickDeclineGuildRequest>();
}

void UISocialCharacter::UpdateData() {
  const SocialCharacterData& member = Data();
  if (std::exchange(shownId_, member.id) != member.id) engine::Pointers::Current().Renew(*gameObject);
  if (member.characterName.empty()) WriteText(uiTextName, formatKeyName, Marked{LanguageManager::GetUnknowTitle()});
  else WriteText(uiTextName, formatKeyName, member.characterName);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(member.level, "N0"));
  const bool isLeader = !member.id.empty() && uiSocialGroup && uiSocialGroup->IsLeader(member.id);
  ShowWhen(isLeader, memberIsLeaderObjects);
  ShowWhen(!isLeader, memberIsNotLeaderObjects);
  if (uiCharacterClass) uiCharacterClass->SetData(GameInstance::PlayerCharacters().Get(member.dataId));
}

void UISocialCharacter::UpdateUI() {
  const SocialCharacterData& member = Data();
  IClientOnlineCharacterHandlers& others = *GameInstance::ClientOnlineCharacterHandlers();
  const bool isOnline = others.IsCharacterOnline(member.id);
  WriteText(uiTextOnlineStatus, GetOnlineStatusText(isOnline, others.GetCharacterOfflineOffsets(member.id)));
  ShowWhen(isOnline, memberIsOnlineObjects);
  ShowWhen(!isOnline, memberIsNotOnlineObjects);
  const auto show = [isOnline](UIGageValue& gage, int32_t current, int32_t max) {
    const bool isKnown = isOnline && max > 0;
    gage.Update(isKnown ? current : 0, isKnown ? max : 1);
    ShowWhen(isKnown, gage.textValue);
  };
  show(uiGageHp, member.currentHp, member.maxHp);
  show(uiGageMp, member.currentMp, member.maxMp);
  ShowBuffs();
  others.RequestOnlineCharacter(member.id);
}

void UISocialCharacter::ShowBuffs() {
  if (!uiCharacterBuffs) return;
  BasePlayerCharacterEntity* seen = GameInstance::ClientCharacterHandlers()->TryGetSubscribedPlayerCharacter(Data().id);
  if (seen) uiCharacterBuffs->UpdateData(seen);
  uiCharacterBuffs->SetVisible(seen != nullptr);
}

std::string UISocialCharacter::GetOnlineStatusText(bool isOnline, int32_t offlineOffsets) const {
  if (isOnline) return LanguageManager::GetText("UI_LABEL_ONLINE", "Online");
  // Of characters that haven't come since the server began, no time is known: they count as long as an unknown one.
  if (offlineOffsets >= GameInstance::ClientOnlineCharacterHandlers()->GetCharacterOfflineOffsets(""))
    return LanguageManager::GetText("UI_LABEL_AWAY", "away");
  return TimeSince(engine::App::Current().time.UnixSeconds() - offlineOffsets);
}

void UISocialCharacter::OnClickSelectEntity() {
  BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  BasePlayerCharacterEntity* seen = GameInstance::ClientCharacterHandlers()->TryGetSubscribedPlayerCharacter(Data().id);
  if (controller && seen) controller->Select(*seen);
}
void UISocialCharacter::OnClickAcceptGuildRequest() {
  if (ChosenCharacter())
    GameInstance::ClientGuildHandlers()->RequestAcceptGuildRequest(
        {Data().id}, WhenAgreed(this, [this] { onGuildRequestAccepted.Raise(); }));
}
void UISocialCharacter::OnClickDeclineGuildRequest() {
  if (ChosenCharacter())
    GameInstance::ClientGuildHandlers()->RequestDeclineGuildRequest(
        {Data().id}, WhenAgreed(this, [this] { onGuildRequestDeclined.Raise(); }));
}

}  // namespace Kalvora
