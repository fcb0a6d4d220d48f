#include "core/DayNightTime.h"

#include <cmath>

#include "core/GameInstance.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/Light.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<DefaultDayNightTimeUpdater, SampleDayNightTimeApplyer> registered;

void DefaultDayNightTimeUpdater::Describe(ClassBuilder<DefaultDayNightTimeUpdater>& clock) {
  clock.Fields<&DefaultDayNightTimeUpdater::secondsToOneDay, &DefaultDayNightTimeUpdater::startHourOfDay>();
}
void SampleDayNightTimeApplyer::Describe(ClassBuilder<SampleDayNightTimeApplyer>& applyer) {
  applyer.Fields<&SampleDayNightTimeApplyer::ambientColor, &SampleDayNightTimeApplyer::directionalColor,
                 &SampleDayNightTimeApplyer::directionalLight, &SampleDayNightTimeApplyer::timeOfDayPercent>();
}

// ---------------------------------------------------------------- the clock

constexpr float HOURS = 24;

// Servers with the same settings show the same hour at the same moment. A day without length stands still.
void DefaultDayNightTimeUpdater::InitTimeOfDay(BaseGameNetworkManager* /*manager*/) {
  constexpr int64_t DAY_MS = 86'400'000;
  const engine::Time& time = engine::App::Current().time;
  const int64_t sinceMidnightMs = (time.UnixMilliseconds() + int64_t{time.secondsEastOfUtc} * 1000) % DAY_MS;
  const float secondsToOneHour = secondsToOneDay / HOURS;
  const float hours =
      secondsToOneHour > 0 ? static_cast<float>(static_cast<double>(sinceMidnightMs) / 1000 / secondsToOneHour) : 0;
  const auto startHour = static_cast<float>((startHourOfDay % 24 + 24) % 24);
  timeOfDay_ = std::fmod(std::fmod(hours, HOURS) + startHour, HOURS);
}

// Follows the game's own time, which may run slower or faster than the real one.
void DefaultDayNightTimeUpdater::UpdateTimeOfDay(float /*deltaTime*/) {
  const float secondsToOneHour = secondsToOneDay / HOURS;
  if (secondsToOneHour > 0)
    timeOfDay_ = std::fmod(timeOfDay_ + engine::App::Current().time.deltaTime / secondsToOneHour, HOURS);
  if (TimeOfDay() >= HOURS) timeOfDay_ = 0;  // rounded up to midnight
}

// ---------------------------------------------------------------- the light

void SampleDayNightTimeApplyer::Update() {
  const GameInstance* game = GameInstance::Singleton();
  const BaseGameNetworkManager* network = BaseGameNetworkManager::Singleton();
  if (game && network && network->IsNetworkActive()) timeOfDayPercent = game->dayNightTimeUpdater->TimeOfDay() / HOURS;
  engine::Atmosphere::Current().ambient = ambientColor.Evaluate(timeOfDayPercent);
  if (!directionalLight) return;
  directionalLight->color = directionalColor.Evaluate(timeOfDayPercent);
  directionalLight->transform->SetLocalRotation(Quaternion::Euler(timeOfDayPercent * 360 - 90, 170, 0));
}

}  // namespace Kalvora
