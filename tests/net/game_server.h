#pragma once
#include <string>

// The game's own server, started for one test on a free port, with an empty state. Needs the command node.
class GameServer {
 public:
  static bool HasNode();
  // Options as the server takes them: "--ping 300".
  explicit GameServer(const std::string& options = "");
  ~GameServer();
  const std::string& Address() const { return address_; }
  const std::string& Folder() const { return folder_; }  // of its state
  static constexpr const char* kSecret = "test-secret";

  // A command of /control/, such as "expire" or "profile?player=10001&version=9".
  std::string Control(const std::string& command);
  void Stop();   // at once, as a crash would
  void Start();  // again: the same port, the same state
  void Freeze(bool frozen);
  void FillDisk(bool full);  // while it is full, the server can't write to any file
  bool HasEnded();           // by itself

 private:
  std::string options_, folder_, address_;
  int process_ = 0, port_ = 0;
};
