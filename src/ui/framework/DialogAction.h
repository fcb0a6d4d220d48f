// What a dialog does for its caller when it is answered. Dialogs outlive scenes and characters; so whoever uses
// something in an action names it as the owner, as with the handlers of events. The answer is dropped when the owner
// has gone:
//
//   {this, &CurrentBuilding::Demolish}
//   {character, [](const std::string& password) { ... }}
//   [] { ... }          uses nothing that can go
#pragma once

#include <functional>

#include "engine/base/Log.h"
#include "engine/object/Object.h"

namespace Kalvora {

template <class... Args>
class DialogAction {
 public:
  using Function = std::function<void(Args...)>;

  DialogAction() = default;
  DialogAction(const engine::Object* owner, Function function)
      : owner_(owner), isOwned_(true), function_(std::move(function)) {}
  template <class T, class Base, class... Params>
    requires std::derived_from<T, Base>
  DialogAction(T* owner, void (Base::*method)(Params...))
      : DialogAction(owner, Function([owner, method](Args... args) { (owner->*method)(args...); })) {}
  template <class F>
    requires std::is_invocable_v<F&, Args...>
  DialogAction(F function) : function_(std::move(function)) {}  // NOLINT: a lambda alone will do

  void operator()(Args... args) const {
    if (!function_ || (isOwned_ && !owner_)) return;
    try {
      function_(args...);
    } catch (...) {
      engine::LogException("Dialog", "its action");  // it closes all the same
    }
  }

 private:
  engine::Ref<const engine::Object> owner_;
  bool isOwned_ = false;
  Function function_;
};

}  // namespace Kalvora
