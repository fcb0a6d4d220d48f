// Who has ever been in a host's game, each with the key by which he came and a name of his own. It is kept from evening
// to evening (net/server/PeopleSaveData.h).
#pragma once

#include <map>

#include "net/server/PeopleSaveData.h"

namespace Kalvora {

class GuestBook {
 public:
  GuestBook() = default;
  explicit GuestBook(const std::vector<KnownCharacter>& earlier);
  std::vector<KnownCharacter> Characters() const;

  // Null when nobody has been here as this character.
  const KnownCharacter* Find(const std::string& id) const { return known_.Find(id); }
  bool IsFriend(const std::string& id) const { return friends_.contains(id); }  // of earlier evenings
  bool IsOldFriend(const std::string& id) const;                                // who was at home here before this one
  // His is the first that he came by and that was nobody else's. Any other he only calls himself.
  bool IsHisName(const std::string& id, const std::string& name) const;
  // Of somebody who is at home here: the others know him by it, and would take anybody for him while he is away.
  bool IsNameOfFriend(const std::string& name) const;

  // Who comes as ever new people is in here, too. But only friends stay: who has been here for an hour, in one evening
  // or several, is at home.
  void StaysOn(const std::string& id);  // for another minute
  bool IsAtHome(const std::string& id) const;

  void Remember(const std::string& id, const std::string& publicKey, const std::string& name);

 private:
  OrderedMap<std::string, KnownCharacter> known_;  // by their ids
  std::map<std::string, int32_t> friends_;         // with the minutes they had been here
};

}  // namespace Kalvora
