#include "core/localisation/DefaultLocale.h"

#include "core/localisation/UITextKeys.h"

namespace Kalvora {

// A key with a higher number would have no name, and its text would never be shown.
#define KEY(name, number, text) static_assert(number <= engine::ENUM_MAX<UITextKeys>);
#include "core/localisation/UITextKeys.def"
#undef KEY

namespace {
struct Line {
  std::string_view key, text;
};

#define KEY(name, number, text) {#name, text},
constexpr Line LINES[] = {
#include "core/localisation/UITextKeys.def"

#include "core/localisation/UIFormatKeys.def"
    {"UI_SKILL_TYPE_ACTIVE", "Active"},
    {"UI_SKILL_TYPE_PASSIVE", "Passive"},
    {"UI_SKILL_TYPE_CRAFT_ITEM", "Craft Item"},
    {"UI_ITEM_TYPE_JUNK", "Junk"},
    {"UI_ITEM_TYPE_SHIELD", "Shield"},
    {"UI_ITEM_TYPE_CONSUMABLE", "Consumable"},
    {"UI_ITEM_TYPE_POTION", "Potion"},
    {"UI_ITEM_TYPE_AMMO", "Ammo"},
    {"UI_ITEM_TYPE_BUILDING", "Building"},
    {"UI_ITEM_TYPE_PET", "Pet"},
    {"UI_ITEM_TYPE_SOCKET_ENHANCER", "Socket Enhancer"},
    {"UI_ITEM_TYPE_MOUNT", "Mount"},
    {"UI_ITEM_TYPE_SKILL", "Skill"},
};
#undef KEY
}  // namespace

const engine::OrderedMap<std::string, std::string>& DefaultLocale::Texts() {
  static const auto texts = [] {
    engine::OrderedMap<std::string, std::string> made;
    for (const Line& line : LINES)
      if (!line.text.empty()) made.TryAdd(std::string(line.key), std::string(line.text));
    return made;
  }();
  return texts;
}

}  // namespace Kalvora
