// The time of day in the world: hours from 0 up to 24, faster than real time, the same for all players. The server's
// clock counts; clients take its value over.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"
#include "engine/object/Component.h"
#include "engine/object/Gradient.h"

namespace Kalvora {

class BaseDayNightTimeUpdater : public Described<BaseDayNightTimeUpdater, Asset> {
 public:
  float TimeOfDay() const { return static_cast<float>(timeOfDay_); }
  virtual void InitTimeOfDay(BaseGameNetworkManager* manager) = 0;  // when a server starts
  virtual void UpdateTimeOfDay(float deltaTime) = 0;                // at each fixed step
  virtual void SetTimeOfDay(float timeOfDay) { timeOfDay_ = timeOfDay; }

 protected:
  double timeOfDay_ = 0;  // a float would lose the steps of a slow day
};

class DefaultDayNightTimeUpdater : public Described<DefaultDayNightTimeUpdater, BaseDayNightTimeUpdater> {
 public:
  static void Describe(ClassBuilder<DefaultDayNightTimeUpdater>& clock);
  float secondsToOneDay = 900;
  int32_t startHourOfDay = 12;

  void InitTimeOfDay(BaseGameNetworkManager* manager) override;
  void UpdateTimeOfDay(float deltaTime) override;
};

// Turns the time of day into light.
class SampleDayNightTimeApplyer : public Described<SampleDayNightTimeApplyer, Component> {
 public:
  static void Describe(ClassBuilder<SampleDayNightTimeApplyer>& applyer);
  engine::Gradient ambientColor;  // from one midnight to the next
  engine::Gradient directionalColor;
  Ref<engine::Light> directionalLight;  // the sun
  float timeOfDayPercent = 0.5f;        // of the day; the clock's while a game runs

  void Update() override;
};

}  // namespace Kalvora
