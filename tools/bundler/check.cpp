/*
 * Collects the addresses, sprite names and text keys that the content offers, then searches code,
 * templates and tables for names and tests each against that collection. Run keeps the order:
 * Index must fill the sets before anything is looked up, and the search for silent sounds comes
 * last because it needs the quoted words that the scans gather on their way. Names that are found
 * go through Look, which counts them and sorts missing ones into faults or a mere list. Code is
 * searched as plain text, line by line, and not parsed.
 */
#include "check.h"

#include <algorithm>
#include <cstdio>
#include <pugixml.hpp>
#include <set>
#include <unordered_set>
#include <vector>

#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "picture.h"
#include "sources.h"

using namespace engine;

namespace {

// Decides in Exists which set is searched and which folder is put before the name.
enum class What { Any, Template, Part, View, Sprite, Texture, Solid, Animator, Skeleton, Sound, Music, Text };

// Calls whose first arguments name content.
constexpr struct {
  // Matched as a part of the line, so "LoadResource" is also found in "LoadResourceAsync(". There
  // the rest starts with "Async", Words returns nothing, and the name is counted only once.
  std::string_view call;
  What what;
} kCalls[] = {{"LoadResource", What::Any},        {"LoadResourceAsync", What::Any}, {"LoadAsset", What::Any},
              {"Instantiate", What::Template},    {"LoadSprite", What::Sprite},     {"SetSprite", What::Sprite},
              {"GetSpriteVariant", What::Sprite}, {"LoadPicture", What::Texture},   {"PlaySound", What::Sound},
              {"PlayUISound", What::Sound},       {"PlayMusic", What::Music},       {"kAddress", What::View},
              {"OpenAudio", What::Sound},         {"CloseAudio", What::Sound},      {"rewardOpenSound", What::Sound}};
// Attributes of templates that name content.
constexpr struct {
  std::string_view name;
  What what;
} kAttributes[] = {{"sprite", What::Sprite}, {"texture", What::Texture}, {"mesh", What::Solid},
                   {"sound", What::Sound},   {"part", What::Part},       {"text", What::Text}};
// Tables whose rows are all in use.
constexpr std::string_view kUsedTables[] = {"Configs/Game/item", "Configs/TMatchConfig/item"};

class Check {
 public:
  Check(const std::string& content, const std::string& code) : content_(content), code_(code) {}

  int Run() {
    // With empty sets, nearly all names would be reported as missing.
    Index();
    for (auto& name : ListFiles(code_, true))
      if (name.ends_with(".cpp") || name.ends_with(".h")) CheckCode(code_ + "/" + name);
    for (auto& [name, bundle] : sources_.bundles)
      for (auto& file : bundle.files) {
        if (file.ending == "xml") CheckTemplate(file);
        if (file.ending == "json") CheckTable(file);
      }
    // Must follow both loops, because code, templates and tables all add to the words that count
    // as played.
    ListSilentSounds();
    for (auto& line : listed_) std::printf("%s\n", line.c_str());
    for (auto& line : faults_) std::fprintf(stderr, "%s\n", line.c_str());
    std::printf("content check: %zu references, %zu missing, %zu more missing in tables of future features\n", named_,
                faults_.size(), listed_.size());
    return int(faults_.size());
  }

 private:
  static std::string Read(const std::string& path) {
    std::string bytes;
    ReadFile(path, bytes);
    return bytes;
  }
  void Index() {
    sources_ = FindSources(content_);
    for (auto& [name, bundle] : sources_.bundles)
      for (auto& file : bundle.files) {
        if (!bundle.IsAtlas()) {
          // Each file gets two entries in lower case, so that Has ignores case and What::Any can
          // ask without knowing the kind: a sound at "Audio/Sound/Click" becomes
          // "sound:audio/sound/click" and "any:audio/sound/click".
          assets_.insert(LowerAscii(Format("{0}:{1}", file.Kind(), file.address)));
          assets_.insert(LowerAscii(Format("any:{0}", file.address)));
          continue;
        }
        // Takes the last step of the folder: "SpriteAtlas/Common" gives "Common". Without a slash,
        // npos + 1 is 0 and the whole folder name stays.
        std::string atlas = bundle.folder.substr(bundle.folder.rfind('/') + 1);
        for (auto& sketch : InFile(file.path, [&] { return SketchesOf(file); }))
          sprites_.insert(atlas + "/" + sketch.name);
      }
    // Only the English texts decide whether a key exists. A key that just another language has is
    // reported as missing.
    for (auto& name : ListFiles(content_ + "/Texts/en", true)) {
      Document texts;
      if (Document::Parse(Read(content_ + "/Texts/en/" + name), texts))
        for (auto& [key, text] : texts.Members()) texts_.insert(key);
    }
  }
  bool Has(std::string_view kind, std::string_view address) const {
    return assets_.contains(LowerAscii(Format("{0}:{1}", kind, address)));
  }
  bool Exists(What what, const std::string& name) const {
    switch (what) {
      case What::Any:
        // Index enters no addresses for files of atlases, so names below SpriteAtlas/ are accepted
        // without a lookup.
        return Has("any", name) || name.starts_with("SpriteAtlas/");
      case What::Template:
        return Has("template", name);
      case What::Part:
      case What::View:
        // A short name is tried below Prefabs/UI/ first, then as a full address.
        return Has("template", "Prefabs/UI/" + name) || Has("template", name);
      case What::Sprite:
        return sprites_.contains(name);
      case What::Texture:
        return Has("texture", name);
      case What::Solid:
        return Has("solid", name);
      case What::Animator:
        return Has("animator", name);
      case What::Skeleton:
        return Has("skeleton", name);
      case What::Sound:
        return Has("sound", "Audio/Sound/" + name);
      case What::Music:
        return Has("sound", "Audio/BGM/" + name) || Has("sound", name);
      case What::Text:
        // Text without the prefix is shown as it stands and needs no entry. The prefix has 5
        // characters, so "&key.play" is looked up as "play".
        return !name.starts_with("&key.") || texts_.contains(name.substr(5));
    }
    return true;
  }
  void Look(What what, const std::string& name, const std::string& file, ptrdiff_t line, bool fault = true) {
    // Skips incomplete names and those with placeholders, because the game completes them at run time. "-" means none
    // on purpose.
    if (name.empty() || name == "-" || name.ends_with('/') || name.ends_with('.') || name.find('{') != name.npos ||
        name.find('%') != name.npos)
      return;
    // Counts uses, not different names: one that appears three times adds three, and skipped names
    // add nothing.
    ++named_;
    if (!Exists(what, name)) (fault ? faults_ : listed_).push_back(Format("{0}:{1}: {2} is missing", file, line, name));
  }

  // Lists sounds that nothing plays. Sounds that differ only in a number count as played if the code has their name
  // without it, because the game adds the number.
  void ListSilentSounds() const {
    for (auto& [folder, bundle] : sources_.bundles)
      for (auto& file : bundle.files) {
        // "Coin12" gives the row "Coin". A name without digits at its end is its own row.
        const std::string name = file.Name(), row = name.substr(0, name.find_last_not_of("0123456789") + 1);
        if (file.Kind() == "sound" && folder != "audio/bgm.ab" && !said_.contains(name) && !said_.contains(row))
          std::printf("%s: this sound is never played\n", file.path.c_str());
      }
  }
  // Collects every quoted word.
  void Listen(std::string_view text) {
    // Splitting at each quote also yields the stretches between quoted words. These do little
    // harm, since an extra entry can only make a sound count as played, and the limit keeps long
    // ones out.
    for (auto word : Split(text, '"'))
      if (word.size() < 64) said_.emplace(word);
  }

  void CheckCode(const std::string& path) {
    std::string text = Read(path);
    Listen(text);
    ptrdiff_t number = 0;
    for (auto line : Split(text, '\n')) {
      ++number;
      // Without a comment, find returns npos and substr keeps the whole line. Listen has already
      // had the full text, so quoted words in comments still count there.
      line = line.substr(0, line.find("//"));
      for (auto& [call, what] : kCalls)
        for (size_t at = 0; (at = line.find(call, at)) != line.npos;) {
          // Moves on before the arguments are read, otherwise the `continue` below would find the
          // same call forever.
          at += call.size();
          auto words = Words(line.substr(at));
          if (words.empty()) continue;
          // This call takes atlas and sprite as separate arguments: "Common", "Star" is looked up
          // as "Common/Star". If only the first is a plain string, nothing is checked.
          bool byParts = call == "GetSpriteVariant";
          if (byParts && words.size() > 1) Look(what, words[0] + "/" + words[1], path, number);
          if (!byParts) Look(what, words[0], path, number);
        }
      for (size_t at = 0; (at = line.find("\"&key.", at)) != line.npos; ++at)
        Look(What::Text, std::string(line.substr(at + 1, line.find('"', at + 1) - at - 1)), path, number);
    }
  }
  // Returns the string arguments with which a call begins, or the string that a getter returns:
  //   <T>("a", "b"    {"a"    () const { return "a";
  static std::vector<std::string> Words(std::string_view rest) {
    std::vector<std::string> words;
    // If there is no '>', npos + 1 is 0 and nothing is removed. The '<' that stays then leads to
    // the empty result below.
    if (rest.starts_with('<')) rest.remove_prefix(std::min(rest.size(), rest.find('>') + 1));
    constexpr std::string_view kGetter = "() const { return ";
    if (rest.starts_with(kGetter))
      rest.remove_prefix(kGetter.size());
    else if (rest.starts_with('(') || rest.starts_with('{'))
      rest.remove_prefix(1);
    else
      return words;
    while (rest.starts_with('"')) {
      auto end = rest.find('"', 1);
      if (end == rest.npos) break;
      std::string_view after = rest.substr(end + 1);
      // In ("Icons/" + name) a space follows the quote, so the string is dropped and the loop
      // ends.
      if (after.empty() || std::string_view(",)};").find(after[0]) == after.npos) break;  // only the start of a name
      words.emplace_back(rest.substr(1, end - 1));
      // Goes on only after a comma and a space. Any other ending empties `rest`, which stops the
      // loop.
      rest = after.starts_with(", ") ? after.substr(2) : "";
    }
    return words;
  }

  void CheckTemplate(const SourceFile& file) {
    std::string text = Read(file.path);
    Listen(text);
    pugi::xml_document document;
    if (!document.load_string(text.c_str())) return faults_.push_back(file.path + ": not XML");
    CheckElement(document.document_element(), text, file.path);
  }
  void CheckElement(pugi::xml_node element, const std::string& text, const std::string& path) {
    // The offset counts characters from the start of the text, so the line breaks before it plus 1
    // give the line. All attributes of an element are reported at this line, even if they stand
    // further down.
    auto line = 1 + std::count(text.begin(), text.begin() + element.offset_debug(), '\n');
    // "part" counts only on a Use element; the other names in kAttributes count on any element.
    for (auto attribute : element.attributes())
      for (auto& [name, what] : kAttributes)
        if (name == attribute.name() && (what != What::Part || std::string_view(element.name()) == "Use"))
          Look(what, attribute.value(), path, line);
    for (auto child : element.children())
      if (child.type() == pugi::node_element) CheckElement(child, text, path);
  }

  void CheckTable(const SourceFile& file) {
    Document table;
    std::string text = Read(file.path);
    if (!Document::Parse(text, table)) return;
    Listen(text);
    // Look gets this as `fault`: what is missing in other tables goes to listed_ and doesn't
    // change the result of the check.
    bool used = std::find(std::begin(kUsedTables), std::end(kUsedTables), file.address) != std::end(kUsedTables);
    size_t at = 0;  // searches from the start, so a word that is there twice is reported at its first line
    auto look = [&](What what, const std::string& name, const std::string& word) {
      auto found = text.find("\"" + word + "\"", at);
      Look(what, name, file.path,
           1 + std::count(text.begin(), text.begin() + ptrdiff_t(found == text.npos ? at : found), '\n'), used);
    };
    for (auto& row : table.Items()) {
      // Both columns are needed to form a sprite name, so a row with only one of them is passed
      // over.
      if (!row["Atlas"].Text().empty() && !row["Icon"].Text().empty())
        look(What::Sprite, row["Atlas"].Text() + "/" + row["Icon"].Text(), row["Icon"].Text());
      if (!row["PrefabName"].Text().empty())
        look(What::Solid, "TMatch/Item/Prefabs/" + row["PrefabName"].Text(), row["PrefabName"].Text());
      // Text keys may stand in any column, so all values of the row are tested.
      for (auto& [column, value] : row.Members())
        if (value.Text().starts_with("&key.")) look(What::Text, value.Text(), value.Text());
    }
  }

  const std::string content_, code_;
  Sources sources_;
  // Entries are "kind:address" in lower case, "atlas/sprite" with its case kept, and text keys
  // without "&key.".
  std::set<std::string> assets_, sprites_, texts_;
  std::unordered_set<std::string> said_;
  // Filled during the scans and printed at the end: faults_ to stderr, listed_ to stdout.
  std::vector<std::string> faults_, listed_;
  size_t named_ = 0;
};

}  // namespace

int CheckContent(const std::string& content, const std::string& code) { return Check(content, code).Run(); }
