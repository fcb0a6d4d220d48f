// A guest behind a slow line fights as well as the host. Both fight the same foes with the same weapons, and what each
// blow and shot comes to is counted: tests/play/guests.
#include <iostream>

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/MonsterActivityComponent.h"
#include "core/GenericUtils.h"
#include "engine/nav/NavMesh.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/play/HouseTrial.h"

using namespace Kalvora;

class GuestFights : public HouseTrial {
 protected:
  enum class Foe { Stands, Strolls, Hunts };  // hunts: another player
  struct Score {
    int blows = 0, hits = 0;
    float Rate() const { return static_cast<float>(hits) / static_cast<float>(std::max(blows, 1)); }
  };
  struct Arena {
    Vector3 hero, foe;
  };
  Arena FindArena(Dice& dice);
  void Arm(GamePlayer& player, const char* weapon);
  void Fight(GamePlayer& player, const char* weapon, Foe kind, const Arena& arena, Score& score);

  int blows_ = 0, hits_ = 0;  // of this fight
};

GuestFights::Arena GuestFights::FindArena(Dice& dice) {
  return ada.game.Run([&] {
    const auto anyOn = [&](const Vector3& middle, float away) {
      Vector3 point;
      const Vector3 way = engine::Quaternion::Euler(0, static_cast<float>(dice.Any(0, 359)), 0) * Vector3{0, 0, away};
      engine::NavMesh::Current().FindNearest(middle + way, 3, point);
      return point;
    };
    constexpr Vector3 MEADOW{45, 1, 10};
    const Vector3 hero = anyOn(MEADOW, static_cast<float>(dice.Any(0, 12)));
    return Arena{hero, anyOn(hero, 4 + 0.01f * static_cast<float>(dice.Any(0, 400)))};
  });
}

void GuestFights::Arm(GamePlayer& player, const char* weapon) {
  BasePlayerCharacterEntity& hero = AtHost(player);
  ada.game.Run([&] {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(GenericUtils::GenerateHashId(weapon));
    hero.SetEquipWeapons(hands);
    CharacterDataExtension::IncreaseItems(hero,
                                          CharacterItem::Create(GenericUtils::GenerateHashId("WoodenArrow"), 1, 10));
  });
}

void GuestFights::Fight(GamePlayer& player, const char* weapon, Foe kind, const Arena& arena, Score& score) {
  constexpr double SECONDS = 5, LAST_BLOW = 1.2;
  GamePlayer& other = &player == &ada ? ben : ada;
  Put(other, arena.foe + (arena.foe - arena.hero).Normalized() * 4);
  Put(player, arena.hero);
  Arm(player, weapon);
  BaseMonsterCharacterEntity& boar = Spawn("GrumpyBoar", arena.foe);
  ada.game.Run([&] {
    if (kind == Foe::Hunts) boar.SetAttackTarget(&AtHost(other));
    else boar.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
  });
  boar.onReceivedDamage.Add(
      nullptr, [this](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++hits_; });
  player.Wait(0.7);
  blows_ = hits_ = 0;
  player.game.Run([&] {
    if (auto* seen = BaseGameEntity::FindByObjectId(boar.ObjectId()))
      BasePlayerCharacterController::Singleton()->Select(*seen);
  });
  player.game.hand.Hold(engine::KeyCode::LeftControl);
  const auto live = [&](double seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      if (frame % 30 == 0) Heal(player), Heal(other);
      ada.game.Run([&] {
        boar.SetCurrentHp(boar.MaxHp());
        if (kind != Foe::Strolls || frame % 120) return;
        const Vector3 aside = Cross(Vector3::Up(), (arena.foe - arena.hero).Horizontal().Normalized());
        boar.SetExtraMovementState(ExtraMovementState::IsWalking);
        boar.PointClickMovement(arena.foe + aside * (frame % 240 ? -2.0f : 2.0f));
      });
      player.Wait(1.0 / 60);
    }
  };
  live(SECONDS);
  player.game.hand.Let(engine::KeyCode::LeftControl);
  live(LAST_BLOW);
  score.blows += blows_;
  score.hits += hits_;
}

TEST_F(GuestFights, DISABLED_GoAsTheHosts) {
  friends.network.SetLine({.delayMs = 75, .jitterMs = 30, .loss = 0.01f});
  for (GamePlayer* player : {&ada, &ben})
    player->Hero().onLaunchDamageEntity.Add(nullptr,
                                            [this](const DamageLaunch&, const DamageHitObjects&) { ++blows_; });
  for (const char* weapon : {"IronSword", "HuntingBow", "CrookedStaff"})
    for (const auto& [kind, foe] :
         {std::pair(Foe::Stands, "a foe that stands"), std::pair(Foe::Strolls, "one that strolls"),
          std::pair(Foe::Hunts, "one that hunts a friend")}) {
      Score host, guest;
      for (int seed = Setting("KALVORA_FROM", 1); seed <= Setting("KALVORA_TO", 20); ++seed) {
        Dice dice(seed);
        const Arena arena = FindArena(dice);
        Fight(ada, weapon, kind, arena, host);
        Fight(ben, weapon, kind, arena, guest);
      }
      std::cout << weapon << ", " << foe << ": host " << host.hits << " of " << host.blows << ", guest " << guest.hits
                << " of " << guest.blows << std::endl;
      EXPECT_GT(guest.Rate(), host.Rate() - 0.1f) << weapon << ", " << foe;
      EXPECT_GT(guest.blows, host.blows * 0.85) << weapon << ", " << foe;
    }
}
