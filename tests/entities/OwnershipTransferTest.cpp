// OnOwnershipTransfer tells who had an item before and who has it now, so that both can be saved together.
#include "entities/OwnershipTransfer.h"
#include "net/client/ClientGenericActions.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "tests/server/Asker.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

class OwnershipTransfer : public Asker {
 protected:
  std::string heard;
  std::string Heard() {
    town.Seconds(0.2);
    return std::exchange(heard, "");
  }
};

TEST_F(OwnershipTransfer, IsTold) {
  OnServer([&] {
    const auto nameOf = [this](const BaseGameEntity& entity) {
      return &entity == &ada                                           ? "Ada"
             : &entity == &ben                                         ? "Ben"
             : entity.gameObject->GetComponent<ItemDropEntity>()       ? "ground"
             : entity.gameObject->GetComponent<ItemsContainerEntity>() ? "corpse"
                                                                       : "chest";
    };
    OnOwnershipTransfer().Add(nullptr, [=, this](const BaseGameEntity& from, const BaseGameEntity& to) {
      heard += engine::Str(nameOf(from), " to ", nameOf(to), ". ");
    });
    Fill(ada.NonEquipItems(), "Apple*3");
    ben.transform->SetPosition(ada.transform->Position());
  });
  town.At(1, [&] {
    ClientGenericActions::OnNotifyRewardItem().Add(
        nullptr, [&](int32_t, int16_t amount) { heard += engine::Str("Ben gets ", amount, ". "); });
  });
  town.Seconds(0.2);
  town.At(0, [&] { GameInstance::PlayingCharacterEntity()->CallServerDropItem(0, 2); });
  EXPECT_EQ(Heard(), "Ada to ground. ");
  const uint32_t drop =
      OnServer([&] { return engine::App::Current().scenes.FindAll<ItemDropEntity>().at(0)->ObjectId(); });
  town.At(1, [&] { GameInstance::PlayingCharacterEntity()->CallServerPickupItem(drop); });
  EXPECT_EQ(Heard(), "ground to Ben. Ben gets 2. ");

  const uint32_t corpse = OnServer([&] {
    const std::vector things{CharacterItem::Create(BaseGameData::MakeDataId("Apple")),
                             CharacterItem::Create(BaseGameData::MakeDataId("Pear"))};
    const auto* prefab = engine::App::Current().assets.Load<engine::GameObject>("Corpse");
    return ItemsContainerEntity::DropItems(prefab->GetComponent<ItemsContainerEntity>(), ada, things, {}, 60)
        ->ObjectId();
  });
  EXPECT_EQ(Heard(), "Ada to corpse. ");
  town.At(1, [&] { GameInstance::PlayingCharacterEntity()->CallServerPickupItemFromContainer(corpse, 0, 1); });
  EXPECT_EQ(Heard(), "corpse to Ben. Ben gets 1. ");
  town.At(1, [&] { GameInstance::PlayingCharacterEntity()->CallServerPickupAllItemsFromContainer(corpse); });
  EXPECT_EQ(Heard(), "corpse to Ben. Ben gets 1. ");

  StorageEntity& chest = Build("chest", true);
  OnServer([&] { GameInstance::ServerStorageHandlers()->OpenStorage(ben.ConnectionId(), ben, chest.StorageId()); });
  EXPECT_EQ(Ask(Consts::MOVE_ITEM_TO_STORAGE,
                {.storageType = StorageType::Building, .storageOwnerId = "chest", .inventoryItemAmount = 1}, 1),
            "done");
  EXPECT_EQ(Heard(), "Ben to chest. ");
}
