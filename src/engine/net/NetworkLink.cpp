#include "engine/net/NetworkLink.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/net/ClientBudget.h"
#include "engine/net/Outbox.h"
#include "engine/object/App.h"

namespace engine {

static_assert(static_cast<uint32_t>(frame::FIRST_GAME) == NetworkLink::FIRST_GAME_KIND);

static constexpr uint32_t MAX_REFUSED = 1000, MAX_UNAUTHENTICATED_REFUSED = 200;  // frames; then it is disconnected
static constexpr double SECONDS_TO_BE_ADMITTED = 30;

static constexpr double SECONDS_FOR_WAITING = 0.004;  // in one step, for the waiting packets of all clients

struct NetworkLink::Connection {
  ConnectionId id;
  std::unique_ptr<Outbox> outbox;  // none for a client in the same process
  double since;
  uint32_t refused = 0;
  bool admitted = false;
  bool isEnding = false;  // Disconnect was called for it: its packets are ignored
  ClientBudget budget;
};

NetworkLink::NetworkLink() = default;
NetworkLink::~NetworkLink() {
  if (App::HasCurrent()) Stop();
}

// ---------------------------------------------------------------- start and stop

bool NetworkLink::Begin(std::unique_ptr<Transport> transport, bool server) {
  App& app = App::Current();
  app.At(Stage::NetworkIn).Add(this, &NetworkLink::Receive);  // once, however often it starts
  app.At(Stage::NetworkOut).Add(this, &NetworkLink::Flush);
  transport_ = std::move(transport);
  server_ = server;
  return running_ = true;
}

bool NetworkLink::StartServer(std::unique_ptr<Transport> transport, int32_t port, int32_t connectionLimit) {
  Stop();
  if (transport &&
      (port < 0 || port > UINT16_MAX || !transport->StartServer(static_cast<uint16_t>(port), connectionLimit)))
    return false;
  return Begin(std::move(transport), true);
}

bool NetworkLink::StartClient(std::unique_ptr<Transport> transport, const std::string& address, int32_t port) {
  Stop();
  if (port <= 0 || port > UINT16_MAX || !transport->StartClient(address, static_cast<uint16_t>(port))) return false;
  return Begin(std::move(transport), false);
}

bool NetworkLink::StartClient(NetworkLink& server) {
  Stop();
  if (!server.IsServer() || server.inProgram_) return false;
  inProgram_ = &server;
  server.inProgram_ = this;
  SendToProgram({Parcel::Kind::Connected, 0, {}});
  server.SendToProgram({Parcel::Kind::Connected, 0, {}});
  return Begin(nullptr, false);
}

void NetworkLink::Stop() {
  if (!running_) return;
  ++session_;
  running_ = false;
  if (inProgram_) {
    SendToProgram({Parcel::Kind::Disconnected, 0, {}, DisconnectReason::RemoteConnectionClose});
    inProgram_->inProgram_ = nullptr;
    inProgram_ = nullptr;
  }
  for (const auto& [id, connection] : connections_)
    if (connection->outbox) connection->outbox->Flush();
  connections_.clear();
  behind_.clear();
  parcels_.clear();
  if (transport_) transport_->Stop();
  transport_ = nullptr;
  for (auto& [serial, pending] : pending_) pending.until = 0;  // reported in the next network stage
}

int32_t NetworkLink::Port() const { return transport_ ? transport_->Port() : 0; }

// ---------------------------------------------------------------- connections

NetworkLink::Connection& NetworkLink::AddConnection(ConnectionId id) {
  auto& connection = connections_[id] = std::make_unique<Connection>();
  connection->id = id;
  connection->since = App::Current().time.realTime;
  connection->admitted = door != Door::Guarded;
  connection->budget.isServers = !server_;
  connection->budget.isAdmitted = !server_ || door == Door::Open;
  return *connection;
}

void NetworkLink::RemoveConnection(ConnectionId id, const DisconnectInfo& info) {
  const auto found = connections_.find(id);
  const std::unique_ptr<Connection> ended = found == connections_.end() ? nullptr : std::move(found->second);
  if (ended) connections_.erase(found);
  for (auto& [serial, pending] : pending_)
    if (pending.connection == id) pending.until = 0;
  if (ended || !server_) onDisconnected.Raise(id, info);
}

bool NetworkLink::IsConnected(ConnectionId connection) const { return connections_.contains(connection); }

std::vector<ConnectionId> NetworkLink::Connections() const {
  std::vector<ConnectionId> ids;
  for (const auto& [id, connection] : connections_) ids.push_back(id);
  std::sort(ids.begin(), ids.end());  // they are counted up
  return ids;
}

int NetworkLink::RoundTripMs(ConnectionId connection) const {
  const Outbox* outbox = FindOutbox(connection);
  return outbox ? transport_->RoundTripMs(connection) : 0;
}

Outbox* NetworkLink::FindOutbox(ConnectionId connection) const {
  const auto found = connections_.find(connection);
  return found == connections_.end() ? nullptr : found->second->outbox.get();
}

void NetworkLink::Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) {
  const auto found = connections_.find(connection);
  if (found == connections_.end()) return;
  found->second->isEnding = true;
  if (Outbox* outbox = found->second->outbox.get()) {
    outbox->Flush();
    return transport_->Disconnect(connection, data, reason);
  }
  const int64_t now = App::Current().time.frameCount;
  SendToProgram({Parcel::Kind::Disconnected, now, {data.begin(), data.end()}, reason});
  parcels_.push_back({Parcel::Kind::Disconnected, now, {data.begin(), data.end()}, reason});
}

void NetworkLink::Admit(ConnectionId connection) {
  const auto found = connections_.find(connection);
  if (found == connections_.end()) return;
  found->second->admitted = true;
  found->second->budget.isAdmitted = true;
  if (transport_) transport_->Admit(connection);
}

// Warnings about connections, rate-limited: an attacker that connects again and again fills neither the log nor the
// host's terminal.
struct Complaints {
  ThroughputLimiter lines{0.1, 50};
};
static void Complain(ConnectionId connection, std::string_view why) {
  ThroughputLimiter& lines = App::Current().Shared<Complaints>().lines;
  if (!lines.HasLeft(App::Current().time.realTime)) return;
  lines.Take(1);
  LogWarning("Network", Str("connection ", connection, why));
}

void NetworkLink::Refuse(ConnectionId connection, std::string_view why) {
  ++refused_;
  const auto found = connections_.find(connection);
  if (found == connections_.end()) return;
  if (found->second->refused++ == 0) Complain(connection, Str(": ", why));  // one line for each connection
  if (server_ && found->second->refused == (found->second->admitted ? MAX_REFUSED : MAX_UNAUTHENTICATED_REFUSED)) {
    Complain(connection, " is disconnected: too many invalid messages");
    Disconnect(connection, {}, DisconnectReason::InvalidProtocol);
  }
}

// ---------------------------------------------------------------- sending

void NetworkLink::SendToProgram(Parcel parcel) {
  if (!inProgram_) return;  // it has just stopped, as a host's client does before its server
  parcel.frame = App::Current().time.frameCount;
  inProgram_->parcels_.push_back(std::move(parcel));
}

bool NetworkLink::SendFrame(std::span<const ConnectionId> to, uint32_t kind, Delivery delivery, int channel,
                            const PayloadWriter& write) {
  ByteWriter whole;
  bool sent = !to.empty();
  for (const ConnectionId id : to) {
    const auto found = connections_.find(id);
    if (found == connections_.end()) {
      sent = false;
      continue;
    }
    if (whole.Size() == 0) whole = WriteFrame(kind, write);  // once, for the first connection
    const std::span<const uint8_t> bytes = whole.Bytes();
    if (Outbox* outbox = found->second->outbox.get()) sent &= outbox->Add(delivery, channel, bytes);
    else SendToProgram({Parcel::Kind::Frame, 0, {bytes.begin(), bytes.end()}});
  }
  return sent;
}

void NetworkLink::Flush() {
  if (!transport_) return;
  for (const auto& [id, connection] : connections_)
    if (connection->outbox) connection->outbox->Flush();
  transport_->Flush();
}

// ---------------------------------------------------------------- receiving

void NetworkLink::Receive() {
  if (inProgram_ || !parcels_.empty()) ReceiveFromProgram();
  if (!behind_.empty()) ReceiveWaiting();
  if (transport_) ReceiveFromTransport();
  EndLateOnes();
}

void NetworkLink::ReceiveFromTransport() {
  const std::shared_ptr<Transport> transport = transport_;  // a handler may stop the link, and the bytes must last
  const uint32_t session = session_;
  transport->Step();
  for (TransportEvent event; session == session_ && transport->Next(event);) {
    switch (event.kind) {
      case TransportEvent::Kind::Connected: {
        auto outbox = std::make_unique<Outbox>(*transport, event.connection);
        outbox->address.assign(event.bytes.begin(), event.bytes.end());
        AddConnection(event.connection).outbox = std::move(outbox);
        if (door == Door::Open) transport->Admit(event.connection);
        onConnected.Raise(event.connection);
        break;
      }
      case TransportEvent::Kind::Data:
        ReceivePacket(event.connection, event.bytes);
        break;
      case TransportEvent::Kind::Disconnected:
        RemoveConnection(event.connection, {event.reason, {event.bytes.begin(), event.bytes.end()}});
        break;
    }
  }
}

void NetworkLink::ReceiveFromProgram() {
  const int64_t now = App::Current().time.frameCount;
  const auto later =
      std::find_if(parcels_.begin(), parcels_.end(), [&](const Parcel& each) { return each.frame >= now; });
  std::vector<Parcel> arrived(std::make_move_iterator(parcels_.begin()), std::make_move_iterator(later));
  parcels_.erase(parcels_.begin(), later);
  const uint32_t session = session_;
  for (const Parcel& parcel : arrived) {
    if (session != session_) return;
    switch (parcel.kind) {
      case Parcel::Kind::Connected:
        AddConnection(SERVER_CONNECTION);
        onConnected.Raise(SERVER_CONNECTION);
        break;
      case Parcel::Kind::Frame:
        ReceivePacket(SERVER_CONNECTION, parcel.bytes);
        break;
      case Parcel::Kind::Disconnected:
        if (inProgram_) inProgram_->inProgram_ = nullptr;
        inProgram_ = nullptr;
        RemoveConnection(SERVER_CONNECTION, {parcel.reason, parcel.bytes});
        break;
    }
  }
}

NetworkLink::Connection* NetworkLink::FindSpeaking(ConnectionId id) const {
  const auto found = connections_.find(id);
  return found == connections_.end() || found->second->isEnding ? nullptr : found->second.get();
}

void NetworkLink::ReceivePacket(ConnectionId from, std::span<const uint8_t> packet) {
  Connection* connection = FindSpeaking(from);
  if (!connection) return;
  if (connection->outbox && connection->outbox->authenticator && !connection->outbox->authenticator->Verify(packet))
    return Refuse(from, "a packet with an invalid MAC");
  if (packet.empty()) return Refuse(from, "an empty packet");  // it would cost time that no budget counts
  if (connection->outbox) connection->outbox->heardAt = App::Current().time.realTime;
  const bool isBehind = connection->budget.IsBehind();
  const bool isTooLong = server_ && limitsClients && connection->outbox && ClientBudget::IsTooLong(packet);
  const size_t read = isBehind || isTooLong ? 0 : ReadFrames(from, packet);  // nothing overtakes
  if (read == packet.size()) return;
  if (!isBehind) behind_.push_back(from);
  connection->budget.Wait(packet.subspan(read));
  DisconnectFlooder(*connection);
}

// Returns how many bytes were read: all of them, unless the client's budget has run out.
size_t NetworkLink::ReadFrames(ConnectionId from, std::span<const uint8_t> packet) {
  ByteReader reader(packet);
  const uint32_t session = session_;
  while (reader.Left() > 0) {
    Connection* connection = session == session_ ? FindSpeaking(from) : nullptr;
    if (!connection) return packet.size();
    const size_t left = reader.Left();
    const bool isLimited = (limitsClients || !connection->admitted) && connection->outbox;
    if (isLimited && !connection->budget.MayGoOn()) return packet.size() - left;
    const uint32_t kind = reader.ReadPackedUInt();
    if (frame::SaysItsEnd(kind)) {
      ReceiveFrame(from, kind, reader);
    } else {
      ByteReader payload(reader.ReadBytes(reader.ReadPackedUInt()));
      if (!reader.Failed()) ReceiveFrame(from, kind, payload);
    }
    if (reader.Failed()) Refuse(from, "a malformed packet");
    const auto sender = connections_.find(from);  // also one that is being disconnected
    if (session == session_ && sender != connections_.end() && isLimited)
      sender->second->budget.Took(left - reader.Left());
  }
  return packet.size();
}

// Packets that had to wait for their sender's budget. Clients take turns, since they share the time.
void NetworkLink::ReceiveWaiting() {
  if (behind_.empty()) return;
  const uint32_t session = session_;
  const double until = WorkedSeconds() + SECONDS_FOR_WAITING;
  for (size_t left = behind_.size(); left > 0 && WorkedSeconds() < until; --left) {
    const ConnectionId id = behind_.front();
    behind_.pop_front();
    Connection* from = FindSpeaking(id);
    while (from && from->budget.IsBehind()) {
      const std::vector<uint8_t> packet = from->budget.TakeWaiting();
      const size_t read = ReadFrames(id, packet);
      if (session != session_) return;
      from = FindSpeaking(id);
      if (!from || read == packet.size()) continue;
      from->budget.WaitAgain(std::span(packet).subspan(read));
      behind_.push_back(id);
      DisconnectFlooder(*from);
      break;
    }
  }
}

void NetworkLink::DisconnectFlooder(const Connection& client) {
  if (!client.budget.IsTooMuch()) return;
  Complain(client.id, " is disconnected: it exceeds the rate limit");
  Disconnect(client.id, {}, DisconnectReason::InvalidProtocol);
}

void NetworkLink::ReceiveFrame(ConnectionId from, uint32_t kind, ByteReader& reader) {
  const auto connection = connections_.find(from);
  if (!connection->second->admitted && kind >= FIRST_GAME_KIND)
    return Refuse(from, "a game message before it was admitted");
  if (kind == frame::REQUEST) return ReceiveRequest(from, reader);
  if (kind == frame::RESPONSE) return ReceiveResponse(from, reader);
  const auto found = handlers_.find(kind);
  if (found == handlers_.end() || (found->second->owned && !found->second->owner)) {
    if (frame::SaysItsEnd(kind)) reader.Fail();
    return Refuse(from, kind < FIRST_GAME_KIND ? Str("an unexpected frame ", kind)
                                               : Str("no handler for message ", kind - FIRST_GAME_KIND));
  }
  const std::shared_ptr<const Handler> handler = found->second;  // it may be replaced while it runs
  try {
    handler->function({from, static_cast<uint16_t>(kind - FIRST_GAME_KIND), reader});
  } catch (...) {
    LogException("Network", Str("the handler of message ", kind - FIRST_GAME_KIND));
  }
  if (reader.Failed() && !frame::SaysItsEnd(kind))
    Refuse(from, Str("message ", kind - FIRST_GAME_KIND, " doesn't fit its record"));
}

void NetworkLink::SetHandler(uint32_t kind, const Object* owner,
                             std::function<void(const MessageHandlerData&)> handler) {
  handlers_[kind] = std::make_shared<Handler>(owner, owner != nullptr, std::move(handler));
}

// ---------------------------------------------------------------- requests
//
//   request   serial (packed)  id (packed)   record  extra bytes
//   response  serial (packed)  code (1 byte) record  extra bytes

struct RequestReply::State {
  Ref<NetworkLink> link;
  ConnectionId connection;
  uint32_t serial, session;
  bool answered = false;
};

RequestReply::RequestReply(NetworkLink& link, ConnectionId connection, uint32_t serial)
    : state_(std::make_shared<State>(&link, connection, serial, link.session_)) {}

void RequestReply::Send(AckCode code, const PayloadWriter& write) const {
  if (!state_ || state_->answered) return;
  state_->answered = true;
  NetworkLink* link = state_->link;
  if (!link || link->session_ != state_->session) return;
  link->SendFrame({&state_->connection, 1}, frame::RESPONSE, Delivery::ReliableOrdered, 0, [&](ByteWriter& writer) {
    writer.WritePackedUInt(state_->serial);
    writer.Write(code);
    if (write) write(writer);
  });
}

bool NetworkLink::SendRequest(ConnectionId to, uint32_t id, const PayloadWriter& write, const RequestOptions& options,
                              std::function<void(const ResponseHandlerData&, AckCode)> finish) {
  const uint32_t serial = ++lastSerial_;
  const bool sent = SendFrame({&to, 1}, frame::REQUEST, Delivery::ReliableOrdered, 0, [&](ByteWriter& writer) {
    writer.WritePackedUInt(serial);
    writer.WritePackedUInt(id);
    write(writer);
    if (options.extra) options.extra(writer);
  });
  if (sent) pending_[serial] = {to, id, App::Current().time.realTime + options.timeoutMs / 1000.0, std::move(finish)};
  return sent;
}

void NetworkLink::ReceiveRequest(ConnectionId from, ByteReader& reader) {
  const uint32_t serial = reader.ReadPackedUInt(), id = reader.ReadPackedUInt();
  if (reader.Failed()) return Refuse(from, "a malformed request");
  if (id < FIRST_ENGINE_REQUEST && !connections_[from]->admitted)
    return Refuse(from, "a request before it was admitted");
  const RequestReply reply(*this, from, serial);
  const auto found = requestHandlers_.find(id);
  if (found == requestHandlers_.end() || !found->second.owner) return reply.Send(AckCode::Unimplemented, {});
  const auto handler = found->second.function;
  const RequestHandlerData data{from, static_cast<uint16_t>(id), OwnedReader(reader.ReadBytes(reader.Left()))};
  try {
    if (handler(data, reply)) return;
    Refuse(from, Str("request ", id, " doesn't fit its record"));
    reply.Send(AckCode::Error, {});
  } catch (...) {
    LogException("Network", Str("the handler of request ", id));  // the peer's request ends with Timeout
  }
}

void NetworkLink::ReceiveResponse(ConnectionId from, ByteReader& reader) {
  const uint32_t serial = reader.ReadPackedUInt();
  const auto code = reader.Read<uint8_t>();
  const auto found = pending_.find(serial);
  if (reader.Failed() || code > static_cast<uint8_t>(AckCode::Unimplemented))
    return Refuse(from, "a malformed response");
  if (found == pending_.end() || found->second.connection != from) return;  // it came too late
  FinishRequest(serial, reader.ReadBytes(reader.Left()), static_cast<AckCode>(code));
}

void NetworkLink::FinishRequest(uint32_t serial, std::span<const uint8_t> response, AckCode code) {
  const auto found = pending_.find(serial);
  if (found == pending_.end()) return;
  const Pending pending = std::move(found->second);
  pending_.erase(found);
  try {
    pending.finish({pending.connection, static_cast<uint16_t>(pending.requestId), OwnedReader(response)}, code);
  } catch (...) {
    LogException("Network", Str("what follows on request ", pending.requestId));
  }
}

void NetworkLink::EndLateOnes() {
  const double now = App::Current().time.realTime;
  std::vector<uint32_t> late;
  for (const auto& [serial, pending] : pending_)
    if (pending.until <= now) late.push_back(serial);
  std::sort(late.begin(), late.end());
  for (const uint32_t serial : late) FinishRequest(serial, {}, AckCode::Timeout);

  if (!server_ || door != Door::Guarded) return;
  std::vector<ConnectionId> idle;
  for (const auto& [id, connection] : connections_) {
    if (connection->admitted || now - connection->since < SECONDS_TO_BE_ADMITTED) continue;
    connection->since = now;
    idle.push_back(id);
  }
  for (const ConnectionId id : idle) Disconnect(id, {}, DisconnectReason::ConnectionRejected);
}

}  // namespace engine
