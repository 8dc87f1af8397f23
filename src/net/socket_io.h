#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/document.h"
#include "engine/object/callback.h"

struct SocketOptions {
  std::string address;                                     // http, https, ws or wss, with the path
  std::vector<std::pair<std::string, std::string>> query;  // said once, when the line opens
  double connect_seconds = 20;
};

// What came with an event or an answer.
struct SocketPacket {
  engine::Document arguments;  // a list
  std::vector<std::string> attachments;
  const std::string& Body() const;  // the first attachment, or nothing
};

// One Socket.IO line: a WebSocket from the start, the root namespace, no attempts of its own to open it again. It opens
// by itself. Everything is told on the main thread, at the start of a frame; the server's pings are answered on the
// network thread, so that a long load does not lose the line.
class SocketIo : public engine::Object {
 public:
  engine::Callback<void()> on_connect;
  engine::Callback<void()> on_disconnect;               // after on_connect
  engine::Callback<void(const std::string&)> on_error;  // instead of on_connect: refused, unreachable, too late
  engine::Callback<void(const std::string& name, const SocketPacket&)> on_event;
  using OnAnswer = engine::Callback<void(const SocketPacket&)>;

  virtual bool Connected() const = 0;
  // Sends nothing while it is not connected.
  virtual void Emit(std::string_view event) = 0;
  virtual void Emit(std::string_view event, std::string body, bool packed, OnAnswer on_answer = nullptr) = 0;
  // Calls on_disconnect inside this call, when it was connected.
  virtual void Disconnect() = 0;
};

// Tests put their own in place.
using SocketOpener = engine::Own<SocketIo> (*)(SocketOptions);
SocketOpener SetSocketOpener(SocketOpener opener);  // answers the one before
engine::Own<SocketIo> OpenSocket(SocketOptions options);
