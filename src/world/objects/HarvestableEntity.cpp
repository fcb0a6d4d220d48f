#include "world/objects/HarvestableEntity.h"

#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "combat/GameSpawnArea.h"
#include "core/GameInstance.h"
#include "core/WeightedRandomizer.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Harvestable.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerNotices.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<HarvestableEntity> registered;

void HarvestableEntity::Describe(ClassBuilder<HarvestableEntity>& entity) {
  entity
      .Fields<&HarvestableEntity::maxHp, &HarvestableEntity::harvestable, &HarvestableEntity::collectType,
              &HarvestableEntity::colliderDetectionRadius, &HarvestableEntity::destroyDelay,
              &HarvestableEntity::destroyRespawnDelay, &HarvestableEntity::onHarvestableDestroy>()
      .Receives<&HarvestableEntity::AllOnHarvestableDestroy>(engine::To::All, engine::From::Server);
}

HarvestableEntity::HarvestableEntity() { isStaticHitBoxes = true; }

std::string HarvestableEntity::EntityTitle() const {
  std::string title = DamageableEntity::EntityTitle();
  return title.empty() && harvestable ? harvestable->Title() : title;
}

void HarvestableEntity::PrepareRelatesData() {
  DamageableEntity::PrepareRelatesData();
  GameInstance::AddHarvestables({harvestable});
}

// ---------------------------------------------------------------- there and gone

void HarvestableEntity::EntityAwake() {
  DamageableEntity::EntityAwake();
  const GameInstance& game = *GameInstance::Singleton();
  gameObject->tag = game.harvestableTag;
  gameObject->layer = game.harvestableLayer;
}

void HarvestableEntity::OnSetup() {
  DamageableEntity::OnSetup();
  life_.Begin();
  InitStats();
}

void HarvestableEntity::InitStats() {
  if (IsServer()) SetCurrentHp(MaxHp());
}

void HarvestableEntity::DestroyAndRespawn() {
  if (!IsServer()) return;
  SetCurrentHp(0);
  if (!life_.End()) return;
  Call<&HarvestableEntity::AllOnHarvestableDestroy>();
  life_.Replace(destroyDelay, destroyRespawnDelay);
}

void HarvestableEntity::MakeWayForBuildings() { life_.MakeWayForBuildings(); }

// ---------------------------------------------------------------- harvested

namespace {

struct Harvest {
  float damage = 0;
  const Harvestable::Drops* items = nullptr;  // none: it doesn't work here
};

// By what the designer lists for this weapon type, or this skill.
template <class Tool, class Effectiveness>
Harvest MakeHarvest(const OrderedMap<Tool*, const Effectiveness*>& effectivenesses,
                    const OrderedMap<Tool*, Harvestable::Drops>& items, Tool* tool,
                    const IncrementalMinMaxFloat& amount, int16_t level, int32_t randomSeed) {
  const auto* effectiveness = effectivenesses.Find(tool);
  const Harvestable::Drops* drops = items.Find(tool);
  if (!effectiveness || !drops) return {};
  return {amount.GetAmount(level).Random(randomSeed) * (*effectiveness)->damageEffectiveness, drops};
}

Harvest HarvestWith(const Harvestable& from, const HitWith& with, int32_t randomSeed) {
  if (with.skill && with.skillLevel >= 1) {
    const HarvestType type = with.skill->GetHarvestType();
    if (type == HarvestType::BasedOnSkill)
      return MakeHarvest(from.CacheSkillHarvestEffectivenesses(), from.CacheSkillHarvestItems(), with.skill,
                         with.skill->GetHarvestDamageAmount(), with.skillLevel, randomSeed);
    if (type != HarvestType::BasedOnWeapon) return {};
  }
  const IWeaponItem* weapon = with.weapon ? with.weapon->GetWeaponItem() : nullptr;
  if (!weapon) return {};
  return MakeHarvest(from.CacheHarvestEffectivenesses(), from.CacheHarvestItems(), weapon->WeaponType(),
                     weapon->HarvestDamageAmount(), with.weapon->level, randomSeed);
}

}  // namespace

// One fitting weapon of two is enough: a character strikes with each in turn.
bool HarvestableEntity::CanBeHarvestedBy(const BaseCharacterEntity& character) const {
  if (!harvestable) return false;
  return std::ranges::any_of(std::array{false, true}, [&](bool isLeftHand) {
    const IWeaponItem* weapon = CharacterDataExtension::GetAvailableWeapon(character, isLeftHand)->GetWeaponItem();
    return weapon && harvestable->CacheHarvestEffectivenesses().Has(weapon->WeaponType());
  });
}

void HarvestableEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap&,
                                           const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                                           int32_t& totalDamage) {
  const Harvest harvest = harvestable ? HarvestWith(*harvestable, with, randomSeed) : Harvest();
  if (harvest.items)
    if (const auto drop = WeightedRandomizer(*harvest.items).TakeOne())
      Yield(instigator.TryGetEntity<BaseCharacterEntity>(), **drop, harvest.damage);
  if (!harvest.items && !with.skill) RefuseTool(instigator);
  combatAmountType = CombatAmountType::NormalDamage;
  totalDamage = std::max(0, GameInstance::Singleton()->gameplayRule->GetTotalDamage(fromPosition, instigator, *this,
                                                                                    harvest.damage, with));
  SetCurrentHp(CurrentHp() - totalDamage);
}

static void TellNowAndThen(const BasePlayerCharacterEntity& player, UITextKeys message, double& next) {
  constexpr double SECONDS_BETWEEN = 3;  // as long as the line is read
  const double now = engine::App::Current().time.time;
  if (now < next) return;
  next = now + SECONDS_BETWEEN;
  player.SendGameMessage(message);
}

// Tells a player that the weapon can't harvest this, unless it was hit by chance in a fight.
void HarvestableEntity::RefuseTool(const EntityInfo& instigator) {
  const auto* player = instigator.TryGetEntity<BasePlayerCharacterEntity>();
  if (player && !player->TryGetTargetEntity<BaseCharacterEntity>())
    TellNowAndThen(*player, UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON, nextRefusal_);
}

void HarvestableEntity::Yield(BaseCharacterEntity* harvester, const ItemDropByWeight& drop, float damage) {
  const auto amount = engine::SaturateTo<int16_t>(engine::ToInt(damage * drop.amountPerDamage));
  const CharacterItemPtr item = amount > 0 ? CharacterItem::Create(*drop.item, 1, amount) : nullptr;
  const bool isCollected =
      item && harvester && collectType == HarvestableCollectType::CollectToInventory &&
      !CharacterDataExtension::IncreasingItemsWillOverwhelming(*harvester, item->dataId, item->amount);
  if (isCollected) {
    if (const auto messages = GameInstance::ServerGameMessageHandlers())
      messages->NotifyRewardItem(harvester->ConnectionId(), item->dataId, item->amount);
    CharacterDataExtension::IncreaseItems(*harvester, item);
    CharacterDataExtension::FillEmptySlots(*harvester);
  }
  if (harvester)
    harvester->RewardExp({.exp = engine::ToInt(damage * static_cast<float>(harvestable->expPerDamage))}, 1,
                         RewardGivenType::Harvestable);
  if (!item || isCollected) return;
  ItemDropEntity::DropItem(*this, item, {});
  const auto* player = engine::Cast<BasePlayerCharacterEntity>(harvester);
  if (player && collectType == HarvestableCollectType::CollectToInventory)  // or the player would keep striking
    TellNowAndThen(*player, UITextKeys::UI_ERROR_WILL_OVERWHELMING, nextRefusal_);
}

void HarvestableEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                       const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                       int32_t totalDamage, const HitWith& with) {
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  GameInstance::Singleton()->gameplayRule->OnHarvestableReceivedDamage(instigator.TryGetEntity<BaseCharacterEntity>(),
                                                                       *this, combatAmountType, totalDamage, with);
  if (combatAmountType != CombatAmountType::Miss && IsDead()) DestroyAndRespawn();
}

}  // namespace Kalvora
