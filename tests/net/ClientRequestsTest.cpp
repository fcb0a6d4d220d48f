// What a player's program shows after each answer of the server, and what it requests when a piece of equipment is
// clicked.
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "tests/net/Town.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::AckCode;

TEST(ClientRequests, ShowAndTellOfEveryAnswer) {
  Town town({{"Ada", 0}});
  town.host.Run([&] {
    town.host.manager.server.OnRequest(Consts::REPAIR_ITEM, &town.host.manager,
                                       {[](const engine::RequestHandlerData&, const RequestRepairItemMessage& asked,
                                           const engine::RequestResult<ResponseRepairItemMessage>& result) {
                                         if (asked.index == 1) result(AckCode::Success);
                                         else result(AckCode::Error, {UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD});
                                       }});
  });
  std::string told;
  town.At(0, [&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(
        nullptr, [&](UITextKeys message) { told += engine::Str("message ", static_cast<int>(message), ", "); });
    IClientInventoryHandlers& inventory = *GameInstance::ClientInventoryHandlers();
    inventory.RequestRepairItem.onResponse.Add(nullptr, [&](const auto&, AckCode, const auto&) { told += "heard, "; });
    const auto asked = [&](const auto&, AckCode code, const auto&) {
      told += engine::Str("answer ", static_cast<int>(code), "; ");
    };
    inventory.RequestRepairItem({.index = 1}, asked);
    inventory.RequestRepairItem({.index = 2}, asked);
    inventory.RequestRepairItem({.index = 2});
    GameInstance::ClientMailHandlers()->RequestMailList({}, asked);  // this server has no handler for mails
  });
  town.Seconds(0.2);
  EXPECT_EQ(told, "heard, answer 0; message 24, heard, answer 2; message 24, heard, answer 3; ");
}

TEST(ClientRequests, FindTheHandAndTheSlot) {
  Town town({{"Ada", 0}}, [] {
    engine::Assets& assets = engine::App::Current().assets;
    const auto weapon = [&](const char* name, WeaponItemEquipType type) {
      auto& item = assets.Create<WeaponItem>(name);
      item.weaponType = &assets.Create<WeaponType>(engine::Str(name, "Type"));
      item.weaponType->equipType = type;
      GameInstance::AddItems({&item});
    };
    weapon("Blade", WeaponItemEquipType::DualWieldable);
    weapon("Spear", WeaponItemEquipType::TwoHand);
    weapon("Orb", WeaponItemEquipType::OffHandOnly);
    auto& ring = assets.Create<ArmorItem>("Ring");
    ring.armorType = &assets.Create<ArmorType>("RingType");
    ring.armorType->equippableSlots = 2;
    auto& badge = assets.Create<ArmorItem>("Badge");
    badge.armorType = &assets.Create<ArmorType>("BadgeType");
    badge.armorType->equippableSlots = 0;
    GameInstance::AddItems({&ring, &badge, &assets.Create<ShieldItem>("Shield")});
  });
  std::string asked;
  town.host.Run([&] {
    town.host.manager.server.OnRequest(Consts::EQUIP_WEAPON, &town.host.manager,
                                       {[&](const auto&, const RequestEquipWeaponMessage& weapon, const auto& result) {
                                         asked += weapon.isLeftHand ? "left " : "right ";
                                         result(AckCode::Success, {});
                                       }});
    town.host.manager.server.OnRequest(Consts::EQUIP_ARMOR, &town.host.manager,
                                       {[&](const auto&, const RequestEquipArmorMessage& armor, const auto& result) {
                                         asked += engine::Str("slot ", armor.equipSlotIndex, " ");
                                         result(AckCode::Success, {});
                                       }});
  });
  const struct {
    const char *held, *item;
    std::vector<uint8_t> ringsWorn;
    const char* asked;
  } cases[] = {
      {nullptr, "Blade", {}, "right "},  {"Blade", "Blade", {}, "left "},     {"Spear", "Blade", {}, "right "},
      {"Blade", "Spear", {}, "right "},  {nullptr, "Orb", {}, "left "},       {nullptr, "Shield", {}, "left "},
      {nullptr, "Ring", {}, "slot 0 "},  {nullptr, "Ring", {0}, "slot 1 "},   {nullptr, "Ring", {0, 1}, "slot 1 "},
      {nullptr, "Ring", {1}, "slot 0 "}, {nullptr, "Badge", {}, "slot 255 "},
  };
  for (const auto& each : cases) {
    asked.clear();
    town.At(0, [&] {
      const auto item = [](const char* name) {
        return CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>(name));
      };
      PlayerCharacterData hero;
      if (each.held) {
        auto hands = std::make_shared<EquipWeapons>();
        hands->rightHand = item(each.held);
        hero.SetEquipWeapons(hands);
      }
      for (const uint8_t slot : each.ringsWorn) {
        const CharacterItemPtr ring = item("Ring");
        ring->equipSlotIndex = slot;
        hero.EquipItems().Add(ring);
      }
      hero.NonEquipItems().Add(item(each.item));
      IClientInventoryHandlers& inventory = *GameInstance::ClientInventoryHandlers();
      ClientInventoryHandlersExtensions::RequestEquipItem(inventory, hero, 0);
      ClientInventoryHandlersExtensions::RequestEquipItem(inventory, hero, 1);  // that place is empty
    });
    town.Seconds(0.1);
    EXPECT_EQ(asked, each.asked) << each.item;
  }
}

TEST(ClientNotices, ReachThePlayer) {
  Town town({{"Ada", 0}});
  std::string told;
  town.At(0, [&] {
    ClientGenericActions::OnNotifyRewardItem().Add(
        nullptr, [&](int32_t dataId, int16_t amount) { told += engine::Str(amount, " of ", dataId, "; "); });
    ClientStorageActions::OnNotifyStorageItemsUpdated().Add(
        nullptr, [&](const std::vector<CharacterItemPtr>& items) { told += engine::Str(items.size(), " stored; "); });
  });
  town.host.Run([&] {
    const engine::ConnectionId ada = town.heroes[0]->ConnectionId();
    IServerGameMessageHandlers& notices = *GameInstance::ServerGameMessageHandlers();
    notices.NotifyRewardItem(ada, 4, 0);
    notices.NotifyRewardItem(ada, 4, 1);
    notices.Send(ada, Consts::NOTIFY_STORAGE_OPENED, {.storageType = StorageType::Guild, .storageOwnerId = "7"});
    notices.Send(ada, Consts::NOTIFY_STORAGE_ITEMS_UPDATED, {CharacterItem::Create(1), CharacterItem::Create(2)});
  });
  town.Seconds(0.1);
  EXPECT_EQ(told, "1 of 4; 2 stored; ");
  town.At(0, [] {  // a changed host may send a list so long that applying it takes seconds: the client ignores it
    StorageItemChange change;
    change.operation = engine::ListOperation::Insert;
    change.index = 0;
    change.item = CharacterItem::Create(1);
    ClientStorageActions::NotifyStorageItemsChanged(std::vector(200'000, change));
  });
  EXPECT_EQ(told, "1 of 4; 2 stored; ");
  EXPECT_EQ(town.At(0, [] { return GameInstance::OpenedStorageOwnerId(); }), "7");
  town.host.Run([&] {
    GameInstance::ServerGameMessageHandlers()->Send(town.heroes[0]->ConnectionId(), Consts::NOTIFY_STORAGE_CLOSED);
  });
  town.Seconds(0.1);
  EXPECT_EQ(town.At(0, [] { return GameInstance::OpenedStorageType(); }), StorageType::None);
}
