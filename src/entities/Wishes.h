// What a player asks for while the hero's hands are busy. During a blow, a spell or a reload the server refuses it, and
// in a fight one follows the other. So it waits here:
//
//   hero.wishes.Add([&hero, id] { hero.NpcAction().CallServerNpcActivate(id); });
//
// One rule holds for all wishes: they are fulfilled in the order in which they came, each as soon as the hands are
// free, and no next blow or spell begins before. One comes to nothing when its thing is gone, when the hero dies,
// trades or leaves the map, or when the hands stay busy for three seconds; the player is told of the last. What the
// server refuses it tells as ever, and the hero fights on before the next wish's turn comes. What is taken out of a
// corpse has a line of its own: with a full bag, each click there would hold up the rest for a second.
#pragma once

#include <functional>

#include "character/CharacterRecords.h"
#include "core/Names.h"
#include "engine/object/Object.h"
#include "engine/task/Task.h"

namespace Kalvora {

class Wishes {
 public:
  // One in a list. The server knows it by its place, and when one goes, those behind it move up: so the next wish waits
  // until the list shows that this one is fulfilled.
  struct Thing {
    Thing() = default;  // none is needed
    Thing(const engine::Object& owner, const CharacterItemList& list, int place);
    bool Find();               // false: it is gone
    bool IsUntouched() const;  // as it was found

    Ref<const engine::Object> owner;
    const CharacterItemList* list = nullptr;
    std::string id;
    int16_t place = -1, amount = 0;
  };
  enum class Answer : uint8_t { Busy, Refused, Fulfilled };  // Busy: the server still sees the blow; it is asked again

  explicit Wishes(BaseCharacterEntity& hero) : hero_(hero) {}
  void Add(std::function<void()> ask);
  void Add(Thing thing, std::function<void(int16_t place)> ask);  // gets the place that the thing has by then
  void Add(Thing thing, std::function<engine::Task<Answer>(int16_t place)> ask, std::function<void()> forget);
  bool NeedHands() const;  // the next blow waits

 private:
  struct Wish {
    Thing thing;
    std::function<engine::Task<Answer>(int16_t place)> ask;
    std::function<void()> forget;
  };
  static engine::Task<> Fulfil(BaseCharacterEntity& hero, engine::Task<> before, Wish wish);

  BaseCharacterEntity& hero_;
  engine::Task<> last_, lastLoot_;
  int waiting_ = 0;
  double heardAt_ = 0;  // on the unscaled clock
};

}  // namespace Kalvora
