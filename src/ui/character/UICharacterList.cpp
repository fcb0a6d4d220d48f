#include "ui/character/UICharacterList.h"

#include <algorithm>

#include "character/CharacterData.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/ui/Button.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/TextLayout.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "presentation/models/BaseCharacterModel.h"
#include "ui/character/CharacterPreviews.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UICharacterList> registered;

void UICharacterList::Describe(ClassBuilder<UICharacterList>& panel) {
  panel
      .Fields<&UICharacterList::uiCharacterPrefab, &UICharacterList::uiCharacterContainer,
              &UICharacterList::characterModelContainer, &UICharacterList::buttonStart, &UICharacterList::buttonDelete,
              &UICharacterList::selectedCharacterObjects, &UICharacterList::eventOnNoCharacter,
              &UICharacterList::eventOnAbleToCreateCharacter, &UICharacterList::eventOnNotAbleToCreateCharacter>()
      .Methods<&UICharacterList::OnClickStart, &UICharacterList::OnClickDelete, &UICharacterList::OnClickAskDelete>();
}

UIList& UICharacterList::CacheCharacterList() {
  return UIList::Cached(list_, *this, uiCharacterPrefab, uiCharacterContainer);
}
UICharacterSelectionManager& UICharacterList::CacheCharacterSelectionManager() {
  auto& manager = gameObject->GetOrAddComponent<UICharacterSelectionManager>();
  manager.selectionMode = UISelectionMode::Toggle;
  return manager;
}

void UICharacterList::ShowSelection(bool isAny) {
  ShowWhen(isAny, buttonStart);
  ShowWhen(isAny, buttonDelete);
  ShowWhen(isAny, selectedCharacterObjects);
}

void UICharacterList::OnEnable() {
  if (buttonStart) buttonStart->onClick.Add(this, &UICharacterList::OnClickStart);
  if (buttonDelete) buttonDelete->onClick.Add(this, &UICharacterList::OnClickDelete);
  CacheCharacterSelectionManager().eventOnSelected.Add(
      this, static_cast<void (UICharacterList::*)(UICharacter&)>(&UICharacterList::OnSelectCharacter));
  ShowNoCharacter();  // until the characters are loaded
  LoadCharacters();
}
void UICharacterList::OnDisable() { CharacterPreviews::Clear(characterModelContainer); }

// ---------------------------------------------------------------- the list

void UICharacterList::LoadCharacters() {
  if (auto* network = DadEzuNetworkManager::Singleton()) network->selectedCharacter = nullptr;
  const GameInstance* game = GameInstance::Singleton();
  ShowCharacters(game && game->saveSystem ? game->saveSystem->LoadCharacters()
                                          : std::vector<std::shared_ptr<PlayerCharacterData>>());
}

void UICharacterList::ShowNoCharacter() {
  CacheCharacterSelectionManager().Clear();
  CacheCharacterList().HideAll();
  ShowSelection(false);
  CharacterPreviews::Clear(characterModelContainer);
  characterModelById_.Clear();
  playerCharacterDataById_.Clear();
  selectedModel_ = nullptr;
  selectedPlayerCharacterData_ = nullptr;
}

void UICharacterList::ShowCharacters(std::vector<std::shared_ptr<PlayerCharacterData>> characters) {
  std::erase_if(characters, [](const std::shared_ptr<PlayerCharacterData>& character) {
    return !character || !GameInstance::PlayerCharacterEntities().Has(character->EntityId()) ||
           !GameInstance::PlayerCharacters().Has(character->DataId());
  });
  std::ranges::sort(characters, PlayerCharacterDataLastUpdateComparer().Desc());
  ShowNoCharacter();
  if (buttonDelete) engine::Pointers::Current().Renew(*buttonDelete->gameObject);  // it means another hero now

  const GameInstance* game = GameInstance::Singleton();
  const size_t most = game ? game->maxCharacterSaves : 0;  // 0: any number
  (most != 0 && characters.size() >= most ? eventOnNotAbleToCreateCharacter : eventOnAbleToCreateCharacter).Raise();
  if (characters.empty()) return eventOnNoCharacter.Raise();

  CacheCharacterList().Generate<UICharacter>(
      characters, [&](int, const std::shared_ptr<PlayerCharacterData>& character, UICharacter& entry) {
        playerCharacterDataById_[character->Id()] = character;
        entry.SetNotForOwningCharacter(true);
        entry.SetData(CharacterRef(character.get()));
        BaseCharacterModel* model = CharacterPreviews::Add(*character, characterModelContainer);
        if (!model && characterModelContainer) return;  // a character without a model can't be played
        characterModelById_[character->Id()] = model;
        CacheCharacterSelectionManager().Add(&entry);
      });
}

void UICharacterList::OnSelectCharacter(UICharacter& uiCharacter) {
  IPlayerCharacterData* character = uiCharacter.Data().Player();
  const std::string id = character ? character->Id() : "";
  selectedPlayerCharacterData_ = playerCharacterDataById_.Get(id);
  selectedModel_ = characterModelById_.Get(id);
  ShowSelection(true);
  if (buttonStart) engine::Modal::GiveKeysTo(*buttonStart->gameObject);  // return starts the game
  CharacterPreviews::ShowOnly(selectedModel_, characterModelContainer);
  OnSelectCharacter(character);
}

void UICharacterList::OnSelectCharacter(IPlayerCharacterData* /*playerCharacterData*/) {
  if (selectedPlayerCharacterData_) PlayerCharacterDataExtension::PutOnKnownMap(*selectedPlayerCharacterData_);
  if (auto* network = DadEzuNetworkManager::Singleton()) network->selectedCharacter = selectedPlayerCharacterData_;
}

// ---------------------------------------------------------------- the buttons

bool UICharacterList::MayStart() const {
  if (!selectedPlayerCharacterData_)
    UISceneGlobal::Refuse(*this, UITextKeys::UI_ERROR_NO_CHOSEN_CHARACTER_TO_START,
                          "Cannot start game, No chosen character");
  return selectedPlayerCharacterData_ != nullptr;
}
bool UICharacterList::MayDelete() const {
  if (!selectedPlayerCharacterData_)
    UISceneGlobal::Refuse(*this, UITextKeys::UI_ERROR_NO_CHOSEN_CHARACTER_TO_DELETE,
                          "Cannot delete character, No chosen character");
  return selectedPlayerCharacterData_ != nullptr;
}

void UICharacterList::OnClickStart() {
  if (!MayStart()) return;
  if (auto* network = DadEzuNetworkManager::Singleton()) network->StartGame();
}

void UICharacterList::OnClickAskDelete() {
  if (!MayDelete()) return;
  AskFirst(this, LanguageManager::GetText("UI_LABEL_DELETE"),
           engine::Format(LanguageManager::GetText("UI_LABEL_DELETE_HERO"),
                          engine::PlainText(selectedPlayerCharacterData_->CharacterName())),
           [this, asked = selectedPlayerCharacterData_] {
             if (selectedPlayerCharacterData_ == asked) OnClickDelete();
           });
}
void UICharacterList::OnClickDelete() {
  if (!MayDelete()) return;
  PlayerCharacterDataExtension::DeletePersistentCharacterData(selectedPlayerCharacterData_.get());
  LoadCharacters();
}

}  // namespace Kalvora
