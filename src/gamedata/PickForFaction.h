// Entries that designers write for one faction each, or for characters without one: where to begin, where to come back.
#pragma once

#include "core/PickOne.h"
#include "gamedata/Attributes.h"

namespace Kalvora {

// One of those for the character's own faction, else one without a faction; none when there are neither.
template <class Entry>
const Entry* PickForFaction(const std::vector<Entry>& entries, int32_t factionId) {
  std::vector<const Entry*> own, nobodys;
  for (const Entry& entry : entries) {
    const int32_t forFaction = entry.forFaction ? entry.forFaction->DataId() : 0;
    if (forFaction == factionId) own.push_back(&entry);
    if (forFaction == 0) nobodys.push_back(&entry);
  }
  const auto& fitting = own.empty() ? nobodys : own;
  return fitting.empty() ? nullptr : PickOne(fitting);
}

}  // namespace Kalvora
