// Spatial hashing: a plane cut into equal cells, each of which lists the units whose shapes cover it.
//
//   StaticGrid2D<uint32_t, Circle> grid({0, 0}, 500, 500, 100);
//   grid.Add(door, Circle(position, 80));
//   for (uint32_t id : grid.Contact(Point(place))) ...
//
// A grid of IConvex2D holds all kinds of shapes; one of a single kind is quicker. Where a question finds no unit, the
// answer is T{}. What is found comes cell by cell, column after column, and in a cell in the order added.
#pragma once

#include <limits>
#include <stdexcept>

#include "core/Names.h"
#include "engine/base/OrderedMap.h"
#include "net/grid/GridShapes.h"

namespace Varnel {

template <class T, class Shape>
class GridBase2D : public IGridDimensions2D {
 public:
  GridBase2D(const Vector2& topLeft, float width, float height, const Vector2& cellSize)
      : IGridDimensions2D(topLeft, width, height, cellSize),
        cells_(static_cast<size_t>(Columns()) * static_cast<size_t>(Rows())) {}
  GridBase2D(const Vector2& topLeft, float width, float height, float cellSize)
      : GridBase2D(topLeft, width, height, Vector2{cellSize, cellSize}) {}
  GridBase2D(const Vector2& center, float radius, float cellSize)
      : GridBase2D(center - Vector2{radius, radius}, 2 * radius, 2 * radius, cellSize) {}

  int Count() const { return count_; }
  // To tune the size of cells by.
  float AverageUnitsPerCell() const { return averageUnitsPerCell_; }    // of the last ContactWhich
  float AverageCellsSearched() const { return averageCellsSearched_; }  // by it, and by a FirstContact without success

  static constexpr auto ANY = [](const T&) { return true; };

  // Each unit that touches a shape, once. Ask and change nothing else until it has returned.
  template <class Other, class Visit>
  void ForContacts(const Other& shape, const Visit& visit) {
    ++queryNumber_;
    shape.Supercover(*this, [&](const Cell& cell) { ContactIn(cell, shape, visit); });
  }
  template <class Other>
  std::vector<T> Contact(const Other& shape) {
    std::vector<T> found;
    ForContacts(shape, [&](const T& unit) { found.push_back(unit); });
    return found;
  }
  template <class Other, class Predicate>
  std::vector<T> ContactWhich(const Other& shape, const Predicate& predicate) {
    std::vector<T> found;
    int searched = 0;
    size_t units = 0;
    ++queryNumber_;
    shape.Supercover(*this, [&](const Cell& cell) {
      ++searched;
      units += UnitsIn(cell).size();
      ContactIn(cell, shape, [&](const T& unit) {
        if (predicate(unit)) found.push_back(unit);
      });
    });
    CountSearched(searched);
    averageUnitsPerCell_ = searched ? static_cast<float>(units) / static_cast<float>(searched) : 0;
    return found;
  }
  template <class Other>
  T FirstContact(const Other& shape) {
    int searched = 0;
    const Wrapper* found = FindFirst(shape, ANY, searched);
    if (!found) CountSearched(searched);
    return found ? found->unit : T{};
  }
  template <class Other, class Predicate>
  T FirstContactWhich(const Other& shape, const Predicate& predicate) {
    int searched = 0;
    const Wrapper* found = FindFirst(shape, predicate, searched);
    return found ? found->unit : T{};
  }

  // Closer than a distance; without one, than the grid is long.
  T GetNearest(const Vector2& position) const { return GetNearestWhich(position, ANY); }
  T GetNearest(const Vector2& position, float maxDistance) const { return GetNearestWhich(position, maxDistance, ANY); }
  template <class Predicate>
  T GetNearestWhich(const Vector2& position, const Predicate& predicate) const {
    return GetNearestWhich(position, std::sqrt(Width() * Width() + Height() * Height()), predicate);
  }
  template <class Predicate>
  T GetNearestWhich(const Vector2& position, float maxDistance, const Predicate& predicate) const {
    const Wrapper* nearest = nullptr;
    for (float radius = std::min(CellSize().x, CellSize().y); !nearest; radius *= 2) {
      const bool isLast = !(radius < maxDistance);
      nearest = FindNearest(position, isLast ? maxDistance : radius, predicate);
      if (isLast) break;
    }
    return nearest ? nearest->unit : T{};
  }

  void Clear() {
    for (auto& cell : cells_) cell.clear();
    wrappers_.clear();
    count_ = 0;
  }

 protected:
  struct Wrapper {
    T unit;
    Shape shape;
    uint32_t lastQueryNumber = 0;  // that met it
  };
  using Units = std::vector<uint32_t>;  // places in wrappers_

  // A shape remembered for another grid may name cells that this one hasn't.
  bool HasCell(const Cell& at) const {
    return at.column >= 0 && at.column < Columns() && at.row >= 0 && at.row < Rows();
  }
  Units& UnitsIn(const Cell& at) {
    if (!HasCell(at)) throw std::out_of_range("The grid has no such cell");
    return cells_[static_cast<size_t>(at.column) * static_cast<size_t>(Rows()) + static_cast<size_t>(at.row)];
  }
  const Units& UnitsIn(const Cell& at) const { return const_cast<GridBase2D*>(this)->UnitsIn(at); }
  void PutIntoCells(uint32_t place) {
    wrappers_[place].shape.Supercover(*this, [&](const Cell& cell) { UnitsIn(cell).push_back(place); });
  }

  std::vector<Wrapper> wrappers_;
  int count_ = 0;

 private:
  void CountSearched(int cells) { averageCellsSearched_ = (averageCellsSearched_ + static_cast<float>(cells)) / 2; }

  template <class Other>
  bool Touches(Wrapper& wrapper, const Other& shape) const {
    if (wrapper.lastQueryNumber == queryNumber_) return false;  // met in another cell
    wrapper.lastQueryNumber = queryNumber_;
    return !shape.NoContactCertainty(wrapper.shape) && !wrapper.shape.NoContactCertainty(shape);
  }
  template <class Other, class Visit>
  void ContactIn(const Cell& cell, const Other& shape, const Visit& visit) {
    for (const uint32_t place : UnitsIn(cell))
      if (Touches(wrappers_[place], shape)) visit(wrappers_[place].unit);
  }
  template <class Other, class Predicate>
  const Wrapper* FindFirst(const Other& shape, const Predicate& predicate, int& searched) {
    const Wrapper* found = nullptr;
    ++queryNumber_;
    shape.Supercover(*this, [&](const Cell& cell) {
      if (found) return;
      ++searched;
      for (const uint32_t place : UnitsIn(cell))
        if (!found && Touches(wrappers_[place], shape) && predicate(wrappers_[place].unit)) found = &wrappers_[place];
    });
    return found;
  }
  template <class Predicate>
  const Wrapper* FindNearest(const Vector2& position, float within, const Predicate& predicate) const {
    const Wrapper* nearest = nullptr;
    float least = within * within;
    Circle(position, within).Supercover(*this, [&](const Cell& cell) {
      for (const uint32_t place : UnitsIn(cell)) {
        const float distance = wrappers_[place].shape.DistanceSquared(position);
        if (distance < least && predicate(wrappers_[place].unit)) least = distance, nearest = &wrappers_[place];
      }
    });
    return nearest;
  }

  std::vector<Units> cells_;  // column after column
  uint32_t queryNumber_ = 0;
  float averageUnitsPerCell_ = 0, averageCellsSearched_ = 0;
};

// Only grows, until it is cleared.
template <class T, class Shape = IConvex2D>
class StaticGrid2D : public GridBase2D<T, Shape> {
 public:
  using GridBase2D<T, Shape>::GridBase2D;

  // A unit may be added several times, and is found as often. One whose shape covers no cell is never found.
  void Add(T unit, Shape shape) {
    this->wrappers_.push_back({std::move(unit), std::move(shape)});
    this->PutIntoCells(static_cast<uint32_t>(this->wrappers_.size() - 1));
    ++this->count_;
  }
};

// Its units have keys, by which they move and leave.
template <class Key, class T, class Shape = IConvex2D>
class DynamicGrid2D : public GridBase2D<T, Shape> {
 public:
  using GridBase2D<T, Shape>::GridBase2D;

  bool Add(const Key& key, T unit, Shape shape) {  // false, and nothing changed, when there is one
    if (places_.Has(key)) return false;
    const auto place = static_cast<uint32_t>(free_.empty() ? this->wrappers_.size() : free_.back());
    if (free_.empty()) this->wrappers_.push_back({std::move(unit), std::move(shape)});
    else this->wrappers_[place] = {std::move(unit), std::move(shape)}, free_.pop_back();
    places_[key] = place;
    this->PutIntoCells(place);
    ++this->count_;
    return true;
  }
  bool Remove(const Key& key) {
    const uint32_t* place = places_.Find(key);
    if (!place) return false;
    TakeOutOfCells(*place);
    free_.push_back(*place);
    places_.Remove(key);
    --this->count_;
    return true;
  }
  bool Update(const Key& key, Shape newShape) {  // moves it; false when there is none
    const uint32_t* place = places_.Find(key);
    if (!place) return false;
    TakeOutOfCells(*place);
    this->wrappers_[*place].shape = std::move(newShape);
    this->PutIntoCells(*place);
    return true;
  }
  const T* Find(const Key& key) const {
    const uint32_t* place = places_.Find(key);
    return place ? &this->wrappers_[*place].unit : nullptr;
  }
  std::vector<T> All() const {
    std::vector<T> units;
    for (const auto& [key, place] : places_) units.push_back(this->wrappers_[place].unit);
    return units;
  }
  void Clear() {
    GridBase2D<T, Shape>::Clear();
    places_.Clear();
    free_.clear();
  }

 private:
  void TakeOutOfCells(uint32_t place) {
    this->wrappers_[place].shape.Supercover(*this, [&](const Cell& cell) { std::erase(this->UnitsIn(cell), place); });
  }
  engine::OrderedMap<Key, uint32_t> places_;  // in wrappers_
  std::vector<uint32_t> free_;
};

}  // namespace Varnel
