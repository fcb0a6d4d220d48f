// The built-in English texts: what a player reads when no language says it otherwise.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"

namespace Kalvora {

class DefaultLocale {
 public:
  // By key, in the order of the keys.
  static const engine::OrderedMap<std::string, std::string>& Texts();
};

}  // namespace Kalvora
