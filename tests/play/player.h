#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/log.h"
#include "engine/scene/node.h"
#include "tests/play/scenario.h"

// Plays the game like a person: looks for something on the screen, taps, drags, types, and waits for the result. Time
// is simulated, so nothing here sleeps unless the scenario is online.
//
//   Player player;
//   player.Open("Prefabs/UI/UIPause/UIPausePopup");
//   player.Tap("Continue");
//   EXPECT_TRUE(player.Waits([&] { return !player.Sees("Pause"); }));
//
// With GAME_PICTURES set to a folder, Picture() saves what a player would see; otherwise nothing is drawn.
// GAME_SIZE="1536 2048" sets the size of the screen, GAME_NOTCH=60 cuts that many pixels off its top, and
// GAME_LANGUAGE=th sets the language.
class Player {
 public:
  explicit Player(Scenario scenario = {});
  ~Player();

  engine::Ref<engine::Node> Root() const { return canvas_; }
  engine::Ref<engine::Node> Open(std::string_view address);  // a single template; UIViewSystem opens whole views

  // Finds a node by the text that it shows, or by its path, such as "Root/CloseButton", from anywhere on the canvas.
  // Only active nodes count. If there are several, returns one that a finger could reach.
  engine::Ref<engine::Node> Find(std::string_view what) const;
  bool Sees(std::string_view what) const { return bool(Find(what)); }
  std::string Text(std::string_view what) const;  // of the label there

  // If there is nothing to tap, or something else covers it, returns false and fails the test.
  bool Tap(std::string_view what);
  bool TapSoon(std::string_view what);  // waits, up to 3 s, until it can be tapped
  bool TapAt(engine::Vec2 pixels);
  // Taps where a lesson points. Returns false if there is none.
  bool FollowsLesson();
  // Drags by a distance in units of the canvas. A list that was flung moves on for a while, and a tap only stops it.
  bool Drag(std::string_view what, engine::Vec2 by, double seconds = 0.3);
  void Type(std::string_view text);

  void Play(double seconds);
  // Closes the windows that open by themselves, as players do, until no more come. Returns their names.
  std::vector<std::string> LeaveWindows();
  bool Waits(const std::function<bool()>& until, double mostSeconds = 10);
  engine::Vec2 PixelsOf(const engine::Node& node) const;  // of its middle
  void Picture(const std::string& name);
  int TakeFaults();  // the number of logged faults since the last call; the test fails if any aren't taken

 private:
  void Frame();

  Scenario scenario_;
  double due_ = 0;  // when the next frame is due, in seconds of real time
  int faults_ = engine::FaultCount();
  engine::Ref<engine::Node> game_, canvas_;
};
