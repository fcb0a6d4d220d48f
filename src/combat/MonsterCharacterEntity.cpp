#include "combat/MonsterCharacterEntity.h"

#include "engine/base/Log.h"
#include "engine/object/Hooks.h"

namespace Kalvora {

static const engine::Register<MonsterCharacterEntity, MonsterCharacterEntity2D> registered;

void MonsterCharacterEntity::Describe(ClassBuilder<MonsterCharacterEntity>& monster) {
  monster.Fields<&MonsterCharacterEntity::writeAddonLog>();
}

static void RequireMovement(const BaseMonsterCharacterEntity& monster) {
  if (!monster.Movement())
    engine::LogError(monster.gameObject->name, "Did not setup entity movement component to this entity.");
}
void MonsterCharacterEntity::InitialRequiredComponents() {
  BaseMonsterCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}
void MonsterCharacterEntity2D::InitialRequiredComponents() {
  BaseMonsterCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}

// ---------------------------------------------------------------- for those who write add-ons

static void Tell(const MonsterCharacterEntity& monster, std::string_view step) {
  if (monster.writeAddonLog)
    engine::LogInfo("MonsterCharacterEntity",
                    engine::Str("[", monster.gameObject->name, "] MonsterCharacterEntity.", step));
}
static const engine::Hook<MonsterCharacterEntity> onAwake("Awake", [](MonsterCharacterEntity& monster) {
  Tell(monster, "Awake()");
});
static const engine::Hook<MonsterCharacterEntity> onDestroy("OnDestroy", [](MonsterCharacterEntity& monster) {
  Tell(monster, "OnDestroy()");
});

void MonsterCharacterEntity::EntityAwake() {
  BaseMonsterCharacterEntity::EntityAwake();
  if (!writeAddonLog) return;
  const std::pair<Event<>*, std::string_view> steps[] = {
      {&onStart, "Start()"},   {&onEnable, "OnEnable()"}, {&onDisable, "OnDisable()"},
      {&onUpdate, "Update()"}, {&onSetup, "OnSetup()"},   {&onSetupNetElements, "SetupNetElements()"}};
  for (const auto& [event, step] : steps) event->Add(this, [this, step] { Tell(*this, step); });
  onNetworkDestroy.Add(this,
                       [this](uint8_t reasons) { Tell(*this, engine::Str("OnNetworkDestroy(", int{reasons}, ")")); });
  onReceiveDamage.Add(this, [this](const Vector3& from, IGameEntity*, const DamageMap&, const HitWith&) {
    Tell(*this, engine::Str("ReceiveDamage(", from.x, ", ", from.y, ", ", from.z, ")"));
  });
  onReceivedDamage.Add(
      this, [this](const Vector3& from, IGameEntity*, CombatAmountType type, int32_t damage, const HitWith&) {
        Tell(*this, engine::Str("ReceivedDamage(", from.x, ", ", from.y, ", ", from.z, ", ", static_cast<int>(type),
                                ", ", damage, ")"));
      });
}

}  // namespace Kalvora
