#include "core/localisation/UITextKeys.h"
#include "gamedata/Buff.h"
#include "gamedata/Skill.h"
#include "inventory/ItemStacks.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// Whether a healing skill is aimed at an enemy. Then it heals its user: healing a wolf would spoil other players'
// fights.
static bool IsHealedFoe(const Buff& buff, int16_t level, const BaseCharacterEntity& user, uint32_t targetObjectId) {
  const auto* target = engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId(targetObjectId));
  return target && BuffExtension::GetRecoveryHp(buff, level) > 0 && target->IsEnemy(user.GetInfo());
}

// Without a target its user gets the buff.
bool Skill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                   UITextKeys& gameMessage, bool isItem) const {
  if (RequiredTarget() && IsHealedFoe(buff, level, character, targetObjectId)) targetObjectId = 0;
  if (BaseSkill::CanUse(character, level, isLeftHand, targetObjectId, gameMessage, isItem)) return true;
  if (gameMessage != UITextKeys::UI_ERROR_NO_SKILL_TARGET) return false;
  gameMessage = UITextKeys::NONE;
  return true;
}

static void CraftItem(const struct ItemCraft& craft, BasePlayerCharacterEntity& player) {
  UITextKeys refusal = UITextKeys::NONE;
  if (craft.CanCraft(player, refusal)) return craft.CraftItem(player);
  player.SendGameMessage(refusal);
}

void Skill::ApplySkillImplement(const SkillUse& use) {
  const bool isServer = use.user.IsServer();
  if (skillType == SkillType::CraftItem) {
    auto* player = engine::Cast<BasePlayerCharacterEntity>(&use.user);
    if (isServer && player) CraftItem(itemCraft, *player);
  }
  if (skillType != SkillType::Active) return;

  if (isServer && !use.user.IsDead() && use.level > 0) {
    ApplySkillBuff(use);
    ApplySkillSummon(use);
    ApplySkillMount(use);
  }
  if (!IsAttack()) return;
  DamageHitObjects hitObjects;
  GetDamageInfo(use.user, use.isLeftHand)
      .LaunchDamageEntity({.attacker = &use.user,
                           .isLeftHand = use.isLeftHand,
                           .weapon = use.weapon,
                           .damageAmounts = &use.damageAmounts,
                           .skill = this,
                           .skillLevel = use.level,
                           .randomSeed = use.randomSeed,
                           .aimPosition = use.aimPosition,
                           .stagger = {},
                           .time = use.time},
                          hitObjects);
}

void Skill::ApplySkillBuff(const SkillUse& use) {
  BaseCharacterEntity& user = use.user;
  const EntityInfo applier = user.GetInfo();
  const auto apply = [&](BaseCharacterEntity& character) {
    character.ApplyBuff(DataId(), BuffType::SkillBuff, use.level, applier);
  };
  const auto applyNearby = [&](bool toNeutral) {
    for (BaseCharacterEntity* character :
         user.FindAliveCharacters(buffDistance.GetAmount(use.level), true, false, toNeutral))
      apply(*character);
    apply(user);
  };
  switch (skillBuffType) {
    case SkillBuffType::None:
      return;
    case SkillBuffType::BuffToUser:
      return apply(user);
    case SkillBuffType::BuffToNearbyAllies:
      return applyNearby(false);
    case SkillBuffType::BuffToNearbyCharacters:
      return applyNearby(true);
    case SkillBuffType::BuffToTarget: {
      auto* target = engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId(use.targetObjectId));
      if (IsHealedFoe(buff, use.level, user, use.targetObjectId)) target = nullptr;
      BaseCharacterEntity& receiver = target ? *target : user;
      if (!receiver.IsDead()) apply(receiver);
      return;
    }
    case SkillBuffType::Toggle: {
      const int32_t running = CharacterDataExtension::IndexOfBuff(user, DataId(), BuffType::SkillBuff);
      return running >= 0 ? user.Buffs().RemoveAt(running) : apply(user);
    }
  }
}

void Skill::ApplySkillSummon(const SkillUse& use) {
  RecordList<CharacterSummonPtr>& summons = use.user.Summons();
  for (int32_t left = summon.amountEachTime.GetAmount(use.level); left > 0; --left) {
    const CharacterSummonPtr called = CharacterSummon::Create(SummonType::Skill, DataId());
    called->Summon(use.user, summon.level.GetAmount(use.level), summon.duration.GetAmount(use.level));
    summons.Add(called);
  }
  // The oldest make room. A pet may bear the same number; it isn't counted.
  const auto isOurs = [&](const CharacterSummonPtr& one) {
    return one->type == SummonType::Skill && one->dataId == DataId();
  };
  for (auto excess = std::ranges::count_if(summons, isOurs) - std::max(0, summon.maxStack.GetAmount(use.level));
       excess > 0; --excess) {
    const int32_t oldest = CharacterDataExtension::IndexOfSummon(use.user, DataId(), SummonType::Skill);
    const CharacterSummonPtr leaving = summons[oldest];
    summons.RemoveAt(oldest);
    leaving->UnSummon(use.user);
  }
}

void Skill::ApplySkillMount(const SkillUse& use) {
  if (mount.mountEntity) use.user.Mount(mount.mountEntity);
}

}  // namespace Kalvora
