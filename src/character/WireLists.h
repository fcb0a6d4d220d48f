// Lists of records on the wire, with a count of one or two bytes. What the count can't say stays behind, and the log
// says so: a reader never meets more entries than it was told.
#pragma once

#include "core/Names.h"
#include "engine/base/Log.h"

namespace Kalvora {

// How many to write.
template <class Count>
int WriteCount(ByteWriter& writer, size_t size, std::string_view what) {
  const auto count = engine::SaturateTo<Count>(static_cast<int64_t>(size));
  if (static_cast<size_t>(count) < size)
    engine::LogError("WireLists", engine::Str(size, " ", what, " are too many to send: only the first ", count, " go"));
  writer.Write(count);
  return count;
}
template <class Count>
int ReadCount(ByteReader& reader) {
  return reader.CheckCount(reader.Read<Count>());
}

// Reads a record's id. Every player who gets a guest's things keeps their ids, so a very long one is refused.
inline std::string ReadId(ByteReader& reader) {
  constexpr size_t MAX_ID_LENGTH = 100;
  std::string id = reader.ReadText();
  if (id.size() > MAX_ID_LENGTH) reader.Fail();
  return id;
}

template <class Count, class Record>
void WriteRecords(ByteWriter& writer, const RecordList<std::shared_ptr<Record>>& list, std::string_view what) {
  static const Record none{};
  const int count = WriteCount<Count>(writer, list.Items().size(), what);
  for (int i = 0; i < count; ++i) engine::WriteWire(writer, list[i] ? *list[i] : none);
}
template <class Count, class Record>
void ReadRecords(ByteReader& reader, RecordList<std::shared_ptr<Record>>& list) {
  for (int left = ReadCount<Count>(reader); left > 0 && !reader.Failed(); --left) {
    auto record = std::make_shared<Record>();
    engine::ReadWire(reader, *record);
    list.Add(std::move(record));
  }
}

}  // namespace Kalvora
