#include "engine/ui/LayoutGroup.h"

#include <algorithm>

namespace engine {

static const Register<Row, Column, Grid> registered;
static const ObjectKeys<Row> row({"row[]"});
static const ObjectKeys<Column> column({"column[]"});
static const ObjectKeys<Grid> grid({"grid[]"});
static const ObjectKeys<LayoutGroup> keys({"gap", "padding", "align"});
static const ObjectKeys<Grid> gridKeys({"cell", "columns"});

void LayoutGroup::Describe(ClassBuilder<LayoutGroup>& group) {
  group.Fields<&LayoutGroup::gap, &LayoutGroup::padding, &LayoutGroup::align>().Needs<Rectangle>();
}
void Grid::Describe(ClassBuilder<Grid>& grid) { grid.Fields<&Grid::cell, &Grid::columns>(); }

void LayoutGroup::Changed() const {
  if (auto* rectangle = gameObject->GetComponent<Rectangle>()) rectangle->NeedsLayout();
}
void LayoutGroup::SetAlign(Align value) {
  if (std::exchange(align, value) != value) Changed();
}

std::vector<Rectangle*> LayoutGroup::Members() const {
  std::vector<Rectangle*> members;
  for (const auto& child : gameObject->Children()) {
    if (!child->IsActive() || !child->IsAlive()) continue;
    auto& rectangle = child->GetOrAddComponent<Rectangle>();
    if (!rectangle.outsideGroup) members.push_back(&rectangle);
  }
  return members;
}

static float GapsBetween(size_t count, float gap) { return count > 1 ? static_cast<float>(count - 1) * gap : 0; }

// Divides the room that is left among the members that grow, by their shares.
static void ShareRoom(const std::vector<Rectangle*>& members, std::vector<float>& lengths, float room) {
  float shares = 0;
  for (const Rectangle* member : members) shares += member->grow;
  for (const float length : lengths) room -= length;
  if (shares <= 0 || room <= 0) return;
  for (size_t i = 0; i < members.size(); ++i) lengths[i] += room * members[i]->grow / shares;
}

// ---------------------------------------------------------------- rows

std::vector<float> Row::Widths(const std::vector<Rectangle*>& members, float width) const {
  std::vector<float> widths;
  for (Rectangle* member : members) widths.push_back(member->grow > 0 ? member->size.x : NaturalOf(*member, 0, 0));
  ShareRoom(members, widths, width - padding.Sum(0) - GapsBetween(members.size(), gap));
  return widths;
}

float Row::Natural(int axis, float width) {
  const auto members = Members();
  float most = 0, sum = GapsBetween(members.size(), gap);
  if (axis == 0) {
    for (Rectangle* member : members) sum += NaturalOf(*member, 0, 0);
    return sum + padding.Sum(0);
  }
  const auto widths = Widths(members, width);
  for (size_t i = 0; i < members.size(); ++i) most = std::max(most, NaturalOf(*members[i], 1, widths[i]));
  return most + padding.Sum(1);
}

void Row::Arrange(Vector2 size) {
  const auto members = Members();
  const auto widths = Widths(members, size.x);
  float used = GapsBetween(members.size(), gap);
  for (const float width : widths) used += width;
  const float height = size.y - padding.Sum(1);
  float x = padding.left + std::max(0.0f, size.x - padding.Sum(0) - used) * Before(align, 0);
  for (size_t i = 0; i < members.size(); ++i) {
    const float own = members[i]->size.y > 0 ? members[i]->size.y : height;
    Put(*members[i], {x, padding.bottom + (height - own) * (1 - Before(align, 1))}, {widths[i], own});
    x += widths[i] + gap;
  }
}

// ---------------------------------------------------------------- columns

float Column::Natural(int axis, float width) {
  const auto members = Members();
  float most = 0, sum = GapsBetween(members.size(), gap);
  for (Rectangle* member : members) {
    if (axis == 0) most = std::max(most, NaturalOf(*member, 0, 0));
    else sum += NaturalOf(*member, 1, member->size.x > 0 ? member->size.x : width - padding.Sum(0));
  }
  return (axis == 0 ? most : sum) + padding.Sum(axis);
}

void Column::Arrange(Vector2 size) {
  const auto members = Members();
  const float width = size.x - padding.Sum(0);
  std::vector<float> widths, heights;
  for (Rectangle* member : members) {
    widths.push_back(member->size.x > 0 ? member->size.x : width);
    heights.push_back(member->grow > 0 ? member->size.y : NaturalOf(*member, 1, widths.back()));
  }
  const float gaps = GapsBetween(members.size(), gap), room = size.y - padding.Sum(1);
  ShareRoom(members, heights, room - gaps);
  float used = gaps;
  for (const float height : heights) used += height;
  float top = size.y - padding.top - std::max(0.0f, room - used) * Before(align, 1);
  for (size_t i = 0; i < members.size(); ++i) {
    Put(*members[i], {padding.left + (width - widths[i]) * Before(align, 0), top - heights[i]},
        {widths[i], heights[i]});
    top -= heights[i] + gap;
  }
}

// ---------------------------------------------------------------- grids

Grid::Shape Grid::ShapeFor(float width, size_t members) const {
  Shape shape{columns, cell};
  const float room = width - padding.Sum(0);
  if (columns <= 0)
    shape.columns = cell.x > 0 ? std::max(1, FloorToInt((room + gap + 0.01f) / (cell.x + gap)))
                               : std::max(1, static_cast<int>(members));
  if (cell.x <= 0)
    shape.cell.x =
        std::max(0.0f, room - GapsBetween(static_cast<size_t>(shape.columns), gap)) / static_cast<float>(shape.columns);
  if (cell.y <= 0) shape.cell.y = shape.cell.x;
  return shape;
}

float Grid::Natural(int axis, float width) {
  const size_t count = Members().size();
  if (axis == 0) {
    const size_t across = columns > 0 ? static_cast<size_t>(columns) : count;
    return static_cast<float>(across) * cell.x + GapsBetween(across, gap) + padding.Sum(0);
  }
  const Shape shape = ShapeFor(width, count);
  const size_t rows = (count + static_cast<size_t>(shape.columns) - 1) / static_cast<size_t>(shape.columns);
  return static_cast<float>(rows) * shape.cell.y + GapsBetween(rows, gap) + padding.Sum(1);
}

// Begins in the upper left corner; where it is aligned to the lower right, there, under a right thumb.
void Grid::Arrange(Vector2 size) {
  const auto members = Members();
  const auto [across, each] = ShapeFor(size.x, members.size());
  const auto used = static_cast<size_t>(std::min<int>(across, static_cast<int>(members.size())));
  const size_t places = used > 0 ? (members.size() + used - 1) / used * used : 0;
  const float width = static_cast<float>(used) * each.x + GapsBetween(used, gap);
  const float left = padding.left + std::max(0.0f, size.x - padding.Sum(0) - width) * Before(align, 0);
  const float top = size.y - padding.top - std::max(0.0f, size.y - Natural(1, size.x)) * Before(align, 1);
  for (size_t i = 0; i < members.size(); ++i) {
    const size_t place = align == Align::LowerRight ? places - 1 - i : i;
    const auto column = static_cast<float>(place % used), line = static_cast<float>(place / used);
    Put(*members[i], {left + column * (each.x + gap), top - each.y - line * (each.y + gap)}, each);
  }
}

}  // namespace engine
