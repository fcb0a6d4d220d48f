// Common response records, and the encoding of records in which one field decides whether others follow.
#pragma once

#include "core/Names.h"
#include "engine/data/Wire.h"

namespace Kalvora {

using engine::Packed;
using engine::WireTie;

// A code for the player; NONE: success.
struct ResponseMessage {
  UITextKeys message{};
  auto WireFields() { return WireTie(Packed(message)); }
};

// A record that hands its fields over step by step, so that it can look at those it has already read:
//
//   struct ResponseCashShopBuyMessage : ResponseMessage, InSteps {
//     int32_t dataId = 0;
//     void WireSteps(auto&& fields) {
//       fields(Packed(message));
//       if (message == UITextKeys::NONE) fields(dataId);
//     }
//   };
struct InSteps {
  template <class Record>
  void Serialize(this const Record& record, engine::ByteWriter& writer) {
    const_cast<Record&>(record).WireSteps([&](const auto&... field) { (engine::WriteWire(writer, field), ...); });
  }
  template <class Record>
  void Deserialize(this Record& record, engine::ByteReader& reader) {
    record.WireSteps([&](auto&&... field) { (engine::ReadWire(reader, field), ...); });
  }
};

// Many numbers that are small most of the time.
struct PackedList {
  explicit PackedList(std::vector<int32_t>& list) : list(list) {}
  std::vector<int32_t>& list;
  void Serialize(engine::ByteWriter& writer) const;  // int32 count, then a packed int each
  void Deserialize(engine::ByteReader& reader) const;
};

}  // namespace Kalvora
