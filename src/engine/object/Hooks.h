// Add-on hooks: an add-on extends a class at its named points without touching the class's code.
//
//   static const engine::Hook<GameInstance> onAwake("Awake", [](GameInstance& game) { ... });
//   static const engine::Hook<CharacterStats> onAdd("Add", [](CharacterStats& sum, const CharacterStats& other) { ... });
//
// The class calls its points by name: RunHooks(*this, "Awake"). An object's own class comes first, then its bases, each
// in the order declared. Plain records and sets of free functions (Hook<PlayerCharacterDataExtension>, called through
// RunStaticHooks) have hooks too. A hook that fails is logged, the rest of that call is skipped, and the caller goes
// on.
#pragma once

#include <functional>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/object/ClassInfo.h"

namespace engine {

namespace detail {
struct HookEntry {
  const std::type_info* arguments;  // std::tuple<...>* of the decayed argument types, which may be abstract
  std::function<void(void* self, void* const* arguments)> run;
};
void AddHook(const std::type_info& type, std::string_view name, HookEntry entry);
// The hooks of a class for a point, its bases' behind its own; null when there are none. Remembered.
const std::vector<HookEntry>* FindHooks(const std::type_info& type, const ClassInfo* info, std::string_view name);
void RunHooks(const std::vector<HookEntry>& hooks, std::string_view name, void* self, const std::type_info& arguments,
              void* const* values);

template <class T>
inline int hookCount = 0;  // declared for this very class

template <class F>
struct HookArguments : HookArguments<decltype(&F::operator())> {};
template <class F, class Self, class... Args>
struct HookArguments<void (F::*)(Self&, Args...) const> {
  using Decayed = std::tuple<std::decay_t<Args>...>;
};
}  // namespace detail

// For static points the function's first parameter is the class itself and is not used: give it as T&.
template <class T>
class Hook {
 public:
  template <class Function>
  Hook(std::string_view name, Function function) {
    using Arguments = typename detail::HookArguments<Function>::Decayed;
    ++detail::hookCount<T>;
    detail::AddHook(typeid(T), name, {&typeid(Arguments*), [function](void* self, void* const* values) {
                                        (void)values;
                                        [&]<size_t... I>(std::index_sequence<I...>) {
                                          function(Self(self),
                                                   *static_cast<std::tuple_element_t<I, Arguments>*>(values[I])...);
                                        }(std::make_index_sequence<std::tuple_size_v<Arguments>>{});
                                      }});
  }

 private:
  static T& Self(void* self) {
    if constexpr (std::derived_from<T, Object>) return static_cast<T&>(*static_cast<Object*>(self));
    else return *static_cast<T*>(self);
  }
};

// Has a record any hooks at all? Most have none, and some are worked with a million times a second.
template <class T>
bool HasHooks() {
  return detail::hookCount<T> > 0;
}

// Runs the hooks of an object or record at a point. Those of a record may change it: that is how one hands a value to
// the next.
template <class T, class... Args>
void RunHooks(T& self, std::string_view name, Args&&... args) {
  const ClassInfo* info = nullptr;
  void* pointer = &self;
  if constexpr (std::derived_from<T, Object>) {
    info = &self.Class();
    pointer = static_cast<Object*>(&self);
  } else if (!HasHooks<T>()) {
    return;
  }
  const auto* hooks = detail::FindHooks(info ? *info->type : typeid(T), info, name);
  if (!hooks) return;
  void* values[] = {const_cast<void*>(static_cast<const void*>(std::addressof(args)))..., nullptr};
  detail::RunHooks(*hooks, name, pointer, typeid(std::tuple<std::decay_t<Args>...>*), values);
}

// Runs the hooks of a set of free functions, named by its type.
template <class T, class... Args>
void RunStaticHooks(std::string_view name, Args&&... args) {
  T none;
  RunHooks(none, name, args...);
}

}  // namespace engine
