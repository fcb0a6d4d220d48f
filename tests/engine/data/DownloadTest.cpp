#include "engine/data/Download.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "tests/kit/Speed.h"
#include "tests/kit/TinyServer.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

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
  struct Case {
    std::string address;
    DownloadResult result;
    int code;
    std::string body;
  };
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
    if (c.address.ends_with("/cut")) EXPECT_FLOAT_EQ(download->Progress(), 5.0f / 7) << "the bar moves meanwhile";
  }
  std::vector<std::shared_ptr<Download>> many;  // most of them wait for their turn
  for (int i = 0; i < 30; ++i) many.push_back(Download::Start(server.root + "/file"));
  for (const auto& download : many) {
    WaitFor(*download);
    EXPECT_EQ(download->Result(), Success);
  }
}

TEST(Download, EndsAtOnceWhenDropped) {
  const TinyServer server({});
  const auto secondsToDrop = [&] {
    std::vector<std::shared_ptr<Download>> downloads;
    for (int i = 0; i < 12; ++i)
      downloads.push_back(Download::Start(server.root + "/silence"));  // some of them wait for their turn
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(downloads[0]->Result(), DownloadResult::InProgress);
    const double start = Seconds();
    downloads.clear();
    return Seconds() - start;
  };
  EXPECT_TRUE(StaysBelow(0.9, secondsToDrop));
}

}  // namespace
}  // namespace engine
