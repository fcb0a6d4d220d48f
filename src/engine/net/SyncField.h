// A replicated value: the server sets it, and all clients that see the object get it.
//
//   class DoorEntity : public engine::Described<DoorEntity, BuildingEntity> {
//     virtual void OnIsOpenChange(bool isInitial, const bool& isOpen);
//     engine::SyncField<bool> isOpen{*this, &DoorEntity::OnIsOpenChange};
//     engine::SyncField<uint8_t> pitch{*this, {.ownerWrites = true}};
//
//   isOpen.Set(true);
//
// Options may be given with the field or set in OnSetup, the same on every peer. An equal value is no change. Handlers
// run on the program that writes, inside Set, and on the others when the value arrives; with isInitial once when the
// object is set up. What is written before the spawn is part of the object from the start and tells nobody. A client
// may write a field that isn't its own to write: the value stays with it.
#pragma once

#include "engine/data/Wire.h"
#include "engine/net/SyncElement.h"
#include "engine/net/transports/Transport.h"
#include "engine/object/Event.h"

namespace engine {

struct SyncOptions {
  // Sequenced and unreliable values may skip steps on the way, never go back, and always end at the last one.
  Delivery delivery = Delivery::Sequenced;
  uint8_t channel = 0;
  float sendInterval = 0.1f;     // seconds; changes in between travel as one
  bool ownerOnly = false;        // sent to no other client
  bool ownerWrites = false;      // the owner's program sets it, and the server passes it on to the others
  bool inSpawnData = true;       // or else it follows right behind, when all objects spawned together stand
  bool everyAssignment = false;  // an equal value counts as a change too
};

// What a field is without its type.
class SyncFieldBase : public SyncElement {
 public:
  SyncFieldBase(NetworkBehaviour& owner, const SyncOptions& options) : SyncElement(owner), options(options) {}

  SyncOptions options;

  // Sends changes at the end of this frame, whatever the interval.
  void SendNow();

 protected:
  friend class ReplicatedObjects;
  void MarkChanged();
  bool IsOwnerOnly() const override { return options.ownerOnly; }
  bool IsInSpawnData() const override { return options.inSpawnData; }
  SyncFieldBase* AsField() override { return this; }

 private:
  enum class State : uint8_t {
    Sent,
    Changed,
    Settling,  // sent unreliably; when it stays as it is, it is sent once more, reliably
  };
  State state_ = State::Sent;
  bool waits_ = false;  // in its object's list of fields to send
  bool writtenByOwner_ = false;
  uint32_t tick_ = 0;  // of the value held, as its sender counts: a late packet never brings an older one back
  double sentAt_ = -1e9;
};

template <class T>
class SyncField : public SyncFieldBase {
 public:
  explicit SyncField(NetworkBehaviour& owner, const SyncOptions& options = {}) : SyncFieldBase(owner, options) {}
  SyncField(NetworkBehaviour& owner, T value, const SyncOptions& options = {})
      : SyncFieldBase(owner, options), value_(std::move(value)) {}
  // Its owner's own method is called for each change, before all other listeners.
  template <class Owner, class Base>
  SyncField(Owner& owner, void (Base::*hook)(bool isInitial, const T& value), const SyncOptions& options = {})
      : SyncFieldBase(owner, options) {
    onChange.Add(&owner, hook);
  }

  const T& Get() const { return value_; }
  void Set(T value) {
    if (IsNoChange(value)) return;
    value_ = std::move(value);
    if (!IsSetUp()) return;
    MarkChanged();
    onChange.Raise(false, value_);
  }

  Event<bool, const T&> onChange;  // isInitial, value

 private:
  bool IsNoChange(const T& value) const {
    if constexpr (requires { value == value_; }) return !options.everyAssignment && value == value_;
    else return false;
  }
  void WriteValue(ByteWriter& writer) const override { WriteWire(writer, value_); }
  bool ReadValue(ByteReader& reader) override {
    T value{};
    ReadWire(reader, value);
    if (reader.Failed() || IsNoChange(value)) return false;
    value_ = std::move(value);
    return true;
  }
  void Tell(bool isInitial) override { onChange.Raise(isInitial, value_); }

  T value_{};
};

}  // namespace engine
