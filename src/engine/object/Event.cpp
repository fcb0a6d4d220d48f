#include "engine/object/Event.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

struct EventBase::List {
  struct Handler {
    Ref<const Object> owner;
    MethodKey method;
    Call call;
    bool owned = false, fromFile = false, gone = false;

    bool Is(const Object* object, const MethodKey& key) const {
      return !gone && owner.Get() == object && method == key;
    }
    bool IsOver() const { return gone || (owned && !owner); }
  };
  std::vector<std::unique_ptr<Handler>> handlers;  // each in a place of its own: it may run while the list grows
  std::vector<FileCall> fileCalls;
  int raising = 0;

  void Sweep() {
    if (raising == 0) std::erase_if(handlers, [](const auto& handler) { return handler->IsOver(); });
  }
  template <class Which>
  void Remove(const Which& which) {
    for (const auto& handler : handlers)
      if (which(*handler)) handler->gone = true;
    Sweep();
  }
};

bool EventBase::Has(const Object* owner, const MethodKey& method) const {
  return list_ && std::ranges::any_of(list_->handlers, [&](const auto& each) { return each->Is(owner, method); });
}

void EventBase::Append(const Object* owner, const MethodKey& method, Call call) {
  if (!list_) list_ = std::make_shared<List>();
  list_->handlers.push_back(std::make_unique<List::Handler>(
      List::Handler{.owner = owner, .method = method, .call = std::move(call), .owned = owner != nullptr}));
}

void EventBase::Remove(const Object* owner, const MethodKey& method) {
  if (list_) list_->Remove([&](const List::Handler& handler) { return handler.Is(owner, method); });
}

void EventBase::RemoveAllOf(const Object* owner) {
  if (list_) list_->Remove([&](const List::Handler& each) { return !each.fromFile && each.owner.Get() == owner; });
}

void EventBase::RemoveAll() {
  if (list_) list_->Remove([](const List::Handler& handler) { return !handler.fromFile; });
}

bool EventBase::HasHandlers() const {
  return list_ && std::ranges::any_of(list_->handlers, [](const auto& handler) { return !handler->IsOver(); });
}

void EventBase::Raise(void* const* arguments) const {
  if (list_->handlers.empty()) return;
  const std::shared_ptr<List> list = list_;  // the event may go while it is raised
  ++list->raising;
  const size_t count = list->handlers.size();
  for (size_t i = 0; i < count; ++i) {
    List::Handler& handler = *list->handlers[i];
    if (handler.IsOver()) continue;
    try {
      handler.call(arguments);
    } catch (...) {
      LogException("Event", "a handler");
    }
  }
  --list->raising;
  list->Sweep();
}

const std::vector<FileCall>& EventBase::FileCalls() const {
  static const std::vector<FileCall> none;
  return list_ ? list_->fileCalls : none;
}

void EventBase::SetFileCalls(std::vector<FileCall> calls, const std::type_info& argumentTypes) {
  if (list_) list_->Remove([](const List::Handler& handler) { return handler.fromFile; });
  for (const FileCall& call : calls) {
    Append(call.target.Get(), {},
           [call, &argumentTypes](void* const* arguments) { RunFileCall(call, argumentTypes, arguments); });
    list_->handlers.back()->fromFile = true;
  }
  if (list_) list_->fileCalls = std::move(calls);
}

}  // namespace engine
