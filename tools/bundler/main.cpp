// Turns content/ into bundles. A file content/<address>.<ending> becomes the asset <address> in the bundle of its
// folder.
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <stdexcept>
#include <thread>

#include "atlas.h"
#include "engine/data/bytes.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "picture.h"
#include "run.h"

namespace fs = std::filesystem;
using namespace engine;

namespace {

// Raise it when the same sources give other results.
constexpr const char* kGeneration = "4";
constexpr const char* kContainer = "2021.1.0";  // a new first number empties the devices' folders
constexpr float kHd = 1, kSd = 0.5f;

struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

std::string Read(const std::string& path) {
  std::string bytes;
  if (ReadFile(path, bytes) != FileResult::Done) throw Failure("cannot read " + path);
  return bytes;
}

struct SourceFile {
  std::string path;     // on disk
  std::string address;  // below content/, without ending
  std::string ending;
  std::string Folder() const { return address.substr(0, address.rfind('/')); }
  std::string Name() const { return address.substr(address.rfind('/') + 1); }
};

const std::map<std::string, std::string, std::less<>> kKinds{
    {"xml", "template"}, {"solid", "solid"}, {"clip", "animator"}, {"skeleton", "skeleton"}, {"sound", "sound"},
    {"json", "text"},    {"txt", "text"},    {"bytes", "text"},    {"font", "font"},         {"svg", "texture"}};

class Builder {
 public:
  Builder(std::string from, std::string to) : from_(std::move(from)), to_(std::move(to)) {}

  int Run() {
    LoadPalette(from_ + "/palette.txt");
    Collect();
    std::vector<std::pair<std::string, std::vector<SourceFile>>> work(bundles_.begin(), bundles_.end());
    std::atomic<size_t> next = 0;
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
      threads.emplace_back([&] {
        for (size_t k; (k = next++) < work.size();) try {
            Build(work[k].first, work[k].second);
          } catch (const std::exception& e) {
            Fail(work[k].first + ": " + e.what());
          }
      });
    for (auto& t : threads) t.join();
    if (failures_) return std::fprintf(stderr, "%d faults in the content\n", failures_.load()), 1;
    RemoveOld();
    WriteManifest();
    std::printf("content: %zu bundles, %d made\n", bundles_.size(), made_.load());
    return 0;
  }

 private:
  void Fail(const std::string& text) {
    ++failures_;
    std::fprintf(stderr, "content/%s\n", text.c_str());
  }

  void Collect() {
    std::set<std::string> seen;
    for (auto& name : ListFiles(from_, true)) {
      auto dot = name.rfind('.');
      auto slash = name.rfind('/');
      if (slash == name.npos || dot == name.npos || dot < slash) continue;
      SourceFile file{from_ + "/" + name, name.substr(0, dot), name.substr(dot + 1)};
      if (file.ending == "md") continue;
      if (!kKinds.contains(file.ending)) {
        Fail(name + ": nobody reads files of this kind");
        continue;
      }
      std::string key = LowerAscii(file.address) + "." + kKinds.find(file.ending)->second;
      if (!seen.insert(key).second) Fail(name + ": the same name and kind is there twice");
      std::string folder = LowerAscii(file.Folder());
      if (folder.starts_with("spriteatlas/")) {
        // SpriteAtlas/<atlas>/... : all pictures below are one atlas, in two resolutions.
        std::string atlas = folder.substr(0, folder.find('/', 12));
        bundles_[atlas + "/hd.ab"].push_back(file);
        bundles_[atlas + "/sd.ab"].push_back(file);
      } else {
        bundles_[folder + ".ab"].push_back(file);
      }
    }
  }

  // A bundle is made again when one of its files, or the way of making them, has changed.
  std::string Signature(const std::vector<SourceFile>& files) const {
    std::string all = kGeneration;
    for (auto& f : files) {
      std::error_code error;
      auto time = fs::last_write_time(f.path, error).time_since_epoch().count();
      all += Format("|{0} {1} {2}", f.address + "." + f.ending, int64_t(time), FileSize(f.path));
    }
    return Md5(all);
  }

  void Build(const std::string& bundle, const std::vector<SourceFile>& files) {
    std::string target = to_ + "/assetpack/" + bundle, state = to_ + "/.state/" + bundle, signature = Signature(files),
                known;
    if (ReadFile(state, known) == FileResult::Done && known == signature && FileExists(target)) return;
    std::vector<BundleItem> items;
    bool hd = bundle.ends_with("/hd.ab");
    if (bundle.starts_with("spriteatlas/")) {
      std::string atlas = bundle.substr(12, bundle.size() - 12 - 6);
      items.push_back({atlas, "atlas", MakeAtlas(files, hd ? kHd : kSd)});
    } else {
      for (auto& f : files) items.push_back({LowerAscii(f.Name()), kKinds.find(f.ending)->second, Make(f)});
    }
    if (!WriteBundle(target, bundle, std::move(items))) throw Failure("cannot be written");
    ReplaceFile(state, signature);
    ++made_;
  }

  std::string Make(const SourceFile& file) {
    if (file.ending == "svg") {
      Picture page = Draw(file.Name(), Read(file.path), kHd);
      return WriteTexture(page.width, page.height, page.pixels);
    }
    if (file.ending == "sound") return MakeSound(file);
    if (file.ending == "font") return FindFont(std::string(Trim(Read(file.path))));
    return Read(file.path);
  }

  std::string MakeAtlas(const std::vector<SourceFile>& files, float density) {
    std::vector<Picture> pictures;
    for (auto& f : files) {
      if (f.ending != "svg") throw Failure(f.address + ": an atlas holds pictures only");
      for (auto& [name, svg] : SplitHues(f.Name(), Read(f.path))) try {
          pictures.push_back(Draw(name, svg, density));
        } catch (const std::exception& e) {
          throw Failure(f.address + ": " + e.what());
        }
    }
    std::vector<const Picture*> all;
    std::set<std::string> names;
    for (auto& p : pictures) {
      if (!names.insert(p.sprite.name).second) throw Failure(p.sprite.name + " is there twice");
      all.push_back(&p);
    }
    return PackAtlas(all);
  }

  // Drawing is slow: every picture is kept under the digest of what it was made from.
  Picture Draw(const std::string& name, const std::string& svg, float density) {
    std::string path = to_ + "/.pictures/" + Md5(Format("{0}|{1}|{2}", kGeneration, density, svg)), bytes;
    if (ReadFile(path, bytes) == FileResult::Done) {
      Picture known;
      AtlasFile file;
      if (AtlasFile::Read(bytes, file) && file.sprites.size() == 1) {
        known.sprite = file.sprites[0];
        known.sprite.name = name;
        known.width = file.width, known.height = file.height;
        known.pixels = std::move(file.pixels);
        return known;
      }
    }
    Picture drawn = DrawPicture(name, svg, density);
    AtlasFile file{drawn.width, drawn.height, {drawn.sprite}, drawn.pixels};
    ReplaceFile(path, file.Write());
    return drawn;
  }

  // Each line is a voice in the words of sox: "synth 0.2 sine 880 fade 0 0.2 0.1 vol 0.5". All sound together.
  std::string MakeSound(const SourceFile& file) {
    std::vector<std::string> voices;
    fs::path folder = fs::temp_directory_path() / ("sound" + Md5(file.path + to_));
    fs::create_directories(folder);
    struct Clean {
      fs::path folder;
      ~Clean() { fs::remove_all(folder); }
    } clean{folder};
    for (auto line : Split(Read(file.path), '\n', false)) {
      if (Trim(line).empty() || line.starts_with('#')) continue;
      std::string voice = folder / Format("{0}.wav", voices.size());
      std::vector<std::string> command{"sox", "-n", "-r", "44100", "-c", "1", "-b", "16", voice};
      for (auto word : Split(Trim(line), ' ', false)) command.emplace_back(word);
      ::Run(command);
      voices.push_back(voice);
    }
    if (voices.empty()) throw Failure(file.address + ": no voices");
    std::string whole = folder / "all.wav";
    std::vector<std::string> mix{"sox"};
    if (voices.size() > 1) mix.push_back("-m");
    mix.insert(mix.end(), voices.begin(), voices.end());
    for (const char* word : {"-t", "vorbis", "-C", "6"}) mix.emplace_back(word);
    mix.push_back(whole);
    for (const char* word : {"gain", "-n", "-3"}) mix.emplace_back(word);
    ::Run(mix);
    return Read(whole);
  }

  static std::string FindFont(const std::string& name) {
    for (const char* folder : {"/usr/share/fonts/truetype/noto/", "/usr/share/fonts/opentype/noto/"}) {
      std::string bytes;
      if (ReadFile(folder + name, bytes) == FileResult::Done) return bytes;
    }
    throw Failure("no font " + name + ": install Debian's packages of Noto fonts");
  }

  void RemoveOld() {
    for (auto& name : ListFiles(to_ + "/assetpack", true))
      if (!bundles_.contains(name)) DeleteFile(to_ + "/assetpack/" + name);
  }

  // All bundles come with the game, in one group for each top folder.
  void WriteManifest() {
    std::map<std::string, std::string> groups;
    std::string every;
    for (auto& [name, files] : bundles_) {
      std::string bytes = Read(to_ + "/assetpack/" + name), digest = Md5(bytes);
      every += name + digest;
      std::string& group = groups[files[0].address.substr(0, files[0].address.find('/'))];
      if (!group.empty()) group += ",";
      group += Format(
          "\"{0}\":{{\"AssetBundleName\":\"{0}\",\"DependenciesBundleNames\":[],\"HashString\":\"{1}\",\"Md5\":\"{1}\","
          "\"Crc\":0,\"State\":0,\"FromOutside\":false,\"AssetBundleNameOutside\":null,\"AssetBundleGroupOutside\":"
          "null,"
          "\"AssetBundlePathOutside\":null}}",
          name, digest);
    }
    std::string text = "{\"Version\":\"v1_0_0\",\"ResGroups\":{";
    bool first = true;
    for (auto& [name, group] : groups) {
      text += Format("{0}\"{1}\":{{\"AssetBundles\":{{{2}}},\"Version\":\"1\",\"UpdateWholeGroup\":false}}",
                     first ? "" : ",", name, group);
      first = false;
    }
    text += Format("}},\"UniqueID\":\"{0}\",\"EngineVersion\":\"{1}\",\"ResPublicLibraryCommits\":[]}}\n", Md5(every),
                   kContainer);
    ReplaceFile(to_ + "/versionfile/Version", text);
  }

  std::string from_, to_;
  std::map<std::string, std::vector<SourceFile>> bundles_;
  std::atomic<int> failures_ = 0, made_ = 0;
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return std::fprintf(stderr, "bundler CONTENT TARGET\n"), 2;
  try {
    return Builder(arguments[1], arguments[2]).Run();
  } catch (const std::exception& e) {
    return std::fprintf(stderr, "bundler: %s\n", e.what()), 1;
  }
}
