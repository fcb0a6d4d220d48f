// Creatures that the player's character has called: one, or all that came by the same skill. Shows what brought them
// and how long they stay; pets can be sent away.
#pragma once

#include "character/CharacterSummon.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/RunningTime.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class UICharacter;

class UICharacterSummon : public Described<UICharacterSummon, UIDataForCharacter<CharacterSummonPtr>> {
 public:
  static void Describe(ClassBuilder<UICharacterSummon>& entry);
  UILocaleKeySetting formatKeyTitle = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeySummonRemainsDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeySummonStack = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextTitle, uiTextRemainsDuration;
  Ref<TextWrapper> uiTextStack;  // how many there are
  Ref<engine::Image> imageIcon;
  Ref<UICharacter> uiCharacter;  // the living creature, while it is near
  Event<> onTypeIsSkill, onTypeIsPet;
  Event<> onStackEntriesEmpty, onStackEntriesNotEmpty;  // it is alone, or one of several

  const CharacterSummonPtr& CharacterSummon() const { return Data(); }

  void Setup(CharacterSummonPtr data, const CharacterRef& character, int32_t indexOfData) override;  // alone
  void AddStackingEntry(const CharacterSummonPtr& summon);
  void RemoveStackingEntry(uint32_t objectId);
  void ClearStackingEntries();

  void OnClickUnSummon();  // sends a pet away; what a skill has called stays for its time

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void OnStackingEntriesUpdate();

  OrderedMap<uint32_t, CharacterSummonPtr> stackingEntries_;  // the others, by their object ids
  RunningTime remains_;
  uint32_t shownObjectId_ = 0;  // of the creature that it belongs to
};

class UICharacterSummonSelectionManager
    : public Described<UICharacterSummonSelectionManager, UISelectionManagerOf<UICharacterSummon>> {};

}  // namespace Kalvora
