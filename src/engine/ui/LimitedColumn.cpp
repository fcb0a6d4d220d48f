#include "engine/ui/LimitedColumn.h"

#include <algorithm>
#include <utility>

namespace engine {

static const Register<LimitedColumn> registered;

void LimitedColumn::Describe(ClassBuilder<LimitedColumn>& column) {
  column.Fields<&LimitedColumn::highest, &LimitedColumn::endsWithEntry>().Methods<&LimitedColumn::SetHighest>();
}
void LimitedColumn::SetHighest(float value) {
  if (std::exchange(highest, value) != value) Changed();
}

float LimitedColumn::Natural(int axis, float width) {
  const float natural = Column::Natural(axis, width);
  if (axis == 0 || natural <= highest) return natural;
  return endsWithEntry ? WholeEntries(width) : highest;
}

// What was scrolled stays so when something in it changes.
void LimitedColumn::Arrange(Vector2 size) {
  std::vector<std::pair<Rectangle*, Vector2>> scrolled;
  for (Rectangle* member : Members()) scrolled.emplace_back(member, member->AnchoredPosition());
  Column::Arrange(size);
  for (const auto& [member, by] : scrolled) member->SetAnchoredPosition(by);
}

float LimitedColumn::WholeEntries(float width) const {
  const auto* list = Members().front()->gameObject->GetComponent<Column>();
  if (!list) return highest;
  float end = 0, next = 0;
  for (const auto& entry : list->gameObject->Children()) {
    if (!entry->IsActive()) continue;
    next += NaturalOf(entry->GetOrAddComponent<Rectangle>(), 1, width);
    if (next > highest) break;
    end = next;
    next += list->gap;
  }
  return end > 0 ? end : highest;
}

}  // namespace engine
