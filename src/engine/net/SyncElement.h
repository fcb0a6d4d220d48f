// What replicated fields and lists have in common: a member of a NetworkBehaviour whose value is kept the same on all
// programs.
#pragma once

#include <cstdint>

#include "engine/data/Bytes.h"

namespace engine {

class NetworkBehaviour;
class NetworkObject;

class SyncElement {
 public:
  explicit SyncElement(NetworkBehaviour& owner);
  SyncElement(const SyncElement&) = delete;
  virtual ~SyncElement() = default;

 protected:
  friend class NetworkObject;
  friend class ReplicatedObjects;

  // From the spawn to the end of the object: changes are told and sent. Before, values are only stored.
  bool IsSetUp() const { return object_ != nullptr; }

  virtual void WriteValue(ByteWriter& writer) const = 0;  // all of it
  virtual bool ReadValue(ByteReader& reader) = 0;  // stored without raising events; returns whether it has changed
  virtual void Tell(bool isInitial) = 0;
  virtual bool IsOwnerOnly() const = 0;
  virtual bool IsInSpawnData() const { return true; }
  virtual class SyncFieldBase* AsField() { return nullptr; }  // or else it is a list

  NetworkObject* object_ = nullptr;
  uint16_t index_ = 0;  // among the object's elements, the same on every peer
};

}  // namespace engine
