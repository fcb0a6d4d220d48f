// The ammunition for the equipped weapons: loaded, and in the bag. Empty for a weapon that needs none.
#pragma once

#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/UIGageValue.h"

namespace Kalvora {

class UIAmmoAmount : public Described<UIAmmoAmount, FollowsPlayingCharacter<UIBase>> {
 public:
  using Objects = std::vector<Ref<GameObject>>;
  static void Describe(ClassBuilder<UIAmmoAmount>& view);

  Ref<GameObject> uiRightHandAmmoRoot, uiLeftHandAmmoRoot;  // all that stands for the hand
  Ref<TextWrapper> uiTextRightHandCurrentAmmo, uiTextLeftHandCurrentAmmo;
  Ref<TextWrapper> uiTextRightHandReserveAmmo, uiTextLeftHandReserveAmmo;
  Ref<TextWrapper> uiTextRightHandSumAmmo, uiTextLeftHandSumAmmo;
  Objects rightHandRequireAmmoSymbols, leftHandRequireAmmoSymbols;
  Objects rightHandNoRequireAmmoSymbols, leftHandNoRequireAmmoSymbols;
  UIGageValue gageRightHandAmmo, gageLeftHandAmmo;

  void UpdateData();
  // For every view of a weapon. What is carried is the playing character's.
  static void UpdateUI(const Ref<GameObject>& root, const Ref<TextWrapper>& textCurrentAmmo,
                       const Ref<TextWrapper>& textReserveAmmo, const Ref<TextWrapper>& textSumAmmo,
                       const Objects& requireAmmoSymbols, const Objects& noRequireAmmoSymbols, UIGageValue& gageAmmo,
                       const CharacterItemPtr& characterItem);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData&) override { UpdateData(); }
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
};

}  // namespace Kalvora
