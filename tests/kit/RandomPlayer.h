// A hostile player's program: it says whatever programs can say, well-formed, in any order and state. What it says is
// drawn from what it sees around it and what the moment calls for, with something odd in it now and then; and what has
// been done once is tried again, by its friends too, with something else in it: so they get deep. Tests set some of
// them among honest people and look at what must not happen.
//
//   Gang gang;
//   RandomPlayer eve(gang, seed);
//   program.Run([&] { eve.Act(); });       in her own program, some times a frame; it ends before she does
//   std::cout << gang.Deeds();             how deep they got: what was tried how often, and done, and came of it
#pragma once

#include <deque>
#include <map>
#include <set>

#include "engine/net/NetworkLink.h"
#include "engine/net/NetworkObject.h"
#include "tests/kit/Dice.h"

namespace Kalvora {
class BaseGameNetworkManager;
class BasePlayerCharacterEntity;
enum class StorageType : uint8_t;
}  // namespace Kalvora

// What hostile friends have in common.
class Gang {
 public:
  bool mayEarn = true;  // or else they do nothing by which honest people come to gold and things
  std::string mark;     // a player's name: they do things with him, not with each other
  std::vector<std::vector<std::string>> texts;  // of each kind: ids that only a test can know

  std::map<std::string, int> became;  // what came of it, and how often
  std::string Deeds() const;
  std::string Last() const { return lately_.empty() ? "" : lately_.back(); }
  std::string Lately() const;  // for who reads a complaint

 private:
  friend class RandomPlayer;
  struct Deed {
    int tried = 0, done = 0;
    std::map<std::string, int> refusals;
    std::vector<std::vector<uint8_t>> known;  // some that were done, as they travelled
  };
  std::map<std::string, Deed> deeds_;  // by request or call
  std::deque<std::string> lately_;
  std::set<std::string> names_;
  int topic_ = 0;  // what they are busy with: so each answers the others
};

class RandomPlayer {
 public:
  RandomPlayer(Gang& gang, int32_t seed) : gang_(gang), dice_(seed) {}
  RandomPlayer(const RandomPlayer&) = delete;
  void Act();
  void AskLobby(engine::NetworkLink& lobby);  // the online game's

 private:
  using Vector3 = engine::Vector3;
  int Any(int from, int to) { return dice_.Any(from, to); }
  bool OneIn(int count) { return dice_.OneIn(count); }
  template <class List>
  auto AnyOf(const List& list) {
    return dice_.AnyOf(list);
  }

  template <class Table>
  static std::vector<int32_t> IdsOf(const Table& table) {
    std::vector<int32_t> ids;
    for (const auto& [id, data] : table) ids.push_back(id);
    return ids;
  }
  template <class T>
  static void Remember(std::vector<T>& list, T value) {  // the last few of them
    constexpr size_t MOST = 20;
    if (list.size() == MOST) list.erase(list.begin());
    list.push_back(std::move(value));
  }
  static Kalvora::BaseGameNetworkManager& Manager();
  static Kalvora::BasePlayerCharacterEntity* Me();
  static bool IsEnding(std::string_view name);  // of a request or call
  bool MayAsk(std::string_view name);

  void Look();
  void Listen();
  void NoteWhatItIs();
  int64_t AnyNumber(size_t bytes);
  uint32_t AnyObject();
  std::string AnyText();
  Vector3 AnyPlace();
  Gang::Deed& Try(const std::string& what, std::span<const uint8_t> how);

  // ---- what it does
  void Ask();
  std::vector<uint32_t> WhatFits() const;
  template <class Requests>  // of EveryRequest.h
  void AskOneOf(const Requests& requests, engine::NetworkLink& link, uint32_t fittingId = 0);
  template <class Asked, class Answered>
  void Ask(engine::NetworkLink& link, const engine::Request<Asked, Answered>& request, bool fits);
  template <class Asked>
  void MakeSense(Asked& asked);
  template <class Answer>
  engine::Task<> Learn(engine::Task<Answer> asking, Gang::Deed& deed, std::vector<uint8_t> asked);
  void Call();
  std::vector<uint8_t> Arguments(const engine::RemoteCallInfo& call);
  void WriteArgument(engine::ByteWriter& writer, char kind);
  void Walk();
  void Fight();
  void Talk();

  Gang& gang_;
  Dice dice_;
  int untilLook_ = 0;
  std::map<std::string, double> askedAt_;     // others, by what
  bool isTalking_ = false, isAsked_ = false;  // with somebody of the world; to trade
  std::set<std::string> is_;                  // dead, riding ...
  engine::Ref<const engine::Object> listener_;

  // ---- what it knows. Ids are those of characters, where nothing else is said.
  std::vector<uint32_t> objects_, people_, npcs_;  // the nearest first
  std::vector<Vector3> places_;
  std::vector<std::vector<int64_t>> numbers_;  // by what they are
  std::vector<std::string> texts_{""}, ids_, friends_, partyMembers_, guildMembers_, applicants_, suitors_, heroes_,
      letters_;
  std::vector<int32_t> friendsGuilds_, parties_, guilds_;  // the last two: that it is asked into
  std::vector<int32_t> skills_, gems_;
  std::vector<int16_t> carried_{0}, equipment_{0};  // places in its bag
  std::vector<std::pair<Kalvora::StorageType, std::string>> storages_;
};

// ---------------------------------------------------------------- by hand

// What an owner's program may call of an object, whatever that program itself would say to it.
struct OwnersCall {
  const engine::NetworkObject* object;
  uint8_t behaviour;  // its place among the object's
  const engine::RemoteCallInfo* call;
  void Send(std::span<const uint8_t> arguments) const;
};
std::vector<OwnersCall> OwnersCallsOf(const engine::NetworkObject& object);
