#include "engine/view/ViewWorld.h"

#include "engine/object/App.h"

namespace engine {

ViewWorld& ViewWorld::Current() { return App::Current().Shared<ViewWorld>(); }

void ViewWorld::Join(Drawable& drawable) {
  if (drawable.place_ >= 0) return;
  drawable.place_ = static_cast<int32_t>(drawables_.size());
  drawables_.push_back(&drawable);
}

void ViewWorld::Leave(Drawable& drawable) {
  if (drawable.place_ < 0) return;
  Drawable* last = drawables_.back();
  last->place_ = drawable.place_;
  drawables_[static_cast<size_t>(drawable.place_)] = last;
  drawables_.pop_back();
  drawable.place_ = -1;
}

}  // namespace engine
