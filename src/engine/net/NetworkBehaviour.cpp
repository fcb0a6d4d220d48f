#include "engine/net/NetworkBehaviour.h"

#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/GameObject.h"

namespace engine {

SyncElement::SyncElement(NetworkBehaviour& owner) { owner.elements_.push_back(this); }

NetworkObject& NetworkBehaviour::Identity() const {
  if (!identity_) identity_ = &gameObject->GetOrAddComponent<NetworkObject>();
  return *identity_;
}

bool NetworkBehaviour::SendCall(const RemoteCallInfo& call, ConnectionId to, const PayloadWriter& writeArguments) {
  const NetworkObject& object = Identity();
  return object.IsSpawned() && object.Manager()->objects_->SendCall(*this, call, to, writeArguments);
}

}  // namespace engine
