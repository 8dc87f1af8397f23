#pragma once
#include <concepts>
#include <cstddef>
#include <string_view>
#include <vector>
#include "engine/data/json.h"

namespace engine {

// How one kind of value is read from and written to JSON.
struct Codec {
  void (*read)(void*, JsonReader&);
  void (*write)(const void*, JsonWriter&);
  void (*clear)(void*);  // only for members of saved records; null for other types
};
template <class T>
extern const Codec kCodec;

struct Field {
  std::string_view name;
  size_t offset;
  const Codec* codec;
};
using Fields = std::vector<Field>;

// Returns the members of a class in the order of their declaration, those of its base classes first. The list is built
// once, from the class itself.
template <class T>
const Fields& FieldsOf();

// Finds a field by its exact name or, if there is none, regardless of case. Returns null if that fails, too. `next` is
// the index to try first, because members mostly come in the order of their declaration; it is then set to the one
// after the found field.
const Field* FindField(const Fields&, std::string_view name, size_t& next);
void ReadFields(void* object, const Fields&, JsonReader&);
void WriteFields(const void* object, const Fields&, JsonWriter&);

// Reads an array of rows, which are plain structs whose members are named like the columns.
template <class Row>
std::vector<Row> ReadRows(JsonReader& in) {
  std::vector<Row> rows;
  if (in.BeginArray())
    while (in.NextItem()) ReadFields(&rows.emplace_back(), FieldsOf<Row>(), in);
  return rows;
}

template <class T>
concept Scalar =
    std::same_as<T, int32_t> || std::same_as<T, uint32_t> || std::same_as<T, int64_t> || std::same_as<T, uint64_t> ||
    std::same_as<T, float> || std::same_as<T, double> || std::same_as<T, bool> || std::same_as<T, std::string>;

template <Scalar T>
inline const Codec kCodec<T>{[](void* p, JsonReader& in) { in.Read(*static_cast<T*>(p)); },
                             [](const void* p, JsonWriter& out) { out.Write(*static_cast<const T*>(p)); }, nullptr};
template <class T>
inline const Codec kCodec<std::vector<T>>{[](void* p, JsonReader& in) {
                                            auto& list = *static_cast<std::vector<T>*>(p);
                                            list.clear();
                                            if (in.BeginArray())
                                              while (in.NextItem()) {
                                                T item{};
                                                if (!in.Null()) kCodec<T>.read(&item, in);
                                                list.push_back(static_cast<T&&>(item));
                                              }
                                          },
                                          [](const void* p, JsonWriter& out) {
                                            out.BeginArray();
                                            for (const T& item : *static_cast<const std::vector<T>*>(p))
                                              kCodec<T>.write(&item, out);
                                            out.EndArray();
                                          },
                                          nullptr};

// Which members of a class count as its fields: all of them if kIsPlain, otherwise only those whose type has
// kDeclaresItself.
template <class T>
constexpr bool kIsPlain = true;
template <class Member>
constexpr bool kDeclaresItself = false;

namespace detail {
void AddField(Fields&, const char* name, const void* object, const void* member, const Codec&);

// Clang's __builtin_dump_struct calls this for each member, with its name and the member itself or, if its class has
// constructors, its address. A member that is a plain struct isn't passed, only that struct's own members. Therefore, a
// class whose members are all fields can't have such a member.
template <bool plain>
struct Collector {
  Fields& fields;
  const void* object;
  template <class T>
  void operator()(const char*, const char*, const char*, const char* name, T&& member) const {
    if constexpr (std::is_lvalue_reference_v<T>)
      Add(name, &member);
    else
      Add(name, member);
  }
  void operator()(const char*, const char* = nullptr, const char* = nullptr) const {}
  void operator()(const char*, const char*, const char*, const char*) const
    requires(!plain)
  {}
  template <class T>
  void Add(const char* name, T* member) const {
    if constexpr (plain || kDeclaresItself<T>) AddField(fields, name, object, member, kCodec<T>);
  }
};
}  // namespace detail

template <class T>
const Fields& FieldsOf() {
  static const Fields fields = []() __attribute__((no_sanitize("address", "undefined"))) {
    Fields f;
    T probe{};
    __builtin_dump_struct(&probe, detail::Collector<kIsPlain<T>>{f, &probe});
    return f;
  }();
  return fields;
}

// An enumeration is written as its number.
template <class T>
  requires std::is_enum_v<T>
inline const Codec kCodec<T>{[](void* p, JsonReader& in) {
                               auto number = int64_t(*static_cast<T*>(p));
                               in.Read(number);
                               *static_cast<T*>(p) = T(number);
                             },
                             [](const void* p, JsonWriter& out) { out.Write(int64_t(*static_cast<const T*>(p))); },
                             nullptr};
// A plain struct that is read or written as an item of a list needs this line beside its declaration:
//   template <> inline constexpr bool engine::kIsRecord<Reward> = true;
template <class T>
constexpr bool kIsRecord = false;
template <class T>
  requires kIsRecord<T>
inline const Codec kCodec<T>{[](void* p, JsonReader& in) { ReadFields(p, FieldsOf<T>(), in); },
                             [](const void* p, JsonWriter& out) { WriteFields(p, FieldsOf<T>(), out); }, nullptr};

}  // namespace engine
