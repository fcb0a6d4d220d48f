#include "ui/framework/GameDataWidgets.h"

#include "core/BaseGameData.h"

namespace Kalvora {

void GameDataWidgets::ShowGameData(const BaseGameData* data) {
  WriteText(uiTextTitle, formatKeyTitle, TitleOf(data));
  WriteText(uiTextDescription, formatKeyDescription, DescriptionOf(data));
  ShowIcon(imageIcon, data ? data->icon : nullptr);
}

}  // namespace Kalvora
