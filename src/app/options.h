#pragma once
#include <string>

// The command line options of ./play.
struct Options {
  int width = 540, height = 960;
  bool offScreen = false;
  std::string pictures;    // the folder for the pictures that are saved off screen
  double seconds = 0;      // how long to run; 0: until the window is closed or, off screen, for 10 s
  std::string dataFolder;  // the folder of the player's files
  std::string contentFolder;
  std::string server;    // the game server's address; empty: the settings' own, where usually no server runs
  std::string view;      // screens to open, separated by commas
  std::string link;      // opened as if this link had started the game
  std::string services;  // how the stand-ins for other services behave: "ads=fail store=later"
  bool log = false;      // prints the whole log, not only faults; --view sets this, too
};

// Returns false if an option is unknown or its value is missing or wrong, with the reason in `fault`.
bool ReadOptions(int count, char** words, Options& options, std::string& fault);
