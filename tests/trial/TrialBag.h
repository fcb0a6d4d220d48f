// The items that a character carries, in stacks. Windows that show the bag listen to `stacks`.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/data/RecordList.h"
#include "engine/data/SaveRecords.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "tests/trial/TrialItem.h"

// An amount of one item. Stacks are shared objects: who keeps one sees its amount change.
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
  void Add(TrialItem& item, int32_t amount);  // fills existing stacks, then adds new ones
  float Weight() const;

  // If loading fails, the bag stays as it was.
  std::shared_ptr<engine::SaveRecord> Save() const;
  bool Load(const engine::SaveRecord& record);
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);

 private:
  void Awake() override;
};
