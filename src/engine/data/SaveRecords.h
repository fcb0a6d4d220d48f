// Save files: one graph of records with named members, in the published binary record format (MS-NRBF).
//
//   auto item = std::make_shared<SaveRecord>("Kalvora.CharacterItem");
//   item->Add("dataId", int32_t{7});
//   WriteSaveFile(path, *item);
//
// A member has the type it was written with: reading it as another type gives nothing, as does a missing one.
#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/OrderedMap.h"

namespace engine {

// A record inside another is never null once read: what was written as null comes back as monostate.
class SaveRecord;
using SaveRecordList = std::vector<std::shared_ptr<SaveRecord>>;
using SaveValue =
    std::variant<std::monostate, bool, uint8_t, int16_t, int32_t, int64_t, float, std::string,
                 std::shared_ptr<SaveRecord>, std::vector<int32_t>, OrderedMap<int32_t, int32_t>, SaveRecordList>;

class SaveRecord {
 public:
  explicit SaveRecord(std::string typeName, size_t members = 0) : typeName_(std::move(typeName)) {
    members_.Reserve(members);
  }

  const std::string& TypeName() const { return typeName_; }
  // The first of a name stays.
  void Add(const std::string& name, SaveValue value) { members_.TryAdd(name, std::move(value)); }
  const SaveValue* Find(std::string_view name) const { return members_.Find(std::string(name)); }
  // The member as exactly this type, or null. A missing text (null) reads as monostate.
  template <class T>
  const T* Get(std::string_view name) const {
    const SaveValue* value = Find(name);
    return value ? std::get_if<T>(value) : nullptr;
  }
  const OrderedMap<std::string, SaveValue>& Members() const { return members_; }

 private:
  std::string typeName_;
  OrderedMap<std::string, SaveValue> members_;
};

// A record met twice is written once and referred to. The library name is the one recorded for the game's own types.
std::vector<uint8_t> WriteSaveRecords(const SaveRecord& root, std::string_view libraryName = "Kalvora");

// Reads one graph; bytes after its end are ignored. Any type that a SaveValue can't hold, records that hold themselves,
// any cut or crafted input is refused with its reason: no type is ever made because a file names it.
std::expected<std::shared_ptr<SaveRecord>, std::string> ReadSaveRecords(std::span<const uint8_t> bytes);

bool WriteSaveFile(const std::filesystem::path& path, const SaveRecord& root);  // replaces the file whole
std::expected<std::shared_ptr<SaveRecord>, std::string> ReadSaveFile(const std::filesystem::path& path);

}  // namespace engine
