#include "engine/net/transports/DnsLookup.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <thread>

namespace engine {

void DnsLookup::Start(const std::string& host) {
  answer_ = std::make_shared<Answer>();
  boost::system::error_code notNumeric;
  const auto address = boost::asio::ip::make_address(host == "localhost" ? "127.0.0.1" : host, notNumeric);
  if (!notNumeric) {
    answer_->addresses.push_back(address.to_string());
    answer_->done = true;
    return;
  }
  std::thread([host, answer = answer_] {
    boost::asio::io_context context;
    boost::asio::ip::tcp::resolver resolver(context);
    boost::system::error_code unknown;
    for (const auto& entry : resolver.resolve(host, "", unknown))
      answer->addresses.push_back(entry.endpoint().address().to_string());
    answer->done = true;
  }).detach();
}

}  // namespace engine
