#include "engine/task/FairQueue.h"

#include <algorithm>

#include "engine/object/App.h"

namespace engine {

Task<std::shared_ptr<void>> FairQueue::Turn(std::string address) {
  struct InLine {  // until the turn comes, or the task ends
    ~InLine() { line->erase(place); }
    bool IsNext() const { return *line->begin() == place; }
    std::shared_ptr<std::set<Place>> line;
    Place place;
  };
  const InLine self{line_, {std::ranges::count(*line_, address, &Place::address), ++lastNumber_, address}};
  line_->insert(self.place);
  if (line_->size() > mostWaiting_) line_->erase(std::prev(line_->end()));
  const Time& time = App::Current().time;
  const double until = time.realTime + patience_;
  while (line_->contains(self.place) && time.realTime < until) {
    if (turn_.use_count() <= atATime_ && self.IsNext()) co_return turn_;
    co_await NextFrame();
  }
  co_return nullptr;
}

}  // namespace engine
