// One end of connections: a server with its clients, or a client with its server. Several live side by side, each with its
// own tables of messages and requests. Two programs that only talk, as servers among themselves do, need no more than this.
//
//   NetworkLink link;
//   link.OnMessage(CHAT.id, this, &Lobby::HandleChat);        void HandleChat(const MessageHandlerData&, const ChatMessage&)
//   link.OnRequest(2, this, &Lobby::HandleLogin);             void HandleLogin(const RequestHandlerData&, const RequestLogin&,
//                                                                              const RequestResult<ResponseLogin>&)
//   link.StartServer(MakeTcpTransport(), 6000, 100);
//   link.Send(connection, CHAT, ChatMessage{...});
//
//   const auto answer = co_await client.Ask<ResponseLogin>(SERVER_CONNECTION, 2, RequestLogin{...});
//   if (answer.code == AckCode::Success) ...
//
// Handlers run in the network stage of the frame. What is sent leaves at the end of the frame, gathered into few packets. A
// message that doesn't fit its record is dropped and counted; it never reaches its handler. Handlers may be coroutines that
// take their arguments by value, and may stop and start the link.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/net/Messages.h"
#include "engine/object/ClassInfo.h"
#include "engine/object/Event.h"
#include "engine/task/Task.h"

namespace engine {

class Outbox;

struct DisconnectInfo {
  DisconnectReason reason = DisconnectReason::ConnectionFailed;
  std::vector<uint8_t> data;  // what the other side said with it
};

class NetworkLink : public Object {
 public:
  NetworkLink();
  ~NetworkLink() override;

  // ---- start and stop. Each start stops first what runs. The events come later, in the network stage; Stop raises none.
  bool StartServer(std::unique_ptr<Transport> transport, int32_t port, int32_t connectionLimit);  // port 0: any free one
  bool StartClient(std::unique_ptr<Transport> transport, const std::string& address, int32_t port);
  bool StartClient(NetworkLink& server);  // of the same program: connection 0 at both ends
  void Stop();

  bool IsRunning() const { return running_; }
  bool IsServer() const { return running_ && server_; }
  int32_t Port() const;  // where the server listens
  bool IsConnected(ConnectionId connection = SERVER_CONNECTION) const { return connections_.contains(connection); }
  std::vector<ConnectionId> Connections() const;  // in the order they came
  int RoundTripMs(ConnectionId connection) const;
  void Disconnect(ConnectionId connection, std::span<const uint8_t> data = {},
                  DisconnectReason reason = DisconnectReason::DisconnectPeerCalled);

  Event<ConnectionId> onConnected;
  Event<ConnectionId, const DisconnectInfo&> onDisconnected;  // a client that can't connect gets only this

  // ---- messages. False when there is no such connection, or it can't take more.
  template <class Payload = EmptyMessage>
  bool Send(ConnectionId to, const MessageType& type, const Payload& payload = {}) {
    return SendMessage({&to, 1}, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }
  template <class Payload = EmptyMessage>
  bool Send(std::span<const ConnectionId> to, const MessageType& type, const Payload& payload = {}) {  // written once for all
    return SendMessage(to, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }

  // A method with MessageHandlerData alone reads the payload itself; a second parameter is the record it expects. The last
  // one given for an id counts.
  template <class T, class Method>
  void OnMessage(uint16_t id, T* owner, Method method) {
    using Arguments = typename detail::MethodOf<Method>::Arguments;
    SetHandler(FIRST_GAME_KIND + id, owner, [owner, method](const MessageHandlerData& data) {
      if constexpr (std::tuple_size_v<Arguments> == 1) {
        (void)(owner->*method)(data);
      } else {
        std::tuple_element_t<1, Arguments> record{};
        ReadWire(data.reader, record);
        if (!data.reader.Failed()) (void)(owner->*method)(data, record);
      }
    });
  }

  // ---- requests, in a table of their own
  template <class T, class Method>
  void OnRequest(uint32_t id, T* owner, Method method) {
    using Arguments = typename detail::MethodOf<Method>::Arguments;
    requestHandlers_[id] = {Ref<T>(owner), [owner, method](const RequestHandlerData& data, const RequestReply& reply) {
                              std::tuple_element_t<1, Arguments> record{};
                              ReadWire(data.reader, record);
                              if (data.reader.Failed()) return false;
                              (void)(owner->*method)(data, record, std::tuple_element_t<2, Arguments>(reply));
                              return true;
                            }};
  }
  // Whether it was sent. The callback, if any, then runs exactly once, in a later network stage.
  template <class Response, class Request = EmptyMessage>
  bool SendRequest(ConnectionId to, uint32_t id, const Request& request, ResponseCallback<Response> callback,
                   const RequestOptions& options = {}) {
    return SendRequest(to, id, [&](ByteWriter& writer) { WritePayload(writer, request); }, options,
                       [callback = std::move(callback)](const ResponseHandlerData& data, AckCode code) {
                         Response response{};
                         if (code != AckCode::Timeout) ReadWire(data.reader, response);
                         if (data.reader.Failed()) response = {}, code = AckCode::Error;
                         if (callback) callback(data, code, response);
                       });
  }
  // The same to wait for. What could not be sent ends at once with Timeout.
  template <class Response, class Request = EmptyMessage>
  Task<Answer<Response>> Ask(ConnectionId to, uint32_t id, const Request& request = {}, const RequestOptions& options = {}) {
    const Completion<Answer<Response>> completion;
    const auto callback = [completion](const ResponseHandlerData& data, AckCode code, const Response& response) {
      completion.Set(Answer<Response>{code, response, data});
    };
    if (!SendRequest<Response>(to, id, request, callback, options)) completion.Set();
    return completion.Result();
  }
  int PendingRequests() const { return static_cast<int>(pending_.size()); }

  uint64_t RefusedMessages() const { return refused_; }  // bad, unknown, or not allowed

  // ---- for the layers above, which send kinds of their own beside the game's messages
  static constexpr uint32_t FIRST_GAME_KIND = 16;
  static constexpr uint32_t FIRST_ENGINE_REQUEST = 0x10000;
  bool admitsAtOnce = true;  // or else who connects may send the engine's own kinds alone, until admitted
  void Admit(ConnectionId connection);
  void SetHandler(uint32_t kind, const Object* owner, std::function<void(const MessageHandlerData&)> handler);
  Outbox* FindOutbox(ConnectionId connection);  // stays where it is until the connection ends; null for the program's own
  void CountRefused(ConnectionId connection, std::string_view why);
  void Receive();  // called in the network stage, once the link has been started
  void Flush();    // and at the end of the frame

 private:
  friend class RequestReply;
  struct Connection;
  struct Pending {
    ConnectionId connection;
    uint32_t requestId;
    double until;
    std::function<void(const ResponseHandlerData&, AckCode)> finish;
  };
  struct Handler {
    Ref<const Object> owner;
    bool owned;
    std::function<void(const MessageHandlerData&)> function;
  };
  struct RequestHandler {
    Ref<const Object> owner;
    std::function<bool(const RequestHandlerData&, const RequestReply&)> function;
  };

  bool SendMessage(std::span<const ConnectionId> to, const MessageType& type, const PayloadWriter& write);
  bool SendRequest(ConnectionId to, uint32_t id, const PayloadWriter& write, const RequestOptions& options,
                   std::function<void(const ResponseHandlerData&, AckCode)> finish);
  void SendFrame(Connection& to, uint32_t kind, Delivery delivery, int channel, std::span<const uint8_t> payload);

  void Begin(std::unique_ptr<Transport> transport, bool server);
  Connection& AddConnection(ConnectionId id);
  void RemoveConnection(ConnectionId id, const DisconnectInfo& info);
  void ReceivePacket(ConnectionId from, std::span<const uint8_t> packet);
  void ReceiveFrame(Connection& from, uint32_t kind, std::span<const uint8_t> payload);
  void ReceiveRequest(Connection& from, ByteReader& reader);
  void ReceiveResponse(Connection& from, ByteReader& reader);
  void FinishRequest(uint32_t serial, const ResponseHandlerData& data, AckCode code);
  void FinishLateRequests();

  std::unique_ptr<Transport> transport_;
  Ref<NetworkLink> inProgram_;  // the other end, when it is in the same program
  std::unordered_map<ConnectionId, std::unique_ptr<Connection>> connections_;
  std::unordered_map<uint32_t, Handler> handlers_;
  std::unordered_map<uint32_t, RequestHandler> requestHandlers_;
  std::unordered_map<uint32_t, Pending> pending_;  // by serial number
  uint64_t refused_ = 0;
  uint32_t lastSerial_ = 0;
  uint32_t session_ = 0;  // grows with each start and stop: a handler may have done either
  bool running_ = false, server_ = false;
};

}  // namespace engine
