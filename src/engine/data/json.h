#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

namespace engine {

enum class JsonKind : uint8_t { End, Null, Bool, Number, Text, Array, Object };

// Reads JSON text value by value. Numbers may be written as texts and the other way round. If a value has quite another
// type than the one asked for, it is skipped, an error is noted, and the variable keeps its old value.
class JsonReader {
 public:
  explicit JsonReader(std::string text);
  ~JsonReader();
  JsonReader(const JsonReader&) = delete;

  bool BeginObject();
  bool NextMember(std::string_view& name);  // false at the end of the object
  bool BeginArray();
  bool NextItem();        // false at the end of the array
  JsonKind Next() const;  // the kind of the next value
  void Skip();
  bool Null();  // skips a null and returns true; else returns false
  void Read(int32_t&);
  void Read(uint32_t&);
  void Read(int64_t&);
  void Read(uint64_t&);
  void Read(float&);
  void Read(double&);
  void Read(bool&);
  void Read(std::string&);
  std::string_view ReadNumberText();                             // as it was written
  const std::string& Error() const { return error_; }            // empty: no error so far
  void Note(std::string error);                                  // keeps only the first error
  std::string TakeError() { return std::exchange(error_, {}); }  // returns and clears it, to tell later errors apart

 private:
  template <class T>
  void Number(T&);
  void Wrong(const char* wanted);
  void Advance();
  struct State;
  std::unique_ptr<State> s_;
  std::string error_;
};

class JsonWriter {
 public:
  JsonWriter();
  ~JsonWriter();
  JsonWriter(const JsonWriter&) = delete;
  void BeginObject();
  void Key(std::string_view);
  void EndObject();
  void BeginArray();
  void EndArray();
  void Write(int32_t);
  void Write(uint32_t);
  void Write(int64_t);
  void Write(uint64_t);
  void Write(float);
  void Write(double);
  void Write(bool);
  void Write(const std::string&);
  void WriteNull();
  void WriteNumberText(std::string_view);
  std::string_view Text() const;

 private:
  struct State;
  std::unique_ptr<State> s_;
};

}  // namespace engine
