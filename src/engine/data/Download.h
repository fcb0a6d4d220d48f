// Fetching over HTTP without holding up the frame: each download runs in a thread of its own and is asked for its
// state.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

enum class DownloadResult : uint8_t { InProgress, Success, ConnectionError, ProtocolError, DataProcessingError };

class Download {
 public:
  // http and https only. Certificates are checked. A body above the limit ends it with a DataProcessingError.
  static std::shared_ptr<Download> Start(std::string address, size_t maxBytes = 512u << 20);
  virtual ~Download() = default;  // gives up a download still under way

  virtual DownloadResult Result() const = 0;
  virtual float Progress() const = 0;  // 0..1
  virtual uint64_t DownloadedBytes() const = 0;
  virtual int ResponseCode() const = 0;                  // 0 before an answer
  virtual const std::string& Error() const = 0;          // empty unless it failed; only once it has ended
  virtual const std::vector<uint8_t>& Body() const = 0;  // complete once Result is Success
};

}  // namespace engine
