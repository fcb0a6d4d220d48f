// Groups that place their children: one after the other in a Row or a Column, or in the cells of a Grid.
//
//   { "column": [ { "template": "ui/Label", "text": "Name" }, { "template": "ui/InputField" } ], "gap": 8, "padding": 12 }
//
// Along the group a child takes its size, or what is inside when it has none; those with "grow" share the room that is
// left. Across, it fills the group unless it has a size.
#pragma once

#include "engine/ui/Rectangle.h"

namespace engine {

enum class Align : uint8_t {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
// How much of the free room lies before, from the left and from the top: 0, 0.5 or 1.
inline float Before(Align align, int axis) {
  const int value = static_cast<int>(align);
  return static_cast<float>(axis == 0 ? value % 3 : value / 3) / 2;
}

class LayoutGroup : public Described<LayoutGroup, Component> {
 public:
  static void Describe(ClassBuilder<LayoutGroup>& group);

  float gap = 0;
  Margins padding;
  Align align = Align::UpperLeft;  // of what doesn't fill the group

  void SetAlign(Align value);

 protected:
  friend class Rectangle;
  void OnEnable() override { Changed(); }
  void OnDisable() override { Changed(); }
  void Changed() const;

  std::vector<Rectangle*> Members() const;  // the children it places
  static void Put(Rectangle& child, Vector2 corner, Vector2 size) { child.PlaceInGroup(corner, size); }
  static float NaturalOf(Rectangle& child, int axis, float width) { return child.Natural(axis, width); }
  virtual float Natural(int axis, float width) = 0;
  virtual void Arrange(Vector2 size) = 0;
};

class Row : public Described<Row, LayoutGroup> {
 protected:
  float Natural(int axis, float width) override;
  void Arrange(Vector2 size) override;
  std::vector<float> Widths(const std::vector<Rectangle*>& members, float width) const;
};

class Column : public Described<Column, LayoutGroup> {
 protected:
  float Natural(int axis, float width) override;
  void Arrange(Vector2 size) override;
};

class Grid : public Described<Grid, LayoutGroup> {
 public:
  static void Describe(ClassBuilder<Grid>& grid);
  Vector2 cell{64, 64};  // a width of 0 shares the grid's among its columns
  int32_t columns = 0;   // 0: as many as fit

 protected:
  float Natural(int axis, float width) override;
  void Arrange(Vector2 size) override;
  struct Shape {
    int columns;
    Vector2 cell;
  };
  Shape ShapeFor(float width, size_t members) const;
};

}  // namespace engine
