#include "core/Ranges.h"

#include "core/GenericUtils.h"
#include "engine/object/App.h"

namespace Kalvora {

void MinMaxFloat::Describe(ClassBuilder<MinMaxFloat>& range) { range.Fields<&MinMaxFloat::min, &MinMaxFloat::max>(); }
void MinMaxInt::Describe(ClassBuilder<MinMaxInt>& range) { range.Fields<&MinMaxInt::min, &MinMaxInt::max>(); }

template <class T>
static void DescribeIncremental(ClassBuilder<T>& amount) {
  amount.template Fields<&T::baseAmount, &T::amountIncreaseEachLevel>();
}
void IncrementalFloat::Describe(ClassBuilder<IncrementalFloat>& amount) { DescribeIncremental(amount); }
void IncrementalInt::Describe(ClassBuilder<IncrementalInt>& amount) { DescribeIncremental(amount); }
void IncrementalShort::Describe(ClassBuilder<IncrementalShort>& amount) { DescribeIncremental(amount); }
void IncrementalMinMaxFloat::Describe(ClassBuilder<IncrementalMinMaxFloat>& amount) { DescribeIncremental(amount); }
void IncrementalMinMaxInt::Describe(ClassBuilder<IncrementalMinMaxInt>& amount) { DescribeIncremental(amount); }

float MinMaxFloat::Random(int32_t seed) const { return GenericUtils::RandomFloat(seed, min, max); }
float MinMaxFloat::Random() const { return engine::App::Current().random.Range(min, max); }
int32_t MinMaxInt::Random(int32_t seed) const { return GenericUtils::RandomInt(seed, min, max); }
int32_t MinMaxInt::Random() const { return engine::App::Current().random.Range(min, max); }

}  // namespace Kalvora
