// The skills that a character has access to: those of its class, what it has learned beside them, and what its
// equipment lends. The chosen one is explained by uiDialog, where the player learns more of it.
//
//   UpdateData(character, monster.Skills());      what is filled by hand, with notForOwningCharacter
#pragma once

#include "core/Ranges.h"
#include "ui/character/UIListForCharacter.h"
#include "ui/items/UICharacterSkill.h"

namespace Kalvora {

enum class SkillType : uint8_t;

class UICharacterSkills
    : public Described<UICharacterSkills, UIListForCharacter<UICharacterSkill, UICharacterSkillSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UICharacterSkills>& list);
  std::vector<std::string> filterCategories;  // empty: all
  std::vector<SkillType> filterSkillTypes;    // the same

  const SkillMap& LoadedList() const { return loadedList_; }  // with the levels that are shown

  void UpdateData(const CharacterRef& character);  // all that it has access to
  void UpdateData(const CharacterRef& character, const SkillMap& skills);
  void UpdateData(const CharacterRef& character, const OrderedMap<int32_t, int16_t>& skills);  // by data ids
  void UpdateData(const CharacterRef& character, const std::vector<SkillLevel>& skills);
  virtual void GenerateList();  // anew from LoadedList, as after a change of the filters

 protected:
  void ForgetSelection() override;
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  bool IsListed(const BaseSkill& skill) const;

  SkillMap loadedList_;
};

}  // namespace Kalvora
