#include "combat/AreaBuffEntity.h"

#include "engine/physics/Collider.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora {

static const engine::Register<AreaBuffEntity> registered;

void BaseBuffEntity::Describe(ClassBuilder<BaseBuffEntity>& entity) {
  entity.Fields<&BaseBuffEntity::applyBuffToEveryone>();
}
void AreaBuffEntity::Describe(ClassBuilder<AreaBuffEntity>& entity) { entity.Fields<&AreaBuffEntity::onDestroy>(); }

void BaseBuffEntity::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

void BaseBuffEntity::Setup(const BaseCharacterEntity& who, BaseSkill* what, int16_t level) {
  buffApplier = who.GetInfo();
  skill = what;
  skillLevel = level;
}

void BaseBuffEntity::ApplyBuffTo(BaseCharacterEntity* target) {
  if (target && skill && (applyBuffToEveryone || target->IsAlly(buffApplier)))
    target->ApplyBuff(skill->DataId(), BuffType::SkillBuff, skillLevel, buffApplier);
}

// ---------------------------------------------------------------- a place

void AreaBuffEntity::Setup(BaseCharacterEntity& who, BaseSkill* what, int16_t level, float areaDuration,
                           float applyDuration) {
  BaseBuffEntity::Setup(who, what, level);
  PushBack(areaDuration);
  occupants_.Begin(applyDuration);
}
void AreaBuffEntity::OnPushBack() {
  occupants_.Clear();
  onDestroy.Raise();
  BaseBuffEntity::OnPushBack();
}

void AreaBuffEntity::FixedUpdate() { occupants_.Clear(); }
void AreaBuffEntity::OnTriggerStay(engine::Collider& other) {
  if (auto* character = other.gameObject->GetComponent<BaseCharacterEntity>())
    occupants_.Add(character->ObjectId(), character);
}

void AreaBuffEntity::Update() {
  occupants_.ForEachInTime([this](BaseCharacterEntity& character) { ApplyBuffTo(&character); });
}

}  // namespace Kalvora
