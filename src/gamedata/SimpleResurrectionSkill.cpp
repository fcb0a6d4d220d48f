#include "gamedata/SimpleResurrectionSkill.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<SimpleResurrectionSkill> registered;

void SimpleResurrectionSkill::Describe(ClassBuilder<SimpleResurrectionSkill>& skill) {
  skill.Fields<&SimpleResurrectionSkill::buffDistance, &SimpleResurrectionSkill::buff,
               &SimpleResurrectionSkill::resurrectHpRate, &SimpleResurrectionSkill::resurrectMpRate,
               &SimpleResurrectionSkill::resurrectStaminaRate, &SimpleResurrectionSkill::resurrectFoodRate,
               &SimpleResurrectionSkill::resurrectWaterRate>();
}

static BasePlayerCharacterEntity* FindDeadPlayer(uint32_t objectId) {
  auto* player = engine::Cast<BasePlayerCharacterEntity>(BaseGameEntity::FindByObjectId(objectId));
  return player && player->IsDead() ? player : nullptr;
}

bool SimpleResurrectionSkill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand,
                                     uint32_t targetObjectId, UITextKeys& gameMessage, bool isItem) const {
  return BaseSkill::CanUse(character, level, isLeftHand, targetObjectId, gameMessage, isItem) &&
         FindDeadPlayer(targetObjectId);
}

// In single precision, so that a tenth of 500 is 50 and not 51.
static int32_t ShareOf(int32_t max, float rate) {
  const float share = rate * static_cast<float>(max);
  return engine::CeilToInt(share);
}

void SimpleResurrectionSkill::ApplySkillImplement(const SkillUse& use) {
  BasePlayerCharacterEntity* target = FindDeadPlayer(use.targetObjectId);
  if (!target || !use.user.IsServer()) return;
  target->SetCurrentHp(std::max(1, ShareOf(target->MaxHp(), resurrectHpRate)));  // or it would stay dead
  target->SetCurrentMp(ShareOf(target->MaxMp(), resurrectMpRate));
  target->SetCurrentStamina(ShareOf(target->MaxStamina(), resurrectStaminaRate));
  target->SetCurrentFood(ShareOf(target->MaxFood(), resurrectFoodRate));
  target->SetCurrentWater(ShareOf(target->MaxWater(), resurrectWaterRate));
  target->StopMove();
  target->gameObject->GetOrAddComponent<WokenPlayer>().at = target->transform->Position();
  target->CallAllOnRespawn();
  target->ApplyBuff(DataId(), BuffType::SkillBuff, use.level, use.user.GetInfo());
}

}  // namespace Kalvora
