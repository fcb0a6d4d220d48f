// A character in the world whose stats a test can set directly.
//
//   auto& hero = MakeFighter(game, "Hero", {.hp = 100, .accuracy = 50});
//   hero.onBuff = [&](int32_t dataId) { ... };      instead of putting the buff on it
#pragma once

#include <functional>

#include "character/CharacterBuff.h"
#include "character/CharacterDataCache.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

// A movement component that jumps to its goal at once.
class Leaper : public engine::Described<Leaper, Kalvora::BaseGameEntityComponent<Kalvora::BaseGameEntity>>,
               public Kalvora::IEntityMovementComponent {
 public:
  Kalvora::BaseGameEntity* Entity() const override { return EntityPart::Entity(); }
  float StoppingDistance() const override { return 0.1f; }
  enum Kalvora::MovementState MovementState() const override { return state; }
  enum Kalvora::ExtraMovementState ExtraMovementState() const override { return extraState; }
  void StopMove() override { ++stops; }
  void KeyMovement(const engine::Vector3& way, enum Kalvora::MovementState) override {
    transform->SetPosition(transform->Position() + way);
  }
  void PointClickMovement(const engine::Vector3& position) override { transform->SetPosition(position); }
  void SetExtraMovementState(enum Kalvora::ExtraMovementState wanted) override { extraState = wanted; }
  void SetLookRotation(const engine::Quaternion& rotation) override { transform->SetRotation(rotation); }
  engine::Quaternion GetLookRotation() const override { return transform->Rotation(); }
  void Teleport(const engine::Vector3& position, const engine::Quaternion& rotation) override {
    transform->SetPose(position, rotation);
  }
  bool FindGroundedPosition(const engine::Vector3&, float, engine::Vector3&) const override { return false; }
  void HandleSyncTransformAtClient(const engine::MessageHandlerData&) override {}
  void HandleTeleportAtClient(const engine::MessageHandlerData&) override {}
  void HandleJumpAtClient(const engine::MessageHandlerData&) override {}
  void HandleMovementInputAtServer(const engine::MessageHandlerData&) override {}
  void HandleSyncTransformAtServer(const engine::MessageHandlerData&) override {}
  void HandleStopMoveAtServer(const engine::MessageHandlerData&) override {}
  void HandleJumpAtServer(const engine::MessageHandlerData&) override {}

  enum Kalvora::MovementState state = Kalvora::MovementState::IsGrounded;
  enum Kalvora::ExtraMovementState extraState = Kalvora::ExtraMovementState::None;
  int stops = 0;
};

class Fighter : public engine::Described<Fighter, Kalvora::BasePlayerCharacterEntity> {
 public:
  void SetStats(const Kalvora::CharacterStats& stats) {
    characterClass->stats.baseStats = stats;
    Kalvora::CharacterDataCacheManager::MarkToMakeCaches(*this);
  }
  void ApplyBuff(int32_t dataId, Kalvora::BuffType type, int16_t level, const Kalvora::EntityInfo& applier) override {
    if (onBuff) onBuff(dataId);
    else BasePlayerCharacterEntity::ApplyBuff(dataId, type, level, applier);
  }

  Leaper& Legs() const { return *gameObject->GetComponent<Leaper>(); }

  Kalvora::PlayerCharacter* characterClass = nullptr;
  std::function<void(int32_t dataId)> onBuff;

 protected:
  void InitialRequiredComponents() override {
    gameObject->GetOrAddComponent<Leaper>();
    BasePlayerCharacterEntity::InitialRequiredComponents();
  }
};

template <class Kind = Fighter>
Kind& MakeFighter(TestGame& game, const std::string& name, const Kalvora::CharacterStats& stats = {}) {
  auto& fighter = game.Spawn<Kind>(name);
  fighter.characterClass = &game.Make<Kalvora::PlayerCharacter>(name);
  Kalvora::GameInstance::AddCharacters({fighter.characterClass});
  fighter.SetDataId(fighter.characterClass->DataId());
  fighter.SetLevel(1);
  fighter.SetStats(stats);
  fighter.SetCurrentHp(fighter.MaxHp());
  return fighter;
}
