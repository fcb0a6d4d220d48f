// What an entity is put together from: movement, attacks, skills, recovery, a monster's mind. Such a part stands on the
// entity's own object and is driven by it, step by step, instead of by the engine; the order is always all parts, then
// the entity itself.
//
//   class CharacterRecoveryComponent : public Described<CharacterRecoveryComponent, BaseGameEntityComponent<BaseCharacterEntity>> {
//     void EntityUpdate() override { if (Entity()->IsServer()) ... }
//
// A part with synced fields or remote calls of its own derives from BaseNetworkedGameEntityComponent<...> instead.
#pragma once

#include "core/Names.h"
#include "engine/net/NetworkBehaviour.h"

namespace Kalvora {

class IGameEntityComponent {
 public:
  virtual ~IGameEntityComponent() = default;
  // Whether the entity drives it. Not the engine's own switch of components.
  virtual bool Enabled() const = 0;
  virtual void SetEnabled(bool enabled) = 0;

  virtual void EntityAwake() {}        // made: all parts of the entity are there
  virtual void EntityStart() {}        // before its first frame
  virtual void EntityUpdate() {}       // each frame
  virtual void EntityLateUpdate() {}   // after all updates and animations
  virtual void EntityFixedUpdate() {}  // each physics step
  virtual void EntityOnDestroy() {}    // also when it is not enabled

  // The per-frame callbacks that a class declares: others aren't called.
  enum FrequentCall : uint8_t { UPDATE = 1, LATE_UPDATE = 2, FIXED_UPDATE = 4 };
  template <class T>
  static constexpr uint8_t OwnCallsOf() {
    using Inherited = void (IGameEntityComponent::*)();
    uint8_t calls = 0;
    if constexpr (!requires { requires std::same_as<decltype(&T::EntityUpdate), Inherited>; }) calls |= UPDATE;
    if constexpr (!requires { requires std::same_as<decltype(&T::EntityLateUpdate), Inherited>; }) calls |= LATE_UPDATE;
    if constexpr (!requires { requires std::same_as<decltype(&T::EntityFixedUpdate), Inherited>; })
      calls |= FIXED_UPDATE;
    return calls;
  }
};

template <class T, class Base>
class EntityPart : public Described<EntityPart<T, Base>, Base>, public virtual IGameEntityComponent {
 public:
  T* Entity() const {  // null while its object carries none
    if (!entity_) entity_ = this->gameObject->template GetComponent<T>();
    return entity_;
  }

  bool Enabled() const final { return enabled_; }
  void SetEnabled(bool enabled) final {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (enabled) ComponentOnEnable();
    else ComponentOnDisable();
  }

 protected:
  virtual void ComponentOnEnable() {}
  virtual void ComponentOnDisable() {}

 private:
  mutable T* entity_ = nullptr;  // ends together with this
  bool enabled_ = false;
};

template <class T>
using BaseGameEntityComponent = EntityPart<T, Component>;
template <class T>
using BaseNetworkedGameEntityComponent = EntityPart<T, engine::NetworkBehaviour>;

}  // namespace Kalvora
