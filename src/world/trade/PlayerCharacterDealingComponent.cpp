#include "world/trade/PlayerCharacterDealingComponent.h"

#include <algorithm>

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/OwnershipTransfer.h"
#include "entities/PlayerRateLimits.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerNotices.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterDealingComponent> registered;

void PlayerCharacterDealingComponent::Describe(ClassBuilder<PlayerCharacterDealingComponent>& dealing) {
  dealing
      .Receives<&Self::ServerSendDealingRequest, &Self::ServerAcceptDealingRequest, &Self::ServerDeclineDealingRequest,
                &Self::ServerSetDealingItem, &Self::ServerSetDealingGold, &Self::ServerLockDealing,
                &Self::ServerConfirmDealing, &Self::ServerCancelDealing>(engine::To::Server, engine::From::OwnerClient)
      .Receives<&Self::TargetReceiveDealingRequest, &Self::TargetAcceptedDealingRequest,
                &Self::TargetUpdateDealingState, &Self::TargetUpdateAnotherDealingState, &Self::TargetUpdateDealingGold,
                &Self::TargetUpdateAnotherDealingGold, &Self::TargetUpdateDealingItems,
                &Self::TargetUpdateAnotherDealingItems>(engine::To::One, engine::From::Server);
}

static BasePlayerCharacterEntity* FindPlayer(uint32_t objectId) {
  return engine::Cast<BasePlayerCharacterEntity>(BaseGameEntity::FindByObjectId(objectId));
}

// ---------------------------------------------------------------- the partner

// The other player of a trade, or of a request for one; a request without an answer is forgotten after a while.
BasePlayerCharacterEntity* PlayerCharacterDealingComponent::DealingCharacter() const {
  const double age = engine::App::Current().time.unscaledTime - dealingCharacterTime_;
  return IsDealing() || age < GameInstance::Singleton()->dealingRequestDuration ? dealingCharacter_.Get() : nullptr;
}
void PlayerCharacterDealingComponent::SetDealingCharacter(BasePlayerCharacterEntity* character, bool isAsked) {
  dealingCharacter_ = character;
  dealingCharacterTime_ = engine::App::Current().time.unscaledTime;
  isAsked_ = isAsked;
}
PlayerCharacterDealingComponent* PlayerCharacterDealingComponent::Other() const {
  const BasePlayerCharacterEntity* other = DealingCharacter();
  return other && other->Dealing().DealingCharacter() == Entity() ? &other->Dealing() : nullptr;
}
bool PlayerCharacterDealingComponent::IsInReach(const Self& other) const {
  return Entity()->IsGameEntityInDistance(*other.Entity(), GameInstance::Singleton()->conversationDistance, true);
}

// ---------------------------------------------------------------- beginning and end

void PlayerCharacterDealingComponent::ServerSendDealingRequest(uint32_t objectId) {
  BasePlayerCharacterEntity* other = FindPlayer(objectId);
  if (!other || other == Entity()) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND);
  if (IsDealing() || other->Dealing().DealingCharacter())
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_DEALING);
  if (!IsInReach(other->Dealing())) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  if (!TryAcquire(*Entity(), Limit::Invite, other))
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_TOO_MANY_TRIES);
  if (DealingCharacter()) StopDealing();  // an earlier request without an answer
  SetDealingCharacter(other, false);
  other->Dealing().SetDealingCharacter(Entity(), true);
  other->Dealing().CallOwner<&Self::TargetReceiveDealingRequest>(ObjectId());
}

void PlayerCharacterDealingComponent::ServerAcceptDealingRequest() {
  Self* other = Other();
  if (!other || !isAsked_ || IsDealing()) {
    Entity()->SendGameMessage(UITextKeys::UI_ERROR_CANNOT_ACCEPT_DEALING_REQUEST);
    if (!other) StopDealing();
  } else if (!IsInReach(*other)) {
    Entity()->SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
    StopDealing();
  } else {
    Refund(*other->Entity(), Limit::Invite, Entity());
    other->Begin(*this);
    Begin(*other);
  }
}
void PlayerCharacterDealingComponent::Begin(const Self& other) {
  ClearDealingData();
  SetDealingState(DealingState::Dealing);
  CallOwner<&Self::TargetAcceptedDealingRequest>(other.ObjectId());
}

void PlayerCharacterDealingComponent::ServerDeclineDealingRequest() {
  EndWith(UITextKeys::UI_ERROR_DEALING_REQUEST_DECLINED);
}
void PlayerCharacterDealingComponent::ServerCancelDealing() { EndWith(UITextKeys::UI_ERROR_DEALING_CANCELED); }
void PlayerCharacterDealingComponent::Cancel() {
  if (Other()) ServerCancelDealing();
}

// Ends the trade before the character is removed: no exchange with a player that has left.
void PlayerCharacterDealingComponent::OnNetworkDestroy(uint8_t reasons) {
  EntityPart::OnNetworkDestroy(reasons);
  const Self* other = IsServer() ? Other() : nullptr;
  if (!other) return;
  other->Entity()->SendGameMessage(UITextKeys::UI_ERROR_DEALING_CANCELED);
  StopDealing();
}

void PlayerCharacterDealingComponent::EndWith(UITextKeys message) {
  if (const Self* other = Other()) other->Entity()->SendGameMessage(message);
  Entity()->SendGameMessage(message);
  StopDealing();
}
void PlayerCharacterDealingComponent::StopDealing() {
  if (Self* other = Other()) other->Leave();
  Leave();
}
void PlayerCharacterDealingComponent::Leave() {
  ClearDealingData();
  SetDealingCharacter(nullptr, false);
}
void PlayerCharacterDealingComponent::ClearDealingData() {
  SetDealingState(DealingState::None);
  SetDealingGold(0);
  dealingItems_.clear();
}

// ---------------------------------------------------------------- the offer

// What makes one piece another: all but how many there are and how long it is locked.
static std::vector<uint8_t> Fingerprint(const CharacterItem& item) {
  const CharacterItemPtr piece = item.Clone();
  piece->amount = 0;
  piece->lockRemainsDuration = 0;
  ByteWriter writer;
  piece->Serialize(writer);
  return writer.Take();
}

template <auto ToOwner, auto ToOther, class T>
void PlayerCharacterDealingComponent::Show(const T& value) {
  CallOwner<ToOwner>(value);
  if (Self* other = Other()) other->CallOwner<ToOther>(value);
}
void PlayerCharacterDealingComponent::SetDealingState(enum DealingState state) {
  dealingState_ = state;
  Show<&Self::TargetUpdateDealingState, &Self::TargetUpdateAnotherDealingState>(state);
}
void PlayerCharacterDealingComponent::SetDealingGold(int32_t gold) {
  dealingGold_ = gold;
  Show<&Self::TargetUpdateDealingGold, &Self::TargetUpdateAnotherDealingGold>(gold);
}

void PlayerCharacterDealingComponent::ServerSetDealingItem(int16_t itemIndex, int16_t amount) {
  if (dealingState_ != DealingState::Dealing)
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
  const CharacterItemList& items = Entity()->NonEquipItems();
  if (!items.HasIndex(itemIndex) || amount < 0 || amount > items[itemIndex]->amount) return;
  const auto isSame = [&](const DealingCharacterItem& offer) { return offer.nonEquipIndex == itemIndex; };
  const auto before = std::ranges::find_if(dealingItems_, isSame);
  const bool isNew = before == dealingItems_.end();
  if (isNew && amount == 0) return;
  constexpr size_t MAX_OFFERED = 100;  // both see all of it anew whenever something is added
  const bool isFull = isNew && dealingItems_.size() >= MAX_OFFERED;
  const bool takesBack = !isNew && (amount < before->characterItem->amount ||
                                    Fingerprint(*items[itemIndex]) != Fingerprint(*before->characterItem));
  const bool willVanish = items[itemIndex]->expireTime > 0;  // which the other player couldn't see
  if (takesBack && IsCountedOn()) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
  if (isFull || willVanish || !TryAcquire(*Entity(), Limit::Act))
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  std::erase_if(dealingItems_, isSame);
  if (amount > 0) {
    const CharacterItemPtr shown = items[itemIndex]->Clone();
    shown->amount = amount;
    dealingItems_.push_back({itemIndex, shown});
  }
  Show<&Self::TargetUpdateDealingItems, &Self::TargetUpdateAnotherDealingItems>(dealingItems_);
}
void PlayerCharacterDealingComponent::ServerSetDealingGold(int32_t gold) {
  if (dealingState_ != DealingState::Dealing)
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
  const int32_t offered = std::max(0, std::min(gold, Entity()->Gold()));
  if (offered < dealingGold_ && IsCountedOn())
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
  SetDealingGold(offered);
}
// Whether the other player has locked the own offer, and relies on this one. It may only grow then: a player that
// confirms without looking again would be cheated.
bool PlayerCharacterDealingComponent::IsCountedOn() const {
  const Self* other = Other();
  return other && other->dealingState_ >= DealingState::LockDealing;
}
void PlayerCharacterDealingComponent::ServerLockDealing() {
  if (dealingState_ == DealingState::Dealing) SetDealingState(DealingState::LockDealing);
  else Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
}

// ---------------------------------------------------------------- changing hands

void PlayerCharacterDealingComponent::ServerConfirmDealing() {
  Self* other = Other();
  if (dealingState_ != DealingState::LockDealing || !other || other->dealingState_ < DealingState::LockDealing)
    return Entity()->SendGameMessage(UITextKeys::UI_ERROR_INVALID_DEALING_STATE);
  SetDealingState(DealingState::ConfirmDealing);
  if (other->dealingState_ != DealingState::ConfirmDealing) return;

  if (!HasWhatItOffers() || !other->HasWhatItOffers() || !WillKeep(*other->Entity())) return ServerCancelDealing();
  for (const auto& [giver, receiver] : {std::pair(this, other), std::pair(other, this)}) {
    if (!CharacterDataExtension::IncreasingItemsWillOverwhelming(*receiver->Entity(), giver->OfferedItems())) continue;
    giver->Entity()->SendGameMessage(UITextKeys::UI_ERROR_ANOTHER_CHARACTER_WILL_OVERWHELMING);
    receiver->Entity()->SendGameMessage(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
    return StopDealing();
  }
  Exchange(*other);
  StopDealing();
}

// Whether the player still has the offered items: neither swapped nor stripped nor used up since they were shown. A
// player on the way to another map has none here any more: the character is being moved there.
bool PlayerCharacterDealingComponent::HasWhatItOffers() const {
  const CharacterItemList& items = Entity()->NonEquipItems();
  return !Entity()->IsWarping() && dealingGold_ <= Entity()->Gold() &&
         std::ranges::all_of(dealingItems_, [&](const DealingCharacterItem& offer) {
           const CharacterItem& shown = *offer.characterItem;
           return IsEmptySlot(offer.characterItem) ||
                  (items.HasIndex(offer.nonEquipIndex) && items[offer.nonEquipIndex]->amount >= shown.amount &&
                   Fingerprint(*items[offer.nonEquipIndex]) == Fingerprint(shown));
         });
}

std::vector<CharacterItemPtr> PlayerCharacterDealingComponent::OfferedItems() const {
  std::vector<CharacterItemPtr> items;
  for (const DealingCharacterItem& offer : dealingItems_) items.push_back(offer.characterItem);
  return items;
}

// The last place first: what is taken whole may close its gap.
std::vector<CharacterItemPtr> PlayerCharacterDealingComponent::TakeOfferedItems() {
  std::ranges::sort(dealingItems_, std::greater(), &DealingCharacterItem::nonEquipIndex);
  std::vector<CharacterItemPtr> taken;
  for (const auto& [index, item] : dealingItems_)
    if (NotEmptySlot(item) && CharacterDataExtension::DecreaseItemsByIndex(*Entity(), index, item->amount))
      taken.push_back(item);
  return taken;
}

void PlayerCharacterDealingComponent::Exchange(Self& other) {
  BasePlayerCharacterEntity &mine = *Entity(), &his = *other.Entity();
  const auto toHim = TakeOfferedItems(), toMe = other.TakeOfferedItems();
  his.ReceiveItems(toHim);
  mine.ReceiveItems(toMe);

  // What one purse can't hold stays in the other.
  constexpr int64_t FULL_PURSE = std::numeric_limits<int32_t>::max();
  const int64_t due = int64_t{dealingGold_} - other.dealingGold_;
  const auto paid = static_cast<int32_t>(std::clamp(due, mine.Gold() - FULL_PURSE, FULL_PURSE - his.Gold()));
  mine.SetGold(mine.Gold() - paid);
  his.SetGold(his.Gold() + paid);
  OnOwnershipTransfer().Raise(mine, his);
  if (IServerGameMessageHandlers* messages = GameInstance::ServerGameMessageHandlers()) {
    messages->NotifyRewardGold(his.ConnectionId(), dealingGold_);
    messages->NotifyRewardGold(mine.ConnectionId(), other.dealingGold_);
  }
}

// ---------------------------------------------------------------- in its owner's program

void PlayerCharacterDealingComponent::TargetReceiveDealingRequest(uint32_t objectId) {
  if (BasePlayerCharacterEntity* other = FindPlayer(objectId)) onShowDealingRequestDialog.Raise(*other);
}
void PlayerCharacterDealingComponent::TargetAcceptedDealingRequest(uint32_t objectId) {
  if (!IsServer()) dealingItems_.clear();
  if (BasePlayerCharacterEntity* other = FindPlayer(objectId)) onShowDealingDialog.Raise(*other);
}
void PlayerCharacterDealingComponent::TargetUpdateDealingState(enum DealingState state) {
  if (!IsServer()) dealingState_ = state;
  onUpdateDealingState.Raise(state);
}
void PlayerCharacterDealingComponent::TargetUpdateDealingGold(int32_t gold) {
  if (!IsServer()) dealingGold_ = gold;
  onUpdateDealingGold.Raise(gold);
}
void PlayerCharacterDealingComponent::TargetUpdateDealingItems(const DealingCharacterItems& items) {
  if (!IsServer()) dealingItems_ = items;
  onUpdateDealingItems.Raise(items);
}

}  // namespace Kalvora
