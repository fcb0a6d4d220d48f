#include "engine/ui/LimitedColumn.h"

#include <algorithm>
#include <utility>

namespace engine {

static const Register<LimitedColumn> registered;

void LimitedColumn::Describe(ClassBuilder<LimitedColumn>& column) {
  column.Fields<&LimitedColumn::highest>().Methods<&LimitedColumn::SetHighest>();
}
void LimitedColumn::SetHighest(float value) {
  if (std::exchange(highest, value) != value) Changed();
}

float LimitedColumn::Natural(int axis, float width) {
  const float natural = Column::Natural(axis, width);
  return axis == 1 ? std::min(natural, highest) : natural;
}

}  // namespace engine
