// What travels between programs besides the world itself: messages, and requests with their answers.
//
//   inline constexpr Message<ChatMessage> CHAT{102};                              reliable, in order, channel 0
//   inline constexpr Request<RequestLogin, ResponseLogin> LOGIN{2};
//   inline constexpr MessageType SYNC_TRANSFORM{167, Delivery::Unreliable, 2};
//
// Sender and handler of a Message or a Request take its records from there. A MessageType alone carries whatever
// its sender writes: a record (data/Wire.h says how it travels) or what a function writes.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "engine/data/Bytes.h"
#include "engine/data/Wire.h"
#include "engine/net/transports/Transport.h"
#include "engine/object/Object.h"

namespace engine {

// How one kind of message travels. An id alone means reliable, in order, on channel 0.
struct MessageType {
  constexpr MessageType(uint16_t id, Delivery delivery = Delivery::ReliableOrdered, int channel = 0)  // NOLINT
      : id(id), delivery(delivery), channel(static_cast<uint8_t>(channel)) {}
  uint16_t id;
  Delivery delivery;
  uint8_t channel;
};

// One that always carries the same kind of record.
template <class Record>
struct Message {
  constexpr Message(uint16_t id, Delivery delivery = Delivery::ReliableOrdered, int channel = 0)  // NOLINT
      : type(id, delivery, channel) {}
  MessageType type;
};

// What is asked under an id, and what is answered.
template <class Asked, class Answered>
struct Request {
  uint32_t id;
};

// A message or request without content.
struct EmptyMessage {
  auto WireFields() { return std::tie(); }
};

// Reads bytes that it keeps alive itself, so that a handler may wait before it goes on reading.
class OwnedReader : public ByteReader {
 public:
  OwnedReader() : ByteReader({}) {}
  explicit OwnedReader(std::span<const uint8_t> bytes)
      : OwnedReader(std::make_shared<std::vector<uint8_t>>(bytes.begin(), bytes.end())) {}

 private:
  explicit OwnedReader(std::shared_ptr<std::vector<uint8_t>> bytes) : ByteReader(*bytes), bytes_(std::move(bytes)) {}
  std::shared_ptr<std::vector<uint8_t>> bytes_;
};

// What a message's handler gets. The bytes are gone when it returns.
struct MessageHandlerData {
  // The sender: at a client always the server. NO_CONNECTION when the program itself hands it in.
  ConnectionId connection;
  uint16_t messageId;
  ByteReader& reader;
};

// ---------------------------------------------------------------- requests

// How a request ended.
enum class AckCode : uint8_t {
  Success,
  Timeout,        // no answer came in time, or the connection was lost
  Error,          // refused; the response says why
  Unimplemented,  // the other side has no handler for it
};

// What a request's handler gets beside the record. Both may be kept while it waits.
struct RequestHandlerData {
  ConnectionId connection;
  uint16_t requestId;
  mutable OwnedReader reader;  // what the sender appended to the record
};

// What the asking side gets beside the code and the record.
struct ResponseHandlerData {
  ConnectionId connection = NO_CONNECTION;
  uint16_t requestId = 0;
  mutable OwnedReader reader;  // what the other side appended to the record
};

// What is called when a request has ended: a function, or {owner, &Owner::Method}, which is not called once its owner
// is gone.
template <class Response>
class ResponseCallback {
 public:
  using Function = std::function<void(const ResponseHandlerData&, AckCode, const Response&)>;
  ResponseCallback() = default;
  ResponseCallback(std::nullptr_t) {}  // NOLINT
  template <class F>
    requires std::constructible_from<Function, F>
  ResponseCallback(F function) : function_(std::move(function)) {}  // NOLINT
  template <class T, class Method>
  ResponseCallback(T* owner, Method method)
      : function_(
            [owner = Ref<T>(owner), method](const ResponseHandlerData& data, AckCode code, const Response& response) {
              if (owner) (void)(owner.Get()->*method)(data, code, response);
            }) {}
  explicit operator bool() const { return function_ != nullptr; }
  void operator()(const ResponseHandlerData& data, AckCode code, const Response& response) const {
    if (function_) function_(data, code, response);
  }

 private:
  Function function_;
};

// The same to wait for: const auto answer = co_await link.Ask<ResponseLogin>(...);
template <class Response>
struct Answer {
  AckCode code = AckCode::Timeout;
  Response response{};
  ResponseHandlerData data;
};

using PayloadWriter = std::function<void(ByteWriter&)>;

struct RequestOptions {
  int timeoutMs = 30'000;
  PayloadWriter extra;  // appends more behind the record
};

class NetworkLink;

// Answers one request: result(AckCode::Success, response). The first call counts, now or after any wait. Without one,
// the other side's request ends with Timeout.
class RequestReply {
 public:
  RequestReply() = default;
  RequestReply(NetworkLink& link, ConnectionId connection, uint32_t serial);
  void Send(AckCode code, const PayloadWriter& write) const;

 private:
  struct State;
  std::shared_ptr<State> state_;
};

template <class Response>
class RequestResult {
 public:
  RequestResult() = default;
  explicit RequestResult(RequestReply reply) : reply_(std::move(reply)) {}
  void operator()(AckCode code, const Response& response = {}, const PayloadWriter& extra = {}) const {
    reply_.Send(code, [&](ByteWriter& writer) {
      WriteWire(writer, response);
      if (extra) extra(writer);
    });
  }

 private:
  RequestReply reply_;
};

// Writes a payload, whichever of its two forms it has.
template <class Payload>
void WritePayload(ByteWriter& writer, const Payload& payload) {
  if constexpr (std::invocable<const Payload&, ByteWriter&>) payload(writer);
  else WriteWire(writer, payload);
}

}  // namespace engine
