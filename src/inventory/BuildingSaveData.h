// What is kept of a building. The building in the world and the record in a file are the same to code that saves, sends
// or restores them.
//
//   on the wire: id, parentId texts; entityId, currentHp ints; remainsLifeTime float; isLocked bool; lockPassword text;
//   position; rotation as Euler angles; creatorId, creatorName, extraData texts; what the add-on hooks write
#pragma once

#include <tuple>

#include "core/Names.h"

namespace Kalvora {

class IBuildingSaveData {
 public:
  virtual ~IBuildingSaveData() = default;
  virtual const std::string& Id() const = 0;
  virtual void SetId(std::string id) = 0;
  virtual const std::string& ParentId() const = 0;  // the building it stands on; empty: none
  virtual void SetParentId(std::string id) = 0;
  virtual int32_t EntityId() const = 0;  // the template it is made from
  virtual void SetEntityId(int32_t id) = 0;
  virtual int32_t CurrentHp() const = 0;
  virtual void SetCurrentHp(int32_t hp) = 0;
  virtual float RemainsLifeTime() const = 0;  // seconds
  virtual void SetRemainsLifeTime(float seconds) = 0;
  virtual bool IsLocked() const = 0;
  virtual void SetIsLocked(bool locked) = 0;
  virtual const std::string& LockPassword() const = 0;
  virtual void SetLockPassword(std::string password) = 0;
  virtual Vector3 Position() const = 0;
  virtual void SetPosition(const Vector3& position) = 0;
  virtual Quaternion Rotation() const = 0;
  virtual void SetRotation(const Quaternion& rotation) = 0;
  virtual const std::string& CreatorId() const = 0;
  virtual void SetCreatorId(std::string id) = 0;
  virtual const std::string& CreatorName() const = 0;
  virtual void SetCreatorName(std::string name) = 0;
  virtual std::string ExtraData() const = 0;  // what only its kind understands
  virtual void SetExtraData(std::string data) = 0;
};

class BuildingSaveData : public virtual IBuildingSaveData {
 public:
  std::string id, parentId;
  int32_t entityId = 0, currentHp = 0;
  float remainsLifeTime = 0;
  bool isLocked = false;
  std::string lockPassword;
  Vector3 position;
  Quaternion rotation;
  std::string creatorId, creatorName, extraData;

  auto WireFields() {
    return std::tie(id, parentId, entityId, currentHp, remainsLifeTime, isLocked, lockPassword, position, rotation,
                    creatorId, creatorName, extraData);
  }
  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);

  const std::string& Id() const override { return id; }
  void SetId(std::string value) override { id = std::move(value); }
  const std::string& ParentId() const override { return parentId; }
  void SetParentId(std::string value) override { parentId = std::move(value); }
  int32_t EntityId() const override { return entityId; }
  void SetEntityId(int32_t value) override { entityId = value; }
  int32_t CurrentHp() const override { return currentHp; }
  void SetCurrentHp(int32_t value) override { currentHp = value; }
  float RemainsLifeTime() const override { return remainsLifeTime; }
  void SetRemainsLifeTime(float value) override { remainsLifeTime = value; }
  bool IsLocked() const override { return isLocked; }
  void SetIsLocked(bool value) override { isLocked = value; }
  const std::string& LockPassword() const override { return lockPassword; }
  void SetLockPassword(std::string value) override { lockPassword = std::move(value); }
  Vector3 Position() const override { return position; }
  void SetPosition(const Vector3& value) override { position = value; }
  Quaternion Rotation() const override { return rotation; }
  void SetRotation(const Quaternion& value) override { rotation = value; }
  const std::string& CreatorId() const override { return creatorId; }
  void SetCreatorId(std::string value) override { creatorId = std::move(value); }
  const std::string& CreatorName() const override { return creatorName; }
  void SetCreatorName(std::string value) override { creatorName = std::move(value); }
  std::string ExtraData() const override { return extraData; }
  void SetExtraData(std::string value) override { extraData = std::move(value); }
};

namespace BuildingSaveDataExtension {

// Add-ons join in with engine::Hook<BuildingSaveDataExtension::Hooks>: "CloneTo" (from, to),
// "SerializeBuildingSaveData" and "DeserializeBuildingSaveData" (building, writer or reader).
struct Hooks {};

IBuildingSaveData& CloneTo(const IBuildingSaveData& from, IBuildingSaveData& to);
void SerializeBuildingSaveData(const IBuildingSaveData& building, ByteWriter& writer);
// False when the bytes are cut; the building is untouched then.
bool DeserializeBuildingSaveData(IBuildingSaveData& building, ByteReader& reader);

}  // namespace BuildingSaveDataExtension

}  // namespace Kalvora
