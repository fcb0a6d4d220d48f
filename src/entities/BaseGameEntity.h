// The root of everything that stands in the world and is known to more than one program: characters, monsters,
// buildings, drops, people, portals. It is put together from parts (EntityComponent.h), rides in vehicles, and moves by
// whatever movement component it carries.
//
// At each step of its life, on every program that has it: all its parts, then its own Entity... operation, which
// subclasses override calling their base first, then the event of that name.
#pragma once

#include "core/EntityInfo.h"
#include "core/localisation/LanguageData.h"
#include "engine/net/SyncField.h"
#include "entities/IVehicleEntity.h"

namespace Kalvora {

class GameEntityModel;

class IGameEntity {
 public:
  virtual ~IGameEntity() = default;
  virtual BaseGameEntity* Entity() const = 0;  // for a hit box, the entity that it belongs to
  virtual engine::NetworkObject& Identity() const = 0;
  virtual void PrepareRelatesData() = 0;  // registers what it needs pooled, before it is used
  virtual EntityInfo GetInfo() const = 0;
};

// A direction as it travels: a signed byte a component, in hundredths.
struct PackedDirection2D {
  int8_t x = 0, y = 0;
  PackedDirection2D() = default;
  explicit PackedDirection2D(const Vector2& direction) : x(Pack(direction.x)), y(Pack(direction.y)) {}
  Vector2 Unpack() const { return {static_cast<float>(x) / 100, static_cast<float>(y) / 100}; }
  bool operator==(const PackedDirection2D&) const = default;
  auto WireFields() { return std::tie(x, y); }

 private:
  static int8_t Pack(float value) { return static_cast<int8_t>(engine::ToInt(std::clamp(value, -1.0f, 1.0f) * 100)); }
};

class BaseGameEntity : public Described<BaseGameEntity, engine::NetworkBehaviour>,
                       public virtual IGameEntity,
                       public virtual IEntityMovement {
 public:
  static constexpr float GROUND_DETECTION_DISTANCE = 30;  // below where it is sent
  BaseGameEntity();
  ~BaseGameEntity() override;
  static void Describe(ClassBuilder<BaseGameEntity>& entity);

  // ---- set by the designer
  std::string entityTitle;
  std::vector<LanguageData> entityTitles;                           // by language
  std::vector<Ref<GameObject>> ownerObjects;                        // below it, shown to its owner alone
  std::vector<Ref<GameObject>> nonOwnerObjects;                     // and to all others
  Ref<GameEntityModel> model;                                       // not set: the one on its object
  Ref<GameObject> cameraTargetTransform, fpsCameraTargetTransform;  // not set: itself
  enum MovementSecure movementSecure = MovementSecure::NotSecure;
  bool canSideSprint = false, canBackwardSprint = false;

  // ---- what happens to it
  Event<> onStart, onEnable, onDisable, onUpdate, onLateUpdate, onFixedUpdate, onSetup, onSetupNetElements,
      onSetOwnerClient;
  Event<uint8_t> onNetworkDestroy;  // reasons

  // ---- identity
  BaseGameEntity* Entity() const override { return const_cast<BaseGameEntity*>(this); }
  engine::NetworkObject& Identity() const override { return NetworkBehaviour::Identity(); }
  void PrepareRelatesData() override;
  EntityInfo GetInfo() const override { return {}; }
  virtual int32_t EntityId() const;          // the hash of its template, the same on every peer
  virtual const std::string& Title() const;  // given at run time, or else the designer's
  virtual void SetTitle(std::string title) { syncTitle.Set(std::move(title)); }
  const std::string& TitleB() const { return syncTitleB.Get(); }
  void SetTitleB(std::string title) { syncTitleB.Set(std::move(title)); }
  virtual std::string EntityTitle() const;
  engine::ConnectionId ConnectionId() const { return OwnerConnection(); }
  static BaseGameEntity* FindByObjectId(uint32_t objectId);  // none when it isn't in this program's world
  static BaseMapInfo* CurrentMapInfo();                      // none where the map has no data

  virtual engine::Bounds MakeLocalBounds() const;  // of its collider, from its position
  virtual bool IsHide() const { return false; }
  const std::vector<IGameEntityComponent*>& EntityComponents() const { return components_; }
  void PlayJumpAnimation() const;  // where its model can
  void PlayPickupAnimation() const;

  // ---- moving: BaseGameEntity_Movement.cpp. Without a movement component it stands on the ground.
  IEntityMovementComponent* Movement() const { return movement_; }
  IEntityMovementComponent* ActiveMovement() const;  // its vehicle's while it rides
  engine::Transform& MovementTransform() const;
  GameObject& CameraTarget() const;  // itself, its vehicle, or the vehicle that one stands on
  float StoppingDistance() const override;
  enum MovementState MovementState() const override;
  enum ExtraMovementState ExtraMovementState() const override;
  void StopMove() override;
  void KeyMovement(const Vector3& moveDirection, enum MovementState movementState) override;
  void PointClickMovement(const Vector3& position) override;
  void SetExtraMovementState(enum ExtraMovementState extraMovementState) override;
  void SetLookRotation(const Quaternion& rotation) override;
  Quaternion GetLookRotation() const override;
  void Teleport(const Vector3& position, const Quaternion& rotation) override;  // onto the ground there
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const override;
  virtual float GetMoveSpeed() const { return 0; }
  virtual float MoveAnimationSpeedMultiplier() const { return 1; }
  virtual bool MuteFootstepSound() const { return false; }
  virtual bool CanMove() const { return false; }
  virtual bool CanSprint() const { return false; }
  virtual bool CanCrouch() const { return false; }
  virtual bool CanCrawl() const { return false; }

  // Where it faces in a 2D game; while it rides, where its vehicle faces. Its owner sees its own turns at once.
  Vector2 Direction2D() const;
  void SetDirection2D(const Vector2& direction);

  // ---- riding: BaseGameEntity_Vehicle.cpp
  IVehicleEntity* PassengingVehicleEntity() const;  // null on foot, and while the vehicle isn't here yet
  const BaseGameEntity& Carrier() const;            // that vehicle, or itself
  const VehicleSeat& PassengingVehicleSeat() const;
  uint8_t PassengingVehicleSeatIndex() const { return passengingVehicle.Get().seatIndex; }
  VehicleType* PassengingVehicleType() const;
  bool EnterVehicle(IVehicleEntity* vehicle, uint8_t seatIndex);                    // server
  void ExitVehicle();                                                               // server
  void ExitedVehicle(const Vector3& exitPosition, const Quaternion& exitRotation);  // called by the vehicle
  bool CallServerEnterVehicle(uint32_t objectId);
  bool CallServerEnterVehicleToSeat(uint32_t objectId, uint8_t seatIndex);
  bool CallServerExitVehicle();

  bool CallAllPlayJumpAnimation();
  bool CallAllPlayPickupAnimation();

  // ---- what the server tells
  virtual void OnSyncTitleChange(bool /*isInitial*/, const std::string& /*title*/) {}
  engine::SyncField<std::string> syncTitle{
      *this, &BaseGameEntity::OnSyncTitleChange, {.delivery = engine::Delivery::ReliableOrdered}};
  engine::SyncField<std::string> syncTitleB{*this, {.delivery = engine::Delivery::ReliableOrdered}};
  engine::SyncField<PackedDirection2D> direction2D{*this, {.inSpawnData = false}};
  virtual void OnPassengingVehicleChange(bool isInitial, const PassengingVehicle& vehicle);
  engine::SyncField<PassengingVehicle> passengingVehicle{*this,
                                                         &BaseGameEntity::OnPassengingVehicleChange,
                                                         {.delivery = engine::Delivery::ReliableOrdered,
                                                          .inSpawnData = false,
                                                          .everyAssignment = true}};  // off and on again: still on

 protected:
  // ---- for subclasses. Each calls its base first.
  virtual void InitialRequiredComponents();  // finds or adds what it can't do without, before its parts wake
  virtual void EntityAwake() {}
  virtual void EntityStart() {}
  virtual void EntityOnSetOwnerClient();
  virtual void EntityOnEnable() {}
  virtual void EntityOnDisable() {}
  virtual void EntityUpdate();                     // what follows is part of it
  virtual void Landed(const Vector3& /*from*/) {}  // server, in 3D: on the ground, from where it last stood or swam
  // No fall led there.
  void StandsAt(const Vector3& position) { lastGrounded_ = true, lastGroundedPosition_ = position; }
  virtual bool CanMoveItself() const { return !PassengingVehicleEntity(); }  // or else its movement rests
  virtual void ShowMovement();                                               // by its model
  virtual void EntityLateUpdate();
  virtual void EntityFixedUpdate() {}
  virtual void EntityOnDestroy();
  virtual void SetupNetElements() { onSetupNetElements.Raise(); }  // how its synced fields travel
  virtual bool UpdateEntityComponents() const { return true; }     // whether its parts get the calls of each frame
  // Things that only lie there say HasParts(): without any they get no calls of a frame, and cost nothing. One that is
  // set up later, or changed so that it needs them again, calls JoinFrames.
  virtual bool NeedsFrames() const { return true; }
  bool HasParts() const { return !components_.empty(); }
  virtual void OnTeleport(const Vector3& /*position*/, const Quaternion& /*rotation*/) {}

  void OnSetup() override;
  void OnSetOwnerClient(bool isOwnerClient) override;
  void OnNetworkDestroy(uint8_t reasons) override;
  void EnableMovement(bool enabled);  // stops it first when it must not move any more

  virtual void ServerEnterVehicle(uint32_t objectId);
  virtual void ServerEnterVehicleToSeat(uint32_t objectId, uint8_t seatIndex);
  virtual void ServerExitVehicle() { ExitVehicle(); }
  virtual void AllOnExitVehicle();
  virtual void AllPlayJumpAnimation() { PlayJumpAnimation(); }
  virtual void AllPlayPickupAnimation() { PlayPickupAnimation(); }
  virtual void ServerUpdateDirection2D(PackedDirection2D direction) { direction2D.Set(direction); }

 private:
  // The engine's calls are the entity's alone.
  void Awake() final;
  void OnEnable() final;
  void Start() final;
  void Update() final;
  void LateUpdate() final;
  void FixedUpdate() final;
  void OnDisable() final;
  void OnDestroy() final;
  template <class Step>
  static void ForEachEnabled(const std::vector<IGameEntityComponent*>& components, Step step);

  std::vector<IGameEntityComponent*> components_, updated_, lateUpdated_, fixedUpdated_;
  IEntityMovementComponent* movement_ = nullptr;
  mutable std::string shownTitle_;
  Vector2 localDirection2D_;
  uint32_t leftVehicle_ = 0;  // left already, although the synced seat doesn't say so yet
  bool dirtyIsHide_ = false;
  // Where it last stood on the ground or swam, on the server of a 3D game.
  bool lastGrounded_ = false;
  Vector3 lastGroundedPosition_;
  struct TeleportRequest {
    Vector3 position;
    Quaternion rotation;
  };
  std::optional<TeleportRequest> teleporting_;  // asked for before it could move
};

}  // namespace Kalvora
