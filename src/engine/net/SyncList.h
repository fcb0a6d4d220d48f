// A replicated list: the server changes it, and all clients that see the object get each change in order. To the rules
// it is a RecordList like any other.
//
//   engine::SyncList<std::shared_ptr<CharacterItem>> nonEquipItems{*this, {.ownerOnly = true}};
//   engine::SyncList<std::shared_ptr<CharacterItem>> equipItems{*this, &Hero::OnEquipItemsOperation};
//
//   virtual void OnEquipItemsOperation(ListOperation operation, int index);
//
// Each change is told after it happened, on the server inside the call. A list that arrives with its object, or is
// filled before the spawn, is told once: AddInitial with the index of its last entry, all entries up to it being new.
// Of a changed entry only what differs travels.
#pragma once

#include "engine/data/RecordList.h"
#include "engine/data/Wire.h"
#include "engine/net/ListDeltaCodec.h"
#include "engine/net/SyncElement.h"
#include "engine/object/Event.h"

namespace engine {

struct SyncListOptions {
  bool ownerOnly = false;  // sent to no other client
};

// What a list is without its entries' type.
class SyncListBase : public SyncElement {
 public:
  SyncListBase(NetworkBehaviour& owner, const SyncListOptions& options) : SyncElement(owner), options(options) {}

  SyncListOptions options;
  Event<ListOperation, int> onOperation;

 protected:
  void Publish(ListOperation operation, int index);
  bool IsOwnerOnly() const override { return options.ownerOnly; }

  virtual void WriteOperation(ByteWriter& writer, ListOperation operation, int index) const = 0;
  // False: it doesn't fit the list.
  virtual bool ReadOperation(ByteReader& reader, ListOperation operation, int index) = 0;

  mutable ListDeltaCodec known_;  // by the other programs; at a client, by itself

 private:
  friend class ReplicatedObjects;
  void ReadChange(ByteReader& reader);
};

template <class T>
class SyncList : public RecordList<T>, public SyncListBase {
 public:
  explicit SyncList(NetworkBehaviour& owner, const SyncListOptions& options = {}) : SyncListBase(owner, options) {}
  // Its owner's own method is called for each change, before all other listeners.
  template <class Owner, class Base>
  SyncList(Owner& owner, void (Base::*hook)(ListOperation operation, int index), const SyncListOptions& options = {})
      : SyncListBase(owner, options) {
    onOperation.Add(&owner, hook);
  }
  SyncList& operator=(const RecordList<T>& other) {  // one clear, then the adds
    RecordList<T>::operator=(other);
    return *this;
  }

 protected:
  // What Set and Dirty send of an entry that the others have already. A list may send less than the whole; the reader
  // then changes its own entry.
  virtual void WriteEntryChange(ByteWriter& writer, const T& entry) const { WriteWire(writer, entry); }
  virtual void ReadEntryChange(ByteReader& reader, T& entry) { ReadWire(reader, entry); }

 private:
  using RecordList<T>::items_;

  void Changed(ListOperation operation, int index) override {
    known_.Follow(operation, index);
    Publish(operation, index);
  }

  void WriteValue(ByteWriter& writer) const override {
    writer.Write(static_cast<int32_t>(items_.size()));
    for (int i = 0; i < this->Count(); ++i) {
      const size_t start = writer.Size();
      WriteWire(writer, (*this)[i]);
      known_.Shown(i, writer.Bytes().subspan(start));
    }
  }
  bool ReadValue(ByteReader& reader) override {
    std::vector<T> items;
    ListDeltaCodec known;
    for (int32_t left = reader.ReadCount(); left > 0 && !reader.Failed(); --left) {
      const std::span<const uint8_t> rest = ByteReader(reader).ReadBytes(reader.Left());
      ReadWire(reader, items.emplace_back());
      known.Learn(static_cast<int>(items.size()) - 1, rest.first(rest.size() - reader.Left()));
    }
    if (reader.Failed()) return false;
    items_ = std::move(items);
    known_ = std::move(known);
    return true;
  }
  void Tell(bool) override {
    if (!items_.empty()) onOperation.Raise(ListOperation::AddInitial, this->Count() - 1);
  }

  void WriteOperation(ByteWriter& writer, ListOperation operation, int index) const override {
    switch (operation) {
      case ListOperation::Add:
      case ListOperation::Insert:
        return WriteWire(writer, (*this)[index]);
      case ListOperation::Set:
      case ListOperation::Dirty: {
        ByteWriter entry;
        WriteEntryChange(entry, (*this)[index]);
        return known_.WriteChange(writer, index, entry.Bytes());
      }
      default:
        return;
    }
  }
  bool ReadOperation(ByteReader& reader, ListOperation operation, int index) override {
    const bool isNew = operation == ListOperation::Add || operation == ListOperation::Insert;
    if (operation != ListOperation::Clear && (index < 0 || index >= this->Count() + (isNew ? 1 : 0))) return false;
    known_.Follow(operation, index);
    if (operation == ListOperation::Clear) return items_.clear(), true;
    const auto place = items_.begin() + index;
    if (isNew || operation == ListOperation::Set || operation == ListOperation::Dirty) {
      T entry = isNew ? T{} : *place;
      ByteReader changed = isNew ? reader : ByteReader(known_.ReadChange(reader, index));
      if (isNew) ReadWire(changed, entry);
      else ReadEntryChange(changed, entry);
      if (reader.Failed() || changed.Failed()) return false;
      if (isNew) items_.insert(place, std::move(entry));
      else *place = std::move(entry);
    } else {
      items_.erase(place);
    }
    return true;
  }
};

}  // namespace engine
