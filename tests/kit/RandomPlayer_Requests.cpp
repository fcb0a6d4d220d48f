/*
 * Chooses the next request of a random test player, fills in its fields and sends it. Ask takes
 * either a request that suits the player's present state, found by WhatFits, or any at all, and
 * AskOneOf finds the typed constant for it. The template Ask then weighs the gang's earlier
 * results, starts from random fields or from a request that worked, and usually lets MakeSense put
 * in plausible values. Learn waits for the answer and keeps what succeeded, with ids that later
 * requests draw on. The results stand in gang_.deeds_, so what is sent now shapes later choices.
 */
#include "tests/kit/RandomPlayer.h"

#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/OddValues.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using engine::Str;
using Consts = GameNetworkingConsts;

namespace {

const std::set<uint32_t> EARNING_REQUESTS{Consts::CASH_SHOP_BUY.id, Consts::DISMANTLE_ITEM.id,
                                          Consts::DISMANTLE_ITEMS.id, Consts::SELL_ITEM.id, Consts::SELL_ITEMS.id};

// The request's name and number: "CreateParty 117".
template <class Asked, class Answered>
std::string NameOf(const engine::Request<Asked, Answered>& request) {
  // The name is taken from the type of the answer, so two requests that share an answer type are
  // told apart by the id at the end.
  std::string_view name = engine::detail::TypeName<Answered>();
  if (name.starts_with("Response")) name.remove_prefix(std::string_view("Response").size());
  if (name.ends_with("Message")) name.remove_suffix(std::string_view("Message").size());
  return Str(name, ' ', request.id);
}
template <class Asked, class... Records>
constexpr bool IS = (std::same_as<Asked, Records> || ...);

}  // namespace

void RandomPlayer::Ask() {
  const std::vector<uint32_t> fitting = WhatFits();
  // The empty list is tested first, so AnyOf has something to draw from. Then, as in half of the
  // other cases, 0 asks for any request.
  AskOneOf(REQUESTS, Manager().client, fitting.empty() || OneIn(2) ? 0 : AnyOf(fitting));
}
void RandomPlayer::AskLobby(engine::NetworkLink& lobby) { AskOneOf(LOBBY_REQUESTS, lobby); }

// The requests that an honest program would offer its player now.
std::vector<uint32_t> RandomPlayer::WhatFits() const {
  std::vector<uint32_t> fitting;
  const auto when = [&](bool isSo, const auto&... requests) {
    if (isSo) (fitting.push_back(requests.id), ...);
  };
  const BasePlayerCharacterEntity* me = Me();
  if (!me) return fitting;
  if (me->IsDead()) return {Consts::RESPAWN.id};
  when(me->StatPoint() >= 1, Consts::INCREASE_ATTRIBUTE_AMOUNT);
  // MakeSense takes the skill to raise from skills_; with an empty list it could not choose one.
  when(me->SkillPoint() >= 1 && !skills_.empty(), Consts::INCREASE_SKILL_LEVEL);
  when(isTalking_, Consts::SELL_ITEM, Consts::SELL_ITEMS);
  // One of the gang founds parties and guilds, the others join.
  const bool isFounder = friends_.empty() || me->Id() < std::ranges::min(friends_);
  if (const auto party = GameInstance::JoinedParty(); !party) {
    when(isFounder, Consts::CREATE_PARTY);
    when(!parties_.empty(), Consts::ACCEPT_PARTY_INVITATION);
  } else if (party->IsLeader(me->Id())) {
    when(!friends_.empty(), Consts::SEND_PARTY_INVITATION);
    when(party->CountMember() > 1, Consts::CHANGE_PARTY_LEADER, Consts::KICK_MEMBER_FROM_PARTY);
    // A lone leader who is not the founder leaves, so that JoinedParty is empty again and an
    // invitation can fit.
    when(party->CountMember() == 1 && !isFounder, Consts::LEAVE_PARTY);
  }
  if (const auto guild = GameInstance::JoinedGuild(); !guild) {
    when(isFounder, Consts::CREATE_GUILD);
    when(!friendsGuilds_.empty(), Consts::SEND_GUILD_REQUEST);
    when(!guilds_.empty(), Consts::ACCEPT_GUILD_INVITATION);
  } else if (guild->IsLeader(me->Id())) {
    when(!friends_.empty(), Consts::SEND_GUILD_INVITATION, Consts::GET_GUILD_REQUESTS);
    when(!applicants_.empty(), Consts::ACCEPT_GUILD_REQUEST);
    when(guild->CountMember() > 1, Consts::CHANGE_GUILD_LEADER, Consts::KICK_MEMBER_FROM_GUILD,
         Consts::CHANGE_MEMBER_GUILD_ROLE);
    when(guild->CountMember() == 1 && !isFounder, Consts::LEAVE_GUILD);
    when(guild->skillPoint > 0, Consts::INCREASE_GUILD_SKILL_LEVEL);
  }
  return fitting;
}

// Sends the request with the id `fittingId`, or any if that is 0.
template <class Requests>
void RandomPlayer::AskOneOf(const Requests& requests, engine::NetworkLink& link, uint32_t fittingId) {
  requests([&](const auto&... each) {
    constexpr int COUNT = sizeof...(each);
    // Half the picks are even over the whole list, the others fall on six neighbours from the
    // gang's topic onward, wrapping at the end: with 40 requests and topic_ at 38, a draw of 4
    // gives 42 % 40 = 2.
    const int wanted = OneIn(2) ? Any(0, COUNT - 1) : (gang_.topic_ + Any(0, 5)) % COUNT;
    int at = 0;
    // The comma fold below runs from left to right, so at is the position of the request being
    // tested. It counts only when no id is given; an id that is not in the list sends nothing.
    const auto isWanted = [&](uint32_t id) { return fittingId ? id == fittingId : at++ == wanted; };
    ((isWanted(each.id) ? Ask(link, each, fittingId != 0) : void()), ...);
  });
}

template <class Asked, class Answered>
void RandomPlayer::Ask(engine::NetworkLink& link, const engine::Request<Asked, Answered>& request, bool fits) {
  if constexpr (requires(Asked asked) { asked.password; }) return;  // hashed in a thread: would make each run differ
  if (!gang_.mayEarn && EARNING_REQUESTS.contains(request.id)) return;
  const std::string name = NameOf(request);
  const Gang::Deed& earlier = gang_.deeds_[name];
  // With 11 successes a request is easy at 21 tries, as 22 > 21, but not at 22.
  const bool isEasy = earlier.done > 10 && 2 * earlier.done > earlier.tried;  // leave the tries to others
  // Fewer than one success in twenty after more than 50 tries: at 51 tries, 2 successes make it
  // vain (40 < 51) and 3 do not (60).
  const bool isVain = earlier.tried > 50 && 20 * earlier.done < earlier.tried;
  // A fitting request is sent even if easy, but is held back if vain. One in six of those held
  // back goes on all the same, so the figures can still change.
  if (((!fits && (isEasy || IsEnding(name))) || isVain) && !OneIn(6)) return;
  if (!MayAsk(name)) return;

  Asked asked{};
  const bool isKnown = !earlier.known.empty() && !OneIn(3);
  if (isKnown) {
    const std::vector<uint8_t> bytes = AnyOf(earlier.known);
    engine::ByteReader reader(bytes);
    engine::ReadWire(reader, asked);
  }
  ForEachField(asked, [&](auto& field) {
    using Field = std::remove_cvref_t<decltype(field)>;
    // A request that starts from a known one keeps about three fields in four, a new one has every
    // field drawn afresh.
    if (isKnown && !OneIn(4)) return;
    if constexpr (std::same_as<Field, std::string>) field = AnyText();
    else if constexpr (std::same_as<Field, std::vector<int16_t>>) {
      // A known request may have left numbers here; without this they would stay in front of the
      // new ones.
      field.clear();
      for (int count = Any(0, 6); count > 0; --count) field.push_back(static_cast<int16_t>(AnyNumber(2)));
    } else Everywhere::Set(field, AnyNumber(sizeof field));
  });
  if (!OneIn(4)) MakeSense(asked);
  // An invitation is struck off when it is answered, whatever the server says, so that WhatFits
  // does not go on offering it.
  if constexpr (IS<Asked, RequestAcceptPartyInvitationMessage>) std::erase(parties_, asked.partyId);
  if constexpr (IS<Asked, RequestAcceptGuildInvitationMessage>) std::erase(guilds_, asked.guildId);
  // Written after MakeSense, so these are the bytes of the request as sent, in the form that
  // ReadWire takes when a later Ask starts from them. Try sees them before Take hands them to
  // Learn.
  engine::ByteWriter writer;
  engine::WriteWire(writer, asked);
  Gang::Deed& deed = Try(name, writer.Bytes());
  Learn(link.Ask(engine::SERVER_CONNECTION, request, asked), deed, writer.Take()).Forget();
}

// Fills fields with values that fit the moment, the world and each other: a server's first check would refuse nearly
// everything else. Now and then one of them stays as it is.
template <class Asked>
void RandomPlayer::MakeSense(Asked& asked) {
  constexpr std::array<int16_t, 1> NOWHERE{-1};  // the server chooses a free place
  // An empty list leaves the field as Ask filled it, and is tested before AnyOf draws from it.
  const auto fit = [&](auto& field, const auto& values) {
    if (!std::empty(values) && !OneIn(8)) field = AnyOf(values);
  };
  // ---- things
  if constexpr (requires { asked.storageOwnerId; })
    if (!storages_.empty()) std::tie(asked.storageType, asked.storageOwnerId) = AnyOf(storages_);
  // Comes after the rule above and overrides it three times in four, so requests mostly concern
  // the storage that is open. Both rules set type and owner as a pair, so the two match.
  if constexpr (requires { asked.storageOwnerId; })
    if (const std::string& opened = GameInstance::OpenedStorageOwnerId(); !opened.empty() && !OneIn(4))
      asked.storageType = GameInstance::OpenedStorageType(), asked.storageOwnerId = opened;
  if constexpr (IS<Asked, RequestMoveItemToStorageMessage>) {
    asked.inventoryType = InventoryType::NonEquipItems;
    fit(asked.inventoryItemIndex, carried_), fit(asked.storageItemIndex, NOWHERE);
    fit(asked.inventoryItemAmount, std::array<int16_t, 1>{1});
  }
  if constexpr (IS<Asked, RequestMoveItemFromStorageMessage>) {
    asked.inventoryType = InventoryType::NonEquipItems;
    fit(asked.inventoryItemIndex, NOWHERE), fit(asked.storageItemAmount, std::array<int16_t, 1>{1});
  }
  if constexpr (IS<Asked, RequestEquipWeaponMessage, RequestEquipArmorMessage>) fit(asked.nonEquipIndex, equipment_);
  if constexpr (IS<Asked, RequestEquipWeaponMessage, RequestUnEquipWeaponMessage>)
    fit(asked.equipWeaponSet, std::array<uint8_t, 1>{0});
  // The same field as above in the other direction: here it is the place where the item goes, not
  // the one it comes from.
  if constexpr (IS<Asked, RequestUnEquipWeaponMessage, RequestUnEquipArmorMessage>) fit(asked.nonEquipIndex, NOWHERE);
  if constexpr (requires { asked.equipSlotIndex; }) asked.equipSlotIndex = 0;
  if constexpr (requires { asked.index, asked.amount; }) fit(asked.index, carried_), asked.amount = 1;
  if constexpr (requires { asked.selectedIndexes; }) asked.selectedIndexes = {AnyOf(carried_), AnyOf(equipment_)};
  // This comes after the rule for index and amount, so a request with all three fields mostly ends
  // up with an index from equipment_.
  if constexpr (requires { asked.inventoryType, asked.index; }) {
    fit(asked.index, equipment_);
    fit(asked.inventoryType, std::array{InventoryType::NonEquipItems, InventoryType::EquipWeaponRight});
  }
  if constexpr (requires { asked.socketIndex; }) asked.socketIndex = static_cast<int16_t>(Any(-1, 1));
  if constexpr (requires { asked.enhancerId; }) fit(asked.enhancerId, gems_);
  if constexpr (requires { asked.gold; }) asked.gold = Any(0, 20);
  // ---- what the game offers
  if constexpr (IS<Asked, RequestCashShopBuyMessage>) {
    fit(asked.dataId, IdsOf(GameInstance::CashShopItems()));
    asked.currencyType = static_cast<CashShopItemCurrencyType>(Any(0, 1)), asked.amount = 1;
  }
  if constexpr (IS<Asked, RequestIncreaseAttributeAmountMessage>) fit(asked.dataId, IdsOf(GameInstance::Attributes()));
  if constexpr (IS<Asked, RequestIncreaseSkillLevelMessage>) fit(asked.dataId, skills_);
  if constexpr (IS<Asked, RequestIncreaseGuildSkillLevelMessage>) fit(asked.dataId, IdsOf(GameInstance::GuildSkills()));
  // ---- people
  if constexpr (IS<Asked, RequestCreateGuildMessage>) asked.guildName = Str("Gang ", Any(1, 999));
  if constexpr (requires { asked.partyId; }) fit(asked.partyId, parties_);
  if constexpr (requires { asked.guildId; })
    fit(asked.guildId, IS<Asked, RequestSendGuildRequestMessage> ? friendsGuilds_ : guilds_);
  if constexpr (requires { asked.memberId; })
    fit(asked.memberId,
        IS<Asked, RequestChangePartyLeaderMessage, RequestKickMemberFromPartyMessage> ? partyMembers_ : guildMembers_);
  if constexpr (requires { asked.inviteeId; }) fit(asked.inviteeId, friends_);
  // Guild applicants and would-be friends come under the same field name, so the request type
  // picks the list. Learn adds to both lists.
  if constexpr (requires { asked.requesterId; })
    fit(asked.requesterId,
        IS<Asked, RequestAcceptGuildRequestMessage, RequestDeclineGuildRequestMessage> ? applicants_ : suitors_);
  if constexpr (requires { asked.requesteeId; }) fit(asked.requesteeId, friends_);
  if constexpr (requires { asked.friendId; }) fit(asked.friendId, ids_);
  if constexpr (requires { asked.receiverName; })
    fit(asked.receiverName, std::vector(gang_.names_.begin(), gang_.names_.end()));
  if constexpr (IS<Asked, RequestReadMailMessage, RequestClaimMailItemsMessage, RequestDeleteMailMessage>)
    fit(asked.id, letters_);
  // ---- in the lobby
  if constexpr (requires { asked.characterId; }) fit(asked.characterId, heroes_);
  if constexpr (IS<Asked, MMO::RequestCreateCharacterMessage>) {
    asked.characterName = Str("Rogue ", Any(1, 9999));
    fit(asked.entityId, IdsOf(GameInstance::PlayerCharacterEntities()));
    fit(asked.dataId, IdsOf(GameInstance::PlayerCharacters()));
  }
}

// Remembers a request that worked, and the ids in its answer.
template <class Answer>
engine::Task<> RandomPlayer::Learn(engine::Task<Answer> asking, Gang::Deed& deed, std::vector<uint8_t> asked) {
  // The caller may have returned when this resumes: asked is held by value for that reason, and
  // deed must stay in place until the answer comes.
  const Answer answer = co_await asking;
  if (answer.code != engine::AckCode::Success) {
    if constexpr (requires { answer.response.message; })
      ++deed.refusals[std::string(engine::EnumName(answer.response.message))];
    co_return;
  }
  constexpr size_t MAX_KNOWN = 20;
  // The first 20 successes are kept. After that every tenth replaces a random one; done is still
  // the count before this success, so it happens at 20, 30, 40.
  if (deed.known.size() < MAX_KNOWN) deed.known.push_back(std::move(asked));
  else if (deed.done % 10 == 0) deed.known[static_cast<size_t>(Any(0, MAX_KNOWN - 1))] = std::move(asked);
  ++deed.done;
  const auto remember = [](std::vector<std::string>& ids, const auto& list) {
    for (const auto& each : list)
      if constexpr (requires { each->Id(); }) Remember(ids, each->Id());
      else Remember(ids, each.id);
  };
  const auto& told = answer.response;
  // MakeSense draws on these lists later: letters_ for mail, applicants_ and suitors_ for
  // requesterId, heroes_ for characterId.
  if constexpr (requires { told.mails; }) remember(letters_, told.mails);
  if constexpr (requires { told.guildRequests; }) remember(applicants_, told.guildRequests);
  if constexpr (requires { told.friendRequests; }) remember(suitors_, told.friendRequests);
  if constexpr (IS<std::remove_cvref_t<decltype(told)>, MMO::ResponseCharactersMessage>)
    remember(heroes_, told.characters);
}
