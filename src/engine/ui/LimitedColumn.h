// A column that is as high as what is in it, but not higher than its limit. With a Mask and a ScrollView the rest can
// be scrolled.
#pragma once

#include "engine/ui/LayoutGroup.h"

namespace engine {

class LimitedColumn : public Described<LimitedColumn, Column> {
 public:
  static void Describe(ClassBuilder<LimitedColumn>& column);
  float highest = 400;
  bool endsWithEntry = false;  // of the list that is in it: for places where nobody can scroll to the rest of one
  void SetHighest(float value);

 protected:
  float Natural(int axis, float width) override;
  void Arrange(Vector2 size) override;

 private:
  float WholeEntries(float width) const;
};

}  // namespace engine
