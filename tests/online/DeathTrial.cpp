#include "tests/online/DeathTrial.h"

#include <cstdlib>
#include <iostream>

#include "gamedata/CashShop.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CashShopMessages.h"
#include "net/messages/CharacterMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "online/database/DatabaseStore.h"
#include "tests/kit/ItemLists.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::Str;

int DeathTrial::NumberFrom(const char* variable, int otherwise) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : otherwise;
}

// ---------------------------------------------------------------- the game

void DeathTrial::LoadGame() {
  engine::App& app = engine::App::Current();
  auto& game = *engine::Instantiate(*app.assets.Load<engine::GameObject>("GameInstance")).GetComponent<GameInstance>();
  game.loadHomeScenePreventions["a trial"] = true;
  bool isLoaded = false;
  game.onGameDataLoaded.Add(nullptr, [&] { isLoaded = true; });
  while (!isLoaded) app.Step(0);
  game.onGameDataLoaded.RemoveAllOf(nullptr);
}

void DeathTrial::MakePeople(MMO::BaseDatabase& tables, const std::string& passwordHash) {
  constexpr const char* NAMES[] = {"Ada", "Ben", "Cat", "Dan", "Eve", "Fay", "Gus", "Hal"};
  MMO::DatabaseStore store(tables);
  store.MakeTables();
  for (int i = 0; i < PEOPLE; ++i) {
    Person& person = people_.emplace_back();
    person.name = NAMES[i % 8] + (i < 8 ? std::string() : Str(i / 8 + 1));
    store.CreateUserLogin({person.name, PASSWORD, {}}, passwordHash);
    person.userId = store.FindLogin(person.name).userId;
    store.ChangeCash({person.userId, TrialBooks::CASH});
    const auto knight = std::make_shared<PlayerCharacterData>();
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(*knight, person.name, BaseGameData::MakeDataId("Knight"),
                                                            static_cast<int32_t>(engine::NameHash("entities/Body")));
    store.CreateCharacter({person.userId, knight});
    person.characterId = knight->Id();
  }
  constexpr size_t PARTY = 4;
  int32_t partyId = 0;
  for (size_t i = 0; i < people_.size(); ++i) {
    SocialCharacterData member;
    member.id = people_[i].characterId;
    if (i % PARTY == 0) partyId = store.CreateParty({false, false, member.id}).PartyData.id;
    else store.UpdateCharacterParty({partyId, member});
    if (i == 0) guildId_ = store.CreateGuild({"Bakers", member.id}).GuildData.id;
    else if (i < people_.size() / 2) store.UpdateCharacterGuild({guildId_, 1, member});
  }
}

void DeathTrial::BeginToPlay() {
  Watch([&] { return AreAllHere(); }, 60, "nobody can play");
  SendCaps();
  isResting_ = false;
}

// ---------------------------------------------------------------- from the first death to the last

void DeathTrial::Run(int deaths) {
  while (deaths_ < deaths && !HasFailed()) {
    for (const double until = now_ + double{Draw(0.f, 5) * haste_}; now_ < until && !HasFailed();) Play();
    if (HasFailed() || !Kill()) continue;
    constexpr int AT_ONCE = 10;  // then everybody may return
    if (++deaths_ % AT_ONCE != 0) continue;
    Rest();
    haste_ = Draw(0.05f, 1);
  }
  Rest();
  if (!HasFailed()) Finish();
  std::cout << deaths_ << " deaths, seed " << seed_ << ": "
            << (HasFailed() ? "something is wrong" : "nothing is lost or doubled") << Died() << ".\nDone:";
  for (const auto& [what, count] : done_) std::cout << ' ' << what << ' ' << count << ',';
  std::cout << " away and back " << comebacks_ << "\n";
}

// Waits until everything runs, everybody is back and nothing is under way. Then the players' programs and the database
// must agree.
void DeathTrial::Rest() {
  if (HasFailed()) return;
  isResting_ = true;
  Watch([&] { return AreUp(); }, 60, "they don't start");
  Watch([&] { return AreAllHere(); }, 60, "somebody can't get back in");
  const double until = now_ + 4;
  Watch([&] { return now_ >= until && AreAllHere(); }, 60, "somebody doesn't stay in");
  Watch([&] { return IsAllSaved(); }, 20, "what somebody has isn't saved");
  CheckBooks();
  if (!HasFailed() && !OnlineTown::Nodes())
    Look([&](MMO::BaseDatabase& tables) {
      auto rows = tables.Run("PRAGMA integrity_check");
      if (!rows.Read() || rows.GetString(0) != "ok") Complain("the database is damaged: " + rows.GetString(0));
    });
  isResting_ = false;
  SendCaps();
}
bool DeathTrial::AreAllHere() const {
  return std::ranges::all_of(
      people_, [&](const Person& person) { return person.program && person.program->Me() && IsServed(person); });
}
bool DeathTrial::IsAllSaved() {
  return std::ranges::all_of(people_, [&](const Person& person) {
    return person.program && person.program->Me() && Belongings(*person.program->Me()) == Stored(person);
  });
}

// Replaces lost caps by new ones, sent by letter.
void DeathTrial::SendCaps() {
  if (HasFailed()) return;
  for (size_t count = books_.CapCount(); count < static_cast<size_t>(TrialBooks::CAPS * PEOPLE); ++count) {
    const Person& person = OneOf(people_);
    Mail mail;
    mail.senderName = "The hatter";
    mail.receiverId = person.userId;
    mail.title = "A new one";
    person.program->Run([&] { mail.items = {CharacterItem::Create(BaseGameData::MakeDataId("Cap"), ++lastCap_)}; });
    Note(Str("cap ", lastCap_, " is sent to ", person.name));
    Send(person.userId, mail);
  }
}

// ---------------------------------------------------------------- a moment

void DeathTrial::Play() {
  const double before = now_;
  Step();
  for (Person& person : people_) Live(person, now_ - before);
  for (const Player* program : std::exchange(ended_, {})) EndProgram(*program);
}
void DeathTrial::Watch(const std::function<bool()>& holds, double seconds, const char* complaint) {
  for (const double until = now_ + seconds * slowness_; !HasFailed() && !holds();) {
    Play();
    if (now_ > until) Complain(complaint);
  }
}

void DeathTrial::Complain(const std::string& what) {
  hasFailed_ = true;
  std::string text = Str("seed ", seed_, ", ", deaths_, " deaths, second ", now_, ": ", what, "\n");
  for (const std::string& line : recent_) text += line + "\n";
  for (const Person& person : people_)
    for (const std::string& id : {person.characterId, person.userId}) text = engine::Replace(text, id, person.name);
  ADD_FAILURE() << text;
}
void DeathTrial::Note(const std::string& what) {
  constexpr size_t MAX_LINES = 400;
  recent_.push_back(Str(engine::FormatNumber(now_, "F2"), ' ', what));
  if (recent_.size() > MAX_LINES) recent_.pop_front();
}

void DeathTrial::NoteWhatMoved(const std::map<std::string, std::string>& held) {
  for (const auto& [id, place] : held_)
    if (!held.contains(id)) Note(Str("        ", id, ": ", place, "=> nobody"));
  for (const auto& [id, place] : held)
    if (held_[id] != place) Note(Str("        ", id, ": ", held_[id], "=> ", place));
  held_ = held;
}

void DeathTrial::CheckBooks() {
  if (HasFailed()) return;
  Look([&](MMO::BaseDatabase& tables) {
    const auto before = books_.Owners();
    const std::string wrong = books_.Check(tables, now_);
    const auto& after = books_.Owners();
    for (const auto& [mark, owner] : after)
      if (const auto found = before.find(mark); found == before.end() || found->second != owner)
        Note(Str(mark, ": ", found == before.end() ? "nobody" : found->second, " -> ", owner));
    for (const auto& [mark, owner] : before)
      if (!after.contains(mark)) Note(Str(mark, ": ", owner, " -> nobody"));
    if (!wrong.empty()) Complain(wrong);
  });
}

// ---------------------------------------------------------------- what somebody has

std::string DeathTrial::Belongings(const IPlayerCharacterData& character) {
  std::vector<std::string> things;
  const auto add = [&](const CharacterItemList& items) {
    for (const CharacterItemPtr& item : items)
      if (NotEmptySlot(item)) things.push_back(Str(Show(item), '#', item->id));
  };
  add(character.NonEquipItems());
  add(character.EquipItems());
  std::ranges::sort(things);
  std::string text = Str(character.Gold(), " gold");
  for (const std::string& thing : things) text += ' ' + thing;
  return text;
}
std::string DeathTrial::Stored(const Person& person) {
  std::string stored;
  Look([&](MMO::BaseDatabase& tables) {
    auto row = tables.Run("SELECT data FROM characters WHERE id = ?", {person.characterId});
    PlayerCharacterData character;
    if (row.Read() && MMO::Unpack(row.GetBlob("data"), character)) stored = Belongings(character);
  });
  return stored;
}

// ---------------------------------------------------------------- in and out

void DeathTrial::Live(Person& person, double seconds) {
  constexpr double PATIENCE = 10, ACTS_A_SECOND = 2.5;
  if (!person.program || !person.program->Me()) return ComeBack(person);
  if (!IsServed(person)) {
    if (now_ > person.outSince + PATIENCE) EndLine(person);
    return;
  }
  person.patience = now_ + 30 * slowness_;
  person.outSince = now_;
  SeeInGame(person);
  if (isResting_ || now_ < person.restsUntil || double{Draw(0.f, 1)} > ACTS_A_SECOND * seconds) return;
  person.program->Run([&] { Act(person, *person.program, *person.program->Me()); });
}

void DeathTrial::ComeBack(Person& person) {
  const double patience = 30 * slowness_, longest = 60 * slowness_;
  if (now_ - std::max(person.outSince, upSince_) > longest && AreUp() && !HasFailed())
    Complain(person.name + " can't get back in");
  if (!person.program || now_ > person.patience) {
    if (person.program) EndProgram(*person.program);
    person.program = &BeginProgram(person.name);
    person.patience = now_ + patience;
    person.asksAgainAt = 0;
    ++comebacks_;
  }
  Player& player = *person.program;
  if (now_ < person.asksAgainAt || player.manager.IsClient()) return;
  player.Run([&] {
    MMO::MMOClientInstance& lobby = *player.instance;
    if (!lobby.IsConnectedToCentralServer()) {
      if (!lobby.centralNetworkManager->IsClient()) lobby.StartCentralClient();
      person.asksAgainAt = now_ + 1;
      return;
    }
    person.asksAgainAt = now_ + 10 * slowness_;
    LogIn(person, [&](bool isIn) {
      if (!isIn) return Note(Str(person.name, " isn't let into the lobby"));
      lobby.RequestSelectCharacter(person.characterId, [&](const auto&, auto code, const auto& map) {
        Note(Str(person.name, " is sent to ", map.networkPort, ' ', engine::EnumName(map.message)));
        if (code == engine::AckCode::Success)
          lobby.StartMapClient(map.sceneName, player.house.empty() ? map.networkAddress : player.house,
                               map.networkPort);
      });
    });
  });
}
void DeathTrial::EndLine(Person& person) {
  Note(person.name + "'s program dies");
  ended_.push_back(std::exchange(person.program, nullptr));
}

// ---------------------------------------------------------------- what they do

int16_t DeathTrial::PlaceOf(const CharacterItemList& items, const char* name) {
  std::vector<int16_t> found;
  for (int i = 0; i < items.Count(); ++i)
    if (NotEmptySlot(items[i]) && (!name || items[i]->GetItem()->Id() == name))
      found.push_back(static_cast<int16_t>(i));
  return found.empty() ? int16_t{-1} : OneOf(found);
}

template <class T>
static std::vector<T*> Seen() {
  return engine::App::Current().scenes.FindAll<T>();
}

void DeathTrial::Act(Person& person, Player& player, Hero& me) {
  if (me.IsDead()) return Ask(player, "rise again", Consts::RESPAWN, {});
  if (std::exchange(person.isOffered, false)) return void(me.Dealing().CallServerAcceptDealingRequest());
  if (me.Dealing().IsDealing() && Draw(5) > 0) return Deal(me);

  const int32_t gold = 1 + Draw(20);
  const int16_t cap = PlaceOf(me.NonEquipItems(), "Cap");
  switch (Draw(22)) {
    case 0:
      return Ask(player, "to bank", Consts::DEPOSIT_USER_GOLD, {{.gold = gold}});
    case 1:
      return Ask(player, "from bank", Consts::WITHDRAW_USER_GOLD, {{.gold = gold}});
    case 2:
      return Ask(player, "to guild", Consts::DEPOSIT_GUILD_GOLD, {{.gold = gold}});
    case 3:
      return Ask(player, "from guild", Consts::WITHDRAW_GUILD_GOLD, {{.gold = gold}});
    case 4:
      return Ask(player, "write letter", Consts::SEND_MAIL,
                 {.receiverName = OneOf(people_).name, .title = "For you", .gold = gold});
    case 5:
      return Ask(player, "empty letters", Consts::CLAIM_ALL_MAILS_ITEMS, {});
    case 6:
    case 7:
    case 8:
    case 9:
      return Store(person, player, me);
    case 10:
      if (cap < 0) return;
      books_.SeeLying(*me.NonEquipItems()[cap], now_);
      if (me.CallServerDropItem(cap, 1)) ++done_["throw away"];
      return;
    case 11:
      if (const auto drops = Seen<ItemDropEntity>();
          !drops.empty() && me.CallServerPickupItem(OneOf(drops)->ObjectId()))
        ++done_["pick up"];
      return;
    case 12:
      return Offer(OneOf(people_), me);
    case 13:
      me.CallServerAppendCraftingQueueItem(me.ObjectId(), BaseGameData::MakeDataId(Draw(2) ? "Bake" : "Unbake"), 1);
      ++done_["craft"];
      return;
    case 14:
      if (cap >= 0 && me.EquipItems().Empty())
        return Ask(player, "put on", Consts::EQUIP_ARMOR, {.nonEquipIndex = cap});
      return Ask(player, "take off", Consts::UN_EQUIP_ARMOR, {});
    case 15:
      return Build(me);
    case 16:
      return TearDown(me);
    case 17:
      return Ask(player, "buy", Consts::CASH_SHOP_BUY,
                 {BaseGameData::MakeDataId("Offer"), CashShopItemCurrencyType::CASH, 1});
    case 18:
    case 19:
      if (const auto chests = Seen<StorageEntity>(); !chests.empty())
        me.CallServerOpenStorage(OneOf(chests)->ObjectId(), {});
      return;
    case 20:
      person.restsUntil = now_ + double{Draw(0.f, 10)};
      return;
    default:
      Travel(person, me);
  }
}

void DeathTrial::Deal(Hero& me) {
  auto& dealing = me.Dealing();
  const int16_t thing = PlaceOf(me.NonEquipItems(), nullptr);
  if (dealing.DealingState() == DealingState::LockDealing) dealing.CallServerConfirmDealing(), ++done_["trade"];
  else if (const int what = Draw(3); what == 0 && thing >= 0) dealing.CallServerSetDealingItem(thing, 1);
  else if (what == 1) dealing.CallServerSetDealingGold(Draw(20));
  else dealing.CallServerLockDealing();
}

// Moves something into or out of the player's storage, the guild's, or the open chest.
void DeathTrial::Store(Person& person, Player& player, const Hero& me) {
  RequestMoveItemToStorageMessage in{.storageType = StorageType::Player, .storageOwnerId = person.userId};
  const char* where = "own storage";
  if (GameInstance::OpenedStorageType() == StorageType::Building && Draw(2) == 0) {
    in.storageType = StorageType::Building;
    in.storageOwnerId = GameInstance::OpenedStorageOwnerId();
    where = "chest";
  } else if (Draw(2) == 0) {
    in.storageType = StorageType::Guild;
    in.storageOwnerId = Str(guildId_);
    where = "guild's storage";
  }
  const auto place = static_cast<int16_t>(Draw(4));
  const bool isWorn = in.storageType != StorageType::Building && Draw(2) == 0;  // it is exchanged for what lies there
  if (isWorn) in.inventoryType = InventoryType::EquipItems;
  if (Draw(2) == 0)
    return Ask(player, where, Consts::MOVE_ITEM_FROM_STORAGE,
               {.storageType = in.storageType,
                .storageOwnerId = in.storageOwnerId,
                .storageItemIndex = place,
                .storageItemAmount = 1,
                .inventoryType = in.inventoryType});
  in.inventoryItemAmount = 1;
  if (isWorn) {
    in.storageItemIndex = place;
    return Ask(player, where, Consts::MOVE_ITEM_TO_STORAGE, in);
  }
  in.inventoryItemIndex = PlaceOf(me.NonEquipItems(), nullptr);
  if (in.inventoryItemIndex < 0) return;
  if (in.storageType == StorageType::Building)
    books_.SeePutInto(in.storageOwnerId, *me.NonEquipItems()[in.inventoryItemIndex], now_);
  Ask(player, where, Consts::MOVE_ITEM_TO_STORAGE, in);
}

void DeathTrial::Offer(Person& other, Hero& me) {
  for (const Hero* hero : Seen<Hero>())
    if (hero != &me && hero->CharacterName() == other.name)
      other.isOffered = me.Dealing().CallServerSendDealingRequest(hero->ObjectId());
}

void DeathTrial::Build(Hero& me) {
  const int16_t kit = PlaceOf(me.NonEquipItems(), "Kit");
  const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
  if (kit < 0 || !map || map->Id() == "Cave") return;  // buildings in there aren't saved
  const Vector3 aside(static_cast<float>(Draw(7)) - 3, 0, static_cast<float>(Draw(7)) - 3);
  if (me.Building().CallServerConstructBuilding(kit, me.transform->Position() + aside, {}, 0)) ++done_["build"];
}
void DeathTrial::TearDown(Hero& me) {
  std::vector<StorageEntity*> own = Seen<StorageEntity>();
  std::erase_if(own, [&](const StorageEntity* chest) { return !chest->IsCreator(me.Id()); });
  if (own.empty()) return;
  const StorageEntity& chest = *OneOf(own);
  books_.SeeTornDown(chest.Id(), now_);
  if (me.Building().CallServerDestroyBuilding(chest.ObjectId())) ++done_["tear down"];
}

void DeathTrial::Travel(Person& person, Hero& me) {
  const int way = Draw(8);
  const auto portals = Seen<WarpPortalEntity>();
  if (way == 0) return EndLine(person);  // the connection breaks
  if (way > 3 || portals.empty() || !me.CallServerEnterWarp(OneOf(portals)->ObjectId())) return;
  ++done_["travel"];
  Note(person.name + " sets out");
}
