#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/data/json.h"

namespace engine {

// A JSON value whose structure isn't known in advance. Members keep their order. Looking up something that doesn't
// exist returns a null value, so several steps can be chained without testing each.
class Document {
 public:
  enum class Kind : uint8_t { Null, Bool, Number, Text, List, Object };
  using Member = std::pair<std::string, Document>;

  Document() = default;
  Document(bool v) : kind_(Kind::Bool), text_(v ? "true" : "false") {}
  Document(int32_t v) : Document(int64_t(v)) {}
  Document(int64_t v);
  Document(uint64_t v);
  Document(double v);
  Document(const char* v) : Document(std::string(v)) {}
  Document(std::string v) : kind_(Kind::Text), text_(std::move(v)) {}
  static Document NewObject();
  static Document NewList();
  static bool Parse(std::string text, Document& out);  // false: the text is broken, and `out` unchanged
  std::string ToJson() const;

  Kind GetKind() const { return kind_; }
  bool IsNull() const { return kind_ == Kind::Null; }
  explicit operator bool() const { return !IsNull(); }
  const Document& operator[](std::string_view name) const;
  const Document& At(size_t index) const;
  size_t Size() const { return kind_ == Kind::List ? items_.size() : members_.size(); }
  const std::vector<Document>& Items() const { return items_; }
  const std::vector<Member>& Members() const { return members_; }

  // Return `otherwise` if the value has no such type. Numbers may also be written as text. As a Bool, any text other
  // than "true" or a number is false. As an Integer, a Bool is 0 or 1.
  int64_t Integer(int64_t otherwise = 0) const;
  double Number(double otherwise = 0) const;
  bool Bool(bool otherwise = false) const;
  const std::string& Text() const;  // empty if the value is no text

  void Set(std::string_view name, Document value);  // turns any other kind of value into an object first
  void Add(Document value);                         // turns any other kind of value into a list first
  void Remove(std::string_view name);

  void Read(JsonReader& in);
  void Write(JsonWriter& out) const;

 private:
  Kind kind_ = Kind::Null;
  std::string text_;  // also "true", "false" and numbers, these exactly as they were read
  std::vector<Document> items_;
  std::vector<Member> members_;
};

}  // namespace engine
