// Records paths for the marble machine: for each force of the spring and each result, the two shortest shots that lead
// to it, among many random ones.
//   marbles content/Configs/Marbles/road.json
#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <vector>

#include "engine/data/random.h"
#include "liveops/boards/marbles/machine.h"

using namespace machine;

namespace {

constexpr int32_t kForces = 5, kCounted = 11, kShots = 900'000;
constexpr size_t kRoads = 2;
constexpr float kStep = 1 / 1000.f, kLongest = 9, kKick = 430, kSpring = 0.72f;
constexpr int32_t kResults[] = {2, 3, 5, 6, 8, 10, 15, 20, 30, 50, 60, 100};

// A result of 0 marks a shot that doesn't count. It isn't among kResults, so main drops it.
struct Road {
  std::vector<Flight> flights;
  int32_t result = 0;
  float seconds = 0;
};

// Simulates one marble as a chain of flights, each from one bounce to the next. Play uses up the
// state that the constructor sets, so each shot needs a new object.
class Shot {
 public:
  Shot(int32_t force, engine::Random& chance) : chance_(chance) {
    at_ = kStart;
    // The strongest force, 4, starts at 1850 to 1910, because chance moves 1880 by up to 30.
    speed_ = {0, 1600 + 70 * float(force) + chance.Range(-30.f, 30.f)};
    Begin();
  }
  Road Play() {
    while (time_ < kLongest && at_.y > kFloor) Step();
    // Drops shots that take too long, come down in the lane at the right, or never touch a pillar.
    if (time_ >= kLongest || at_.x > kLane || hits_ == 0) return {};
    End(0);
    // The share of the width picks the slot. Without the clamp, a marble exactly at kLane would
    // get an index one past the last slot.
    const auto slot = size_t(std::clamp(at_.x / kLane * float(kSlots.size()), 0.f, float(kSlots.size()) - 1));
    return {flights_, PillarPart(hits_, kCounted) * kSlots[slot], time_};
  }

 private:
  // Rounds the start of the flight to what the file stores. Step computes places from these
  // rounded values, so the simulated path is the one that is written and rounding errors don't add
  // up unseen.
  void Begin() {
    flight_ = {int32_t(std::lround(at_.x)),
               int32_t(std::lround(at_.y)),
               int32_t(std::lround(speed_.x)),
               int32_t(std::lround(speed_.y)),
               0,
               0};
    since_ = 0;
  }
  void End(int32_t pillar) {
    flight_.ms = int32_t(std::lround(since_ * 1000));
    flight_.pillar = pillar;
    if (flight_.ms > 0) flights_.push_back(flight_);
  }
  void Step() {
    since_ += kStep;
    time_ += kStep;
    at_ = At(flight_, since_);
    speed_ = {float(flight_.vx), float(flight_.vy) - kGravity * since_};
    // Stays set once the marble has left the lane. From then on the right wall is at kLane instead
    // of kWidth, so it can't fall back in.
    if (at_.x < kLane - 2 * kMarble) out_ = true;
    const float right = out_ ? kLane : kWidth;
    if (at_.x < kMarble) return Bounce({1, 0}, 0);
    if (at_.x > right - kMarble) return Bounce({-1, 0}, 0);
    if (!out_ && at_.y < kHeight - 170 && at_.x < kLane + kMarble) return Bounce({1, 0}, 0);
    if (at_.y > kHeight - kMarble) return Bounce({0, -1}, 0);
    constexpr float kSlant = 0.70711f;  // the slanted corner, which turns the marble to the left
    // The corner is the line where x + y is kWidth + kHeight - 130. kSlant turns the difference in
    // that sum into a distance from the line.
    if ((at_.x - kWidth + at_.y - kHeight + 130) * kSlant > -kMarble) return Bounce({-kSlant, -kSlant}, 0);
    for (size_t i = 0; i < kPillars.size(); ++i) {
      const Place away{at_.x - kPillars[i].x, at_.y - kPillars[i].y};
      const float square = away.x * away.x + away.y * away.y;
      if (square >= (kPillar + kMarble) * (kPillar + kMarble)) continue;
      const float far = std::sqrt(square);
      // Pillars count from 1, since 0 stands for walls and for the end of the path.
      return Bounce({away.x / far, away.y / far}, int32_t(i) + 1);
    }
  }
  void Bounce(Place normal, int32_t pillar) {
    const float into = speed_.x * normal.x + speed_.y * normal.y;
    // The marble already moves away from the surface. It may still overlap it for some steps after
    // a bounce, and mustn't bounce again.
    if (into >= 0) return;
    // An impact of 500 leaves a wall with 360, but a pillar with 430, because pillars kick with at
    // least kKick.
    const float out = pillar ? std::max(-into * kSpring, kKick) : -into * kSpring;
    speed_ = {speed_.x + (out - into) * normal.x, speed_.y + (out - into) * normal.y};
    if (pillar) speed_.x += chance_.Range(-25.f, 25.f), ++hits_;
    // The old flight must be closed before Begin overwrites it, and Begin needs the new speed set
    // above.
    End(pillar);
    Begin();
  }

  engine::Random& chance_;
  Place at_{}, speed_{};
  Flight flight_{};
  std::vector<Flight> flights_;
  float since_ = 0, time_ = 0;
  int32_t hits_ = 0;
  bool out_ = false;
};

}  // namespace

int main(int count, char** names) {
  if (count != 2) return std::cerr << "Usage: marbles content/Configs/Marbles/road.json\n", 1;
  // The fixed seed makes each run try the same shots.
  engine::Random chance(7);
  std::map<std::pair<int32_t, int32_t>, std::vector<Road>> kept;
  for (int32_t i = 0; i < kShots; ++i) {
    const int32_t force = i % kForces;
    Road road = Shot(force, chance).Play();
    if (!std::ranges::count(kResults, road.result)) continue;
    auto& best = kept[{force, road.result}];
    best.push_back(std::move(road));
    // Sorting before the cut drops the slowest, so a list never holds more than three roads, and
    // two after each round.
    std::ranges::sort(best, {}, &Road::seconds);
    if (best.size() > kRoads) best.pop_back();
  }
  std::ofstream out(names[1]);
  int32_t id = 0;
  float seconds = 0;
  for (int32_t force = 0; force < kForces; ++force)
    for (int32_t result : kResults) {
      const auto& best = kept[{force, result}];
      if (best.size() < kRoads)
        return std::cerr << "too few paths for force " << force << " and result " << result << '\n', 1;
      for (const Road& road : best) {
        // Operands of << are evaluated from left to right, so the test sees the old id: the first
        // entry opens the array and gets id 1.
        out << (id ? ",\n" : "[\n") << "{\"Id\":" << ++id << ",\"Force\":" << force << ",\"Result\":" << result
            << ",\"Path\":[";
        for (size_t i = 0; i < road.flights.size(); ++i) {
          const Flight& f = road.flights[i];
          out << (i ? "," : "") << f.x << ',' << f.y << ',' << f.vx << ',' << f.vy << ',' << f.ms << ',' << f.pillar;
        }
        out << "]}";
        seconds += road.seconds;
      }
    }
  out << "\n]\n";
  std::cout << id << " paths, " << seconds / float(id) << " s each\n";
}
