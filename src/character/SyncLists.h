// The lists of a character that others follow: its records, published entry by entry. Where only a time goes on, only
// that time is sent.
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRecords.h"
#include "character/CharacterSummon.h"
#include "engine/net/SyncField.h"
#include "engine/net/SyncList.h"

namespace Kalvora {

using SyncListCharacterItem = engine::SyncList<CharacterItemPtr>;
using SyncListCharacterAttribute = engine::SyncList<CharacterAttributePtr>;
using SyncListCharacterSkill = engine::SyncList<CharacterSkillPtr>;
using SyncListEquipWeapons = engine::SyncList<EquipWeaponsPtr>;
using SyncListCharacterHotkey = engine::SyncList<CharacterHotkeyPtr>;
using SyncListCharacterQuest = engine::SyncList<CharacterQuestPtr>;
using SyncListCharacterCurrency = engine::SyncList<CharacterCurrencyPtr>;
using SyncListCraftingQueueItem = engine::SyncList<CraftingQueueItem>;

class SyncListCharacterSkillUsage : public engine::SyncList<CharacterSkillUsagePtr> {
 public:
  using SyncList::SyncList;

 protected:
  void WriteEntryChange(ByteWriter& writer, const CharacterSkillUsagePtr& usage) const override {
    writer.Write(usage->coolDownRemainsDuration);
  }
  void ReadEntryChange(ByteReader& reader, CharacterSkillUsagePtr& usage) override {
    usage->coolDownRemainsDuration = reader.Read<float>();
  }
};

class SyncListCharacterBuff : public engine::SyncList<CharacterBuffPtr> {
 public:
  using SyncList::SyncList;

 protected:
  void WriteEntryChange(ByteWriter& writer, const CharacterBuffPtr& buff) const override {
    writer.Write(buff->buffRemainsDuration);
  }
  void ReadEntryChange(ByteReader& reader, CharacterBuffPtr& buff) override {
    buff->buffRemainsDuration = reader.Read<float>();
  }
};

class SyncListCharacterSummon : public engine::SyncList<CharacterSummonPtr> {
 public:
  using SyncList::SyncList;

 protected:
  void WriteEntryChange(ByteWriter& writer, const CharacterSummonPtr& summon) const override {
    writer.Write(summon->summonRemainsDuration);
    writer.WritePackedUInt(summon->objectId);
  }
  void ReadEntryChange(ByteReader& reader, CharacterSummonPtr& summon) override {
    summon->summonRemainsDuration = reader.Read<float>();
    summon->objectId = reader.ReadPackedUInt();
  }
};

// One weapon set. Every assignment is sent, also of the same set.
class SyncFieldEquipWeapons : public engine::SyncField<EquipWeaponsPtr> {
 public:
  explicit SyncFieldEquipWeapons(engine::NetworkBehaviour& owner) : SyncField(owner, {.everyAssignment = true}) {}
};

}  // namespace Kalvora
