#include "engine/data/document.h"

#include <algorithm>
#include <charconv>

#include "engine/data/numbers.h"
#include "engine/data/text.h"

namespace engine {
namespace {
const Document kNone;
const std::string kNoText;
template <class T>
std::string NumberText(T v) {
  char buffer[64];
  return {buffer, std::to_chars(buffer, buffer + sizeof buffer, v).ptr};
}
constexpr int kDeepest = 200;
}  // namespace

Document::Document(int64_t v) : kind_(Kind::Number), text_(NumberText(v)) {}
Document::Document(uint64_t v) : kind_(Kind::Number), text_(NumberText(v)) {}
Document::Document(double v) : kind_(Kind::Number), text_(NumberText(std::isfinite(v) ? v : 0)) {}
Document Document::NewObject() {
  Document d;
  d.kind_ = Kind::Object;
  return d;
}
Document Document::NewList() {
  Document d;
  d.kind_ = Kind::List;
  return d;
}
bool Document::Parse(std::string text, Document& out) {
  JsonReader in(std::move(text));
  if (!in.Error().empty()) return false;
  Document read;
  read.Read(in);
  out = std::move(read);
  return true;
}
std::string Document::ToJson() const {
  JsonWriter out;
  Write(out);
  return std::string(out.Text());
}

const Document& Document::operator[](std::string_view name) const {
  for (auto& [key, value] : members_)
    if (key == name) return value;
  return kNone;
}
const Document& Document::At(size_t index) const { return index < items_.size() ? items_[index] : kNone; }

int64_t Document::Integer(int64_t otherwise) const {
  int64_t whole = 0;
  uint64_t large = 0;
  double number = 0;
  if (kind_ == Kind::Bool) return text_ == "true";
  if (kind_ != Kind::Number && kind_ != Kind::Text) return otherwise;
  if (ParseNumber(text_, whole)) return whole;
  if (ParseNumber(text_, large)) return int64_t(large);
  return ParseNumber(text_, number) ? ToInteger<int64_t>(number) : otherwise;
}
double Document::Number(double otherwise) const {
  double number = 0;
  return (kind_ == Kind::Number || kind_ == Kind::Text) && ParseNumber(text_, number) ? number : otherwise;
}
bool Document::Bool(bool otherwise) const {
  if (kind_ == Kind::Null || kind_ == Kind::List || kind_ == Kind::Object) return otherwise;
  return EqualNoCase(text_, "true") || Number(0) != 0;
}
const std::string& Document::Text() const { return kind_ == Kind::Text ? text_ : kNoText; }

void Document::Set(std::string_view name, Document value) {
  if (kind_ != Kind::Object) *this = NewObject();
  for (auto& [key, old] : members_)
    if (key == name) return void(old = std::move(value));
  members_.emplace_back(name, std::move(value));
}
void Document::Add(Document value) {
  if (kind_ != Kind::List) *this = NewList();
  items_.push_back(std::move(value));
}
void Document::Remove(std::string_view name) {
  std::erase_if(members_, [&](auto& m) { return m.first == name; });
}

void Document::Read(JsonReader& in) {
  static thread_local int depth = 0;
  struct Deeper {
    Deeper() { ++depth; }
    ~Deeper() { --depth; }
  } deeper;
  *this = {};
  if (depth > kDeepest) return in.Note("nested too deeply"), in.Skip();
  switch (in.Next()) {
    case JsonKind::Bool: {
      bool v = false;
      in.Read(v);
      return void(*this = Document(v));
    }
    case JsonKind::Number:
      kind_ = Kind::Number;
      text_ = in.ReadNumberText();
      return;
    case JsonKind::Text:
      kind_ = Kind::Text;
      return in.Read(text_);
    case JsonKind::Array:
      kind_ = Kind::List;
      in.BeginArray();
      while (in.NextItem()) items_.emplace_back().Read(in);
      return;
    case JsonKind::Object: {
      kind_ = Kind::Object;
      in.BeginObject();
      std::string_view name;
      while (in.NextMember(name)) {
        std::string key(name);
        members_.emplace_back(std::move(key), Document()).second.Read(in);
      }
      return;
    }
    default:
      in.Skip();
  }
}
void Document::Write(JsonWriter& out) const {
  switch (kind_) {
    case Kind::Null:
      return out.WriteNull();
    case Kind::Bool:
      return out.Write(text_ == "true");
    case Kind::Number:
      return out.WriteNumberText(text_);
    case Kind::Text:
      return out.Write(text_);
    case Kind::List:
      out.BeginArray();
      for (auto& item : items_) item.Write(out);
      return out.EndArray();
    case Kind::Object:
      out.BeginObject();
      for (auto& [key, value] : members_) out.Key(key), value.Write(out);
      return out.EndObject();
  }
}

}  // namespace engine
