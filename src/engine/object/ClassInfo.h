// What the program knows of a class while it runs, written once, by the class itself. Files, copies of templates,
// hooks, calls by name and remote calls all read this one list.
//
//   // DoorEntity.h
//   class DoorEntity : public engine::Described<DoorEntity, BuildingEntity> {
//    public:
//     static void Describe(engine::ClassBuilder<DoorEntity>& door);
//     int32_t maxHp = 100;
//
//   // DoorEntity.cpp
//   static const engine::Register<DoorEntity> registered;       files can name it from now on; no other class may have its name
//
//   void DoorEntity::Describe(engine::ClassBuilder<DoorEntity>& door) {
//     door.Fields<&DoorEntity::maxHp, &DoorEntity::lockable>()
//         .Methods<&DoorEntity::Open>()
//         .Receives<&DoorEntity::ServerOpenDoor>(To::Server, From::OwnerClient);
//   }
//
// A plain record (no Object) describes itself the same way, always in public, and needs neither Described nor Register.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <vector>

#include "engine/base/Text.h"
#include "engine/data/Wire.h"
#include "engine/object/Object.h"
#include "engine/object/ValueType.h"

namespace engine {

struct FieldInfo {
  std::string_view name;
  const ValueType* type;
  void* (*at)(void* self);  // self: the Object, or the record
};

// A method that files and animation clips call by name.
struct MethodInfo {
  std::string_view name;
  const std::type_info* arguments;  // std::tuple<...>* of the decayed parameter types
  const ValueType* only;            // the type of the parameter, when there is just one
  size_t onlySize;
  bool (*call)(Object& self, void* const* arguments);  // what a bool method answers; others answer true
  bool (*callWith)(Object& self, const Json& argument, ValueReader& reader);  // with one argument from a file
};

// Where a remote call runs, and which program may send it: the server may send whatever an owner may.
enum class To : uint8_t { Server, All, One };  // All: the server and all clients that see the object
enum class From : uint8_t { Server, OwnerClient };
enum class Delivery : uint8_t;

struct RemoteCallOptions {
  int channel = 0;
  Delivery delivery{};  // reliable, in order
};

// A method that another program can call (net/RemoteCall.h).
struct RemoteCallInfo {
  std::string_view name;
  To to;
  From from;
  RemoteCallOptions options;
  bool (*receive)(Object& self, ByteReader& reader);  // false when the bytes don't fit; nothing was called then
  bool (*fits)(ByteReader& reader);
  uint32_t index;  // in its class's list, the same on every peer
};

struct ClassInfo {
  ClassInfo(std::string_view name, const std::type_info& type, void (*describe)(ClassInfo& made));
  ~ClassInfo();
  ClassInfo(const ClassInfo&) = delete;

  std::string_view name;  // without namespace
  const std::type_info* type;
  const ClassInfo* base = nullptr;
  std::vector<FieldInfo> fields;  // of the class itself, in the order described
  std::vector<MethodInfo> methods;
  std::vector<RemoteCallInfo> remoteCalls;        // its bases' first
  std::vector<const ClassInfo& (*)()> needs;      // components that must stand beside this one
  std::unique_ptr<Object> (*create)() = nullptr;  // null for abstract classes and records
  uint8_t frameCalls = 0;                         // which of the frequent calls it has (Component.h)
  uint8_t ownCalls = 0;                           // the same of those that its base has added, with OwnCallsOf<T>()

  bool Is(const ClassInfo& other) const;                      // that class or one derived from it
  const FieldInfo* FindField(std::string_view name) const;    // bases included
  const MethodInfo* FindMethod(std::string_view name) const;  // the most derived first
  const RemoteCallInfo* FindRemoteCall(std::string_view name) const;

  // ---- for its description
  void SetBase(const ClassInfo& other);
  void Add(const FieldInfo& field);
  void Add(const MethodInfo& method);
  void Add(const RemoteCallInfo& call);  // gives it its index
  void AddNeeded(const ClassInfo& (*other)());
};

// The class with this name, or null. Only registered classes are known.
const ClassInfo* FindClass(std::string_view name);
std::vector<const ClassInfo*> ClassesDerivedFrom(const ClassInfo& base);  // that class included, by name

namespace detail {
template <auto Member>
constexpr std::string_view MemberName() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [Member = &ns::Class::name]"
  text.remove_suffix(1);
  return text.substr(text.rfind(':') + 1);
}
template <class T>
constexpr std::string_view TypeName() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [T = ns::Class]"
  text.remove_suffix(1);
  const size_t equals = text.rfind("T = ");
  text.remove_prefix(equals + 4);
  const size_t colon = text.rfind(':');
  return colon == std::string_view::npos ? text : text.substr(colon + 1);
}
template <class M>
struct MemberOf;
template <class C, class T>
struct MemberOf<T C::*> {
  using Class = C;
  using Type = T;
};
template <class M>
struct MethodOf;
template <class C, class R, class... A>
struct MethodOf<R (C::*)(A...)> {
  using Class = C;
  using Result = R;
  using Arguments = std::tuple<std::decay_t<A>...>;
};
template <class C, class R, class... A>
struct MethodOf<R (C::*)(A...) const> : MethodOf<R (C::*)(A...)> {};
template <class... A>
bool ReadArguments(ByteReader& reader, std::tuple<A...>& arguments) {
  std::apply([&](auto&... each) { (ReadWire(reader, each), ...); }, arguments);
  return !reader.Failed();
}
void AddClass(const ClassInfo& (*info)());
template <class T>
uint8_t FrameCallsOf();
}  // namespace detail

template <class T>
const ClassInfo& ClassOf();

template <class T>
class ClassBuilder {
 public:
  explicit ClassBuilder(ClassInfo& info) : info_(info) {}

  // What a designer sets. Named in files as in the code.
  template <auto... Members>
  ClassBuilder& Fields() {
    (info_.Add(FieldInfo{detail::MemberName<Members>(), &TypeOf<typename detail::MemberOf<decltype(Members)>::Type>(),
                         [](void* self) -> void* { return &(Self(self).*Members); }}),
     ...);
    return *this;
  }

  // What files and clips may call by name.
  template <auto... Members>
  ClassBuilder& Methods() {
    (AddMethod<Members>(), ...);
    return *this;
  }

  // What other programs may call.
  template <auto... Members>
  ClassBuilder& Receives(To to, From from, const RemoteCallOptions& options = {}) {
    (AddRemoteCall<Members>(to, from, options), ...);
    return *this;
  }

  // Another component that this one can't do without: added before it when there is none.
  template <class Other>
  ClassBuilder& Needs() {
    info_.AddNeeded(&ClassOf<Other>);
    return *this;
  }

 private:
  static T& Self(void* self) {
    if constexpr (std::derived_from<T, Object>) return static_cast<T&>(*static_cast<Object*>(self));
    else return *static_cast<T*>(self);
  }

  template <auto Member>
  void AddMethod() {
    using Method = detail::MethodOf<decltype(Member)>;
    using Arguments = typename Method::Arguments;
    MethodInfo method{};
    method.name = detail::MemberName<Member>();
    method.arguments = &typeid(Arguments*);
    method.call = [](Object& self, void* const* arguments) {
      return [&]<size_t... I>(std::index_sequence<I...>) {
        (void)arguments;
        T& target = static_cast<T&>(self);
        if constexpr (std::same_as<typename Method::Result, bool>)
          return (target.*Member)(*static_cast<std::tuple_element_t<I, Arguments>*>(arguments[I])...);
        else return (target.*Member)(*static_cast<std::tuple_element_t<I, Arguments>*>(arguments[I])...), true;
      }(std::make_index_sequence<std::tuple_size_v<Arguments>>{});
    };
    if constexpr (std::tuple_size_v<Arguments> == 1) {
      using Only = std::tuple_element_t<0, Arguments>;
      if constexpr (requires { ValueTraits<Only>::NAME; }) {
        method.callWith = [](Object& self, const Json& json, ValueReader& reader) {
          Only argument{};
          if (!ValueTraits<Only>::Read(argument, json, reader)) return false;
          void* arguments[] = {&argument};
          return ClassOf<T>().FindMethod(detail::MemberName<Member>())->call(self, arguments);
        };
      }
    }
    info_.Add(method);
  }

  template <auto Member>
  void AddRemoteCall(To to, From from, const RemoteCallOptions& options) {
    using Arguments = typename detail::MethodOf<decltype(Member)>::Arguments;
    const auto receive = [](Object& self, ByteReader& reader) {
      Arguments arguments;
      if (!detail::ReadArguments(reader, arguments)) return false;
      std::apply([&](auto&... each) { (static_cast<T&>(self).*Member)(each...); }, arguments);
      return true;
    };
    const auto fits = [](ByteReader& reader) {
      Arguments arguments;
      return detail::ReadArguments(reader, arguments);
    };
    info_.Add(RemoteCallInfo{detail::MemberName<Member>(), to, from, options, receive, fits, 0});
  }

  ClassInfo& info_;
};

template <class T>
const ClassInfo& ClassOf() {
  static const ClassInfo info(detail::TypeName<T>(), typeid(T), [](ClassInfo& made) {
    if constexpr (requires { typename T::DescribedBase; }) made.SetBase(ClassOf<typename T::DescribedBase>());
    if constexpr (std::derived_from<T, Object>) {
      if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
        made.create = []() -> std::unique_ptr<Object> { return std::make_unique<T>(); };
      made.frameCalls = detail::FrameCallsOf<T>();
      if constexpr (requires { T::template OwnCallsOf<T>(); }) made.ownCalls = T::template OwnCallsOf<T>();
    }
    ClassBuilder<T> builder(made);
    // A class without a description of its own must not repeat its base's.
    if constexpr (requires { T::Describe(builder); }) T::Describe(builder);
  });
  return info;
}

// The base of every class that files, templates or the network know: names its C++ base and answers Class().
template <class Self, class Base>
class Described : public Base {
 public:
  using DescribedSelf = Self;
  using DescribedBase = Base;
  using Base::Base;
  const ClassInfo& Class() const override { return ClassOf<Self>(); }
};

// Makes classes known by name. One for each .cpp file, at its top: static const engine::Register<A, B> registered;
template <class... Classes>
struct Register {
  static_assert((std::same_as<typename Classes::DescribedSelf, Classes> && ...),
                "derive it from engine::Described<T, Base>");
  Register() { (detail::AddClass(&ClassOf<Classes>), ...); }
};

// ---------------------------------------------------------------- casts

// dynamic_cast, remembered for each pair of classes: looking up components by interface is on many paths of every
// frame. Interfaces are inherited virtually, so that a class may come by one twice.
template <class T>
T* Cast(Object* object) {
  if (!object) return nullptr;
  if constexpr (std::same_as<T, Object>) return object;
  struct Known {
    const std::type_info* type = nullptr;
    ptrdiff_t offset = 0;
  };
  constexpr ptrdiff_t NOT_ONE = PTRDIFF_MIN;
  static thread_local Known known[64];
  const std::type_info* type = &typeid(*object);
  // Two classes share a pair of places, the last one first: which do is chance, and an object may have both.
  Known* const pair = &known[(reinterpret_cast<uintptr_t>(type) >> 4) % 32 * 2];
  Known& entry = pair[0];
  if (entry.type != type) std::swap(entry, pair[1]);
  if (entry.type != type) {
    T* cast = dynamic_cast<T*>(object);
    entry = {type, cast ? reinterpret_cast<char*>(cast) - reinterpret_cast<char*>(object) : NOT_ONE};
  }
  return entry.offset == NOT_ONE ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(object) + entry.offset);
}
template <class T>
const T* Cast(const Object* object) {
  return Cast<T>(const_cast<Object*>(object));
}

}  // namespace engine
