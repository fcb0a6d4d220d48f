// A chest whose owner is away or no longer exists. The host gets its items by smashing it; otherwise they
// wait for the owner.
#include "entities/DamageableHitBox.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "inventory/SaveData.h"
#include "net/server/ServerStorages.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/StorageEntity.h"

using namespace Kalvora;

class LostThings : public LanPlayers {};

TEST_F(LostThings, AreTheHostsWhenHeSmashesTheChestHimself) {
  Player& host = Start("Rowan");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  host.Run([&] { host.Me()->Teleport({36, 0, -3}, {}); });  // nobody strikes anything in the village
  Seconds(0.5);
  const auto* iron = host.Run([] { return engine::App::Current().assets.Load<BaseItem>("data/items/IronIngot"); });
  const auto smash = [&](const EntityInfo& by) {
    StorageEntity& chest = host.Run([&]() -> StorageEntity& {
      BuildingSaveData placed;
      placed.id = "chest", placed.creatorId = "her old hero", placed.currentHp = 100;
      placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
      placed.position = host.Me()->transform->Position() + Vector3{3, 0, 0};
      return dynamic_cast<StorageEntity&>(*host.manager->CreateBuildingEntity(placed, false));
    });
    Seconds(0.1);
    host.Run([&] {
      GameInstance::ServerStorageHandlers()->GetStorageItems(chest.StorageId()).Add(CharacterItem::Create(*iron, 1, 9));
      chest.droppingItems.clear();
      chest.HitBoxes()[0]->ReceiveDamage({}, by, {{nullptr, {1000, 1000}}}, {}, 1);
      EXPECT_TRUE(chest.IsDestroyed());
    });
    Seconds(3);
    return host.Run([&] { return CharacterDataExtension::CountNonEquipItems(*host.Me(), iron->DataId()); });
  };
  for (int chests = 0; chests < 2; ++chests) EXPECT_EQ(smash({}), 0) << "it waits for her";
  StorageSaveData saved;
  EXPECT_TRUE(host.Run([&] { return saved.LoadPersistentData(host.Me()->Id()); }));
  int kept = 0;
  for (const StorageCharacterItem& each : saved.storageItems)
    if (each.characterItem->dataId == iron->DataId()) kept += each.characterItem->amount;
  EXPECT_EQ(kept, 18) << "also when the host's program ends";
  EXPECT_EQ(smash(host.Run([&] { return host.Me()->GetInfo(); })), 9);
}
