#include "ui/character/UICharacterAttribute.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/CharacterMessages.h"
#include "ui/character/StatsFormats.h"

namespace Kalvora {

static const engine::Register<UICharacterAttribute, UI_Attributes_Buttons_Add> registered;

UICharacterAttributeData::UICharacterAttributeData(CharacterAttributePtr record, float targetAmount)
    : characterAttribute(std::move(record)), targetAmount(targetAmount) {}
UICharacterAttributeData::UICharacterAttributeData(CharacterAttributePtr record)
    : characterAttribute(std::move(record)), targetAmount(characterAttribute ? characterAttribute->amount : 0) {}
UICharacterAttributeData::UICharacterAttributeData(const class Attribute& attribute, int16_t level)
    : UICharacterAttributeData(CharacterAttribute::Create(attribute, level)) {}

void UICharacterAttribute::Describe(ClassBuilder<UICharacterAttribute>& entry) {
  DescribeGameData(entry);
  entry
      .Fields<&UICharacterAttribute::formatKeyAmount, &UICharacterAttribute::uiTextAmount,
              &UICharacterAttribute::formatKeyIncrease, &UICharacterAttribute::uiTextIncrease,
              &UICharacterAttribute::onAbleToIncrease, &UICharacterAttribute::onUnableToIncrease>()
      .Methods<&UICharacterAttribute::OnClickAdd>();
}
void UI_Attributes_Buttons_Add::Describe(ClassBuilder<UI_Attributes_Buttons_Add>& entry) {
  entry.Methods<&UI_Attributes_Buttons_Add::OnClickAdd_100>();
}

class Attribute* UICharacterAttribute::Attribute() const {
  return CharacterAttribute() ? CharacterAttribute()->GetAttribute() : nullptr;
}

void UICharacterAttribute::UpdateData() {
  ShowGameData(Attribute());
  WriteText(uiTextAmount, formatKeyAmount, FormatNumber(Amount(), "N0"));
  if (uiTextIncrease) WriteText(uiTextIncrease, formatKeyIncrease, GetIncreaseText());
}

std::string UICharacterAttribute::GetIncreaseText() const {
  constexpr float POINTS = 10;
  class Attribute* attribute = Attribute();
  if (!attribute) return "";
  std::string text = StatsFormats().GetText(attribute->statsIncreaseEachLevel * POINTS, false, true);
  const EquipWeaponsPtr hands = Character() ? Character()->EquipWeapons() : nullptr;
  const WeaponType* weapon =
      ItemExtension::GetWeaponTypeOrDefault(hands && hands->rightHand ? hands->rightHand->GetWeaponItem() : nullptr);
  const float damage = weapon ? weapon->CacheEffectivenessAttributes().Get(attribute) * POINTS : 0;
  if (damage > 0)
    AddLine(text,
            engine::Format(LanguageManager::GetText("UI_LABEL_WEAPON_DAMAGE_OF"), AmountText(damage, "N1", true)));
  return text;
}

void UICharacterAttribute::UpdateUI() {
  const class Attribute* attribute = Attribute();
  const IPlayerCharacterData* character = PlayingCharacter();
  UITextKeys reason{};
  const bool isAble = IsOwningCharacter() && character && attribute &&
                      attribute->CanIncreaseAmount(*character, CharacterAttribute()->amount, reason);
  (isAble ? onAbleToIncrease : onUnableToIncrease).Raise();
}

void UICharacterAttribute::OnClickAdd() {
  if (const class Attribute* attribute = Attribute())
    GameInstance::ClientCharacterHandlers()->RequestIncreaseAttributeAmount({.dataId = attribute->DataId()});
}

void UI_Attributes_Buttons_Add::OnClickAdd_100() {
  for (int i = 0; i < 500; ++i) OnClickAdd();
}

}  // namespace Kalvora
