#include "combat/BaseMonsterCharacterEntity.h"

#include <algorithm>

#include "character/BaseGameplayRule.h"
#include "combat/GameSpawnArea.h"
#include "combat/MonsterActivityComponent.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "entities/OverHead.h"
#include "gamedata/BaseSkill.h"
#include "presentation/models/BaseCharacterModel.h"
#include "ui/hud/UICharacterEntity.h"

namespace Kalvora {

static const engine::Register<BaseMonsterCharacterEntity> registered;

BaseMonsterCharacterEntity::BaseMonsterCharacterEntity() = default;
BaseMonsterCharacterEntity::~BaseMonsterCharacterEntity() = default;

void BaseMonsterCharacterEntity::Describe(ClassBuilder<BaseMonsterCharacterEntity>& monster) {
  monster.Fields<&BaseMonsterCharacterEntity::characterDatabase, &BaseMonsterCharacterEntity::isOverrideCharacteristic,
                 &BaseMonsterCharacterEntity::overrideCharacteristic, &BaseMonsterCharacterEntity::destroyDelay,
                 &BaseMonsterCharacterEntity::destroyRespawnDelay>();
}

// ---------------------------------------------------------------- identity

std::string BaseMonsterCharacterEntity::EntityTitle() const {
  std::string title = BaseCharacterEntity::EntityTitle();
  return title.empty() && characterDatabase ? characterDatabase->Title() : title;
}

EntityInfo BaseMonsterCharacterEntity::GetInfo() const {
  EntityInfo info{.type = std::string(EntityTypes::Monster),
                  .objectId = ObjectId(),
                  .id = engine::Str(ObjectId()),
                  .dataId = DataId(),
                  .isInSafeArea = IsInSafeArea()};
  info.SetSummoner(Summoner());
  return info;
}

void BaseMonsterCharacterEntity::PrepareRelatesData() {
  BaseCharacterEntity::PrepareRelatesData();
  GameInstance::AddCharacters({characterDatabase});
}

MonsterCharacteristic BaseMonsterCharacterEntity::Characteristic() const {
  return isOverrideCharacteristic || !characterDatabase ? overrideCharacteristic : characterDatabase->characteristic;
}

// ---------------------------------------------------------------- made and set up

void BaseMonsterCharacterEntity::EntityAwake() {
  BaseCharacterEntity::EntityAwake();
  gameObject->tag = GameInstance::Singleton()->monsterTag;
}

void BaseMonsterCharacterEntity::OnSetup() {
  movementSecure = MovementSecure::ServerAuthoritative;
  BaseCharacterEntity::OnSetup();
  // Or its first step on the ground would count as a fall.
  StandsAt(transform->Position());
  if (IsClient()) {
    const GameInstance& game = *GameInstance::Singleton();
    if (miniMapObjects_.empty())  // one that comes back has them
      miniMapObjects_ = InstantiateAt(*miniMapUiTransform, game.monsterCharacterMiniMapObjects);
    InstantiateUI(game.monsterCharacterUI);
  }
  life_.Begin();
  InitStats();
}

void BaseMonsterCharacterEntity::InitStats() {
  if (!IsServer()) return;
  if (Level() <= 0 && characterDatabase) SetLevel(characterDatabase->defaultLevel);
  ForceMakeCaches();
  SetCurrentHp(MaxHp());
  SetCurrentMp(MaxMp());
  SetCurrentStamina(MaxStamina());
  SetCurrentFood(MaxFood());
  SetCurrentWater(MaxWater());
}

// ---------------------------------------------------------------- each frame

// On a server it sleeps while no player sees it. A hidden one must stay awake, or it would hide for ever. Fixed steps
// use the last frame's value: with a thousand monsters, each access to their observers is a cache miss.
bool BaseMonsterCharacterEntity::UpdateEntityComponents() const {
  if (engine::App::Current().time.inFixedStep) return !isResting_;
  return !IsServer() || Identity().ObserverCount() > 0 || Identity().IsHide();
}

bool BaseMonsterCharacterEntity::IsFarFromHome() const {
  constexpr float CHASE = 35;  // metres, and some more than it mostly is
  const float away = IsSummoned() ? 0 : Distance(transform->Position(), SpawnPosition());
  if (away <= CHASE) return false;
  const auto* activity = gameObject->GetComponent<MonsterActivityComponent>();
  return !activity || away > CHASE + activity->randomWanderDistance;  // some wander far, and hunt there
}

// Returns a monster that was led away to its home, also from a floor whose stairs may be gone.
static void GoHome(BaseMonsterCharacterEntity& monster) {
  constexpr float AWAY = 10, STOREY = 2.5f;  // metres
  const Vector3 way = monster.SpawnPosition() - monster.transform->Position();
  if (way.Magnitude() > AWAY || std::abs(way.y) > STOREY)
    monster.Teleport(monster.SpawnPosition(), monster.transform->Rotation());
}
// Whether players have kept it away from home for too long, by walling it in or by running from it.
bool BaseMonsterCharacterEntity::IsKeptFromHome() {
  constexpr double PATIENCE = 300;  // seconds
  const double now = engine::App::Current().time.unscaledTime;
  if (!IsFarFromHome() || IsDead()) wasHomeAt_ = now;
  return now - wasHomeAt_ > PATIENCE;
}

void BaseMonsterCharacterEntity::EntityUpdate() {
  const bool isSeen = UpdateEntityComponents();
  if (isSeen == isResting_) {
    isResting_ = !isSeen;
    if (BaseCharacterModel* shown = CharacterModel()) shown->SetIsResting(isResting_);
    if (isResting_ && !IsSummoned()) GoHome(*this);
  }
  if (isSeen) BaseCharacterEntity::EntityUpdate();
  if (isSeen && IsServer() && IsKeptFromHome()) GoHome(*this);
  // Also while no player sees it: pets follow a player that travels far, and end with their summoner.
  if (IsSummoned() && IsServer()) StayNearSummoner();
}

void BaseMonsterCharacterEntity::StayNearSummoner() {
  BaseCharacterEntity* summoner = Summoner();
  if (!summoner || summoner->IsDead()) return NetworkDestroy();
  const GameInstance& game = *GameInstance::Singleton();
  const double now = engine::App::Current().time.unscaledTime;
  if (Distance(transform->Position(), summoner->transform->Position()) <= game.maxFollowSummonerDistance ||
      now - lastTeleportToSummonerTime_ <= static_cast<double>(TELEPORT_TO_SUMMONER_DELAY))
    return;
  lastTeleportToSummonerTime_ = now;
  Teleport(game.gameplayRule->GetSummonPosition(*summoner), game.gameplayRule->GetSummonRotation(*summoner));
}

// ---------------------------------------------------------------- summoned

void BaseMonsterCharacterEntity::Summon(BaseCharacterEntity& summoner, enum SummonType type, int16_t level) {
  SetSummoner(&summoner);
  summonType.Set(type);
  SetLevel(level);
  InitStats();
}

// A summoned monster may summon others. A client may be told that they did so in a circle, or thousands one after the
// other: then it counts as not summoned.
BaseCharacterEntity* BaseMonsterCharacterEntity::Summoner() const {
  if (summoner_ || !summonerObjectId.Get()) return summoner_;
  constexpr int MAX_DEPTH = 8;
  const auto summonerOf = [](const BaseCharacterEntity* summoned) {
    const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(summoned);
    return monster ? engine::Cast<BaseCharacterEntity>(FindByObjectId(monster->summonerObjectId.Get())) : nullptr;
  };
  BaseCharacterEntity* found = summonerOf(this);
  const BaseCharacterEntity* first = found;
  for (int depth = 0; first && depth < MAX_DEPTH; ++depth) first = summonerOf(first);
  return first ? nullptr : found;
}
void BaseMonsterCharacterEntity::SetSummoner(BaseCharacterEntity* summoner) {
  summoner_ = summoner;
  if (IsServer()) summonerObjectId.Set(summoner ? summoner->ObjectId() : 0);
}

// ---------------------------------------------------------------- fighting

void BaseMonsterCharacterEntity::SetAttackTarget(IDamageableEntity* target) {
  if (!target || target->Entity() == this || target->IsDead() || !target->CanReceiveDamageFrom(GetInfo())) return;
  const auto* current = TryGetTargetEntity<DamageableEntity>();
  if (!current || current->IsDead()) SetTargetEntity(target->Entity());
}

void BaseMonsterCharacterEntity::NotifyEnemySpottedToAllies(BaseCharacterEntity& enemy) {
  if (Characteristic() != MonsterCharacteristic::Assist || !characterDatabase) return;
  for (BaseCharacterEntity* ally : FindAliveCharacters(characterDatabase->visualRange, true, false, false))
    ally->NotifyEnemySpotted(*this, enemy);
}
void BaseMonsterCharacterEntity::NotifyEnemySpotted(BaseCharacterEntity& ally, BaseCharacterEntity& attacker) {
  if (Summoner() == &ally || Characteristic() == MonsterCharacteristic::Assist) SetAttackTarget(&attacker);
}

void BaseMonsterCharacterEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                                    const DamageMap& damageAmounts, const HitWith& with,
                                                    int32_t randomSeed, CombatAmountType& combatAmountType,
                                                    int32_t& totalDamage) {
  BaseCharacterEntity::ApplyReceiveDamage(fromPosition, instigator, damageAmounts, with, randomSeed, combatAmountType,
                                          totalDamage);
  auto* attacker = instigator.TryGetEntity<BaseCharacterEntity>();
  if (!attacker || IsDead()) return;
  const BaseGameEntity* target = GetTargetEntity();
  if (!target || (target != attacker && engine::App::Current().random.Value() > 0.5f)) SetAttackTarget(attacker);
}

void BaseMonsterCharacterEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                                const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                                int32_t totalDamage, const HitWith& with) {
  RecordReceivedDamage(instigator, totalDamage);
  BaseCharacterEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
}
void BaseMonsterCharacterEntity::OnBuffHpDecrease(const EntityInfo& causer, int32_t amount) {
  RecordReceivedDamage(causer, amount);
  BaseCharacterEntity::OnBuffHpDecrease(causer, amount);
}

void BaseMonsterCharacterEntity::RecordReceivedDamage(const EntityInfo& instigator, int32_t damage) {
  auto* attacker = instigator.TryGetEntity<BaseCharacterEntity>();
  if (const auto* summoned = engine::Cast<BaseMonsterCharacterEntity>(attacker); summoned && summoned->IsSummoned())
    attacker = summoned->Summoner();
  if (!attacker) return;
  std::erase_if(receivedDamageRecords_, [](const ReceivedDamageRecord& record) { return !record.attacker; });
  auto record = std::ranges::find(receivedDamageRecords_, attacker,
                                  [](const ReceivedDamageRecord& each) { return each.attacker.Get(); });
  if (record == receivedDamageRecords_.end()) record = receivedDamageRecords_.insert(record, {.attacker = attacker});
  record->totalReceivedDamage = GenericUtils::Increase(record->totalReceivedDamage, damage);
  record->lastReceivedDamageTime = engine::App::Current().time.unscaledTime;
}

float BaseMonsterCharacterEntity::GetMoveSpeed() const {
  return characterDatabase && ExtraMovementState() == ExtraMovementState::IsWalking
             ? characterDatabase->wanderMoveSpeed
             : BaseCharacterEntity::GetMoveSpeed();
}

// It has no hands of its own: all monsters strike with one weapon.
ActionData BaseMonsterCharacterEntity::GetAttackingData(bool& isLeftHand) const {
  isLeftHand = false;
  return {AnimActionType::AttackRightHand, 0, CharacterItem::Create(*GameInstance::Singleton()->monsterWeaponItem)};
}
ActionData BaseMonsterCharacterEntity::GetUsingSkillData(BaseSkill* skill, bool& isLeftHand) const {
  ActionData data = GetAttackingData(isLeftHand);
  const BaseCharacterModel* shown = CharacterModel();
  if (skill && shown &&
      shown->UseSkillActivateAnimationType(*skill) == SkillActivateAnimationType::UseActivateAnimation) {
    data.animActionType = AnimActionType::SkillRightHand;
    data.animationDataId = skill->DataId();
  }
  return data;
}
float BaseMonsterCharacterEntity::GetAttackDistance(bool /*isLeftHand*/) const {
  return characterDatabase ? characterDatabase->damageInfo.GetDistance() : 0;
}
float BaseMonsterCharacterEntity::GetAttackFov(bool /*isLeftHand*/) const {
  return characterDatabase ? characterDatabase->damageInfo.GetFov() : 0;
}

}  // namespace Kalvora
