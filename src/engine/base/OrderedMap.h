// A hash map that is walked in the order its keys were first added. Used wherever a walk's order can be seen: designer
// tables, totals of a character, anything two peers must agree on.
//
// Few entries are searched in a row, more through a hash index. Removing keeps the order of the rest and costs a pass
// over the entries. Pointers and iterators last until the next insertion or removal.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

template <class Key, class Value, class Hash = std::hash<Key>>
class OrderedMap {
 public:
  using Entry = std::pair<Key, Value>;  // don't change the key of an entry in place

  OrderedMap() = default;
  OrderedMap(std::initializer_list<Entry> entries) {
    for (const Entry& entry : entries) TryAdd(entry.first, entry.second);
  }

  size_t Count() const { return entries_.size(); }
  bool Empty() const { return entries_.empty(); }
  bool Has(const Key& key) const { return IndexOf(key) != NONE; }

  // The value under a key, or null.
  Value* Find(const Key& key) {
    const size_t at = IndexOf(key);
    return at == NONE ? nullptr : &entries_[at].second;
  }
  const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
  Value Get(const Key& key, Value otherwise = {}) const {
    const Value* value = Find(key);
    return value ? *value : otherwise;
  }

  // The value under a key, added with its default when missing.
  Value& operator[](const Key& key) {
    size_t at = IndexOf(key);
    if (at == NONE) at = Append(key, Value{});
    return entries_[at].second;
  }
  // Keeps what is there; tells whether it added.
  bool TryAdd(const Key& key, Value value) {
    if (Has(key)) return false;
    Append(key, std::move(value));
    return true;
  }
  bool Remove(const Key& key) {
    const size_t at = IndexOf(key);
    if (at == NONE) return false;
    entries_.erase(entries_.begin() + static_cast<ptrdiff_t>(at));
    BuildIndex();
    return true;
  }
  void Clear() {
    entries_.clear();
    index_.clear();
  }
  void Reserve(size_t count) { entries_.reserve(count); }

  auto begin() { return entries_.begin(); }
  auto end() { return entries_.end(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }
  bool operator==(const OrderedMap& other) const { return entries_ == other.entries_; }

 private:
  static constexpr size_t NONE = SIZE_MAX;
  static constexpr size_t SEARCHED_IN_A_ROW = 8;

  static size_t Mix(size_t hash) {  // std::hash of a number is the number itself
    hash *= 0x9E3779B97F4A7C15ull;
    return hash ^ (hash >> 32);
  }
  size_t IndexOf(const Key& key) const {
    if (index_.empty()) {
      for (size_t i = 0; i < entries_.size(); ++i)
        if (entries_[i].first == key) return i;
      return NONE;
    }
    for (size_t slot = Mix(Hash{}(key));; ++slot) {
      const uint32_t at = index_[slot & (index_.size() - 1)];
      if (at == 0) return NONE;
      if (entries_[at - 1].first == key) return at - 1;
    }
  }
  size_t Append(const Key& key, Value value) {
    entries_.emplace_back(key, std::move(value));
    if (entries_.size() * 2 > index_.size()) BuildIndex();
    else Link(entries_.size() - 1);
    return entries_.size() - 1;
  }
  void Link(size_t at) {
    size_t slot = Mix(Hash{}(entries_[at].first));
    while (index_[slot & (index_.size() - 1)] != 0) ++slot;
    index_[slot & (index_.size() - 1)] = static_cast<uint32_t>(at + 1);
  }
  void BuildIndex() {
    index_.clear();
    if (entries_.size() <= SEARCHED_IN_A_ROW) return;
    size_t slots = 32;
    while (slots < entries_.size() * 4) slots *= 2;
    index_.resize(slots);
    for (size_t i = 0; i < entries_.size(); ++i) Link(i);
  }

  std::vector<Entry> entries_;
  std::vector<uint32_t> index_;  // entry number + 1 by hash, 0 for free; empty while few
};

}  // namespace engine
