// What a character carries: stacks of items. Whoever shows the bag listens to its list.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/data/RecordList.h"
#include "engine/data/SaveRecords.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "tests/trial/TrialItem.h"

// So many of one item. A stack has an identity: whoever holds one sees it grow.
struct TrialStack {
  TrialItem* item = nullptr;
  int32_t amount = 0;

  static void Describe(engine::ClassBuilder<TrialStack>& stack);
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);
};
using TrialStackPtr = std::shared_ptr<TrialStack>;

class TrialStackList : public engine::RecordList<TrialStackPtr> {
 public:
  engine::Event<> onChanged;

 private:
  void Changed(engine::ListOperation, int) override { onChanged.Raise(); }
};

class TrialBag : public engine::Described<TrialBag, engine::Component> {
 public:
  static void Describe(engine::ClassBuilder<TrialBag>& bag);

  // ---- what designers set
  int32_t maxStack = 20;
  std::vector<TrialStack> startItems;

  TrialStackList stacks;
  void Add(TrialItem& item, int32_t amount);  // fills the stacks there are, then begins new ones
  float Weight() const;

  // Reading changes nothing when it fails.
  std::shared_ptr<engine::SaveRecord> Save() const;
  bool Load(const engine::SaveRecord& record);
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);

 private:
  void Awake() override;
};
