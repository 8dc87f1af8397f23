#pragma once
#include <string>

// What ./play was asked for.
struct Options {
  int width = 540, height = 960;
  bool off_screen = false;
  std::string pictures;     // a folder; off screen, pictures of what was shown go there
  double seconds = 0;       // ends by itself after so long; 0: never in a window, 10 off screen
  std::string data_folder;  // the player's own files
  std::string content_folder;
  std::string server;    // the game server's address; empty: none
  std::string view;      // screens to open, with commas between them
  std::string link;      // as if it had started the game
  std::string services;  // how the stand-ins for other services behave: "ads=fail store=later"
  bool log = false;      // shows the game's own log, not only its faults; so does asking for a screen
  bool help = false;
};

// Answers false, with a line that says why, for words it doesn't know.
bool ReadOptions(int count, char** words, Options& options, std::string& fault);
std::string OptionsHelp();
