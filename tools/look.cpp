// Writes a picture of a window, without a graphics card: kalvora_look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop
// [LANGUAGE [hero [CLICK...]]]]]. "hero" loads the game's data and plays a character with many things; the name of a
// class, such as "Mage", chooses one. A CLICK names an object: "Item:3" is the third with this name, and "Item:3>Head"
// drags it over another one and holds it there. In the window of talks, a dialog's name, such as "HazelWelcome", opens
// that dialog.
#include <cstdlib>
#include <iostream>

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterQuest.h"
#include "character/CharacterSummon.h"
#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientStorageActions.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/Picture.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/items/UIBaseOwningCharacterItem.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIItemCrafts.h"
#include "ui/items/UIStorageItems.h"
#include "world/buildings/CampFireEntity.h"

using namespace engine;
using namespace Kalvora;

// Steps the app with a fixed 0.016 per frame instead of the real clock, so the time that passes
// depends on count alone. Callers use it to let a change take effect before they go on.
static void Frames(App& app, int count) {
  for (; count > 0; --count) app.Step(0.016);
}

// Durability is a share of what Create gave the piece, not an absolute value: 0.4 leaves 40
// percent of it. The id must name an item below data/items/, since the loaded item is used at
// once.
static CharacterItemPtr Piece(std::string_view id, int16_t amount = 1, int16_t level = 1, float durability = 1) {
  const auto* item = App::Current().assets.Load<BaseItem>(Str("data/items/", id));
  CharacterItemPtr piece = CharacterItem::Create(*item, level, amount);
  piece->durability *= durability;
  return piece;
}

// The contents of the open storage.
static std::vector<CharacterItemPtr> Stored() {
  // The fill value is made once and copied, so the free slots refer to one and the same empty
  // item. Replace a slot, as below, rather than change its item in place. The size matches the 30
  // given to Show in GiveWork.
  std::vector<CharacterItemPtr> items(30, CharacterItem::CreateEmptySlot());
  // Slots 3 to 6 stay free, so the picture also shows a gap between filled slots.
  items[0] = Piece("Wood", 24), items[1] = Piece("RawMeat", 3), items[2] = Piece("HuntingBow"),
  items[7] = Piece("Ruby");
  return items;
}

// Anything that isn't a BaseSkill is entered as an item, so pass only skills or items here. An
// earlier entry with the same hotkeyId is not replaced.
static void LayOnHotkey(IPlayerCharacterData& hero, std::string_view hotkeyId, const BaseGameData& data) {
  const auto hotkey = std::make_shared<CharacterHotkey>();
  hotkey->hotkeyId = hotkeyId;
  hotkey->type = Cast<BaseSkill>(&data) ? HotkeyType::Skill : HotkeyType::Item;
  hotkey->relateId = data.Id();
  hero.Hotkeys().Add(hotkey);
}

// The other members of the hero's party and guild; one of them is offline.
struct OthersButTam : Described<OthersButTam, Component>, IClientOnlineCharacterHandlers {
  // Ids are compared with a plain name because JoinOthers uses the characters' names as their ids.
  bool IsCharacterOnline(const std::string& characterId) const override { return characterId != "Tam"; }
  int32_t GetCharacterOfflineOffsets(const std::string&) const override { return 11'000; }
};
// Puts the hero and three invented people into a party and a guild and registers both as the
// joined ones. The hero needs a name before this runs, because the name becomes the id and the
// first member's entry.
static void JoinOthers(IPlayerCharacterData& hero) {
  const auto person = [](const std::string& name, const char* className, int16_t level, int32_t hp) {
    return SocialCharacterData{
        .id = name,
        .characterName = name,
        .dataId = App::Current().assets.Load<PlayerCharacter>(Str("data/classes/", className))->DataId(),
        .level = level,
        .currentHp = hp,
        .maxHp = 220,
        .currentMp = 30,
        .maxMp = 60};
  };
  // Members get their name as id, so the hero's own id has to be the same name to match the first
  // entry.
  hero.SetId(hero.CharacterName());
  const std::vector others{person(hero.CharacterName(), "Warrior", 9, 143), person("Maud", "Mage", 11, 60),
                           person("Tam", "Ranger", 8, 200), person("Willowmere Wanda", "Mage", 34, 215)};
  const auto party = std::make_shared<PartyData>(1, true, false, others[0]);
  const auto guild = std::make_shared<GuildData>(1, "Friends of Bread", others[0]);
  for (const SocialCharacterData& each : others) {
    party->AddMember(each), party->UpdateMember(each);
    // The guild was constructed with the first person, who may thus be a member already; the check
    // keeps that person from being added twice.
    if (!guild->IsMember(each.id)) guild->AddMember(each);
    guild->UpdateMember(each);
  }
  // Roles are set after the loop, when Maud has been added.
  guild->SetMemberRole("Maud", 2);
  guild->level = 4, guild->exp = 730, guild->skillPoint = 2, guild->rank = 12;
  guild->guildMessage = "We bake, we fight, we share. Everybody with an appetite is welcome.";
  guild->guildMessage2 = "We meet at the well of Willowmere on Friday, with full bags and empty stomachs.";
  // The first skill in the game's data will do; without any guild skills this is skipped, as
  // begin() would have nothing to point at.
  if (!GameInstance::GuildSkills().Empty()) guild->SetSkillLevel(GameInstance::GuildSkills().begin()->first, 2);
  // Both ids are the 1 given to PartyData and GuildData above; change them together.
  hero.SetPartyId(1), hero.SetGuildId(1);
  GameInstance::JoinedParty() = party, GameInstance::JoinedGuild() = guild;
  GameInstance::Slots().clientOnlineCharacterHandlers =
      Ref<IClientOnlineCharacterHandlers>(&CreateObject("Others").AddComponent<OthersButTam>());
}

// Replaces the worn armour and the weapons in hand. The shield is at 40 percent durability and the
// sword at level 3, so that worn and improved pieces can be seen; the bow goes into a further
// weapon set.
static void Dress(IPlayerCharacterData& hero) {
  hero.EquipItems().Clear();
  for (const char* worn : {"WayfarerHead", "GreenwoodTorso", "GreenwoodLegs", "WayfarerFeet"})
    hero.EquipItems().Add(Piece(worn));
  const auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = Piece("IronSword", 1, 3);
  hands->leftHand = Piece("OakShield", 1, 1, 0.4f);
  hero.SetEquipWeapons(hands);
  const auto others = std::make_shared<EquipWeapons>();
  others->rightHand = Piece("WillowBow");
  hero.SelectableWeaponSets().Add(others);
}

// The order of this list matters: the lines below pick items by index, 0 for Dawnbringer, 8 for
// the scroll, 10 for the ruby and 11 for the whistle, and GiveWork shows the item in slot 0. Add
// new items at the end or adjust those numbers.
static void FillBag(IPlayerCharacterData& hero) {
  std::vector<CharacterItemPtr> carried{Piece("Dawnbringer", 1, 4), Piece("TrainingSword", 1, 1, 0.15f),
                                        Piece("HuntingBow"),        Piece("OakguardTorso", 1, 2),
                                        Piece("GreenwoodHead"),     Piece("RedPotion", 12),
                                        Piece("BluePotion", 7),     Piece("Apple", 20),
                                        Piece("FireballScroll", 3), Piece("WoodenArrow", 86),
                                        Piece("Ruby", 2),           Piece("HorseWhistle"),
                                        Piece("SlimeBell", 1, 3),   Piece("CampfireKit", 2),
                                        Piece("IronOre", 14),       Piece("Wood", 40),
                                        Piece("OldBone"),           Piece("GoblinTrinket", 5)};
  // A socket holds the dataId of an item, not the item itself, so the two rubies in the bag stay
  // there.
  carried[0]->sockets = {carried[10]->dataId, 0};
  carried[11]->lockRemainsDuration = 42;
  hero.NonEquipItems().Clear();
  for (const CharacterItemPtr& item : carried) hero.NonEquipItems().Add(item);
  CharacterDataExtension::FillEmptySlots(hero, true);
  LayOnHotkey(hero, "8", *carried[8]->GetItem());
  LayOnHotkey(hero, "9", *carried[11]->GetItem());
}

// Needs at least four entries in the hero's skill list. The first is set to level 0 and the next
// three to level 1, so both unlearned and learned skills appear.
static void GiveSkills(IPlayerCharacterData& hero) {
  for (int i = 0; i < 4; ++i) hero.Skills()[i]->level = static_cast<int16_t>(i > 0);
  // Skills 1, 2 and 3 land on the hotkeys "4", "5" and "6", clear of "8" and "9", which FillBag
  // uses.
  for (int i = 1; i < 4; ++i) LayOnHotkey(hero, Str(i + 3), *hero.Skills()[i]->GetSkill());
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::Skill, hero.Skills()[0]->dataId));
  // Index 0 is the usage just added, as long as the hero had none before.
  hero.SkillUsages()[0]->coolDownRemainsDuration = 2.4f;
}

static void GiveBuffsAndSummons(IPlayerCharacterData& hero) {
  Assets& assets = App::Current().assets;
  for (const auto& [type, data, remains] : {std::tuple{BuffType::SkillBuff, "data/skills/BattleSong", 17.0f},
                                            std::tuple{BuffType::PotionBuff, "data/items/StoneskinTonic", 242.0f},
                                            std::tuple{BuffType::StatusEffect, "data/statusEffects/Poisoned", 4.0f}}) {
    // Create takes no remaining time here, so it is written afterwards to the last entry, which is
    // the one just added.
    hero.Buffs().Add(CharacterBuff::Create(type, assets.Load<BaseGameData>(data)->DataId(), 2));
    hero.Buffs()[hero.Buffs().Count() - 1]->buffRemainsDuration = remains;
  }
  // The wolf is listed twice to show two summons of the same kind at once.
  for (const auto& [type, data, remains] : {std::tuple{SummonType::Skill, "data/skills/CallWolf", 31.0f},
                                            std::tuple{SummonType::Skill, "data/skills/CallWolf", 31.0f},
                                            std::tuple{SummonType::PetItem, "data/items/SlimeBell", 0.0f}}) {
    const CharacterSummonPtr summon = CharacterSummon::Create(type, assets.Load<BaseGameData>(data)->DataId());
    summon->summonRemainsDuration = remains;
    // Counted before the summon is added, so a hero without summons gets the object ids 1, 2 and
    // 3, and the two wolves stay distinct.
    summon->objectId = static_cast<uint32_t>(hero.Summons().Count() + 1);
    hero.Summons().Add(summon);
  }
}

// Loads the game's start scene, waits for its data, then builds a hero and makes him the playing
// character. The steps depend on their order: the scene provides the GameInstance, the data must
// be there before classes and items are looked up, and the hero is complete before he is handed
// over.
static void PlayHero(App& app, const std::string& className) {
  app.scenes.LoadNow("init");
  GameInstance& game = *GameInstance::Singleton();
  // Entered before the first frame runs, so that the start-up sequence finds it in place while the
  // loop below waits for the classes.
  game.loadHomeScenePreventions["look"] = true;
  while (GameInstance::PlayerCharacters().Empty()) Frames(app, 1);

  const auto hero = std::make_shared<PlayerCharacterData>();
  // Comes before the other setters, because it fills in a new character whose level, gold, gear
  // and points are then overwritten.
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(
      *hero, "Rowan", app.assets.Load<PlayerCharacter>("data/classes/" + className)->DataId(),
      static_cast<int32_t>(NameHash("entities/heroes/ValefolkMale")));
  hero->SetFactionId(app.assets.Load<Faction>("data/factions/LanternLeague")->DataId());
  hero->SetLevel(9);
  hero->SetGold(1284);
  Dress(*hero);
  FillBag(*hero);
  hero->SetExp(370);
  hero->SetStatPoint(4);
  hero->SetSkillPoint(2);
  hero->SetCurrentHp(143), hero->SetCurrentMp(41), hero->SetCurrentStamina(80);
  hero->SetCurrentFood(62), hero->SetCurrentWater(35);
  GiveSkills(*hero);
  GiveBuffsAndSummons(*hero);
  for (const char* quest : {"ASlipperyStart", "SupperForTwelve", "WordToTheSmith", "HerbsForNan", "TheMissingSpoons"})
    hero->Quests().Add(CharacterQuest::Create(*app.assets.Load<Quest>(Str("data/quests/", quest))));
  // Indices follow the list above: 0 is ASlipperyStart, shown as complete, and 4 is
  // TheMissingSpoons, shown as tracked.
  hero->Quests()[0]->isComplete = true;
  hero->Quests()[4]->isTracking = true;
  JoinOthers(*hero);
  GameInstance::SetPlayingCharacter(hero);
}

// Gives windows something to show: the first item of the bag, a workbench for crafting, or a storage's contents.
static void GiveWork(GameObject& window) {
  // Places a real entity in the scene, since the windows below need a live source to refer to. The
  // asset must exist and carry a BaseGameEntity.
  const auto build = [&](const char* name) -> BaseGameEntity& {
    return *Instantiate(*App::Current().assets.Load<GameObject>(name)).GetComponent<BaseGameEntity>();
  };
  // Each of these blocks looks for its own component, so a window with several of them gets them
  // all, and one with none is left as it is.
  if (auto* service = window.GetComponent<UIBaseOwningCharacterItem>())
    service->SetData({InventoryType::NonEquipItems, 0});
  if (auto* recipes = window.GetComponent<UIItemCrafts>())
    recipes->Show(CrafterType::Workbench, &build("entities/buildings/Workbench"));
  if (auto* queue = window.GetComponent<UICraftingQueueItems>()) {
    auto& furnace = dynamic_cast<ICraftingQueueSource&>(build("entities/buildings/Furnace"));
    // The queue is filled before Show, with four pieces of one formula and one of another, so it
    // has two entries of different amounts.
    for (const auto& [formula, amount] : {std::pair{"SmeltIron", 4}, std::pair{"SmeltGold", 1}})
      furnace.QueueItems().Add({.dataId = BaseGameData::MakeDataId(formula),
                                .amount = static_cast<int16_t>(amount),
                                .craftRemainsDuration = 3});
    queue->Show(furnace);
  }
  if (auto* storage = window.GetComponent<UIStorageItems>()) {
    auto& fire = dynamic_cast<CampFireEntity&>(build("entities/buildings/Campfire"));
    fire.isTurnOn.Set(true), fire.turnOnElapsed.Set(754);
    storage->Hide(true);
    storage->Show(StorageType::Building, "look", &fire, 200, 30);
    // The contents arrive separately from Show, as a notification about the storage that has just
    // been opened.
    ClientStorageActions::NotifyStorageItemsUpdated(Stored());
  }
}

// Searches depth first, a parent before its children, and passes over inactive objects with
// everything below them. skip is shared by the whole recursion and drops by one per match: with 3,
// two matches bring it to 1 and the third to 0, which is returned. A match that is passed over
// still has its children searched.
static const GameObject* Find(const GameObject& object, const std::string& name, int& skip) {
  if (!object.IsActive()) return nullptr;
  // The name is tested first, so other objects don't use up the count.
  if (object.Name() == name && --skip <= 0) return &object;
  for (const auto& child : object.Children())
    if (const GameObject* found = Find(*child, name, skip)) return found;
  return nullptr;
}

static std::optional<Vector2> MiddleOf(const GameObject& window, const std::string& words) {
  const size_t colon = words.find(':');
  // "Item:3" gives 3 and a bare "Item" gives 1. Text that isn't a number gives 0, which Find
  // treats like 1.
  int number = colon == std::string::npos ? 1 : std::atoi(words.c_str() + colon + 1);
  const GameObject* object = Find(window, words.substr(0, colon), number);
  if (!object) return std::cerr << "there is no " << words << "\n", std::nullopt;
  const Rect area = object->GetComponent<Rectangle>()->Area();
  // Area is in the object's own coordinates, so its middle goes through the transform to get the
  // position for the pointer. An area from x = -50 with width 100 has its middle at 0.
  return object->transform.TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
}

// Carries out one CLICK argument and returns false if an object it names can't be found. The words
// are tried as a dialog's id first; that path needs both a known dialog and a UINpcDialog on the
// window, otherwise they are read as an object's name.
static bool Click(App& app, const GameObject& window, const std::string& words) {
  BaseNpcDialog* said = GameInstance::NpcDialogs().Get(BaseGameData::MakeDataId(words));
  if (auto* talk = window.GetComponent<UINpcDialog>(); talk && said) {
    talk->SetData(said);
    Frames(app, 3);
    return true;
  }
  Input& input = app.Shared<Input>();
  const size_t arrow = words.find('>');
  const std::optional<Vector2> from = MiddleOf(window, words.substr(0, arrow));
  if (!from) return false;
  // Every event gets a frame of its own, so that moving, pressing and releasing are seen one after
  // the other and not merged into a single frame.
  const auto feed = [&](const InputEvent& event) {
    input.Feed(event);
    Frames(app, 1);
  };
  // The pointer has to be over the object before the button goes down.
  feed(PointerMoved{*from, {}});
  feed(PointerButton{0, true});
  if (arrow == std::string::npos) {
    feed(PointerButton{0, false});
  } else {
    // Looked up after the press has been handled, so the position is right even if the press moved
    // something.
    const std::optional<Vector2> to = MiddleOf(window, words.substr(arrow + 1));
    if (!to) return false;
    // No release follows, which keeps the dragged object in the air for the picture. A CLICK after
    // this one starts with the button still down.
    feed(PointerMoved{*to, {}});
  }
  Frames(app, 3);
  return true;
}

// Sets up size, platform, hero and language before the window is created, then fills it, clicks
// through it and saves the picture. Returns 2 for too few arguments and 1 for a missing layout, a
// failed click, a file that can't be written or problems with assets.
int main(int count, char** words) {
  if (count < 3)
    return std::cerr
               << "usage: tools/look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop [LANGUAGE [hero [CLICK...]]]]]\n",
           2;
  App app;
  Input& input = app.Shared<Input>();
  // The size counts only when both numbers are given; a width alone is ignored.
  if (count > 4) input.Feed(WindowResized{std::atoi(words[3]), std::atoi(words[4])});
  if (count > 5 && std::string_view(words[5]) == "phone") input.platform = Platform::Mobile;
  // Any word but "hero" is taken as the name of a class. Without a hero the start scene isn't
  // loaded, so the LanguageManager is created by hand before the language is changed.
  if (count > 7) PlayHero(app, std::string_view(words[7]) == "hero" ? "Warrior" : words[7]);
  else if (count > 6) CreateObject("Languages").AddComponent<LanguageManager>();
  if (count > 6) LanguageManager::ChangeLanguage(words[6]);
  Frames(app, 1);
  const GameObject* layout = app.assets.Load<GameObject>(words[1]);
  if (!layout) return 1;
  GameObject* parent = nullptr;
  // A layout that brings no Canvas is put below a new one; one that has its own stays without a
  // parent.
  if (!layout->GetComponent<Canvas>()) {
    parent = &CreateObject("Screen");
    parent->AddComponent<Canvas>();
  }
  GameObject& window = Instantiate(*layout, {.parent = parent, .worldPose = false, .active = true});
  // One frame lets the new window start up before GiveWork hands it data; three more let it show
  // them.
  Frames(app, 1);
  if (count > 7) GiveWork(window);
  Frames(app, 3);
  // Clicks run in the order given, each on the window as the one before left it. The first that
  // fails ends the run without a picture.
  for (int i = 8; i < count; ++i)
    if (!Click(app, window, words[i])) return 1;
  if (!Picture::Of(app).Save(words[2])) return std::cerr << words[2] << " can't be written\n", 1;
  // The picture is already written here, so a run that reports asset problems still leaves a file
  // to look at.
  return app.assets.ProblemCount() > 0 ? 1 : 0;
}
