#include "ui/items/ListFilters.h"

#include "core/BaseGameData.h"
#include "engine/base/Text.h"

namespace Kalvora {

static std::string Plain(const std::string& category) { return engine::ToLower(engine::Trim(category)); }

bool AllowsCategoryOf(const BaseGameData& data, const std::vector<std::string>& filterCategories) {
  if (filterCategories.empty()) return true;
  const std::string category = Plain(data.category);
  return !category.empty() &&
         std::ranges::any_of(filterCategories, [&](const std::string& wanted) { return Plain(wanted) == category; });
}

}  // namespace Kalvora
