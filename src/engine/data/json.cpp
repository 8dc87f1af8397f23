#include "engine/data/json.h"
#ifdef __SSE2__
#define RAPIDJSON_SSE2
#endif
#include <rapidjson/reader.h>
#include <rapidjson/writer.h>

#include <charconv>
#include <cmath>
#include <vector>
#include "engine/data/numbers.h"
#include "engine/data/text.h"

namespace engine {
namespace rj = rapidjson;

namespace {
// Replaces escapes of unpaired surrogates by U+FFFD, because one of them would make the whole text invalid. They come
// from texts that were cut in the middle of a surrogate pair.
void MendEscapes(std::string& text) {
  auto half = [&](size_t at) -> int {  // 0xD8 to 0xDB: a high surrogate, 0xDC to 0xDF: a low one, 0: none
    unsigned value = 0;
    if (at + 6 > text.size() || text[at] != '\\' || text[at + 1] != 'u') return 0;
    auto read = std::from_chars(text.data() + at + 2, text.data() + at + 4, value, 16);
    return read.ptr == text.data() + at + 4 && value >= 0xD8 && value <= 0xDF ? int(value) : 0;
  };
  for (size_t at = text.find('\\'); at != text.npos; at = text.find('\\', at)) {
    int first = half(at);
    if (!first) {
      at += 2;
    } else if (first < 0xDC && half(at + 6) >= 0xDC) {
      at += 12;
    } else {
      text.replace(at + 2, 4, "FFFD");
      at += 6;
    }
  }
}
}  // namespace

// The whole text as a flat list of tokens. Skipping an object or array jumps to its end.
struct JsonReader::State {
  enum Kind : uint32_t { End, NullValue, Bool, Number, String, Key, StartObject, EndObject, StartArray, EndArray };
  struct Token {
    Kind kind;
    uint32_t size;  // length of the text; for an object or array, the index of its end; for a bool, its value
    const char* at;
  };
  std::string text;
  std::vector<Token> tokens;
  std::vector<uint32_t> open;
  const Token* now = nullptr;

  struct Events : rj::BaseReaderHandler<rj::UTF8<>, Events> {
    State& s;
    explicit Events(State& state) : s(state) {}
    bool Add(Kind k, const char* p = nullptr, size_t n = 0) { return s.tokens.push_back({k, uint32_t(n), p}), true; }
    bool Close(Kind k) {
      s.tokens[s.open.back()].size = uint32_t(s.tokens.size());
      s.open.pop_back();
      return Add(k);
    }
    bool Open(Kind k) { return s.open.push_back(uint32_t(s.tokens.size())), Add(k); }
    bool Null() { return Add(NullValue); }
    bool Bool(bool b) { return Add(Kind::Bool, nullptr, b); }
    bool RawNumber(const char* p, rj::SizeType n, bool) { return Add(Number, p, n); }
    bool String(const char* p, rj::SizeType n, bool) { return Add(Kind::String, p, n); }
    bool Key(const char* p, rj::SizeType n, bool) { return Add(Kind::Key, p, n); }
    bool StartObject() { return Open(Kind::StartObject); }
    bool EndObject(rj::SizeType) { return Close(Kind::EndObject); }
    bool StartArray() { return Open(Kind::StartArray); }
    bool EndArray(rj::SizeType) { return Close(Kind::EndArray); }
  };
};

JsonReader::JsonReader(std::string text) : s_(std::make_unique<State>()) {
  s_->text = std::move(text);
  if (s_->text.starts_with("\xEF\xBB\xBF")) s_->text.erase(0, 3);
  MendEscapes(s_->text);
  s_->tokens.reserve(s_->text.size() / 6 + 8);
  rj::InsituStringStream stream(s_->text.data());
  rj::Reader reader;
  State::Events events(*s_);
  constexpr unsigned kFlags = rj::kParseInsituFlag | rj::kParseNumbersAsStringsFlag | rj::kParseIterativeFlag;
  if (!reader.Parse<kFlags>(stream, events)) {
    error_ = "broken JSON at byte " + std::to_string(reader.GetErrorOffset());
    s_->tokens.clear();  // use nothing of a broken text
  }
  s_->tokens.push_back({State::End, 0, nullptr});
  s_->now = s_->tokens.data();
}
JsonReader::~JsonReader() = default;
void JsonReader::Advance() {
  if (s_->now->kind != State::End) ++s_->now;
}
void JsonReader::Wrong(const char* wanted) {
  Note(std::string("expected ") + wanted);
  Skip();
}
bool JsonReader::BeginObject() {
  if (s_->now->kind != State::StartObject) return Wrong("an object"), false;
  return Advance(), true;
}
bool JsonReader::NextMember(std::string_view& name) {
  if (s_->now->kind == State::Key) {
    name = {s_->now->at, s_->now->size};
    return Advance(), true;
  }
  if (s_->now->kind == State::EndObject) Advance();
  return false;
}
bool JsonReader::BeginArray() {
  if (s_->now->kind != State::StartArray) return Wrong("an array"), false;
  return Advance(), true;
}
bool JsonReader::NextItem() {
  if (s_->now->kind == State::End) return false;
  if (s_->now->kind != State::EndArray) return true;
  return Advance(), false;
}
void JsonReader::Skip() {
  if (s_->now->kind == State::StartObject || s_->now->kind == State::StartArray) s_->now = &s_->tokens[s_->now->size];
  Advance();
}
bool JsonReader::Null() {
  if (s_->now->kind != State::NullValue) return false;
  return Advance(), true;
}
JsonKind JsonReader::Next() const {
  switch (s_->now->kind) {
    case State::NullValue:
      return JsonKind::Null;
    case State::Bool:
      return JsonKind::Bool;
    case State::Number:
      return JsonKind::Number;
    case State::String:
      return JsonKind::Text;
    case State::StartArray:
      return JsonKind::Array;
    case State::StartObject:
      return JsonKind::Object;
    default:
      return JsonKind::End;
  }
}
void JsonReader::Note(std::string error) {
  if (error_.empty()) error_ = std::move(error);
}
std::string_view JsonReader::ReadNumberText() {
  std::string_view text(s_->now->at, s_->now->kind == State::Number ? s_->now->size : 0);
  Advance();
  return text;
}
template <class T>
void JsonReader::Number(T& v) {
  if (s_->now->kind == State::Bool) {
    v = T(s_->now->size);
    return Advance();
  }
  if (s_->now->kind != State::Number && s_->now->kind != State::String) return Wrong("a number");
  std::string_view text(s_->now->at, s_->now->size);
  T whole{};
  auto read = std::from_chars(text.data(), text.data() + text.size(), whole);
  if (read.ec == std::errc() && read.ptr == text.data() + text.size()) {
    v = whole;
  } else {
    double number = 0;                           // for "5.0" as a whole number, or one out of range
    if (ParseNumber(text, v)) return Advance();  // a number with blanks around it
    if (!ParseNumber(text, number)) return Wrong("a number");
    if constexpr (std::is_integral_v<T>) {
      if (number != std::trunc(number)) Note("expected a whole number");
      v = ToInteger<T>(number);
    } else {
      v = T(number);
    }
  }
  Advance();
}
void JsonReader::Read(int32_t& v) { Number(v); }
void JsonReader::Read(uint32_t& v) { Number(v); }
void JsonReader::Read(int64_t& v) { Number(v); }
void JsonReader::Read(uint64_t& v) { Number(v); }
void JsonReader::Read(float& v) { Number(v); }
void JsonReader::Read(double& v) { Number(v); }
void JsonReader::Read(bool& v) {
  if (s_->now->kind == State::Bool) {
    v = s_->now->size;
    return Advance();
  }
  std::string_view text(s_->now->at,
                        s_->now->kind == State::Number || s_->now->kind == State::String ? s_->now->size : 0);
  if (EqualNoCase(text, "true") || text == "1")
    v = true;
  else if (EqualNoCase(text, "false") || text == "0")
    v = false;
  else
    return Wrong("true or false");
  Advance();
}
void JsonReader::Read(std::string& v) {
  if (s_->now->kind != State::String && s_->now->kind != State::Number) return Wrong("a text");
  v.assign(s_->now->at, s_->now->size);
  Advance();
}

struct JsonWriter::State {
  rj::StringBuffer buffer;
  rj::Writer<rj::StringBuffer> writer{buffer};
  template <class T>
  void Raw(T v) {
    if (!std::isfinite(v)) v = 0;  // JSON can't express infinity and NaN
    char text[64];
    auto r = std::to_chars(text, text + sizeof text, v);
    writer.RawValue(text, size_t(r.ptr - text), rj::kNumberType);
  }
};
JsonWriter::JsonWriter() : s_(std::make_unique<State>()) {}
JsonWriter::~JsonWriter() = default;
void JsonWriter::BeginObject() { s_->writer.StartObject(); }
void JsonWriter::Key(std::string_view k) { s_->writer.Key(k.data(), rj::SizeType(k.size())); }
void JsonWriter::EndObject() { s_->writer.EndObject(); }
void JsonWriter::BeginArray() { s_->writer.StartArray(); }
void JsonWriter::EndArray() { s_->writer.EndArray(); }
void JsonWriter::Write(int32_t v) { s_->writer.Int(v); }
void JsonWriter::Write(uint32_t v) { s_->writer.Uint(v); }
void JsonWriter::Write(int64_t v) { s_->writer.Int64(v); }
void JsonWriter::Write(uint64_t v) { s_->writer.Uint64(v); }
void JsonWriter::Write(float v) { s_->Raw(v); }
void JsonWriter::Write(double v) { s_->Raw(v); }
void JsonWriter::Write(bool v) { s_->writer.Bool(v); }
void JsonWriter::Write(const std::string& v) { s_->writer.String(v.data(), rj::SizeType(v.size())); }
void JsonWriter::WriteNull() { s_->writer.Null(); }
void JsonWriter::WriteNumberText(std::string_view v) { s_->writer.RawValue(v.data(), v.size(), rj::kNumberType); }
std::string_view JsonWriter::Text() const { return {s_->buffer.GetString(), s_->buffer.GetSize()}; }

}  // namespace engine
