#include "engine/view/Display.h"

#include "engine/object/App.h"

namespace engine {

Display& Display::Current() { return App::Current().Shared<Display>(); }

}  // namespace engine
