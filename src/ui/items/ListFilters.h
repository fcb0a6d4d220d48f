// What a list shows, or a hotkey takes. Where a filter names nothing, everything passes.
#pragma once

#include <algorithm>

#include "core/Names.h"

namespace Kalvora {

template <class T>
bool Allows(const std::vector<T>& wanted, const T& value) {
  return wanted.empty() || std::ranges::find(wanted, value) != wanted.end();
}
// Capitals and the blanks around a category don't count. What is of none passes only where none is named.
bool AllowsCategoryOf(const BaseGameData& data, const std::vector<std::string>& filterCategories);

}  // namespace Kalvora
