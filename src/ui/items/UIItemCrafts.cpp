#include "ui/items/UIItemCrafts.h"

#include "character/CharacterRecords.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "world/buildings/WorkbenchEntity.h"

namespace Kalvora {

static const engine::Register<UIItemCrafts> registered;

void UIItemCrafts::Describe(ClassBuilder<UIItemCrafts>& list) { list.Fields<&UIItemCrafts::uiTextCrafter>(); }

void UIItemCrafts::Show(enum CrafterType crafterType, BaseGameEntity* targetEntity) {
  crafterType_ = crafterType;
  targetEntity_ = targetEntity;
  std::vector<ItemCraft> recipes;
  if (crafterType == CrafterType::Workbench) {
    // Of two recipes for one thing the workbench knows the later: what is shown is what it makes.
    if (const auto* workbench = engine::Cast<WorkbenchEntity>(targetEntity))
      for (const auto& [dataId, recipe] : workbench->CacheItemCrafts()) recipes.push_back(recipe);
    UpdateData(recipes);
  } else if (crafterType == CrafterType::Character) {
    if (const IPlayerCharacterData* player = PlayingCharacter())
      for (const CharacterSkillPtr& record : player->Skills()) {
        const BaseSkill* skill = record ? record->GetSkill() : nullptr;
        if (skill && skill->IsCraftItem()) recipes.push_back(skill->ItemCraft());
      }
    UpdateData(recipes);
  }
  ShowCrafter();
  Show();
}
void UIItemCrafts::ShowCrafter() {
  WriteText(uiTextCrafter,
            targetEntity_ ? targetEntity_->EntityTitle() : LanguageManager::GetText("UI_LABEL_CRAFTING"));
}

// Known again by what they make: the player may be about to click.
void UIItemCrafts::UpdateData(const std::vector<ItemCraft>& itemCrafts) {
  std::vector<std::pair<int32_t, const ItemCraft*>> recipes;
  for (const ItemCraft& recipe : itemCrafts)
    recipes.emplace_back(recipe.craftingItem ? recipe.craftingItem->DataId() : 0, &recipe);
  GenerateList(recipes, [this](int, const std::pair<int32_t, const ItemCraft*>& recipe, UIItemCraft& entry) {
    entry.Setup(crafterType_, targetEntity_, *recipe.second);
  });
}

void UIItemCrafts::Update() {
  if (language_.HasChanged()) ShowCrafter();
  if (crafterType_ == CrafterType::Workbench && !targetEntity_) Hide();  // the workbench has been torn down
}

}  // namespace Kalvora
