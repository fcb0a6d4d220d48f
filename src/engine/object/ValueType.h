// What can be done with a designer's value without knowing its C++ type: read it from a file, copy it.
//
// Known are numbers, bool, text, enums (by name), vectors, rotations (as Euler angles), colours ("#rrggbb" or numbers),
// references to objects, components, templates and assets, records that describe themselves, events, conditions, and
// std::vector and std::optional of all these. A new kind of value specialises ValueTraits.
#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Math.h"
#include "engine/data/Json.h"
#include "engine/object/EnumNames.h"
#include "engine/object/Event.h"
#include "engine/object/Layers.h"
#include "engine/object/Object.h"

namespace engine {

struct ValueType;
struct ClassInfo;
template <class T>
const ClassInfo& ClassOf();

// Where values are read from. Names every problem with its file and line; what can't be read keeps its default.
class ValueReader {
 public:
  virtual ~ValueReader() = default;
  // The object that a text names: "items/Sword" an asset or template, "#Door/Handle" an object of the same file. Null,
  // with the problem named, when there is none. fits picks what is wanted of it: the object itself or one of its
  // components.
  virtual Object* ReadReference(const Json& json, Object* (*fits)(Object&), std::string_view wanted) = 0;
  virtual void Problem(const Json& at, std::string_view reason) = 0;
  virtual std::string Place(const Json& /*at*/) const { return {}; }  // "items/Sword.json:3: Item.title: "
  virtual std::optional<Color> FindColor(std::string_view text);      // "#ff8000", "red"

  // "expected a whole number, found "ten""
  bool Mismatch(const Json& at, std::string_view wanted);
};

// Where a reference leads after the tree it is in was copied: to the copy, if it stayed inside, else where it did.
Object* CopyOf(Object* original);

struct ValueType {
  std::string_view name;  // for people: "a whole number"
  // False, with the problem named, leaves the value unchanged.
  bool (*read)(void* value, const Json& json, ValueReader& reader);
  void (*copy)(void* to, const void* from);  // deep; references are followed into the copied tree
  bool plain;                                // its bytes may be copied as they are
};

// ---------------------------------------------------------------- the traits

template <class T>
struct ValueTraits;  // NAME, Read, maybe Copy. Undefined for a struct of yours? Give it a public Describe.

template <class Traits, class T>
concept CopiesItself = requires(T& to, const T& from) { Traits::Copy(to, from); };

template <class T>
const ValueType& TypeOf() {
  using Traits = ValueTraits<T>;
  static const ValueType type{Traits::NAME,
                              [](void* value, const Json& json, ValueReader& reader) {
                                return Traits::Read(*static_cast<T*>(value), json, reader);
                              },
                              [](void* to, const void* from) {
                                if constexpr (CopiesItself<Traits, T>)
                                  Traits::Copy(*static_cast<T*>(to), *static_cast<const T*>(from));
                                else *static_cast<T*>(to) = *static_cast<const T*>(from);
                              },
                              std::is_trivially_copyable_v<T> && !CopiesItself<Traits, T>};
  return type;
}

bool ReadInteger(const Json& json, int64_t min, int64_t max, int64_t& value, ValueReader& reader);
bool ReadNumber(const Json& json, double& value, ValueReader& reader);
bool ReadNumbers(const Json& json, float* values, size_t count, ValueReader& reader);  // [1, 2, 3]

template <std::integral T>
struct ValueTraits<T> {
  static constexpr std::string_view NAME = "a whole number";
  static bool Read(T& value, const Json& json, ValueReader& reader) {
    int64_t read;
    constexpr int64_t most = sizeof(T) == 8 ? INT64_MAX : static_cast<int64_t>(std::numeric_limits<T>::max());
    if (!ReadInteger(json, static_cast<int64_t>(std::numeric_limits<T>::min()), most, read, reader)) return false;
    value = static_cast<T>(read);
    return true;
  }
};

template <>
struct ValueTraits<bool> {
  static constexpr std::string_view NAME = "true or false";
  static bool Read(bool& value, const Json& json, ValueReader& reader);
};

template <std::floating_point T>
struct ValueTraits<T> {
  static constexpr std::string_view NAME = "a number";
  static bool Read(T& value, const Json& json, ValueReader& reader) {
    double read;
    if (!ReadNumber(json, read, reader)) return false;
    value = static_cast<T>(read);
    return true;
  }
};

template <>
struct ValueTraits<std::string> {
  static constexpr std::string_view NAME = "a text";
  static bool Read(std::string& value, const Json& json, ValueReader& reader);
};

template <class E>
  requires std::is_enum_v<E>
struct ValueTraits<E> {
  static constexpr std::string_view NAME = "one of its names";
  static bool Read(E& value, const Json& json, ValueReader& reader) {
    if (const std::string* name = json.AsText())
      if (const auto read = EnumFromName<E>(*name)) return value = *read, true;
    return reader.Mismatch(json, "one of " + EnumNameList<E>()), false;
  }
};

// Vectors are lists of numbers.
template <class V, size_t N>
struct FloatsTraits {
  static constexpr std::string_view NAME = "a list of numbers";
  static bool Read(V& value, const Json& json, ValueReader& reader) {
    float numbers[N];
    if (!ReadNumbers(json, numbers, N, reader)) return false;
    std::memcpy(&value, numbers, sizeof numbers);
    return true;
  }
};
template <>
struct ValueTraits<Vector2> : FloatsTraits<Vector2, 2> {};
template <>
struct ValueTraits<Vector3> : FloatsTraits<Vector3, 3> {
  static bool Read(Vector3& value, const Json& json, ValueReader& reader) {  // two numbers: in the plane, z 0
    if (!json.AsArray() || json.AsArray()->size() != 2) return FloatsTraits::Read(value, json, reader);
    float numbers[2];
    return ReadNumbers(json, numbers, 2, reader) && (value = {numbers[0], numbers[1]}, true);
  }
};
template <>
struct ValueTraits<Vector4> : FloatsTraits<Vector4, 4> {};
template <>
struct ValueTraits<Rect> : FloatsTraits<Rect, 4> {};

template <>
struct ValueTraits<Vector2Int> {
  static constexpr std::string_view NAME = "two whole numbers";
  static bool Read(Vector2Int& value, const Json& json, ValueReader& reader);
};
template <>
struct ValueTraits<Vector3Int> {
  static constexpr std::string_view NAME = "three whole numbers";
  static bool Read(Vector3Int& value, const Json& json, ValueReader& reader);
};
template <>
struct ValueTraits<Quaternion> {
  static constexpr std::string_view NAME = "three angles";
  static bool Read(Quaternion& value, const Json& json, ValueReader& reader);
};
template <>
struct ValueTraits<Color> {
  static constexpr std::string_view NAME = "a colour";
  static bool Read(Color& value, const Json& json, ValueReader& reader);
};

// The names of layers: ["Character", "Building"]; or all but some: ["!Water"].
template <>
struct ValueTraits<LayerMask> {
  static constexpr std::string_view NAME = "a list of layers";
  static bool Read(LayerMask& value, const Json& json, ValueReader& reader);
};

// ---------------------------------------------------------------- references

// What T* stands for on an object: the object itself, or its first component of that kind.
template <class T>
Object* PickAs(Object& object);

template <class T>
struct ValueTraits<Ref<T>> {
  static constexpr std::string_view NAME = "a reference";
  static bool Read(Ref<T>& value, const Json& json, ValueReader& reader) {
    if (json.IsNull()) return value = nullptr, true;
    Object* object = reader.ReadReference(json, &PickAs<T>, typeid(T).name());
    if (!object) return false;
    value = dynamic_cast<T*>(object);
    return true;
  }
  static void Copy(Ref<T>& to, const Ref<T>& from) { to = dynamic_cast<T*>(CopyOf(dynamic_cast<Object*>(from.Get()))); }
};

// Assets and templates last as long as their App, so data points at them. For a "#Part" of the same file take a Ref.
class Asset;
template <class T>
struct ValueTraits<T*> {
  static constexpr std::string_view NAME = "an asset";
  static bool Read(T*& value, const Json& json, ValueReader& reader) {
    if (json.IsNull()) return value = nullptr, true;
    Object* object = reader.ReadReference(json, &PickAs<T>, typeid(T).name());
    if (!object) return false;
    value = dynamic_cast<T*>(object);
    return true;
  }
};

// ---------------------------------------------------------------- lists, records, events

template <class T>
struct ValueTraits<std::vector<T>> {
  static constexpr std::string_view NAME = "a list";
  static bool Read(std::vector<T>& value, const Json& json, ValueReader& reader) {
    const Json::Array* array = json.AsArray();
    if (!array) return reader.Mismatch(json, NAME);
    std::vector<T> read;
    read.reserve(array->size());
    for (const Json& element : *array) {
      T item{};
      if (ValueTraits<T>::Read(item, element, reader)) read.push_back(std::move(item));  // a bad element is left out
    }
    value = std::move(read);
    return true;
  }
  static void Copy(std::vector<T>& to, const std::vector<T>& from) {
    to.clear();
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i) {
      if constexpr (std::same_as<T, bool>) to[i] = from[i];
      else TypeOf<T>().copy(&to[i], &from[i]);
    }
  }
};

// For lists and values that may be absent: an empty list is something else than none.
template <class T>
struct ValueTraits<std::optional<T>> {
  static constexpr std::string_view NAME = ValueTraits<T>::NAME;
  static bool Read(std::optional<T>& value, const Json& json, ValueReader& reader) {
    if (json.IsNull()) return value.reset(), true;
    T read{};
    if (!ValueTraits<T>::Read(read, json, reader)) return false;
    value = std::move(read);
    return true;
  }
  static void Copy(std::optional<T>& to, const std::optional<T>& from) {
    if (!from) return to.reset();
    to.emplace();
    TypeOf<T>().copy(&*to, &*from);
  }
};

bool ReadRecord(void* record, const ClassInfo& info, const Json& json, ValueReader& reader);
void CopyRecord(void* to, const void* from, const ClassInfo& info);

// A record is a struct that describes its fields, as a class does.
template <class T>
concept DescribedRecord = !std::derived_from<T, Object> && std::is_class_v<T> && requires { &T::Describe; };

template <DescribedRecord T>
struct ValueTraits<T> {
  static constexpr std::string_view NAME = "a record";
  static bool Read(T& value, const Json& json, ValueReader& reader) {
    return ReadRecord(&value, ClassOf<T>(), json, reader);
  }
  static void Copy(T& to, const T& from) {
    to = from;  // members without a description too
    CopyRecord(&to, &from, ClassOf<T>());
  }
};

// A record with an identity: a copy gets one of its own.
template <class T>
struct ValueTraits<std::shared_ptr<T>> {
  static constexpr std::string_view NAME = ValueTraits<T>::NAME;
  static bool Read(std::shared_ptr<T>& value, const Json& json, ValueReader& reader) {
    if (json.IsNull()) return value = nullptr, true;
    auto read = std::make_shared<T>();
    if (!ValueTraits<T>::Read(*read, json, reader)) return false;
    value = std::move(read);
    return true;
  }
  static void Copy(std::shared_ptr<T>& to, const std::shared_ptr<T>& from) {
    to = from ? std::make_shared<T>() : nullptr;
    if (to) TypeOf<T>().copy(to.get(), from.get());
  }
};

bool ReadFileCalls(std::vector<FileCall>& calls, const Json& json, ValueReader& reader);
std::vector<FileCall> CopyFileCalls(std::vector<FileCall> calls);

template <class... Args>
struct ValueTraits<Event<Args...>> {
  static constexpr std::string_view NAME = "calls";
  static bool Read(Event<Args...>& value, const Json& json, ValueReader& reader) {
    std::vector<FileCall> calls;
    if (!ReadFileCalls(calls, json, reader)) return false;
    value.SetFileCalls(std::move(calls));
    return true;
  }
  static void Copy(Event<Args...>& to, const Event<Args...>& from) { to.SetFileCalls(CopyFileCalls(from.FileCalls())); }
};

template <class... Args>
struct ValueTraits<Condition<Args...>> {
  static constexpr std::string_view NAME = "calls";
  static bool Read(Condition<Args...>& value, const Json& json, ValueReader& reader) {
    return ReadFileCalls(value.calls, json, reader);
  }
  static void Copy(Condition<Args...>& to, const Condition<Args...>& from) { to.calls = CopyFileCalls(from.calls); }
};

}  // namespace engine
