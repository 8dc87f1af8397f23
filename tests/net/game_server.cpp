#include "game_server.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "engine/data/text.h"
#include "net_fixture.h"

bool GameServer::HasNode() { return std::system("command -v node >/dev/null") == 0; }

GameServer::GameServer(const std::string& options) : options_(options) {
  char folder[] = "/tmp/game-server-XXXXXX";
  folder_ = mkdtemp(folder);
  Start();
}
GameServer::~GameServer() {
  Stop();
  std::filesystem::remove_all(folder_);
}

void GameServer::Start() {
  std::vector<std::string> parts{"node",  "server/server.js", "--control", "--check", "--secret",
                                 kSecret, "--data",           folder_,     "--port",  std::to_string(port_)};
  std::istringstream words(options_);
  for (std::string word; words >> word;)  // a folder's name may hold spaces
    if (word.starts_with("--") || parts.back().starts_with("--"))
      parts.push_back(word);
    else
      parts.back() += ' ' + word;
  std::vector<char*> arguments;
  for (auto& part : parts) arguments.push_back(part.data());
  arguments.push_back(nullptr);

  int ends[2];
  if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe");
  process_ = fork();
  if (!process_) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // a test that crashes leaves no server behind
    dup2(ends[1], STDOUT_FILENO);
    execvp(arguments[0], arguments.data());
    _exit(1);
  }
  close(ends[1]);
  std::string line;
  char c;
  while (read(ends[0], &c, 1) == 1 && c != '\n') line += c;
  close(ends[0]);
  if (!line.starts_with("ready ")) throw std::runtime_error("the game server does not start: is 'npm ci' done?");
  address_ = line.substr(6);
  engine::ParseNumber(std::string_view(address_).substr(address_.rfind(':') + 1), port_);
}

void GameServer::Stop() {
  if (!process_) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
  process_ = 0;
}
bool GameServer::HasEnded() {
  if (process_ && waitpid(process_, nullptr, WNOHANG) == process_) process_ = 0;
  return !process_;
}
void GameServer::Freeze(bool frozen) { kill(process_, frozen ? SIGSTOP : SIGCONT); }
void GameServer::FillDisk(bool full) {
  const rlimit longest{full ? 0 : RLIM_INFINITY, RLIM_INFINITY};
  prlimit(process_, RLIMIT_FSIZE, &longest, nullptr);
}

std::string GameServer::Control(const std::string& command) { return Fetch(address_ + "/control/" + command); }
