// What a player loses by dying. On the server.
#include <algorithm>

#include "character/BaseGameplayRule.h"
#include "character/CharacterDataExtension.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "gamedata/MapInfo.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

using Items = std::vector<CharacterItemPtr>;

static bool LiesWhereHeWasWoken(const BasePlayerCharacterEntity& player) {
  const auto* woken = player.gameObject->GetComponent<WokenPlayer>();
  return woken && Distance(woken->at, player.transform->Position()) < 1;
}

void BasePlayerCharacterEntity::Killed(const EntityInfo& lastAttacker) {
  SetLastDeadTime(engine::App::Current().time.UnixSeconds());
  if (!LiesWhereHeWasWoken(*this)) LoseExp();
  NpcAction().ClearNpcDialogData();
  Dealing().Cancel();
  LoseItems(lastAttacker);
  BaseCharacterEntity::Killed(lastAttacker);
  const BaseMapInfo* map = CurrentMapInfo();
  IServerCharacterHandlers* characters = GameInstance::ServerCharacterHandlers();
  if (!map || !map->AutoRespawnWhenDead() || !characters) return;
  characters->Respawn(0, *this);
  if (IServerGameMessageHandlers* notices = GameInstance::ServerGameMessageHandlers())
    notices->Send(ConnectionId(), GameNetworkingConsts::CHAT,
                  {.channel = ChatChannel::System,
                   .message = "You have fallen, and are back where it is safe.",
                   .sender = std::string(BaseGameNetworkManager::CHAT_SYSTEM_ANNOUNCER_SENDER),
                   .sendByServer = true});
}

void BasePlayerCharacterEntity::LoseExp() {
  float percentage = GameInstance::Singleton()->gameplayRule->GetExpLostPercentageWhenDeath(*this);
  if (const GuildData* guild = GuildOf(*this)) percentage -= percentage * guild->DecreaseExpLostPercentage() * 0.01f;
  const double loss = double{std::max(0.0f, percentage)} * CharacterDataExtension::GetNextLevelExp(*this) / 100;
  SetExp(std::max(0, Exp() - engine::ToInt(loss)));
}

// ---------------------------------------------------------------- items

// Leaves the items where the player died, in a corpse or on the ground, as the game has it; where that can't be made,
// the other way. Returns those that lie there now.
static Items LeaveBehind(const BasePlayerCharacterEntity& player, Items items, const std::set<std::string>& looters) {
  const GameInstance& game = *GameInstance::Singleton();
  const bool inCorpse = game.playerDeadDropItemMode == DeadDropItemMode::CorpseLooting || !game.itemDropEntityPrefab;
  if (inCorpse &&
      ItemsContainerEntity::DropItems(game.playerCorpsePrefab, player, items, looters, game.playerCorpseAppearDuration))
    return items;
  std::erase_if(items, [&](const CharacterItemPtr& item) { return !ItemDropEntity::DropItem(player, item, looters); });
  return items;
}

static void TakeAway(BasePlayerCharacterEntity& player, const Items& lost) {
  const auto isLost = [&](const CharacterItemPtr& item) { return std::ranges::find(lost, item) != lost.end(); };
  RecordList<EquipWeaponsPtr>& sets = player.SelectableWeaponSets();
  for (int i = 0; i < sets.Count(); ++i) {
    const auto kept = std::make_shared<EquipWeapons>(*sets[i]);
    bool isChanged = false;
    for (CharacterItemPtr* hand : {&kept->rightHand, &kept->leftHand})
      if (isLost(*hand)) *hand = std::make_shared<CharacterItem>(), isChanged = true;
    if (isChanged) sets.Set(i, kept);
  }
  for (CharacterItemList* items : {&player.EquipItems(), &player.NonEquipItems()})
    for (int i = items->Count() - 1; i >= 0; --i)
      if (isLost((*items)[i])) items->RemoveAt(i);
  CharacterDataExtension::FillEmptySlots(player);
}

void BasePlayerCharacterEntity::LoseItems(const EntityInfo& lastAttacker) {
  const BaseMapInfo* map = CurrentMapInfo();
  if (!map) return;
  Items lost;
  const auto lose = [&](const CharacterItemPtr& item) {
    if (NotEmptySlot(item)) lost.push_back(item);
  };
  if (map->PlayerDeadDropsEquipWeapons())
    for (const EquipWeaponsPtr& weapons : selectableWeaponSets) lose(weapons->rightHand), lose(weapons->leftHand);
  if (map->PlayerDeadDropsEquipItems()) std::ranges::for_each(equipItems, lose);
  if (map->PlayerDeadDropsNonEquipItems()) std::ranges::for_each(nonEquipItems, lose);
  if (lost.empty()) return;

  std::set<std::string> looters{Id()};
  const std::string& killer = lastAttacker.summonerObjectId != 0 ? lastAttacker.summonerId : lastAttacker.id;
  if (!killer.empty()) looters.insert(killer);
  const Items left = LeaveBehind(*this, lost, looters);
  if (left.size() < lost.size())
    engine::LogError(gameObject->name,
                     "keeps the items of a dead player: neither a corpse nor an item drop prefab is set");
  TakeAway(*this, left);  // the player keeps what could not be left there
}

}  // namespace Kalvora
