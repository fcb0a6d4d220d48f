// Being hurt, dying, coming back and being rewarded. What changes the character runs on the server.
#include "character/BaseGameplayRule.h"
#include "combat/CharacterSkillAndBuffComponent.h"
#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerNotices.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static BaseGameplayRule& Rule() { return *GameInstance::Singleton()->gameplayRule; }

// ---------------------------------------------------------------- hurt

bool BaseCharacterEntity::CanReceiveDamageFrom(const EntityInfo& instigator) const {
  return DamageableEntity::CanReceiveDamageFrom(instigator) && !IsAlly(instigator);
}

void BaseCharacterEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                             const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed,
                                             CombatAmountType& combatAmountType, int32_t& totalDamage) {
  auto* attacker = instigator.TryGetEntity<BaseCharacterEntity>();
  if (attacker) {
    NotifyEnemySpottedToAllies(*attacker);
    attacker->NotifyEnemySpottedToAllies(*this);
  }
  bool isCritical = false, isBlocked = false;
  combatAmountType = CombatAmountType::Miss;
  totalDamage = 0;
  if (!Rule().RandomAttackHitOccurs(fromPosition, attacker, *this, damageAmounts, with, randomSeed, isCritical,
                                    isBlocked))
    return;

  combatAmountType = CombatAmountType::NormalDamage;
  float damage = 0;
  for (const auto& [element, amount] : damageAmounts) {
    DamageElement& hurts = element ? *element : *GameInstance::Singleton()->defaultDamageElement;
    const float rolled = Rule().RandomAttackDamage(fromPosition, attacker, *this, &hurts, amount, with, randomSeed);
    damage += hurts.GetDamageReducedByResistance(Caches().resistances, Caches().armors, rolled);
  }
  if (attacker && isCritical) {
    damage = Rule().GetCriticalDamage(*attacker, *this, damage);
    combatAmountType = CombatAmountType::CriticalDamage;
  }
  if (attacker && isBlocked) {
    damage = Rule().GetBlockDamage(*attacker, *this, damage);
    combatAmountType = CombatAmountType::BlockedDamage;
  }
  totalDamage = std::max(0, Rule().GetTotalDamage(fromPosition, instigator, *this, damage, with));
  SetCurrentHp(CurrentHp() - totalDamage);
}

void BaseCharacterEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                         const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                         int32_t totalDamage, const HitWith& with) {
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  // What a buff does over time comes with neither weapon nor skill. It is no blow: that has worn the blade and given
  // its poison already.
  const bool isBlow = !damageAmounts || with.weapon || with.skill;
  if (isBlow)
    Rule().OnCharacterReceivedDamage(instigator.TryGetEntity<BaseCharacterEntity>(), *this, combatAmountType,
                                     totalDamage, with);
  if (combatAmountType == CombatAmountType::Miss) return;
  InterruptCastingSkill();
  if (IsDead()) {
    if (attackComponent_) attackComponent_->CancelAttack();
    if (useSkillComponent_) useSkillComponent_->CancelSkill();
    if (reloadComponent_) reloadComponent_->CancelReload();
    ValidateRecovery(instigator);
  } else if (with.skill && with.skill->IsDebuff()) {
    ApplyBuff(with.skill->DataId(), BuffType::SkillDebuff, with.skillLevel, instigator);
  }
}

void BaseCharacterEntity::ValidateRecovery(const EntityInfo& causer) {
  if (!IsServer()) return;
  const auto keep = [&](int32_t value, int32_t max, void (ICharacterData::*set)(int32_t)) {
    const int32_t kept = std::max(0, std::min(value, max));
    if (kept != value) (this->*set)(kept);
  };
  keep(CurrentHp(), MaxHp(), &ICharacterData::SetCurrentHp);
  keep(CurrentMp(), MaxMp(), &ICharacterData::SetCurrentMp);
  keep(CurrentStamina(), MaxStamina(), &ICharacterData::SetCurrentStamina);
  keep(CurrentFood(), MaxFood(), &ICharacterData::SetCurrentFood);
  keep(CurrentWater(), MaxWater(), &ICharacterData::SetCurrentWater);
  if (IsDead() && !std::exchange(isKilled_, true))
    Killed(causer);  // what follows a deadly hit may find it dead as well
}

void BaseCharacterEntity::NotifyEnemySpottedToAllies(BaseCharacterEntity& enemy) {
  for (const CharacterSummonPtr& summon : summons.Items())
    if (auto* ally = engine::Cast<BaseCharacterEntity>(FindByObjectId(summon->objectId)))
      ally->NotifyEnemySpotted(*this, enemy);
}

// ---------------------------------------------------------------- dead and back

void BaseCharacterEntity::Killed(const EntityInfo& /*lastAttacker*/) {
  CancelRepeats();
  for (int i = buffs.Count() - 1; i >= 0; --i)
    if (!buffs[i]->GetBuff().doNotRemoveOnDead) buffs.RemoveAt(i);
  for (int i = summons.Count() - 1; i >= 0; --i) {
    const CharacterSummonPtr summon = summons[i];
    summons.RemoveAt(i);
    summon->UnSummon(*this);
  }
  skillUsages.Clear();
  CallAllOnDead();
}
void BaseCharacterEntity::AllOnDead() {
  isKilled_ = true;  // one that comes into the world dead was killed before
  if (reloadComponent_) reloadComponent_->CancelReload();
  if (attackComponent_) attackComponent_->CancelAttack();
  if (useSkillComponent_) useSkillComponent_->CancelSkill();
  ClearActionStates();
  onDead.Raise();
}

void BaseCharacterEntity::OnRespawn() {
  if (!IsServer()) return;
  StandsAt(transform->Position());
  respawnGroundedCheckCountDown = RESPAWN_GROUNDED_CHECK_DURATION;
  CallAllOnRespawn();
}
void BaseCharacterEntity::AllOnRespawn() {
  if (IsOwnerClient()) ClearActionStates();
  onRespawn.Raise();
  // Takes the time of death from the buffs that have outlived it, and not from those that it gets from now on.
  if (auto* buffs = gameObject->GetComponent<CharacterSkillAndBuffComponent>()) buffs->CatchUp();
}

// ---------------------------------------------------------------- rewarded

void BaseCharacterEntity::RewardExp(const Reward& reward, float multiplier, RewardGivenType rewardGivenType) {
  if (!IsServer()) return;
  int32_t rewardedExp = 0;
  const bool isLevelUp = Rule().RewardExp(*this, reward, multiplier, rewardGivenType, rewardedExp);
  if (const auto messages = GameInstance::ServerGameMessageHandlers())
    messages->NotifyRewardExp(ConnectionId(), rewardedExp);
  if (isLevelUp) CallAllOnLevelUp();
}
void BaseCharacterEntity::AllOnLevelUp() {
  if (BaseCharacterModel* shown = CharacterModel())
    shown->InstantiateEffect({GameInstance::Singleton()->levelUpEffect});
  onLevelUp.Raise();
}

void BaseCharacterEntity::RewardCurrencies(const Reward& reward, float multiplier, RewardGivenType rewardGivenType) {
  if (!IsServer()) return;
  int32_t rewardedGold = 0;
  Rule().RewardCurrencies(*this, reward, multiplier, rewardGivenType, rewardedGold);
  const auto messages = GameInstance::ServerGameMessageHandlers();
  if (!messages) return;
  messages->NotifyRewardGold(ConnectionId(), rewardedGold);
  for (const CurrencyAmount& given : reward.currencies)
    if (given.currency && given.amount != 0)
      messages->NotifyRewardCurrency(ConnectionId(), given.currency->DataId(), given.amount);
}

}  // namespace Kalvora
