#include "engine/view/Quality.h"

#include <algorithm>

#include "engine/object/App.h"

namespace engine {

static const Register<QualityLevels> registered;

void Quality::Describe(ClassBuilder<Quality>& quality) {
  quality.Fields<&Quality::name, &Quality::anisotropy, &Quality::multisampling, &Quality::textureLimit,
                 &Quality::shadows, &Quality::shadowDistance, &Quality::softParticles, &Quality::reflectionProbes,
                 &Quality::resolutionFactor, &Quality::detail>();
}
void QualityLevels::Describe(ClassBuilder<QualityLevels>& levels) {
  levels.Fields<&QualityLevels::levels, &QualityLevels::first>();
}

struct ChosenQuality {
  const QualityLevels* levels;
  int32_t level;
  Quality current;

  ChosenQuality() {
    Assets& assets = App::Current().assets;
    if (assets.Exists("Quality")) levels = assets.Load<QualityLevels>("Quality");
    else levels = &assets.Create<QualityLevels>("Quality");
    static const QualityLevels none;
    if (!levels) levels = &none;
    Set(levels->first);
  }
  void Set(int32_t wanted) {
    level = std::clamp(wanted, 0, std::max(0, static_cast<int32_t>(levels->levels.size()) - 1));
    current = levels->levels.empty() ? Quality{} : levels->levels[static_cast<size_t>(level)];
  }
};
static ChosenQuality& Chosen() { return App::Current().Shared<ChosenQuality>(); }

Quality& Quality::Current() { return Chosen().current; }
int32_t Quality::Level() { return Chosen().level; }
void Quality::SetLevel(int32_t level) { Chosen().Set(level); }
const std::vector<Quality>& Quality::Levels() { return Chosen().levels->levels; }

}  // namespace engine
