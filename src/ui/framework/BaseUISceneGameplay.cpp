/*
 * Queues the amounts that entities report and spawns them as combat texts, spaced out for each
 * entity. Awake subscribes PrepareCombatText to the client's combat text event; it filters each
 * amount and files it under its entity in spawningCombatTexts_. Update takes the amounts out in
 * order and has SpawnCombatText copy the template of their type. The object also enters itself as
 * the current windows and, while enabled, as the manager behind both item visibility interfaces.
 */
#include "ui/framework/BaseUISceneGameplay.h"

#include <algorithm>
#include <array>

#include "core/GameInstance.h"
#include "entities/DamageableEntity.h"
#include "net/client/ClientGenericActions.h"
#include "ui/framework/UIBlockController.h"
#include "ui/framework/UICombatText.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<BaseUISceneGameplay> registered;

// By the number of their CombatAmountType.
static constexpr std::array COMBAT_TEXTS = {&BaseUISceneGameplay::uiCombatTextMiss,
                                            &BaseUISceneGameplay::uiCombatTextNormalDamage,
                                            &BaseUISceneGameplay::uiCombatTextCriticalDamage,
                                            &BaseUISceneGameplay::uiCombatTextBlockedDamage,
                                            &BaseUISceneGameplay::uiCombatTextHpRecovery,
                                            &BaseUISceneGameplay::uiCombatTextMpRecovery,
                                            &BaseUISceneGameplay::uiCombatTextStaminaRecovery,
                                            &BaseUISceneGameplay::uiCombatTextFoodRecovery,
                                            &BaseUISceneGameplay::uiCombatTextWaterRecovery,
                                            &BaseUISceneGameplay::uiCombatTextHpDecrease,
                                            &BaseUISceneGameplay::uiCombatTextMpDecrease,
                                            &BaseUISceneGameplay::uiCombatTextStaminaDecrease,
                                            &BaseUISceneGameplay::uiCombatTextFoodDecrease,
                                            &BaseUISceneGameplay::uiCombatTextWaterDecrease};

void BaseUISceneGameplay::Describe(ClassBuilder<BaseUISceneGameplay>& windows) {
  windows.Fields<&BaseUISceneGameplay::combatTextTransform>();
  // Fields takes its member pointers as template arguments, so the table is unpacked at compile
  // time. A text added to COMBAT_TEXTS is thereby described too.
  [&]<size_t... I>(std::index_sequence<I...>) {
    windows.Fields<COMBAT_TEXTS[I]...>();
  }(std::make_index_sequence<COMBAT_TEXTS.size()>{});
}

BaseUISceneGameplay* BaseUISceneGameplay::Singleton() { return engine::Live<BaseUISceneGameplay>(); }

void BaseUISceneGameplay::Awake() {
  engine::Live<BaseUISceneGameplay>() = this;
  ClientGenericActions::OnCombatText().Add(this, &BaseUISceneGameplay::PrepareCombatText);
}

void BaseUISceneGameplay::OnEnable() {
  GameInstance::ItemUIVisibilityManager() = this;
  GameInstance::ItemsContainerUIVisibilityManager() = this;
}
// New windows may have come before the old ones go.
void BaseUISceneGameplay::OnDisable() {
  if (GameInstance::ItemUIVisibilityManager() == this) GameInstance::ItemUIVisibilityManager() = nullptr;
  if (GameInstance::ItemsContainerUIVisibilityManager() == this)
    GameInstance::ItemsContainerUIVisibilityManager() = nullptr;
}

bool BaseUISceneGameplay::IsBlockController() {
  return UISceneGlobal::IsDialogVisible() || UIBlockController::IsBlockController();
}

// ---------------------------------------------------------------- combat texts

const UICombatText* BaseUISceneGameplay::CombatTextOf(CombatAmountType type) const {
  // The enum's value is the index, so the order of the table must follow CombatAmountType. A value
  // past its end gives null, for which SpawnCombatText makes nothing.
  const auto index = static_cast<size_t>(type);
  return index < COMBAT_TEXTS.size() ? (this->*COMBAT_TEXTS[index]).Get() : nullptr;
}

void BaseUISceneGameplay::PrepareCombatText(DamageableEntity& entity, CombatAmountType type, int32_t amount) {
  const GameInstance* game = GameInstance::Singleton();
  const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  // Distance is measured from the played character, so without one nothing is queued.
  if (!game || !player ||
      Distance(player->transform->Position(), entity.transform->Position()) > game->combatTextDistance)
    return;
  // Dropped here, a small amount takes up no turn in the queue: with a leastAmount of 1, a 0 never
  // delays the next text.
  if (const UICombatText* text = CombatTextOf(type); text && amount < text->leastAmount) return;
  // One entry for each entity keeps its amounts in order. insert may move the whole vector, so
  // found must take the iterator it returns.
  auto found = std::ranges::find(spawningCombatTexts_, &entity, [](const auto& each) { return each.entity.Get(); });
  if (found == spawningCombatTexts_.end()) found = spawningCombatTexts_.insert(found, {.entity = &entity});
  found->amounts.emplace_back(type, amount);
}

void BaseUISceneGameplay::Update() {
  static constexpr double SECONDS_BETWEEN = 0.1;
  const double now = engine::App::Current().time.unscaledTime;
  // Must come before the loop, which dereferences the entity. Amounts still waiting for a
  // destroyed entity go with it.
  std::erase_if(spawningCombatTexts_, [](const auto& each) { return !each.entity; });
  for (auto& [entity, amounts, lastTime] : spawningCombatTexts_) {
    if (amounts.empty()) continue;
    // The first amount only starts the clock. Three hits at 5.0 s appear at about 5.1, 5.2 and 5.3
    // s; a hit after a longer pause appears in the next Update.
    if (!lastTime) lastTime = now;
    if (now - *lastTime < SECONDS_BETWEEN) continue;
    lastTime = now;
    // Copied out by value, since pop_front destroys the front element.
    const auto [type, amount] = amounts.front();
    amounts.pop_front();
    const UICombatText* text = CombatTextOf(type);
    // The played character can have its own look for a type; leastAmount was already checked
    // against the ordinary template.
    if (text && text->overPlayer && entity == GameInstance::PlayingCharacterEntity()) text = text->overPlayer;
    SpawnCombatText(entity->CombatTextTransform(), text, amount);
  }
}

// Spawns at once, past the queue and the filters of PrepareCombatText.
void BaseUISceneGameplay::SpawnCombatText(GameObject& followingTransform, CombatAmountType type, int32_t amount) {
  SpawnCombatText(followingTransform, CombatTextOf(type), amount);
}

void BaseUISceneGameplay::SpawnCombatText(GameObject& followingTransform, const UICombatText* combatText,
                                          int32_t amount) {
  if (!combatTextTransform || !combatText) return;
  UICombatText& made =
      engine::Instantiate(*combatText, {.parent = combatTextTransform, .worldPose = false, .active = true});
  made.transform->SetLocalScale(Vector3::One());
  // Follows the entity's text transform, so that the text stays with a character that moves.
  if (UIFollowWorldObject* follower = made.CacheObjectFollower()) follower->SetTargetObject(&followingTransform);
  made.SetAmount(amount);
}

}  // namespace Kalvora
