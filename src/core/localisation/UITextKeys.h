// The keys under which the game's texts are looked up; also the codes in which the rules say why they refuse, which
// travel as such. A key's text is in UITextKeys.def.
//
// Each new key compiles anew whatever includes this, so include it only to name a key or to call EnumName, which is
// empty without it. Headers that many include have the type from core/Names.h, and begin with NONE like this:
//
//   UITextKeys message{};
#pragma once

#include <cstdint>

#include "engine/object/EnumNames.h"

namespace Kalvora {

// Labels, results and errors. NONE means that nothing is wrong.
#define KEY(name, number, text) name = number,
enum class UITextKeys : uint16_t {
#include "core/localisation/UITextKeys.def"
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
inline constexpr int engine::ENUM_MAX<Kalvora::UITextKeys> = 400;
