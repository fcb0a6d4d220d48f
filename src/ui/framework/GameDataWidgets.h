// What nearly every entry says of the designer data it stands for: its title, its description, its icon. An entry
// derives from this beside its own base:
//
//   class UIFaction : public Described<UIFaction, UISelectionEntry<Faction*>>, public GameDataWidgets { ... };
//
//   void UIFaction::Describe(ClassBuilder<UIFaction>& entry) { DescribeGameData(entry); }
//   void UIFaction::UpdateData() { ShowGameData(Data()); }
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

class GameDataWidgets {
 public:
  UILocaleKeySetting formatKeyTitle = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyDescription = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextTitle, uiTextDescription;
  Ref<engine::Image> imageIcon;

  template <class View>
  static void DescribeGameData(ClassBuilder<View>& view) {
    view.template Fields<&View::formatKeyTitle, &View::formatKeyDescription, &View::uiTextTitle,
                         &View::uiTextDescription, &View::imageIcon>();
  }

 protected:
  void ShowGameData(const BaseGameData* data);  // none: what stands for missing data
};

}  // namespace Kalvora
