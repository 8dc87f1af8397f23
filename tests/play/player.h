#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/log.h"
#include "engine/scene/node.h"
#include "tests/play/scenario.h"

// Plays the game as a person would: looks for what is on the screen, taps, drags and types there, and waits for what
// comes of it. Time is the game's own: nothing here sleeps.
//
//   Player player;
//   player.Open("Prefabs/UI/UIPause/UIPausePopup");
//   player.Tap("Continue");
//   EXPECT_TRUE(player.Waits([&] { return !player.Sees("Pause"); }));
//
// With GAME_PICTURES set to a folder, Picture() saves what a player would see; without it nothing is drawn.
// GAME_SIZE="1536 2048" makes the screen that large, GAME_NOTCH=60 cuts so many pixels off its top, GAME_LANGUAGE=th
// changes the language.
class Player {
 public:
  explicit Player(Scenario scenario = {});
  ~Player();

  engine::Ref<engine::Node> Root() const { return canvas_; }
  engine::Ref<engine::Node> Open(std::string_view address);  // a template alone; UIViewSystem opens whole views

  // A node by its path ("Root/CloseButton", from anywhere on the canvas) or by the text that it shows. Only what is
  // active counts, and of several the one that a finger could reach.
  engine::Ref<engine::Node> Find(std::string_view what) const;
  bool Sees(std::string_view what) const { return bool(Find(what)); }
  std::string Text(std::string_view what) const;  // of the label there

  // False, and a fault in the test, when there is nothing to tap, or when something else lies over it.
  bool Tap(std::string_view what);
  bool TapSoon(std::string_view what);  // waits, up to 3 s, until it can be tapped
  bool TapAt(engine::Vec2 pixels);
  // Taps where a lesson points. False: none is shown.
  bool FollowsLesson();
  // In units of the canvas. A list that was flung goes on for a while, and a tap then only stops it.
  bool Drag(std::string_view what, engine::Vec2 by, double seconds = 0.3);
  void Type(std::string_view text);

  void Play(double seconds);
  // Closes what opens by itself, as players do, until nothing more comes. The names of the screens.
  std::vector<std::string> LeaveWindows();
  bool Waits(const std::function<bool()>& until, double most_seconds = 10);
  engine::Vec2 PixelsOf(const engine::Node& node) const;  // of its middle
  void Picture(const std::string& name);
  int TakeFaults();  // how many the log has had meanwhile. Those that nobody takes fail the test

 private:
  void Frame();

  Scenario scenario_;
  double due_ = 0;  // the next frame, in seconds of real time
  int faults_ = engine::FaultCount();
  engine::Ref<engine::Node> game_, canvas_;
};
