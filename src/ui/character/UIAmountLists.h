// Amounts by what they are amounts of, in words: "Strength: 12". A window shows them all in one text, line by line, or
// in rows laid out by the designer, or both. Requirements are shown beside the amount that the player's character has,
// in red when that is too little.
//
//   uiAttributes->isBonus = true;
//   uiAttributes->SetData(bonus.attributes);
//
// All share UIAmountList, and say only how one line reads.
#pragma once

#include <optional>

#include "core/Ranges.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

// ---------------------------------------------------------------- the rows

struct AmountRow {
  // Needed: without it UpdateData passes over the whole row, icon and root included.
  Ref<TextWrapper> uiText;
  // Set from the key's own icon, whatever the amount.
  Ref<engine::Image> imageIcon;
  Ref<GameObject> root;  // switched off while there is none of it, where the list asks for that
};
// Each kind of row has a Key(), whatever its field is called. UIAmountList takes the type of its
// map's keys from what Key() returns, so a new kind of row needs little more than this and
// Describe.
struct UIAttributeTextPair : AmountRow {
  Attribute* attribute = nullptr;
  static void Describe(ClassBuilder<UIAttributeTextPair>& row);
  Attribute* Key() const { return attribute; }
};
struct UIItemTextPair : AmountRow {
  // A row whose item is left empty is passed over; the same goes for attributes, currencies and
  // skills.
  BaseItem* item = nullptr;
  static void Describe(ClassBuilder<UIItemTextPair>& row);
  BaseItem* Key() const { return item; }
};
struct UICurrencyTextPair : AmountRow {
  Currency* currency = nullptr;
  static void Describe(ClassBuilder<UICurrencyTextPair>& row);
  Currency* Key() const { return currency; }
};
struct UISkillTextPair : AmountRow {
  BaseSkill* skill = nullptr;
  static void Describe(ClassBuilder<UISkillTextPair>& row);
  BaseSkill* Key() const { return skill; }
};
struct UIDamageElementTextPair : AmountRow {
  DamageElement* damageElement = nullptr;  // none: the game's default one
  static void Describe(ClassBuilder<UIDamageElementTextPair>& row);
  // Returned as it is set, null included. UpdateData puts the default element in its place, in the
  // rows as in the data.
  DamageElement* Key() const { return damageElement; }
};
using UIResistanceTextPair = UIDamageElementTextPair;
using UIArmorTextPair = UIDamageElementTextPair;

// ---------------------------------------------------------------- what all lists share

template <class TRow, class TAmount>
class UIAmountList : public Described<UIAmountList<TRow, TAmount>,
                                      UISelectionEntry<OrderedMap<decltype(std::declval<TRow>().Key()), TAmount>>> {
 public:
  using Row = TRow;
  using Amount = TAmount;
  using Key = std::remove_pointer_t<decltype(std::declval<TRow>().Key())>;
  using Amounts = OrderedMap<Key*, Amount>;

 protected:
  // What UpdateData needs of a list, whatever the list calls its fields. It holds references to
  // those fields, not copies, so it is good only while the list lives, and it is asked for anew in
  // each update.
  struct Widgets {
    const Ref<TextWrapper>& all;
    const std::vector<Row>& rows;
    std::optional<bool> inactiveIfZero;  // none: the roots of the rows stay as they are
  };
  // Has to refer to members of the list; a vector made inside the method would be gone when it
  // returns.
  virtual Widgets GetWidgets() const = 0;
  // One call makes both the text of a row and its line in the joint text, so the two read alike.
  // UpdateData also calls it with zero for both amounts, so it has to cope with that.
  virtual std::string Line(Key& key, Amount amount, Amount current) const = 0;
  // The lists that leave this as it is take no notice of current in their Line.
  virtual Amounts CurrentAmounts() const { return {}; }  // what the player's character has, where it is asked for
  // Asked only where inactiveIfZero is true. It judges the amount alone, not whether the character
  // has enough.
  virtual bool ShowsRoot(Amount amount) const { return !(amount == Amount()); }

  // A list with more to show overrides this and calls it first, as UIDamageElementAmounts does.
  void UpdateData() override;
};

// Those that can show requirements. UISkillLevels has names of its own for the same settings.
template <class TRow, class TAmount>
class UIRequirementList : public Described<UIRequirementList<TRow, TAmount>, UIAmountList<TRow, TAmount>> {
 public:
  static void Describe(ClassBuilder<UIRequirementList>& list);
  UILocaleKeySetting formatKeyAmount, formatKeyAmountNotEnough;  // of what is required: what there is, what it takes
  // Serves two cases: amounts that aren't requirements, and requirements that are met while
  // useSimpleFormatIfAmountEnough is on.
  UILocaleKeySetting formatKeySimpleAmount;
  Ref<TextWrapper> uiTextAllAmounts;
  std::vector<TRow> textAmounts;
  bool isBonus = false;  // with a plus
  // Concerns the roots of rows only; the joint text leaves zeros out whatever this says.
  bool inactiveIfAmountZero = false;
  // Drops what the character has once it suffices: with 15 of a required 12 the line tells only of
  // the 12.
  bool useSimpleFormatIfAmountEnough = true;

 protected:
  // There is no default constructor, so each derived list has to name its own three formats.
  UIRequirementList(UIFormatKeys enough, UIFormatKeys notEnough, UIFormatKeys simple)
      : formatKeyAmount(enough), formatKeyAmountNotEnough(notEnough), formatKeySimpleAmount(simple) {}
  // The optional is filled even when inactiveIfAmountZero is false, so the roots are then switched
  // on rather than left alone.
  typename UIAmountList<TRow, TAmount>::Widgets GetWidgets() const override {
    return {uiTextAllAmounts, textAmounts, inactiveIfAmountZero};
  }
  std::string Line(typename UIAmountList<TRow, TAmount>::Key& key, TAmount amount, TAmount current) const override;
  // Asked anew for each line, so a changed displayType counts from the next update on.
  virtual bool ShowsRequirements() const = 0;
};

// ---------------------------------------------------------------- attributes, items, currencies, skills

class UIAttributeAmounts : public Described<UIAttributeAmounts, UIRequirementList<UIAttributeTextPair, float>> {
 public:
  static void Describe(ClassBuilder<UIAttributeAmounts>& list);
  UIAttributeAmounts();
  // Only attributes have Rate; the items, currencies and skills below know just the other two.
  enum class DisplayType : int32_t { Simple, Rate, Requirement };
  DisplayType displayType = DisplayType::Simple;
  // Used for Rate alone, in place of the three formats of the base.
  UILocaleKeySetting formatKeyRateAmount = UIFormatKeys::UI_FORMAT_ATTRIBUTE_RATE;
  // What counts for the amounts that the character has.
  bool includeEquipmentsForCurrentAmounts = false;
  // Like its two neighbours, read only while requirements are shown.
  bool includeBuffsForCurrentAmounts = false;
  bool includeSkillsForCurrentAmounts = false;

 protected:
  std::string Line(Attribute& attribute, float amount, float current) const override;
  Amounts CurrentAmounts() const override;
  // Rate doesn't count as a requirement, so CurrentAmounts stays empty for it.
  bool ShowsRequirements() const override { return displayType == DisplayType::Requirement; }
};

class UIItemAmounts : public Described<UIItemAmounts, UIRequirementList<UIItemTextPair, int32_t>> {
 public:
  static void Describe(ClassBuilder<UIItemAmounts>& list);
  UIItemAmounts();
  enum class DisplayType : int32_t { Simple, Requirement };
  DisplayType displayType = DisplayType::Simple;

 protected:
  // The character's amounts come from CountNonEquipItems, by the DataId of each required item.
  Amounts CurrentAmounts() const override;
  bool ShowsRequirements() const override { return displayType == DisplayType::Requirement; }
};

// Works as UIItemAmounts does; only the formats and the source of the character's amounts differ.
class UICurrencyAmounts : public Described<UICurrencyAmounts, UIRequirementList<UICurrencyTextPair, int32_t>> {
 public:
  static void Describe(ClassBuilder<UICurrencyAmounts>& list);
  UICurrencyAmounts();
  enum class DisplayType : int32_t { Simple, Requirement };
  DisplayType displayType = DisplayType::Simple;

 protected:
  Amounts CurrentAmounts() const override;
  bool ShowsRequirements() const override { return displayType == DisplayType::Requirement; }
};

// Derives from UIAmountList directly and so has no ShowsRequirements. Line and CurrentAmounts each
// look at displayType and have to agree on it: a requirement worded without the current levels
// would be compared with nothing.
class UISkillLevels : public Described<UISkillLevels, UIAmountList<UISkillTextPair, int16_t>> {
 public:
  static void Describe(ClassBuilder<UISkillLevels>& list);
  enum class DisplayType : int32_t { Simple, Requirement };
  DisplayType displayType = DisplayType::Simple;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_CURRENT_SKILL;
  UILocaleKeySetting formatKeyLevelNotEnough = UIFormatKeys::UI_FORMAT_CURRENT_SKILL_NOT_ENOUGH;
  UILocaleKeySetting formatKeySimpleLevel = UIFormatKeys::UI_FORMAT_SKILL_LEVEL;
  Ref<TextWrapper> uiTextAllLevels;
  std::vector<UISkillTextPair> textLevels;
  // While this is off, levels that come from equipment don't help to meet a requirement.
  bool includeEquipmentsForCurrentLevels = false;
  bool isBonus = false;
  bool inactiveIfLevelZero = false;
  bool useSimpleFormatIfLevelEnough = true;

 protected:
  Widgets GetWidgets() const override { return {uiTextAllLevels, textLevels, inactiveIfLevelZero}; }
  std::string Line(BaseSkill& skill, int16_t level, int16_t current) const override;
  Amounts CurrentAmounts() const override;
};

// ---------------------------------------------------------------- by damage element

class UIResistanceAmounts : public Described<UIResistanceAmounts, UIAmountList<UIResistanceTextPair, float>> {
 public:
  static void Describe(ClassBuilder<UIResistanceAmounts>& list);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_RESISTANCE_AMOUNT;
  Ref<TextWrapper> uiTextAllAmounts;
  std::vector<UIResistanceTextPair> textAmounts;
  bool isBonus = false;

 protected:
  // The empty optional leaves the root of each row as it is, so a resistance of 0 switches nothing
  // off.
  Widgets GetWidgets() const override { return {uiTextAllAmounts, textAmounts, {}}; }
  std::string Line(DamageElement& element, float amount, float current) const override;
};

class UIArmorAmounts : public Described<UIArmorAmounts, UIAmountList<UIArmorTextPair, float>> {
 public:
  static void Describe(ClassBuilder<UIArmorAmounts>& list);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_ARMOR_AMOUNT;
  Ref<TextWrapper> uiTextAllAmounts;
  std::vector<UIArmorTextPair> textAmounts;
  bool isBonus = false;
  bool inactiveIfAmountZero = false;

 protected:
  Widgets GetWidgets() const override { return {uiTextAllAmounts, textAmounts, inactiveIfAmountZero}; }
  std::string Line(DamageElement& element, float amount, float current) const override;
};

// Amounts here are ranges, so what UIAmountList takes for zero is a MinMaxFloat equal to a default
// one.
class UIDamageElementAmounts
    : public Described<UIDamageElementAmounts, UIAmountList<UIDamageElementTextPair, MinMaxFloat>> {
 public:
  static void Describe(ClassBuilder<UIDamageElementAmounts>& list);
  UILocaleKeySetting formatKeyDamage = UIFormatKeys::UI_FORMAT_DAMAGE_WITH_ELEMENTAL;
  // Used for uiTextSumDamage alone; it is given a minimum and a maximum but no title.
  UILocaleKeySetting formatKeySumDamage = UIFormatKeys::UI_FORMAT_DAMAGE_AMOUNT;
  Ref<TextWrapper> uiTextAllDamages;
  Ref<TextWrapper> uiTextSumDamage;  // of all elements together
  std::vector<UIDamageElementTextPair> textDamages;
  bool isBonus = false;
  bool inactiveIfAmountZero = false;

 protected:
  Widgets GetWidgets() const override { return {uiTextAllDamages, textDamages, inactiveIfAmountZero}; }
  std::string Line(DamageElement& element, MinMaxFloat amount, MinMaxFloat current) const override;
  bool ShowsRoot(MinMaxFloat amount) const override { return amount.min != 0 && amount.max != 0; }
  void UpdateData() override;
};

// The one list here without isBonus: its lines come from InflictionText, which is given no such
// flag.
class UIDamageElementInflictions
    : public Described<UIDamageElementInflictions, UIAmountList<UIDamageElementTextPair, float>> {
 public:
  static void Describe(ClassBuilder<UIDamageElementInflictions>& list);
  UILocaleKeySetting formatKeyInfliction = UIFormatKeys::UI_FORMAT_DAMAGE_INFLICTION;
  UILocaleKeySetting formatKeyInflictionAsElemental = UIFormatKeys::UI_FORMAT_DAMAGE_INFLICTION_AS_ELEMENTAL;
  Ref<TextWrapper> uiTextAllInflictions;
  std::vector<UIDamageElementTextPair> textInflictions;
  bool inactiveIfAmountZero = false;

 protected:
  Widgets GetWidgets() const override { return {uiTextAllInflictions, textInflictions, inactiveIfAmountZero}; }
  std::string Line(DamageElement& element, float rate, float current) const override;
};

}  // namespace Kalvora
