// What strangers may write into a record: every field gets this number, as near as its type comes to it, or one of
// these texts, in turn.
#pragma once

#include <limits>
#include <string>
#include <vector>

#include "engine/base/Text.h"
#include "engine/data/Wire.h"

struct Everywhere {
  int64_t number = 0;
  std::vector<std::string> texts;
  mutable size_t next = 0;

  template <class Record>
  Record Make() const {
    Record record{};
    next = 0;
    Fill(record);
    return record;
  }
  template <class T>
  void Fill(T&& field) const {
    using Field = std::remove_cvref_t<T>;
    if constexpr (std::same_as<Field, bool>) field = number != 0;
    else if constexpr (std::is_enum_v<Field>)
      field = static_cast<Field>(engine::SaturateTo<std::underlying_type_t<Field>>(number));
    else if constexpr (std::is_integral_v<Field>) field = engine::SaturateTo<Field>(number);
    else if constexpr (std::same_as<Field, std::string>) field = texts[next++ % texts.size()];
    else if constexpr (requires { field.selectedIndexes; })
      field.selectedIndexes = {engine::SaturateTo<int16_t>(number)};
    else if constexpr (requires { field.WireFields(); })
      std::apply([&](auto&&... each) { (Fill(each), ...); }, field.WireFields());
    else if constexpr (requires { field.value; }) Fill(field.value);  // Packed
  }
};
constexpr int64_t LEAST = std::numeric_limits<int64_t>::min(), GREATEST = std::numeric_limits<int64_t>::max();
