#include "inventory/KeptCharacter.h"

#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora::PlayerCharacterDataExtension {

static const BaseCharacterEntity* CreatureOf(const CharacterSummonPtr& summon) {
  return summon ? engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId(summon->objectId)) : nullptr;
}

// What a creature has learned and suffered since it was called stands on itself alone. A guest sees it at first as if
// it had just been born.
static CharacterSummonPtr AsItIsNow(const CharacterSummonPtr& summon) {
  const BaseCharacterEntity* creature = CreatureOf(summon);
  const auto isNewborn = [&] {
    return std::pair(int{creature->Level()}, creature->Exp()) < std::pair(int{summon->level}, summon->exp);
  };
  if (!creature || (!creature->IsServer() && isNewborn())) return summon;
  auto now = std::make_shared<CharacterSummon>();
  now->type = summon->type;
  now->dataId = summon->dataId;
  now->summonRemainsDuration = summon->summonRemainsDuration;
  now->objectId = summon->objectId;
  now->level = creature->Level();
  now->exp = creature->Exp();
  now->currentHp = creature->CurrentHp();
  now->currentMp = creature->CurrentMp();
  return now;
}

std::shared_ptr<PlayerCharacterData> AsItIsNow(const IPlayerCharacterData& character) {
  auto now = std::make_shared<PlayerCharacterData>();
  CloneTo(character, *now);
  now->SetLastUpdate(engine::App::Current().time.UnixSeconds());
  for (int i = 0; i < now->Summons().Count(); ++i) now->Summons().Set(i, AsItIsNow(now->Summons()[i]));
  return now;
}

std::vector<CharacterBuffPtr> SummonBuffsOf(const std::vector<CharacterSummonPtr>& summons) {
  // A changed host may name one creature a thousand times, with a thousand buffs. The guest's program would bring all
  // of them along to the next host.
  constexpr size_t MAX_BUFFS = 500;
  std::vector<CharacterBuffPtr> buffs;
  for (size_t i = 0; i < summons.size() && buffs.size() < MAX_BUFFS; ++i) {
    const BaseCharacterEntity* creature = CreatureOf(summons[i]);
    if (!creature) continue;
    for (int j = 0; j < creature->Buffs().Count() && buffs.size() < MAX_BUFFS; ++j) {
      const CharacterBuffPtr& buff = creature->Buffs()[j];
      CharacterBuffPtr& copy = buffs.emplace_back(std::make_shared<CharacterBuff>());
      copy->id = engine::Str(i, "_", j);
      copy->type = buff->type;
      copy->dataId = buff->dataId;
      copy->level = buff->level;
      copy->buffRemainsDuration = buff->buffRemainsDuration;
    }
  }
  return buffs;
}

}  // namespace Kalvora::PlayerCharacterDataExtension
