#include "engine/data/Download.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <span>
#include <thread>

namespace engine {
namespace {

constexpr int AT_THE_SAME_TIME = 8;  // further ones wait for their turn
constexpr long CONNECT_TIMEOUT_MS = 15'000;
constexpr long SILENCE_TIMEOUT_SECONDS = 30;  // a large file may take long, but not without a byte coming in
constexpr long MAX_REDIRECTS = 10;

// How many downloads may run now, over the whole process: a page of pictures must not open a hundred connections.
class Turns {
 public:
  bool Take(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    if (!free_.wait(lock, stop, [this] { return left_ > 0; })) return false;
    --left_;
    return true;
  }
  void GiveBack() {
    const std::lock_guard lock(mutex_);
    ++left_;
    free_.notify_one();
  }

 private:
  std::mutex mutex_;
  std::condition_variable_any free_;
  int left_ = AT_THE_SAME_TIME;
};

Turns& TheTurns() {
  static Turns turns;
  return turns;
}

class CurlDownload final : public Download {
 public:
  CurlDownload(std::string address, size_t maxBytes) : address_(std::move(address)), maxBytes_(maxBytes) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = ready == CURLE_OK ? curl_multi_init() : nullptr;
    easy_ = curl_easy_init();
    thread_ = std::jthread([this](const std::stop_token& stop) { Run(stop); });
  }
  ~CurlDownload() override {
    thread_.request_stop();
    curl_multi_wakeup(multi_);  // it may be waiting for the other side
    thread_.join();
    curl_easy_cleanup(easy_);
    curl_multi_cleanup(multi_);
  }

  DownloadResult Result() const override { return result_.load(std::memory_order_acquire); }
  float Progress() const override {
    if (Result() == DownloadResult::Success) return 1;
    const auto expected = static_cast<double>(expectedBytes_);
    return expected > 0 ? static_cast<float>(std::min(1.0, static_cast<double>(receivedBytes_) / expected)) : 0;
  }
  uint64_t DownloadedBytes() const override { return receivedBytes_; }
  int ResponseCode() const override { return responseCode_; }
  const std::string& Error() const override { return Result() == DownloadResult::InProgress ? noError_ : error_; }
  const std::vector<uint8_t>& Body() const override { return Result() == DownloadResult::InProgress ? noBody_ : body_; }

 private:
  void Run(const std::stop_token& stop) {
    if (!TheTurns().Take(stop)) return;
    const CURLcode code = Transfer(stop);
    TheTurns().GiveBack();
    result_.store(Judge(code), std::memory_order_release);
  }

  CURLcode Transfer(const std::stop_token& stop) {
    if (!multi_ || !easy_) return CURLE_FAILED_INIT;
    curl_easy_setopt(easy_, CURLOPT_URL, address_.c_str());
    curl_easy_setopt(easy_, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy_, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy_, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy_, CURLOPT_MAXREDIRS, MAX_REDIRECTS);
    curl_easy_setopt(easy_, CURLOPT_CONNECTTIMEOUT_MS, CONNECT_TIMEOUT_MS);
    curl_easy_setopt(easy_, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy_, CURLOPT_LOW_SPEED_TIME, SILENCE_TIMEOUT_SECONDS);
    curl_easy_setopt(easy_, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy_, CURLOPT_QUICK_EXIT, 1L);  // giving up does not wait for a slow name server
    curl_easy_setopt(easy_, CURLOPT_ERRORBUFFER, reason_);
    curl_easy_setopt(easy_, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy_, CURLOPT_WRITEFUNCTION, &CurlDownload::OnBytes);

    curl_multi_add_handle(multi_, easy_);
    CURLcode code = CURLE_ABORTED_BY_CALLBACK;
    for (int running = 1; !stop.stop_requested();) {
      if (curl_multi_perform(multi_, &running) != CURLM_OK) break;
      if (running == 0) {
        int left = 0;
        if (const CURLMsg* message = curl_multi_info_read(multi_, &left)) code = message->data.result;
        break;
      }
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
    curl_multi_remove_handle(multi_, easy_);
    return code;
  }

  static size_t OnBytes(char* data, size_t, size_t count, void* self) {
    return static_cast<CurlDownload*>(self)->Receive({reinterpret_cast<const uint8_t*>(data), count});
  }
  size_t Receive(std::span<const uint8_t> bytes) {
    if (body_.empty()) {
      curl_off_t expected = 0;
      curl_easy_getinfo(easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
      expectedBytes_ = std::max<curl_off_t>(expected, 0);
      NoteResponseCode();
    }
    if (expectedBytes_ > maxBytes_ || bytes.size() > maxBytes_ - body_.size()) {
      isTooLarge_ = true;
      return 0;  // ends the transfer
    }
    body_.insert(body_.end(), bytes.begin(), bytes.end());
    receivedBytes_ = body_.size();
    return bytes.size();
  }
  void NoteResponseCode() {
    long code = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &code);
    responseCode_ = static_cast<int>(code);
  }

  DownloadResult Judge(CURLcode code) {
    NoteResponseCode();
    if (isTooLarge_) {
      error_ = "the answer is larger than " + std::to_string(maxBytes_) + " bytes";
      return DownloadResult::DataProcessingError;
    }
    if (code != CURLE_OK) {
      error_ = *reason_ ? reason_ : curl_easy_strerror(code);
      // The server answered, but with a way on that is not taken.
      const bool isBadRedirect =
          code == CURLE_TOO_MANY_REDIRECTS ||
          (responseCode_ != 0 && (code == CURLE_UNSUPPORTED_PROTOCOL || code == CURLE_URL_MALFORMAT));
      return isBadRedirect ? DownloadResult::ProtocolError : DownloadResult::ConnectionError;
    }
    if (responseCode_ < 200 || responseCode_ > 299) {
      error_ = "the server answered " + std::to_string(responseCode_);
      return DownloadResult::ProtocolError;
    }
    return DownloadResult::Success;
  }

  const std::string address_;
  const size_t maxBytes_;
  std::atomic<DownloadResult> result_ = DownloadResult::InProgress;
  std::atomic<uint64_t> receivedBytes_ = 0, expectedBytes_ = 0;
  std::atomic<int> responseCode_ = 0;
  std::vector<uint8_t> body_;  // the thread's own until there is a result, like the error
  std::string error_;
  bool isTooLarge_ = false;
  const std::vector<uint8_t> noBody_;
  const std::string noError_;
  char reason_[CURL_ERROR_SIZE] = {};
  CURLM* multi_ = nullptr;
  CURL* easy_ = nullptr;
  std::jthread thread_;  // last: it uses all of the above
};

}  // namespace

std::shared_ptr<Download> Download::Start(std::string address, size_t maxBytes) {
  return std::make_shared<CurlDownload>(std::move(address), maxBytes);
}

}  // namespace engine
