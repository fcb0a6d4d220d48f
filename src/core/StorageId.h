// Which storage, and which slot of it.
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class StorageType : uint8_t { None, Player, Guild, Building };

struct StorageId {
  StorageType storageType = StorageType::None;
  std::string storageOwnerId;

  bool operator==(const StorageId&) const = default;
  std::string GetId() const { return engine::Str(static_cast<int>(storageType), "_", storageOwnerId); }  // "2_15"
};

struct StorageItemId {
  StorageType storageType = StorageType::None;
  std::string storageOwnerId;
  int32_t indexOfData = -1;

  bool operator==(const StorageItemId&) const = default;
  std::string GetId() const {
    return engine::Str(static_cast<int>(storageType), "_", storageOwnerId, "_", indexOfData);
  }
};

}  // namespace Kalvora

template <>
struct std::hash<Kalvora::StorageId> {
  size_t operator()(const Kalvora::StorageId& id) const { return std::hash<std::string>{}(id.GetId()); }
};
template <>
struct std::hash<Kalvora::StorageItemId> {
  size_t operator()(const Kalvora::StorageItemId& id) const { return std::hash<std::string>{}(id.GetId()); }
};
