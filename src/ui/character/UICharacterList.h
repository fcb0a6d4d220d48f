// The player's saved characters: selects one, shows it as a figure, and starts the game with it or deletes it. How the
// game starts - alone, as host, with a friend - is set in the network manager already.
//
// A game with servers has other characters and other ways to start: it overrides the virtual methods.
#pragma once

#include "ui/character/UICharacter.h"
#include "ui/framework/UIList.h"

namespace engine {
class Button;
}

namespace Kalvora {

class UICharacterList : public Described<UICharacterList, UIBase> {
 public:
  static void Describe(ClassBuilder<UICharacterList>& panel);
  Ref<UICharacter> uiCharacterPrefab;
  Ref<GameObject> uiCharacterContainer;
  Ref<GameObject> characterModelContainer;                // where in the scene the figures stand; none: no figures
  Ref<engine::Button> buttonStart, buttonDelete;          // shown while a character is selected,
  std::vector<Ref<GameObject>> selectedCharacterObjects;  // as these are
  Event<> eventOnNoCharacter;
  Event<> eventOnAbleToCreateCharacter, eventOnNotAbleToCreateCharacter;  // the game keeps so many, and no more

  BaseCharacterModel* SelectedModel() const { return selectedModel_; }
  PlayerCharacterData* SelectedPlayerCharacterData() const { return selectedPlayerCharacterData_.get(); }

  virtual void LoadCharacters();  // the one played last is selected
  void OnEnable() override;
  void OnDisable() override;
  virtual void OnClickStart();
  virtual void OnClickDelete();
  void OnClickAskDelete();  // asks the player first whether this hero shall be gone

 protected:
  // The newest first, without those whose class or figure the game no longer has: they may be back some day.
  void ShowCharacters(std::vector<std::shared_ptr<PlayerCharacterData>> characters);
  bool MayStart() const;   // a character is selected; else the player is told
  bool MayDelete() const;  // the same

  UIList& CacheCharacterList();
  UICharacterSelectionManager& CacheCharacterSelectionManager();
  void OnSelectCharacter(UICharacter& uiCharacter);
  virtual void OnSelectCharacter(IPlayerCharacterData* playerCharacterData);  // makes it ready to be played

  OrderedMap<std::string, Ref<BaseCharacterModel>> characterModelById_;
  OrderedMap<std::string, std::shared_ptr<PlayerCharacterData>> playerCharacterDataById_;
  Ref<BaseCharacterModel> selectedModel_;
  std::shared_ptr<PlayerCharacterData> selectedPlayerCharacterData_;

 private:
  void ShowNoCharacter();
  void ShowSelection(bool isAny);
  Ref<UIList> list_;
};

}  // namespace Kalvora
