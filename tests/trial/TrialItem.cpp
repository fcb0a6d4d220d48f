#include "tests/trial/TrialItem.h"

static const engine::Register<TrialItem> registered;

void TrialItem::Describe(engine::ClassBuilder<TrialItem>& item) {
  item.Fields<&TrialItem::title, &TrialItem::kind, &TrialItem::weight, &TrialItem::price, &TrialItem::materials>();
}
