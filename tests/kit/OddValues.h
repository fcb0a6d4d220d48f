// Records as an attacker may fill them: each number field gets `number`, cut to the field's range, and the text fields
// get `texts` in turn.
#pragma once

#include <limits>
#include <string>
#include <vector>

#include "engine/base/Text.h"
#include "engine/data/Wire.h"
#include "engine/net/Messages.h"

// Calls `visit` with each plain field of a network record: numbers, flags, texts, lists of places.
template <class T, class Visit>
void ForEachField(T&& field, const Visit& visit) {
  using Field = std::remove_cvref_t<T>;
  if constexpr (std::is_arithmetic_v<Field> || std::is_enum_v<Field> || std::same_as<Field, std::string>) visit(field);
  else if constexpr (requires { field.selectedIndexes; }) visit(field.selectedIndexes);
  else if constexpr (requires { field.WireFields(); })
    std::apply([&](auto&&... each) { (ForEachField(each, visit), ...); }, field.WireFields());
  else if constexpr (requires { field.value; }) ForEachField(field.value, visit);  // Packed
}

// A request with untyped records. Code that tries every request uses this type, and so is compiled only once.
using AnyRequest = engine::Request<engine::PayloadWriter, engine::EmptyMessage>;

struct Everywhere {
  int64_t number = 0;
  std::vector<std::string> texts;

  template <class Record>
  Record Make() const {
    Record record{};
    size_t next = 0;
    ForEachField(record, [&](auto& field) {
      using Field = std::remove_cvref_t<decltype(field)>;
      if constexpr (std::same_as<Field, std::string>) field = texts[next++ % texts.size()];
      else if constexpr (std::same_as<Field, std::vector<int16_t>>) field = {engine::SaturateTo<int16_t>(number)};
      else Set(field, number);
    });
    return record;
  }
  template <class Record>
  engine::PayloadWriter Written() const {
    engine::ByteWriter writer;
    engine::WriteWire(writer, Make<Record>());
    return Raw(writer.Take());
  }
  static engine::PayloadWriter Raw(std::vector<uint8_t> bytes) {
    return [bytes = std::move(bytes)](engine::ByteWriter& writer) { writer.WriteBytes(bytes); };
  }
  // Cuts the number to the range of the field's type.
  template <class Field>
  static void Set(Field& field, int64_t number) {
    if constexpr (std::same_as<Field, bool>) field = number != 0;
    else if constexpr (std::is_enum_v<Field>)
      field = static_cast<Field>(engine::SaturateTo<std::underlying_type_t<Field>>(number));
    else if constexpr (std::is_integral_v<Field>) field = engine::SaturateTo<Field>(number);
  }
};
constexpr int64_t MIN_INT64 = std::numeric_limits<int64_t>::min(), MAX_INT64 = std::numeric_limits<int64_t>::max();
