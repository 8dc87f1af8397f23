#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/document.h"
#include "engine/object/callback.h"

struct SocketOptions {
  std::string address;                                     // http, https, ws or wss, with the path
  std::vector<std::pair<std::string, std::string>> query;  // sent once, when the connection opens
  double connectSeconds = 20;
};

// The data of an event or an answer.
struct SocketPacket {
  engine::Document arguments;  // a list
  std::vector<std::string> attachments;
  const std::string& Body() const;  // the first attachment; empty if there is none
};

// A Socket.IO connection. It is a WebSocket from the start, and only uses the root namespace. It opens by itself, but
// doesn't reconnect. All callbacks are called on the main thread, in the Inbox stage of a frame. The server's pings are
// answered on the network thread, so that the connection survives a long loading time.
class SocketIo : public engine::Object {
 public:
  engine::Callback<void()> onConnect;
  engine::Callback<void()> onDisconnect;               // only after onConnect
  engine::Callback<void(const std::string&)> onError;  // instead of onConnect: refused, unreachable or timed out
  engine::Callback<void(const std::string& name, const SocketPacket&)> onEvent;
  using OnAnswer = engine::Callback<void(const SocketPacket&)>;

  virtual bool Connected() const = 0;
  // Does nothing while it isn't connected.
  virtual void Emit(std::string_view event) = 0;
  virtual void Emit(std::string_view event, std::string body, bool packed, OnAnswer onAnswer = nullptr) = 0;
  // If it was connected, onDisconnect is called during this call.
  virtual void Disconnect() = 0;
};

// Lets tests replace the function that opens sockets.
using SocketOpener = engine::Own<SocketIo> (*)(SocketOptions);
SocketOpener SetSocketOpener(SocketOpener opener);  // returns the previous one
engine::Own<SocketIo> OpenSocket(SocketOptions options);
