// A component that is the same on every program: it has synced fields and lists and can be called from elsewhere.
//
//   class DoorEntity : public engine::Described<DoorEntity, engine::NetworkBehaviour> {
//    public:
//     static void Describe(engine::ClassBuilder<DoorEntity>& door) {
//       door.Receives<&DoorEntity::ServerOpen>(To::Server, From::OwnerClient)
//           .Receives<&DoorEntity::AllPlayOpen>(To::All, From::Server);
//     }
//     engine::SyncField<bool> isOpen{*this};
//     bool CallServerOpen() { return Call<&DoorEntity::ServerOpen>(); }
//
//    protected:
//     void OnSetup() override { isOpen.onChange.Add(this, &DoorEntity::OnOpenChange); }
//     virtual void ServerOpen() { isOpen.Set(true); Call<&DoorEntity::AllPlayOpen>(); }
//
// Two components of one object may use the same names. All peers carry the same networked components in the same order,
// and once the object is spawned none comes or goes.
#pragma once

#include "engine/net/Messages.h"
#include "engine/net/NetworkObject.h"
#include "engine/net/RemoteCall.h"
#include "engine/net/SyncField.h"
#include "engine/net/SyncList.h"

namespace engine {

class NetworkBehaviour : public Described<NetworkBehaviour, Component> {
 public:
  NetworkObject& Identity() const;
  uint32_t ObjectId() const { return Identity().ObjectId(); }
  ConnectionId OwnerConnection() const { return Identity().OwnerConnection(); }
  bool IsServer() const { return Identity().IsServer(); }
  bool IsClient() const { return Identity().IsClient(); }
  bool IsOwnerClient() const { return Identity().IsOwnerClient(); }
  // Its owner's client, or the server of what nobody owns.
  bool IsLocallyControlled() const { return IsOwnerClient() || (IsServer() && OwnerConnection() == NO_CONNECTION); }
  // At the server: another program is its owner's client.
  bool IsOwnerRemote() const { return IsServer() && !IsLocallyControlled(); }
  bool IsSceneObject() const { return Identity().IsSceneObject(); }
  void NetworkDestroy(float delay = 0) { Identity().NetworkDestroy(delay); }

 protected:
  friend class NetworkObject;
  friend class SyncElement;
  friend class ReplicatedObjects;

  // The object has its initial values: set options and listen to changes here. Runs again when a placed object is
  // spawned anew.
  virtual void OnSetup() {}
  virtual void OnSetOwnerClient(bool /*isOwnerClient*/) {}  // once after OnSetup, and when the owner changes
  virtual void OnNetworkDestroy(uint8_t /*reasons*/) {}     // DESTROY_REQUESTED, DESTROY_OUT_OF_VIEW

  // Sends to where the receiver is declared, with its own arguments. Answers whether it was sent.
  template <auto Receiver, class... Args>
  bool Call(const Args&... args) {
    return SendCall(RemoteCallOf<Receiver>(), NO_CONNECTION,
                    [&](ByteWriter& writer) { WriteArguments<Receiver>(writer, args...); });
  }
  // The same for receivers declared To::One.
  template <auto Receiver, class... Args>
  bool CallOne(ConnectionId to, const Args&... args) {
    return SendCall(RemoteCallOf<Receiver>(), to,
                    [&](ByteWriter& writer) { WriteArguments<Receiver>(writer, args...); });
  }
  template <auto Receiver, class... Args>
  bool CallOwner(const Args&... args) {
    return CallOne<Receiver>(OwnerConnection(), args...);
  }

 private:
  bool SendCall(const RemoteCallInfo& call, ConnectionId to, const PayloadWriter& writeArguments);

  mutable NetworkObject* identity_ = nullptr;
  std::vector<SyncElement*> elements_;  // in the order declared
  uint8_t index_ = 0;                   // among its object's behaviours
};

}  // namespace engine
