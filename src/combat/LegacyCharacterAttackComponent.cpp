#include "combat/LegacyCharacterAttackComponent.h"

#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "net/GameNetworkingConsts.h"

namespace Kalvora {

static const engine::Register<LegacyCharacterAttackComponent> registered;

using engine::From;
using engine::To;
using State = SimulateLaunchDamageEntityState;

void LegacyCharacterAttackComponent::Describe(ClassBuilder<LegacyCharacterAttackComponent>& component) {
  component
      .Receives<&LegacyCharacterAttackComponent::ServerAttack>(
          To::Server, From::OwnerClient, {.channel = BaseCharacterEntity::ACTION_TO_SERVER_DATA_CHANNEL})
      .Receives<&LegacyCharacterAttackComponent::AllPlayAttackAnimation,
                &LegacyCharacterAttackComponent::AllSimulateLaunchDamageEntity>(
          To::All, From::Server, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

void LegacyCharacterAttackComponent::EntityFixedUpdate() {
  if (!IsOwnerClient() || Entity()->IsDead()) return;
  clientSendAimPositionCountDown_ -= engine::App::Current().time.unscaledDeltaTime;
  if (clientSendAimPositionCountDown_ > 0) return;
  clientSendAimPositionCountDown_ = clientSendAimPositionInterval;
  Identity().Manager()->client.Send(engine::SERVER_CONNECTION, GameNetworkingConsts::SET_AIM_POSITION,
                                    Entity()->aimPosition);
}

void LegacyCharacterAttackComponent::ServerAttack(bool isLeftHand) {
  BaseCharacterEntity& attacker = *Entity();
  if (!attacker.CanAttack() || !TryFreeHands()) return;
  const ActionData attack = attacker.GetAttackingData(isLeftHand);
  if (!attacker.ValidateAmmo(attack.weapon, 1)) return;
  const int32_t seed = engine::App::Current().random.Range(INT32_MIN, INT32_MAX);
  const ActionAnimation animation =
      attacker.GetRandomAnimationData(attack.animActionType, attack.animationDataId, seed);
  Call<&LegacyCharacterAttackComponent::AllPlayAttackAnimation>(isLeftHand, static_cast<uint8_t>(animation.index));
}

void LegacyCharacterAttackComponent::AllPlayAttackAnimation(bool isLeftHand, uint8_t animationIndex) {
  if (Entity()->IsDead()) return;
  const AttackingWeapon attacking = WeaponToAttackWith(isLeftHand);
  ActionAnimation animation =
      Entity()->GetAnimationData(attacking.animActionType, attacking.animationDataId, animationIndex);
  animation.index = animationIndex;
  Play(AttackRoutine(attacking, animation, [=, this](int32_t) {
    if (IsServer()) LaunchAtServer(attacking);
  }));
}

void LegacyCharacterAttackComponent::LaunchAtServer(const AttackingWeapon& attacking) {
  const uint8_t randomSeed = DrawSeed();
  const AimPosition aim = Entity()->aimPosition;
  if (!ApplyAttack(attacking, aim, randomSeed)) return;
  Call<&LegacyCharacterAttackComponent::AllSimulateLaunchDamageEntity>(SimulateLaunchDamageEntityData{
      .state = attacking.isLeftHand ? State::IsLeftHand : State::None, .randomSeed = randomSeed, .aimPosition = aim});
}

void LegacyCharacterAttackComponent::AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data) {
  if (!IsServer() && !data.Has(State::IsSkill))
    ApplyAttack(WeaponToAttackWith(data.Has(State::IsLeftHand)), data.aimPosition, data.randomSeed);
}

}  // namespace Kalvora
