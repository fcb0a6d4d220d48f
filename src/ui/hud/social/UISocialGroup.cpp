#include "ui/hud/social/UISocialGroup.h"

#include "character/IPlayerCharacterData.h"
#include "ui/character/PlayingCharacter.h"

namespace Kalvora {

void UISocialGroup::Describe(ClassBuilder<UISocialGroup>& group) {
  using Self = UISocialGroup;
  DescribeFriendActions(group);
  group.Fields<&Self::formatKeyMemberAmount, &Self::formatKeyMemberAmountNoLimit, &Self::memberListEmptyObject,
               &Self::uiMemberDialog, &Self::uiMemberPrefab, &Self::uiMemberContainer, &Self::textMemberAmount,
               &Self::owningCharacterIsInGroupObjects, &Self::owningCharacterIsNotInGroupObjects,
               &Self::owningCharacterIsLeaderObjects, &Self::owningCharacterIsNotLeaderObjects,
               &Self::owningCharacterCanKickObjects, &Self::owningCharacterCannotKickObjects>();
}

bool UISocialGroup::OwningCharacterIsLeader() const {
  const IPlayerCharacterData* player = PlayingCharacter();
  return player && IsLeader(player->Id());
}
bool UISocialGroup::OwningCharacterCanKick() const {
  const IPlayerCharacterData* player = PlayingCharacter();
  return player && CanKick(player->Id());
}

const SocialCharacterData* UISocialGroup::ChosenCharacter() {
  const UISocialCharacter* selected = members_.Selected();
  return selected ? &selected->Data() : nullptr;
}

void UISocialGroup::OnEnable() {
  if (uiMemberDialog) uiMemberDialog->uiSocialGroup = this;
  UpdateUIs();
}

void UISocialGroup::Update() {
  if (language_.HasChanged()) UpdateUIs(), GroupChanged();
  const int32_t before = std::exchange(currentSocialId, GetSocialId());
  const bool isAnother = currentSocialId != before, hasChanged = std::exchange(hasGroupChanged_, false);
  // Not without a group: news of one that the player has left may still be on their way.
  if (currentSocialId > 0 && (isAnother || hasChanged)) ShowGroup();
  if (!isAnother) return;
  if (currentSocialId <= 0) {
    memberAmount = 0;
    members_.HideAll();
  }
  UpdateUIs();
}

void UISocialGroup::UpdateUIs() {
  const std::string amount = FormatNumber(memberAmount, "N0");
  if (GetMaxMemberAmount() < 1) WriteText(textMemberAmount, formatKeyMemberAmountNoLimit, amount);
  else WriteText(textMemberAmount, formatKeyMemberAmount, amount, FormatNumber(GetMaxMemberAmount(), "N0"));
  const bool isInGroup = GetSocialId() > 0, isLeader = OwningCharacterIsLeader(), canKick = OwningCharacterCanKick();
  ShowWhen(isInGroup, owningCharacterIsInGroupObjects);
  ShowWhen(!isInGroup, owningCharacterIsNotInGroupObjects);
  ShowWhen(isLeader, owningCharacterIsLeaderObjects);
  ShowWhen(!isLeader, owningCharacterIsNotLeaderObjects);
  ShowWhen(canKick, owningCharacterCanKickObjects);
  ShowWhen(!canKick, owningCharacterCannotKickObjects);
}

}  // namespace Kalvora
