#pragma once

#include <vector>

#include "engine/object/App.h"

namespace Kalvora {

// One of those in a list, which must not be empty; each is as likely as the others.
template <class T>
const T& PickOne(const std::vector<T>& list) {
  return list[static_cast<size_t>(engine::App::Current().random.Range(0, static_cast<int32_t>(list.size())))];
}

}  // namespace Kalvora
