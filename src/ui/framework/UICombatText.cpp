#include "ui/framework/UICombatText.h"

#include "engine/object/App.h"
#include "ui/framework/localisation/FormatText.h"

namespace Kalvora {

static const engine::Register<UICombatText, UIFloatAway> registered;

void UICombatText::Describe(ClassBuilder<UICombatText>& text) {
  text.Fields<&UICombatText::lifeTime, &UICombatText::format, &UICombatText::formatKey, &UICombatText::showPositiveSign,
              &UICombatText::leastAmount, &UICombatText::overPlayer>();
}

void UICombatText::CacheComponents() {
  if (std::exchange(alreadyCachedComponents_, true)) return;
  objectFollower_ = gameObject->GetComponent<UIFollowWorldObject>();
  text_ = &gameObject->GetOrAddComponent<TextWrapper>();  // finds the texts beside it
}
UIFollowWorldObject* UICombatText::CacheObjectFollower() {
  CacheComponents();
  return objectFollower_;
}
TextWrapper* UICombatText::CacheText() {
  CacheComponents();
  return text_;
}

void UICombatText::Awake() {
  CacheComponents();
  engine::Destroy(*gameObject, lifeTime);
}

void UICombatText::SetAmount(int32_t amount) {
  amount_ = amount;
  const char* sign = showPositiveSign && amount > 0 ? "+" : "";
  if (TextWrapper* text = CacheText())
    text->SetText(
        engine::Format(LanguageManager::GetText(formatKey, format), engine::Str(sign, FormatNumber(amount, "N0"))));
}

// ---------------------------------------------------------------- rising

void UIFloatAway::Describe(ClassBuilder<UIFloatAway>& floating) {
  floating.Fields<&UIFloatAway::duration, &UIFloatAway::height, &UIFloatAway::scatter, &UIFloatAway::fadeAfter>()
      .Needs<engine::Rectangle>()
      .Needs<engine::GroupAlpha>();
}

void UIFloatAway::Awake() {
  engine::Random random(
      static_cast<uint64_t>(-static_cast<int64_t>(InstanceId())));  // the game's own is for what counts
  aside_ = random.Range(-scatter, scatter);
  Update();  // it is drawn in this frame
}

void UIFloatAway::Update() {
  age_ += engine::App::Current().time.deltaTime;
  gameObject->GetComponent<engine::Rectangle>()->SetAnchoredPosition(
      {aside_, height * engine::InverseLerp(0, duration, age_)});
  gameObject->GetComponent<engine::GroupAlpha>()->SetAlpha(
      1 - engine::InverseLerp(std::min(fadeAfter, duration), duration, age_));
}

}  // namespace Kalvora
