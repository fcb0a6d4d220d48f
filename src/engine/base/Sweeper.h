// Keeps a table from growing for ever. What is over in it goes whenever the table has doubled, so that adding to it
// stays cheap however much it holds.
#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace engine {

class Sweeper {
 public:
  explicit Sweeper(size_t few) : few_(few), next_(few) {}  // below that it isn't worth a look

  template <class Table, class IsOver>
  void Sweep(Table& table, IsOver isOver) {
    if (table.size() < next_) return;
    std::erase_if(table, isOver);
    next_ = std::max(few_, 2 * table.size());
  }

 private:
  size_t few_, next_;
};

}  // namespace engine
