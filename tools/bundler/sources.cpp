#include "sources.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "model.h"
#include "picture.h"

using engine::Format;
using engine::LowerAscii;

namespace {

// Endings for files that stand for others: a toy is the picture of a solid thing.
constexpr const char *kToy = "toy", *kIcon = "icon", *kCopy = "copy";

// The endings are separated by spaces and match as whole words. Because read has a default, even
// the empty Type for an unknown ending has a function that can be called.
struct Type {
  std::string_view endings, kind;  // kind: of the asset
  std::string (*read)(const std::string& path) = ReadWhole;
};
// Kinds matter for clashes: two files of one bundle may share a name if their kinds differ, but
// a.png and a.svg are both textures and can't.
constexpr Type kTypes[] = {
    {"xml copy", "template"},
    {"clip", "animator"},
    {"skeleton", "skeleton"},
    {"svg", "texture", ReadDrawing},
    {"png jpg jpeg", "texture", ReadBitmap},
    {"toy icon", "texture"},
    {"solid", "solid"},
    {"glb obj", "solid", ReadModel},
    {"sound music wav aif aiff flac ogg mp3", "sound"},
    {"json txt bytes screws", "text"},
    {"font ttf otf ttc", "font"},
};
Type TypeOf(std::string_view ending) {
  for (auto& type : kTypes)
    for (auto known : engine::Split(type.endings, ' '))
      if (known == ending) return type;
  return {};
}

// Without a dot, rfind gives npos and adding 1 wraps to 0, so the whole path comes back in lower
// case.
std::string EndingOf(const std::string& path) { return LowerAscii(path.substr(path.rfind('.') + 1)); }

// Notes for each file which others it uses. A picture isn't delivered by itself if a drawing of the same name shows it.
void JoinLinked(std::vector<SourceFile>& files) {
  // Pictures to drop are only noted during the loop, since erasing there would disturb the
  // iteration. They are matched by exact path, so ShownPictures has to spell paths as FindSources
  // does.
  std::set<std::string> described;
  for (auto& file : files) {
    if (file.ending == "obj") file.linked = MaterialFiles(file.path);
    if (file.ending != "svg") continue;
    // Keeps the dot, so that shop.svg covers shop.png but not shop2.png.
    const std::string name = LowerAscii(file.path.substr(0, file.path.rfind('.') + 1));
    for (auto& [link, path] : ShownPictures(file.path, ReadWhole(file.path))) {
      file.linked.push_back(path);
      if (LowerAscii(path).starts_with(name)) described.insert(path);
    }
  }
  std::erase_if(files, [&](auto& f) { return described.contains(f.path); });
}

// Downloads of events replace "/" by "_", so their folders can't contain "_". Groups leave out the resolution that a
// device doesn't need by the endings "/hd" and "/sd", so other folders can't have those.
void CheckFolder(const std::string& folder, bool atlas, std::set<std::string>& faults) {
  std::string lower = LowerAscii(folder);
  bool activity = lower.starts_with("activities/");
  if (activity && folder.find('_') != folder.npos)
    faults.insert("content/" + folder + ": event folders can't have '_' in their names");
  if (!activity && !atlas && (lower.ends_with("/hd") || lower.ends_with("/sd")))
    faults.insert("content/" + folder + ": only atlases can have folders named 'hd' and 'sd'");
}

}  // namespace

std::string SourceFile::Folder() const {
  auto slash = address.rfind('/');
  return slash == address.npos ? "" : address.substr(0, slash);
}
std::string SourceFile::Kind() const { return std::string(TypeOf(ending).kind); }

// For example, SpriteAtlas/Shop gives spriteatlas/shop/hd.ab for SpriteAtlas/Shop/Hd, and the same
// for Sd. Any other folder gives one file, its name in lower case.
std::vector<std::pair<std::string, std::string>> SourceBundle::Files() const {
  std::string name = LowerAscii(folder);
  if (!IsAtlas()) return {{name + ".ab", folder}};
  return {{name + "/hd.ab", folder + "/Hd"}, {name + "/sd.ab", folder + "/Sd"}};
}

std::string ReadWhole(const std::string& path) {
  std::string bytes;
  if (engine::ReadFile(path, bytes) != engine::FileResult::Done) throw std::runtime_error("cannot read " + path);
  return bytes;
}
// Goes by the ending of the path, not by SourceFile::ending. A toy or icon keeps the path of its
// original, so this returns what the original describes.
std::string ReadSource(const std::string& path) { return TypeOf(EndingOf(path)).read(path); }
// A file with the same content isn't touched. One that can't be read counts as changed, which also
// covers the first build.
void WriteIfChanged(const std::string& path, const std::string& text) {
  std::string known;
  if (engine::ReadFile(path, known) != engine::FileResult::Done || known != text) engine::ReplaceFile(path, text);
}

// The content part keeps its final slash, as Template appends the folder directly. The settings
// keep their leading space and stay empty if the text is only a folder.
LikeFile::LikeFile(const std::string& path) : content(path.substr(0, path.rfind("Prefabs/UI/"))) {
  const std::string bytes = ReadWhole(path), text(engine::Trim(bytes));
  const auto end = text.find(' ');
  folder = text.substr(0, end);
  if (end != text.npos) settings = text.substr(end);
}
std::string LikeFile::Template(const std::string& name) const {
  constexpr std::string_view kParts = "Prefabs/UI/";
  const std::string model = ReadWhole(content + folder + "/" + name + ".xml");
  std::string wanted;  // only the settings that this template uses
  // Cuts out one name="value" at a time, up to its second quote. With hue="blue" number="7", the
  // first round takes hue="blue" and looks for {hue in the template, and the next round starts
  // behind the quote.
  for (size_t at = 0, end; (at = settings.find_first_not_of(' ', at)) != settings.npos; at = end + 1) {
    end = settings.find('"', settings.find('"', at) + 1);
    if (end == settings.npos) break;
    const std::string setting = settings.substr(at, end + 1 - at);
    if (model.find("{" + setting.substr(0, setting.find('='))) != model.npos) wanted += " " + setting;
  }
  // The part is addressed from below Prefabs/UI/, so the folder must begin with that:
  // Prefabs/UI/Activities/GoldenPass becomes Activities/GoldenPass.
  return Format("<Use part=\"{0}/{1}\"{2}/>", folder.substr(kParts.size()), name, wanted);
}

Sources FindSources(const std::string& content) {
  Sources found;
  std::vector<SourceFile> files;
  std::vector<std::string> whole;
  std::vector<SourceFile> pictures, likes;
  for (auto& name : engine::ListFiles(content, true)) {
    auto dot = name.rfind('.'), slash = name.rfind('/');
    if (slash == name.npos || dot == name.npos || dot < slash) continue;  // files at the top belong to the build itself
    if (name[slash + 1] == '.') continue;  // such as .DS_Store, which macOS leaves in each folder that is opened
    SourceFile file{content + "/" + name, name.substr(0, dot), EndingOf(name)};
    if (file.ending == "md" || file.ending == "mtl") continue;  // .mtl: the colours of an .obj
    // The first match wins: a file directly in Settings goes there whatever its ending, and the
    // kind is only asked for when no special case applies.
    if (file.Folder() == "Settings")
      found.settings.push_back(file);
    else if (file.ending == "pictures" || file.ending == "icons")
      pictures.push_back(std::move(file));
    else if (file.ending == "like")
      likes.push_back(std::move(file));
    else if (file.address.starts_with("Texts/"))
      found.texts.push_back(file);
    else if (file.ending == "bundle")
      whole.push_back(file.Folder() + "/");
    else if (file.Kind().empty())
      found.faults.insert(file.path + ": unknown file type, see content/README.md");
    else
      files.push_back(std::move(file));
  }
  JoinLinked(files);
  // The loops below append to the list that they go through. They use indexes up to this count,
  // because appending can move the elements and the new entries mustn't be matched again.
  const size_t count = files.size();  // without those that stand for others
  for (auto& wish : pictures) {
    std::string text;
    engine::ReadFile(wish.path, text);
    const auto words = engine::Split(engine::Trim(text), ' ', false);  // the folder, then names if not all are wanted
    if (words.empty()) continue;
    auto isListed = [&](std::string_view name) {
      // With "fountain" in the list, fountain_1 is included because only digits follow its last
      // '_'. A name like fountain_big has to be listed itself.
      const auto end = name.rfind('_');  // each look may be a file of its own: fountain_1
      const bool look = end != name.npos && name.find_first_not_of("0123456789", end + 1) == name.npos;
      return std::ranges::find(words, name) != words.end() ||
             (look && std::ranges::find(words, name.substr(0, end)) != words.end());
    };
    for (size_t i = 0; i < count; ++i)
      if (const std::string kind = files[i].Kind();
          (kind == "solid" || (wish.ending == "icons" && kind == "texture")) && files[i].Folder() == words[0] &&
          (words.size() == 1 || isListed(files[i].Name())))
        files.push_back({files[i].path, wish.Folder() + "/" + files[i].Name(), wish.ending == "icons" ? kIcon : kToy,
                         files[i].linked});
  }
  for (auto& wish : likes)
    for (size_t i = 0; i < count; ++i)
      if (files[i].ending == "xml" && files[i].Folder() == LikeFile(wish.path).folder)
        files.push_back({wish.path, wish.Folder() + "/" + files[i].Name(), kCopy});
  // Keys are bundle folder, name and kind in lower case. As the folder is the one after joining,
  // equal names in two subfolders of one atlas clash too.
  std::map<std::string, std::string> seen;
  for (auto& file : files) {
    std::string folder = file.Folder();
    // SpriteAtlas/<atlas>/...: all pictures below are one atlas.
    if (folder.starts_with("SpriteAtlas/")) folder = folder.substr(0, folder.find('/', 12));
    // Overrides the folder chosen so far. The slash at the end of each entry keeps
    // Prefabs/UI/Shop2 out of the bundle of Prefabs/UI/Shop.
    for (auto& w : whole)
      if (file.address.starts_with(w)) folder = w.substr(0, w.size() - 1);
    auto& bundle = found.bundles[LowerAscii(folder) + ".ab"];
    bundle.folder = folder;
    // An empty list means that the bundle is new, so its folder is checked once and not for each
    // file.
    if (bundle.files.empty()) CheckFolder(folder, bundle.IsAtlas(), found.faults);
    auto [other, fresh] = seen.emplace(LowerAscii(Format("{0}/{1}.{2}", folder, file.Name(), file.Kind())), file.path);
    if (!fresh) found.faults.insert(Format("{0}: {1} has the same name, remove one of them", file.path, other->second));
    bundle.files.push_back(std::move(file));
  }
  return found;
}
