// A character that stands in the world, of a class of its own, whose stats a test sets at will.
//
//   auto& hero = MakeFighter(game, "Hero", {.hp = 100, .accuracy = 50});
//   hero.onBuff = [&](int32_t dataId) { ... };      instead of putting the buff on it
#pragma once

#include <functional>

#include "character/CharacterDataCache.h"
#include "combat/CharacterBuff.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/kit/TestGame.h"
#include "world/BasePlayerCharacterEntity.h"

class Fighter : public engine::Described<Fighter, Kalvora::BasePlayerCharacterEntity> {
 public:
  void SetStats(const Kalvora::CharacterStats& stats) {
    characterClass->stats.baseStats = stats;
    MarkChanged();
  }
  void SetObjectId(uint32_t objectId) { objectId_ = objectId; }
  void ApplyBuff(int32_t dataId, Kalvora::BuffType type, int16_t level, const Kalvora::EntityInfo& applier) override {
    if (onBuff)
      onBuff(dataId);
    else
      BasePlayerCharacterEntity::ApplyBuff(dataId, type, level, applier);
  }

  bool IsServer() const override { return isServer; }

  bool isServer = true;
  Kalvora::PlayerCharacter* characterClass = nullptr;
  std::function<void(int32_t dataId)> onBuff;
};

inline Fighter& MakeFighter(TestGame& game, const std::string& name, const Kalvora::CharacterStats& stats = {}) {
  auto& fighter = engine::CreateObject(name).AddComponent<Fighter>();
  fighter.characterClass = &game.Make<Kalvora::PlayerCharacter>(name);
  Kalvora::GameInstance::AddCharacters({fighter.characterClass});
  fighter.SetDataId(fighter.characterClass->DataId());
  fighter.SetLevel(1);
  fighter.SetStats(stats);
  fighter.SetCurrentHp(fighter.MaxHp());
  return fighter;
}
