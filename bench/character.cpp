// Writing and reading a character with 100 items, 20 skills and 20 buffs, against copying each of its fields with
// memcpy, there and back.
#include <cstring>
#include <vector>

#include "bench/Bench.h"
#include "character/CharacterBuff.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/UsableItems.h"

using namespace Kalvora;

namespace {

// The plain way: the address and size of every field.
class PlainFields {
 public:
  explicit PlainFields(const PlayerCharacterData& hero) {
    // The character's own 31 values, most of them numbers.
    for (int i = 0; i < 31; ++i) Add(sizeof(int32_t));
    for (const CharacterItemPtr& item : hero.NonEquipItems()) {
      for (const size_t size :
           {sizeof(uint8_t), item->id.size(), sizeof item->expireTime, sizeof item->dataId, sizeof item->level,
            sizeof item->amount, sizeof item->equipSlotIndex, sizeof item->lockRemainsDuration})
        Add(size);
      if (!item->GetEquipmentItem()) continue;
      for (const size_t size : {sizeof item->durability, sizeof item->exp, sizeof(uint8_t), sizeof item->randomSeed})
        Add(size);
      for (const int32_t socket : item->sockets) Add(sizeof socket);
    }
    for (const CharacterSkillPtr& skill : hero.Skills())
      for (const size_t size : {sizeof skill->dataId, sizeof skill->level}) Add(size);
    for (const CharacterBuffPtr& buff : hero.Buffs())
      for (const size_t size : {buff->id.size(), sizeof buff->type, sizeof buff->dataId, sizeof buff->level,
                                sizeof buff->buffRemainsDuration})
        Add(size);
    values_.resize(at_);
    wire_.resize(at_);
  }

  void OutAndBack() {
    size_t at = 0;
    for (const Field& field : fields_)
      std::memcpy(wire_.data() + at, values_.data() + field.at, field.size), at += field.size;
    Keep(wire_.data());
    at = 0;
    for (const Field& field : fields_)
      std::memcpy(values_.data() + field.at, wire_.data() + at, field.size), at += field.size;
    Keep(values_.data());
  }

 private:
  struct Field {
    size_t at, size;
  };
  void Add(size_t size) {
    fields_.push_back({at_, size});
    at_ += size;
  }
  std::vector<Field> fields_;
  size_t at_ = 0;
  std::vector<uint8_t> values_, wire_;
};

const Benchmark character("character", [] {
  engine::App app;
  auto& sword = app.assets.Create<WeaponItem>("Sword");
  auto& potion = app.assets.Create<PotionItem>("Potion");
  GameInstance::AddItems({&sword, &potion});

  PlayerCharacterData hero;
  hero.SetCharacterName("Somebody");
  for (int i = 0; i < 100; ++i) {
    // A third of the items are equipment.
    const CharacterItemPtr item = i % 3 ? CharacterItem::Create(potion, 1, 5) : CharacterItem::Create(sword, 4);
    if (i % 3 == 0) item->sockets = {potion.DataId(), 0};
    hero.NonEquipItems().Add(item);
  }
  for (int i = 0; i < 20; ++i) {
    hero.Skills().Add(CharacterSkill::Create(BaseGameData::MakeDataId(engine::Str("Skill", i)), 3));
    hero.Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, BaseGameData::MakeDataId(engine::Str("Skill", i)), 3));
  }

  ByteWriter writer;
  PlainFields plain(hero);
  Report("character written and read",
         Measure(
             [&] {
               writer.Clear();
               hero.Serialize(writer);
               ByteReader reader(writer.Bytes());
               PlayerCharacterData read;
               read.Deserialize(reader);
               Keep(read.Level());
             },
             [&] { plain.OutAndBack(); }),
         "µs");
});

}  // namespace
