#include "ui/items/UICharacterHotkeys.h"

#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Rectangle.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/IItem.h"
#include "net/client/ClientGenericActions.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/items/UICharacterHotkeyAssigner.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterHotkeys> registered;

void UICharacterHotkeyPair::Describe(ClassBuilder<UICharacterHotkeyPair>& pair) {
  pair.Fields<&UICharacterHotkeyPair::hotkeyId, &UICharacterHotkeyPair::ui>();
}

void UICharacterHotkeys::Describe(ClassBuilder<UICharacterHotkeys>& bar) {
  using Self = UICharacterHotkeys;
  bar.Fields<&Self::filterCategories, &Self::doNotIncludeItems, &Self::filterItemTypes, &Self::doNotIncludeSkills,
             &Self::filterSkillTypes, &Self::assignLearnedSkills, &Self::uiCharacterHotkeyAssigner,
             &Self::uiCharacterHotkeys, &Self::uiCharacterSkillPrefab, &Self::uiCharacterItemPrefab,
             &Self::hotkeyAimJoyStickPrefab, &Self::hotkeyCancelArea>();
}

UICharacterHotkeys::UICharacterHotkeys()
    : filterItemTypes{ItemType::Armor,    ItemType::Shield, ItemType::Weapon, ItemType::Potion,
                      ItemType::Building, ItemType::Pet,    ItemType::Mount,  ItemType::Skill},
      filterSkillTypes{SkillType::Active, SkillType::CraftItem} {}

// ---------------------------------------------------------------- what is aimed now

namespace {
struct HotkeyAim {
  AimPosition position;
  int64_t beganInFrame = 0;
  Ref<UICharacterHotkey> otherHotkey;  // the hidden slot
  std::vector<Ref<IHotkeyJoystickEventHandler>> joysticks;
};
}  // namespace
static HotkeyAim& Aim() { return engine::App::Current().Shared<HotkeyAim>(); }

UICharacterHotkey* UICharacterHotkeys::UsingHotkey() {
  return static_cast<UICharacterHotkey*>(BasePlayerCharacterController::AimedHotkey().Get());
}
const AimPosition& UICharacterHotkeys::HotkeyAimPosition() {
  if (!UsingHotkey()) Aim().position = {};  // its slot may have gone
  return Aim().position;
}

void UICharacterHotkeys::SetUsingHotkey(UICharacterHotkey* hotkey) {
  if (IsAnyHotkeyJoyStickDragging()) return;
  FinishHotkeyAimControls(true);
  BasePlayerCharacterController::AimedHotkey() = hotkey;
  Aim().beganInFrame = engine::App::Current().time.frameCount;
  if (hotkey) hotkey->StartAimControls();
}

// The aim ends before its event: windows opened by that may hide the slot.
void UICharacterHotkeys::FinishHotkeyAimControls(bool isCancel) {
  UICharacterHotkey* hotkey = UsingHotkey();
  if (!hotkey) return;
  const AimPosition position = std::exchange(Aim().position, {});
  BasePlayerCharacterController::AimedHotkey() = nullptr;
  hotkey->FinishAimControls(isCancel, position);
}

void UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType type, const std::string& relateId) {
  Ref<UICharacterHotkey>& other = Aim().otherHotkey;
  if (!other) {
    other = &engine::CreateObject("_OtherHotkey").AddComponent<UICharacterHotkey>();
    other->transform->SetLocalScale({});
  }
  const auto hotkey = std::make_shared<CharacterHotkey>();
  hotkey->type = type;
  hotkey->relateId = relateId;
  other->SetData(hotkey);  // ends the aim of what it used before
  other->OnClickUse();
  if (!InputManager::IsMobileInput() || UsingHotkey() != other) return;
  Aim().position = other->UpdateAimControls({0, .6f});  // ahead of the character: fingers have no stick for this slot
  FinishHotkeyAimControls(false);
}

// ---------------------------------------------------------------- the slots

void UICharacterHotkeys::Awake() {
  Described::Awake();
  if (hotkeyAimJoyStickPrefab) hotkeyAimJoyStickPrefab->gameObject->SetActive(false);
}

UICharacterHotkeySelectionManager& UICharacterHotkeys::CacheCharacterHotkeySelectionManager() {
  return gameObject->GetOrAddComponent<UICharacterHotkeySelectionManager>();
}

void UICharacterHotkeys::InitCaches() {
  if (std::exchange(isInitialised_, true)) return;
  UICharacterHotkeySelectionManager& manager = CacheCharacterHotkeySelectionManager();
  manager.DeselectSelectedUI();
  manager.Clear();
  for (const auto& [hotkeyId, ui] : uiCharacterHotkeys) {
    if (hotkeyId.empty() || !ui) continue;
    const auto nothing = std::make_shared<CharacterHotkey>();
    nothing->hotkeyId = hotkeyId;
    ui->Setup(*this, uiCharacterHotkeyAssigner, nothing, -1);
    manager.Add(ui);
  }
  if (manager.Count() > 0) manager.Select(0);
}

void UICharacterHotkeys::UpdateData() {
  InitCaches();
  const IPlayerCharacterData* player = PlayingCharacter();
  if (!player) return;
  const std::vector<CharacterHotkeyPtr> hotkeys = player->Hotkeys().Items();
  for (size_t i = 0; i < hotkeys.size(); ++i)
    for (const auto& [hotkeyId, ui] : uiCharacterHotkeys) {
      if (!ui || !hotkeys[i] || hotkeyId.empty() || hotkeyId != hotkeys[i]->hotkeyId) continue;
      ui->Setup(*this, uiCharacterHotkeyAssigner, hotkeys[i], static_cast<int32_t>(i));
      ui->Show();
    }
}

static std::set<int32_t> LearnedSkills(const IPlayerCharacterData& character) {
  std::set<int32_t> learned;
  for (const CharacterSkillPtr& skill : character.Skills())
    if (skill && skill->level > 0) learned.insert(skill->dataId);
  return learned;
}

void UICharacterHotkeys::ShowPlayingCharacter(IPlayerCharacterData& /*character*/) { UpdateData(); }
void UICharacterHotkeys::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  learnedSkills_ = LearnedSkills(entity);
  entity.onSkillsOperation.Add(this, &UICharacterHotkeys::AssignLearnedSkill);
  Follow(entity.onEquipItemsOperation, entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation,
         entity.onNonEquipItemsOperation, entity.onSkillsOperation, entity.onHotkeysOperation);
}

// Skills are told of whenever they change, and when they cool down: what is new is what wasn't there the last time.
void UICharacterHotkeys::AssignLearnedSkill(engine::ListOperation operation, int /*index*/) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player) return;
  const std::set<int32_t> before = std::exchange(learnedSkills_, LearnedSkills(*player));
  if (!assignLearnedSkills || operation == engine::ListOperation::AddInitial) return;
  for (const CharacterSkillPtr& learned : player->Skills())
    if (learnedSkills_.contains(learned->dataId) && !before.contains(learned->dataId))
      return PutOnFreeSlot(*player, learned);
}
void UICharacterHotkeys::PutOnFreeSlot(BasePlayerCharacterEntity& player, const CharacterSkillPtr& learned) {
  const BaseSkill* skill = learned->GetSkill();
  const auto isIt = [&](const CharacterHotkeyPtr& hotkey) {
    return hotkey && hotkey->type == HotkeyType::Skill && hotkey->relateId == skill->Id();
  };
  if (!skill || std::ranges::any_of(player.Hotkeys(), isIt)) return;
  bool isForHotkeys = false;
  for (const auto& [hotkeyId, ui] : uiCharacterHotkeys) {
    if (!ui || !ui->Data() || !ui->CanAssignCharacterSkill(learned)) continue;
    isForHotkeys = true;
    if (ui->Data()->type != HotkeyType::None) continue;
    player.AssignSkillHotkey(hotkeyId, *skill);
    return;
  }
  if (isForHotkeys) ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_NO_FREE_HOTKEY);
}

// Slots end their own aims; that of the hidden one was steered here.
void UICharacterHotkeys::OnDisable() {
  if (UsingHotkey() && UsingHotkey() == Aim().otherHotkey) FinishHotkeyAimControls(true);
  Described::OnDisable();
}
void UICharacterHotkeys::Hide() {
  CacheCharacterHotkeySelectionManager().DeselectSelectedUI();
  Described::Hide();
}

// ---------------------------------------------------------------- in each frame

void UICharacterHotkeys::Update() {
  const BasePlayerCharacterEntity* hero = BasePlayerCharacterController::OwningCharacter();
  if (hero && hero->IsDead()) {
    FinishHotkeyAimControls(true);
    return ShowWhen(false, hotkeyCancelArea);
  }
  if (InputManager::IsMobileInput()) UpdateHotkeyMobileInputs();
  else UpdateHotkeyInputs();
}

void UICharacterHotkeys::UpdateHotkeyInputs() {
  const UICharacterHotkey* hotkey = UsingHotkey();
  if (!hotkey) return;
  Aim().position = hotkey->UpdateAimControls({});
  // Neither the press that began the aim, as that on a building which the next one follows, nor one on a window.
  if (Aim().beganInFrame == engine::App::Current().time.frameCount) return;
  const auto isOnWindow = [] {
    const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
    BaseUISceneGameplay* screen = controller ? controller->CacheUISceneGameplay() : nullptr;
    return screen && screen->IsPointerOverUIObject();
  };
  if (engine::Input::Current().IsPressed(engine::KeyCode::Mouse0) && !hotkey->IsChanneledAbility() && !isOnWindow())
    FinishHotkeyAimControls(false);
}

void UICharacterHotkeys::UpdateHotkeyMobileInputs() {
  bool isDragging = false;
  const auto joysticks = Aim().joysticks;  // what is used may bring new ones
  for (const Ref<IHotkeyJoystickEventHandler>& joystick : joysticks) {
    if (joystick) joystick->UpdateEvent();
    if (!joystick) continue;
    if (UsingHotkey() && UsingHotkey() == joystick->UICharacterHotkey()) Aim().position = joystick->AimPosition();
    isDragging = isDragging || joystick->IsDragging();
  }
  ShowWhen(isDragging, hotkeyCancelArea);
}

void UICharacterHotkeys::RegisterHotkeyJoystick(IHotkeyJoystickEventHandler& hotkeyJoystick) {
  auto& joysticks = Aim().joysticks;
  std::erase_if(joysticks, [&](const auto& joystick) { return !joystick || joystick == &hotkeyJoystick; });
  joysticks.emplace_back(&hotkeyJoystick);
}
bool UICharacterHotkeys::IsAnyHotkeyJoyStickDragging() {
  return std::ranges::any_of(Aim().joysticks, [](const auto& joystick) { return joystick && joystick->IsDragging(); });
}

}  // namespace Kalvora
