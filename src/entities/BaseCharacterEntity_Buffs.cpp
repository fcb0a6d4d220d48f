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
      const int32_t index = same.front();
      const CharacterBuffPtr extended = buffs[index];
      const bool isSameLevel = std::exchange(extended->level, level) == level;
      extended->buffRemainsDuration += extended->GetDuration();
      if (isSameLevel) return buffs.Dirty(index);
      buffs.RemoveAt(index);  // of a changed entry, other programs would only hear the new time
      return buffs.Insert(index, extended);
    }
  } else {
    // The oldest make room for the new one.
    const int32_t excess = static_cast<int32_t>(same.size()) + 1 - std::max(1, added->MaxStack());
    for (int32_t removed = 0; removed < excess; ++removed) buffs.RemoveAt(same[static_cast<size_t>(removed)] - removed);
  }
  added->Apply(buffApplier);
  buffs.Add(added);                 // a character that may not move any more stops by this
  if (added->GetDuration() <= 0) {  // works at once; it stays on the list until the next tick
    CharacterRecoveryData recovery(*this, buffApplier);
    recovery.Setup(*added);
    recovery.Apply(1);
  }
  onApplyBuff.Raise(dataId, type, level);
}

}  // namespace Kalvora
