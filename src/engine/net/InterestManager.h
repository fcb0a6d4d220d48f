// Decides which objects each player sees. A WorldNetworkManager uses the one on its own object, or else adds the
// default: a player within the visible range of an object sees it.
//
// Another way of deciding derives from BaseInterestManager and hands each of a player's objects its complete set:
//
//   void UpdateInterest() override {
//     for (NetworkPlayer* player : manager->Players())
//       if (player->isReady)
//         for (NetworkObject* subscriber : player->ownedObjects) subscriber->SetSubscriptions(IdsAround(*subscriber));
//
// Own objects are always seen.
#pragma once

#include "engine/net/NetworkObject.h"

namespace engine {

class BaseInterestManager : public Described<BaseInterestManager, Component> {
 public:
  static void Describe(ClassBuilder<BaseInterestManager>& interest);

  float defaultVisibleRange = 80;
  float updateInterval = 1;  // seconds between two looks at everything

  class WorldNetworkManager* manager = nullptr;  // set before the first call

  float GetVisibleRange(const NetworkObject& object) const {
    return object.visibleRange > 0 ? object.visibleRange : defaultVisibleRange;
  }
  // Whether the player who owns the subscriber may see the target; with or without looking at the distance.
  bool ShouldSubscribe(const NetworkObject* subscriber, const NetworkObject* target, bool checkRange = true) const;

  // Called on the server, every updateInterval.
  virtual void UpdateInterest() = 0;
  // An object has been spawned: subscribes the players who should see it at once.
  virtual void OnSpawn(NetworkObject& object);
};

class DefaultInterestManager : public Described<DefaultInterestManager, BaseInterestManager> {
 public:
  void UpdateInterest() override;
};

}  // namespace engine
