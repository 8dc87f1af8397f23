#include "sound.h"

#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "run.h"

namespace fs = std::filesystem;
using namespace engine;

namespace {

// A folder of its own that goes with this object.
class Workshop {
 public:
  Workshop() {
    static std::atomic<int> count = 0;
    folder_ = fs::temp_directory_path() / Format("sounds{0}-{1}", int64_t(getpid()), count++);
    fs::create_directories(folder_);
  }
  ~Workshop() {
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
  }
  std::string File(std::string_view name) const { return folder_ / name; }

 private:
  fs::path folder_;
};

}  // namespace

std::string MakeSound(const std::string& recipe) {
  Workshop workshop;
  std::vector<std::string> voices;
  for (auto line : Split(recipe, '\n', false)) {
    if (Trim(line).empty() || line.starts_with('#')) continue;
    std::string voice = workshop.File(Format("{0}.wav", voices.size()));
    std::vector<std::string> command{"sox", "-n", "-r", "44100", "-c", "1", "-b", "16", voice};
    for (auto word : Split(Trim(line), ' ', false)) command.emplace_back(word);
    Run(command);
    voices.push_back(voice);
  }
  if (voices.empty()) throw std::runtime_error("no voices");
  std::vector<std::string> mix{"sox"};
  if (voices.size() > 1) mix.push_back("-m");
  mix.insert(mix.end(), voices.begin(), voices.end());
  std::string whole = workshop.File("whole.ogg"), bytes;
  for (const char* word : {"-t", "vorbis", "-C", "6"}) mix.emplace_back(word);
  mix.push_back(whole);
  for (const char* word : {"gain", "-n", "-3"}) mix.emplace_back(word);
  Run(mix);
  if (ReadFile(whole, bytes) != FileResult::Done) throw std::runtime_error("the sound was not written");
  return bytes;
}
