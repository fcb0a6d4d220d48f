#include "engine/net/NetworkObject.h"

#include "engine/base/Log.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"

namespace engine {

static const Register<NetworkObject> registered;

void NetworkObject::Describe(ClassBuilder<NetworkObject>& object) {
  object.Fields<&NetworkObject::visibleRange, &NetworkObject::outlivesOwner>();
}

NetworkObject::~NetworkObject() {
  if (manager_) manager_->objects_->Forget(*this);
}

void NetworkObject::OnDestroy() {
  if (manager_ && spawned_) manager_->objects_->Unregister(*this);
}

uint32_t NetworkObject::HashAssetId() const { return gameObject->TemplateHash(); }

// ---------------------------------------------------------------- roles

WorldNetworkManager* NetworkObject::Manager() const {
  return manager_ ? manager_.Get() : WorldNetworkManager::Default();
}

bool NetworkObject::IsServer() const {
  if (hasEnded_) return wasServer_;
  const WorldNetworkManager* manager = Manager();
  return manager && manager->IsServer();
}
bool NetworkObject::IsClient() const {
  if (hasEnded_) return wasClient_;
  const WorldNetworkManager* manager = Manager();
  return manager && manager->IsClient();
}
bool NetworkObject::IsOwnerClient() const {
  if (hasEnded_) return wasOwnerClient_;
  const WorldNetworkManager* manager = Manager();
  return manager && owner_ != NO_CONNECTION && manager->IsClient() && owner_ == manager->ClientConnectionId();
}

// ---------------------------------------------------------------- on the server

void NetworkObject::SetOwner(ConnectionId owner) {
  if (spawned_ && IsServer()) manager_->objects_->SetOwner(*this, owner);
}

void NetworkObject::NetworkDestroy(float delay) {
  if (!spawned_ || !IsServer()) return;
  destroyLater_.Stop();
  if (delay > 0) destroyLater_ = DestroyLater(delay);
  else manager_->objects_->End(*this, DESTROY_REQUESTED);
}

Task<> NetworkObject::DestroyLater(float delay) {
  co_await Delay(CeilToInt(delay * 1000));
  if (spawned_) manager_->objects_->End(*this, DESTROY_REQUESTED);
}

void NetworkObject::SetHide(bool hide) {
  if (hide_ == hide) return;
  hide_ = hide;
  if (spawned_ && IsServer()) manager_->objects_->HideChanged(*this);
}

void NetworkObject::SetSubscriptions(std::vector<uint32_t> objectIds) {
  const bool isSame = objectIds == subscriptions_;
  subscriptions_ = std::move(objectIds);
  if (!spawned_) return;
  if (NetworkPlayer* player = manager_->FindPlayer(owner_))
    player->interestChanged_ |= !isSame || manager_->objects_->HasReturnedSince(player->lookedAt_);
}

void NetworkObject::Subscribe(uint32_t objectId) {
  subscriptions_.push_back(objectId);
  if (!spawned_) return;
  if (NetworkPlayer* player = manager_->FindPlayer(owner_)) player->toShow_.push_back(objectId);
}

// ---------------------------------------------------------------- the steps of its life

template <class Step>
void NetworkObject::ForEachBehaviour(const char* name, const Step& step) {
  for (size_t i = 0; i < behaviours_.size(); ++i) {
    NetworkBehaviour& behaviour = *behaviours_[i];
    if (!behaviour.IsAlive()) continue;
    try {
      step(behaviour);
    } catch (...) {
      LogException(behaviour.Class().name, name);
    }
  }
}

void NetworkObject::CollectElements() {
  behaviours_ = gameObject->GetComponents<NetworkBehaviour>();
  elements_.clear();
  for (size_t i = 0; i < behaviours_.size(); ++i) {
    behaviours_[i]->index_ = static_cast<uint8_t>(i);
    for (SyncElement* element : behaviours_[i]->elements_) {
      element->index_ = static_cast<uint16_t>(elements_.size());
      elements_.push_back(element);
    }
  }
}

void NetworkObject::SetUp(const std::vector<uint32_t>* received) {
  ForEachBehaviour("OnSetup", [](NetworkBehaviour& behaviour) { behaviour.OnSetup(); });
  hasFollowUps_ = false;
  size_t next = 0;
  for (size_t i = 0; i < elements_.size() && spawned_; ++i) {
    SyncElement& element = *elements_[i];
    hasFollowUps_ |= !element.IsInSpawnData();
    element.object_ =
        this;  // changes are told from here on: what a handler changes of a later element is in its first value
    if (received && (next == received->size() || (*received)[next] != i)) continue;
    ++next;
    element.Tell(true);
  }
  TellOwner();
}

void NetworkObject::TellOwner() {
  const bool isOwnerClient = IsOwnerClient();
  if (spawned_)
    ForEachBehaviour("OnSetOwnerClient",
                     [&](NetworkBehaviour& behaviour) { behaviour.OnSetOwnerClient(isOwnerClient); });
}

void NetworkObject::TellDestroy(uint8_t reasons) {
  ForEachBehaviour("OnNetworkDestroy", [&](NetworkBehaviour& behaviour) { behaviour.OnNetworkDestroy(reasons); });
}

void NetworkObject::RememberRoles() {
  wasServer_ = IsServer();
  wasClient_ = IsClient();
  wasOwnerClient_ = IsOwnerClient();
  hasEnded_ = true;
}

}  // namespace engine
