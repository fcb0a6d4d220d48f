#include "character/SyncLists.h"

#include "engine/net/NetworkBehaviour.h"
#include "tests/kit/TestNet.h"

using namespace Kalvora;

namespace {

// The synced lists of a character.
class Satchel : public Described<Satchel, engine::NetworkBehaviour> {
 public:
  SyncListCharacterItem items{*this};
  SyncListCharacterSkillUsage cooldowns{*this};
  SyncListCharacterBuff buffs{*this};
  SyncListCharacterSummon summons{*this};
  SyncFieldEquipWeapons weapons{*this};
};
const engine::Register<Satchel> registered;

}  // namespace

TEST(SyncLists, WhereOnlyTimeGoesOnOnlyTimeIsSent) {
  TestNet<> net({.files = {{"Satchel", R"({ "Satchel": {} })"}},
                 .prepare = [](const auto&) { engine::App::Current().assets.Load<GameObject>("Satchel"); }});
  Satchel& server = net.host.Run([&]() -> Satchel& {
    engine::NetworkObject* object = net.host.manager.Instantiate(engine::NameHash("Satchel"));
    auto& satchel = *object->gameObject->GetComponent<Satchel>();
    satchel.cooldowns.Add(CharacterSkillUsage::Create(SkillUsageType::Skill, 5));
    satchel.summons.Add(CharacterSummon::Create(SummonType::Skill, 7));
    net.host.manager.Spawn(*object, net.clients[0]->manager.ClientConnectionId());
    return satchel;
  });
  const Satchel* client = nullptr;
  ASSERT_TRUE(
      net.Until([&] { return (client = net.clients[0]->manager.Find<Satchel>(server.ObjectId())) != nullptr; }));
  ASSERT_EQ(client->cooldowns.Count(), 1);
  EXPECT_EQ(client->cooldowns[0]->dataId, 5);

  net.host.Run([&] {
    // For a changed entry, only its time or its creature's object is sent: clients keep the skill and level they had.
    const auto usage = CharacterSkillUsage::Create(SkillUsageType::GuildSkill, 6);
    usage->coolDownRemainsDuration = 2.5f;
    server.cooldowns.Set(0, usage);
    server.summons[0]->level = 9;
    server.summons[0]->objectId = 33;
    server.summons.Dirty(0);
    const auto item = CharacterItem::Create(8, 1, 3);
    server.items.Add(item);
    item->amount = 2;
    server.items.Set(0, item);
    server.items.Add(CharacterItem::Create(9));
  });
  ASSERT_TRUE(net.Until([&] { return client->items.Count() == 2; }));
  EXPECT_EQ(client->items[0]->amount, 2);
  EXPECT_EQ(client->cooldowns[0]->coolDownRemainsDuration, 2.5f);
  EXPECT_EQ(client->cooldowns[0]->dataId, 5);
  EXPECT_EQ(client->summons[0]->objectId, 33u);
  EXPECT_EQ(client->summons[0]->level, 0);
}
