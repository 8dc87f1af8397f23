#include "builder.h"

#include <hb.h>

#include <filesystem>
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
constexpr const char* kSoundGeneration = "sound 4";  // the same for sounds and music only: pictures take long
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
  constexpr size_t kMostTriangles = 2400;
  MeshShape shape;
  if (!BuildSolid(xml, shape)) throw std::runtime_error("not a valid solid");
  if (shape.triangles.size() / 3 > kMostTriangles)
    throw std::runtime_error(
        Format("{0} triangles, but at most {1} are allowed", shape.triangles.size() / 3, kMostTriangles));
}

}  // namespace

struct Builder::Piece {
  std::string name, from, where;  // from: the source of a picture, the path of a sound
  float density = 0;
  Kind kind = Drawing;
};

Builder::Builder(const Sources& sources, const std::string& palette, std::string target)
    : sources_(sources), generation_(kGeneration + Md5(ReadWhole(palette))), target_(std::move(target)) {
  LoadPalette(palette);
  secret_ = ReadAssetConfig(sources).EnhancedEncryptionSecret;
  SetBundleSecret(secret_);
}

int Builder::Build(std::vector<std::string>& faults) {
  struct Changed {
    const std::string* name;
    const SourceBundle* bundle;
    std::string signature;
  };
  std::vector<Changed> changed;
  std::vector<Piece> pieces;
  std::mutex lock;
  auto guarded = [&](const std::string& where, auto&& work) {
    try {
      work();
    } catch (const std::exception& e) {
      std::lock_guard held(lock);
      faults.push_back(where + ": " + e.what());
    }
  };
  for (auto& [name, bundle] : sources_.bundles) {
    std::string signature = Signature(bundle), known;
    bool there = ReadFile(target_ + "/.state/" + name, known) == FileResult::Done && known == signature;
    for (auto& [file, folder] : bundle.Files()) there = there && FileExists(target_ + "/assetpack/" + file);
    if (there) continue;
    changed.push_back({&name, &bundle, signature});
    for (auto& file : bundle.files)  // one by one, so that every fault names its file
      guarded(file.address + "." + file.ending, [&] { AddPieces({bundle.folder, {file}}, pieces); });
  }
  // Drawing pictures and playing sounds takes the most time, so the threads share single pieces instead of whole
  // bundles.
  Parallel(pieces.size(), [&](size_t i) { guarded(pieces[i].where, [&] { MakePiece(pieces[i]); }); });
  if (!faults.empty()) return 0;
  Parallel(changed.size(), [&](size_t i) {
    auto& [name, bundle, signature] = changed[i];
    guarded(bundle->folder, [&] {
      Write(*name, *bundle);
      ReplaceFile(target_ + "/.state/" + *name, signature);
    });
  });
  return int(changed.size());
}

std::string Builder::Signature(const SourceBundle& bundle) const {
  std::string all = generation_ + secret_;
  if (bundle.IsAtlas()) all += kPacking;
  for (auto& f : bundle.files) {
    all += Format("|{0}.{1} {2}", f.address, f.ending, State(f.path));
    for (auto& picture : f.shown) all += State(picture);
    if (f.IsSound()) all += kSoundGeneration;
    if (f.ending == "copy") all += Make(f);  // the original decides which settings it takes over
  }
  return Md5(all);
}

void Builder::AddPieces(const SourceBundle& bundle, std::vector<Piece>& pieces) const {
  for (auto& file : bundle.files) {
    std::string where = file.address + "." + file.ending;
    if (bundle.IsAtlas()) {
      Kind kind;
      for (auto& [name, source] : InAtlas(file, kind))
        for (float density : {kHd, kSd}) pieces.push_back({name, source, where, density, kind});
    } else if (IsDrawing(file.path)) {
      pieces.push_back({file.Name(), ReadDrawing(file.path), where, kHd});
    } else if (file.IsSound()) {
      pieces.push_back({file.Name(), file.path, where, 0, Sounding});
    } else if (file.ending == "solid picture") {
      pieces.push_back({file.Name(), ReadWhole(file.path), where, kHd, Solid});
    }
  }
}
void Builder::MakePiece(Piece& piece) const {
  if (piece.kind == Sounding)
    Sound(piece.from);
  else
    Draw(piece.name, piece.from, piece.density, piece.kind);
}

std::string Builder::Kept(const std::string& kind, const std::string& from) const {
  return target_ + "/.made/" + Md5(generation_ + kind + from);
}
Picture Builder::Draw(const std::string& name, const std::string& source, float density, Kind kind) const {
  if (kind == Icon)
    return Shrink(Draw(name, source, density, source.find("<svg") != source.npos ? Drawing : Scenery),
                  kIconSize * density);
  std::string path = Kept(Format("{0} {1}",
                                 kind == Scenery ? "scenery"
                                 : kind == Solid ? "toy"
                                                 : "picture",
                                 density),
                          source),
              bytes;
  AtlasFile file;
  if (ReadFile(path, bytes) == FileResult::Done && AtlasFile::Read(bytes, file) && file.sprites.size() == 1) {
    Picture known{file.sprites[0], file.width, file.height, std::move(file.pixels)};
    known.sprite.name = name;
    return known;
  }
  Picture drawn = (kind == Solid ? DrawSolid : kind == Scenery ? DrawScenery : DrawPicture)(name, source, density);
  ReplaceFile(path, AtlasFile{drawn.width, drawn.height, {drawn.sprite}, drawn.pixels}.Write());
  return drawn;
}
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
  if (file.IsSound()) return Sound(file.path);
  const bool drawn = IsDrawing(file.path);
  std::string source = drawn ? ReadDrawing(file.path) : ReadWhole(file.path);
  if (drawn || file.ending == "solid picture") {
    Picture page = Draw(file.Name(), source, kHd, drawn ? Drawing : Solid);
    return WriteTexture(page.width, page.height, page.pixels);
  }
  if (file.ending == "font") return FindFont(Trim(source));
  if (file.ending == "screws") return MakeScrewLevel(source);
  if (file.Kind() == std::string_view("font")) CheckFont(source);
  if (file.ending == "json") CheckJson(source);
  if (file.ending == "solid") CheckSolid(source);
  return source;
}

// Returns the names and sources of the pictures that a file adds to an atlas: drawings, solid things as scenery, solid
// things of the levels as they lie in the tray, or icons of any of these.
std::vector<std::pair<std::string, std::string>> Builder::InAtlas(const SourceFile& file, Kind& kind) {
  if (file.ending == "solid picture") return kind = Solid, std::vector{std::pair{file.Name(), ReadWhole(file.path)}};
  const bool drawn = IsDrawing(file.path);
  if (!drawn && file.ending != "solid" && file.ending != "icon")
    throw std::runtime_error(file.address + ": an atlas can only contain pictures");
  kind = file.ending == "icon" ? Icon : drawn ? Drawing : Scenery;
  auto pictures =
      drawn ? SplitHues(file.Name(), ReadDrawing(file.path)) : SplitLooks(file.Name(), ReadWhole(file.path));
  if (kind == Icon) std::erase_if(pictures, [](auto& picture) { return picture.first.ends_with("_back"); });
  return pictures;
}

std::string Builder::MakeAtlas(const SourceBundle& bundle, float density) const {
  std::vector<Picture> pictures;
  for (auto& f : bundle.files) {
    Kind kind;
    for (auto& [name, source] : InAtlas(f, kind)) pictures.push_back(Draw(name, source, density, kind));
  }
  std::vector<const Picture*> all;
  std::set<std::string> names;
  for (auto& p : pictures) {
    if (!names.insert(p.sprite.name).second) throw std::runtime_error(p.sprite.name + " is in the atlas twice");
    all.push_back(&p);
  }
  return PackAtlas(all);
}

void Builder::Write(const std::string& name, const SourceBundle& bundle) const {
  auto write = [&](const std::string& file, std::vector<BundleItem> items) {
    if (!WriteBundle(target_ + "/assetpack/" + file, file, std::move(items)))
      throw std::runtime_error("can't write the bundle");
  };
  if (bundle.IsAtlas()) {
    auto files = bundle.Files();
    std::string atlas = LowerAscii(bundle.folder.substr(bundle.folder.rfind('/') + 1));
    write(files[0].first, {{atlas, "atlas", MakeAtlas(bundle, kHd)}});
    write(files[1].first, {{atlas, "atlas", MakeAtlas(bundle, kSd)}});
    return;
  }
  std::vector<BundleItem> items;
  for (auto& f : bundle.files) try {
      items.push_back({LowerAscii(f.Name()), f.Kind(), Make(f)});
    } catch (const std::exception& e) {
      throw std::runtime_error(Format("{0}.{1}: {2}", f.Name(), f.ending, e.what()));
    }
  write(name, std::move(items));
}
