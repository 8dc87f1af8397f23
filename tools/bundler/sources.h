#pragma once
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

// A file of content/. Its path without ending is the asset's address, its ending says what is made of it.
struct SourceFile {
  std::string path;     // on disk
  std::string address;  // below content/, without ending
  std::string ending;
  std::vector<std::string> linked = {};  // paths of other files that it shows or takes its colours from
  std::string Folder() const;
  std::string Name() const { return address.substr(address.rfind('/') + 1); }
  bool IsInAtlas() const { return address.starts_with("SpriteAtlas/"); }
  std::string Kind() const;  // of the asset; empty if the ending is unknown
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
// Returns what a content file describes, whichever program has written it: an SVG for each drawing, with the pictures
// that it shows, a solid thing for each 3D model, and all others as they are. Throws with what is wrong with the file.
std::string ReadSource(const std::string& path);
// Calls the function. Its errors get the name of the file in front.
template <class Work>
auto InFile(const std::string& name, Work&& work) {
  try {
    return work();
  } catch (const std::exception& e) {
    throw std::runtime_error(name + ": " + e.what());
  }
}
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
  std::set<std::string> faults;                 // each begins with the file
};

// Finds all sources. Each folder is a bundle. A folder with a file "whole.bundle" includes all folders below it, for
// callers that name assets by a deep path. A file "X.pictures" contains the address of a folder of solid things, and
// stands for a picture of each. "X.icons" does the same for the scenery of another atlas, in the size of a list's
// icons.
Sources FindSources(const std::string& content);
