// The keys of formats whose placeholders a view fills: "Lv: {0}". A key's format is in UIFormatKeys.def.
#pragma once

#include <cstdint>

#include "engine/object/EnumNames.h"

namespace Kalvora {

// UI_CUSTOM stands for a key that the designer typed.
#define KEY(name, number, text) name = number,
enum class UIFormatKeys : uint16_t {
#include "core/localisation/UIFormatKeys.def"
};
#undef KEY

}  // namespace Kalvora

template <>
inline constexpr int engine::ENUM_MAX<Kalvora::UIFormatKeys> = 300;
