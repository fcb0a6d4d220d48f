/*
 * Registers the three looks that follow an entry's selection mark.
 */
#include "ui/framework/UISelectionEntryLooks.h"

namespace Kalvora {

static const engine::Register<UISelectionEntryGraphicColors, UISelectionEntryImageSprite, UISelectionEntryActiveObject>
    registered;

}  // namespace Kalvora
