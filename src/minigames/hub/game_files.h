#pragma once
#include <functional>
#include <string>
#include <vector>
#include "assets/grouped_downloader.h"
#include "core/enums/mini_games.h"

// The files of one or several games, which the device may lack. Tells whether they are there, and downloads them.
class GameFiles : public engine::Object {
 public:
  using Groups = std::function<std::vector<std::string>()>;
  explicit GameFiles(Groups groups) : groups_(std::move(groups)) {}

  CommonRes::AssetState State();
  float Part() const { return part_; }  // how much is downloaded, 0 to 1
  void Start();                         // tells the player if the download fails
  void Cancel();                        // without telling the player

 private:
  Downloader& Wanted();
  void OnOver(bool good);
  Groups groups_;
  engine::Own<Downloader> downloader_;
  bool running_ = false;
  float part_ = 0;
};
