#include "entities/ChangedHands.h"

#include "engine/object/App.h"

namespace Kalvora {

struct HandChanges {
  engine::Event<const BaseGameEntity&, const BaseGameEntity&> onChanged;
};
engine::Event<const BaseGameEntity&, const BaseGameEntity&>& OnChangedHands() {
  return engine::App::Current().Shared<HandChanges>().onChanged;
}

}  // namespace Kalvora
