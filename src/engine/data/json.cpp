#include "engine/data/json.h"
#include <rapidjson/reader.h>
#include <rapidjson/writer.h>
#include <charconv>
#include <vector>

namespace engine {
namespace rj = rapidjson;

// The whole text as a flat list: reading walks it, skipping jumps.
struct JsonReader::State {
  enum Kind : uint32_t { End, NullValue, Bool, Number, String, Key, StartObject, EndObject, StartArray, EndArray };
  struct Token {
    Kind kind;
    uint32_t size;  // of the text; of an object or array: where it ends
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

JsonReader::JsonReader(std::string text) : s_(new State) {
  s_->text = std::move(text);
  if (s_->text.starts_with("\xEF\xBB\xBF")) s_->text.erase(0, 3);
  s_->tokens.reserve(s_->text.size() / 6 + 8);
  rj::InsituStringStream stream(s_->text.data());
  rj::Reader reader;
  State::Events events(*s_);
  constexpr unsigned kFlags = rj::kParseInsituFlag | rj::kParseNumbersAsStringsFlag | rj::kParseIterativeFlag;
  if (!reader.Parse<kFlags>(stream, events)) {
    error_ = "broken JSON at byte " + std::to_string(reader.GetErrorOffset());
    s_->tokens.clear();  // nothing of a broken text is used
  }
  s_->tokens.push_back({State::End, 0, nullptr});
  s_->now = s_->tokens.data();
}
JsonReader::~JsonReader() { delete s_; }
void JsonReader::Advance() {
  if (s_->now->kind != State::End) ++s_->now;
}
void JsonReader::Wrong(const char* wanted) {
  if (error_.empty()) error_ = std::string("expected ") + wanted;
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
template <class T>
void JsonReader::Number(T& v) {
  if (s_->now->kind != State::Number) return Wrong("a number");
  T read{};
  auto r = std::from_chars(s_->now->at, s_->now->at + s_->now->size, read);
  if (r.ec != std::errc() || r.ptr != s_->now->at + s_->now->size) return Wrong("a number of this kind");
  v = read;
  Advance();
}
void JsonReader::Read(int32_t& v) { Number(v); }
void JsonReader::Read(uint32_t& v) { Number(v); }
void JsonReader::Read(int64_t& v) { Number(v); }
void JsonReader::Read(uint64_t& v) { Number(v); }
void JsonReader::Read(float& v) { Number(v); }
void JsonReader::Read(double& v) { Number(v); }
void JsonReader::Read(bool& v) {
  if (s_->now->kind != State::Bool) return Wrong("true or false");
  v = s_->now->size;
  Advance();
}
void JsonReader::Read(std::string& v) {
  if (s_->now->kind != State::String) return Wrong("a text");
  v.assign(s_->now->at, s_->now->size);
  Advance();
}

struct JsonWriter::State {
  rj::StringBuffer buffer;
  rj::Writer<rj::StringBuffer> writer{buffer};
  template <class T>
  void Raw(T v) {
    char text[64];
    auto r = std::to_chars(text, text + sizeof text, v);
    writer.RawValue(text, size_t(r.ptr - text), rj::kNumberType);
  }
};
JsonWriter::JsonWriter() : s_(new State) {}
JsonWriter::~JsonWriter() { delete s_; }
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
std::string_view JsonWriter::Text() const { return {s_->buffer.GetString(), s_->buffer.GetSize()}; }

}  // namespace engine
