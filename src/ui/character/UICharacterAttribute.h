// One attribute of a character, and a button to raise it. What the button looks like follows from the two events.
#pragma once

#include "character/CharacterRecords.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/GameDataWidgets.h"

namespace Kalvora {

struct UICharacterAttributeData {
  CharacterAttributePtr characterAttribute;
  float targetAmount = 0;  // what is shown: with what equipment gives, say

  UICharacterAttributeData() = default;
  UICharacterAttributeData(CharacterAttributePtr record, float targetAmount);
  explicit UICharacterAttributeData(CharacterAttributePtr record);  // with its own amount
  UICharacterAttributeData(const class Attribute& attribute, int16_t level);
};

class UICharacterAttribute : public Described<UICharacterAttribute, UIDataForCharacter<UICharacterAttributeData>>,
                             public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UICharacterAttribute>& entry);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextAmount;
  UILocaleKeySetting formatKeyIncrease = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextIncrease;  // what ten more points bring: one alone may be too little to read
  // One of them is raised at every redraw: whether the player could raise it now.
  Event<> onAbleToIncrease, onUnableToIncrease;

  const CharacterAttributePtr& CharacterAttribute() const { return Data().characterAttribute; }
  float Amount() const { return Data().targetAmount; }
  class Attribute* Attribute() const;  // none for one that isn't registered

  void OnClickAdd();  // asks for one more point; the server decides

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  std::string GetIncreaseText() const;
};

// With a button that adds many points at once.
class UI_Attributes_Buttons_Add : public Described<UI_Attributes_Buttons_Add, UICharacterAttribute> {
 public:
  static void Describe(ClassBuilder<UI_Attributes_Buttons_Add>& entry);
  void OnClickAdd_100();  // asks 500 times
};

}  // namespace Kalvora
