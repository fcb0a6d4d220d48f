// The keys under which every text of the game is looked up. A key's text is its own name; UITextKeys are also the codes
// in which the rules say why they refuse, and travel as such. The texts themselves: UITextKeys.def, UIFormatKeys.def.
#pragma once

#include <cstdint>

#include "engine/object/EnumNames.h"

namespace Kalvora {

#define KEY(name, number, text) name = number,

// Labels, results and errors. NONE means that nothing is wrong.
enum class UITextKeys : uint16_t {
#include "core/localisation/UITextKeys.def"
};

// Formats whose placeholders a view fills: "Lv: {0}". UI_CUSTOM stands for a key that the designer typed.
enum class UIFormatKeys : uint16_t {
#include "core/localisation/UIFormatKeys.def"
};

#undef KEY

enum class UISkillTypeKeys : uint8_t { UI_SKILL_TYPE_ACTIVE, UI_SKILL_TYPE_PASSIVE, UI_SKILL_TYPE_CRAFT_ITEM };

enum class UIItemTypeKeys : uint8_t {
  UI_ITEM_TYPE_JUNK,
  UI_ITEM_TYPE_SHIELD,
  UI_ITEM_TYPE_CONSUMABLE,
  UI_ITEM_TYPE_POTION,
  UI_ITEM_TYPE_AMMO,
  UI_ITEM_TYPE_BUILDING,
  UI_ITEM_TYPE_PET,
  UI_ITEM_TYPE_SOCKET_ENHANCER,
  UI_ITEM_TYPE_MOUNT,
  UI_ITEM_TYPE_SKILL
};

}  // namespace Kalvora

template <>
inline constexpr int engine::ENUM_MAX<Kalvora::UIFormatKeys> = 300;
