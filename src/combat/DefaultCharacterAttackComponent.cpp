#include "combat/DefaultCharacterAttackComponent.h"

#include "character/CharacterDataExtension.h"
#include "engine/net/WorldNetworkManager.h"

namespace Kalvora {

static const engine::Register<DefaultCharacterAttackComponent> registered;

using State = SimulateLaunchDamageEntityState;

void DefaultCharacterAttackComponent::Describe(ClassBuilder<DefaultCharacterAttackComponent>& component) {
  component.Receives<&DefaultCharacterAttackComponent::AllPlayAttackAnimation,
                     &DefaultCharacterAttackComponent::AllSimulateLaunchDamageEntity>(
      engine::To::All, engine::From::OwnerClient, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

// ---------------------------------------------------------------- where it is driven

void DefaultCharacterAttackComponent::Attack(bool isLeftHand) {
  const uint8_t simulateSeed = DrawSeed();
  Begin(simulateSeed, isLeftHand);
  Call<&DefaultCharacterAttackComponent::AllPlayAttackAnimation>(simulateSeed, isLeftHand);
}

void DefaultCharacterAttackComponent::LaunchHere(const AttackingWeapon& attacking, uint8_t simulateSeed,
                                                 int32_t hitIndex) {
  const int64_t time = Identity().Manager()->ServerTimestamp();
  const AimPosition aim = Entity()->aimPosition;
  if (!ApplyAttack(attacking, aim, SeedOfLaunch(simulateSeed, hitIndex), time)) return;
  Call<&DefaultCharacterAttackComponent::AllSimulateLaunchDamageEntity>(
      SimulateLaunchDamageEntityData{.state = attacking.isLeftHand ? State::IsLeftHand : State::None,
                                     .randomSeed = simulateSeed,
                                     .aimPosition = aim,
                                     .time = time});
}

// ---------------------------------------------------------------- and everywhere

void DefaultCharacterAttackComponent::Begin(uint8_t simulateSeed, bool isLeftHand) {
  const AttackingWeapon attacking = WeaponToAttackWith(isLeftHand);
  const ActionAnimation animation =
      Entity()->GetRandomAnimationData(attacking.animActionType, attacking.animationDataId, simulateSeed);
  if (IsLocallyControlled()) {
    // Each trigger takes one, but a client hears of that later.
    auto shots = static_cast<int16_t>(animation.triggerDurations.size());
    while (shots > 0 && !Entity()->ValidateAmmo(attacking.weapon, shots)) --shots;
    return Play(AttackRoutine(attacking, animation, [=, this](int32_t hitIndex) {
      if (hitIndex < shots) LaunchHere(attacking, simulateSeed, hitIndex);
    }));
  }

  const float seconds = DurationOf(animation) / SpeedOf(animation, attacking.animActionType);
  const auto followed = followed_.Begin(
      simulateSeed, animation.triggerDurations.size(), seconds, [=, this](const auto& launch, int32_t hitIndex) {
        if (!launch.Has(State::IsSkill))
          ApplyAttack(attacking, launch.aimPosition, SeedOfLaunch(simulateSeed, hitIndex), AllowedTime(launch.time));
      });
  Play(AttackRoutine(attacking, animation, [followed](int32_t) { followed->Trigger(); }));
}

void DefaultCharacterAttackComponent::CancelAttack() {
  followed_.Clear();
  Cancel();
}

bool DefaultCharacterAttackComponent::MayClientAttack(bool isLeftHand) {
  const BaseCharacterEntity& attacker = *Entity();
  return attacker.ValidateAmmo(CharacterDataExtension::GetAvailableWeapon(attacker, isLeftHand), 1) && TryFreeHands() &&
         attacker.CanAttack();
}

void DefaultCharacterAttackComponent::AllPlayAttackAnimation(uint8_t simulateSeed, bool isLeftHand) {
  // Other players' programs hear of an attack from the attacker's own program, also when the server refuses it. So
  // they, too, allow no more than the attacker's hands have time for.
  constexpr double EARLY_TO_SEE = 2;  // seconds: what comes in a burst on a bad line is still seen
  if (IsLocallyControlled() || Entity()->IsDead()) return;
  if (!(IsServer() ? MayClientAttack(isLeftHand) : TryFreeHands(EARLY_TO_SEE))) return;
  Begin(simulateSeed, isLeftHand);
}

void DefaultCharacterAttackComponent::AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data) {
  if (!IsLocallyControlled()) followed_.Receive(data);
}

}  // namespace Kalvora
