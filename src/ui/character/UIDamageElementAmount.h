// A single amount of one damage element: the armour of a piece, the damage of a weapon, what a skill adds to a hit. The
// lists of them are in UIAmountLists.h.
#pragma once

#include "core/Ranges.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

// Without an element the game's default one is meant.
DamageElement* ElementOrDefault(DamageElement* element);

struct UIArmorAmountData {
  DamageElement* damageElement = nullptr;
  float amount = 0;
};
struct UIDamageElementAmountData {
  DamageElement* damageElement = nullptr;
  MinMaxFloat amount;
};
struct UIDamageElementInflictionData {
  DamageElement* damageElement = nullptr;
  float infliction = 0;  // a rate
};

// "Inflict 50% damage", "Inflict 50% as Fire damage"
std::string InflictionText(DamageElement* element, float infliction, const UILocaleKeySetting& format,
                           const UILocaleKeySetting& formatAsElemental);

class UIArmorAmount : public Described<UIArmorAmount, UISelectionEntry<UIArmorAmountData>> {
 public:
  static void Describe(ClassBuilder<UIArmorAmount>& view);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_ARMOR_AMOUNT;
  Ref<TextWrapper> uiTextAmount;

 protected:
  void UpdateData() override;
};

class UIDamageElementAmount : public Described<UIDamageElementAmount, UISelectionEntry<UIDamageElementAmountData>> {
 public:
  static void Describe(ClassBuilder<UIDamageElementAmount>& view);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_DAMAGE_WITH_ELEMENTAL;
  Ref<TextWrapper> uiTextAmount;

 protected:
  void UpdateData() override;
};

class UIDamageElementInfliction
    : public Described<UIDamageElementInfliction, UISelectionEntry<UIDamageElementInflictionData>> {
 public:
  static void Describe(ClassBuilder<UIDamageElementInfliction>& view);
  UILocaleKeySetting formatKeyInfliction = UIFormatKeys::UI_FORMAT_DAMAGE_INFLICTION;
  UILocaleKeySetting formatKeyInflictionAsElemental = UIFormatKeys::UI_FORMAT_DAMAGE_INFLICTION_AS_ELEMENTAL;
  Ref<TextWrapper> uiTextInfliction;

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
