#include "ui/items/UICharacterSkills.h"

#include "core/GameInstance.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "ui/items/ListFilters.h"
#include "ui/items/UICharacterSkillDragHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterSkills> registered;

void UICharacterSkills::Describe(ClassBuilder<UICharacterSkills>& list) {
  list.Fields<&UICharacterSkills::filterCategories, &UICharacterSkills::filterSkillTypes>();
}

// ---------------------------------------------------------------- what it lists

void UICharacterSkills::UpdateData(const CharacterRef& character) {
  UpdateData(character,
             character ? CharacterDataExtension::GetStats(*character, {.equipment = true}).skills : SkillMap());
}
void UICharacterSkills::UpdateData(const CharacterRef& character, const SkillMap& skills) {
  SetCharacter(character);
  loadedList_ = skills;
  GenerateList();
}
void UICharacterSkills::UpdateData(const CharacterRef& character, const OrderedMap<int32_t, int16_t>& skills) {
  SkillMap found;
  for (const auto& [dataId, level] : skills)
    if (BaseSkill* skill = GameInstance::Skills().Get(dataId)) found[skill] = level;
  UpdateData(character, found);
}
void UICharacterSkills::UpdateData(const CharacterRef& character, const std::vector<SkillLevel>& skills) {
  SkillMap found;
  for (const SkillLevel& each : skills)
    if (each.skill) found[each.skill] = each.level;
  UpdateData(character, found);
}

void UICharacterSkills::ShowPlayingCharacter(IPlayerCharacterData& character) { UpdateData(&character); }
void UICharacterSkills::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onDataIdChange, entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation,
         entity.onEquipItemsOperation, entity.onSkillsOperation);
}

// ---------------------------------------------------------------- the list

bool UICharacterSkills::IsListed(const BaseSkill& skill) const {
  return AllowsCategoryOf(skill, filterCategories) && Allows(filterSkillTypes, skill.SkillType());
}

void UICharacterSkills::GenerateList() {
  const CharacterRef character = Character();
  const SkillMap skills = character ? loadedList_ : SkillMap();
  Described::GenerateList(skills, [&](int, const auto& record, UICharacterSkill& entry) {
    const auto& [skill, level] = record;
    if (!skill || !IsListed(*skill)) return false;
    const int32_t learned = CharacterDataExtension::IndexOfSkill(*character, skill->DataId());
    const int16_t learnedLevel = learned < 0 ? int16_t{0} : character->Skills()[learned]->level;
    entry.Setup({CharacterSkill::Create(*skill, learnedLevel), level}, character, learned);
    if (auto* drag = entry.gameObject->GetComponentInChildren<UICharacterSkillDragHandler>(true))
      drag->SetupForSkills(&entry);
    return true;
  });
  if (skills.Empty()) HideDialog();
}

void UICharacterSkills::ForgetSelection() { CacheSelectionManager().Clear(); }  // the dialog stays for the same skill

}  // namespace Kalvora
