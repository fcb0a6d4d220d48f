// The programs of the graphics card, as source.
#pragma once

#include <string_view>

namespace device {

extern const std::string_view SHADER_HEADER;  // before each of them: the version, and what a pass knows (PassBlock)
extern const std::string_view WITHOUT_LAMPS;  // before those that call LampLight
extern const std::string_view SHAPE_COMMON, SURFACE_VERTEX, SHADOW_VERTEX;  // the first goes before the others
extern const std::string_view SURFACE_COMMON, SURFACE_FRAGMENT, SHADOW_FRAGMENT;
extern const std::string_view SURFACE_REFLECTION;  // for the shaders of materials
extern const std::string_view PLAIN_VERTEX, PLAIN_FRAGMENT;
extern const std::string_view SKY_VERTEX, SKY_FRAGMENT;
extern const std::string_view QUAD_VERTEX, QUAD_FRAGMENT, SOFT_QUAD_FRAGMENT;
extern const std::string_view IMAGE_VERTEX, IMAGE_FRAGMENT;

}  // namespace device
