#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

void ReplicatedObjects::Listen() {
  const auto handle = [this](NetworkLink& link, uint32_t kind,
                             void (ReplicatedObjects::*handler)(const MessageHandlerData&)) {
    link.SetHandler(kind, &manager_, [this, handler](const MessageHandlerData& data) { (this->*handler)(data); });
  };
  handle(manager_.server, frame::STATE, &ReplicatedObjects::HandleStateAtServer);
  handle(manager_.server, frame::CALL, &ReplicatedObjects::HandleCallAtServer);
  handle(manager_.client, frame::SPAWN, &ReplicatedObjects::HandleSpawn);
  handle(manager_.client, frame::REMOVE, &ReplicatedObjects::HandleRemove);
  handle(manager_.client, frame::OWNER, &ReplicatedObjects::HandleOwner);
  handle(manager_.client, frame::FOLLOW_UP, &ReplicatedObjects::HandleFollowUp);
  handle(manager_.client, frame::STATE, &ReplicatedObjects::HandleStateAtClient);
  handle(manager_.client, frame::REPEATED, &ReplicatedObjects::HandleRepeated);
  handle(manager_.client, frame::LIST, &ReplicatedObjects::HandleListChange);
  handle(manager_.client, frame::CALL, &ReplicatedObjects::HandleCallAtClient);
}

// ---------------------------------------------------------------- the table
//
// State names an object by the low half of its id, so no two live objects share it. It is reused after 65,535 spawns,
// when nothing sent about the earlier one is in flight any more.

static constexpr size_t SLOTS = 65536;

NetworkObject* ReplicatedObjects::AtSlot(uint32_t objectId) const {
  const size_t slot = objectId % SLOTS;
  return slot < slots_.size() ? slots_[slot] : nullptr;
}

NetworkObject* ReplicatedObjects::Find(uint32_t objectId) const {
  NetworkObject* object = AtSlot(objectId);
  return object && object->objectId_ == objectId && object->spawned_ && object->IsAlive() ? object : nullptr;
}

uint32_t ReplicatedObjects::NextObjectId() {
  for (size_t tries = 0; tries < SLOTS; ++tries)
    if (++lastObjectId_ % SLOTS != 0 && !AtSlot(lastObjectId_)) return lastObjectId_;
  LogError("Network", "there is no room for more networked objects");
  return 0;
}

void ReplicatedObjects::Register(NetworkObject& object, uint32_t objectId, ConnectionId owner) {
  // A placed object has another id at the next server: the earlier one must lead nowhere.
  if (object.objectId_ && AtSlot(object.objectId_) == &object) slots_[object.objectId_ % SLOTS] = nullptr;
  object.manager_ = &manager_;
  object.objectId_ = objectId;
  object.owner_ = owner;
  object.spawned_ = true;
  object.hasEnded_ = false;
  if (slots_.size() <= objectId % SLOTS) slots_.resize(objectId % SLOTS + 1);
  slots_[objectId % SLOTS] = &object;
  object.spawnedAt_ = spawned_.size();
  spawned_.push_back(&object);
  if (NetworkPlayer* player = manager_.FindPlayer(owner)) player->ownedObjects.push_back(&object);
  object.repeated_ = {};
  object.CollectElements();
}

void ReplicatedObjects::Unregister(NetworkObject& object) {
  if (!object.spawned_) return;
  if (!object.hasEnded_) object.RememberRoles();
  if (!object.observers_.empty())
    SendToObservers(
        object, frame::REMOVE, Delivery::ReliableOrdered, 0,
        [&](ByteWriter& writer) {
          writer.WritePackedUInt(object.objectId_);
          writer.Write(DESTROY_REQUESTED);
        },
        false);
  for (NetworkPlayer* player : object.observers_) {
    const auto [first, last] = std::ranges::equal_range(player->observedObjects, object.objectId_);
    player->observedObjects.erase(first, last);
  }
  if (NetworkPlayer* player = manager_.FindPlayer(object.owner_)) std::erase(player->ownedObjects, &object);
  object.observers_.clear();
  object.subscriptions_.clear();
  if (!object.waiting_.empty()) std::erase(changed_, &object);
  for (SyncFieldBase* field : object.waiting_) field->waits_ = false;
  object.waiting_.clear();
  for (SyncElement* element : object.elements_) {
    element->object_ = nullptr;
    if (SyncFieldBase* field = element->AsField()) field->tick_ = 0;
  }
  object.destroyLater_.Stop();

  spawned_.back()->spawnedAt_ = object.spawnedAt_;
  std::swap(spawned_[object.spawnedAt_], spawned_.back());
  spawned_.pop_back();
  object.spawned_ = false;
}

void ReplicatedObjects::Forget(NetworkObject& object) {
  if (object.spawned_) {  // it never woke, so its end wasn't reported; its components may be gone already
    std::erase(changed_, &object);
    object.elements_.clear();
    object.waiting_.clear();
    Unregister(object);
  }
  if (object.objectId_ && AtSlot(object.objectId_) == &object) slots_[object.objectId_ % SLOTS] = nullptr;
}

// The objects placed in a scene are the same ones on every peer, in the same order. On clients they sleep until the
// server spawns them.
void ReplicatedObjects::NumberPlaced(Scene& scene) {
  placed_.clear();
  for (const auto& root : scene.Roots()) {
    for (NetworkBehaviour* behaviour : root->GetComponentsInChildren<NetworkBehaviour>(true)) behaviour->Identity();
    for (NetworkObject* object : root->GetComponentsInChildren<NetworkObject>(true)) {
      if (object->spawned_ && !object->IsSceneObject()) continue;
      object->sceneIndex_ = static_cast<int32_t>(placed_.size());
      object->manager_ = &manager_;
      placed_.emplace_back(object);
    }
  }
  if (!manager_.IsServer())
    for (const Ref<NetworkObject>& object : placed_) object->gameObject->SetActive(false);
}

void ReplicatedObjects::SpawnPlaced() {
  for (const Ref<NetworkObject>& object : std::vector(placed_))
    if (object && object->gameObject->IsActiveInHierarchy()) Spawn(*object, NO_CONNECTION);
}

// ---------------------------------------------------------------- spawning and removing

NetworkObject* ReplicatedObjects::Make(uint32_t hashAssetId, const Vector3& position, const Quaternion& rotation) {
  const GameObject* original = App::Current().assets.FindTemplate(hashAssetId);
  if (!original) {
    LogError("Network", Str("there is no template ", hashAssetId, " to make a networked object from"));
    return nullptr;
  }
  GameObject& made = engine::Instantiate(*original, {.position = position, .rotation = rotation, .active = false});
  NetworkObject& object = made.GetOrAddComponent<NetworkObject>();
  object.manager_ = &manager_;  // before it wakes: its components may ask for it
  if (original->IsActive()) made.SetActive(true);
  return object.IsAlive() ? &object : nullptr;
}

bool ReplicatedObjects::Spawn(NetworkObject& object, ConnectionId owner) {
  if (!manager_.IsServer() || object.spawned_ || !object.IsAlive()) return false;
  if (owner != NO_CONNECTION && !manager_.FindPlayer(owner)) {  // disconnected while its object was made
    if (!object.IsSceneObject()) Destroy(*object.gameObject);
    return false;
  }
  if (object.objectId_) ++returns_;
  const uint32_t objectId = object.objectId_ ? object.objectId_ : NextObjectId();
  if (objectId == 0) return false;
  object.manager_ = &manager_;
  object.hasEnded_ = false;
  object.gameObject->SetActive(true);
  Register(object, objectId, owner);
  object.SetUp(nullptr);
  if (!object.spawned_) return false;
  manager_.interest_->OnSpawn(object);
  ShowSpawned(object);  // what is sent about it from here on finds it there
  return true;
}

void ReplicatedObjects::End(NetworkObject& object, uint8_t reasons, bool putToSleep) {
  if (!object.spawned_ || object.hasEnded_) return;
  object.RememberRoles();
  object.TellDestroy(reasons);
  Unregister(object);
  if (!object.IsSceneObject()) Destroy(*object.gameObject);
  else if (putToSleep) object.gameObject->SetActive(false);
}

void ReplicatedObjects::EndAll() {
  for (NetworkObject* object : std::vector(spawned_)) End(*object, DESTROY_REQUESTED, false);
  ownCalls_.clear();
  early_.clear();
}

void ReplicatedObjects::SetOwner(NetworkObject& object, ConnectionId owner) {
  NetworkPlayer* next = manager_.FindPlayer(owner);
  if (owner == object.owner_ || (owner != NO_CONNECTION && !next)) return;
  if (NetworkPlayer* before = manager_.FindPlayer(object.owner_)) {
    std::erase(before->ownedObjects, &object);
    before->interestChanged_ = true;
  }
  object.owner_ = owner;
  for (SyncElement* element : object.elements_)
    if (SyncFieldBase* field = element->AsField()) field->tick_ = 0;  // another program counts from now on
  const auto write = [&](ByteWriter& writer, bool toOwner) {
    writer.WritePackedUInt(object.objectId_);
    writer.WritePackedLong(owner);
    WriteValues(object, writer, [&](const SyncElement& element) { return toOwner && element.IsOwnerOnly(); });
  };
  const ByteWriter toOthers = WriteFrame(frame::OWNER, [&](ByteWriter& writer) { write(writer, false); });
  for (NetworkPlayer* player : object.observers_)
    if (player->outbox_ && player != next) player->outbox_->Add(Delivery::ReliableOrdered, 0, toOthers.Bytes());
  if (next) {
    next->ownedObjects.push_back(&object);
    next->interestChanged_ = true;
    if (next->outbox_ && std::ranges::find(object.observers_, next) != object.observers_.end())
      next->outbox_->Add(Delivery::ReliableOrdered, 0,
                         WriteFrame(frame::OWNER, [&](ByteWriter& writer) { write(writer, true); }).Bytes());
  }
  // What else it sees by it, and the one before no more, follows at the end of the frame.
  ++showRound_;
  if (next) ShowOwn(*next, object);
  object.TellOwner();
}

// ---------------------------------------------------------------- on a client
//
//   spawn      id (packed)  owner (packed long)  flags (1)  place in the scene (packed) or template (4)  position  rotation
//              values  what it says over and over
//   remove     id  reasons (1)
//   owner      id  owner  values, the new owner's alone
//   follow-up  id  values
//   values     whether there are any (1)  the tick they are of (4)  entry ...

enum SpawnFlag : uint8_t { SCENE_OBJECT = 1 };

void ReplicatedObjects::WriteValues(const NetworkObject& object, ByteWriter& writer,
                                    const std::function<bool(const SyncElement&)>& fits) {
  const size_t start = writer.Size();
  writer.Write(false);
  writer.Write(tick_ - 1);  // what is sent at the end of this frame counts as newer
  EntryWriter entries(writer);
  for (const SyncElement* element : object.elements_) {
    if (!fits(*element)) continue;
    value_.Clear();
    element->WriteValue(value_);
    entries.Add(element->index_, value_.Bytes());
  }
  *writer.At(start) = entries.Finish();
}

std::vector<uint32_t> ReplicatedObjects::ReadValues(NetworkObject& object, ByteReader& reader) {
  std::vector<uint32_t> received;
  bool more = reader.Read<bool>();
  const auto tick = reader.Read<uint32_t>();
  while (more) {
    Entry entry = ReadEntry(reader);
    more = !entry.isLast;
    if (reader.Failed() || entry.index >= object.elements_.size()) continue;
    SyncElement& element = *object.elements_[entry.index];
    SyncFieldBase* field = element.AsField();
    if (!field || !TickCounter::IsLater(field->tick_, tick)) {  // a newer one may have overtaken it
      if (field) field->tick_ = tick;
      element.ReadValue(entry.value);
      if (entry.value.Failed())
        manager_.client.Refuse(SERVER_CONNECTION, Str("a value of ", object.Name(), " doesn't fit"));
    }
    if (received.empty() || entry.index > received.back()) received.push_back(entry.index);
  }
  return received;
}

void ReplicatedObjects::WriteSpawn(const NetworkObject& object, bool forOwner, ByteWriter& writer) {
  writer.WritePackedUInt(object.objectId_);
  writer.WritePackedLong(object.owner_);
  writer.Write<uint8_t>(object.IsSceneObject() ? SCENE_OBJECT : 0);
  if (object.IsSceneObject()) writer.WritePackedUInt(static_cast<uint32_t>(object.sceneIndex_));
  else writer.Write(object.HashAssetId());
  writer.Write(object.transform->Position());
  WriteWire(writer, object.transform->Rotation());
  WriteValues(object, writer, [&](const SyncElement& element) {
    return element.IsInSpawnData() && (forOwner || !element.IsOwnerOnly());
  });
  object.repeated_.WriteAll(writer);
}

// A placed object sleeps while another above it does, which the player doesn't see, or not yet. It wakes all the same,
// for a moment: nothing is set up before it has woken.
static void WakeBelowSleeping(GameObject& object) {
  GameObject* parent = object.Parent();
  const int place = object.SiblingIndex();
  object.SetParent(nullptr);
  object.SetParent(parent);
  object.SetSiblingIndex(place);
}

void ReplicatedObjects::HandleSpawn(const MessageHandlerData& data) {
  ByteReader& reader = data.reader;
  const uint32_t objectId = reader.ReadPackedUInt();
  const ConnectionId owner = reader.ReadPackedLong();
  const bool isSceneObject = reader.Read<uint8_t>() & SCENE_OBJECT;
  const uint32_t made = isSceneObject ? reader.ReadPackedUInt() : reader.Read<uint32_t>();
  const Vector3 position = reader.ReadVector3();
  Quaternion rotation;
  ReadWire(reader, rotation);
  const bool isSomewhere = std::isfinite(Dot(position, position)) && std::isfinite(Dot(rotation, rotation));
  if (reader.Failed() || !isSomewhere || objectId % SLOTS == 0 || manager_.IsServer()) return reader.Fail();
  if (NetworkObject* before = AtSlot(objectId); before && before->spawned_) End(*before, DESTROY_OUT_OF_VIEW);

  // Only what is networked: a server may neither open windows here nor make parts of the game itself.
  const GameObject* original = isSceneObject ? nullptr : App::Current().assets.FindTemplate(made);
  const bool isNetworked =
      original && (original->GetComponent<NetworkObject>() || original->GetComponent<NetworkBehaviour>());
  NetworkObject* object = nullptr;
  if (isNetworked) object = Make(made, position, rotation);
  else if (isSceneObject && made < placed_.size()) object = placed_[made];
  if (!object) manager_.OnUnknownObject();
  if (!object || object->spawned_)
    return manager_.client.Refuse(data.connection, Str("an object that can't be made here: ", made));
  if (isSceneObject) object->transform->SetPose(position, rotation);
  object->gameObject->SetActive(true);
  if (!object->gameObject->IsActiveInHierarchy()) WakeBelowSleeping(*object->gameObject);
  if (!manager_.IsClientConnected()) return;  // it has woken, and ended the session
  Register(*object, objectId, owner);
  const std::vector<uint32_t> received = ReadValues(*object, reader);
  object->repeated_.ReadAll(reader);
  object->SetUp(&received);
  ReplayEarly(*object);
}

void ReplicatedObjects::HandleRemove(const MessageHandlerData& data) {
  const uint32_t objectId = data.reader.ReadPackedUInt();
  const auto reasons = data.reader.Read<uint8_t>();
  if (NetworkObject* object = Find(objectId); object && !manager_.IsServer()) End(*object, reasons);
}

void ReplicatedObjects::HandleOwner(const MessageHandlerData& data) {
  NetworkObject* object = Find(data.reader.ReadPackedUInt());
  const ConnectionId owner = data.reader.ReadPackedLong();
  if (!object || manager_.IsServer() || data.reader.Failed()) return;
  object->owner_ = owner;
  for (const uint32_t index : ReadValues(*object, data.reader)) object->elements_[index]->Tell(true);
  object->TellOwner();
}

void ReplicatedObjects::HandleFollowUp(const MessageHandlerData& data) {
  NetworkObject* object = Find(data.reader.ReadPackedUInt());
  if (!object || manager_.IsServer()) return;
  for (const uint32_t index : ReadValues(*object, data.reader)) object->elements_[index]->Tell(true);
}

}  // namespace engine
