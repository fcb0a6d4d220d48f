// An item that characters carry, use and trade. Each kind is a file in assets/items/.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/object/Assets.h"

enum class TrialItemKind : uint8_t { Material, Food, Key };

class TrialItem : public engine::Described<TrialItem, engine::Asset> {
 public:
  static void Describe(engine::ClassBuilder<TrialItem>& item);

  std::string title;
  TrialItemKind kind = TrialItemKind::Material;
  float weight = 0;  // kilograms
  int32_t price = 0;
  std::vector<TrialItem*> materials;  // what one piece is made of
};
