// Whoever of this program reaches for something. His next blow waits until he has it, or one who strikes without a
// pause would never have his hands free.
#pragma once

#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

struct ReachingHands {
  Ref<BaseCharacterEntity> owner;
  static ReachingHands& Current() { return engine::App::Current().Shared<ReachingHands>(); }
};

}  // namespace Kalvora
