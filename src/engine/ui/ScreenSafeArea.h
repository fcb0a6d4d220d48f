// On a screen canvas: its widgets keep off both ends of long phones, where the corners are round and a camera looks
// out. What shall cover the whole screen all the same has margins of -99 there.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class ScreenSafeArea : public Described<ScreenSafeArea, Component> {};

}  // namespace engine
