#include <GLES3/gl3.h>
#include <dlfcn.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "tests/bench.h"

namespace {

auto& All() {
  static std::vector<Bench> all;
  return all;
}
constexpr int kRounds = 15;
constexpr double kPhone = 5;  // how many times longer an inexpensive phone takes

// Returns the processor time of this process in µs, which hardly depends on what else the machine does.
double Now() {
  timespec now;
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e6 + double(now.tv_nsec) / 1e3;
}
double Once(const std::function<void(int)>& work, int times) {
  const double start = Now();
  work(times);
  return (Now() - start) / times;
}
double Median(std::vector<double> v) {
  std::nth_element(v.begin(), v.begin() + std::ptrdiff_t(v.size() / 2), v.end());
  return v[v.size() / 2];
}
bool Measure(const Bench& b) {
  if (b.amount) {
    const double amount = b.amount();
    std::printf("%-34s %12.3f               budget %-32.3f %s\n", b.name.c_str(), amount, b.most,
                amount <= b.most ? "ok" : "OVER");
    return amount <= b.most;
  }
  std::vector<double> ours, bare;
  for (int i = 0; i < kRounds; ++i) {  // in turn, so that other load on the machine affects both
    ours.push_back(Once(b.ours, b.times));
    if (b.after) b.after();
    if (b.bare) bare.push_back(Once(b.bare, b.times));
  }
  double us = Median(ours), ratio = b.bare ? us / std::max(Median(bare), 1e-6) : 0;
  const double mostMs = b.phoneMs > 0 ? b.phoneMs / kPhone : b.mostMs;
  bool fine = (mostMs <= 0 || us <= mostMs * 1000) && (b.mostRatio <= 0 || ratio <= b.mostRatio);
  std::string budget;
  if (b.mostRatio > 0) budget += "x" + std::to_string(b.mostRatio).substr(0, 5);
  if (mostMs > 0) budget += (budget.empty() ? "" : ", ") + std::to_string(mostMs * 1000).substr(0, 8) + " us";
  if (b.phoneMs > 0) budget += " (phone " + std::to_string(b.phoneMs).substr(0, 4) + " ms)";
  std::printf("%-34s %12.3f us  %8s  budget %-32s %s\n", b.name.c_str(), us,
              b.bare ? ("x" + std::to_string(ratio).substr(0, 5)).c_str() : "-", budget.empty() ? "-" : budget.c_str(),
              fine ? "ok" : "OVER");
  return fine;
}

// Returns memory for the largest texture with all its mipmaps.
char* ChipMemory() {
  static std::vector<char> all(96 << 20, 1);
  UseResult(all.data());
  return all.data();
}

}  // namespace

// Graphics chips use compressed textures as they are. The driver of this machine would unpack them into four times the
// memory, which takes longer than everything else that a window does. So these two functions replace the driver's. They
// only clear and fill as much memory as a chip would need, and always the same memory, because new memory is slow in a
// virtual machine.
void glTexStorage2D(GLenum kind, GLsizei sizes, GLenum format, GLsizei width, GLsizei height) {
  static const auto driver = reinterpret_cast<decltype(&glTexStorage2D)>(dlsym(RTLD_NEXT, "glTexStorage2D"));
  if (format != GL_COMPRESSED_RGBA8_ETC2_EAC) return driver(kind, sizes, format, width, height);
  driver(kind, 1, format, 4, 4);
  std::memset(ChipMemory(), 0, size_t(width) * size_t(height) * (sizes > 1 ? 4 : 3) / 3);
}
void glCompressedTexSubImage2D(GLenum, GLint, GLint, GLint, GLsizei, GLsizei, GLenum, GLsizei size, const void* data) {
  std::memcpy(ChipMemory(), data, size_t(size));
}

bool AddBench(Bench bench) { return All().push_back(std::move(bench)), true; }

// Each benchmark runs in a process of its own, so that nothing that it leaves behind slows down the next one.
int main(int count, char** words) {
  bool fine = true, found = false;
  for (auto& b : All()) {
    if (count > 1 && b.name.find(words[1]) == b.name.npos) continue;
    found = true;
    std::fflush(stdout);
    pid_t child = fork();
    if (child == 0) return Measure(b) ? 0 : 1;
    int status = 1;
    if (child < 0 || waitpid(child, &status, 0) < 0 || status != 0) {
      fine = false;
      if (!WIFEXITED(status)) std::printf("%s ended with signal %d\n", b.name.c_str(), WTERMSIG(status));
    }
  }
  return !found ? 2 : fine ? 0 : 1;  // 2: no benchmark has that name
}
