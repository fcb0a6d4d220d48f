#include "entities/BaseGameEntity.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PoolDescriptor.h"
#include "engine/object/Hooks.h"
#include "entities/EntityModels.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

using engine::From;
using engine::To;

void BaseGameEntity::Describe(ClassBuilder<BaseGameEntity>& entity) {
  entity
      .Fields<&BaseGameEntity::entityTitle, &BaseGameEntity::entityTitles, &BaseGameEntity::ownerObjects,
              &BaseGameEntity::nonOwnerObjects, &BaseGameEntity::model, &BaseGameEntity::cameraTargetTransform,
              &BaseGameEntity::fpsCameraTargetTransform, &BaseGameEntity::movementSecure,
              &BaseGameEntity::canSideSprint, &BaseGameEntity::canBackwardSprint>()
      .Receives<&BaseGameEntity::ServerEnterVehicle, &BaseGameEntity::ServerEnterVehicleToSeat,
                &BaseGameEntity::ServerExitVehicle>(To::Server, From::OwnerClient)
      .Receives<&BaseGameEntity::AllOnExitVehicle, &BaseGameEntity::AllPlayJumpAnimation>(To::All, From::Server)
      .Receives<&BaseGameEntity::AllPlayPickupAnimation>(To::All, From::OwnerClient)
      .Receives<&BaseGameEntity::ServerUpdateDirection2D>(To::Server, From::OwnerClient);
}

// ---------------------------------------------------------------- identity

void BaseGameEntity::PrepareRelatesData() {
  GameInstance::AddPoolingObjects(gameObject->GetComponentsInChildren<IPoolDescriptorCollection>(true));
}
int32_t BaseGameEntity::EntityId() const { return static_cast<int32_t>(gameObject->TemplateHash()); }
const std::string& BaseGameEntity::Title() const {
  return syncTitle.Get().empty() ? shownTitle_ = EntityTitle() : syncTitle.Get();
}
std::string BaseGameEntity::EntityTitle() const { return Language::GetText(entityTitles, entityTitle); }
engine::Bounds BaseGameEntity::MakeLocalBounds() const { return GameplayUtils::MakeLocalBoundsByCollider(*gameObject); }

BaseGameEntity* BaseGameEntity::FindByObjectId(uint32_t objectId) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  return manager && objectId ? manager->Find<BaseGameEntity>(objectId) : nullptr;
}
BaseMapInfo* BaseGameEntity::CurrentMapInfo() { return BaseGameNetworkManager::CurrentMapInfo(); }

void BaseGameEntity::PlayJumpAnimation() const {
  if (auto* jumping = engine::Cast<IJumppableModel>(model.Get())) jumping->PlayJumpAnimation();
}
void BaseGameEntity::PlayPickupAnimation() const {
  if (auto* picking = engine::Cast<IPickupableModel>(model.Get())) picking->PlayPickupAnimation();
}

Vector2 BaseGameEntity::Direction2D() const {
  const BaseGameEntity& faces = Carrier();
  const bool hasTurned = faces.IsOwnerClient() && faces.localDirection2D_ != Vector2();
  const Vector2 direction = hasTurned ? faces.localDirection2D_ : faces.direction2D.Get().Unpack();
  return direction == Vector2() ? Vector2{0, -1} : direction;  // an entity that has never turned is seen from the front
}
void BaseGameEntity::SetDirection2D(const Vector2& direction) {
  localDirection2D_ = direction;
  const PackedDirection2D packed(direction);
  if (IsServer()) direction2D.Set(packed);
  else if (IsOwnerClient()) Call<&BaseGameEntity::ServerUpdateDirection2D>(packed);
}

// ---------------------------------------------------------------- its life

template <class Step>
void BaseGameEntity::ForEachEnabled(const std::vector<IGameEntityComponent*>& components, Step step) {
  for (IGameEntityComponent* component : components)
    if (component->Enabled()) step(*component);
}

void BaseGameEntity::InitialRequiredComponents() {
  if (!model) model = gameObject->GetComponent<GameEntityModel>();
  if (!cameraTargetTransform) cameraTargetTransform = gameObject;
  if (!fpsCameraTargetTransform) fpsCameraTargetTransform = gameObject;
  movement_ = gameObject->GetComponent<IEntityMovementComponent>();
}

void BaseGameEntity::Awake() {
  if (!GameInstance::Singleton()) return SetEnabled(false);  // a map that was opened without its game
  InitialRequiredComponents();
  for (const auto& each : gameObject->Components()) {
    auto* component = engine::Cast<IGameEntityComponent>(each.get());
    if (!component) continue;
    components_.push_back(component);
    const uint8_t calls = each->Class().ownCalls;
    if (calls & IGameEntityComponent::UPDATE) updated_.push_back(component);
    if (calls & IGameEntityComponent::LATE_UPDATE) lateUpdated_.push_back(component);
    if (calls & IGameEntityComponent::FIXED_UPDATE) fixedUpdated_.push_back(component);
  }
  for (IGameEntityComponent* component : components_) {
    component->EntityAwake();
    component->SetEnabled(true);
  }
  EntityAwake();
  engine::RunHooks(*this, "Awake");
}

void BaseGameEntity::OnSetup() {
  JoinFrames();
  onSetup.Raise();
  SetupNetElements();
}

void BaseGameEntity::OnSetOwnerClient(bool /*isOwnerClient*/) {
  EntityOnSetOwnerClient();
  onSetOwnerClient.Raise();
}
void BaseGameEntity::EntityOnSetOwnerClient() {
  for (const auto& object : ownerObjects)
    if (object) object->SetActive(IsOwnerClient());
  for (const auto& object : nonOwnerObjects)
    if (object) object->SetActive(!IsOwnerClient());
}

void BaseGameEntity::OnNetworkDestroy(uint8_t reasons) { onNetworkDestroy.Raise(reasons); }

void BaseGameEntity::OnEnable() {
  EntityOnEnable();
  onEnable.Raise();
}
void BaseGameEntity::OnDisable() {
  EntityOnDisable();
  onDisable.Raise();
}

void BaseGameEntity::Start() {
  StandsAt(transform->Position());
  ForEachEnabled(components_, [](IGameEntityComponent& component) { component.EntityStart(); });
  EntityStart();
  onStart.Raise();
}

void BaseGameEntity::Update() {
  if (!NeedsFrames()) return LeaveFrames();
  if (UpdateEntityComponents())
    ForEachEnabled(updated_, [](IGameEntityComponent& component) { component.EntityUpdate(); });
  EntityUpdate();
  onUpdate.Raise();
}

void BaseGameEntity::LateUpdate() {
  if (!NeedsFrames()) return LeaveFrames();
  if (!lateUpdated_.empty() && UpdateEntityComponents())
    ForEachEnabled(lateUpdated_, [](IGameEntityComponent& component) { component.EntityLateUpdate(); });
  EntityLateUpdate();
  onLateUpdate.Raise();
  if (const bool isHide = IsHide(); isHide != dirtyIsHide_) Identity().SetHide(dirtyIsHide_ = isHide);
}

void BaseGameEntity::FixedUpdate() {
  if (!NeedsFrames()) return LeaveFrames();
  if (!fixedUpdated_.empty() && UpdateEntityComponents())
    ForEachEnabled(fixedUpdated_, [](IGameEntityComponent& component) { component.EntityFixedUpdate(); });
  EntityFixedUpdate();
  onFixedUpdate.Raise();
}

void BaseGameEntity::OnDestroy() {
  for (IGameEntityComponent* component : components_) component->EntityOnDestroy();
  passengingVehicle.onChange.RemoveAllOf(this);
  EntityOnDestroy();
  engine::RunHooks(*this, "OnDestroy");
}
void BaseGameEntity::EntityOnDestroy() { ExitVehicle(); }

void BaseGameEntity::EntityUpdate() {
  if (components_.empty() && !IsClient()) return;  // a drop, a chest: nothing to do here
  if (IsServer() && !IsFlatWorld()) {
    const enum MovementState state = MovementState();
    const bool swims = Has(state, MovementState::IsUnderWater), stands = Has(state, MovementState::IsGrounded);
    if (stands && !swims && !lastGrounded_) Landed(lastGroundedPosition_);
    if (stands || swims) StandsAt(transform->Position());  // water breaks a fall, and one wades ashore from there
    else lastGrounded_ = false;
  }
  EnableMovement(CanMoveItself());
  ShowMovement();
}
void BaseGameEntity::ShowMovement() {
  auto* moving = engine::Cast<IMoveableModel>(model.Get());
  if (!moving) return;
  moving->SetMoveAnimationSpeedMultiplier(MoveAnimationSpeedMultiplier());
  moving->SetMovementState(MovementState(), ExtraMovementState(), Direction2D(), false);
}

BaseGameEntity::BaseGameEntity() = default;
BaseGameEntity::~BaseGameEntity() = default;
bool BaseGameEntity::CallServerEnterVehicle(uint32_t objectId) {
  return Call<&BaseGameEntity::ServerEnterVehicle>(objectId);
}
bool BaseGameEntity::CallServerEnterVehicleToSeat(uint32_t objectId, uint8_t seatIndex) {
  return Call<&BaseGameEntity::ServerEnterVehicleToSeat>(objectId, seatIndex);
}
bool BaseGameEntity::CallServerExitVehicle() { return Call<&BaseGameEntity::ServerExitVehicle>(); }
bool BaseGameEntity::CallAllPlayJumpAnimation() { return Call<&BaseGameEntity::AllPlayJumpAnimation>(); }
bool BaseGameEntity::CallAllPlayPickupAnimation() { return Call<&BaseGameEntity::AllPlayPickupAnimation>(); }

}  // namespace Kalvora
