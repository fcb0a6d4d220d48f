/*
 * Turns one amount of one damage element into text: armour as a single number, damage as a minimum
 * and a maximum, infliction as a percentage. Each widget's UpdateData reads its entry's data and
 * fills a format key. Armour and damage name the default element when theirs is null, while
 * infliction picks its wording by element in InflictionText.
 */
#include "ui/character/UIDamageElementAmount.h"

#include "core/GameInstance.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static const engine::Register<UIArmorAmount, UIDamageElementAmount, UIDamageElementInfliction> registered;

void UIArmorAmount::Describe(ClassBuilder<UIArmorAmount>& view) {
  view.Fields<&UIArmorAmount::formatKeyAmount, &UIArmorAmount::uiTextAmount>();
}
void UIDamageElementAmount::Describe(ClassBuilder<UIDamageElementAmount>& view) {
  view.Fields<&UIDamageElementAmount::formatKeyAmount, &UIDamageElementAmount::uiTextAmount>();
}
void UIDamageElementInfliction::Describe(ClassBuilder<UIDamageElementInfliction>& view) {
  view.Fields<&UIDamageElementInfliction::formatKeyInfliction,
              &UIDamageElementInfliction::formatKeyInflictionAsElemental,
              &UIDamageElementInfliction::uiTextInfliction>();
}

// Can still return null: without a GameInstance there is no default to fall back on.
DamageElement* ElementOrDefault(DamageElement* element) {
  const GameInstance* game = GameInstance::Singleton();
  return element || !game ? element : game->defaultDamageElement;
}

std::string InflictionText(DamageElement* element, float infliction, const UILocaleKeySetting& format,
                           const UILocaleKeySetting& formatAsElemental) {
  // The rate is a fraction: 0.5 is written as "50".
  const std::string percent = FormatNumber(infliction * 100, "N0");
  // Null and the default element share the plain wording; another element is named before the
  // percentage.
  if (!element || element == ElementOrDefault(nullptr)) return FormatText(format, percent);
  return FormatText(formatAsElemental, TitleOf(element), percent);
}

void UIArmorAmount::UpdateData() {
  WriteText(uiTextAmount, formatKeyAmount, TitleOf(ElementOrDefault(Data().damageElement)),
            FormatNumber(Data().amount, "N0"));
}
void UIDamageElementAmount::UpdateData() {
  WriteText(uiTextAmount, formatKeyAmount, TitleOf(ElementOrDefault(Data().damageElement)),
            FormatNumber(Data().amount.min, "N0"), FormatNumber(Data().amount.max, "N0"));
}
void UIDamageElementInfliction::UpdateData() {
  if (uiTextInfliction)
    WriteText(uiTextInfliction, InflictionText(Data().damageElement, Data().infliction, formatKeyInfliction,
                                               formatKeyInflictionAsElemental));
}

}  // namespace Kalvora
