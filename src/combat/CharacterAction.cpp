#include "combat/CharacterAction.h"

#include "engine/base/Log.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "gamedata/IItem.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static double Now() { return engine::App::Current().time.unscaledTime; }

// ---------------------------------------------------------------- playing

void CharacterAction::Play(Task<> steps) {
  std::erase_if(playing_, [](const Task<>& each) { return each.IsDone(); });
  Entity()->hands.latest = this;
  playing_.push_back(PlayToTheEnd(std::move(steps), ++Entity()->hands.begun));
}

Task<> CharacterAction::PlayToTheEnd(Task<> steps, uint32_t number) {
  try {
    co_await std::move(steps);
  } catch (const engine::Cancelled&) {
    co_return;  // Cancel has cleaned up
  } catch (...) {
    engine::LogException(Class().name, "an action");
  }
  if (number == Entity()->hands.begun) Entity()->ClearActionStates();
  Ended();
}

bool CharacterAction::IsPlaying() const {
  return std::ranges::any_of(playing_, [](const Task<>& each) { return !each.IsDone(); });
}

void CharacterAction::Cancel() {
  if (!IsPlaying()) return;
  const std::vector<Task<>> playing = std::exchange(playing_, {});
  for (auto each = playing.rbegin(); each != playing.rend(); ++each) each->Cancel();
  if (Entity()->hands.latest == this) {
    Entity()->hands.busyUntil = 0;
    StopAnimations();
    Entity()->ClearActionStates();
  }
  Ended();
}

Task<float> CharacterAction::PlayTriggers(ActionAnimation animation, float speed,
                                          std::function<void(int32_t)> onTrigger) {
  float left = animation.totalDuration;
  int32_t hitIndex = 0;
  for (const float duration : animation.triggerDurations) {
    left -= duration;
    co_await Wait(duration, speed);
    onTrigger(hitIndex++);
    if (left <= 0) break;
  }
  co_return left;
}

// Goes on from when the step before was to end, not from the frame that came for it a little later or earlier: slow
// programs would strike less often. Also after a frame in between: monsters choose what they do next in one of its own.
engine::FrameAwaiter CharacterAction::Wait(float seconds, float speed) const {
  constexpr float MAX_SECONDS = 3600;
  constexpr double MAX_LATE = 0.2;  // what longer frames cost is lost
  const double frame = double{engine::App::Current().time.unscaledDeltaTime};
  const double late = Now() - Entity()->hands.waitUntil;
  const bool goesOn = late > -frame && late <= 2 * frame;
  const float scaled = seconds / speed;
  const auto ms = scaled > 0 ? static_cast<int64_t>(std::min(scaled, MAX_SECONDS) * 1000) : 0;
  const double left = static_cast<double>(ms) / 1000 - (goesOn ? std::min(late, MAX_LATE) : 0);
  Entity()->hands.waitUntil = Now() + left;
  return {left, engine::Clock::Unscaled};
}
uint8_t CharacterAction::DrawSeed() { return static_cast<uint8_t>(engine::App::Current().random.Range(0, 255)); }
float CharacterAction::SpeedOf(const ActionAnimation& animation, AnimActionType type) const {
  const float speed = animation.animSpeedRate * Entity()->GetAnimSpeedRate(type);
  return speed > 0 && std::isfinite(speed) ? speed : 1;  // a clip that stands still would never end
}
float CharacterAction::DurationOf(const ActionAnimation& animation) {
  float played = 0;
  for (const float duration : animation.triggerDurations)
    if ((played += duration) >= animation.totalDuration) return played;
  return animation.totalDuration;
}

// ---------------------------------------------------------------- showing it

std::vector<BaseCharacterModel*> CharacterAction::Bodies() const {
  std::vector<BaseCharacterModel*> bodies;
  for (BaseCharacterModel* body : {Entity()->CharacterModel(), IsClient() ? Entity()->FpsModel() : nullptr})
    if (body && body->gameObject->IsActive()) bodies.push_back(body);
  return bodies;
}
std::vector<BaseCharacterModel*> CharacterAction::Models() const {
  std::vector<BaseCharacterModel*> models = Bodies();
  const IVehicleEntity* vehicle = Entity()->PassengingVehicleEntity();
  auto* ridden = vehicle ? engine::Cast<BaseCharacterModel>(vehicle->Entity()->model.Get()) : nullptr;
  if (ridden && ridden->gameObject->IsActive()) models.push_back(ridden);
  return models;
}

void CharacterAction::ShowLaunch(bool isLeftHand, const CharacterItemPtr& weapon) const {
  if (!IsClient()) return;
  for (BaseCharacterModel* body : Bodies()) body->PlayEquippedWeaponLaunch(isLeftHand);
  const IWeaponItem* item = weapon->GetWeaponItem();
  const AnimActionType type = Entity()->animActionType;
  const bool isAttack = type == AnimActionType::AttackRightHand || type == AnimActionType::AttackLeftHand;
  if (BaseCharacterModel* shown = Entity()->CharacterModel(); shown && item && isAttack)
    shown->PlaySound(item->LaunchClip());
}

void CharacterAction::StopAnimations() const {
  for (BaseCharacterModel* model : Models()) {
    model->StopActionAnimation();
    model->StopSkillCastAnimation();
    model->StopWeaponChargeAnimation();
  }
}

// ---------------------------------------------------------------- what clients may do

bool CharacterAction::TryFreeHands(double earlySeconds) {
  const double ahead = std::max(0.0, Entity()->hands.busyUntil - Now());
  if (ahead > earlySeconds) return false;
  Entity()->hands.aheadSeconds = ahead;
  for (CharacterAction* action : gameObject->GetComponents<CharacterAction>()) action->ForgetEarlierLaunches();
  Entity()->ClearActionStates();
  return true;
}
void CharacterAction::KeepHandsBusy(float seconds) {
  CharacterHands& hands = Entity()->hands;
  hands.busyUntil = Now() + std::exchange(hands.aheadSeconds, 0) +
                    static_cast<double>(std::max(seconds, BaseCharacterEntity::ACTION_DELAY));
}

int64_t CharacterAction::LongestDelayMs(const BaseCharacterEntity& character) {
  constexpr int64_t UNEVEN_LINE_MS = 200;
  const engine::NetworkPlayer* player = character.Identity().Manager()->FindPlayer(character.OwnerConnection());
  return UNEVEN_LINE_MS + (player ? player->RoundTripMs() / 2 : 0);
}
int64_t CharacterAction::AllowedTime(int64_t launchTime) const {
  if (!IsServer()) return launchTime;
  const int64_t now = Identity().Manager()->ServerTimestamp();
  return std::clamp(launchTime, now - LongestDelayMs(*Entity()), now);
}

}  // namespace Kalvora
