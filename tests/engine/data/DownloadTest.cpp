#include "engine/data/Download.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <map>
#include <thread>

namespace engine {
namespace {

using namespace std::chrono_literals;

// Answers each path with fixed bytes and hangs up; a path it does not know gets no answer at all.
class TinyServer {
 public:
  explicit TinyServer(std::map<std::string, std::string> answers) : answers_(std::move(answers)) {
    setenv("no_proxy", "127.0.0.1", 1);
    socket_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(socket_, 8), 0);
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    root = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    thread_ = std::jthread([this] { Run(); });
  }
  ~TinyServer() {
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    close(socket_);
    for (int client : waiting_) close(client);
  }
  std::string root;

 private:
  void Run() {
    for (int client; (client = accept(socket_, nullptr, nullptr)) >= 0;) {
      std::string request;
      char bytes[1024];
      while (!request.contains("\r\n\r\n")) {
        const ssize_t count = read(client, bytes, sizeof bytes);
        if (count <= 0) break;
        request.append(bytes, static_cast<size_t>(count));
      }
      const size_t path = request.find(' ') + 1;
      const auto answer = answers_.find(request.substr(path, request.find(' ', path) - path));
      if (answer == answers_.end()) {
        waiting_.push_back(client);
        continue;
      }
      send(client, answer->second.data(), answer->second.size(), MSG_NOSIGNAL);
      close(client);
    }
  }
  std::map<std::string, std::string> answers_;
  std::vector<int> waiting_;
  int socket_;
  std::jthread thread_;
};

void WaitFor(const Download& download) {
  for (int i = 0; i < 1000 && download.Result() == DownloadResult::InProgress; ++i) std::this_thread::sleep_for(10ms);
}

TEST(Download, TellsItsEndsApart) {
  using enum DownloadResult;
  const TinyServer server({
      {"/file", "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello"},
      {"/empty", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"},
      {"/moved", "HTTP/1.1 302 Found\r\nLocation: /file\r\n\r\n"},
      {"/to-disk", "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\n\r\n"},
      {"/circle", "HTTP/1.1 302 Found\r\nLocation: /circle\r\n\r\n"},
      {"/broken", "HTTP/1.1 500 Broken\r\nContent-Length: 0\r\n\r\n"},
      {"/cut", "HTTP/1.1 200 OK\r\nContent-Length: 7\r\n\r\nhello"},
      {"/large", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n123456789"},
      {"/large-unsaid", "HTTP/1.1 200 OK\r\n\r\n123456789"},
  });
  struct Case { std::string address; DownloadResult result; int code; std::string body; };
  for (const Case& c : {
           Case{server.root + "/file", Success, 200, "hello"},
           {server.root + "/empty", Success, 200, ""},
           {server.root + "/moved", Success, 200, "hello"},
           {server.root + "/to-disk", ProtocolError, 302, ""},
           {server.root + "/circle", ProtocolError, 302, ""},
           {server.root + "/broken", ProtocolError, 500, ""},
           {server.root + "/cut", ConnectionError, 200, "hello"},
           {server.root + "/large", DataProcessingError, 200, ""},
           {server.root + "/large-unsaid", DataProcessingError, 200, ""},
           {"http://127.0.0.1:1/file", ConnectionError, 0, ""},
           {"file:///etc/hostname", ConnectionError, 0, ""},
           {"", ConnectionError, 0, ""},
       }) {
    const auto download = Download::Start(c.address, 8);
    WaitFor(*download);
    EXPECT_EQ(download->Result(), c.result) << c.address << ": " << download->Error();
    EXPECT_EQ(download->ResponseCode(), c.code) << c.address;
    EXPECT_EQ(std::string(download->Body().begin(), download->Body().end()), c.body) << c.address;
    EXPECT_EQ(download->Error().empty(), c.result == Success) << c.address;
    if (c.result == Success) EXPECT_EQ(download->Progress(), 1);
  }
}

TEST(Download, EndsAtOnceWhenDropped) {
  const TinyServer server({});
  const auto start = std::chrono::steady_clock::now();
  std::vector<std::shared_ptr<Download>> downloads;
  for (int i = 0; i < 12; ++i) downloads.push_back(Download::Start(server.root + "/silence"));  // some still wait their turn
  std::this_thread::sleep_for(50ms);
  EXPECT_EQ(downloads[0]->Result(), DownloadResult::InProgress);
  downloads.clear();
  EXPECT_LT(std::chrono::steady_clock::now() - start, 900ms);
}

}  // namespace
}  // namespace engine
