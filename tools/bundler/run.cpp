/*
 * Starts a child process with its standard input and output tied to two pipes, feeds it from a
 * second thread while the calling thread collects what it prints, and then waits for it to end.
 */
#include "run.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <thread>

extern char** environ;

std::string Run(const std::vector<std::string>& command, const std::string& input) {
  int in[2], out[2];
  // The child keeps just the copies made by adddup2. If it inherited the write end of its own
  // input, it would never see that input end.
  if (pipe2(in, O_CLOEXEC) != 0 || pipe2(out, O_CLOEXEC) != 0) throw std::runtime_error("can't create a pipe");
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, in[0], 0);
  posix_spawn_file_actions_adddup2(&actions, out[1], 1);
  std::vector<char*> arguments;
  for (auto& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  pid_t child = 0;
  int failed = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  close(in[0]);
  close(out[1]);
  std::string printed;
  if (!failed) {
    // Writing and reading in one thread could block both processes, each waiting on a full pipe.
    std::thread writer([&] {
      for (size_t at = 0; at < input.size();) {
        ssize_t wrote = write(in[1], input.data() + at, input.size() - at);
        if (wrote <= 0) break;
        at += size_t(wrote);
      }
      close(in[1]);
    });
    char buffer[65536];
    for (ssize_t got; (got = read(out[0], buffer, sizeof buffer)) > 0;) printed.append(buffer, size_t(got));
    writer.join();
  } else {
    close(in[1]);
  }
  close(out[0]);
  int status = 0;
  if (!failed) waitpid(child, &status, 0);
  if (failed || status != 0) throw std::runtime_error(command[0] + " failed");
  return printed;
}
