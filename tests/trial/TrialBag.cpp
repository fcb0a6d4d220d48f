#include "tests/trial/TrialBag.h"

#include <algorithm>

#include "engine/object/App.h"

using engine::SaveRecord;
using engine::SaveRecordList;

static const engine::Register<TrialBag> registered;

void TrialStack::Describe(engine::ClassBuilder<TrialStack>& stack) {
  stack.Fields<&TrialStack::item, &TrialStack::amount>();
}
void TrialBag::Describe(engine::ClassBuilder<TrialBag>& bag) {
  bag.Fields<&TrialBag::maxStack, &TrialBag::startItems>();
}

void TrialBag::Awake() {
  maxStack = std::max(maxStack, 1);
  for (const TrialStack& start : startItems)
    if (start.item) Add(*start.item, start.amount);
}

void TrialBag::Add(TrialItem& item, int32_t amount) {
  for (int i = 0; i < stacks.Count() && amount > 0; ++i) {
    TrialStack& stack = *stacks[i];
    const int32_t added = std::min(amount, maxStack - stack.amount);
    if (stack.item != &item || added <= 0) continue;
    stack.amount += added;
    amount -= added;
    stacks.Dirty(i);
  }
  for (; amount > 0; amount -= maxStack) stacks.Add(std::make_shared<TrialStack>(&item, std::min(amount, maxStack)));
}

float TrialBag::Weight() const {
  float weight = 0;
  for (const auto& stack : stacks) weight += stack->item->weight * static_cast<float>(stack->amount);
  return weight;
}

// ---------------------------------------------------------------- in a save file
//
//   TrialBag     stacks: list of TrialStack
//   TrialStack   item: path of the asset, amount: int32

std::shared_ptr<SaveRecord> TrialBag::Save() const {
  SaveRecordList saved;
  for (const auto& stack : stacks) {
    auto& record = *saved.emplace_back(std::make_shared<SaveRecord>("TrialStack"));
    record.Add("item", stack->item->Path());
    record.Add("amount", stack->amount);
  }
  auto bag = std::make_shared<SaveRecord>("TrialBag");
  bag->Add("stacks", std::move(saved));
  return bag;
}

bool TrialBag::Load(const SaveRecord& bag) {
  const auto* saved = bag.Get<SaveRecordList>("stacks");
  if (!saved) return false;
  std::vector<TrialStackPtr> loaded;
  for (const auto& record : *saved) {
    const auto* path = record->Get<std::string>("item");
    const auto* amount = record->Get<int32_t>("amount");
    if (!path || !amount || *amount < 1) return false;
    // An item that the game doesn't have any more is logged and left out; the rest of the bag is kept.
    if (auto* item = engine::App::Current().assets.Load<TrialItem>(*path))
      loaded.push_back(std::make_shared<TrialStack>(item, *amount));
  }
  stacks.Assign(std::move(loaded));
  return true;
}

// ---------------------------------------------------------------- in a message
//
//   int32 count, then for each stack: path of its item (text), int32 amount

void TrialBag::Serialize(engine::ByteWriter& writer) const { WriteWire(writer, stacks.Items()); }

void TrialBag::Deserialize(engine::ByteReader& reader) {
  std::vector<TrialStackPtr> received;
  ReadWire(reader, received);
  if (!reader.Failed()) stacks.Assign(std::move(received));
}

void TrialStack::Serialize(engine::ByteWriter& writer) const {
  writer.Write(item->Path());
  writer.Write(amount);
}

void TrialStack::Deserialize(engine::ByteReader& reader) {
  item = engine::App::Current().assets.Load<TrialItem>(reader.ReadText());
  amount = reader.Read<int32_t>();
  if (!item || amount < 1) reader.Fail();
}
