/*
 * Rebuilds the bundles whose signature differs from the one stored under .state. Build first runs
 * single pieces of work on several threads, which finds faults and fills .made, and then writes
 * the bundles, taking pictures and sounds back from there. A signature is stored only after its
 * bundle is written, so a failed build is repeated next time. Failures in the pieces are
 * exceptions, whose messages Build gathers.
 */
#include "builder.h"

#include <hb.h>

#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <stdexcept>

#include "assets/asset_config.h"
#include "atlas.h"
#include "engine/data/cipher.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/draw/solid.h"
#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "manifest.h"
#include "parallel.h"
#include "screw_level.h"
#include "sound.h"

using namespace engine;

namespace {

constexpr const char* kGeneration = "9";             // raise it when the same sources give other results
constexpr const char* kSoundGeneration = "sound 5";  // the same for sounds and music only: pictures take long
constexpr const char* kPacking = "4";                // the same if only the packing of atlases changes
constexpr float kHd = 1, kSd = 0.5f;                 // pixels per screen unit
constexpr Vec2 kIconSize{190, 164};                  // size in the catalogue of the home world

std::string FindFont(std::string_view name) {
  for (const char* folder : {"/usr/share/fonts/truetype/noto/", "/usr/share/fonts/opentype/noto/",
                             "/usr/share/fonts/truetype/ancient-scripts/"}) {
    std::string bytes;
    if (ReadFile(std::string(folder).append(name), bytes) == FileResult::Done) return bytes;
  }
  throw std::runtime_error(Format("font {0} not found: install the packages in tools/packages.txt", name));
}

// Returns what changes when the file does.
std::string State(const std::string& path) {
  std::error_code error;
  auto time = std::filesystem::last_write_time(path, error).time_since_epoch().count();
  return Format("{0} {1}", int64_t(time), FileSize(path));
}

void CheckFont(const std::string& bytes) {
  hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  // HarfBuzz returns an empty face, not null, for data it can't read, so a count of zero glyphs is
  // the sign of a bad font.
  const bool fine = hb_face_get_glyph_count(face) > 0;
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  if (!fine) throw std::runtime_error("damaged, or neither a TrueType nor an OpenType font");
}
void CheckJson(const std::string& text) {
  if (JsonReader in(text); !in.Error().empty()) throw std::runtime_error(in.Error());
}

// Limits the triangles, because hundreds of these things move at once.
void CheckSolid(const std::string& xml) {
  constexpr size_t kMostTriangles = 2400, kMostRough = 750;
  MeshShape shape, rough;
  if (!BuildSolid(xml, shape)) throw std::runtime_error("not a valid solid");
  if (shape.triangles.size() / 3 > kMostTriangles)
    throw std::runtime_error(Format("{0} triangles, but at most {1} are allowed: make it simpler",
                                    shape.triangles.size() / 3, kMostTriangles));
  BuildSolid(xml, rough, kRougher.back());
  if (rough.triangles.size() / 3 > kMostRough)
    throw std::runtime_error(
        Format("{0} triangles remain in its roughest form, for large heaps, but at most {1} are allowed: use fewer, "
               "larger parts",
               rough.triangles.size() / 3, kMostRough));
}

}  // namespace

// Keeps a reference to `sources`, which must outlive the builder. The palette's hash is part of
// the generation, so new colours change all signatures and all names of kept results.
Builder::Builder(const Sources& sources, const std::string& palette, std::string target)
    : sources_(sources), generation_(kGeneration + Md5(ReadWhole(palette))), target_(std::move(target)) {
  LoadPalette(palette);
  // Signature needs it too: a new secret rewrites the bundles, while the pictures and sounds in
  // .made stay valid.
  secret_ = ReadAssetConfig(sources).EnhancedEncryptionSecret;
  SetBundleSecret(secret_);
}

int Builder::Build(std::set<std::string>& faults) {
  struct Changed {
    const std::string* name;
    const SourceBundle* bundle;
    std::string signature;
  };
  std::vector<Changed> changed;
  std::vector<std::function<void()>> pieces;  // each makes a file, or a picture in one resolution
  std::mutex lock;
  // Equal messages, such as from one file drawn in two resolutions, merge in the set.
  auto guarded = [&](auto&& work) {
    try {
      work();
    } catch (const std::exception& e) {
      std::lock_guard held(lock);
      faults.insert(e.what());
    }
  };
  for (auto& [name, bundle] : sources_.bundles) {
    std::string signature = Signature(bundle), known;
    // A bundle is skipped only if its stored signature matches and all its files still exist, so
    // deleting an output is enough to have it made again.
    bool there = ReadFile(target_ + "/.state/" + name, known) == FileResult::Done && known == signature;
    for (auto& [file, folder] : bundle.Files()) there = there && FileExists(target_ + "/assetpack/" + file);
    if (there) continue;
    // The signature dates from before the work, so a source edited during the build differs again
    // at the next one.
    changed.push_back({&name, &bundle, signature});
    for (auto& file : bundle.files) {
      // `make` is copied because the piece outlives this loop. The results are dropped: a piece
      // runs for its faults and for what it leaves in .made.
      auto add = [&](auto make) { pieces.push_back([make, &file] { InFile(file.path, make); }); };
      if (file.IsInAtlas() || file.Kind() == "texture")
        guarded([&] {
          for (auto& sketch : InFile(file.path, [&] { return SketchesOf(file); })) {
            add([this, sketch] { Drawn(sketch, kHd); });
            if (file.IsInAtlas()) add([this, sketch] { Drawn(sketch, kSd); });
          }
        });
      else
        add([this, &file] { Make(file); });
    }
  }
  // Drawing pictures and playing sounds takes the most time, so the threads share single pieces instead of whole
  // bundles. This also finds all faults at once.
  Parallel(pieces.size(), [&](size_t i) { guarded(pieces[i]); });
  // One fault holds back all changed bundles, even those without faults.
  if (faults.empty())
    Parallel(changed.size(), [&](size_t i) {
      auto& [name, bundle, signature] = changed[i];
      guarded([&] {
        Write(*name, *bundle);
        // Must come after Write: if that throws, the old signature stays and the bundle counts as
        // changed next time.
        ReplaceFile(target_ + "/.state/" + *name, signature);
      });
    });
  return int(changed.size());
}

// Uses times and sizes instead of contents, so that checking unchanged bundles needs little
// reading. Whatever else affects a result must be added here or covered by raising a generation.
std::string Builder::Signature(const SourceBundle& bundle) const {
  std::string all = generation_ + secret_;
  if (bundle.IsAtlas()) all += kPacking;
  for (auto& f : bundle.files) {
    all += Format("|{0}.{1} {2}", f.address, f.ending, State(f.path));
    for (auto& other : f.linked) all += State(other);
    if (f.Kind() == "sound") all += kSoundGeneration;
    if (f.ending == "copy") all += Make(f);  // the original decides which settings it takes over
  }
  return Md5(all);
}

// Other inputs lead to another name, so a kept file needs no check of its age. Callers must put
// everything that affects the result into `kind` or `from`.
std::string Builder::Kept(const std::string& kind, const std::string& from) const {
  return target_ + "/.made/" + Md5(generation_ + kind + from);
}
Picture Builder::Drawn(const Sketch& sketch, float density) const {
  std::string path = Kept(Format("{0} {1}", sketch.look, density), sketch.source), bytes;
  AtlasFile file;
  Picture drawn;
  // A file that is damaged or doesn't hold exactly one sprite counts as not there and is drawn
  // again.
  if (ReadFile(path, bytes) == FileResult::Done && AtlasFile::Read(bytes, file) && file.sprites.size() == 1) {
    drawn = {file.sprites[0], file.width, file.height, std::move(file.pixels)};
    // The name isn't part of the key, so sketches with the same look and source share a file and
    // each sets its own name.
    drawn.sprite.name = sketch.name;
  } else {
    drawn = Draw(sketch, density);
    ReplaceFile(path, AtlasFile{drawn.width, drawn.height, {drawn.sprite}, drawn.pixels}.Write());
  }
  // Shrinks after keeping, so one file serves sketches with and without `icon`. At kSd the size
  // passed is 95 by 82.
  return sketch.icon ? Shrink(std::move(drawn), kIconSize * density) : drawn;
}
// The key holds the folder and the contents but not the file's name, so renaming a recording
// within its folder reuses the result.
std::string Builder::Sound(const std::string& path) const {
  // The folder matters because recordings become softer as music than as sounds.
  std::string kept = Kept(kSoundGeneration + path.substr(0, path.rfind('/')), ReadWhole(path)), bytes;
  if (ReadFile(kept, bytes) == FileResult::Done) return bytes;
  bytes = MakeSound(path);
  ReplaceFile(kept, bytes);
  return bytes;
}

std::string Builder::Make(const SourceFile& file) const {
  if (file.ending == "copy") return LikeFile(file.path).Template(file.Name());
  const std::string kind = file.Kind();
  if (kind == "sound") return Sound(file.path);
  if (kind == "texture") {
    const Picture page = Drawn(SketchesOf(file)[0], kHd);
    return WriteTexture(page.width, page.height, page.pixels);
  }
  std::string source = ReadSource(file.path);
  if (file.ending == "font") return FindFont(Trim(source));
  if (file.ending == "screws") return MakeScrewLevel(source);
  if (file.ending == "json") CheckJson(source);
  if (kind == "font") CheckFont(source);
  if (kind == "solid") CheckSolid(source);
  return source;
}

std::string Builder::MakeAtlas(const SourceBundle& bundle, float density) const {
  std::vector<Picture> pictures;
  std::map<std::string, std::string> files;  // by the names of their pictures
  for (auto& f : bundle.files)
    for (auto& sketch : SketchesOf(f)) {
      if (auto [other, added] = files.emplace(sketch.name, f.path); !added)
        throw std::runtime_error(
            Format("{0} and {1} both make the picture {2}: delete one, or take the picture out of data-hues or looks",
                   other->second, f.path, sketch.name));
      pictures.push_back(Drawn(sketch, density));
    }
  // Pointers are taken only when `pictures` is complete, because it moves its elements as it
  // grows.
  std::vector<const Picture*> all;
  for (auto& p : pictures) all.push_back(&p);
  return PackAtlas(all);
}

void Builder::Write(const std::string& name, const SourceBundle& bundle) const {
  auto write = [&](const std::string& file, std::vector<BundleItem> items) {
    if (!WriteBundle(target_ + "/assetpack/" + file, file, std::move(items)))
      throw std::runtime_error("can't write " + target_ + "/assetpack/" + file);
  };
  if (bundle.IsAtlas()) {
    auto files = bundle.Files();
    std::string atlas = LowerAscii(bundle.folder.substr(bundle.folder.rfind('/') + 1));
    return InFile("content/" + bundle.folder, [&] {
      // Relies on Files() listing the kHd file first and the kSd file second. Both hold an item
      // with the same name.
      write(files[0].first, {{atlas, "atlas", MakeAtlas(bundle, kHd)}});
      write(files[1].first, {{atlas, "atlas", MakeAtlas(bundle, kSd)}});
    });
  }
  std::vector<BundleItem> items;
  for (auto& f : bundle.files) items.push_back({LowerAscii(f.Name()), f.Kind(), Make(f)});
  write(name, std::move(items));
}
