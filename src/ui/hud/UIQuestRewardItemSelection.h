// The choice of a quest's reward. One item is always selected.
#pragma once

#include "ui/items/UICharacterItems.h"

namespace Kalvora {

class UIQuestRewardItemSelection : public Described<UIQuestRewardItemSelection, UICharacterItems> {
 public:
  static void Describe(ClassBuilder<UIQuestRewardItemSelection>& list);

  using UICharacterItems::UpdateData;
  void UpdateData(int32_t questDataId);
  void UpdateData(const Quest* quest);

  void OnClickSelectRewardItem();

  void OnEnable() override;
  void Update() override;

 protected:
  void OnShow() override;
};

}  // namespace Kalvora
