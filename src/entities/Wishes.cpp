#include "entities/Wishes.h"

#include <algorithm>

#include "character/CharacterItem.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

static double Now() { return engine::App::Current().time.unscaledTime; }

Wishes::Thing::Thing(const engine::Object& owner, const CharacterItemList& list, int place)
    : owner(&owner), list(&list), place(static_cast<int16_t>(place)) {
  if (list.HasIndex(place)) id = list[place]->id;
}
bool Wishes::Thing::Find() {
  if (id.empty()) return true;
  if (!owner) return false;
  const auto found = std::ranges::find(*list, id, &CharacterItem::id);
  if (found == list->end()) return false;
  place = static_cast<int16_t>(found - list->begin());
  amount = (*found)->amount;
  return true;
}
bool Wishes::Thing::IsUntouched() const {
  return !id.empty() && owner && list->HasIndex(place) && (*list)[place]->id == id && (*list)[place]->amount == amount;
}

static engine::Task<> ForgetIfBusy(engine::Task<Wishes::Answer> asked, std::function<void()> forget) {
  if (co_await asked == Wishes::Answer::Busy) forget();
}

engine::Task<> Wishes::Fulfil(BaseCharacterEntity& hero, engine::Task<> before, Wish wish) {
  constexpr double PATIENCE = 3, UNTIL_SEEN = 1, MOSTLY_SEEN = 0.4;  // seconds; what the server refuses is never seen
  const double until = Now() + PATIENCE;
  double busyAt = Now();
  bool needsHands = false;
  const auto need = [&](bool hands) { hero.wishes.waiting_ += hands - std::exchange(needsHands, hands); };
  Answer answer = Answer::Busy;
  for (;; co_await engine::NextFrame()) {
    const bool isNext = before.IsDone();
    if (!hero.CanDoActions()) busyAt = Now();
    // The hero fights on while an older wish seems to be refused.
    need(isNext || Now() < busyAt + MOSTLY_SEEN);
    if (isNext && hero.CanDoActions()) {
      if (!wish.thing.Find()) break;
      const engine::Task<Answer> asked = wish.ask(wish.thing.place);
      while (!asked.IsDone() && Now() < until) co_await engine::NextFrame();
      answer = asked.Succeeded() ? asked.Result() : Answer::Fulfilled;  // or will be: the answer is late
      if (!asked.IsDone() && wish.forget) ForgetIfBusy(asked, wish.forget).Forget();
      if (answer != Answer::Busy) break;
    } else if (hero.IsDead() || (isNext && hero.BaseCharacterEntity::CanDoActions())) {
      break;  // not a blow keeps it waiting, but a trade or the way to another map
    }
    if (Now() > until) {
      hero.QueueGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
      break;
    }
  }
  need(false);
  if (answer == Answer::Busy && wish.forget) wish.forget();
  const double seenBy = Now() + UNTIL_SEEN;
  while (answer == Answer::Fulfilled && wish.thing.IsUntouched() && Now() < seenBy) co_await engine::NextFrame();
}
bool Wishes::NeedHands() const { return waiting_ > 0 || Now() < heardAt_; }

void Wishes::Add(Thing thing, std::function<engine::Task<Answer>(int16_t)> ask, std::function<void()> forget) {
  engine::Task<>& last = thing.list && thing.owner != &hero_ ? lastLoot_ : last_;
  last = Fulfil(hero_, last, {std::move(thing), std::move(ask), std::move(forget)});
}
void Wishes::Add(Thing thing, std::function<void(int16_t)> ask) {
  constexpr double UNTIL_HEARD = 0.1;  // seconds: sooner, the next blow might reach the server before it
  const auto call = [this, ask = std::move(ask)](int16_t place) -> engine::Task<Answer> {
    ask(place);
    heardAt_ = Now() + UNTIL_HEARD;
    co_return Answer::Fulfilled;
  };
  Add(std::move(thing), call, {});
}
void Wishes::Add(std::function<void()> ask) {
  Add({}, [ask = std::move(ask)](int16_t) { ask(); });
}

}  // namespace Kalvora
