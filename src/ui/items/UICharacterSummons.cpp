#include "ui/items/UICharacterSummons.h"

#include <algorithm>

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterSummons> registered;

namespace {
struct Companions {
  uint32_t objectId;  // of the first, by which they are known again
  int32_t index;      // where the first stands in the character's list
  std::vector<CharacterSummonPtr> summons;
};
}  // namespace

static std::vector<Companions> GroupsOf(const ICharacterData& character) {
  std::vector<Companions> groups;
  for (int i = 0; i < character.Summons().Count(); ++i) {
    const CharacterSummonPtr& summon = character.Summons()[i];
    if (!summon) continue;
    const auto same = std::ranges::find_if(groups, [&](const Companions& group) {
      const CharacterSummon& first = *group.summons.front();
      return summon->type == SummonType::Skill && first.type == SummonType::Skill && first.dataId == summon->dataId;
    });
    if (same != groups.end()) same->summons.push_back(summon);
    // The pet that came last is the first of all.
    else
      groups.insert(summon->type == SummonType::PetItem ? groups.begin() : groups.end(),
                    {summon->objectId, i, {summon}});
  }
  return groups;
}

void UICharacterSummons::UpdateData(const CharacterRef& character) {
  SetCharacter(character);
  GenerateList(character ? GroupsOf(*character) : std::vector<Companions>(),
               [&](int, const Companions& group, UICharacterSummon& entry) {
                 entry.Setup(group.summons.front(), character, group.index);
                 for (size_t i = 1; i < group.summons.size(); ++i) entry.AddStackingEntry(group.summons[i]);
               });
  if (!CacheSelectionManager().SelectedUI()) HideDialog();
}

// They change every second, and the dialog stays for the same ones.
void UICharacterSummons::ForgetSelection() { CacheSelectionManager().Clear(); }

void UICharacterSummons::ShowPlayingCharacter(IPlayerCharacterData& character) { UpdateData(&character); }
void UICharacterSummons::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onSummonsOperation);
}

}  // namespace Kalvora
