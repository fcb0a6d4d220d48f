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
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <typeinfo>
#include <vector>

#include "engine/object/Object.h"

namespace engine {

void ReportFailedHandler();  // logs the exception being handled

// A call that a file asks for: "#Panel.Show", with or without a fixed argument. Resolved when its event is raised.
struct FileCall {
  Ref<Object> target;  // the component that has the method
  std::string method;
  std::string argument;  // as JSON; empty when the event's own arguments are passed, or none
  bool operator==(const FileCall&) const = default;
};
// Runs it: the method takes exactly the event's arguments, none, or the fixed one. Answers what a bool method answers.
bool RunFileCall(const FileCall& call, const std::type_info& argumentTypes, void* const* arguments);

template <class... Args>
class Event {
 public:
  using Function = std::function<void(Args...)>;

  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  // The same method of the same object is kept once, in its first place.
  template <class T, class Base, class... Params>
    requires std::derived_from<T, Base>
  void Add(T* owner, void (Base::*method)(Params...)) {
    static_assert(sizeof(method) <= sizeof(MethodKey));
    MethodKey key{};
    std::memcpy(key.data(), &method, sizeof method);
    const Object* object = AsObject(owner);
    if (Find(object, key)) return;
    Append(object, key, [owner, method](Args... args) { (owner->*method)(args...); });
  }
  template <class T, class Base, class... Params>
    requires std::derived_from<T, Base>
  void Remove(T* owner, void (Base::*method)(Params...)) {
    MethodKey key{};
    std::memcpy(key.data(), &method, sizeof method);
    if (Handler* handler = Find(AsObject(owner), key)) handler->gone = true;
    Sweep();
  }

  // A function that lives as long as its owner, or with owner null as long as the event.
  void Add(const Object* owner, Function function) { Append(owner, {}, std::move(function)); }
  void RemoveAllOf(const Object* owner) {
    if (list_)
      for (auto& handler : list_->handlers)
        if (handler->owner.Get() == owner && !handler->fromFile) handler->gone = true;
    Sweep();
  }
  // Removes what code has added; what a file has added stays.
  void RemoveAll() {
    if (list_)
      for (auto& handler : list_->handlers)
        if (!handler->fromFile) handler->gone = true;
    Sweep();
  }

  void Raise(Args... args) const {
    if (!list_ || list_->handlers.empty()) return;
    const std::shared_ptr<List> list = list_;  // the event may go while it is raised
    ++list->raising;
    const size_t count = list->handlers.size();
    for (size_t i = 0; i < count; ++i) {
      Handler& handler = *list->handlers[i];
      if (handler.gone || (handler.owned && !handler.owner)) continue;
      try {
        handler.function(args...);
      } catch (...) {
        ReportFailedHandler();
      }
    }
    --list->raising;
    Sweep(*list);
  }

  bool HasHandlers() const {
    if (list_)
      for (const auto& handler : list_->handlers)
        if (!handler->gone && (!handler->owned || handler->owner)) return true;
    return false;
  }

  // What the file of this event's owner asks for.
  const std::vector<FileCall>& FileCalls() const {
    static const std::vector<FileCall> none;
    return list_ ? list_->fileCalls : none;
  }
  void SetFileCalls(std::vector<FileCall> calls) {
    if (!list_ && calls.empty()) return;
    List& list = GetList();
    for (auto& handler : list.handlers)
      if (handler->fromFile) handler->gone = true;
    Sweep();
    list.fileCalls = std::move(calls);
    for (const FileCall& call : list.fileCalls) {
      Append(call.target.Get(), {}, [call](Args... args) {
        void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(args)))..., nullptr};
        RunFileCall(call, typeid(std::tuple<std::decay_t<Args>...>), pointers);
      });
      list.handlers.back()->fromFile = true;
    }
  }

 private:
  using MethodKey = std::array<char, 2 * sizeof(void*)>;
  struct Handler {
    Ref<const Object> owner;
    MethodKey key;
    Function function;
    bool owned = false, gone = false, fromFile = false;
  };
  struct List {
    std::vector<std::unique_ptr<Handler>> handlers;  // each in a place of its own: it may run while the list grows
    std::vector<FileCall> fileCalls;
    int raising = 0;
  };

  template <class T>
  static const Object* AsObject(const T* owner) {
    if constexpr (std::derived_from<T, Object>) return owner;
    else return dynamic_cast<const Object*>(owner);
  }
  List& GetList() {
    if (!list_) list_ = std::make_shared<List>();
    return *list_;
  }
  Handler* Find(const Object* owner, const MethodKey& key) const {
    if (list_)
      for (const auto& handler : list_->handlers)
        if (!handler->gone && handler->owner.Get() == owner && handler->key == key) return handler.get();
    return nullptr;
  }
  void Append(const Object* owner, const MethodKey& key, Function function) {
    auto handler = std::make_unique<Handler>();
    handler->owner = owner;
    handler->owned = owner != nullptr;
    handler->key = key;
    handler->function = std::move(function);
    GetList().handlers.push_back(std::move(handler));
  }
  void Sweep() const {
    if (list_) Sweep(*list_);
  }
  static void Sweep(List& list) {
    if (list.raising == 0)
      std::erase_if(list.handlers, [](const auto& h) { return h->gone || (h->owned && !h->owner); });
  }

  std::shared_ptr<List> list_;  // made with the first handler: most events never have one
};

// A question that a file may ask: such a method answering yes or no. With several, all must agree; with none, yes.
template <class... Args>
class Condition {
 public:
  std::vector<FileCall> calls;

  bool Ask(Args... args) const {
    void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(args)))..., nullptr};
    for (const FileCall& call : calls)
      if (!RunFileCall(call, typeid(std::tuple<std::decay_t<Args>...>), pointers)) return false;
    return true;
  }
};

}  // namespace engine
