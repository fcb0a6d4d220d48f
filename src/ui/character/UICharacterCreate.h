// Makes a new character: the player picks a race, a body, a class and a side, sees each choice at once on a figure, and
// gives it a name. It is saved, and the list of characters shows it.
//
// A game with servers overrides OnClickCreate and asks there for what is made here.
#pragma once

#include "ui/character/UICharacter.h"
#include "ui/character/UICharacterClass.h"
#include "ui/character/UIFaction.h"
#include "ui/framework/UIList.h"

namespace engine {
class Button;
class InputField;
class Toggle;
}  // namespace engine

namespace Kalvora {

struct CharacterRaceTogglePair {
  CharacterRace* race = nullptr;
  Ref<engine::Toggle> toggle;
  static void Describe(ClassBuilder<CharacterRaceTogglePair>& pair);
};

class UICharacterCreate : public Described<UICharacterCreate, UIBase> {
 public:
  static void Describe(ClassBuilder<UICharacterCreate>& panel);
  Ref<GameObject> characterModelContainer;           // where in the scene the figures stand
  std::vector<CharacterRaceTogglePair> raceToggles;  // without any, bodies of all races are listed
  // The lists. Without an entry or a container the first of its kind is taken.
  Ref<UICharacter> uiCharacterPrefab;  // bodies
  Ref<GameObject> uiCharacterContainer;
  Ref<UICharacterClass> uiCharacterClassPrefab;
  Ref<GameObject> uiCharacterClassContainer;
  Ref<UIFaction> uiFactionPrefab;
  Ref<GameObject> uiFactionContainer;
  // What is chosen, told in full.
  Ref<UICharacter> uiCharacter;  // the character as it would begin
  Ref<UIFaction> uiFaction;
  Ref<engine::InputField> inputCharacterName;  // of older layouts: becomes the wrapper below
  Ref<InputFieldWrapper> uiInputCharacterName;
  Ref<engine::Button> buttonCreate;
  Event<> eventOnCreateCharacter;  // it is saved
  Event<ICharacterData*> eventOnSelectCharacter;
  Event<Faction*> eventOnSelectFaction;
  Event<BaseCharacter*> eventOnSelectCharacterClass;

  BaseCharacterModel* SelectedModel() const { return selectedModel_; }
  const std::vector<PlayerCharacter*>& SelectableCharacterClasses() const { return selectableCharacterClasses_; }
  PlayerCharacter* SelectedPlayerCharacter() const { return selectedPlayerCharacter_; }
  Faction* SelectedFaction() const { return selectedFaction_; }
  int32_t SelectedEntityId() const { return selectedEntityId_; }
  int32_t SelectedDataId() const { return selectedDataId_; }
  int32_t SelectedFactionId() const { return selectedFactionId_; }

  void Awake() override;
  virtual std::vector<BasePlayerCharacterEntity*> GetCreatableCharacters() const;
  virtual std::vector<Faction*> GetSelectableFactions() const;
  virtual void LoadCharacters();
  virtual void LoadFactions();
  void OnEnable() override;
  void OnDisable() override;
  void Update() override;
  void OnShow() override { GiveKeysToName(); }
  virtual void OnRaceToggleUpdate(CharacterRace* race, bool isOn);
  virtual void OnClickCreate();
  virtual bool SaveCreatingPlayerCharacter(const std::string& characterName);  // false: nothing was saved
  bool MigrateInputComponent();                                                // whether there was such a field

 protected:
  void GiveKeysToName() const;
  std::string TypedName() const;  // without the spaces around it
  virtual void OnSelectCharacter(IPlayerCharacterData* playerCharacterData);
  virtual void OnSelectCharacterClass(BaseCharacter* baseCharacter);
  virtual void OnSelectFaction(Faction* faction);

 private:
  // One of the three lists, and what is selected in it.
  template <class TUI, class TManager>
  struct Choices {
    Ref<UIList> list;
    Ref<TManager> manager;
    void Prepare(const UICharacterCreate& panel, const Ref<TUI>& prefab, const Ref<GameObject>& container);
  };
  void PrepareLists();
  void Dress() const;
  void ShowBeginner() const;

  Choices<UICharacter, UICharacterSelectionManager> bodies_;
  Choices<UICharacterClass, UICharacterClassSelectionManager> classes_;
  Choices<UIFaction, UIFactionSelectionManager> factions_;
  OrderedMap<int32_t, Ref<BaseCharacterModel>> characterModelByEntityId_;
  OrderedMap<int32_t, std::vector<PlayerCharacter*>> playerCharacterDataByEntityId_;
  std::vector<CharacterRace*> selectedRaces_;
  std::vector<PlayerCharacter*> selectableCharacterClasses_;
  Ref<BaseCharacterModel> selectedModel_;
  PlayerCharacter* selectedPlayerCharacter_ = nullptr;
  Faction* selectedFaction_ = nullptr;
  int32_t selectedEntityId_ = 0, selectedDataId_ = 0, selectedFactionId_ = 0;
};

}  // namespace Kalvora
