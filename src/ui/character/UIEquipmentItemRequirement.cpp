/*
 * Compares what a piece of equipment asks for with the character being played, and words each part
 * by the outcome. UpdateData writes the level through WriteRequiredLevel, then the classes as one
 * line, and hands the attributes to a UIAttributeAmounts list. A part that asks for nothing is
 * hidden or left empty.
 */
#include "ui/character/UIEquipmentItemRequirement.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/IItem.h"
#include "gamedata/PlayerCharacter.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UIAmountLists.h"

namespace Kalvora {

static const engine::Register<UIEquipmentItemRequirement> registered;

void UIEquipmentItemRequirement::Describe(ClassBuilder<UIEquipmentItemRequirement>& view) {
  view.Fields<
      &UIEquipmentItemRequirement::formatKeyRequireLevel, &UIEquipmentItemRequirement::formatKeyRequireLevelNotEnough,
      &UIEquipmentItemRequirement::formatKeyRequireClasses, &UIEquipmentItemRequirement::formatKeyInvalidRequireClasses,
      &UIEquipmentItemRequirement::uiTextRequireLevel, &UIEquipmentItemRequirement::uiTextRequireClasses,
      &UIEquipmentItemRequirement::uiRequireAttributeAmounts>();
}

void WriteRequiredLevel(const Ref<TextWrapper>& widget, const UILocaleKeySetting& enough,
                        const UILocaleKeySetting& notEnough, int16_t required) {
  const IPlayerCharacterData* character = PlayingCharacter();
  // Without a character the level counts as 1, so a required level of 2 is worded as not enough.
  const int16_t level = character ? character->Level() : int16_t{1};
  std::string text;
  // Required 10 at level 7 passes both numbers, 7 first; at level 10 it passes just the 10.
  // Required 0 leaves the text empty, which hides the widget.
  if (required > level) text = FormatText(notEnough, level, FormatNumber(required, "N0"));
  else if (required > 0) text = FormatText(enough, FormatNumber(required, "N0"));
  WriteTextOrHide(widget, text);
}

void UIEquipmentItemRequirement::UpdateData() {
  // Read in place of a missing item, so that the level and class parts need no null check of their
  // own.
  static const EquipmentRequirement NOTHING;
  const EquipmentRequirement& requirement = Data() ? Data()->Requirement() : NOTHING;
  WriteRequiredLevel(uiTextRequireLevel, formatKeyRequireLevel, formatKeyRequireLevelNotEnough, requirement.level);

  std::string classes;
  const auto addClass = [&](const PlayerCharacter* one) {
    // The slash goes before a name once there is text already: A and B give "A/B", and a null
    // class leaves no stray slash.
    if (one) classes += (classes.empty() ? "" : "/") + one->Title();
  };
  addClass(requirement.availableClass);
  for (const PlayerCharacter* one : requirement.availableClasses) addClass(one);
  const IPlayerCharacterData* character = PlayingCharacter();
  const PlayerCharacter* playedClass = character ? GameInstance::PlayerCharacters().Get(character->DataId()) : nullptr;
  // With no character, or no class found for its data id, the invalid wording is used.
  const bool isAvailable = playedClass && requirement.ClassIsAvailable(playedClass);
  WriteTextOrHide(uiTextRequireClasses,
                  classes.empty() ? ""
                                  : FormatText(isAvailable ? formatKeyRequireClasses : formatKeyInvalidRequireClasses,
                                               Marked{classes}));

  if (!uiRequireAttributeAmounts) return;
  uiRequireAttributeAmounts->SetVisible(Data() != nullptr);
  if (!Data()) return;
  // These options come before SetData, so that the list draws itself with them. Current amounts
  // are to count equipment and skills, but not buffs.
  uiRequireAttributeAmounts->displayType = UIAttributeAmounts::DisplayType::Requirement;
  uiRequireAttributeAmounts->includeEquipmentsForCurrentAmounts = true;
  uiRequireAttributeAmounts->includeBuffsForCurrentAmounts = false;
  uiRequireAttributeAmounts->includeSkillsForCurrentAmounts = true;
  uiRequireAttributeAmounts->isBonus = false;
  uiRequireAttributeAmounts->SetData(Data()->RequireAttributeAmounts());
}

}  // namespace Kalvora
