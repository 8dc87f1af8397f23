#include "net/socket_io.h"

// The only file that includes Beast, because that takes half a minute to compile.
#include <openssl/ssl.h>

#include <atomic>
#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <map>
#include <optional>
#include <thread>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "net/server_address.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

const std::string& SocketPacket::Body() const {
  static const std::string none;
  return attachments.empty() ? none : attachments.front();
}

namespace {
constexpr size_t kLargestMessage = 16 << 20;
constexpr size_t kMostUnread = 64 << 20;  // received bytes that the main thread hasn't handled yet
constexpr size_t kMostAttachments = 16;
constexpr std::chrono::seconds kPatience{2};  // for trying one address while there are others

// All connections share one thread.
asio::io_context& Network() {
  static auto* context = [] {
    auto* made = new asio::io_context(1);  // lives as long as the process
    std::thread([made] {
      auto work = asio::make_work_guard(*made);
      while (true) engine::Guarded("socket", [made] { made->run(); });
    }).detach();
    return made;
  }();
  return *context;
}

asio::ssl::context& Certificates() {
  static auto* context = [] {
    auto* made = new asio::ssl::context(asio::ssl::context::tls_client);
    made->set_default_verify_paths();
    made->set_verify_mode(asio::ssl::verify_peer);
    return made;
  }();
  return *context;
}

// A plain or an encrypted stream behind one type, so that the WebSocket code is compiled once.
class Pipe {
 public:
  using executor_type = asio::io_context::executor_type;
  using Done = std::function<void(error_code, size_t)>;
  Pipe() : socket_(Network()) {}
  executor_type get_executor() { return Network().get_executor(); }
  tcp::socket& Socket() { return socket_; }
  // Encrypts everything from now on. The first call reads the machine's certificates, which takes 30 ms, so only call
  // it on the network thread.
  asio::ssl::stream<tcp::socket&>& Encrypt() { return tls_.emplace(socket_, Certificates()); }

  template <class Buffers, class Handler>
  auto async_read_some(const Buffers& buffers, Handler&& handler) {
    return asio::async_initiate<Handler, void(error_code, size_t)>(
        [this](auto&& h, asio::mutable_buffer to) { Read(to, Keep(std::move(h))); }, handler,
        First<asio::mutable_buffer>(buffers));
  }
  template <class Buffers, class Handler>
  auto async_write_some(const Buffers& buffers, Handler&& handler) {
    return asio::async_initiate<Handler, void(error_code, size_t)>(
        [this](auto&& h, asio::const_buffer from) { Write(from, Keep(std::move(h))); }, handler,
        First<asio::const_buffer>(buffers));
  }

 private:
  void Read(asio::mutable_buffer to, Done done) {
    tls_ ? tls_->async_read_some(to, std::move(done)) : socket_.async_read_some(to, std::move(done));
  }
  void Write(asio::const_buffer from, Done done) {
    tls_ ? tls_->async_write_some(from, std::move(done)) : socket_.async_write_some(from, std::move(done));
  }
  // Beast's handlers are move-only, but std::function needs to copy them.
  template <class H>
  static Done Keep(H&& h) {
    return [kept = std::make_shared<std::decay_t<H>>(std::move(h))](error_code e, size_t n) { (*kept)(e, n); };
  }
  template <class One, class Buffers>
  static One First(const Buffers& buffers) {
    for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
      if (One(*at).size()) return *at;
    return {};
  }
  tcp::socket socket_;
  std::optional<asio::ssl::stream<tcp::socket&>> tls_;
};
// Beast calls these to close our type of stream. No closing handshake is needed.
void beast_close_socket(Pipe& pipe) {
  error_code ignored;
  pipe.Socket().close(ignored);
}
template <class Handler>
void async_teardown(beast::role_type, Pipe& pipe, Handler&& handler) {
  beast_close_socket(pipe);
  asio::post(pipe.get_executor(), [h = std::forward<Handler>(handler)]() mutable { h(error_code{}); });
}

std::string EscapeQuery(std::string_view text) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string out;
  for (char c : text) {
    bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                 std::string_view("-_.~").find(c) != std::string_view::npos;
    if (plain)
      out += c;
    else
      out.append({'%', kDigits[uint8_t(c) >> 4], kDigits[uint8_t(c) & 15]});
  }
  return out;
}

struct Report {
  enum Kind { Connect, Disconnect, Error, Event, Answer } kind = Event;
  int id = 0;
  SocketPacket packet;
  std::string text;     // of the error
  size_t textSize = 0;  // of the arguments as received
};

class LineSocket;

// The part of a connection that runs on the network thread. Pending operations keep it alive, even if its owner is
// gone.
class Line : public std::enable_shared_from_this<Line> {
 public:
  Line(engine::Ref<LineSocket> owner, ServerAddress address, double connectSeconds)
      : owner_(owner), address_(std::move(address)), connectTime_(int64_t(connectSeconds * 1000)) {}

  // --- called on the main thread
  void Open() {
    asio::post(Network(), [self = shared_from_this()] { self->Resolve(); });
  }
  void Send(std::string text, std::optional<std::string> attachment) {
    asio::post(Network(), [self = shared_from_this(), text = std::move(text), body = std::move(attachment)]() mutable {
      if (self->over_) return;
      self->Write(false, std::move(text));
      if (body) self->Write(true, std::move(*body));
    });
  }
  void Close() {
    asio::post(Network(), [self = shared_from_this()] { self->End(); });
  }

 private:
  // Wraps the step that follows an asynchronous operation, so that it is only called after a success.
  template <class Step>
  auto Then(Step step) {
    return [self = shared_from_this(), step = std::move(step)](error_code e, auto&&... result) {
      if (self->over_) return;
      if (e) return self->Fail(e.message());
      step(std::forward<decltype(result)>(result)...);
    };
  }
  void Resolve() {
    limit_.expires_after(connectTime_);
    limit_.async_wait([self = shared_from_this()](error_code e) {
      if (!e) self->Fail("no answer in time");
    });
    resolver_.async_resolve(address_.host, address_.port,
                            Then([this](tcp::resolver::results_type found) { Reach(std::move(found)); }));
  }
  // Many networks resolve IPv6 addresses that they can't reach, and connecting to these never returns an error. So each
  // address only gets a short time while there are others.
  void Reach(tcp::resolver::results_type found) {
    auto hasten = [this, left = found.size()](error_code, const tcp::endpoint&) mutable {
      next_.expires_after(--left ? kPatience : connectTime_);
      // Compare the time: a timer that expired while the connection was being opened would otherwise cancel the next
      // step.
      next_.async_wait([self = shared_from_this()](error_code e) {
        if (self->next_.expiry() <= std::chrono::steady_clock::now()) self->stream_.next_layer().Socket().cancel(e);
      });
      return true;
    };
    asio::async_connect(stream_.next_layer().Socket(), found, hasten, Then([this](const tcp::endpoint&) {
                          next_.expires_at(asio::steady_timer::time_point::max());
                          Encrypt();
                        }));
  }
  void Encrypt() {
    stream_.next_layer().Socket().set_option(tcp::no_delay(true));  // saves 40 ms per request
    if (!address_.secure) return Shake();
    auto& tls = stream_.next_layer().Encrypt();
    SSL_set_tlsext_host_name(tls.native_handle(), address_.host.c_str());
    tls.set_verify_callback(asio::ssl::host_name_verification(address_.host));
    tls.async_handshake(asio::ssl::stream_base::client, Then([this] { Shake(); }));
  }
  void Shake() {
    SetSilence(std::chrono::seconds(45));
    stream_.read_message_max(kLargestMessage);
    std::string host = address_.host.find(':') == std::string::npos ? address_.host : '[' + address_.host + ']';
    stream_.async_handshake(host + ':' + address_.port, address_.target, Then([this] { Read(); }));
  }
  // Sets how long the server may be silent before the connection counts as dead.
  void SetSilence(std::chrono::milliseconds time) {
    stream_.set_option(websocket::stream_base::timeout{connectTime_, time, false});
  }
  void Read() {
    stream_.async_read(buffer_, Then([this](size_t) {
                         std::string data = beast::buffers_to_string(buffer_.data());
                         buffer_.consume(buffer_.size());
                         stream_.got_binary() ? ReadAttachment(std::move(data)) : ReadText(data);
                         if (!over_) Read();
                       }));
  }
  void ReadAttachment(std::string data) {
    if (!missing_) return Fail("an unexpected attachment");
    coming_.packet.attachments.push_back(std::move(data));
    if (--missing_ == 0) PostReport(std::exchange(coming_, {}));
  }
  void ReadText(std::string_view data) {
    if (missing_) return Fail("an attachment is missing");
    if (data == "2") return Write(false, "3");  // ping, pong
    if (data.starts_with("0")) return Greet(data.substr(1));
    if (data == "1" || data.starts_with("41")) return Fail("closed by the server");
    if (data.starts_with("40")) return Join();
    if (data.starts_with("44")) {
      engine::Document why;
      engine::Document::Parse(std::string(data.substr(2)), why);
      return Fail("refused: " + why["message"].Text());
    }
    if (data.starts_with("4")) ReadPacket(data.substr(1));
  }
  void Greet(std::string_view json) {
    engine::Document terms;
    engine::Document::Parse(std::string(json), terms);
    int64_t silence = terms["pingInterval"].Integer(25000) + terms["pingTimeout"].Integer(20000);
    SetSilence(std::chrono::milliseconds(std::clamp<int64_t>(silence, 100, 600000)));
    Write(false, "40");
  }
  void Join() {
    joined_ = true;
    limit_.cancel();
    PostReport({.kind = Report::Connect});
  }
  // "2["name",...]" is an event, "37[...]" the answer to request 7. Types 5 and 6 are the same with attachments, whose
  // number comes first: "52-["name",...]".
  void ReadPacket(std::string_view data) {
    char type = data.empty() ? 0 : data[0];
    data = data.substr(std::min<size_t>(1, data.size()));
    auto number = [&data] {
      size_t digits = std::min(data.find_first_not_of("0123456789"), data.size());
      uint32_t value = 0;
      engine::ParseNumber(data.substr(0, digits), value);
      data.remove_prefix(digits);
      return value;
    };
    if (!joined_ || (type != '2' && type != '3' && type != '5' && type != '6')) return;
    if (type >= '5') {
      missing_ = number();
      if (missing_ > kMostAttachments || !data.starts_with('-')) return Fail("an unreadable packet");
      data.remove_prefix(1);
    }
    coming_ = {.kind = type == '2' || type == '5' ? Report::Event : Report::Answer, .id = int(number())};
    coming_.textSize = data.size();
    auto& arguments = coming_.packet.arguments;
    if (!engine::Document::Parse(std::string(data), arguments) || arguments.GetKind() != engine::Document::Kind::List)
      return Fail("an unreadable packet");
    if (!missing_) PostReport(std::exchange(coming_, {}));
  }
  void Write(bool binary, std::string data) {
    out_.emplace_back(binary, std::move(data));
    if (out_.size() == 1) WriteNext();
  }
  void WriteNext() {
    stream_.binary(out_.front().first);
    stream_.async_write(asio::buffer(out_.front().second), Then([this](size_t) {
                          out_.pop_front();
                          if (!out_.empty()) WriteNext();
                        }));
  }
  void Fail(const std::string& why) {
    if (std::exchange(over_, true)) return;
    PostReport({.kind = joined_ ? Report::Disconnect : Report::Error, .text = why});
    End();
  }
  void End() {
    over_ = true;
    resolver_.cancel();
    limit_.cancel();
    next_.cancel();
    beast_close_socket(stream_.next_layer());
  }
  void PostReport(Report report);

  const engine::Ref<LineSocket> owner_;  // only used on the main thread
  const ServerAddress address_;
  const std::chrono::milliseconds connectTime_;
  tcp::resolver resolver_{Network()};
  websocket::stream<Pipe, false> stream_;
  asio::steady_timer limit_{Network()}, next_{Network()};
  beast::flat_buffer buffer_;
  std::deque<std::pair<bool, std::string>> out_;
  Report coming_;  // still waiting for its attachments
  size_t missing_ = 0;
  std::atomic<size_t> unread_ = 0;
  bool joined_ = false, over_ = false;
};

// The part of a connection that runs on the main thread.
class LineSocket final : public SocketIo {
 public:
  explicit LineSocket(SocketOptions options) {
    ServerAddress address;
    if (!ParseServerAddress(options.address, address)) {
      engine::Post([self = engine::Ref(this)] {
        if (self) self->onError("not an address that is safe to use");
      });
      return;
    }
    address.target += "?EIO=4&transport=websocket";
    for (auto& [key, value] : options.query) address.target += '&' + EscapeQuery(key) + '=' + EscapeQuery(value);
    line_ = std::make_shared<Line>(this, std::move(address), options.connectSeconds);
    line_->Open();
  }
  ~LineSocket() override {
    if (line_) line_->Close();
  }
  bool Connected() const override { return connected_; }
  void Emit(std::string_view event) override {
    if (connected_) line_->Send("42[" + Quoted(event) + ']', {});
  }
  void Emit(std::string_view event, std::string body, bool packed, OnAnswer onAnswer) override {
    if (!connected_) return;
    std::string text = "451-";
    if (onAnswer) {
      text += std::to_string(nextAnswer_);
      answers_[nextAnswer_++] = std::move(onAnswer);
    }
    text += '[' + Quoted(event) + ",{\"_placeholder\":true,\"num\":0}," + (packed ? "true]" : "false]");
    line_->Send(std::move(text), std::move(body));
  }
  void Disconnect() override {
    if (!connected_) return;
    line_->Close();
    Lose();
  }
  void Take(Report& report) {
    switch (report.kind) {
      case Report::Connect:
        connected_ = true;
        return onConnect();
      case Report::Disconnect:
        if (connected_) Lose();
        return;
      case Report::Error:
        return onError(report.text);
      case Report::Event: {
        std::string name = report.packet.arguments.At(0).Text();
        engine::Document rest = engine::Document::NewList();
        for (size_t i = 1; i < report.packet.arguments.Size(); ++i) rest.Add(report.packet.arguments.At(i));
        report.packet.arguments = std::move(rest);
        return connected_ ? onEvent(name, report.packet) : void();
      }
      case Report::Answer: {
        auto found = answers_.extract(report.id);
        if (found && connected_) found.mapped()(report.packet);
      }
    }
  }

 private:
  static std::string Quoted(std::string_view text) { return engine::Document(std::string(text)).ToJson(); }
  void Lose() {
    connected_ = false;
    answers_.clear();
    onDisconnect();
  }
  std::shared_ptr<Line> line_;  // null: the address was refused
  std::map<int, OnAnswer> answers_;
  int nextAnswer_ = 0;
  bool connected_ = false;
};

void Line::PostReport(Report report) {
  size_t size = 64 + report.textSize;
  for (auto& part : report.packet.attachments) size += part.size();
  if ((unread_ += size) > kMostUnread && !over_) return Fail("too much unread data");
  engine::Post([self = shared_from_this(), size, report = std::move(report)]() mutable {
    self->unread_ -= size;
    if (self->owner_) engine::Guarded("socket", [&] { self->owner_->Take(report); });
  });
}

engine::Own<SocketIo> OpenLine(SocketOptions options) { return engine::New<LineSocket>(std::move(options)); }
SocketOpener opener = &OpenLine;
}  // namespace

SocketOpener SetSocketOpener(SocketOpener next) { return std::exchange(opener, next); }
engine::Own<SocketIo> OpenSocket(SocketOptions options) { return opener(std::move(options)); }
