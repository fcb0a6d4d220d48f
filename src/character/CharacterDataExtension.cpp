#include "character/CharacterDataExtension.h"

#include "core/ExpTree.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/net/NetworkBehaviour.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/StatusEffect.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"

namespace Kalvora::CharacterDataExtension {

// ---------------------------------------------------------------- its template

Ref<BaseCharacterEntity> GetEntityPrefab(const ICharacterData& character) {
  const Ref<BaseCharacterEntity> prefab = GameInstance::CharacterEntities().Get(character.EntityId());
  if (!prefab)
    engine::LogWarning("GetEntityPrefab", engine::Str("Cannot find character entity with id: ", character.EntityId()));
  return prefab;
}

// A copy without a life of its own: it takes no part in the network, and nothing on it is meant for its owner or
// others.
BaseCharacterModel* InstantiateModel(const ICharacterData& character, GameObject* parent) {
  const Ref<BaseCharacterEntity> prefab = GetEntityPrefab(character);
  if (!prefab) {
    engine::LogWarning("InstantiateModel", engine::Str("Cannot find character entity with id: ", character.EntityId()));
    return nullptr;
  }
  GameObject& copy = engine::Instantiate(*prefab->gameObject, {.parent = parent, .worldPose = false, .active = false});
  for (auto* networked : copy.GetComponentsInChildren<engine::NetworkBehaviour>(true)) networked->SetEnabled(false);
  const auto& entity = *copy.GetComponent<BaseCharacterEntity>();
  for (const auto* objects : {&entity.ownerObjects, &entity.nonOwnerObjects})
    for (const Ref<GameObject>& object : *objects)
      if (object) object->SetActive(false);
  GenericUtils::SetLayerRecursively(copy, GameInstance::Singleton()->characterLayer, true);
  copy.SetActive(true);
  copy.transform.SetLocalPosition({});
  const auto* models = copy.GetComponent<CharacterModelManager>();
  return models && models->mainTpsModel ? models->mainTpsModel.Get() : copy.GetComponent<BaseCharacterModel>();
}

// ---------------------------------------------------------------- levels, weapon sets

int32_t GetNextLevelExp(const ICharacterData& character) {
  return ExpToNextLevel(GameInstance::Singleton()->expTree, character.Level());
}

void FillWeaponSetsIfNeeded(ICharacterData& character, uint8_t equipWeaponSet) {
  const auto* entity = dynamic_cast<const BaseGameEntity*>(&character);
  if (entity && !entity->IsServer()) {
    engine::LogWarning("CharacterDataExtension", "Client can't fill weapon sets");
    return;
  }
  RecordList<EquipWeaponsPtr>& sets = character.SelectableWeaponSets();
  while (sets.Count() <= equipWeaponSet) sets.Add(std::make_shared<EquipWeapons>());
}

// ---------------------------------------------------------------- status effects

void ApplyStatusEffect(const std::vector<StatusEffectApplying>& statusEffects, int16_t level, const EntityInfo& applier,
                       BaseCharacterEntity* target) {
  if (level < 1 || !target) return;
  // Walks over a copy: the buff that is given may replace the very one whose list this is.
  for (const StatusEffectApplying& each : std::vector(statusEffects)) {
    if (!each.statusEffect || engine::App::Current().random.Value() > each.chance.GetAmount(level)) continue;
    target->ApplyBuff(each.statusEffect->DataId(), BuffType::StatusEffect, each.buffLevel.GetAmount(level), applier);
  }
}

// ---------------------------------------------------------------- records as numbers

OrderedMap<int32_t, int16_t> ToAttributeAmountDictionary(const RecordList<CharacterAttributePtr>& list) {
  OrderedMap<int32_t, int16_t> amounts;
  for (const CharacterAttributePtr& each : list) amounts[each->dataId] = each->amount;
  return amounts;
}
OrderedMap<int32_t, int16_t> ToSkillLevelDictionary(const RecordList<CharacterSkillPtr>& list) {
  OrderedMap<int32_t, int16_t> levels;
  for (const CharacterSkillPtr& each : list) levels[each->dataId] = each->level;
  return levels;
}
std::vector<CharacterAttributePtr> ToCharacterAttributes(const OrderedMap<int32_t, int16_t>& amounts) {
  std::vector<CharacterAttributePtr> list;
  for (const auto& [dataId, amount] : amounts) list.push_back(CharacterAttribute::Create(dataId, amount));
  return list;
}
std::vector<CharacterSkillPtr> ToCharacterSkills(const OrderedMap<int32_t, int16_t>& levels) {
  std::vector<CharacterSkillPtr> list;
  for (const auto& [dataId, level] : levels) list.push_back(CharacterSkill::Create(dataId, level));
  return list;
}

}  // namespace Kalvora::CharacterDataExtension
