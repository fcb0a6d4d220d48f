// How StreamTransport cuts a stream of bytes into frames.
//
//   frame   length:4 (of the rest)   kind:1   ...
//           kind 0..5    a message on that channel
//                HELLO   "KLVR" version:1       a client's first frame; a client that begins otherwise is hung up on
//                WELCOME                        the server's answer
//                FAREWELL reason:1, extra data  the last frame
//                PING, PONG time:4              sent back as it came
#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace engine {

enum FrameKind : uint8_t { HELLO = 16, WELCOME, FAREWELL, PING, PONG };
inline constexpr uint8_t HELLO_BYTES[] = {'K', 'L', 'V', 'R', 1};

inline void AppendFrame(std::vector<uint8_t>& stream, uint8_t kind, std::span<const uint8_t> bytes) {
  const auto length = static_cast<uint32_t>(bytes.size() + 1);
  const size_t at = stream.size();
  stream.resize(at + sizeof length + length);
  std::memcpy(stream.data() + at, &length, sizeof length);
  stream[at + sizeof length] = kind;
  if (!bytes.empty()) std::memcpy(stream.data() + at + sizeof length + 1, bytes.data(), bytes.size());
}

class FrameReader {
 public:
  using Chunk = std::shared_ptr<const std::vector<uint8_t>>;  // bytes as they came, shared by the frames within
  using Handler = std::function<bool(uint8_t kind, std::span<const uint8_t> bytes, const Chunk& chunk)>;

  void Add(std::span<const uint8_t> bytes) { received_.insert(received_.end(), bytes.begin(), bytes.end()); }

  // Hands over the frames that are complete, as long as the handler wants more. False when a length is nonsense: none
  // at all, or beyond the longest. Memory grows with what has come, never with what a length promises.
  bool Take(size_t longest, const Handler& handler) {
    size_t complete = 0;
    for (size_t length; ReadLength(received_, complete, length); complete += LENGTH_BYTES + length) {
      if (length == 0 || length > longest) return false;
      if (received_.size() - complete - LENGTH_BYTES < length) break;
    }
    if (complete == 0) return true;
    std::vector<uint8_t> rest(received_.begin() + static_cast<ptrdiff_t>(complete), received_.end());
    const auto chunk = std::make_shared<const std::vector<uint8_t>>(std::exchange(received_, std::move(rest)));
    size_t length = 0;
    for (size_t at = 0; at < complete; at += length) {
      ReadLength(*chunk, at, length);
      at += LENGTH_BYTES;
      if (!handler((*chunk)[at], std::span(*chunk).subspan(at + 1, length - 1), chunk)) break;
    }
    return true;
  }

 private:
  static constexpr size_t LENGTH_BYTES = sizeof(uint32_t);
  static bool ReadLength(const std::vector<uint8_t>& bytes, size_t at, size_t& length) {
    uint32_t value;
    if (bytes.size() - at < sizeof value) return false;
    std::memcpy(&value, bytes.data() + at, sizeof value);
    length = value;
    return true;
  }

  std::vector<uint8_t> received_;
};

}  // namespace engine
