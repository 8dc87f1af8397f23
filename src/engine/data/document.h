#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/data/json.h"

namespace engine {

// A JSON value whose form nobody knows beforehand. Members keep their order. Asking for what is not there answers an
// empty value, so that one may look several steps deep without testing each.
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
  static bool Parse(std::string text, Document& out);  // false: broken, out is as before
  std::string ToJson() const;

  Kind GetKind() const { return kind_; }
  bool IsNull() const { return kind_ == Kind::Null; }
  explicit operator bool() const { return !IsNull(); }
  const Document& operator[](std::string_view name) const;
  const Document& At(size_t index) const;
  size_t Size() const { return kind_ == Kind::List ? items_.size() : members_.size(); }
  const std::vector<Document>& Items() const { return items_; }
  const std::vector<Member>& Members() const { return members_; }

  // Numbers also when they are written as text.
  int64_t Integer(int64_t otherwise = 0) const;
  double Number(double otherwise = 0) const;
  bool Bool(bool otherwise = false) const;
  const std::string& Text() const;  // empty for anything but a text

  void Set(std::string_view name, Document value);  // becomes an object
  void Add(Document value);                         // becomes a list
  void Remove(std::string_view name);

  void Read(JsonReader& in);
  void Write(JsonWriter& out) const;

 private:
  Kind kind_ = Kind::Null;
  std::string text_;  // also of numbers, so that they come out as they came in
  std::vector<Document> items_;
  std::vector<Member> members_;
};

}  // namespace engine
