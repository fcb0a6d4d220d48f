#include "ui/items/UIInventoryResponses.h"

#include "engine/object/App.h"
#include "engine/task/Task.h"

namespace Kalvora {

using Self = UIInventoryResponses;

template <class Answered>
static Self::Answers<Answered>& AnswersOf() {
  return engine::App::Current().Shared<Self::Answers<Answered>>();
}
template <class Answered>
static engine::Task<> Relay(Self::Data data, Self::Code code, Answered answer) {
  co_await engine::NextFrame();
  AnswersOf<Answered>().Raise(data, code, answer);
}

Self::Answers<ResponseSwapOrMergeItemMessage>& Self::onResponseSwapOrMergeItem() {
  return AnswersOf<ResponseSwapOrMergeItemMessage>();
}
Self::Answers<ResponseEquipArmorMessage>& Self::onResponseEquipArmor() {
  return AnswersOf<ResponseEquipArmorMessage>();
}
Self::Answers<ResponseEquipWeaponMessage>& Self::onResponseEquipWeapon() {
  return AnswersOf<ResponseEquipWeaponMessage>();
}
Self::Answers<ResponseUnEquipArmorMessage>& Self::onResponseUnEquipArmor() {
  return AnswersOf<ResponseUnEquipArmorMessage>();
}
Self::Answers<ResponseUnEquipWeaponMessage>& Self::onResponseUnEquipWeapon() {
  return AnswersOf<ResponseUnEquipWeaponMessage>();
}

void Self::ResponseSwapOrMergeItem(const Data& data, Code code, const ResponseSwapOrMergeItemMessage& answer) {
  (void)Relay(data, code, answer);
}
void Self::ResponseEquipArmor(const Data& data, Code code, const ResponseEquipArmorMessage& answer) {
  (void)Relay(data, code, answer);
}
void Self::ResponseEquipWeapon(const Data& data, Code code, const ResponseEquipWeaponMessage& answer) {
  (void)Relay(data, code, answer);
}
void Self::ResponseUnEquipArmor(const Data& data, Code code, const ResponseUnEquipArmorMessage& answer) {
  (void)Relay(data, code, answer);
}
void Self::ResponseUnEquipWeapon(const Data& data, Code code, const ResponseUnEquipWeaponMessage& answer) {
  (void)Relay(data, code, answer);
}

}  // namespace Kalvora
