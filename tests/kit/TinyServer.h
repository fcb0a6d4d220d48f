// A web server for tests, on this machine.
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <string>
#include <thread>
#include <vector>

// Answers each path with fixed bytes and hangs up. An unknown path gets no answer, and its connection stays open.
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
