#pragma once
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// Writes plain values one after the other, as in the game's own binary files. They are little-endian, like all
// supported devices.
class ByteWriter {
 public:
  template <class T>
    requires std::is_arithmetic_v<T>
  void Put(T value) {
    bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  void PutText(std::string_view text) {
    Put(uint32_t(text.size()));
    bytes_ += text;
  }
  void PutRaw(std::string_view raw) { bytes_ += raw; }
  const std::string& Bytes() const { return bytes_; }

 private:
  std::string bytes_;
};

// Reads what ByteWriter has written. Beyond the end, it returns zeros and empty texts, and Good() is false from then
// on.
class ByteReader {
 public:
  explicit ByteReader(std::string_view bytes) : rest_(bytes) {}
  template <class T>
    requires std::is_arithmetic_v<T>
  T Get() {
    T value{};
    if (Take(sizeof value)) std::memcpy(&value, rest_.data() - sizeof value, sizeof value);
    return value;
  }
  std::string_view GetRaw(size_t size) {
    return Take(size) ? std::string_view(rest_.data() - size, size) : std::string_view();
  }
  std::string_view GetText() { return GetRaw(Get<uint32_t>()); }
  size_t Left() const { return rest_.size(); }
  bool Good() const { return good_; }

 private:
  bool Take(size_t size) {
    if (!good_ || size > rest_.size()) return good_ = false;
    rest_.remove_prefix(size);
    return true;
  }
  std::string_view rest_;
  bool good_ = true;
};

}  // namespace engine
