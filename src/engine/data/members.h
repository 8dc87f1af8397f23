#pragma once
#ifdef GAME_DEVTOOLS
#include <algorithm>
#include <concepts>
#include <set>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/data/enumerators.h"
#include "engine/data/fields.h"
#include "engine/data/text.h"

namespace engine {

// How developers see the members of running objects: numbers, texts and records as they would be saved, enumerations by
// their names, and lists, sets and maps of all these. Other members are left out.
namespace members {

template <class T>
concept Enumeration = std::is_enum_v<T> && requires { T{0}; };  // has a fixed underlying type, as kEnumerators needs

inline std::string NameOf(const std::string& text) { return text; }
template <std::integral T>
std::string NameOf(T number) {
  return std::to_string(number);
}
template <Enumeration E>
std::string NameOf(E value) {
  const auto at = size_t(value);
  const bool named = at < kEnumerators<E>.size() && !kEnumerators<E>[at].empty();
  return named ? std::string(kEnumerators<E>[at]) : std::to_string(int64_t(value));
}

template <class T>
concept Keyed = requires(typename T::key_type key) { NameOf(key); };  // a set or a map
template <class T>
concept Mapped = Keyed<T> && requires { typename T::mapped_type; };
template <class T>
constexpr bool kSaved = Scalar<T> || kIsRecord<T>;

template <class T>
constexpr bool kShown = kSaved<T> || Enumeration<T> || Keyed<T>;
template <class T>
constexpr bool kShown<std::vector<T>> = kShown<T>;
template <Mapped T>
constexpr bool kShown<T> = kShown<typename T::mapped_type>;

template <class T>
void Write(const T& value, JsonWriter& out) {
  if constexpr (kSaved<T>) {
    kCodec<T>.write(&value, out);
  } else if constexpr (Enumeration<T>) {
    out.Write(NameOf(value));
  } else if constexpr (Mapped<T>) {
    out.BeginObject();
    for (auto& [key, item] : value) out.Key(NameOf(key)), Write(item, out);
    out.EndObject();
  } else {
    out.BeginArray();
    for (const auto& item : value) Write(item, out);
    out.EndArray();
  }
}
template <class T>
void Read(T& value, JsonReader& in) {
  if constexpr (kSaved<T>) {
    kCodec<T>.read(&value, in);
  } else if constexpr (Enumeration<T>) {  // a name or a number
    std::string typed;
    in.Read(typed);
    const auto named = std::ranges::find(kEnumerators<T>, typed);
    int64_t number = named - kEnumerators<T>.begin();
    if (!typed.empty() && (named != kEnumerators<T>.end() || ParseNumber(typed, number))) value = T(number);
  } else if constexpr (Mapped<T>) {  // its items can be changed, but not its keys
    std::string_view key;
    if (in.BeginObject())
      for (auto item = value.begin(); in.NextMember(key); ++item) Read(item->second, in);
  } else {
    value.clear();
    if (in.BeginArray())
      while (in.NextItem()) {
        typename T::value_type item{};
        Read(item, in);
        value.insert(value.end(), std::move(item));
      }
  }
}
template <class T>
inline const Codec kShownAs{[](void* p, JsonReader& in) { Read(*static_cast<T*>(p), in); },
                            [](const void* p, JsonWriter& out) { Write(*static_cast<const T*>(p), out); }, nullptr};

// Clang's __builtin_dump_struct calls this as if it printed the object. See also Collector in fields.h.
struct Collector {
  const void* object;
  Fields fields;
  std::vector<std::string> prefixes{""};  // of the base class or plain struct that comes next, and of those around it

  void operator()(const char* format, const char* = nullptr) {
    if (std::string_view(format) == "%s}\n") prefixes.pop_back();
  }
  void operator()(const char*, const char*, const char*) { prefixes.push_back(prefixes.back()); }  // a base class
  void operator()(const char*, const char*, const char*, const char* name) {                       // a plain struct
    prefixes.push_back(prefixes.back() + name + ".");
  }
  template <class T>
  void operator()(const char*, const char*, const char*, const char* name, T&& member) {
    if constexpr (std::is_lvalue_reference_v<T>)
      Add(name, &member);
    else
      Add(name, member);
  }
  template <class T>
  void Add(const char*, const T*) {}  // constants are left out
  template <class T>
  void Add(const char* name, T* member) {
    if constexpr (kShown<T>) {
      detail::AddField(fields, Whole(name), object, member, kShownAs<T>);
    } else if constexpr (requires { member->x; } || requires { member->r; }) {  // a vector, a rectangle or a colour
      prefixes.push_back(prefixes.back() + name + ".");
      __builtin_dump_struct(member, *this);
      prefixes.pop_back();
    }
  }
  const char* Whole(const char* name) const {
    static std::set<std::string> names;  // fields only refer to their names
    return names.insert(prefixes.back() + name).first->c_str();
  }
};
template <class T>
Fields All(T& object) {
  Collector all{&object};
  __builtin_dump_struct(&object, all);
  return all.fields;
}
}  // namespace members

// Returns the members of an object, also its private ones, but not those that it has from its base class Base.
template <class Base, class T>
Fields MembersOf(T& object) {
  Fields fields = members::All(object);
  fields.erase(fields.begin(), fields.begin() + ptrdiff_t(members::All<Base>(object).size()));
  return fields;
}

}  // namespace engine
#endif
