// The window of a talk.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UINpcDialog : public Described<UINpcDialog, Component> {};

}  // namespace Kalvora
