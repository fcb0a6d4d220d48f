// A dialog's callback. Dialogs outlive scenes and characters; so an action names the object it uses as its owner, like
// event handlers. It isn't called when the owner is destroyed:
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
