// A player's side of a trade with another one. One sends a request, the other accepts within a few seconds; both offer
// items and gold, lock their offer, and confirm. When both have confirmed, everything is exchanged at once:
//
//   None -> asked and accepted -> Dealing -> LockDealing -> ConfirmDealing -> None
//
// Once one offer is locked, the other one can only grow. A trading player can do nothing else. The server decides every
// step and checks each time that both still trade with each other. Offers are only shown: until the end, all items stay
// where they are, and the trade ends when one isn't there any more as it was shown.
#pragma once

#include "character/CharacterItem.h"
#include "core/Names.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

enum class DealingState : uint8_t { None, Dealing, LockDealing, ConfirmDealing };

struct DealingCharacterItem {
  int32_t nonEquipIndex = 0;       // in its owner's bag
  CharacterItemPtr characterItem;  // as it was when it was shown, in the amount offered
  auto WireFields() { return std::tie(nonEquipIndex, characterItem); }
};
using DealingCharacterItems = std::vector<DealingCharacterItem>;

class PlayerCharacterDealingComponent
    : public Described<PlayerCharacterDealingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  static void Describe(ClassBuilder<PlayerCharacterDealingComponent>& dealing);

  // ---- what its owner's program asks of the server
  bool CallServerSendDealingRequest(uint32_t objectId) { return Call<&Self::ServerSendDealingRequest>(objectId); }
  bool CallServerAcceptDealingRequest() { return Call<&Self::ServerAcceptDealingRequest>(); }
  bool CallServerDeclineDealingRequest() { return Call<&Self::ServerDeclineDealingRequest>(); }
  // In place of what lies on the table of it; 0 takes that back.
  bool CallServerSetDealingItem(int16_t itemIndex, int16_t amount) {
    return Call<&Self::ServerSetDealingItem>(itemIndex, amount);
  }
  bool CallServerSetDealingGold(int32_t gold) { return Call<&Self::ServerSetDealingGold>(gold); }
  bool CallServerLockDealing() { return Call<&Self::ServerLockDealing>(); }
  bool CallServerConfirmDealing() { return Call<&Self::ServerConfirmDealing>(); }
  bool CallServerCancelDealing() { return Call<&Self::ServerCancelDealing>(); }

  // ---- what it hears, in its owner's program
  Event<BasePlayerCharacterEntity&> onShowDealingRequestDialog, onShowDealingDialog;
  Event<enum DealingState> onUpdateDealingState, onUpdateAnotherDealingState;
  Event<int32_t> onUpdateDealingGold, onUpdateAnotherDealingGold;
  Event<const DealingCharacterItems&> onUpdateDealingItems, onUpdateAnotherDealingItems;

  // ---- how it stands. Its owner's program knows its own offer, the rest the server alone.
  bool IsDealing() const { return dealingState_ != DealingState::None; }
  enum DealingState DealingState() const { return dealingState_; }
  int32_t DealingGold() const { return dealingGold_; }
  const DealingCharacterItems& DealingItems() const { return dealingItems_; }
  BasePlayerCharacterEntity* DealingCharacter() const;  // the other one, also while one has only asked
  void Cancel();                                        // on the server: nothing changes hands

 protected:
  void OnNetworkDestroy(uint8_t reasons) override;

  virtual void ServerSendDealingRequest(uint32_t objectId);
  virtual void ServerAcceptDealingRequest();
  virtual void ServerDeclineDealingRequest();
  virtual void ServerSetDealingItem(int16_t itemIndex, int16_t amount);
  virtual void ServerSetDealingGold(int32_t gold);
  virtual void ServerLockDealing();
  virtual void ServerConfirmDealing();
  virtual void ServerCancelDealing();

  virtual void TargetReceiveDealingRequest(uint32_t objectId);
  virtual void TargetAcceptedDealingRequest(uint32_t objectId);
  virtual void TargetUpdateDealingState(enum DealingState state);
  virtual void TargetUpdateAnotherDealingState(enum DealingState state) { onUpdateAnotherDealingState.Raise(state); }
  virtual void TargetUpdateDealingGold(int32_t gold);
  virtual void TargetUpdateAnotherDealingGold(int32_t gold) { onUpdateAnotherDealingGold.Raise(gold); }
  virtual void TargetUpdateDealingItems(const DealingCharacterItems& items);
  virtual void TargetUpdateAnotherDealingItems(const DealingCharacterItems& items) {
    onUpdateAnotherDealingItems.Raise(items);
  }

 private:
  using Self = PlayerCharacterDealingComponent;
  // Each change is shown to both.
  void SetDealingState(enum DealingState state);
  void SetDealingGold(int32_t gold);
  template <auto ToOwner, auto ToOther, class T>
  void Show(const T& value);

  Self* Other() const;  // the other side, if it has to do with this one
  void SetDealingCharacter(BasePlayerCharacterEntity* character, bool isAsked);
  bool IsInReach(const Self& other) const;
  void Begin(const Self& other);
  void EndWith(UITextKeys message);  // both read it
  void StopDealing();
  void Leave();
  void ClearDealingData();

  bool IsCountedOn() const;
  bool HasWhatItOffers() const;
  std::vector<CharacterItemPtr> OfferedItems() const;
  std::vector<CharacterItemPtr> TakeOfferedItems();
  void Exchange(Self& other);

  enum DealingState dealingState_ = DealingState::None;
  int32_t dealingGold_ = 0;
  DealingCharacterItems dealingItems_;
  Ref<BasePlayerCharacterEntity> dealingCharacter_;
  double dealingCharacterTime_ = 0;  // on the unscaled clock
  bool isAsked_ = false;             // by the other player, and may accept
};

}  // namespace Kalvora
