// A hostile player's program: it says whatever programs can say, well-formed, in any order and state, about what it
// sees around it, and often what has worked before. Tests set it among honest people and look at what must not happen.
//
//   RandomPlayer eve(seed);
//   program.Run([&] { eve.Act(); });       in her own program, once a frame
//   std::cout << eve.Deeds();              how deep it got: what was asked how often, and done
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>

#include "core/MovementState.h"
#include "engine/base/Random.h"
#include "engine/net/NetworkLink.h"
#include "tests/kit/OddValues.h"
#include "tests/server/EveryRequest.h"

class RandomPlayer {
 public:
  explicit RandomPlayer(int32_t seed) : random_(seed) {}
  void Act();

  std::string accomplice;          // a name: it likes to do things with him
  int topic = 0;                   // what it is busy with; of two with the same one, each answers the other
  bool mayEarn = true;             // or else it does nothing by which honest people come to gold and things
  std::deque<std::string> lately;  // what it did last, the newest at the end
  std::string Deeds() const;

 private:
  using Vector3 = engine::Vector3;

  int Any(int from, int to) { return random_.Next(from, to + 1); }
  bool OneIn(int count) { return Any(1, count) == 1; }
  template <class List>
  auto AnyOf(const List& list) {
    return list[static_cast<size_t>(Any(0, static_cast<int>(std::size(list)) - 1))];
  }

  void Look();
  int64_t AnyNumber(size_t bytes);
  uint32_t AnyObject();
  std::string AnyText();
  Vector3 AnyPlace();
  void Note(const std::string& what, const std::string& how);

  // ---- what it does
  void Ask();
  template <class Asked, class Answered>
  void Ask(const engine::Request<Asked, Answered>& request);
  template <class Asked>
  void MakeSense(Asked& asked);
  void Call();
  std::vector<uint8_t> Arguments(const engine::RemoteCallInfo& call);
  void WriteArgument(engine::ByteWriter& writer, char kind);
  void Walk();
  void Fight();
  void Talk();

  engine::SeededRandom random_;
  int untilLook_ = 0;

  // ---- what it knows
  std::vector<uint32_t> objects_, people_;  // the nearest first
  std::vector<Vector3> places_;
  std::vector<std::vector<int64_t>> numbers_;  // by what they are
  std::vector<std::string> texts_, ids_;
  std::vector<int32_t> groups_;
  std::vector<int16_t> carried_, equipment_;  // places in its bag
  std::vector<std::pair<Kalvora::StorageType, std::string>> storages_;
  std::map<uint32_t, std::vector<std::shared_ptr<const void>>> worked_;  // by request

  struct Count {
    int asked = 0, done = 0;
  };
  std::map<std::string, Count> deeds_;
  std::vector<std::function<bool()>> waiting_;  // for answers; each says whether it is over
};
