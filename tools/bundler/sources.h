#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

// A file of content/. Its path without ending is the asset's address, its ending says what is made of it.
struct SourceFile {
  std::string path;     // on disk
  std::string address;  // below content/, without ending
  std::string ending;
  std::vector<std::string> shown = {};  // paths of the pictures that this drawing shows
  std::string Folder() const;
  std::string Name() const { return address.substr(address.rfind('/') + 1); }
  const char* Kind() const;  // of the asset
  bool IsSound() const { return Kind() == std::string_view("sound"); }
};

struct SourceBundle {
  std::string folder;  // as it is written, "Prefabs/UI/Shop"
  std::vector<SourceFile> files;
  bool IsAtlas() const { return folder.starts_with("SpriteAtlas/"); }
  // Returns the files that the build makes of it, each with the folder that it stands for. An atlas has two, one for
  // each resolution.
  std::vector<std::pair<std::string, std::string>> Files() const;
};

std::string ReadWhole(const std::string& path);  // throws when it can't
void WriteIfChanged(const std::string& path, const std::string& text);

// A file "X.like" stands for all templates of another folder, with settings of its own:
//   Prefabs/UI/Activities/GoldenPass hue="blue" number="7"
struct LikeFile {
  std::string content, folder, settings;
  explicit LikeFile(const std::string& path);
  std::string Template(const std::string& name) const;  // returns a template that uses the one of the other folder
};

struct Sources {
  std::map<std::string, SourceBundle> bundles;  // by file name, "prefabs/ui/shop.ab"
  std::vector<SourceFile> settings;             // content/Settings: read before any bundle is
  std::vector<SourceFile> texts;                // content/Texts/<language>/<feature>
  std::vector<std::string> faults;
};

// Finds all sources. Each folder is a bundle. A folder with a file "whole.bundle" includes all folders below it, for
// callers that name assets by a deep path. A file "X.pictures" contains the address of a folder of solid things, and
// stands for a picture of each. "X.icons" does the same for the scenery of another atlas, in the size of a list's
// icons.
Sources FindSources(const std::string& content);
