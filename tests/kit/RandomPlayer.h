// A hostile player's program. It sends any request or call that programs can send, well-formed, in any order and state.
// The values come from what it sees around it and from what fits the moment, with odd ones among them. Whatever worked
// once is repeated with changes, by its friends too, so that they reach deep states. Tests put some of them among
// honest players and check that these come to no harm.
//
//   Gang gang;
//   RandomPlayer eve(gang, seed);
//   program.Run([&] { eve.Act(); });       in her own program, some times a frame; destroy eve before the program
//   std::cout << gang.Deeds();             how often each thing was tried, how often it worked, and what came of it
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

// What several hostile players share.
class Gang {
 public:
  bool mayEarn = true;                          // false: they send nothing that earns gold or items in honest ways
  std::string mark;                             // a player's name: they deal with this player instead of each other
  std::vector<std::vector<std::string>> texts;  // texts that only the test knows, such as ids; a list for each kind

  std::map<std::string, int> became;  // how often each outcome was seen
  std::string Deeds() const;
  std::string Last() const { return lately_.empty() ? "" : lately_.back(); }
  std::string Lately() const;  // the latest requests and calls, to print when a test fails

 private:
  friend class RandomPlayer;
  struct Deed {
    int tried = 0, done = 0;
    std::map<std::string, int> refusals;
    std::vector<std::vector<uint8_t>> known;  // the bytes of some that worked
  };
  std::map<std::string, Deed> deeds_;  // by the name of the request or call
  std::deque<std::string> lately_;
  std::set<std::string> names_;
  int topic_ = 0;  // which request or call they prefer for now, so that they answer each other
};

class RandomPlayer {
 public:
  RandomPlayer(Gang& gang, int32_t seed) : gang_(gang), dice_(seed) {}
  RandomPlayer(const RandomPlayer&) = delete;
  void Act();
  void AskLobby(engine::NetworkLink& lobby);  // sends one request to the online game's lobby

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
  static void Remember(std::vector<T>& list, T value) {  // keeps the last few values
    constexpr size_t MAX_VALUES = 20;
    if (list.size() == MAX_VALUES) list.erase(list.begin());
    list.push_back(std::move(value));
  }
  static Kalvora::BaseGameNetworkManager& Manager();
  static Kalvora::BasePlayerCharacterEntity* Me();
  static bool IsEnding(std::string_view name);  // whether this request or call ends something: leave, cancel ...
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
  std::map<std::string, double> askedAt_;     // when this player last asked others for something, by request
  bool isTalking_ = false, isAsked_ = false;  // with a townsperson; whether somebody has asked to trade
  std::set<std::string> is_;                  // its own states, such as dead or riding
  engine::Ref<const engine::Object> listener_;

  // ---- what it knows. Ids are those of characters unless a name says otherwise.
  std::vector<uint32_t> objects_, people_, npcs_;  // the nearest first
  std::vector<Vector3> places_;
  std::vector<std::vector<int64_t>> numbers_;  // one list for each kind of number
  std::vector<std::string> texts_{""}, ids_, friends_, partyMembers_, guildMembers_, applicants_, suitors_, heroes_,
      letters_;
  std::vector<int32_t> friendsGuilds_, parties_, guilds_;  // parties_ and guilds_: those that invited it
  std::vector<int32_t> skills_, gems_;
  std::vector<int16_t> carried_{0}, equipment_{0};  // places in its bag
  std::vector<std::pair<Kalvora::StorageType, std::string>> storages_;
};

// ---------------------------------------------------------------- by hand

// A call that the owner of an object may send to the server. Send skips the checks of the owner's own program.
struct OwnersCall {
  const engine::NetworkObject* object;
  uint8_t behaviour;  // the behaviour's index in the object
  const engine::RemoteCallInfo* call;
  void Send(std::span<const uint8_t> arguments) const;
};
std::vector<OwnersCall> OwnersCallsOf(const engine::NetworkObject& object);
