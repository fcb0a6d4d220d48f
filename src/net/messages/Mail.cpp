#include "net/messages/Mail.h"

#include "character/CharacterRecords.h"
#include "engine/base/Text.h"

namespace Kalvora {

using engine::ParseNumber;

// ---------------------------------------------------------------- currencies

std::string Mail::WriteCurrencies() const {
  std::string text;
  for (const CharacterCurrencyPtr& each : currencies) text += engine::Str(each->dataId, ":", each->amount, ";");
  return text;
}
bool Mail::ReadCurrencies(std::string_view text) {
  std::vector<CharacterCurrencyPtr> read;
  for (const std::string& piece : engine::Split(text, ';')) {
    const std::vector<std::string> parts = engine::Split(piece, ':');
    if (parts.size() != 2) continue;
    const auto dataId = ParseNumber<int32_t>(parts[0]), amount = ParseNumber<int32_t>(parts[1]);
    if (!dataId || !amount) return false;
    read.push_back(CharacterCurrency::Create(*dataId, *amount));
  }
  currencies = std::move(read);
  return true;
}

// ---------------------------------------------------------------- items

std::string Mail::WriteItems() const {
  std::string text;
  for (const CharacterItemPtr& item : items)
    text += engine::Format("{0}:{1}:{2}:{3:N2}:{4}:{5:N2}:{6}:{7}:{8};", item->dataId, item->amount, item->level,
                           item->durability, item->exp, item->lockRemainsDuration, item->expireTime, item->randomSeed,
                           item->WriteSockets('|'));
  return text;
}

static bool AreNumbers(std::string_view text, char separator) {
  return std::ranges::all_of(engine::Split(text, separator),
                             [](const std::string& piece) { return piece.empty() || ParseNumber<int32_t>(piece); });
}
bool Mail::ReadItems(std::string_view text) {
  std::vector<CharacterItemPtr> read;
  for (const std::string& piece : engine::Split(text, ';')) {
    std::vector<std::string> parts = engine::Split(piece, ':');
    const auto dataId = parts.empty() ? std::nullopt : ParseNumber<int32_t>(parts[0]);
    if (!dataId) continue;
    parts.resize(std::max<size_t>(parts.size(), 9));
    const auto number = [&]<class T>(size_t at, T otherwise) { return ParseNumber<T>(parts[at]).value_or(otherwise); };
    const CharacterItemPtr item = CharacterItem::Create(*dataId, number(2, int16_t{1}), number(1, int16_t{1}));
    item->durability = number(3, 0.0f);
    item->exp = number(4, int32_t{0});
    item->lockRemainsDuration = number(5, 0.0f);
    item->expireTime = number(6, int64_t{0});
    item->randomSeed = number(7, int16_t{0});
    if (!AreNumbers(parts[8], '|')) return false;
    item->ReadSockets(parts[8], '|');
    read.push_back(item);
  }
  items = std::move(read);
  return true;
}

// ---------------------------------------------------------------- on the wire
//
//   id, eventId, senderId, senderName, receiverId, title, content texts; gold, cash int32; currencies, items texts; then
//   three times a bool and a packed long: read, claimed, deleted, and when; sentTimestamp packed long

void Mail::Serialize(ByteWriter& writer) const {
  for (const std::string* text : {&id, &eventId, &senderId, &senderName, &receiverId, &title, &content})
    writer.Write(*text);
  writer.Write(gold);
  writer.Write(cash);
  writer.Write(WriteCurrencies());
  writer.Write(WriteItems());
  writer.Write(isRead);
  writer.WritePackedLong(readTimestamp);
  writer.Write(isClaim);
  writer.WritePackedLong(claimTimestamp);
  writer.Write(isDelete);
  writer.WritePackedLong(deleteTimestamp);
  writer.WritePackedLong(sentTimestamp);
}
void Mail::Deserialize(ByteReader& reader) {
  for (std::string* text : {&id, &eventId, &senderId, &senderName, &receiverId, &title, &content})
    *text = reader.ReadText();
  gold = reader.Read<int32_t>();
  cash = reader.Read<int32_t>();
  if (!ReadCurrencies(reader.ReadText()) || !ReadItems(reader.ReadText())) return reader.Fail();
  isRead = reader.Read<bool>();
  readTimestamp = reader.ReadPackedLong();
  isClaim = reader.Read<bool>();
  claimTimestamp = reader.ReadPackedLong();
  isDelete = reader.Read<bool>();
  deleteTimestamp = reader.ReadPackedLong();
  sentTimestamp = reader.ReadPackedLong();
}

// id, senderName, title texts; isRead, isClaim bools; sentTimestamp packed long
void MailListEntry::Serialize(ByteWriter& writer) const {
  for (const std::string* text : {&id, &senderName, &title}) writer.Write(*text);
  writer.Write(isRead);
  writer.Write(isClaim);
  writer.WritePackedLong(sentTimestamp);
}
void MailListEntry::Deserialize(ByteReader& reader) {
  for (std::string* text : {&id, &senderName, &title}) *text = reader.ReadText();
  isRead = reader.Read<bool>();
  isClaim = reader.Read<bool>();
  sentTimestamp = reader.ReadPackedLong();
}

}  // namespace Kalvora
