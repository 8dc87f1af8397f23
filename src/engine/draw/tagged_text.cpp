#include "engine/draw/tagged_text.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/scene/setting.h"

namespace engine {
namespace {

constexpr std::string_view kPicture = "\xEF\xBF\xBC";  // U+FFFC
constexpr float kPictureSize = 1.2f;                   // of a picture without a size, relative to the letters

// Returns the value of an attribute, with or without quotes.
std::string_view ValueOf(std::string_view tag, std::string_view name) {
  for (size_t at = 0; (at = tag.find(name, at)) != tag.npos; at += name.size()) {
    if (at > 0 && tag[at - 1] != ' ') continue;
    std::string_view value = tag.substr(at + name.size());
    if (!value.starts_with('=')) continue;
    value.remove_prefix(1);
    if (value.empty() || (value[0] != '"' && value[0] != '\'')) return value.substr(0, value.find(' '));
    return value.substr(1, value.find(value[0], 1) - 1);
  }
  return {};
}

class TagReader {
 public:
  TagReader(std::string_view text, float size) : text_(text), size_(std::max(size, 1.f)) {}
  TaggedText Read() {
    out_.plain.reserve(text_.size());
    Wear({});
    while (!text_.empty()) {
      size_t end = text_[0] == '<' ? text_.find('>') : text_.npos;
      bool tag = end != text_.npos && Take(text_.substr(1, end - 1));
      size_t next = tag ? end + 1 : std::min(text_.find('<', 1), text_.size());
      if (!tag) out_.plain += text_.substr(0, next);
      text_.remove_prefix(next);
    }
    return std::move(out_);
  }

 private:
  bool Take(std::string_view tag) {
    if (tag.starts_with('/')) return Close(tag.substr(1));
    std::string_view name = tag.substr(0, tag.find_first_of(" ="));
    Dress dress = open_.empty() ? Dress() : open_.back().dress;
    if (name == "br") {
      out_.plain += '\n';
      return true;
    }
    if (name == "quad" || name == "sprite") return AddPicture(name, tag);
    if (name == "b")
      dress.bold = true;
    else if (name == "color")
      dress.colored = ParseSetting(ValueOf(tag, name), dress.color);
    else if (name == "size")
      dress.size = Size(ValueOf(tag, name), 1);
    else if (name == "mspace")
      dress.advance = Size(tag.substr(tag.rfind('=') + 1), 0);
    else if (name == "a") {
      dress.link = int(out_.links.size());
      out_.links.emplace_back(ValueOf(tag, "href"));
    } else if (name != "i" && name != "u") {
      return false;
    }
    open_.push_back({std::string(name), dress});
    Wear(dress);
    return true;
  }
  bool Close(std::string_view name) {
    auto at = std::find_if(open_.rbegin(), open_.rend(), [&](auto& tag) { return tag.name == name; });
    if (at == open_.rend()) return false;
    open_.erase(at.base() - 1);
    Wear(open_.empty() ? Dress() : open_.back().dress);
    return true;
  }
  void Wear(Dress dress) {
    dress.from = out_.plain.size();
    if (!out_.dresses.empty() && out_.dresses.back().from == dress.from) out_.dresses.pop_back();
    out_.dresses.push_back(dress);
  }
  // "32" is in units, "80%" of the style's size.
  float Size(std::string_view text, float otherwise) const {
    float value = 0;
    bool part = text.ends_with('%');
    if (part) text.remove_suffix(1);
    if (!ParseNumber(text, value) || value <= 0) return otherwise;
    return value / (part ? 100 : size_);
  }
  bool AddPicture(std::string_view kind, std::string_view tag) {
    std::string address(ValueOf(tag, "name"));
    if (auto atlas = ValueOf(tag, kind); !atlas.empty())
      address = address.empty() ? std::string(atlas) : std::string(atlas).append("/").append(address);
    auto sprite = LoadSprite(address);
    if (!sprite) return true;  // left out; LoadSprite has logged it
    float height = Size(ValueOf(tag, "size"), kPictureSize), width = 0;
    if (!ParseNumber(ValueOf(tag, "width"), width) || width <= 0)
      width = sprite->size.y > 0 ? sprite->size.x / sprite->size.y : 1;
    Dress before = out_.dresses.back(), dress = before;
    dress.picture = int(out_.pictures.size());
    out_.pictures.push_back({std::move(sprite), {width * height, height}});
    Wear(dress);
    out_.plain += kPicture;
    Wear(before);
    return true;
  }

  struct Open {
    std::string name;
    Dress dress;
  };
  std::string_view text_;
  float size_;
  TaggedText out_;
  std::vector<Open> open_;
};

}  // namespace

TaggedText ReadTags(std::string_view text, float size) { return TagReader(text, size).Read(); }
TaggedText WithoutTags(std::string_view text) { return {std::string(text), {Dress()}, {}, {}}; }

}  // namespace engine
