// An event that others listen to.
//
//   door.onOpen.Add(this, &Watcher::OnOpen);      ends by itself when the watcher is destroyed
//   door.onOpen.Add(this, [](Player& who) { ... });
//   onOpen.Raise(player);
//
// Handlers run in the order added. Handlers may come and go, and the event itself may be destroyed, while it is raised:
// one added then waits for the next time, one removed is not called any more.
#pragma once

#include <array>
#include <concepts>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/object/Object.h"

namespace engine {

// A call that a file asks for: "#Panel.Show", with or without a fixed argument. Resolved when its event is raised.
struct FileCall {
  Ref<Object> target;  // the component that has the method
  std::string method;
  std::string argument;  // as JSON; empty when the event's own arguments are passed, or none
  std::string place;     // the file and line that ask for it
  bool operator==(const FileCall&) const = default;
};
// Runs it: the method takes exactly the event's arguments, none, or the fixed one. Answers what a bool method answers.
// argumentTypes is a std::tuple<...>* of them.
bool RunFileCall(const FileCall& call, const std::type_info& argumentTypes, void* const* arguments);

// What an event is without the types of its arguments, which travel as pointers: so a file that raises some compiles
// little for each.
class EventBase {
 public:
  EventBase() = default;
  EventBase(const EventBase&) = delete;
  EventBase& operator=(const EventBase&) = delete;

  void RemoveAllOf(const Object* owner);
  void RemoveAll();  // what code has added; what a file has added stays
  bool HasHandlers() const;

  // What the file of this event's owner asks for.
  const std::vector<FileCall>& FileCalls() const;

 protected:
  using Call = std::function<void(void* const* arguments)>;
  using MethodKey = std::array<char, 2 * sizeof(void*)>;

  bool Has(const Object* owner, const MethodKey& method) const;
  void Append(const Object* owner, const MethodKey& method, Call call);
  void Remove(const Object* owner, const MethodKey& method);
  void SetFileCalls(std::vector<FileCall> calls, const std::type_info& argumentTypes);
  void Raise(void* const* arguments) const;

  struct List;
  std::shared_ptr<List> list_;  // made with the first handler: most events never have one
};

template <class... Args>
class Event : public EventBase {
 public:
  // The same method of the same object is kept once, in its first place.
  template <class T, class Base, class... Params>
    requires std::derived_from<T, Base>
  void Add(T* owner, void (Base::*method)(Params...)) {
    if (Has(AsObject(owner), KeyOf(method))) return;
    Append(AsObject(owner), KeyOf(method), Unpacked([owner, method](Args... args) { (owner->*method)(args...); }));
  }
  template <class T, class Base, class... Params>
    requires std::derived_from<T, Base>
  void Remove(T* owner, void (Base::*method)(Params...)) {
    EventBase::Remove(AsObject(owner), KeyOf(method));
  }

  // A function that lives as long as its owner, or with owner null as long as the event.
  template <class Function>
    requires(std::invocable<Function&, Args...> && !std::is_member_pointer_v<Function>)
  void Add(const Object* owner, Function function) {
    Append(owner, {}, Unpacked(std::move(function)));
  }

  void Raise(Args... args) const {
    if (!list_) return;
    void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(args)))..., nullptr};
    EventBase::Raise(pointers);
  }

  void SetFileCalls(std::vector<FileCall> calls) {
    EventBase::SetFileCalls(std::move(calls), typeid(std::tuple<std::decay_t<Args>...>*));
  }

 private:
  template <class T>
  static const Object* AsObject(const T* owner) {
    if constexpr (std::derived_from<T, Object>) return owner;
    else return dynamic_cast<const Object*>(owner);
  }
  template <class Method>
  static MethodKey KeyOf(Method method) {
    static_assert(sizeof(method) <= sizeof(MethodKey));
    MethodKey key{};
    std::memcpy(key.data(), &method, sizeof method);
    return key;
  }
  template <class Function>
  static Call Unpacked(Function function) {
    return [function = std::move(function)](void* const* arguments) mutable {
      (void)arguments;
      [&]<size_t... I>(std::index_sequence<I...>) {
        function(*static_cast<std::remove_reference_t<Args>*>(arguments[I])...);
      }(std::index_sequence_for<Args...>{});
    };
  }
};

// A question that a file may ask: such a method answering yes or no. With several, all must agree; with none, yes.
template <class... Args>
class Condition {
 public:
  std::vector<FileCall> calls;

  bool Ask(Args... args) const {
    void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(args)))..., nullptr};
    for (const FileCall& call : calls)
      if (!RunFileCall(call, typeid(std::tuple<std::decay_t<Args>...>*), pointers)) return false;
    return true;
  }
};

}  // namespace engine
