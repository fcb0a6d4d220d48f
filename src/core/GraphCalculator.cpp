#include "core/GraphCalculator.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void Int32GraphCalculator::Describe(ClassBuilder<Int32GraphCalculator>& curve) {}
void SingleGraphCalculator::Describe(ClassBuilder<SingleGraphCalculator>& curve) {}

int32_t Int32GraphCalculator::Calculate(int16_t currentLevel, int16_t maxLevel) const { return Unbuilt(); }
float SingleGraphCalculator::Calculate(int16_t currentLevel, int16_t maxLevel) const { return Unbuilt(); }

}  // namespace Kalvora
