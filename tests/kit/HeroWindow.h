// A window opened by a hero who owns many items, with StubWindows in place of all other windows, and with the game's
// message and question dialogs. Each item's name is also its id, its title and the id of the hero's piece of it.
//
//   HeroWindow window("ui/items/NonEquipItems");
//   KeptRequests sales(GameNetworkingConsts::SELL_ITEM);
//   window.windows.isShopOpen = true;
//   window.Open();
//   window.Click("Sell");
//   EXPECT_THAT(window.messages, ElementsAre(UITextKeys::UI_ERROR_...));
#pragma once

#include "character/CharacterRecords.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "net/client/ClientGenericActions.h"
#include "tests/kit/GameWindow.h"
#include "tests/kit/KeptRequests.h"
#include "tests/kit/StubWindows.h"
#include "ui/framework/UISceneGlobal.h"

class HeroWindow : public GameWindow {
 public:
  explicit HeroWindow(const std::string& layout) : GameWindow(layout) {
    using namespace Kalvora;
    Instantiate(*assets.Load<GameObject>("ui/SceneGlobal"), {.active = true});
    ClientGenericActions::OnClientReceiveGameMessage().Add(&hero, [this](UITextKeys m) { messages.push_back(m); });

    blades.equipType = WeaponItemEquipType::DualWieldable;
    bows.equipType = WeaponItemEquipType::TwoHand;
    bows.requireAmmoType = &arrows;
    for (WeaponItem* weapon : {&sword, &dagger}) weapon->weaponType = &blades;
    bow.weaponType = &bows;
    arrow.ammoType = &arrows;
    for (ArmorItem* armor : {&hood, &cap}) armor->armorType = &heads;
    scroll.usingSkill = &spark;
    scroll.usingSkillLevel = 2;
    for (BaseItem* stack : std::initializer_list<BaseItem*>{&potion, &arrow, &ruby, &scroll, &stone})
      stack->maxStack = 20;
    potion.category = " Potion ";
    GameInstance::AddSkills({&spark});
    GameInstance::AddItems({&sword, &dagger, &bow, &shield, &hood, &cap, &potion, &arrow, &ruby, &scroll, &bell,
                            &whistle, &stone, &letter});

    hero.SetCurrentHp(100);
    hero.EquipItems().Add(Piece(hood));
    const auto hands = [](const CharacterItemPtr& right, const CharacterItemPtr& left) {
      auto set = std::make_shared<EquipWeapons>();
      if (right) set->rightHand = right;
      if (left) set->leftHand = left;
      return set;
    };
    hero.SelectableWeaponSets().Clear();
    hero.SelectableWeaponSets().Add(hands(Piece(sword), Piece(shield)));
    hero.SelectableWeaponSets().Add(hands(Piece(bow, 1, 1), nullptr));
    for (const CharacterItemPtr& carried :
         {Piece(dagger), Piece(cap), Piece(potion, 20), Piece(arrow, 15), Piece(ruby, 2), Piece(scroll, 3), Piece(bell),
          Piece(whistle), Piece(stone, 5), Piece(letter)})
      hero.NonEquipItems().Add(carried);
  }

  static Kalvora::CharacterItemPtr Piece(const Kalvora::BaseItem& item, int16_t amount = 1,
                                         uint8_t equipSlotIndex = 0) {
    auto piece = Kalvora::CharacterItem::Create(item, 1, amount);
    piece->id = item.Id();
    piece->equipSlotIndex = equipSlotIndex;
    return piece;
  }
  // The item's place in the bag.
  int16_t PlaceOf(std::string_view id) const {
    return static_cast<int16_t>(Kalvora::CharacterDataExtension::IndexOfNonEquipItem(hero, id));
  }

  StubWindows& windows = engine::CreateObject("Windows").AddComponent<StubWindows>();
  std::vector<Kalvora::UITextKeys> messages;  // the game messages that the player got

  Kalvora::WeaponType &blades = Make<Kalvora::WeaponType>("Blades"), &bows = Make<Kalvora::WeaponType>("Bows");
  Kalvora::AmmoType& arrows = Make<Kalvora::AmmoType>("Arrows");
  Kalvora::ArmorType& heads = Make<Kalvora::ArmorType>("Head");
  Kalvora::Skill& spark = Make<Kalvora::Skill>("Spark");
  // in the two weapon sets, and on the head
  Kalvora::WeaponItem &sword = Make<Kalvora::WeaponItem>("Sword"), &bow = Make<Kalvora::WeaponItem>("Bow");
  Kalvora::ShieldItem& shield = Make<Kalvora::ShieldItem>("Shield");
  Kalvora::ArmorItem& hood = Make<Kalvora::ArmorItem>("Hood");
  // in the bag, in this order
  Kalvora::WeaponItem& dagger = Make<Kalvora::WeaponItem>("Dagger");
  Kalvora::ArmorItem& cap = Make<Kalvora::ArmorItem>("Cap");
  Kalvora::PotionItem& potion = Make<Kalvora::PotionItem>("Potion");              // 20
  Kalvora::AmmoItem& arrow = Make<Kalvora::AmmoItem>("Arrow");                    // 15
  Kalvora::SocketEnhancerItem& ruby = Make<Kalvora::SocketEnhancerItem>("Ruby");  // 2
  Kalvora::SkillItem& scroll = Make<Kalvora::SkillItem>("Scroll");                // 3
  Kalvora::PetItem& bell = Make<Kalvora::PetItem>("Bell");
  Kalvora::MountItem& whistle = Make<Kalvora::MountItem>("Whistle");
  Kalvora::JunkItem &stone = Make<Kalvora::JunkItem>("Stone"), &letter = Make<Kalvora::JunkItem>("Letter");  // 5, 1
};
