#include "core/GraphCalculator.h"

#include <cmath>

namespace Kalvora {

void Int32GraphCalculator::Describe(ClassBuilder<Int32GraphCalculator>& curve) {
  curve.Fields<&Int32GraphCalculator::minValue, &Int32GraphCalculator::maxValue, &Int32GraphCalculator::growth>();
}
void SingleGraphCalculator::Describe(ClassBuilder<SingleGraphCalculator>& curve) {
  curve.Fields<&SingleGraphCalculator::minValue, &SingleGraphCalculator::maxValue, &SingleGraphCalculator::growth>();
}

// How much of the way from the first to the last value is done at a level; above 1 beyond the highest level.
static float Progress(int16_t currentLevel, int16_t maxLevel, float growth) {
  if (currentLevel <= 1) return 0;
  if (currentLevel == maxLevel || maxLevel <= 1) return 1;
  return std::pow(static_cast<float>(currentLevel - 1) / static_cast<float>(maxLevel - 1), growth);
}

int32_t Int32GraphCalculator::Calculate(int16_t currentLevel, int16_t maxLevel) const {
  const float progress = Progress(currentLevel, maxLevel, growth);
  if (progress == 1) return maxValue;  // exactly, however large
  const auto way = static_cast<float>(int64_t{maxValue} - minValue);
  return engine::SaturateTo<int32_t>(int64_t{minValue} + engine::RoundToInt(progress * way));
}
Int32GraphCalculator Int32GraphCalculator::operator*(float multiplier) const {
  Int32GraphCalculator scaled = *this;
  scaled.minValue = engine::RoundToInt(static_cast<float>(minValue) * multiplier);
  scaled.maxValue = engine::RoundToInt(static_cast<float>(maxValue) * multiplier);
  return scaled;
}

float SingleGraphCalculator::Calculate(int16_t currentLevel, int16_t maxLevel) const {
  const float progress = Progress(currentLevel, maxLevel, growth);
  return progress == 1 ? maxValue : minValue + (maxValue - minValue) * progress;
}
SingleGraphCalculator SingleGraphCalculator::operator*(float multiplier) const {
  SingleGraphCalculator scaled = *this;
  scaled.minValue *= multiplier;
  scaled.maxValue *= multiplier;
  return scaled;
}

}  // namespace Kalvora
