#include "combat/CharacterSkillAndBuffComponent.h"

#include <algorithm>

#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

static const engine::Register<CharacterSkillAndBuffComponent> registered;

// From the last entry to the first. A visit may end more than its own entry: what is gone by then is left out.
template <class Record, class Visit>
static void ForEachFromLast(const RecordList<Record>& list, Visit visit) {
  const std::vector<Record> records = list.Items();
  for (size_t i = records.size(); i-- > 0;) {
    const auto place = std::ranges::find(list, records[i]);
    if (records[i] && place != list.end()) visit(static_cast<int>(place - list.begin()), records[i]);
  }
}

void CharacterSkillAndBuffComponent::EntityUpdate() {
  updatingTime_ += engine::App::Current().time.CatchUpDeltaTime();  // buffs don't run out during a standstill
  CatchUp();
}
void CharacterSkillAndBuffComponent::CatchUp() {
  if (updatingTime_ < SKILL_BUFF_UPDATE_DURATION || !Entity()->IsServer() || Entity()->IsDead()) return;
  const float elapsed = std::exchange(updatingTime_, 0.0f);
  UpdateSummons(elapsed);
  UpdateSkillUsages(elapsed);
  UpdateBuffs(elapsed);
}

void CharacterSkillAndBuffComponent::UpdateSummons(float elapsed) {
  RecordList<CharacterSummonPtr>& summons = Entity()->Summons();
  ForEachFromLast(summons, [&](int index, const CharacterSummonPtr& summon) {
    if (summon->ShouldRemove()) {
      summons.RemoveAt(index);
      summon->UnSummon(*Entity());
    } else {
      summon->Update(elapsed);
      summons.Set(index, summon);
    }
  });
}

void CharacterSkillAndBuffComponent::UpdateSkillUsages(float elapsed) {
  RecordList<CharacterSkillUsagePtr>& usages = Entity()->SkillUsages();
  ForEachFromLast(usages, [&](int index, const CharacterSkillUsagePtr& usage) {
    if (usage->coolDownRemainsDuration <= 0) return usages.RemoveAt(index);
    usage->coolDownRemainsDuration -= elapsed;
    usages.Set(index, usage);
  });
}

void CharacterSkillAndBuffComponent::UpdateBuffs(float elapsed) {
  BaseCharacterEntity& character = *Entity();
  RecordList<CharacterBuffPtr>& buffs = character.Buffs();
  ForEachFromLast(buffs, [&](int index, const CharacterBuffPtr& buff) {
    if (character.IsDead()) return;  // of the one before
    if (buff->ShouldRemove()) return buffs.RemoveAt(index);
    // Never more than is left of the buff: ticks are longer than that at its end, and after its bearer lay dead.
    const float lived = std::min(elapsed, buff->buffRemainsDuration);
    buff->Update(elapsed);
    buffs.Set(index, buff);
    if (buff->GetDuration() > 0) ApplyRecovery(*buff, lived);
  });
  // Death and newer buffs end some between the ticks.
  std::erase_if(recoveryBuffs_, [&](const auto& running) {
    return std::ranges::none_of(buffs, [&](const CharacterBuffPtr& buff) { return buff && buff->id == running.first; });
  });
}

void CharacterSkillAndBuffComponent::ApplyRecovery(const CharacterBuff& buff, float seconds) {
  auto running = recoveryBuffs_.find(buff.id);
  if (running != recoveryBuffs_.end() && running->second.level != buff.level) {
    recoveryBuffs_.erase(running);
    running = recoveryBuffs_.end();
  }
  if (running == recoveryBuffs_.end()) {
    running = recoveryBuffs_.emplace(buff.id, RecoveryBuff{buff.level, {*Entity(), buff.buffApplier}}).first;
    running->second.data.Setup(buff);
  }
  running->second.data.Apply(seconds / buff.GetDuration());
}

}  // namespace Kalvora
