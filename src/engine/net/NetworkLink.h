// Messages and requests (RPC) over a transport: a server with its clients, or a client with its server. Several live
// side by side, each with its own handlers. Two programs that only exchange messages, as servers among themselves do,
// need no more than this.
//
//   NetworkLink link;
//   link.OnMessage(CHAT, this, &Lobby::HandleChat);           void HandleChat(const MessageHandlerData&, const ChatMessage&)
//   link.OnRequest(LOGIN, this, &Lobby::HandleLogin);         void HandleLogin(const RequestHandlerData&, const RequestLogin&,
//                                                                              const RequestResult<ResponseLogin>&)
//   link.StartServer(MakeTcpTransport(), 6000, 100);
//   link.Send(connection, CHAT, ChatMessage{...});
//
//   const auto answer = co_await client.Ask(SERVER_CONNECTION, LOGIN, {.name = "Ada", ...});
//   if (answer.code == AckCode::Success) ...
//
// Handlers run in the network stage of the frame. What is sent leaves at the end of the frame, gathered into few
// packets. A message that doesn't fit its record is dropped and counted; it never reaches its handler. Handlers may be
// coroutines that take their arguments by value, and may stop and start the link.
#pragma once

#include <deque>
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
  std::vector<uint8_t> data;  // extra data from the peer
};

namespace detail {
template <class Method, size_t Index, class Record, class Arguments = typename MethodOf<Method>::Arguments>
constexpr bool TakesRecord = std::tuple_size_v<Arguments> == Index && Index == 1;  // reads the bytes itself
template <class Method, size_t Index, class Record, class Arguments>
  requires(Index < std::tuple_size_v<Arguments>)
constexpr bool TakesRecord<Method, Index, Record, Arguments> =
    std::same_as<std::remove_cvref_t<std::tuple_element_t<Index, Arguments>>, Record>;
}  // namespace detail

class NetworkLink : public Object {
 public:
  NetworkLink();
  ~NetworkLink() override;

  // ---- start and stop. Each start stops first what runs. The events come later, in the network stage; Stop raises
  // none.
  // Port 0: any free one.
  bool StartServer(std::unique_ptr<Transport> transport, int32_t port, int32_t connectionLimit);
  bool StartClient(std::unique_ptr<Transport> transport, const std::string& address, int32_t port);
  bool StartClient(NetworkLink& server);  // of the same program: connection 0 at both ends
  void Stop();

  bool IsRunning() const { return running_; }
  bool IsServer() const { return running_ && server_; }
  int32_t Port() const;  // where the server listens
  bool IsConnected(ConnectionId connection = SERVER_CONNECTION) const;
  bool IsStaying(ConnectionId connection) const { return FindSpeaking(connection) != nullptr; }  // not disconnected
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
  // Written once for all.
  template <class Payload = EmptyMessage>
  bool Send(std::span<const ConnectionId> to, const MessageType& type, const Payload& payload = {}) {
    return SendMessage(to, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }

  // A method with MessageHandlerData alone reads the payload itself; a second parameter is the record it expects. The
  // last one given for an id counts.
  template <class T, class Method>
    requires std::is_member_function_pointer_v<Method>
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

  // A function that lives as long as its owner.
  void OnMessage(uint16_t id, const Object* owner, std::function<void(const MessageHandlerData&)> handler) {
    SetHandler(FIRST_GAME_KIND + id, owner, std::move(handler));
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
    return SendRequest(
        to, id, [&](ByteWriter& writer) { WritePayload(writer, request); }, options,
        [callback = std::move(callback)](const ResponseHandlerData& data, AckCode code) {
          const Response response = ReadResponse<Response>(data, code);
          callback(data, code, response);
        });
  }
  // The same to wait for. What could not be sent ends at once with Timeout.
  template <class Response, class Request = EmptyMessage>
  Task<Answer<Response>> Ask(ConnectionId to, uint32_t id, const Request& request = {},
                             const RequestOptions& options = {}) {
    const Completion<Answer<Response>> completion;
    const auto write = [&](ByteWriter& writer) { WritePayload(writer, request); };
    const auto finish = [completion](const ResponseHandlerData& data, AckCode code) {
      Response response = ReadResponse<Response>(data, code);
      completion.Set(Answer<Response>{code, std::move(response), data});
    };
    if (!SendRequest(to, id, write, options, finish)) completion.Set();
    return completion.Result();
  }

  // ---- the same for a Message or a Request, which names its record type
  template <class Record>
  bool Send(ConnectionId to, const Message<Record>& message, const std::type_identity_t<Record>& record = {}) {
    return Send(to, message.type, record);
  }
  template <class Record>
  bool Send(std::span<const ConnectionId> to, const Message<Record>& message,
            const std::type_identity_t<Record>& record = {}) {
    return Send(to, message.type, record);
  }
  template <class Record, class T, class Method>
    requires std::is_member_function_pointer_v<Method>
  void OnMessage(const Message<Record>& message, T* owner, Method method) {
    static_assert(detail::TakesRecord<Method, 1, Record>, "this message carries another record");
    OnMessage(message.type.id, owner, method);
  }
  template <class Record, std::invocable<const Record&> Function>
  void OnMessage(const Message<Record>& message, const Object* owner, Function function) {
    OnMessage(message.type.id, owner, [function](const MessageHandlerData& data) {
      Record record{};
      ReadWire(data.reader, record);
      if (!data.reader.Failed()) function(record);
    });
  }
  template <class Asked, class Answered, class T, class Method>
  void OnRequest(const Request<Asked, Answered>& request, T* owner, Method method) {
    static_assert(detail::TakesRecord<Method, 1, Asked> && detail::TakesRecord<Method, 2, RequestResult<Answered>>,
                  "this request has other records");
    OnRequest(request.id, owner, method);
  }
  // A function that lives as long as its owner.
  template <class Asked, class Answered>
  void OnRequest(const Request<Asked, Answered>& request, const Object* owner,
                 std::function<void(const RequestHandlerData&, const Asked&, const RequestResult<Answered>&)> handler) {
    requestHandlers_[request.id] = {
        Ref<const Object>(owner),
        [handler = std::move(handler)](const RequestHandlerData& data, const RequestReply& reply) {
          Asked asked{};
          ReadWire(data.reader, asked);
          if (data.reader.Failed()) return false;
          handler(data, asked, RequestResult<Answered>(reply));
          return true;
        }};
  }
  template <class Asked, class Answered>
  bool SendRequest(ConnectionId to, const Request<Asked, Answered>& request, const std::type_identity_t<Asked>& asked,
                   ResponseCallback<std::type_identity_t<Answered>> callback, const RequestOptions& options = {}) {
    return SendRequest<Answered>(to, request.id, asked, std::move(callback), options);
  }
  template <class Asked, class Answered>
  Task<Answer<Answered>> Ask(ConnectionId to, const Request<Asked, Answered>& request,
                             const std::type_identity_t<Asked>& asked = {}, const RequestOptions& options = {}) {
    return Ask<Answered>(to, request.id, asked, options);
  }

  int PendingRequests() const { return static_cast<int>(pending_.size()); }

  uint64_t RefusedMessages() const { return refused_; }  // bad, unknown, or not allowed
  uint32_t Session() const { return session_; }          // another one after each stop: connections are numbered anew

  // ---- for the layers above, which send kinds of frames of their own (Outbox.h) beside the game's messages
  static constexpr uint32_t FIRST_GAME_KIND = 16;
  static constexpr uint32_t FIRST_ENGINE_REQUEST = 0x10000;  // ids that no game's request can have
  enum class Door : uint8_t {
    Open,   // clients can send everything at once, and stay
    Lobby,  // clients can send everything at once; but until Admit they have tight limits, and may lose their slot when
            // all are taken
    Guarded,  // until Admit clients can send only the engine's own frames, and have only some time
  };
  Door door = Door::Open;
  void Admit(ConnectionId connection);
  // Whether what each client sends has a budget (ClientBudget.h): players do, servers among themselves don't.
  bool limitsClients = false;
  void SetHandler(uint32_t kind, const Object* owner, std::function<void(const MessageHandlerData&)> handler);
  void ReceiveFrame(ConnectionId from, uint32_t kind, ByteReader& reader);  // one that came inside another
  bool SendFrame(std::span<const ConnectionId> to, uint32_t kind, Delivery delivery, int channel,
                 const PayloadWriter& write);
  // Stays where it is until the connection ends. Null within a program.
  Outbox* FindOutbox(ConnectionId connection) const;
  // Counts something bad that a connection has sent. Too much of it ends the connection.
  void Refuse(ConnectionId connection, std::string_view why);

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

  // One that can't be read is empty, and no success.
  template <class Response>
  static Response ReadResponse(const ResponseHandlerData& data, AckCode& code) {
    Response response{};
    ReadWire(data.reader, response);
    if (!data.reader.Failed()) return response;
    if (code == AckCode::Success) code = AckCode::Error;
    return {};
  }
  bool SendMessage(std::span<const ConnectionId> to, const MessageType& type, const PayloadWriter& write) {
    return SendFrame(to, FIRST_GAME_KIND + type.id, type.delivery, type.channel, write);
  }
  bool SendRequest(ConnectionId to, uint32_t id, const PayloadWriter& write, const RequestOptions& options,
                   std::function<void(const ResponseHandlerData&, AckCode)> finish);

  bool Begin(std::unique_ptr<Transport> transport, bool server);
  Connection& AddConnection(ConnectionId id);
  Connection* FindSpeaking(ConnectionId id) const;  // null once Disconnect was called for it
  void RemoveConnection(ConnectionId id, const DisconnectInfo& info);

  // The two steps of each frame, from the first start on.
  void Receive();
  void Flush();
  void ReceiveFromTransport();
  void ReceiveFromProgram();
  void ReceivePacket(ConnectionId from, std::span<const uint8_t> packet);
  size_t ReadFrames(ConnectionId from, std::span<const uint8_t> packet);
  void DisconnectFlooder(const Connection& client);
  void ReceiveWaiting();
  void ReceiveRequest(ConnectionId from, ByteReader& reader);
  void ReceiveResponse(ConnectionId from, ByteReader& reader);
  void FinishRequest(uint32_t serial, std::span<const uint8_t> response, AckCode code);
  void EndLateOnes();

  // What the other end in the same program has sent. Taken in the frame after, as if it had travelled.
  struct Parcel {
    enum class Kind : uint8_t { Connected, Frame, Disconnected } kind;
    int64_t frame;
    std::vector<uint8_t> bytes;
    DisconnectReason reason{};
  };
  void SendToProgram(Parcel parcel);

  std::shared_ptr<Transport> transport_;
  Ref<NetworkLink> inProgram_;  // the other end, when it is in the same program
  std::vector<Parcel> parcels_;
  std::unordered_map<ConnectionId, std::unique_ptr<Connection>> connections_;
  std::deque<ConnectionId> behind_;  // clients with packets that wait for their budget
  std::unordered_map<uint32_t, std::shared_ptr<const Handler>> handlers_;
  std::unordered_map<uint32_t, RequestHandler> requestHandlers_;
  std::unordered_map<uint32_t, Pending> pending_;  // by serial number
  uint64_t refused_ = 0;
  uint32_t lastSerial_ = 0;
  uint32_t session_ = 0;  // grows with each start and stop: a handler may have done either
  bool running_ = false, server_ = false;
};

}  // namespace engine
