#include "ui/character/UICharacterCreate.h"

#include <algorithm>

#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Toggle.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "presentation/models/BaseCharacterModel.h"
#include "ui/character/CharacterPreviews.h"
#include "ui/framework/OlderLayouts.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterCreate> registered;

void CharacterRaceTogglePair::Describe(ClassBuilder<CharacterRaceTogglePair>& pair) {
  pair.Fields<&CharacterRaceTogglePair::race, &CharacterRaceTogglePair::toggle>();
}
void UICharacterCreate::Describe(ClassBuilder<UICharacterCreate>& panel) {
  panel
      .Fields<&UICharacterCreate::characterModelContainer, &UICharacterCreate::raceToggles,
              &UICharacterCreate::uiCharacterPrefab, &UICharacterCreate::uiCharacterContainer,
              &UICharacterCreate::uiCharacterClassPrefab, &UICharacterCreate::uiCharacterClassContainer,
              &UICharacterCreate::uiFactionPrefab, &UICharacterCreate::uiFactionContainer,
              &UICharacterCreate::uiCharacter, &UICharacterCreate::uiFaction, &UICharacterCreate::inputCharacterName,
              &UICharacterCreate::uiInputCharacterName, &UICharacterCreate::buttonCreate,
              &UICharacterCreate::eventOnCreateCharacter, &UICharacterCreate::eventOnSelectCharacter,
              &UICharacterCreate::eventOnSelectFaction, &UICharacterCreate::eventOnSelectCharacterClass>()
      .Methods<&UICharacterCreate::OnClickCreate>();
}

// ---------------------------------------------------------------- the panel

void UICharacterCreate::Awake() {
  UIBase::Awake();
  MigrateInputComponent();
}
bool UICharacterCreate::MigrateInputComponent() {
  return OlderLayouts::Migrate(inputCharacterName, uiInputCharacterName);
}

template <class TUI, class TManager>
void UICharacterCreate::Choices<TUI, TManager>::Prepare(const UICharacterCreate& panel, const Ref<TUI>& prefab,
                                                        const Ref<GameObject>& container) {
  if (!manager) manager = &panel.gameObject->GetOrAddComponent<TManager>();
  manager->selectionMode = UISelectionMode::Toggle;
  if (prefab && container) UIList::Cached(list, panel, prefab, container);
}
void UICharacterCreate::PrepareLists() {
  bodies_.Prepare(*this, uiCharacterPrefab, uiCharacterContainer);
  classes_.Prepare(*this, uiCharacterClassPrefab, uiCharacterClassContainer);
  factions_.Prepare(*this, uiFactionPrefab, uiFactionContainer);
}

// The manager selects the first entry as soon as it is there. Where there are no entries, otherwise gets the first
// record, or none.
template <class TUI, class Choices, class Record, class Fill, class Otherwise>
static void List(Choices& choices, const std::vector<Record>& records, Fill fill, Otherwise otherwise) {
  choices.manager->Clear();
  if (choices.list)
    choices.list->template Generate<TUI>(records, [&](int, const Record& record, TUI& entry) {
      fill(record, entry);
      choices.manager->Add(&entry);
    });
  if (choices.manager->Count() == 0) otherwise(records.empty() ? Record() : records.front());
}

void UICharacterCreate::OnEnable() {
  PrepareLists();
  if (buttonCreate) buttonCreate->onClick.Add(this, &UICharacterCreate::OnClickCreate);
  const auto listen = [this](auto& manager, auto choose) {
    manager.eventOnSelected.RemoveAllOf(this);
    manager.eventOnSelected.Add(this, choose);
  };
  listen(*bodies_.manager, [this](UICharacter& entry) { OnSelectCharacter(entry.Data().Player()); });
  listen(*classes_.manager, [this](UICharacterClass& entry) { OnSelectCharacterClass(entry.Data()); });
  listen(*factions_.manager, [this](UIFaction& entry) { OnSelectFaction(entry.Data()); });

  selectedRaces_.clear();
  selectedPlayerCharacter_ = nullptr;
  engine::Toggle* first = nullptr;
  for (const auto& [race, toggle] : raceToggles) {
    if (!race || !toggle) continue;
    if (!first) first = toggle;
    toggle->SetOnSilently(false);
    toggle->onValueChanged.RemoveAll();
    toggle->onValueChanged.Add(this, [this, race](bool isOn) { OnRaceToggleUpdate(race, isOn); });
  }
  if (first) first->SetOn(true);
  else LoadCharacters();
  LoadFactions();
}

void UICharacterCreate::OnDisable() {
  CharacterPreviews::Clear(characterModelContainer);
  if (uiInputCharacterName) uiInputCharacterName->SetText("");
}

// ---------------------------------------------------------------- race and body

void UICharacterCreate::OnRaceToggleUpdate(CharacterRace* race, bool isOn) {
  std::erase(selectedRaces_, race);
  if (!isOn) return;  // what follows is another one going on
  selectedRaces_.push_back(race);
  LoadCharacters();
}

std::vector<BasePlayerCharacterEntity*> UICharacterCreate::GetCreatableCharacters() const {
  const bool isAnyRace = std::ranges::none_of(raceToggles, [](const auto& pair) { return pair.race && pair.toggle; });
  std::vector<BasePlayerCharacterEntity*> bodies;
  for (const auto& [id, body] : GameInstance::PlayerCharacterEntities())
    if (body && (isAnyRace || std::ranges::find(selectedRaces_, body->race) != selectedRaces_.end()))
      bodies.push_back(body.Get());
  return bodies;
}

void UICharacterCreate::LoadCharacters() {
  PrepareLists();
  CharacterPreviews::Clear(characterModelContainer);
  characterModelByEntityId_.Clear();
  playerCharacterDataByEntityId_.Clear();

  std::vector<std::shared_ptr<PlayerCharacterData>> examples;  // of each body, in the first of its classes
  for (const BasePlayerCharacterEntity* body : GetCreatableCharacters()) {
    std::vector<PlayerCharacter*> classes = body->characterDatabases;
    std::erase(classes, nullptr);
    if (classes.empty()) continue;
    const auto example = std::make_shared<PlayerCharacterData>();
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(*example, body->EntityTitle(), classes.front()->DataId(),
                                                            body->EntityId());
    characterModelByEntityId_[body->EntityId()] = CharacterPreviews::Add(*example, characterModelContainer);
    playerCharacterDataByEntityId_[body->EntityId()] = std::move(classes);
    examples.push_back(example);
  }
  List<UICharacter>(
      bodies_, examples,
      [](const std::shared_ptr<PlayerCharacterData>& example, UICharacter& entry) {
        entry.SetNotForOwningCharacter(true);
        entry.SetData(CharacterRef(example.get()));
      },
      [this](const std::shared_ptr<PlayerCharacterData>& first) { OnSelectCharacter(first.get()); });
}

void UICharacterCreate::OnSelectCharacter(IPlayerCharacterData* playerCharacterData) {
  eventOnSelectCharacter.Raise(playerCharacterData);
  selectedEntityId_ = playerCharacterData ? playerCharacterData->EntityId() : 0;
  selectedDataId_ = playerCharacterData ? playerCharacterData->DataId() : 0;
  selectedModel_ = characterModelByEntityId_.Get(selectedEntityId_);
  CharacterPreviews::ShowOnly(selectedModel_, characterModelContainer);
  selectableCharacterClasses_ = playerCharacterDataByEntityId_.Get(selectedEntityId_);
  const PlayerCharacter* chosen = selectedPlayerCharacter_;  // a class is for good: another body doesn't change it
  List<UICharacterClass>(
      classes_, selectableCharacterClasses_,
      [](PlayerCharacter* each, UICharacterClass& entry) { entry.SetData(static_cast<BaseCharacter*>(each)); },
      [this](PlayerCharacter* first) { OnSelectCharacterClass(first); });
  const auto again = std::ranges::find(selectableCharacterClasses_, chosen);
  if (chosen != selectedPlayerCharacter_ && again != selectableCharacterClasses_.end())
    classes_.manager->Select(static_cast<int>(again - selectableCharacterClasses_.begin()));
}

// ---------------------------------------------------------------- class and side

void UICharacterCreate::OnSelectCharacterClass(BaseCharacter* baseCharacter) {
  eventOnSelectCharacterClass.Raise(baseCharacter);
  selectedPlayerCharacter_ = dynamic_cast<PlayerCharacter*>(baseCharacter);
  if (!selectedPlayerCharacter_) return;
  selectedDataId_ = selectedPlayerCharacter_->DataId();
  Dress();
  ShowBeginner();
  GiveKeysToName();
}

// Dresses the figure as a character of that class begins.
void UICharacterCreate::Dress() const {
  if (!selectedModel_) return;
  CharacterItemList worn;
  for (const BaseItem* armor : selectedPlayerCharacter_->armorItems)
    if (armor) worn.Add(CharacterItem::Create(*armor));
  selectedModel_->SetEquipItems(worn);
  const auto hands = std::make_shared<EquipWeapons>();
  if (const BaseItem* item = selectedPlayerCharacter_->rightHandEquipItem)
    hands->rightHand = CharacterItem::Create(*item);
  if (const BaseItem* item = selectedPlayerCharacter_->leftHandEquipItem)
    hands->leftHand = CharacterItem::Create(*item);
  selectedModel_->SetEquipWeapons(hands);
}

void UICharacterCreate::ShowBeginner() const {
  if (!uiCharacter) return;
  const auto beginner = std::make_shared<PlayerCharacterData>();
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(*beginner, "", selectedDataId_, selectedEntityId_);
  uiCharacter->SetNotForOwningCharacter(true);
  uiCharacter->SetData(CharacterRef(beginner.get()));
}

std::vector<Faction*> UICharacterCreate::GetSelectableFactions() const {
  std::vector<Faction*> factions;
  for (const auto& [id, faction] : GameInstance::Factions()) factions.push_back(faction);
  return factions;
}
void UICharacterCreate::LoadFactions() {
  PrepareLists();
  List<UIFaction>(
      factions_, GetSelectableFactions(), [](Faction* each, UIFaction& entry) { entry.SetData(each); },
      [this](Faction* first) { OnSelectFaction(first); });
}
void UICharacterCreate::OnSelectFaction(Faction* faction) {
  eventOnSelectFaction.Raise(faction);
  selectedFaction_ = faction;
  if (uiFaction) uiFaction->SetData(faction);
  if (faction) selectedFactionId_ = faction->DataId();
  GiveKeysToName();
}

// ---------------------------------------------------------------- the new character

// Whatever the player chooses, letters are the hero's name. Not on phones: the keyboard would cover the choices.
void UICharacterCreate::GiveKeysToName() const {
  if (uiInputCharacterName && !engine::Input::Current().IsMobile())
    engine::Modal::GiveKeysTo(*uiInputCharacterName->gameObject);
}

// A click on what is chosen already takes the keys, too, and raises no event.
void UICharacterCreate::Update() {
  const engine::Pointers& pointers = engine::Pointers::Current();
  const GameObject* clicked = pointers.SelectedByKeys() ? nullptr : pointers.Selected();
  if (clicked && clicked->IsChildOf(*gameObject) && !pointers.FocusedField()) GiveKeysToName();
}

std::string UICharacterCreate::TypedName() const {
  return std::string(engine::Trim(GenericUtils::OneLine(uiInputCharacterName ? uiInputCharacterName->GetText() : "")));
}

void UICharacterCreate::OnClickCreate() {
  GiveKeysToName();  // again, after the error was read
  const GameInstance* game = GameInstance::Singleton();
  if (!game) return;
  const std::string name = TypedName();
  const auto length = static_cast<int64_t>(engine::Utf16Length(name));
  if (length < game->minCharacterNameLength)
    return UISceneGlobal::Refuse(*this, UITextKeys::UI_ERROR_CHARACTER_NAME_TOO_SHORT,
                                 "Cannot create character, character name is too short");
  if (length > game->maxCharacterNameLength)
    return UISceneGlobal::Refuse(*this, UITextKeys::UI_ERROR_CHARACTER_NAME_TOO_LONG,
                                 "Cannot create character, character name is too long");
  if (UISceneGlobal::RefuseName(name)) return;
  if (SaveCreatingPlayerCharacter(name)) return eventOnCreateCharacter.Raise();
  UISceneGlobal::Refuse(*this, UITextKeys::UI_ERROR_INVALID_CHARACTER_DATA,
                        "Cannot create character, there is no such body or class");
}

bool UICharacterCreate::SaveCreatingPlayerCharacter(const std::string& characterName) {
  const GameInstance* game = GameInstance::Singleton();
  if (!game || !game->saveSystem || !GameInstance::PlayerCharacters().Has(selectedDataId_) ||
      !GameInstance::PlayerCharacterEntities().Has(selectedEntityId_))
    return false;
  const auto character = std::make_shared<PlayerCharacterData>();
  character->SetId(PlayerCharacterDataExtension::NewCharacterId());
  character->SetFactionId(selectedFactionId_);  // before the rest: it may begin elsewhere for that
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(*character, characterName, selectedDataId_,
                                                          selectedEntityId_);
  game->saveSystem->SaveCharacter(*character);
  return true;
}

}  // namespace Kalvora
