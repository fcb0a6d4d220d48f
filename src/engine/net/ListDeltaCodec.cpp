#include "engine/net/ListDeltaCodec.h"

#include <algorithm>

namespace engine {

void ListDeltaCodec::Follow(ListOperation operation, int index) {
  if (operation == ListOperation::Clear) return entries_.clear();
  if (index < 0 || static_cast<size_t>(index) >= entries_.size()) return;
  if (operation == ListOperation::Add) entries_.resize(static_cast<size_t>(index));
  if (operation == ListOperation::Insert) entries_.emplace(entries_.begin() + index);
  if (operation == ListOperation::RemoveAt || operation == ListOperation::RemoveFirst ||
      operation == ListOperation::RemoveLast)
    entries_.erase(entries_.begin() + index);
}

void ListDeltaCodec::Learn(int index, std::span<const uint8_t> entry) {
  const auto place = static_cast<size_t>(index);
  if (place >= entries_.size()) entries_.resize(place + 1);
  entries_[place].assign(entry.begin(), entry.end());
}

void ListDeltaCodec::Shown(int index, std::span<const uint8_t> entry) {
  const auto place = static_cast<size_t>(index);
  if (place < entries_.size() && !std::ranges::equal(entries_[place], entry)) entries_[place].clear();
}

void ListDeltaCodec::WriteChange(ByteWriter& writer, int index, std::span<const uint8_t> entry) {
  const auto place = static_cast<size_t>(index);
  const std::span<const uint8_t> known = place < entries_.size() ? entries_[place] : std::span<const uint8_t>();
  const size_t shorter = std::min(known.size(), entry.size());
  size_t front = 0, end = 0;
  while (front < shorter && known[front] == entry[front]) ++front;
  while (front + end < shorter && known[known.size() - 1 - end] == entry[entry.size() - 1 - end]) ++end;
  writer.WritePackedUInt(static_cast<uint32_t>(front));
  writer.WritePackedUInt(static_cast<uint32_t>(end));
  writer.WriteBytes(entry.subspan(front, entry.size() - front - end));
  Learn(index, entry);
}

std::span<const uint8_t> ListDeltaCodec::ReadChange(ByteReader& reader, int index) {
  const size_t front = reader.ReadPackedUInt(), end = reader.ReadPackedUInt();
  const std::span<const uint8_t> between = reader.ReadBytes(reader.Left());
  const auto place = static_cast<size_t>(index);
  const std::vector<uint8_t> known = place < entries_.size() ? entries_[place] : std::vector<uint8_t>();
  if (reader.Failed() || front + end > known.size()) return reader.Fail(), std::span<const uint8_t>();
  std::vector<uint8_t> entry(known.begin(), known.begin() + static_cast<ptrdiff_t>(front));
  entry.insert(entry.end(), between.begin(), between.end());
  entry.insert(entry.end(), known.end() - static_cast<ptrdiff_t>(end), known.end());
  Learn(index, entry);
  return entries_[place];
}

}  // namespace engine
