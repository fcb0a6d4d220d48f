// Opens every window of a running game, full of long names and texts, on the screens that people play on and in each
// language. Nothing may leave the screen or its window, cover another text, or be out of reach, and an open window
// follows at once when the player chooses another language. MISFITS=/tmp/folder ./check 'Every*Fits*' saves a picture
// of each place where something is wrong.
#include "character/CharacterBuff.h"
#include "character/CharacterItem.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRecords.h"
#include "engine/physics/Colliders3D.h"
#include "engine/ui/Toggle.h"
#include "gamedata/BaseItem.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GameMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/net/LanPlayers.h"
#include "tests/ui/PlayedScreens.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/hud/UIPickupItemList.h"
#include "ui/hud/UISceneGameplay.h"
#include "ui/items/UIBaseOwningCharacterItem.h"
#include "ui/items/UICharacterHotkey.h"
#include "ui/items/UICharacterHotkeyAssigner.h"
#include "ui/items/UIDealing.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/ItemsContainerEntity.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::Str;

namespace {

// Windows that need no preparation.
constexpr std::string_view WINDOWS =
    "CharacterWindow BagWindow SkillsWindow QuestsWindow CraftingWindow PartyWindow GuildWindow FriendsWindow "
    "MailWindow CashShopWindow BankWindow CurrenciesWindow GuildBankWindow MenuWindow SettingsWindow Refine "
    "Sockets Dismantle DismantleMany Repair RepairWorn Travelling Dead";

struct AllButOneOnline : Described<AllButOneOnline, Component>, IClientOnlineCharacterHandlers {
  bool IsCharacterOnline(const std::string& id) const override { return id != WideName(3); }
  int32_t GetCharacterOfflineOffsets(const std::string& id) const override {
    return IsCharacterOnline(id) ? 0 : 11'000;
  }
};

class EveryWindowFits : public LanPlayers, public testing::WithParamInterface<PlayedScreen> {
 protected:
  void SetUp() override {
    player = &Start("Ada");
    auto& input = player->app.Shared<engine::Input>();
    input.Feed(engine::WindowResized{GetParam().width, GetParam().height});
    input.platform = GetParam().platform;
    Play(*player, StartType::SinglePlayer, WIDE_NAME, [](PlayerCharacterData& ada) {
      ada.SetCurrentMapName("nowhere"), ada.SetRespawnMapName("nowhere");  // no map: only windows matter
    });
    ASSERT_TRUE(Until([&] { return player->Me() != nullptr; }));
    Seconds(0.2);
    player->Run([&] {
      engine::CreateObject("Floor").AddComponent<engine::BoxCollider>().SetSize({50, 1, 50});
      player->Me()->Teleport({0, 1, 0}, {});
      screen = static_cast<UISceneGameplay*>(BasePlayerCharacterController::Singleton()->CacheUISceneGameplay());
      for (const char* passing : {"Messages", "CombatTexts"}) Part(passing).SetActive(false);  // they cover anything
      other = &Bring<BasePlayerCharacterEntity>("entities/heroes/ValefolkFemale");
      other->SetCharacterName(WideName(1)), other->SetLevel(19), other->SetCurrentHp(100);
      other->SetGuildName(WideName(2));
      GiveThings();
      Inspire(*player->Me()), Inspire(*other);
      FindFriends();
      Answer(Consts::GET_FRIENDS, ResponseGetFriendsMessage{{}, people});
      Answer(Consts::GET_FRIEND_REQUESTS, ResponseGetFriendRequestsMessage{{}, people});
      Answer(Consts::GET_GUILD_REQUESTS, ResponseGetGuildRequestsMessage{{}, people});
      SendLetters();
    });
    Seconds(0.2);
  }

  // ---- long things
  template <class T>
  T& Bring(const std::string& entity) {
    T& brought = *engine::Instantiate(*player->app.assets.Load<GameObject>(entity)).template GetComponent<T>();
    brought.Teleport(player->Me()->transform->Position(), {});
    player->manager->Spawn(brought.Identity());
    return brought;
  }
  void GiveThings() {
    Hero& ada = *player->Me();
    ada.SetLevel(19), ada.SetGold(1'234'567), ada.SetStatPoint(12), ada.SetSkillPoint(12);
    for (const auto& [id, item] : GameInstance::Items()) {
      things.push_back(CharacterItem::Create(*item, 1, item->MaxStack()));
      if (things.back()->GetEquipmentItem()) things.back()->level = 5, things.back()->durability *= 0.4f;
    }
    const auto first =
        std::ranges::find(things, "Dawnbringer", [](const auto& piece) { return piece->GetItem()->Id(); });
    std::swap(*first, things.front());
    things.front()->sockets.assign(3, BaseGameData::MakeDataId("Ruby"));
    ada.NonEquipItems().Clear();
    for (const auto& piece : things) ada.NonEquipItems().Add(piece);
    for (const char* quest :
         {"WordToTheSmith", "HerbsForNan", "TheMissingSpoons", "SupperForTwelve", "SoupThatGlows"}) {
      ada.Quests().Add(CharacterQuest::Create(*player->app.assets.Load<Quest>(Str("data/quests/", quest))));
      ada.Quests()[ada.Quests().Count() - 1]->isTracking = true;
    }
  }
  static void Inspire(Hero& hero) {
    const auto feel = [&](BuffType type, const char* id) {
      hero.Buffs().Add(CharacterBuff::Create(type, BaseGameData::MakeDataId(id), 2));
      hero.Buffs()[hero.Buffs().Count() - 1]->buffRemainsDuration = 600;
    };
    for (const char* skill : {"BattleSong", "StoneSkin", "EagleEye", "FleetFeet", "StaticFur", "EmberCloak"})
      feel(BuffType::SkillBuff, skill);
    for (const char* potion : {"StoneskinTonic", "GiantsElixir", "LanternBrew"}) feel(BuffType::PotionBuff, potion);
    feel(BuffType::StatusEffect, "Inspired");
  }
  void FindFriends() {
    Hero& ada = *player->Me();
    for (int i = 0; i < 7; ++i)
      people.push_back({.id = WideName(i),
                        .characterName = WideName(i),
                        .dataId = ada.DataId(),
                        .level = 19,
                        .currentHp = 160,
                        .maxHp = 220,
                        .currentMp = 30,
                        .maxMp = 60});
    const auto self = SocialCharacterData::Create(ada);
    const auto party = std::make_shared<PartyData>(1, true, true, self);
    const auto guild = std::make_shared<GuildData>(1, WIDE_NAME, self);
    for (const SocialCharacterData& each : people) {
      party->AddMember(each), party->UpdateMember(each);
      guild->AddMember(each), guild->UpdateMember(each);
    }
    guild->level = 19, guild->skillPoint = 12, guild->rank = 12;
    guild->guildMessage = guild->guildMessage2 = LONG_TEXT;
    ada.SetPartyId(1), ada.SetGuildId(1);
    GameInstance::Slots().clientOnlineCharacterHandlers =
        Ref<IClientOnlineCharacterHandlers>(&engine::CreateObject("Others").AddComponent<AllButOneOnline>());
    GameInstance::JoinedParty() = party, GameInstance::JoinedGuild() = guild;
    GameInstance::ClientCharacterHandlers()->SubscribePlayerCharacter(WideName(1), *other);  // seen nearby
    ClientPartyActions::NotifyPartyUpdated(), ClientGuildActions::NotifyGuildUpdated();
    for (const SocialCharacterData& each : people)
      ClientGenericActions::ClientReceiveChatMessage(
          {.channel = ChatChannel::Party, .message = LONG_TEXT, .sender = each.characterName});
  }
  template <class Asked, class Answered>
  void Answer(const engine::Request<Asked, Answered>& request, const Answered& answer) {
    player->manager->server.OnRequest(
        request, player->manager,
        {[answer](const engine::RequestHandlerData&, const Asked&, const engine::RequestResult<Answered>& result) {
          result(engine::AckCode::Success, answer);
        }});
  }
  void SendLetters() {
    ResponseMailListMessage letters;
    for (int i = 0; i < 9; ++i)
      letters.mails.push_back(
          {.id = Str(i), .senderName = WideName(i), .title = LONG_TEXT, .sentTimestamp = 1'790'000'000});
    Answer(Consts::MAIL_LIST, letters);
    ResponseReadMailMessage letter;
    letter.mail.id = "0", letter.mail.senderName = WideName(0), letter.mail.title = letter.mail.content = LONG_TEXT;
    letter.mail.gold = letter.mail.cash = 1'234'567;
    letter.mail.items.assign(things.begin(), things.begin() + 8);
    Answer(Consts::READ_MAIL, letter);
  }

  // ---- windows
  std::vector<GameObject*> Places() const {
    GameObject& all = *screen->gameObject;
    return {&all, all.FindChild("Windows"), all.FindChild("Questions")};
  }
  GameObject& Part(const char* name) {
    for (GameObject* place : Places())
      if (GameObject* found = place->FindChild(name)) return *found;
    throw std::runtime_error(Str("there is no ", name));
  }
  void Show(const char* name) {
    if (auto* service = Part(name).GetComponent<UIBaseOwningCharacterItem>())
      service->SetData({InventoryType::NonEquipItems, 0});
    Part(name).GetComponent<UIBase>()->Show();
  }
  std::vector<const GameObject*> Active() {
    std::vector<const GameObject*> active;
    for (const GameObject* place : Places())
      for (const auto& child : place->Children())
        if (child->IsActive()) active.push_back(child.get());
    for (const auto* key : screen->gameObject->GetComponentsInChildren<UICharacterHotkeyAssigner>())
      active.push_back(key->gameObject);  // on desktops it belongs to the hotkey bar
    return active;
  }
  bool IsOpened(const GameObject& part) const { return std::ranges::find(usual, &part) == usual.end(); }
  void Look(const std::string& where) {
    Frame(), Frame();
    std::vector<const GameObject*> opened;
    for (const GameObject* each : Active())
      if (IsOpened(*each)) opened.push_back(each);
    misfits.Look(player->app, where, opened);
    if (LanguageManager::CurrentLanguageKey() == LANGUAGES[1]) inSecondLanguage.merge(Words());
  }
  // Checks the open window with each of its tabs, and with the first entry of each list chosen.
  void LookThrough(const std::string& where) {
    known.clear();
    LookAtChoices(where);
    if (std::ranges::count_if(Active(), [&](const auto* each) { return IsOpened(*each); }) > 1) return;
    for (const Ref<engine::Toggle>& tab : Opened<engine::Toggle>()) {
      if (!tab || !tab->group || tab->IsOn() || !tab->gameObject->IsActiveInHierarchy()) continue;
      tab->SetOn(true);
      const std::string page = Str(where, ' ', tab->Name());
      Look(page);
      LookAtChoices(page);
    }
  }
  void LookAtChoices(const std::string& where) {
    constexpr int ENOUGH = 2;
    for (const Ref<UISelectionManager>& list : Opened<UISelectionManager>())
      for (int i = 0; list && i < std::min(list->Count(), ENOUGH); ++i) {
        if (!list->gameObject->IsActiveInHierarchy() || (i == 0 && !known.insert(list.Get()).second)) break;
        list->Select(i);
        Look(Str(where, ' ', list->Name(), ' ', i));
      }
  }
  template <class T>
  std::vector<Ref<T>> Opened() {
    std::vector<Ref<T>> found;
    for (const GameObject* each : Active())
      if (IsOpened(*each))
        for (T* part : each->GetComponentsInChildren<T>()) found.emplace_back(part);
    return found;
  }
  void LoseSight(BaseGameEntity& entity) {
    const Vector3 place = entity.transform->Position();
    entity.Teleport(place + Vector3{100, 0, 0}, {});
    Frame();
    entity.Teleport(place, {});
  }
  // All that is written on the screen, but for numbers: some of them run.
  std::set<std::string> Words() const {
    std::set<std::string> words;
    for (const auto* text : screen->gameObject->GetComponentsInChildren<engine::BaseText>()) {
      std::string line = text->GetText();
      std::erase_if(line, [](char letter) { return letter >= '0' && letter <= '9'; });
      words.insert(line);
    }
    return words;
  }
  // Of what is said in this language, what stays when another one is chosen.
  std::set<std::string> WhatStays() {
    const std::string language = LanguageManager::CurrentLanguageKey();
    const std::set<std::string> before = Words();
    LanguageManager::ChangeLanguage(LANGUAGES[1]);
    Frame();
    const std::set<std::string> after = Words();
    LanguageManager::ChangeLanguage(language);
    Frame();
    std::set<std::string> stays;
    std::ranges::set_intersection(before, after, std::inserter(stays, stays.end()));
    return stays;
  }
  void CloseAll() {
    screen->HideNpcDialog();
    for (const GameObject* each : Active())
      if (IsOpened(*each)) {
        if (auto* window = each->GetComponent<UIBase>()) window->Hide();
        else const_cast<GameObject*>(each)->SetActive(false);
      }
    for (int i = 0; i < 5; ++i) Frame();  // until the server has answered
  }

  Player* player = nullptr;
  UISceneGameplay* screen = nullptr;
  BasePlayerCharacterEntity* other = nullptr;
  std::vector<CharacterItemPtr> things;
  std::vector<SocialCharacterData> people;
  std::vector<const GameObject*> usual;       // parts of the screen that are always open
  std::set<const UISelectionManager*> known;  // lists of the open window that were checked
  FoundMisfits misfits{GetParam()};
  std::set<std::string> inSecondLanguage;  // all that is said in it
};

TEST_P(EveryWindowFits, FullOfLongThings) {
  const engine::App::Use use(player->app);
  const auto said = [&](const char* id) { return [this, id] { screen->ShowNpcDialog(BaseGameData::MakeDataId(id)); }; };
  auto& chest = Bring<BuildingEntity>("entities/buildings/Chest");
  auto& bench = Bring<WorkbenchEntity>("entities/buildings/Workbench");
  auto& furnace = Bring<QueuedWorkbenchEntity>("entities/buildings/Furnace");
  const auto store = [&](StorageType type, uint32_t objectId) {
    return [this, type, objectId] {
      screen->ShowStorageDialog(type, "owner", objectId, 200, 60);
      ClientStorageActions::NotifyStorageItemsUpdated(things);
    };
  };
  const auto deal = [&] {
    screen->OnShowDealing(*other);
    DealingCharacterItems offer;
    for (int i = 0; i < 12; ++i) offer.push_back({i, things[i]});
    screen->uiDealing->UpdateDealingItems(offer), screen->uiDealing->UpdateAnotherDealingItems(offer);
    screen->uiDealing->UpdateDealingGold(1'234'567), screen->uiDealing->UpdateAnotherDealingGold(1'234'567);
  };
  const auto invite = [&] {
    screen->OnShowDealingRequest(*other);
    screen->OnNotifyPartyInvitation({.inviterName = WIDE_NAME, .inviterLevel = 19});
    screen->OnNotifyGuildInvitation(
        {.inviterName = WIDE_NAME, .inviterLevel = 19, .guildName = WIDE_NAME, .guildLevel = 19});
  };
  const auto place = [&] {
    auto& controller = *BasePlayerCharacterController::Singleton();
    controller.InstantiateConstructingBuilding(chest);
    screen->ShowConstructBuildingDialog(controller.ConstructingBuildingEntity());
  };

  struct Opening {
    std::string name;
    std::function<void()> open;
    bool hasChoices = true;
  };
  std::vector<Opening> openings{
      {"Target", [&] { BasePlayerCharacterController::Singleton()->Select(*other), Frame(); }},
      {"Talk", said("HazelWelcome")},
      {"Quest", said("NanHerbs")},
      {"Order", said("BramEmberheart")},
      {"Shop", [&] { said("SorrelShop")(), Show("BagWindow"); }},
      {"Chest", store(StorageType::Building, chest.ObjectId())},
      {"Campfire",
       [&] {  // a new one, since they burn down
         store(StorageType::Building, Bring<BuildingEntity>("entities/buildings/Campfire").ObjectId())();
       }},
      {"Recipes", [&] { screen->ShowWorkbenchDialog(bench); }},
      {"Queue", [&] { screen->ShowCraftingQueueItemsDialog(furnace); }},
      {"Reward", [&] { screen->ShowQuestRewardItemSelection(BaseGameData::MakeDataId("TheMissingSpoons")); }},
      {"Corpse",
       [&] {
         const auto* bag = player->app.assets.Load<GameObject>("entities/drops/Bag");
         auto* corpse = ItemsContainerEntity::DropItems(bag->GetComponent<ItemsContainerEntity>(), *player->Me(),
                                                        {things.begin(), things.begin() + 12}, {}, 600);
         corpse->dropperTitle.Set(WIDE_NAME);
         screen->ShowItemsContainerDialog(*corpse);
       },
       false},
      {"Loot",
       [&] {
         Show("PickupItems");
         Part("PickupItems").GetComponent<UIPickupItemList>()->UpdateData(things);
       },
       false},
      {"Deal", deal},
      {"Invitations", invite},
      {"Menu of a player", [&] { screen->SetActivePlayerCharacter(other); }},
      {"Place a building", place},
      {"A building", [&] { Part("CurrentBuilding").SetActive(true); }},
      {"Fill a key", [&] { screen->gameObject->GetComponentInChildren<UICharacterHotkey>()->OnClickAssign(); }, false},
      {"Sell many",
       [&] {
         said("SorrelShop")();
         usual.push_back(&Part("NpcDialog"));  // it covers the shop
         Show("SellMany");
       }},
      {"Fallen", [&] { Show("Dead"); }},
      // the worn item, for comparison, covers the character sheet until it is clicked away
      {"Sheet and bag", [&] { Show("CharacterWindow"), Show("BagWindow"); }, false},
  };
  for (const std::string& window : engine::Split(WINDOWS, ' '))
    openings.push_back({window, [this, window] { Show(window.c_str()); }});
  std::map<std::string, std::set<std::string>> stays;  // in each window, opened in the first language
  for (const std::string language : LANGUAGES) {
    LanguageManager::ChangeLanguage(language);
    Frame();
    const auto always = Active();
    usual = always;
    Look("Nothing open");
    auto& buffs = *Part("Portrait").GetComponentInChildren<UISelectionManager>();
    buffs.Select(0);
    Look("A buff explained");
    buffs.DeselectSelectedUI();
    for (const Opening& opening : openings) {
      usual = always;
      SCOPED_TRACE(opening.name);
      opening.open();
      Look(opening.name);
      EXPECT_TRUE(std::ranges::any_of(Active(), [&](const auto* each) { return IsOpened(*each); }))
          << "it doesn't stay open";
      if (language == LANGUAGES[0]) stays[opening.name] = WhatStays();
      if (opening.hasChoices) LookThrough(opening.name);
      usual = always;
      CloseAll();
      if (BasePlayerCharacterController::Singleton()->SelectedEntity()) LoseSight(*other);
      BasePlayerCharacterController::Singleton()->CancelBuild();
    }
  }
  EXPECT_EQ(misfits.Lines(), "");
  for (auto& [window, words] : stays) {
    std::erase_if(words, [&](const std::string& each) { return inSecondLanguage.contains(each); });
    EXPECT_THAT(words, testing::IsEmpty()) << window << " doesn't follow when another language is chosen";
  }
}

INSTANTIATE_TEST_SUITE_P(, EveryWindowFits, testing::ValuesIn(PLAYED_SCREENS),
                         [](const auto& screen) { return std::string(screen.param.name); });

}  // namespace
