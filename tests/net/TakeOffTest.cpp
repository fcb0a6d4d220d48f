// Several pieces are taken off quickly one after the other, on a slow line.
#include "character/CharacterItem.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

TEST_F(LanPlayers, ThePiecesThatWereClickedComeOff) {
  Player &host = Start("Ada"), &guest = Start("Ben");
  ASSERT_TRUE(Enters(host, StartType::Host, "Ada"));
  guest.home = host.home;
  ASSERT_TRUE(Enters(guest, StartType::Client, "Ben"));
  network.SetLine({.delayMs = 75});
  Hero& there = *host.Run([&] { return engine::Cast<Hero>(BaseGameEntity::FindByObjectId(guest.Me()->ObjectId())); });
  host.Run([&] {
    there.EquipItems().Clear();
    for (const char* piece : {"Head", "Torso", "Hands", "Legs", "Feet"})
      there.EquipItems().Add(CharacterItem::Create(
          *engine::App::Current().assets.Load<BaseItem>(engine::Str("data/items/Wayfarer", piece)), 1, 1));
  });
  Seconds(1);
  const std::string kept = there.EquipItems()[1]->id, alsoKept = there.EquipItems()[3]->id;
  for (const int16_t index : {0, 2, 4}) {
    guest.Run([&] {
      ClientInventoryHandlersExtensions::RequestUnEquipItem(*GameInstance::ClientInventoryHandlers(),
                                                            InventoryType::EquipItems, index, 0, -1);
    });
    Frame();
  }
  Seconds(1.5);
  ASSERT_EQ(there.EquipItems().Count(), 2);
  EXPECT_EQ(there.EquipItems()[0]->id, kept);
  EXPECT_EQ(there.EquipItems()[1]->id, alsoKept);
}
