// A designer's list that a template and all its copies share, since a long one takes much of a character's memory. It
// may name assets, but no parts of the template: a Ref in it would lead all copies there.
#pragma once

#include <memory>
#include <vector>

#include "core/Names.h"
#include "engine/object/ValueType.h"

namespace Kalvora {

template <class T>
class SharedList {
 public:
  SharedList() = default;
  SharedList(std::vector<T> list) : list_(std::make_shared<const std::vector<T>>(std::move(list))) {}
  const std::vector<T>& operator*() const {
    static const std::vector<T> NOTHING;
    return list_ ? *list_ : NOTHING;
  }

 private:
  std::shared_ptr<const std::vector<T>> list_;
};

}  // namespace Kalvora

template <class T>
struct engine::ValueTraits<Kalvora::SharedList<T>> {
  using List = std::vector<T>;
  static constexpr std::string_view NAME = ValueTraits<List>::NAME;
  static bool Read(Kalvora::SharedList<T>& value, const Json& json, ValueReader& reader) {
    List read;
    if (!ValueTraits<List>::Read(read, json, reader)) return false;
    value = std::move(read);
    return true;
  }
};
