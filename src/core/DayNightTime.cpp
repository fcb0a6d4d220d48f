#include "core/DayNightTime.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<DefaultDayNightTimeUpdater, SampleDayNightTimeApplyer> registered;

void DefaultDayNightTimeUpdater::Describe(ClassBuilder<DefaultDayNightTimeUpdater>& clock) {
  clock.Fields<&DefaultDayNightTimeUpdater::secondsToOneDay, &DefaultDayNightTimeUpdater::startHourOfDay>();
}
void SampleDayNightTimeApplyer::Describe(ClassBuilder<SampleDayNightTimeApplyer>& applyer) {
  applyer.Fields<&SampleDayNightTimeApplyer::ambientColor, &SampleDayNightTimeApplyer::directionalColor,
                 &SampleDayNightTimeApplyer::timeOfDayPercent>();
}

void DefaultDayNightTimeUpdater::InitTimeOfDay(BaseGameNetworkManager* manager) { Unbuilt(); }
void DefaultDayNightTimeUpdater::UpdateTimeOfDay(float deltaTime) { Unbuilt(); }
void SampleDayNightTimeApplyer::Update() { Unbuilt(); }

}  // namespace Kalvora
