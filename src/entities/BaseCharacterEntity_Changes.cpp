// What changes of a character lead to: its totals are worked out anew, its models change, listeners hear of it. Lists
// are told once a frame, for a rule may touch many entries at once.
#include "entities/BaseCharacterEntity.h"
#include "gamedata/Buff.h"
#include "inventory/ItemStacks.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

using engine::ListOperation;

enum List { WeaponSets, AttributeList, SkillList, BuffList, EquippedItems, CarriedItems, SummonList };

// ---------------------------------------------------------------- fields

void BaseCharacterEntity::OnLevelChange(bool, const int16_t& value) {
  isRecaching_ = true;
  CharacterDataCacheManager::MarkToMakeCaches(*this);
  onLevelChange.Raise(value);
}
void BaseCharacterEntity::OnEquipWeaponSetChange(bool, const uint8_t& value) {
  CharacterDataCacheManager::MarkToMakeCaches(*this);
  SetEquipWeaponsModels();
  onEquipWeaponSetChange.Raise(value);
}

// ---------------------------------------------------------------- lists

// Notes a change of a list. Totals that are asked for from now on are new; listeners hear of it in the next frame.
void BaseCharacterEntity::Record(int list, ListOperation operation, int index) {
  CharacterDataCacheManager::MarkListChange(*this);
  recaching_[list] = {true, operation, index};
}

void BaseCharacterEntity::OnSelectableWeaponSetsOperation(ListOperation operation, int index) {
  SetEquipWeaponsModels();
  Record(WeaponSets, operation, index);
}
void BaseCharacterEntity::OnAttributesOperation(ListOperation operation, int index) {
  Record(AttributeList, operation, index);
}
void BaseCharacterEntity::OnSkillsOperation(ListOperation operation, int index) { Record(SkillList, operation, index); }
void BaseCharacterEntity::OnEquipItemsOperation(ListOperation operation, int index) {
  SetEquipItemsModels();
  Record(EquippedItems, operation, index);
}
void BaseCharacterEntity::OnNonEquipItemsOperation(ListOperation operation, int index) {
  Record(CarriedItems, operation, index);
}
void BaseCharacterEntity::OnSummonsOperation(ListOperation operation, int index) {
  Record(SummonList, operation, index);
}

void BaseCharacterEntity::OnBuffsOperation(ListOperation operation, int index) {
  if (BaseCharacterModel* shown = CharacterModel()) shown->SetBuffs(buffs);
  if (BaseCharacterModel* shown = FpsModel()) shown->SetBuffs(buffs);
  const bool isNew =
      operation == ListOperation::Add || operation == ListOperation::Insert || operation == ListOperation::AddInitial;
  if (isNew && !buffs.Empty() && buffs[buffs.Count() - 1]->GetBuff().disallowMove) StopMove();
  Record(BuffList, operation, index);
}

// A cooldown is shown on its skill.
void BaseCharacterEntity::OnSkillUsagesOperation(ListOperation operation, int index) {
  onSkillUsagesOperation.Raise(operation, index);
  const bool isThere = operation == ListOperation::Add || operation == ListOperation::Insert ||
                       operation == ListOperation::Set || operation == ListOperation::Dirty ||
                       operation == ListOperation::AddInitial;
  if (!isThere || !skillUsages.HasIndex(index)) return;
  const int32_t skill = CharacterDataExtension::IndexOfSkill(*this, skillUsages[index]->dataId);
  if (skill >= 0) recaching_[SkillList] = {true, operation, skill};
}

// ---------------------------------------------------------------- once a frame

bool BaseCharacterEntity::IsRecaching() const {
  return isRecaching_ || std::ranges::any_of(recaching_, &RecachingState::isRecaching);
}

void BaseCharacterEntity::MakeCaches() {
  if (!IsRecaching()) return;
  if (isRecaching_) CharacterDataCacheManager::MarkToMakeCaches(*this);
  else CharacterDataCacheManager::MarkListChange(*this);
  const ListEvent* events[RECACHED_LISTS] = {
      &onSelectableWeaponSetsOperation, &onAttributesOperation,    &onSkillsOperation, &onBuffsOperation,
      &onEquipItemsOperation,           &onNonEquipItemsOperation, &onSummonsOperation};
  for (int list = 0; list < RECACHED_LISTS; ++list) {
    if (!recaching_[list].isRecaching) continue;
    events[list]->Raise(recaching_[list].operation, recaching_[list].index);
    recaching_[list] = {};
  }
  isRecaching_ = false;
}
void BaseCharacterEntity::ForceMakeCaches() {
  isRecaching_ = true;
  MakeCaches();
}

// ---------------------------------------------------------------- equipment, as it is seen

template <class Show>
static void OnBothModels(const BaseCharacterEntity& character, Show show) {
  if (BaseCharacterModel* thirdPerson = character.CharacterModel()) show(*thirdPerson);
  if (BaseCharacterModel* firstPerson = character.FpsModel()) show(*firstPerson);
}

void BaseCharacterEntity::SetEquipWeaponsModels() {
  const EquipWeaponsPtr weapons = EquipWeapons();
  std::string signature;
  const auto add = [&](char hand, const CharacterItemPtr& item) {
    if (item && item->GetEquipmentItem()) signature += engine::Str(hand, item->dataId, ':', item->level);
  };
  add('0', weapons->rightHand);
  add('1', weapons->leftHand);
  if (signature == dirtyEquipWeapons_) return;
  dirtyEquipWeapons_ = std::move(signature);
  OnBothModels(*this, [&](BaseCharacterModel& shown) { shown.SetEquipWeapons(weapons); });
}

void BaseCharacterEntity::SetEquipItemsModels() {
  std::string signature;
  for (int i = 0; i < equipItems.Count(); ++i)
    if (const CharacterItemPtr& item = equipItems[i]; item->GetArmorItem())
      signature += engine::Str(i, ':', item->dataId, ':', item->level);
  if (signature == dirtyEquipItems_) return;
  dirtyEquipItems_ = std::move(signature);
  OnBothModels(*this, [&](BaseCharacterModel& shown) { shown.SetEquipItems(equipItems); });
}

// ---------------------------------------------------------------- recovery and loss

void BaseCharacterEntity::Recover(int32_t amount, CombatAmountType type, const EntityInfo& causer,
                                  const RecoveryEvent& event, int32_t (ICharacterData::*get)() const,
                                  void (ICharacterData::*set)(int32_t)) {
  amount = std::max(0, amount);
  const bool isLoss = type >= CombatAmountType::HpDecrease;
  (this->*set)(engine::SaturateTo<int32_t>(int64_t{(this->*get)()} + (isLoss ? -amount : amount)));
  CallAllAppendCombatText(type, DamageSource::None, 0, amount);
  event.Raise(causer, amount);
}

#define RECOVERY(Vital)                                                                         \
  void BaseCharacterEntity::OnBuff##Vital##Recovery(const EntityInfo& causer, int32_t amount) { \
    Recover(amount, CombatAmountType::Vital##Recovery, causer, onBuff##Vital##Recovery,         \
            &ICharacterData::Current##Vital, &ICharacterData::SetCurrent##Vital);               \
  }                                                                                             \
  void BaseCharacterEntity::OnBuff##Vital##Decrease(const EntityInfo& causer, int32_t amount) { \
    Recover(amount, CombatAmountType::Vital##Decrease, causer, onBuff##Vital##Decrease,         \
            &ICharacterData::Current##Vital, &ICharacterData::SetCurrent##Vital);               \
  }
RECOVERY(Hp)
RECOVERY(Mp)
RECOVERY(Stamina)
RECOVERY(Food)
RECOVERY(Water)
#undef RECOVERY

}  // namespace Kalvora
