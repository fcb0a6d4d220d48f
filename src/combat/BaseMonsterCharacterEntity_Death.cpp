// The death of a monster: rewards shared by all attackers, loot on the ground, and the respawn.
#include <algorithm>
#include <set>

#include "character/BaseGameplayRule.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/GameSpawnArea.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The player behind an attacker, which may be a pet.
static BasePlayerCharacterEntity* PlayerBehind(BaseCharacterEntity* attacker) {
  if (const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(attacker); monster && monster->IsSummoned())
    attacker = monster->Summoner();
  return engine::Cast<BasePlayerCharacterEntity>(attacker);
}

static const PartyData* PartyOf(const BasePlayerCharacterEntity& player) {
  IServerPartyHandlers* parties = GameInstance::ServerPartyHandlers();
  return parties && player.PartyId() > 0 ? parties->TryGetParty(player.PartyId()) : nullptr;
}
// The party's members in the game.
static std::vector<BasePlayerCharacterEntity*> OnlineMembers(const PartyData& party) {
  std::vector<BasePlayerCharacterEntity*> members;
  if (IServerUserHandlers* users = GameInstance::ServerUserHandlers())
    for (const auto& [id, summary] : party.members)
      if (auto* member = users->TryGetPlayerCharacterById(id)) members.push_back(member);
  return members;
}

void BaseMonsterCharacterEntity::Killed(const EntityInfo& lastAttacker) {
  if (life_.HasEnded()) return;  // it was killed before, and later hits bring nothing
  BaseCharacterEntity::Killed(lastAttacker);
  if (IsSummoned()) return;

  // Counts for the quests of all attackers, not only of the last one.
  std::set<BasePlayerCharacterEntity*> hunters{PlayerBehind(lastAttacker.TryGetEntity<BaseCharacterEntity>())};
  for (const ReceivedDamageRecord& record : receivedDamageRecords_)
    if (record.totalReceivedDamage > 0) hunters.insert(PlayerBehind(record.attacker));
  hunters.erase(nullptr);
  // And for party members that share the reward, healers for example.
  for (const BasePlayerCharacterEntity* hunter : std::set(hunters))
    if (const PartyData* party = PartyOf(*hunter); party && party->shareExp)
      for (BasePlayerCharacterEntity* member : OnlineMembers(*party)) hunters.insert(member);
  if (characterDatabase) DropItems(RewardAttackers());
  receivedDamageRecords_.clear();
  for (BasePlayerCharacterEntity* hunter : hunters) hunter->OnKillMonster(*this);
  DestroyAndRespawn();
}

// ---------------------------------------------------------------- rewards

// Gives the guild its part; answers which that is.
static float ShareWithGuild(BasePlayerCharacterEntity& player, const Reward& reward, float share) {
  const GuildData* guild = GuildOf(player);
  const float rate = guild ? static_cast<float>(guild->ShareExpPercentage(player.Id())) / 100 : 0;
  const int32_t exp = engine::ToInt(share * rate * static_cast<float>(reward.exp));
  if (rate > 0) GameInstance::ServerGuildHandlers()->IncreaseGuildExp(player, exp);
  return rate;
}

// Gives the player experience, and half of it to the pet.
static void RewardExpWithPet(BasePlayerCharacterEntity& player, const Reward& reward, float share) {
  const auto& summons = player.Summons().Items();
  const auto pet =
      std::ranges::find(summons, SummonType::PetItem, [](const CharacterSummonPtr& summon) { return summon->type; });
  if (pet != summons.end()) {
    share *= 0.5f;
    if (auto* entity = engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId((*pet)->objectId)))
      entity->RewardExp(reward, share, RewardGivenType::KillMonster);
  }
  player.RewardExp(reward, share, RewardGivenType::KillMonster);
}

std::set<std::string> BaseMonsterCharacterEntity::RewardAttackers() {
  const Reward reward = GameInstance::Singleton()->gameplayRule->MakeMonsterReward(*characterDatabase, Level());
  std::set<std::string> looters;  // the player with the most damage, and the party if it shares items
  float highestShare = 0;
  for (const auto& [attacker, lastTime, totalDamage] : std::exchange(receivedDamageRecords_, {})) {
    BasePlayerCharacterEntity* player = PlayerBehind(attacker);
    if (!player || totalDamage <= 0) continue;
    const float share = totalDamage < MaxHp() ? static_cast<float>(totalDamage) / static_cast<float>(MaxHp()) : 1;
    const bool isTop = share > highestShare;
    if (isTop) {
      highestShare = share;
      looters = {player->Id()};
    }
    const float expShare = share * (1 - ShareWithGuild(*player, reward, share));

    bool isExpShared = false, areItemsShared = false;
    if (const PartyData* party = PartyOf(*player)) {
      const std::vector<BasePlayerCharacterEntity*> members = OnlineMembers(*party);
      const auto count = static_cast<float>(members.size());
      isExpShared = party->shareExp && !members.empty();
      areItemsShared = party->shareItem && !members.empty();
      for (BasePlayerCharacterEntity* member : members) {
        if (isExpShared) member->RewardExp(reward, expShare / count, RewardGivenType::PartyShare);
        if (!areItemsShared) continue;
        if (isTop) looters.insert(member->Id());
        member->RewardCurrencies(reward, share / count, RewardGivenType::PartyShare);
      }
    }
    if (!isExpShared) RewardExpWithPet(*player, reward, expShare);
    if (!areItemsShared) player->RewardCurrencies(reward, share, RewardGivenType::KillMonster);
  }
  return looters;
}

// ---------------------------------------------------------------- what it leaves

void BaseMonsterCharacterEntity::DropItems(const std::set<std::string>& looters) {
  std::vector<CharacterItemPtr> items;
  characterDatabase->RandomItems([&](BaseItem* item, int16_t amount) {
    items.push_back(CharacterItem::Create(*item, 1, std::min(amount, item->maxStack)));
  });
  characterDatabase->RandomCurrencies([&](Currency* currency, int32_t amount) {
    IServerUserHandlers* users = GameInstance::ServerUserHandlers();
    for (const std::string& id : looters)
      if (auto* looter = users ? users->TryGetPlayerCharacterById(id) : nullptr)
        PlayerCharacterDataExtension::IncreaseCurrencies(*looter, {{currency, amount}});
  });
  const GameInstance& game = *GameInstance::Singleton();
  if (game.monsterDeadDropItemMode == DeadDropItemMode::DropOnGround)
    for (const CharacterItemPtr& item : items) ItemDropEntity::DropItem(*this, item, looters);
  if (game.monsterDeadDropItemMode == DeadDropItemMode::CorpseLooting && !items.empty())
    ItemsContainerEntity::DropItems(game.monsterCorpsePrefab, *this, items, looters, game.monsterCorpseAppearDuration,
                                    false, false);
}

// ---------------------------------------------------------------- and the next one

void BaseMonsterCharacterEntity::DestroyAndRespawn() {
  if (!IsServer()) return;
  SetCurrentHp(0);
  if (life_.End()) life_.Replace(destroyDelay, destroyRespawnDelay);
}

}  // namespace Kalvora
