#include "ui/items/UICharacterSummon.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "ui/character/UICharacter.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterSummon, UICharacterSummonSelectionManager> registered;

void UICharacterSummon::Describe(ClassBuilder<UICharacterSummon>& entry) {
  using Self = UICharacterSummon;
  entry
      .Fields<&Self::formatKeyTitle, &Self::formatKeySummonRemainsDuration, &Self::formatKeySummonStack,
              &Self::uiTextTitle, &Self::uiTextRemainsDuration, &Self::uiTextStack, &Self::imageIcon,
              &Self::uiCharacter, &Self::onTypeIsSkill, &Self::onTypeIsPet, &Self::onStackEntriesEmpty,
              &Self::onStackEntriesNotEmpty>()
      .Methods<&Self::OnClickUnSummon>();
}

// ---------------------------------------------------------------- what it shows

static const BaseGameData* SourceOf(const CharacterSummon& summon) {
  if (summon.type == SummonType::Skill) return GameInstance::Skills().Get(summon.dataId);
  if (summon.type == SummonType::PetItem) return GameInstance::Items().Get(summon.dataId);
  return nullptr;
}

void UICharacterSummon::UpdateData() {
  const CharacterSummonPtr& summon = Data();
  const uint32_t objectId = summon ? summon->objectId : 0;
  if (std::exchange(shownObjectId_, objectId) != objectId) remains_.Stop();
  remains_.Take(summon ? summon->summonRemainsDuration : 0);

  if (summon && summon->type == SummonType::PetItem) onTypeIsPet.Raise();
  if (summon && summon->type == SummonType::Skill) onTypeIsSkill.Raise();
  const BaseGameData* source = summon ? SourceOf(*summon) : nullptr;
  WriteText(uiTextTitle, formatKeyTitle, TitleOf(source));
  ShowIcon(imageIcon, source ? source->icon : nullptr);
  if (!uiCharacter) return;
  BaseMonsterCharacterEntity* creature = source ? summon->CacheEntity() : nullptr;
  uiCharacter->SetVisible(creature != nullptr);
  uiCharacter->SetNotForOwningCharacter(true);
  if (creature) uiCharacter->SetData(creature);
}

void UICharacterSummon::UpdateUI() {
  if (Data()) remains_.CatchUp(Data()->summonRemainsDuration);
}
void UICharacterSummon::Update() {
  Described::Update();
  remains_.Count();
  const float remains = remains_.Seconds();
  WriteTextOrHide(uiTextRemainsDuration,
                  remains <= 0 ? "" : FormatText(formatKeySummonRemainsDuration, FormatNumber(remains, "N0")));
}
void UICharacterSummon::OnDisable() {
  Described::OnDisable();
  remains_.Stop();
}

// ---------------------------------------------------------------- several of one kind

void UICharacterSummon::Setup(CharacterSummonPtr data, const CharacterRef& character, int32_t indexOfData) {
  Described::Setup(std::move(data), character, indexOfData);
  ClearStackingEntries();
}
void UICharacterSummon::AddStackingEntry(const CharacterSummonPtr& summon) {
  stackingEntries_[summon->objectId] = summon;
  OnStackingEntriesUpdate();
}
void UICharacterSummon::RemoveStackingEntry(uint32_t objectId) {
  stackingEntries_.Remove(objectId);
  OnStackingEntriesUpdate();
}
void UICharacterSummon::ClearStackingEntries() {
  stackingEntries_.Clear();
  OnStackingEntriesUpdate();
}
void UICharacterSummon::OnStackingEntriesUpdate() {
  WriteText(uiTextStack, formatKeySummonStack, stackingEntries_.Count() + 1);
  (stackingEntries_.Empty() ? onStackEntriesEmpty : onStackEntriesNotEmpty).Raise();
}

void UICharacterSummon::OnClickUnSummon() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const bool canGo = Data() && (Data()->type == SummonType::PetItem || Data()->type == SummonType::Custom);
  if (player && canGo) player->CallServerUnSummon(Data()->objectId);
}

}  // namespace Kalvora
