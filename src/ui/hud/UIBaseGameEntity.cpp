#include "ui/hud/UIBaseGameEntity.h"

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/view/Camera.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/utils/Placement.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIBaseGameEntity, UIDamageableEntity> registered;

void UIBaseGameEntity::Describe(ClassBuilder<UIBaseGameEntity>& view) {
  view.Fields<&UIBaseGameEntity::formatKeyTitle, &UIBaseGameEntity::formatKeyTitleB, &UIBaseGameEntity::uiTextTitle,
              &UIBaseGameEntity::uiTextTitleB, &UIBaseGameEntity::visibility, &UIBaseGameEntity::visibleDistance>();
}
void UIDamageableEntity::Describe(ClassBuilder<UIDamageableEntity>& view) {
  view.Fields<&UIDamageableEntity::uiGageHp, &UIDamageableEntity::hideWhileDead>();
}

// ---------------------------------------------------------------- whether it is seen

engine::Canvas& UIBaseGameEntity::CacheCanvas() {
  if (!canvas_) canvas_ = &gameObject->GetOrAddComponent<engine::Canvas>();
  return *canvas_;
}

void UIBaseGameEntity::Awake() {
  Described::Awake();
  CacheCanvas().SetEnabled(false);
}

bool UIBaseGameEntity::ValidateToUpdateUI() const { return Entity() && PlayingCharacterEntity(); }
bool UIDamageableEntity::ValidateToUpdateUI() const {
  const DamageableEntity* entity = Damageable();
  return Described::ValidateToUpdateUI() && entity && !(hideWhileDead && entity->IsDead()) && entity->IsClient();
}

void UIBaseGameEntity::UpdateUI() {
  const bool isSeen = ValidateToUpdateUI() && IsInSight(*PlayingCharacterEntity()) && !IsBehindWindow();
  CacheCanvas().SetEnabled(isSeen);
  if (auto* billboard = gameObject->GetComponent<Billboard>()) billboard->SetEnabled(isSeen);  // most are not
}

bool UIBaseGameEntity::IsInSight(const BasePlayerCharacterEntity& player) const {
  const BaseGameEntity& entity = *Entity();
  if (&entity == &player || visibility == Visibility::AlwaysVisible) return true;
  if (visibility == Visibility::VisibleWhenSelected) {
    const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
    if (!controller || controller->ShownEntity() != &entity) return false;
  }
  return Distance(player.transform->Position(), entity.transform->Position()) <= visibleDistance;
}

// Whether a window covers the name: it would shine through chat, quests and windows, and make both unreadable.
bool UIBaseGameEntity::IsBehindWindow() const {
  const engine::Camera* camera = engine::Camera::Main();
  if (!camera || !canvas_ || canvas_->space != engine::CanvasSpace::World) return false;
  const Vector3 seen = camera->WorldToScreenPoint(transform->Position());
  if (!(seen.z > 0)) return false;
  const float line = static_cast<float>(engine::Input::Current().screenHeight) * 0.02f;  // of a name, about
  return engine::Interface::Current().IsCovered({seen.x - 4 * line, seen.y + line / 2, 8 * line, 1.5f * line});
}

// ---------------------------------------------------------------- what is seen

void UIBaseGameEntity::Update() {
  Described::Update();
  if (!CacheCanvas().IsEnabled()) return;
  if (Entity()) ShowEntity();
  else UpdateUI();  // it has gone
}

void UIBaseGameEntity::UpdateData() { hasShownTitles_ = false; }

// Dozens of labels ask in every frame: their texts are only made when a name has changed.
void UIBaseGameEntity::ShowEntity() {
  const BaseGameEntity* entity = Entity();
  static const std::string NOBODY;
  const std::string& title = entity ? entity->Title() : NOBODY;
  const std::string& titleB = entity ? entity->TitleB() : NOBODY;
  if (hasShownTitles_ && title == shownTitle_ && titleB == shownTitleB_) return;
  hasShownTitles_ = true;
  shownTitle_ = title;
  shownTitleB_ = titleB;
  const auto write = [](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, const std::string& text) {
    if (widget) WriteTextOrHide(widget, text.empty() ? text : FormatText(format, text));
  };
  write(uiTextTitle, formatKeyTitle, title);
  write(uiTextTitleB, formatKeyTitleB, titleB);
}

void UIDamageableEntity::ShowEntity() {
  Described::ShowEntity();
  const DamageableEntity* entity = Damageable();
  uiGageHp.Update(entity ? entity->CurrentHp() : 0, entity ? entity->MaxHp() : 0);
}

}  // namespace Kalvora
