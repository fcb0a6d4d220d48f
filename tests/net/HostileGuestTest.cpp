#include "character/CharacterSummon.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "gamedata/BaseItem.h"
#include "inventory/BuildingSaveData.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/DoorEntity.h"

using namespace Kalvora;

namespace {
using HostileGuest = LanPlayers;
}

// Everybody around sees and hears each slam of a door and each bite, so the host limits how many a guest can make.
TEST_F(HostileGuest, DoesInAMomentNoMoreThanHandsCan) {
  Player &host = Start("Rowan"), &eve = Start("Eve");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  eve.home = host.home;
  ASSERT_TRUE(Enters(eve, StartType::Client, "Eve"));
  int slams = 0, bites = 0;
  const uint32_t door = host.Run([&] {
    Hero& guest = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Eve"]);
    const auto& apple = *engine::App::Current().assets.Load<BaseItem>("data/items/Apple");
    for (int i = 0; i < 20; ++i) guest.NonEquipItems().Insert(0, CharacterItem::Create(apple, 1, 20));
    guest.onApplyBuff.Add(nullptr, [&](int32_t, BuffType, int16_t) { ++bites; });
    BuildingSaveData placed;
    placed.id = "door";
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Door"));
    placed.currentHp = 200;
    placed.position = guest.transform->Position() + Vector3{1, 0, 1};
    auto& made = dynamic_cast<DoorEntity&>(*host.manager->CreateBuildingEntity(placed, true));
    made.onOpen.Add(nullptr, [&] { ++slams; });
    return made.ObjectId();
  });
  Seconds(1);
  const auto say = [&](std::string_view name, const auto&... arguments) {  // skips her own program's checks
    for (const OwnersCall& each : OwnersCallsOf(GameInstance::PlayingCharacterEntity()->Identity())) {
      if (each.call->name != name) continue;
      ByteWriter writer;
      (engine::WriteWire(writer, arguments), ...);
      each.Send(writer.Bytes());
    }
  };
  eve.Run([&] {
    for (int i = 0; i < 200; ++i) {
      say("ServerOpenDoor", door, std::string());
      say("ServerCloseDoor", door);
      say("ServerUseItem", int16_t{0});
    }
  });
  Seconds(1);
  EXPECT_GT(slams, 10);
  EXPECT_LT(slams, 65);
  EXPECT_GT(bites, 0);
  EXPECT_LT(bites, 8);
}

// A changed program lists the host's monsters as its player's pets and dismisses them: they must stay.
TEST_F(HostileGuest, BringsNobodyElsesCreatures) {
  Player &host = Start("Rowan"), &eve = Start("Eve");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const auto creatures = [&] {
    std::vector<uint32_t> ids;
    for (const engine::NetworkObject* object : host.manager->SpawnedObjects())
      if (object->gameObject->GetComponent<BaseMonsterCharacterEntity>()) ids.push_back(object->ObjectId());
    return ids;
  };
  const std::vector<uint32_t> before = creatures();
  ASSERT_FALSE(before.empty());
  Play(eve, StartType::Client, "Eve", [&](PlayerCharacterData& character) {
    for (const uint32_t id : before) {
      const CharacterSummonPtr pet = CharacterSummon::Create(SummonType::Custom, static_cast<int32_t>(id));
      pet->objectId = id;
      character.Summons().Add(pet);
    }
  });
  ASSERT_TRUE(Until([&] { return eve.Me() != nullptr; }));
  eve.Run([&] {
    for (const uint32_t id : before) eve.Me()->CallServerUnSummon(id);
  });
  Seconds(0.5);
  EXPECT_EQ(creatures().size(), before.size());
}
