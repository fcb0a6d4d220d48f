// Something to be heard.
#pragma once

#include "engine/object/Assets.h"

namespace engine {

class AudioClip : public Described<AudioClip, Asset> {};

}  // namespace engine
