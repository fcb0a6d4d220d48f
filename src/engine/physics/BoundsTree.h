// Finds the boxes that touch a box or lie along a ray, among thousands that may move at any time.
//
// The tree is built as a whole and never repaired: what is added waits beside it in a short list, what moves widens the
// boxes above it. Tidy, called now and then, makes it tight again. That makes a move a few writes, which matters where
// a server puts a thousand hit boxes back in time for a single ray.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

template <class Item>
class BoundsTree {
 public:
  // The answer names the entry in the calls below.
  int32_t Add(const Bounds& bounds, Item item) {
    int32_t leaf;
    if (free_.empty()) {
      leaf = static_cast<int32_t>(leaves_.size());
      leaves_.emplace_back();
    } else {
      leaf = free_.back();
      free_.pop_back();
    }
    leaves_[Index(leaf)] = {ToBox(bounds), item, OutsideTree(fresh_.size())};
    fresh_.push_back(leaf);
    if (fresh_.size() > 64 + leaves_.size() / 4) Build();
    return leaf;
  }

  void Remove(int32_t leaf) {
    const int32_t node = leaves_[Index(leaf)].node;
    if (node >= 0) {
      nodes_[Index(node)].box = NOTHING;
      ++holes_;
    } else {
      const size_t place = Index(-1 - node);
      fresh_[place] = fresh_.back();
      leaves_[Index(fresh_[place])].node = OutsideTree(place);
      fresh_.pop_back();
    }
    leaves_[Index(leaf)].node = GONE;
    free_.push_back(leaf);
  }

  void Move(int32_t leaf, const Bounds& bounds) {
    Leaf& moved = leaves_[Index(leaf)];
    moved.box = ToBox(bounds);
    if (moved.node < 0) return;
    ++moves_;
    nodes_[Index(moved.node)].box = moved.box;
    for (int32_t at = nodes_[Index(moved.node)].parent; at >= 0; at = nodes_[Index(at)].parent)
      if (!nodes_[Index(at)].box.Include(moved.box)) break;
  }

  void Tidy() {
    const size_t count = leaves_.size() - free_.size();
    if (fresh_.size() > 16 + count / 64 || holes_ > 16 + count / 4 || moves_ > 16 * count) return Build();
    if (moves_ == refitAt_) return;
    refitAt_ = moves_;
    for (Node& node : nodes_)
      if (node.leaf < 0) node.box = NOTHING;
    for (size_t i = nodes_.size(); i-- > 1;) nodes_[Index(nodes_[i].parent)].box.Include(nodes_[i].box);
  }

  // Calls visit(item) for each whose box touches this one.
  template <class Visit>
  void ForTouching(const Bounds& bounds, Visit visit) const {
    const Box near{bounds.Min(), bounds.Max()};
    ForAll([&](const Box& box) { return box.Touches(near); }, visit);
  }

  // The same for each that a box of this half size meets on its way from the origin over way * reach, which visit may
  // shorten.
  template <class Visit>
  void ForAlong(const Vector3& origin, const Vector3& way, const Vector3& halfSize, const float& reach,
                Visit visit) const {
    // Beside a way that doesn't lead across it, a side is infinitely far; on one, it is "not a number", which limits
    // nothing.
    const auto divide = [](float value) { return value == 0 ? std::numeric_limits<float>::infinity() : 1 / value; };
    const Vector3 perWay{divide(way.x), divide(way.y), divide(way.z)};
    const auto isMet = [&](const Box& box) {
      float from = 0, to = reach;
      for (size_t i = 0; i < 3; ++i) {
        const float low = box.min[i] - halfSize[i] - origin[i], high = box.max[i] + halfSize[i] - origin[i];
        from = std::max(from, (way[i] < 0 ? high : low) * perWay[i]);
        to = std::min(to, (way[i] < 0 ? low : high) * perWay[i]);
      }
      return from <= to;
    };
    ForAll(isMet, visit);
  }

 private:
  struct Box {
    Vector3 min, max;
    bool Touches(const Box& o) const {
      return min.x <= o.max.x && max.x >= o.min.x && min.y <= o.max.y && max.y >= o.min.y && min.z <= o.max.z &&
             max.z >= o.min.z;
    }
    bool Include(const Box& o) {  // whether that made it larger
      bool grown = false;
      for (size_t i = 0; i < 3; ++i) {
        if (o.min[i] < min[i]) min[i] = o.min[i], grown = true;
        if (o.max[i] > max[i]) max[i] = o.max[i], grown = true;
      }
      return grown;
    }
  };
  static constexpr Box NOTHING{{1e30f, 1e30f, 1e30f}, {-1e30f, -1e30f, -1e30f}};
  // What isn't anywhere is never found, and keeps no others from being sorted.
  static Box ToBox(const Bounds& bounds) {
    return bounds.center.IsFinite() && bounds.size.IsFinite() ? Box{bounds.Min(), bounds.Max()} : NOTHING;
  }
  struct Leaf {
    Box box;
    Item item{};
    int32_t node = 0;  // in the tree, or -1 - its place among the fresh ones
  };
  // Children follow their parent; the first stands right behind it.
  struct Node {
    Box box;
    int32_t parent;
    int32_t next;       // the node after everything below this one
    int32_t leaf = -1;  // for those without children
  };
  static constexpr int32_t GONE = INT32_MIN;
  static constexpr size_t Index(int32_t i) { return static_cast<size_t>(i); }
  static constexpr int32_t OutsideTree(size_t place) { return -1 - static_cast<int32_t>(place); }

  template <class Fits, class Visit>
  void ForAll(Fits fits, Visit visit) const {
    for (const int32_t leaf : fresh_)
      if (fits(leaves_[Index(leaf)].box)) visit(leaves_[Index(leaf)].item);
    const auto end = static_cast<int32_t>(nodes_.size());
    for (int32_t i = 0; i < end;) {
      const Node& node = nodes_[Index(i)];
      const bool isWanted = fits(node.box);
      if (isWanted && node.leaf >= 0) visit(leaves_[Index(node.leaf)].item);
      i = isWanted ? i + 1 : node.next;
    }
  }

  void Build() {
    std::vector<int32_t> all;
    all.reserve(leaves_.size());
    for (size_t i = 0; i < leaves_.size(); ++i)
      if (leaves_[i].node != GONE) all.push_back(static_cast<int32_t>(i));
    nodes_.clear();
    fresh_.clear();
    holes_ = moves_ = refitAt_ = 0;
    if (!all.empty()) BuildBelow(-1, all.data(), all.data() + all.size());
  }

  void BuildBelow(int32_t parent, int32_t* begin, int32_t* end) {
    const int32_t self = static_cast<int32_t>(nodes_.size());
    nodes_.push_back({NOTHING, parent, 0});
    if (end - begin == 1) {
      Leaf& leaf = leaves_[Index(*begin)];
      leaf.node = self;
      nodes_.back() = {leaf.box, parent, self + 1, *begin};
      return;
    }
    Box box = NOTHING, middles = NOTHING;
    for (const int32_t* i = begin; i != end; ++i) {
      const Box& each = leaves_[Index(*i)].box;
      box.Include(each);
      const Vector3 middle = each.min + each.max;
      middles.Include({middle, middle});
    }
    const Vector3 spread = middles.max - middles.min;
    const size_t axis = spread.x >= spread.y && spread.x >= spread.z ? 0 : spread.y >= spread.z ? 1 : 2;
    int32_t* half = begin + (end - begin) / 2;
    std::nth_element(begin, half, end, [&](int32_t a, int32_t b) {
      const Box &first = leaves_[Index(a)].box, &second = leaves_[Index(b)].box;
      return first.min[axis] + first.max[axis] < second.min[axis] + second.max[axis];
    });
    BuildBelow(self, begin, half);
    BuildBelow(self, half, end);
    nodes_[Index(self)].box = box;
    nodes_[Index(self)].next = static_cast<int32_t>(nodes_.size());
  }

  std::vector<Leaf> leaves_;
  std::vector<Node> nodes_;
  std::vector<int32_t> fresh_, free_;
  size_t holes_ = 0, moves_ = 0, refitAt_ = 0;
};

}  // namespace engine
