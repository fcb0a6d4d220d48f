// A list of records as the rules see it. Reading costs what a vector costs; every change goes through here, so that a
// list which is replicated or saved can tell others. A record changed in place is told by Dirty, one assigned with Set
// by itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

enum class ListOperation : uint8_t { Add, Clear, Insert, RemoveAt, Set, Dirty, RemoveFirst, RemoveLast, AddInitial };

template <class T>
class RecordList {
 public:
  RecordList() = default;
  RecordList(std::initializer_list<T> items) : items_(items) {}
  RecordList(const RecordList& other) : items_(other.items_) {}  // the entries, not the listeners
  virtual ~RecordList() = default;
  RecordList& operator=(const RecordList& other) {
    if (this != &other) Assign(other.items_);
    return *this;
  }

  int Count() const { return static_cast<int>(items_.size()); }
  bool Empty() const { return items_.empty(); }
  bool HasIndex(int index) const { return index >= 0 && index < Count(); }
  const T& operator[](int index) const { return items_[static_cast<size_t>(index)]; }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }
  const std::vector<T>& Items() const { return items_; }

  void Add(T item) {
    items_.push_back(std::move(item));
    Changed(ListOperation::Add, Count() - 1);
  }
  void Set(int index, T item) {
    items_[static_cast<size_t>(index)] = std::move(item);
    Changed(ListOperation::Set, index);
  }
  void Insert(int index, T item) {
    items_.insert(items_.begin() + index, std::move(item));
    Changed(ListOperation::Insert, index);
  }
  void RemoveAt(int index) {
    const ListOperation operation = index == 0             ? ListOperation::RemoveFirst
                                    : index == Count() - 1 ? ListOperation::RemoveLast
                                                           : ListOperation::RemoveAt;
    items_.erase(items_.begin() + index);
    Changed(operation, index);
  }
  void Clear() {
    items_.clear();
    Changed(ListOperation::Clear, -1);
  }
  // Says that an entry was changed in place.
  void Dirty(int index) { Changed(ListOperation::Dirty, index); }
  // Replaces everything: one clear, then the adds.
  void Assign(std::vector<T> items) {
    Clear();
    for (T& item : items) Add(std::move(item));
  }

 protected:
  // Called after each change, with the index it happened at. Subclasses that listen override it; SyncList has an event.
  virtual void Changed(ListOperation, int /*index*/) {}
  std::vector<T> items_;
};

}  // namespace engine
