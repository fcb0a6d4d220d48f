/*
 * Turns maps of amounts into text: one joint text with a line for each amount, and rows that the
 * designer tied to a key. UIAmountList::UpdateData drives it; it asks the list for its widgets,
 * for what the character has and for the wording of a line, each through a virtual method.
 * Requirements are worded by RequirementFormats, and the character's amounts are looked up only
 * while requirements are shown. The lists by damage element take no notice of what the character
 * has, and the one for damages also writes a sum.
 */
#include "ui/character/UIAmountLists.h"

#include "character/CharacterTotals.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "inventory/ItemStacks.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UIDamageElementAmount.h"

namespace Kalvora {

static const engine::Register<UIAttributeAmounts, UIItemAmounts, UICurrencyAmounts, UISkillLevels, UIResistanceAmounts,
                              UIArmorAmounts, UIDamageElementAmounts, UIDamageElementInflictions>
    registered;

// ---------------------------------------------------------------- designer fields

template <auto KEY, class Row>
static void DescribeRow(ClassBuilder<Row>& row) {
  // The key is the one field whose name and type differ from row to row, so it comes in as a
  // member pointer; the other three are those of AmountRow.
  row.template Fields<KEY, &Row::uiText, &Row::imageIcon, &Row::root>();
}
void UIAttributeTextPair::Describe(ClassBuilder<UIAttributeTextPair>& row) {
  DescribeRow<&UIAttributeTextPair::attribute>(row);
}
void UIItemTextPair::Describe(ClassBuilder<UIItemTextPair>& row) { DescribeRow<&UIItemTextPair::item>(row); }
void UICurrencyTextPair::Describe(ClassBuilder<UICurrencyTextPair>& row) {
  DescribeRow<&UICurrencyTextPair::currency>(row);
}
void UISkillTextPair::Describe(ClassBuilder<UISkillTextPair>& row) { DescribeRow<&UISkillTextPair::skill>(row); }
void UIDamageElementTextPair::Describe(ClassBuilder<UIDamageElementTextPair>& row) {
  DescribeRow<&UIDamageElementTextPair::damageElement>(row);
}

// Defined outside the header, so a list with a new pair of row and amount needs its own
// instantiation below, or other files that use it may fail to link.
template <class TRow, class TAmount>
void UIRequirementList<TRow, TAmount>::Describe(ClassBuilder<UIRequirementList>& list) {
  list.template Fields<&UIRequirementList::formatKeyAmount, &UIRequirementList::formatKeyAmountNotEnough,
                       &UIRequirementList::formatKeySimpleAmount, &UIRequirementList::uiTextAllAmounts,
                       &UIRequirementList::textAmounts, &UIRequirementList::isBonus,
                       &UIRequirementList::inactiveIfAmountZero, &UIRequirementList::useSimpleFormatIfAmountEnough>();
}
// Other files need these as well; implicit instantiations may be inlined here and vanish.
template void UIRequirementList<UIAttributeTextPair, float>::Describe(ClassBuilder<UIRequirementList>&);
template void UIRequirementList<UIItemTextPair, int32_t>::Describe(ClassBuilder<UIRequirementList>&);
template void UIRequirementList<UICurrencyTextPair, int32_t>::Describe(ClassBuilder<UIRequirementList>&);
void UIAttributeAmounts::Describe(ClassBuilder<UIAttributeAmounts>& list) {
  list.Fields<&UIAttributeAmounts::displayType, &UIAttributeAmounts::formatKeyRateAmount,
              &UIAttributeAmounts::includeEquipmentsForCurrentAmounts,
              &UIAttributeAmounts::includeBuffsForCurrentAmounts,
              &UIAttributeAmounts::includeSkillsForCurrentAmounts>();
}
void UIItemAmounts::Describe(ClassBuilder<UIItemAmounts>& list) { list.Fields<&UIItemAmounts::displayType>(); }
void UICurrencyAmounts::Describe(ClassBuilder<UICurrencyAmounts>& list) {
  list.Fields<&UICurrencyAmounts::displayType>();
}
void UISkillLevels::Describe(ClassBuilder<UISkillLevels>& list) {
  list.Fields<&UISkillLevels::displayType, &UISkillLevels::formatKeyLevel, &UISkillLevels::formatKeyLevelNotEnough,
              &UISkillLevels::formatKeySimpleLevel, &UISkillLevels::uiTextAllLevels, &UISkillLevels::textLevels,
              &UISkillLevels::includeEquipmentsForCurrentLevels, &UISkillLevels::isBonus,
              &UISkillLevels::inactiveIfLevelZero, &UISkillLevels::useSimpleFormatIfLevelEnough>();
}
void UIResistanceAmounts::Describe(ClassBuilder<UIResistanceAmounts>& list) {
  list.Fields<&UIResistanceAmounts::formatKeyAmount, &UIResistanceAmounts::uiTextAllAmounts,
              &UIResistanceAmounts::textAmounts, &UIResistanceAmounts::isBonus>();
}
void UIArmorAmounts::Describe(ClassBuilder<UIArmorAmounts>& list) {
  list.Fields<&UIArmorAmounts::formatKeyAmount, &UIArmorAmounts::uiTextAllAmounts, &UIArmorAmounts::textAmounts,
              &UIArmorAmounts::isBonus, &UIArmorAmounts::inactiveIfAmountZero>();
}
void UIDamageElementAmounts::Describe(ClassBuilder<UIDamageElementAmounts>& list) {
  list.Fields<&UIDamageElementAmounts::formatKeyDamage, &UIDamageElementAmounts::formatKeySumDamage,
              &UIDamageElementAmounts::uiTextAllDamages, &UIDamageElementAmounts::uiTextSumDamage,
              &UIDamageElementAmounts::textDamages, &UIDamageElementAmounts::isBonus,
              &UIDamageElementAmounts::inactiveIfAmountZero>();
}
void UIDamageElementInflictions::Describe(ClassBuilder<UIDamageElementInflictions>& list) {
  list.Fields<&UIDamageElementInflictions::formatKeyInfliction,
              &UIDamageElementInflictions::formatKeyInflictionAsElemental,
              &UIDamageElementInflictions::uiTextAllInflictions, &UIDamageElementInflictions::textInflictions,
              &UIDamageElementInflictions::inactiveIfAmountZero>();
}

// ---------------------------------------------------------------- what all lists share

template <class Key>
static Key* OrDefault(Key* key) {
  // Only damage elements have a default to fall back on. For other keys null stays null, and
  // UpdateData passes over it.
  if constexpr (std::same_as<Key, DamageElement>) return ElementOrDefault(key);
  else return key;
}

// Writes the rows in two passes: first each usable row is set to a zero amount, then those that
// the data names are overwritten. Without the first pass, a row whose key has dropped out of the
// data would keep its old amount. With rows for Strength and Dexterity and data of Strength 12
// alone, Strength ends at 12 and Dexterity at 0.
template <class TRow, class TAmount>
void UIAmountList<TRow, TAmount>::UpdateData() {
  const Widgets widgets = GetWidgets();
  // Counts on uiText being set; the loop below lets no row through without it.
  const auto showRow = [&](const TRow& row, const std::string& line, TAmount amount) {
    row.uiText->SetText(line);
    if (widgets.inactiveIfZero) ShowWhen(!*widgets.inactiveIfZero || ShowsRoot(amount), row.root);
  };
  OrderedMap<Key*, const TRow*> rows;  // of those named twice, the last
  for (const TRow& row : widgets.rows) {
    Key* key = OrDefault(row.Key());
    if (!key || !row.uiText) continue;
    // For a requirement this compares 0 with 0, so the zero line is worded as one that is met.
    showRow(row, Line(*key, {}, {}), {});
    ShowIcon(row.imageIcon, key->icon);
    // A row without an element and a row for the default element have the same key here, so only
    // the later of them gets the amount.
    rows[key] = &row;
  }

  std::string lines;
  // Fetched once for all lines, since for attributes and skills it means a call to GetStats.
  const Amounts currentAmounts = CurrentAmounts();
  for (const auto& [given, amount] : this->Data()) {
    Key* key = OrDefault(given);
    if (!key) continue;
    const std::string line = Line(*key, amount, currentAmounts.Get(key));
    // Zero is left out of the joint text, yet still written to its row. This asks nothing but ==
    // of TAmount, so a MinMaxFloat will do as well as a number.
    if (!(amount == TAmount())) AddLine(lines, line);
    // A key without a row shows in the joint text only.
    if (const TRow* row = rows.Get(key)) showRow(*row, line, amount);
  }
  WriteTextOrHide(widgets.all, lines);
}

// "Strength: 12", and for what is required "Strength: 8/12".
struct RequirementFormats {
  // References to the list's own fields, so this must not outlive the list; both users build it
  // for a single call of Line.
  const UILocaleKeySetting &enough, &notEnough, &simple;
  bool isRequirement, useSimpleIfEnough, isBonus;

  // Of a required 12: with 8 the notEnough format gets 8 and 12. With 15 the simple format gets 12
  // alone or, without useSimpleIfEnough, the enough format gets 15 and 12.
  template <class Amount>
  std::string Line(const BaseGameData& of, Amount amount, Amount current) const {
    // Exactly the required amount is enough, so 12 of 12 counts.
    const bool isEnough = amount <= current;
    // Only this branch heeds isBonus; what is required is written without a plus.
    if (!isRequirement) return FormatText(simple, TitleOf(&of), AmountText(amount, "N0", isBonus));
    if (isEnough && useSimpleIfEnough) return FormatText(simple, TitleOf(&of), FormatNumber(amount, "N0"));
    return FormatText(isEnough ? enough : notEnough, TitleOf(&of), FormatNumber(current, "N0"),
                      FormatNumber(amount, "N0"));
  }
};

template <class TRow, class TAmount>
std::string UIRequirementList<TRow, TAmount>::Line(typename UIAmountList<TRow, TAmount>::Key& key, TAmount amount,
                                                   TAmount current) const {
  // ShowsRequirements is virtual because each list has a DisplayType of its own, which this base
  // can't see.
  return RequirementFormats{formatKeyAmount,     formatKeyAmountNotEnough,      formatKeySimpleAmount,
                            ShowsRequirements(), useSimpleFormatIfAmountEnough, isBonus}
      .Line(key, amount, current);
}

// ---------------------------------------------------------------- attributes, items, currencies, skills

UIAttributeAmounts::UIAttributeAmounts()
    : Described(UIFormatKeys::UI_FORMAT_CURRENT_ATTRIBUTE, UIFormatKeys::UI_FORMAT_CURRENT_ATTRIBUTE_NOT_ENOUGH,
                UIFormatKeys::UI_FORMAT_ATTRIBUTE_AMOUNT) {}
// The order is that of UIRequirementList's constructor: enough, not enough, simple. All three have
// the same type, so a swap would still compile.
UIItemAmounts::UIItemAmounts()
    : Described(UIFormatKeys::UI_FORMAT_CURRENT_ITEM, UIFormatKeys::UI_FORMAT_CURRENT_ITEM_NOT_ENOUGH,
                UIFormatKeys::UI_FORMAT_ITEM_AMOUNT) {}
UICurrencyAmounts::UICurrencyAmounts()
    : Described(UIFormatKeys::UI_FORMAT_CURRENT_CURRENCY, UIFormatKeys::UI_FORMAT_CURRENT_CURRENCY_NOT_ENOUGH,
                UIFormatKeys::UI_FORMAT_CURRENCY_AMOUNT) {}

// Rates are fractions, so 0.05 is written as 5. They don't stand beside what the character has, so
// current goes unused here.
std::string UIAttributeAmounts::Line(Attribute& attribute, float amount, float current) const {
  if (displayType != DisplayType::Rate) return UIRequirementList::Line(attribute, amount, current);
  return FormatText(formatKeyRateAmount, TitleOf(&attribute), AmountText(amount * 100, "N2", isBonus));
}
// UISkillLevels isn't a UIRequirementList, so it fills RequirementFormats from its own fields.
std::string UISkillLevels::Line(BaseSkill& skill, int16_t level, int16_t current) const {
  return RequirementFormats{formatKeyLevel,
                            formatKeyLevelNotEnough,
                            formatKeySimpleLevel,
                            displayType == DisplayType::Requirement,
                            useSimpleFormatIfLevelEnough,
                            isBonus}
      .Line(skill, level, current);
}

// Empty unless requirements are shown, which saves working out the stats. What equipment, buffs
// and passive skills add counts only where the designer has switched it on.
UIAttributeAmounts::Amounts UIAttributeAmounts::CurrentAmounts() const {
  const IPlayerCharacterData* character = PlayingCharacter();
  if (!ShowsRequirements() || !character) return {};
  return CharacterDataExtension::GetStats(*character, {.equipment = includeEquipmentsForCurrentAmounts,
                                                       .buffs = includeBuffsForCurrentAmounts,
                                                       .passiveSkills = includeSkillsForCurrentAmounts})
      .attributes;
}
// Only equipment is a setting here; the other options of GetStats keep their defaults.
UISkillLevels::Amounts UISkillLevels::CurrentAmounts() const {
  const IPlayerCharacterData* character = PlayingCharacter();
  if (displayType != DisplayType::Requirement || !character) return {};
  return CharacterDataExtension::GetStats(*character, {.equipment = includeEquipmentsForCurrentLevels}).skills;
}

// How many of each the player's character has.
template <class Amounts, class Count>
static Amounts CountEach(const Amounts& required, Count count) {
  // Walks the required keys rather than all that the character holds, as nothing else will be
  // looked up. Without a character it stays empty, and null keys are passed over before DataId is
  // called on them.
  Amounts amounts;
  if (const IPlayerCharacterData* character = PlayingCharacter())
    for (const auto& [key, amount] : required)
      if (key) amounts.TryAdd(key, count(*character, key->DataId()));
  return amounts;
}
UIItemAmounts::Amounts UIItemAmounts::CurrentAmounts() const {
  if (!ShowsRequirements()) return {};
  return CountEach(Data(), [](const IPlayerCharacterData& character, int32_t dataId) {
    return CharacterDataExtension::CountNonEquipItems(character, dataId);
  });
}
UICurrencyAmounts::Amounts UICurrencyAmounts::CurrentAmounts() const {
  if (!ShowsRequirements()) return {};
  return CountEach(Data(), [](const IPlayerCharacterData& character, int32_t dataId) {
    // A negative index means that the character has no entry for this currency, which counts as 0.
    // The check has to come before Currencies() is indexed.
    const int32_t index = PlayerCharacterDataExtension::IndexOfCurrency(character, dataId);
    return index < 0 ? 0 : character.Currencies()[index]->amount;
  });
}

// ---------------------------------------------------------------- by damage element

std::string UIResistanceAmounts::Line(DamageElement& element, float amount, float /*current*/) const {
  // A resistance is a fraction, so 0.25 is written as 25. Armor below is a plain amount and isn't
  // scaled.
  return FormatText(formatKeyAmount, TitleOf(&element), AmountText(amount * 100, "N1", isBonus));
}
std::string UIArmorAmounts::Line(DamageElement& element, float amount, float /*current*/) const {
  return FormatText(formatKeyAmount, TitleOf(&element), AmountText(amount, "N0", isBonus));
}
std::string UIDamageElementAmounts::Line(DamageElement& element, MinMaxFloat amount, MinMaxFloat /*current*/) const {
  // The plus of a bonus goes before the minimum only, as the maximum is written without regard to
  // isBonus.
  return FormatText(formatKeyDamage, TitleOf(&element), AmountText(amount.min, "N1", isBonus),
                    FormatNumber(amount.max, "N1"));
}
std::string UIDamageElementInflictions::Line(DamageElement& element, float rate, float /*current*/) const {
  // The rate goes on unscaled and with both formats, so the choice between them is left to
  // InflictionText.
  return InflictionText(&element, rate, formatKeyInfliction, formatKeyInflictionAsElemental);
}

// Lines and rows come from the base; the sum needs the whole map, so it is worked out here from
// Data(). It is written even when it is zero, unlike the lines of the joint text.
void UIDamageElementAmounts::UpdateData() {
  UIAmountList::UpdateData();
  const MinMaxFloat sum = GameDataHelpers::GetSumDamages(Data());
  WriteText(uiTextSumDamage, formatKeySumDamage, AmountText(sum.min, "N0", isBonus), FormatNumber(sum.max, "N0"));
}

}  // namespace Kalvora
