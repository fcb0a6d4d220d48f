#include "server/GMCommands.h"

#include <algorithm>
#include <cmath>

#include "character/DefaultGameplayRule.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/EntityInfo.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/NameRules.h"
#include "engine/object/App.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MapInfo.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultGMCommands> registered;

namespace {

using engine::Str;
using Player = BasePlayerCharacterEntity;

struct Typed {
  Player* gm;                      // the sender; none: the server
  std::vector<std::string> words;  // the command, and what it was given
};

constexpr const char* WRONG_INPUT = "Wrong input data";

// ---------------------------------------------------------------- what is meant

template <class Number>
std::optional<Number> NumberFrom(const std::string& word, Number least = std::numeric_limits<Number>::lowest()) {
  const auto number = engine::ParseNumber<Number>(word);
  return number && *number >= least ? number : std::nullopt;
}

// A word has "_" where the name or id that it means has spaces.
std::string AsWord(const std::string& name) { return engine::Replace(name, " ", "_"); }
bool Means(const std::string& word, const std::string& name) { return word == name || word == AsWord(name); }

Player* FindPlayer(const std::string& word) {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  if (!users) return nullptr;
  if (Player* player = users->TryGetPlayerCharacterByName(word)) return player;
  const std::vector<Player*> all = users->GetPlayerCharacters();
  auto found = std::ranges::find(all, word, [](const Player* each) { return AsWord(each->CharacterName()); });
  if (found == all.end())  // "KiIIer" looks the same with other letters. Online no two names look alike.
    found = std::ranges::find_if(
        all, [&](const Player* each) { return engine::AreConfusable(word, each->CharacterName()); });
  return found == all.end() ? nullptr : *found;
}
// The full name, for commands that also work on offline players.
std::string FullName(const std::string& word) {
  const Player* player = FindPlayer(word);
  return player ? player->CharacterName() : word;
}

template <class Key, class Data>
Data* Find(const OrderedMap<Key, Data*>& table, const std::string& word) {
  for (const auto& [key, data] : table)
    if (Means(word, data->Name()) || Means(word, data->Id())) return data;
  return nullptr;
}
Ref<BaseMonsterCharacterEntity> FindMonster(const std::string& word) {
  for (const auto& [key, monster] : GameInstance::MonsterCharacterEntities())
    if (Means(word, monster->gameObject->name) || word == monster->gameObject->TemplatePath()) return monster;
  return {};
}

// ---------------------------------------------------------------- what happens

template <class Number, class Character, class Value>
std::string SetOwn(const Typed& typed, const char* what, void (Character::*set)(Value)) {
  const auto value = NumberFrom<Number>(typed.words[1], 1);
  if (!value) return WRONG_INPUT;
  (typed.gm->*set)(static_cast<Value>(*value));
  return Str("Set character ", what, " to ", *value);
}

std::string SetRate(const Typed& typed, const char* what, float BaseGameplayRule::* rate) {
  const auto value = NumberFrom<float>(typed.words[1], 0);
  if (!value) return WRONG_INPUT;
  GameInstance::Singleton()->gameplayRule->*rate = *value;
  return Str("Set ", what, " rate to ", *value);
}

std::string GiveGold(const Typed& typed) {
  const auto amount = NumberFrom<int16_t>(typed.words[2], 1);
  if (!amount) return WRONG_INPUT;
  Player* to = FindPlayer(typed.words[1]);
  if (!to) return {};
  to->SetGold(GenericUtils::Increase(to->Gold(), *amount));
  return "Add gold for character: " + typed.words[1];
}

// Gives an item to a player: to the game master when no name was typed.
std::string GiveItem(Player* to, const std::string& name, const std::string& itemWord, const std::string& amountWord) {
  const BaseItem* item = Find(GameInstance::Items(), itemWord);
  auto amount = NumberFrom<int16_t>(amountWord, 1);
  if (!amount) return WRONG_INPUT;
  if (!item) return "Cannot find the item";
  if (!to) return {};
  amount = std::min(*amount, item->MaxStack());
  const std::string what = Str("item ", item->Title(), 'x', *amount);
  if (CharacterDataExtension::IncreasingItemsWillOverwhelming(*to, item->DataId(), *amount))
    return Str("Cannot add ", what, name.empty() ? "" : " to " + name + "'s inventory",
               ", cannot carry any more of those items");
  CharacterDataExtension::IncreaseItems(*to, CharacterItem::Create(*item, 1, *amount));
  CharacterDataExtension::FillEmptySlots(*to);
  return Str("Add ", what, " to ", name.empty() ? "character" : name, "'s inventory");
}

// Teleports a player. A guest of a LAN game can't leave the host's map: then it returns false, and the game master is
// told.
bool TryWarp(const Player* gm, Player& who, const BaseMapInfo& map, const Vector3& to) {
  BaseGameNetworkManager& manager = *BaseGameNetworkManager::Singleton();
  if (manager.CanWarpCharacter(&who) && !manager.CanWarpCharacter(&who, map.Id())) {
    if (gm) gm->SendGameMessage(UITextKeys::UI_ERROR_HOST_LEADS);
    return false;
  }
  manager.WarpCharacter(who, map.Id(), to, false, {});
  return true;
}

std::string Warp(const Typed& typed) {
  const BaseMapInfo* map = Find(GameInstance::MapInfos(), typed.words[1]);
  if (!map) return "Cannot find the map";
  const Vector3 to = map->StartPosition();
  if (!TryWarp(typed.gm, *typed.gm, *map, to)) return {};
  return engine::Format("Warping to: {0} ({1:F2}, {2:F2}, {3:F2})", typed.words[1], to.x, to.y, to.z);
}
std::string WarpCharacter(const Typed& typed) {
  const auto x = NumberFrom<float>(typed.words[3]), y = NumberFrom<float>(typed.words[4]),
             z = NumberFrom<float>(typed.words[5]);
  if (!x || !y || !z || !EntityMovementFunctions::IsInWorld({*x, *y, *z})) return WRONG_INPUT;
  const BaseMapInfo* map = Find(GameInstance::MapInfos(), typed.words[2]);
  if (!map) return "Cannot find the map";
  // Far above, a player would fall for hours, also after joining again.
  constexpr float MAX_HEIGHT = 2000;  // metres above where the map begins
  if (*y - map->StartPosition().y > MAX_HEIGHT) return WRONG_INPUT;
  if (Player* who = FindPlayer(typed.words[1])) TryWarp(typed.gm, *who, *map, {*x, *y, *z});
  return {};
}
// Takes a player to where another one stands: the server gives the command for it, in the game master's name.
std::string WarpTo(const Typed& typed, const std::string& who, const Player* where) {
  const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
  if (!where || !map) return {};
  const Vector3 to = where->transform->Position();
  BaseGameNetworkManager::Singleton()->ServerSendLocalMessage(
      typed.gm, Str("/warp_character ", AsWord(who), ' ', AsWord(map->Id()), ' ', to.x, ' ', to.y, ' ', to.z));
  return {};
}

struct CalledMonsters {
  std::vector<Ref<BaseMonsterCharacterEntity>> standing;
};

std::string SpawnMonsters(const Typed& typed) {
  const Ref<BaseMonsterCharacterEntity> monster = FindMonster(typed.words[1]);
  if (!monster) return "Cannot find the monster";
  const auto level = NumberFrom<int16_t>(typed.words[2]);
  const auto amount = NumberFrom<int32_t>(typed.words[3]);
  if (!level || !amount) return WRONG_INPUT;
  BaseGameNetworkManager& manager = *BaseGameNetworkManager::Singleton();
  auto& standing = engine::App::Current().Shared<CalledMonsters>().standing;
  std::erase_if(standing, [](const auto& each) { return !each; });
  const int32_t room = DefaultGMCommands::MAX_MONSTERS - static_cast<int32_t>(standing.size());
  // Not right above the game master: a large one would push the character under the ground.
  const Vector3 beside = typed.gm->transform->Position() + Vector3{0.5f, 0, 0};
  for (int32_t left = std::min(*amount, room); left > 0; --left) {
    engine::NetworkObject* made = manager.Instantiate(monster->gameObject->TemplateHash(), beside);
    if (!made) break;
    auto* called = made->gameObject->GetComponent<BaseMonsterCharacterEntity>();
    called->SetLevel(*level);
    if (manager.Spawn(*made)) standing.emplace_back(called);
  }
  return {};
}

void Kill(Player& character) {
  character.SetCurrentHp(0);
  character.ValidateRecovery(EntityInfo::Empty);
}
std::string KillCharacter(const Typed& typed) {
  Player* character = FindPlayer(typed.words[1]);
  if (!character) return {};
  if (character->IsDead()) return "Character is already dead";
  Kill(*character);
  return "Kill character: " + typed.words[1];
}

// Where the game has no accounts nothing comes of it.
std::string Punish(const Typed& typed, const char* done,
                   bool (IServerUserHandlers::*punish)(const std::string&, int32_t)) {
  const auto duration = NumberFrom<int32_t>(typed.words[2], 0);
  if (!duration) return WRONG_INPUT;
  return (GameInstance::ServerUserHandlers().Get()->*punish)(FullName(typed.words[1]), *duration)
             ? done + typed.words[1]
             : "";
}
std::string Pardon(const Typed& typed, const char* done, bool (IServerUserHandlers::*pardon)(const std::string&)) {
  return (GameInstance::ServerUserHandlers().Get()->*pardon)(FullName(typed.words[1])) ? done + typed.words[1] : "";
}
std::string Kick(const Typed& typed) {
  const Player* character = FindPlayer(typed.words[1]);
  if (!character) return "Cannot find the character";
  if (character->IsOwnerClient()) return "Cannot kick the host";
  BaseGameNetworkManager::Singleton()->KickOut(*character);
  return "Kick character: " + typed.words[1];
}

// ---------------------------------------------------------------- the commands

struct Command {
  std::string_view word;
  int length;        // in words, with its own; 0: any
  bool needsGm;      // acts on the sender's character
  const char* help;  // what follows the word in the list of commands; none: it isn't in there
  std::string (*run)(const Typed& typed);
};

std::string Help(const Typed&);

using Users = IServerUserHandlers;
constexpr Command COMMANDS[] = {
    {"/help", 0, false, nullptr, Help},
    {"/level", 2, true, " {level} = Set character's level to {level} value.",
     [](const Typed& typed) { return SetOwn<int16_t>(typed, "level", &Player::SetLevel); }},
    {"/statpoint", 2, true, " {amount} = Set character's stat point to {amount} value.",
     [](const Typed& typed) { return SetOwn<int32_t>(typed, "statpoint", &Player::SetStatPoint); }},
    {"/skillpoint", 2, true, " {amount} = Set character's skill point to {amount} value.",
     [](const Typed& typed) { return SetOwn<int32_t>(typed, "skillpoint", &Player::SetSkillPoint); }},
    {"/gold", 2, true, " {amount} = Set character's gold to {amount} value.",
     [](const Typed& typed) { return SetOwn<int16_t>(typed, "gold", &Player::SetGold); }},
    {"/add_item", 3, true,
     " {item_id} {amount} = Add item which its ID is {item_id} (if item ID have spaces, use _ for spaces) x {amount}.",
     [](const Typed& typed) { return GiveItem(typed.gm, "", typed.words[1], typed.words[2]); }},
    {"/give_gold", 3, false, " {name} {amount} = Increase {amount} of gold to character which its name is {name}.",
     GiveGold},
    {"/give_item", 4, false,
     " {name} {item_id} {amount} = Add item which its ID is {item_id} (if item ID have spaces, use _ for spaces) x "
     "{amount} to character which its name is {name}.",
     [](const Typed& typed) {
       return GiveItem(FindPlayer(typed.words[1]), typed.words[1], typed.words[2], typed.words[3]);
     }},
    {"/gold_rate", 2, false, " {rate} = Set server's gold drop rate to {rate}.",
     [](const Typed& typed) { return SetRate(typed, "gold", &BaseGameplayRule::goldRate); }},
    {"/exp_rate", 2, false, " {rate} = Set server's exp rewarding rate to {rate}.",
     [](const Typed& typed) { return SetRate(typed, "exp", &BaseGameplayRule::expRate); }},
    {"/warp", 2, true, " {map_id} = Warp to specific map (if map ID have spaces, use _ for spaces).", Warp},
    {"/warp_character", 6, false,
     " {name} {map_id} {x} {y} {z} = Warp to specific character to specific map and position (if map ID have spaces, "
     "use _ for spaces).",
     WarpCharacter},
    {"/warp_to_character", 2, true, " {name} = Warp to character which its name is {name}.",
     [](const Typed& typed) { return WarpTo(typed, typed.gm->CharacterName(), FindPlayer(typed.words[1])); }},
    {"/summon", 2, true, " {name} = Summon character which its name is {name}.",
     [](const Typed& typed) { return WarpTo(typed, typed.words[1], typed.gm); }},
    {"/monster", 4, true,
     " {monster_id} {level} {amount} = Summon monster entity which its ID is {monster_id} (if prefab name have spaces, "
     "use _ for spaces), lv. {level}, amount {amount}.",
     SpawnMonsters},
    {"/kill", 2, false, " {name} = Kill character which its name is {name}.", KillCharacter},
    {"/suicide", 0, true, " = Kill yourself.",
     [](const Typed& typed) {
       Kill(*typed.gm);
       return std::string("Suicided");
     }},
    {"/mute", 3, false, " {name} {duration} = Mute character which its name is {name} for {duration} minutes.",
     [](const Typed& typed) { return Punish(typed, "Mute character named: ", &Users::MuteCharacterByName); }},
    {"/unmute", 2, false, " {name} = Unmute character which its name is {name}.",
     [](const Typed& typed) { return Pardon(typed, "Unmute character named: ", &Users::UnmuteCharacterByName); }},
    {"/ban", 3, false, " {name} {duration} = Ban character's account which its name is {name} for {duration} days.",
     [](const Typed& typed) {
       return Punish(typed, "Ban user's who own character named: ", &Users::BanUserByCharacterName);
     }},
    {"/unban", 2, false, " {name} = Unban character's account which its name is {name}.",
     [](const Typed& typed) {
       return Pardon(typed, "Unban user's who own character named: ", &Users::UnbanUserByCharacterName);
     }},
    {"/kick", 2, false, " {name} = Kick character which its name is {name}.", Kick},
};

std::string Help(const Typed&) {
  std::string lines;
  for (const Command& command : COMMANDS)
    if (command.help) lines += Str(command.word, command.help, '\n');
  return lines;
}

const Command* FindCommand(const std::string& word) {
  const auto found = std::ranges::find(COMMANDS, engine::ToLower(word), &Command::word);
  return found == std::end(COMMANDS) ? nullptr : found;
}

}  // namespace

bool DefaultGMCommands::IsGMCommand(const std::string& chatMessage, std::string& command) const {
  command = chatMessage.substr(0, chatMessage.find(' '));
  if (!FindCommand(command)) command.clear();
  return !command.empty();
}
bool DefaultGMCommands::CanUseGMCommand(const BasePlayerCharacterEntity* character, const std::string&) const {
  return character && character->userLevel > 0;
}
bool DefaultGMCommands::IsDataLengthValid(const std::string& command, int dataLength) const {
  const Command* known = FindCommand(command);
  return known && (known->length == 0 || known->length == dataLength);
}

std::string DefaultGMCommands::HandleGMCommand(const std::string& /*sender*/, BasePlayerCharacterEntity* character,
                                               const std::string& chatMessage) {
  const Typed typed{character, engine::Split(chatMessage, ' ')};
  const Command* command = FindCommand(typed.words[0]);
  if (!command || !IsDataLengthValid(typed.words[0], static_cast<int>(typed.words.size()))) return {};
  return command->needsGm && !character ? "" : command->run(typed);
}

}  // namespace Kalvora
