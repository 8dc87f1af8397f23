// Makes screw levels, and proves that each can be won. Their measurements, and an order that wins, are stored beside
// them.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/scene/asset.h"
#include "level_file.h"
#include "maker.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

// The highest level that KeepRow looks for when it seeks the place of a new row.
constexpr int32_t kLast = 100;
std::string folder;  // content/ScrewGame

// Returns the start of a level's row in a table.
std::string RowStart(int32_t level) { return Format("| {0} |", level); }
// The line break and the closing bar make the match exact: level 7 doesn't find the row of level
// 70. A row in the first line of the text isn't found. If the last row has no line break, the
// length wraps to a huge number and substr stops at the end of the text.
std::string RowOf(const std::string& text, int32_t level) {
  const size_t at = text.find("\n" + RowStart(level));
  return at == text.npos ? "" : text.substr(at + 1, text.find('\n', at + 1) - at - 1);
}
// Replaces the level's row, or inserts one before the next higher level that has a row: with rows
// 3, 7 and 9, level 5 goes before 7. Without a higher one it goes to the end, so the text has to
// end with a line break.
void KeepRow(const std::string& name, int32_t level, const std::string& cells) {
  std::string text;
  ReadFile(folder + name, text);
  const std::string row = RowStart(level) + cells;
  if (auto old = RowOf(text, level); !old.empty()) {
    text.replace(text.find("\n" + old) + 1, old.size(), row);
  } else {
    size_t at = text.size();
    for (int32_t next = level + 1; next <= kLast && at == text.size(); ++next)
      if (auto after = RowOf(text, next); !after.empty()) at = text.find("\n" + after) + 1;
    text.insert(at, row + "\n");
  }
  ReplaceFile(folder + name, text);
}
// Removing a screw also removes those that are joined to it, so they need no tap of their own: if
// a is joined to b, the order a, b, c takes 2 taps.
void KeepNumbers(int32_t level, const Made& made) {
  int32_t taps = 0;
  std::vector<std::string> ids;
  std::vector<bool> out(made.plan.screws.size());
  for (int32_t screw : made.order) {
    ids.push_back(std::to_string(made.plan.screws[size_t(screw)].id));
    taps += !out[size_t(screw)];
    for (auto& held : made.plan.blockers)
      if (held.kind == ScrewBlocker::ConnectBlocker && held.screw == screw)
        for (int32_t other : held.others) out[size_t(other)] = true;
  }
  auto& n = made.numbers;
  const std::string cells = Format(" {0} | {1} | {2} | {3:0} % | {4} | {5:0} |", made.plan.screws.size(),
                                   made.plan.panels.size(), taps, n.ease * 100, n.fullest, n.seconds);
  KeepRow("/README.md", level, cells);
  KeepRow("/orders.md", level, " " + Join(ids, " ") + " |");
  std::printf("%d: %s losers removed %.0f %% of the screws\n", level, cells.c_str(), n.lostAt * 100);
  std::fflush(stdout);
}

bool Read(int32_t level, ScrewPlan& plan) {
  auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", level));
  const std::string fault = file ? ReadScrewPlan(file->Text(), plan) : "its file is missing";
  if (!fault.empty()) std::printf("level %d: %s\n", level, fault.c_str());
  return fault.empty();
}
bool IsByHand(int32_t level) { return level <= 8 || level == 10; }
bool MakeOne(int32_t level) {
  if (IsByHand(level)) return std::printf("level %d is made by hand; use 'measure' instead\n", level), false;
  auto made = MakeLevel(level);
  // An empty plan is how MakeLevel reports failure; the stored files then stay as they were.
  if (made.plan.screws.empty()) return std::printf("level %d: found no board that can be won\n", level), false;
  ReplaceFile(Format("{0}/Config/ss_{1}.screws", folder, level), WriteLevel(made.plan, level));
  KeepNumbers(level, made);
  return true;
}
// Returns the winning order that is stored for this level.
std::vector<int32_t> WrittenOrder(int32_t level, const ScrewPlan& plan) {
  std::string text;
  ReadFile(folder + "/orders.md", text);
  std::vector<int32_t> order;
  const std::string row = RowOf(text, level);
  // Skips the level number, which would otherwise be read as an id. Of "| 12 | 4 1 3 |" this
  // leaves 4, 1, 3 and a bar, which isn't a number. The min keeps substr from throwing if there is
  // no row.
  for (auto word : Split(std::string_view(row).substr(std::min(row.size(), RowStart(level).size())), ' '))
    if (int32_t id = 0; ParseNumber(word, id))
      for (size_t i = 0; i < plan.screws.size(); ++i)
        if (plan.screws[i].id == id) order.push_back(int32_t(i));
  return order;
}
// Measures a level that was made by hand. Keeps its stored order if that wins; otherwise it takes that of a careless
// player who has won.
bool MeasureOne(int32_t level) {
  constexpr int kPlayers = 400;
  Made made;
  if (!Read(level, made.plan)) return false;
  Random chance(1);
  made.order = WrittenOrder(level, made.plan);
  bool good = Proves(made.plan, made.order, made.numbers);
  for (int i = 0; i < kPlayers && !good; ++i) {
    auto player = PlayCarelessly(made.plan, chance);
    made.order = player.order;
    // Wins keeps the highest `fullest`, so the numbers of an order that failed must not carry
    // over.
    made.numbers = {};
    good = player.won && Proves(made.plan, made.order, made.numbers);
  }
  if (!good) return std::printf("level %d: no simulated player has won it\n", level), false;
  // With an aim of 0.5, a level that is won in 3 to 9 of the first 12 games gets all 40; otherwise
  // its share comes from those 12.
  Measure(made.plan, chance, 0.5f, made.numbers);
  if (made.numbers.stuck)
    return std::printf("level %d: %d simulated players got stuck\n", level, made.numbers.stuck), false;
  KeepNumbers(level, made);
  return true;
}
bool ProveOne(int32_t level) {
  ScrewPlan plan;
  if (!Read(level, plan)) return false;
  const auto order = WrittenOrder(level, plan);
  // Panels fall a little differently in each build and sometimes get caught, so one of three speeds is enough.
  Numbers numbers;
  for (float pause : {kCalm, 1.f, 2.f})
    if (Wins(plan, order, pause, numbers)) return true;
  return std::printf("level %d: its stored order doesn't win\n", level), false;
}

}  // namespace

int main(int count, char** words) {
  struct Task {
    std::string_view name;
    bool (*one)(int32_t level);
  };
  constexpr Task kTasks[] = {{"make", &MakeOne}, {"measure", &MeasureOne}, {"prove", &ProveOne}};
  // The count is checked first, so words[1] is read only if it is there. In the same way, words[3]
  // and words[4] are read below only after a task was found.
  const auto task =
      std::find_if(std::begin(kTasks), std::end(kTasks), [&](auto& t) { return count == 5 && t.name == words[1]; });
  int32_t first = 0, last = 0;
  if (task == std::end(kTasks) || !ParseNumber(words[3], first) || !ParseNumber(words[4], last)) {
    std::puts(
        "screw_levels make CONTENT FIRST LAST     generates these levels\n"
        "screw_levels measure CONTENT FIRST LAST  measures handmade levels in the built content\n"
        "screw_levels prove CONTENT FIRST LAST    checks that the stored orders win in the built content");
    return 2;
  }
  folder = std::string(words[2]) + "/ScrewGame";
  UseBuiltContent();
  bool good = true;
  // Goes on after a failure, so that one run reports on each level of the range.
  for (int32_t level = first; level <= last; ++level) good &= task->one(level);
  std::fflush(stdout);
  // _Exit runs no destructors of static objects and may not flush, so stdout is flushed by hand
  // before it. The result is 1 if at least one level failed; wrong arguments gave 2 above.
  std::_Exit(good ? 0 : 1);
}
