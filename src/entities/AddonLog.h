// For add-on developers: characters of a class with `writeAddonLog` log each extension point of their life cycle.
//
//   static const AddonLog<MonsterCharacterEntity> addonLog;      "[Boar] MonsterCharacterEntity.Start()"
#pragma once

#include "engine/base/Log.h"
#include "engine/object/Hooks.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

template <class Character>
class AddonLog {
  using Step = std::string_view;

  static void Tell(const Character& character, Step step) {
    const std::string_view name = engine::ClassOf<Character>().name;
    engine::LogInfo(name, engine::Str("[", character.gameObject->name, "] ", name, ".", step));
  }

  // The events are its own: no handler outlives it, and the last are told as well.
  static void Follow(Character& character) {
    Character* const self = &character;
    const std::pair<Event<>*, Step> steps[] = {
        {&self->onStart, "Start()"},       {&self->onEnable, "OnEnable()"},
        {&self->onDisable, "OnDisable()"}, {&self->onUpdate, "Update()"},
        {&self->onSetup, "OnSetup()"},     {&self->onSetupNetElements, "SetupNetElements()"}};
    for (const auto& [event, step] : steps) event->Add(nullptr, [self, step] { Tell(*self, step); });
    self->onNetworkDestroy.Add(
        nullptr, [self](uint8_t reasons) { Tell(*self, engine::Str("OnNetworkDestroy(", int{reasons}, ")")); });
    self->onReceiveDamage.Add(nullptr, [self](const Vector3& from, IGameEntity*, const DamageMap&, const HitWith&) {
      Tell(*self, engine::Str("ReceiveDamage(", from.x, ", ", from.y, ", ", from.z, ")"));
    });
    self->onReceivedDamage.Add(
        nullptr, [self](const Vector3& from, IGameEntity*, CombatAmountType type, int32_t damage, const HitWith&) {
          Tell(*self, engine::Str("ReceivedDamage(", from.x, ", ", from.y, ", ", from.z, ", ", static_cast<int>(type),
                                  ", ", damage, ")"));
        });
    self->onApplyBuff.Add(nullptr, [self](int32_t dataId, BuffType type, int16_t level) {
      Tell(*self, engine::Str("ApplyBuff(", dataId, ", ", static_cast<int>(type), ", ", level, ")"));
    });
  }

  engine::Hook<Character> onAwake_{"Awake", [](Character& character) {
                                     if (!character.writeAddonLog) return;
                                     Tell(character, "Awake()");
                                     Follow(character);
                                   }};
  engine::Hook<Character> onDestroy_{"OnDestroy", [](Character& character) {
                                       if (character.writeAddonLog) Tell(character, "OnDestroy()");
                                     }};
};

}  // namespace Kalvora
