#include "character/CharacterBuff.h"
#include "combat/CharacterRecoveryData.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

static bool CanBeApplied(const CharacterBuff& buff) {
  switch (buff.type) {
    case BuffType::SkillBuff:
      return buff.GetSkill() && buff.GetSkill()->IsBuff();
    case BuffType::SkillDebuff:
      return buff.GetSkill() && buff.GetSkill()->IsDebuff();
    case BuffType::PotionBuff:
      return buff.GetItem();
    case BuffType::GuildSkillBuff:
      return buff.GetGuildSkill();
    case BuffType::StatusEffect:
      return buff.GetStatusEffect();
  }
  return false;
}

void BaseCharacterEntity::ApplyBuff(int32_t dataId, BuffType type, int16_t level, const EntityInfo& buffApplier) {
  if (!IsServer() || IsDead()) return;
  const CharacterBuffPtr added = CharacterBuff::Create(type, dataId, level);
  if (!CanBeApplied(*added)) return;

  RecordList<CharacterBuffPtr>& buffs = Buffs();
  const std::vector<int32_t> same = CharacterDataExtension::IndexesOfBuff(*this, dataId, type);
  if (added->GetBuff().isExtendDuration) {
    if (!same.empty()) {
      CharacterBuff& extended = *buffs[same.front()];
      extended.level = level;
      extended.buffRemainsDuration += extended.GetDuration();
      buffs.Dirty(same.front());
      return;
    }
  } else {
    // The oldest make room for the new one.
    const int32_t excess = static_cast<int32_t>(same.size()) + 1 - std::max(1, added->MaxStack());
    for (int32_t removed = 0; removed < excess; ++removed) buffs.RemoveAt(same[static_cast<size_t>(removed)] - removed);
  }
  added->Apply(buffApplier);
  buffs.Add(added);                 // who may not move any more stops by this
  if (added->GetDuration() <= 0) {  // works at once; it stays on the list until the next tick
    CharacterRecoveryData recovery(*this, buffApplier);
    recovery.Setup(*added);
    // Its damage is a hit like any other, and hits may give such buffs in turn, to and fro between two characters.
    const bool wasTaking = std::exchange(isTakingBuff_, true);
    if (wasTaking) recovery.totalDamageOverTime = 0;
    recovery.Apply(1);
    isTakingBuff_ = wasTaking;
  }
  onApplyBuff.Raise(dataId, type, level);
}

}  // namespace Kalvora
