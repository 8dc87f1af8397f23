#pragma once
#include <algorithm>
#include <map>

#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "tests/modes/match/match_player.h"

// Plays a level like a person, and reports how hard it was. Sees only what a finger could hit, takes as long as people
// to find a kind of toy, finishes triples first, then takes targets, and then clears what lies on them.
class Solver {
 public:
  Solver(MatchPlayer& player, uint64_t seed) : player_(player), match_(player.Start()), chance_(seed) {}

  struct Report {
    bool won = false;
    float part = 0;  // share of the level's time that was used
    int32_t taps = 0;
    size_t toys = 0, most = 0;  // in the pile at the start; at once in the bar
    float inView = 0;           // share of the targets that were visible at the start
  };
  Report Play() {
    Report report;
    auto& board = match_->GetBoard();
    const float time = match_->Data()->LastTimes;
    report.toys = board.Toys().size();
    int32_t targets = 0, seen = 0;
    for (auto& goal : match_->Rules().Goals()) targets += goal.left;
    for (auto& [kind, toys] : See()) seen += match_->Rules().IsGoal(kind) ? int32_t(toys.size()) : 0;
    report.inView = float(seen) / float(std::max(targets, 1));
    int32_t last = 0;
    for (; !match_->Rules().Settled() && spent_ < 4 * time; ++report.taps) {
      auto view = See();
      const int32_t kind = Choose(view, last);
      if (!kind) break;
      size_t all = 0;
      for (auto& [id, toys] : view) all += toys.size();
      const bool goesOn = kind == last && board.GetBar().CountOf(kind) > 0;
      spent_ += goesOn ? 0.45f + 0.011f * float(all) : 0.6f + 0.024f * float(all);
      last = kind;
      board.Take({view[kind].front()});
      report.most = std::max(report.most, board.GetBar().Toys().size());
      if (board.GetBar().Full()) break;
      player_.Player::Play(0.4);
    }
    report.won = match_->Rules().Settled() && match_->Data()->win;
    report.part = spent_ / time;
    return report;
  }

 private:
  using View = std::map<int32_t, std::vector<engine::Ref<Toy>>>;
  // Casts a grid of rays. A toy counts if the spot that is visible is large enough for a finger.
  View See() {
    auto& tray = match_->GetBoard().GetTray();
    const engine::Vec2 screen = engine::ScreenSize();
    const float step = screen.y / 96;
    std::map<Toy*, int> hits;
    for (float x = step / 2; x < screen.x; x += step)
      for (float y = screen.y * 0.2f; y < screen.y * 0.93f; y += step) {
        engine::Vec3 from, way;
        tray.GetCamera()->ScreenRay({x, y}, from, way);
        if (auto hit = engine::PhysicsWorld::Main().Ray(from, way, 100, engine::LayerBit(engine::kToyLayer)))
          if (auto toy = match_->GetBoard().ToyOf(hit.body->node()); toy && toy->InPile()) ++hits[toy.get()];
      }
    View view;
    for (auto& toy : match_->GetBoard().Toys())
      if (auto hit = hits.find(toy.get()); hit != hits.end() && hit->second >= 7) view[toy->Id()].push_back(toy);
    return view;
  }
  int32_t Choose(const View& view, int32_t last) {
    auto& bar = match_->GetBoard().GetBar();
    const int32_t room = int32_t(bar.Slots() - bar.Toys().size());
    int32_t best = 0;
    float worth = -1e9f;
    for (auto& [kind, toys] : view) {
      const int32_t have = int32_t(bar.CountOf(kind)), need = 3 - have, there = int32_t(toys.size());
      bool wanted = false;
      for (auto& goal : match_->Rules().Goals()) wanted |= goal.toy->Id == kind && goal.left > 0;
      float value;
      if (there >= need) {
        if (need > room) continue;
        value = 100 + (wanted ? 60.f : 0) + float(have * 30 - need * 5);
      } else {
        value = (wanted ? 20.f : -40.f) + float(have * 10 + there * 3 - (7 - room) * 12) - (room <= 1 ? 200.f : 0);
      }
      if (kind == last && have) value += 25;
      value += chance_.Range(0.f, 12.f);
      if (value > worth) worth = value, best = kind;
    }
    return best;
  }

  MatchPlayer& player_;
  engine::Ref<Match> match_;
  engine::Random chance_;
  float spent_ = 0;
};
