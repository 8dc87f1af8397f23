#pragma once
#include <algorithm>
#include <bit>
#include <concepts>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/data/fields.h"
#include "engine/data/sort.h"
#include "engine/object/object.h"

// How soon a change is written: with the next regular save, at the next frame (bit 0), or also to the server (bit 1).
enum class Save : uint8_t { Later = 0, NextFrame = 1, Upload = 3 };

// How records report changes to StorageManager, which looks here once per frame.
struct StorageChanges {
  uint64_t localVersion = 0;
  bool syncForce = false;
  bool syncForceRemote = false;
  void Count(Save save) {
    ++localVersion;
    syncForce |= (uint8_t(save) & 1) != 0;
    syncForceRemote |= (uint8_t(save) & 2) != 0;
  }
};
inline constinit StorageChanges storageChanges;

// A saved value. Assigning a different value counts as a change. Use `*value` where the plain value is needed, such as
// for a template or an `auto`.
template <class T, Save save = Save::Later>
class Stored {
 public:
  Stored() = default;
  explicit Stored(T initial) : value_(std::move(initial)) {}
  Stored(const Stored&) = delete;
  operator const T&() const { return value_; }
  const T& operator*() const { return value_; }
  const T* operator->() const { return &value_; }
  const T& operator=(T value) {
    if (!(value_ == value)) {
      value_ = std::move(value);
      storageChanges.Count(save);
    }
    return value_;
  }
  const T& operator=(const Stored& o) { return *this = o.value_; }
  const T& operator+=(const T& v) { return *this = T(value_ + v); }
  const T& operator-=(const T& v) { return *this = T(value_ - v); }
  const T& operator++() { return *this = T(value_ + 1); }
  const T& operator--() { return *this = T(value_ - 1); }
  friend bool operator==(const Stored& a, const Stored& b) { return a.value_ == b.value_; }
  // Needed because texts aren't compared through the implicit conversion.
  friend bool operator==(const Stored& a, std::string_view b)
    requires std::same_as<T, std::string>
  {
    return a.value_ == b;
  }

  void Read(engine::JsonReader& in) { engine::kCodec<T>.read(&value_, in); }
  void Write(engine::JsonWriter& out) const { engine::kCodec<T>.write(&value_, out); }
  void Clear() { *this = T(); }

 private:
  T value_{};
};

// A saved value that only its own record uses. Others can't set it, and Clear leaves it unchanged.
template <class T>
struct Hidden {
  Hidden() {}  // without a constructor, its own members would be taken for fields of the record
  T value{};
  void Read(engine::JsonReader& in) { engine::kCodec<T>.read(&value, in); }
  void Write(engine::JsonWriter& out) const { engine::kCodec<T>.write(&value, out); }
  void Clear() {}
};

// Base class of all saved records. The members have the names and the order of the saved file. Renaming a member, or
// moving it to another record, loses what players have saved. Reading a profile replaces all records in containers, so
// fetch them again after each co_await.
class StorageBase : public engine::Object {};

template <class T>
concept ARecord = std::derived_from<T, StorageBase>;

// Resets a record in place: numbers to 0, texts and containers to empty, whatever their initial values were. Each value
// that changes counts as a change, and so does each container.
template <ARecord T>
void Clear(T& record) {
  for (auto& f : engine::FieldsOf<T>()) f.codec->clear(reinterpret_cast<char*>(&record) + f.offset);
}

namespace storage_detail {

// How a container stores its items: plain values directly, records in an Own.
template <class T>
struct Item {
  using Type = T;
  using View = T;
  static const T& Look(const T& v) { return v; }
  static bool Same(const T& a, const T& b) { return a == b; }
  static T Read(engine::JsonReader& in) {
    T value{};
    engine::kCodec<T>.read(&value, in);
    return value;
  }
  static void Write(const T& v, engine::JsonWriter& out) { engine::kCodec<T>.write(&v, out); }
};
template <>
struct Item<bool> {  // stored as a byte, because a vector of bools has no elements to refer to
  using Type = uint8_t;
  using View = bool;
  static bool Look(uint8_t v) { return v; }
  static bool Same(uint8_t a, uint8_t b) { return !a == !b; }
  static uint8_t Read(engine::JsonReader& in) {
    bool value = false;
    in.Read(value);
    return value;
  }
  static void Write(uint8_t v, engine::JsonWriter& out) { out.Write(bool(v)); }
};
template <ARecord T>
struct Item<T> {
  using Type = engine::Own<T>;
  using View = engine::Ref<T>;
  static View Look(const Type& v) { return v; }
  static bool Same(const Type& a, const Type& b) { return a.get() == b.get(); }
  static Type Read(engine::JsonReader& in) {
    auto record = engine::New<T>();
    engine::ReadFields(record.get(), engine::FieldsOf<T>(), in);
    return record;
  }
  static void Write(const Type& v, engine::JsonWriter& out) {
    engine::WriteFields(v.get(), engine::FieldsOf<T>(), out);
  }
};

// The positions of all loops over a container. When an item is removed, loops that are at it or behind it step back.
class LoopPositions {
 public:
  struct Place {
    size_t at = 0;
    Place* next = nullptr;
  };
  void Enter(Place& place) { place.next = std::exchange(first_, &place); }
  void Leave(Place& place) {
    Place** to = &first_;
    while (*to != &place) to = &(*to)->next;
    *to = place.next;
  }
  void Removed(size_t index) {
    for (Place* place = first_; place; place = place->next)
      if (place->at != size_t(-1) && place->at >= index) --place->at;  // the loop's next step makes up for it
  }

 private:
  Place* first_ = nullptr;
};
// Iterates by index and returns copies, so that the body of a loop may change the container.
template <class C>
class Walk : LoopPositions::Place {
 public:
  explicit Walk(const C* container) : container_(container) { container_->walks_.Enter(*this); }
  Walk(const Walk&) = delete;
  ~Walk() { container_->walks_.Leave(*this); }
  auto operator*() const { return container_->At(at); }
  Walk& operator++() { return ++at, *this; }
  bool operator!=(const Walk&) const { return at < container_->Count(); }

 private:
  const C* container_;
};

template <class Entries, class Rule>
int32_t RemoveWhere(Entries& entries, LoopPositions& walks, Rule rule) {
  size_t kept = 0;
  for (size_t i = 0; i < entries.size(); ++i) {
    if (rule(entries[i])) {
      walks.Removed(kept);
    } else {
      if (kept != i) entries[kept] = std::move(entries[i]);
      ++kept;
    }
  }
  const auto removed = entries.size() - kept;
  entries.erase(entries.begin() + ptrdiff_t(kept), entries.end());
  return int32_t(removed);
}

[[noreturn]] void ThrowNoKey(std::string_view key);
[[noreturn]] void ThrowKeyTaken(std::string_view key);
void CheckRange(size_t index, size_t count, size_t size);  // throws unless there are `count` items from `index` on

std::string KeyText(const std::string&);
std::string KeyText(int32_t);
std::string KeyText(uint64_t);
bool KeyFrom(std::string_view text, std::string&);
bool KeyFrom(std::string_view text, int32_t&);
bool KeyFrom(std::string_view text, uint64_t&);

inline size_t Hash(const std::string& key) { return std::hash<std::string_view>()(key); }
inline size_t Hash(uint64_t key) { return (key * 0x9E3779B97F4A7C15u) >> 32; }

}  // namespace storage_detail

// What containers have in common: how soon their changes are written.
class StorageContainer {
 public:
  StorageContainer(const StorageContainer&) = delete;
  bool SyncForce() const { return Has(1); }  // at the next frame
  void SetSyncForce(bool on) { Set(1, on); }
  bool SyncForceRemote() const { return Has(2); }  // to the server
  void SetSyncForceRemote(bool on) { Set(2, on); }
  void OnStorageChanged() const { storageChanges.Count(save_); }

 protected:
  explicit StorageContainer(Save save) : save_(save) {}
  static void WarnOfDeletion();
  static void WarnOfChangedStructure();
  mutable storage_detail::LoopPositions walks_;

 private:
  template <class C>
  friend class storage_detail::Walk;
  bool Has(uint8_t flag) const { return uint8_t(save_) & flag; }
  void Set(uint8_t flag, bool on) { save_ = Save(on ? uint8_t(save_) | flag : uint8_t(save_) & ~flag); }
  Save save_;
};

// A saved map that keeps the order in which its keys were added. Functions that remove entries count as a change even
// if there was nothing to remove.
template <class K, class V>
class StorageDictionary : public StorageContainer {
  using Item = storage_detail::Item<V>;
  using Value = typename Item::Type;
  using View = typename Item::View;

 public:
  explicit StorageDictionary(Save save = Save::Later) : StorageContainer(save) {}

  size_t Count() const { return entries_.size(); }
  bool ContainsKey(const K& key) const { return Find(key) < entries_.size(); }
  // Throws if there is no such key.
  View operator[](const K& key) const {
    size_t at = Find(key);
    if (at == entries_.size()) storage_detail::ThrowNoKey(storage_detail::KeyText(key));
    return Item::Look(entries_[at].second);
  }
  // Returns `otherwise` if there is no such key: null, 0 or empty by default.
  View Get(const K& key, View otherwise = {}) const {
    size_t at = Find(key);
    return at == entries_.size() ? std::move(otherwise) : Item::Look(entries_[at].second);
  }
  // Throws if the key exists already.
  View Add(const K& key, Value value) {
    if (ContainsKey(key)) storage_detail::ThrowKeyTaken(storage_detail::KeyText(key));
    Append(key, std::move(value));
    OnStorageChanged();
    return Item::Look(entries_.back().second);
  }
  // Adds a new record if there is none yet.
  View GetOrAdd(const K& key)
    requires ARecord<V>
  {
    View known = Get(key);
    return known ? known : Add(key, engine::New<V>());
  }
  void Set(const K& key, Value value) {
    size_t at = Find(key);
    if (at == entries_.size())
      Append(key, std::move(value));
    else if (Item::Same(entries_[at].second, value))
      return;
    else
      entries_[at].second = std::move(value);
    OnStorageChanged();
  }
  bool Remove(const K& key) {
    WarnOfDeletion();
    OnStorageChanged();
    size_t at = Find(key);
    if (at == entries_.size()) return false;
    entries_.erase(entries_.begin() + ptrdiff_t(at));
    places_.clear();
    walks_.Removed(at);
    return true;
  }
  template <class Rule>
  int32_t RemoveAll(Rule rule) {  // rule(key, value)
    WarnOfDeletion();
    OnStorageChanged();
    places_.clear();
    return storage_detail::RemoveWhere(entries_, walks_,
                                       [&](const auto& entry) { return rule(entry.first, Item::Look(entry.second)); });
  }
  void Clear() {
    WarnOfDeletion();
    Empty();
    OnStorageChanged();
  }

  // for (auto [key, value] : map)
  std::pair<K, View> At(size_t index) const {
    storage_detail::CheckRange(index, 1, entries_.size());
    return {entries_[index].first, Item::Look(entries_[index].second)};
  }
  auto begin() const { return storage_detail::Walk<StorageDictionary>(this); }
  auto end() const { return storage_detail::Walk<StorageDictionary>(this); }

  void Read(engine::JsonReader& in) {
    Empty();
    if (!in.BeginObject()) return;
    std::string_view name;
    while (in.NextMember(name)) {
      K key{};
      if (in.Null()) continue;
      if (!storage_detail::KeyFrom(name, key)) {
        in.Note("a key that is no number");
        in.Skip();
        continue;
      }
      size_t at = Find(key);
      if (at < entries_.size())
        entries_[at].second = Item::Read(in);
      else
        Append(key, Item::Read(in));
    }
  }
  void Write(engine::JsonWriter& out) const {
    out.BeginObject();
    for (auto& [key, value] : entries_) {
      if constexpr (std::same_as<K, std::string>)
        out.Key(key);
      else
        out.Key(storage_detail::KeyText(key));
      Item::Write(value, out);
    }
    out.EndObject();
  }

 private:
  static constexpr size_t kFew = 8;  // up to this many entries are searched one by one, more by hash

  size_t Find(const K& key) const {
    size_t count = entries_.size();
    if (count <= kFew) {
      for (size_t at = 0; at < count; ++at)
        if (entries_[at].first == key) return at;
      return count;
    }
    if (places_.empty()) {
      places_.resize(std::bit_ceil(count * 4));
      for (size_t at = 0; at < count; ++at) Note(at);
    }
    for (size_t slot = storage_detail::Hash(key);; ++slot) {
      uint32_t place = places_[slot & (places_.size() - 1)];
      if (!place) return count;
      if (entries_[place - 1].first == key) return place - 1;
    }
  }
  void Note(size_t at) const {
    size_t slot = storage_detail::Hash(entries_[at].first);
    while (places_[slot & (places_.size() - 1)]) ++slot;
    places_[slot & (places_.size() - 1)] = uint32_t(at + 1);
  }
  void Append(const K& key, Value value) {
    entries_.emplace_back(key, std::move(value));
    if (places_.size() < entries_.size() * 2)
      places_.clear();
    else
      Note(entries_.size() - 1);
  }
  void Empty() {
    entries_.clear();
    places_.clear();
  }

  std::vector<std::pair<K, Value>> entries_;
  mutable std::vector<uint32_t> places_;  // hash table of the keys: the entry's index + 1, or 0 for a free slot
};

// A saved list. An invalid index throws. Removing by value or by rule counts as a change even if nothing was found.
template <class V>
class StorageList : public StorageContainer {
  using Item = storage_detail::Item<V>;
  using Value = typename Item::Type;
  using View = typename Item::View;

 public:
  explicit StorageList(Save save = Save::Later) : StorageContainer(save) {}

  size_t Count() const { return items_.size(); }
  View operator[](size_t index) const { return At(index); }
  View At(size_t index) const {
    storage_detail::CheckRange(index, 1, items_.size());
    return Item::Look(items_[index]);
  }
  template <class Converter>
  auto ConvertAll(Converter converter) const {
    std::vector<decltype(converter(At(0)))> converted;
    for (auto&& item : *this) converted.push_back(converter(item));
    return converted;
  }
  ptrdiff_t IndexOf(const View& item) const {
    for (size_t i = 0; i < items_.size(); ++i)
      if (Item::Look(items_[i]) == item) return ptrdiff_t(i);
    return -1;
  }
  bool Contains(const View& item) const { return IndexOf(item) >= 0; }
  auto begin() const { return storage_detail::Walk<StorageList>(this); }
  auto end() const { return storage_detail::Walk<StorageList>(this); }

  View Add(Value item) {
    items_.push_back(std::move(item));
    OnStorageChanged();
    return Item::Look(items_.back());
  }
  void AddRange(std::vector<Value> items) { InsertRange(items_.size(), std::move(items)); }
  void Insert(size_t index, Value item) {
    storage_detail::CheckRange(index, 0, items_.size());
    items_.insert(items_.begin() + ptrdiff_t(index), std::move(item));
    OnStorageChanged();
  }
  void InsertRange(size_t index, std::vector<Value> items) {
    storage_detail::CheckRange(index, 0, items_.size());
    items_.insert(items_.begin() + ptrdiff_t(index), std::make_move_iterator(items.begin()),
                  std::make_move_iterator(items.end()));
    OnStorageChanged();
  }
  void Set(size_t index, Value item) {
    storage_detail::CheckRange(index, 1, items_.size());
    if (Item::Same(items_[index], item)) return;
    items_[index] = std::move(item);
    OnStorageChanged();
  }
  bool Remove(const View& item) {
    WarnOfDeletion();
    OnStorageChanged();
    ptrdiff_t at = IndexOf(item);
    if (at < 0) return false;
    items_.erase(items_.begin() + at);
    walks_.Removed(size_t(at));
    return true;
  }
  template <class Rule>
  int32_t RemoveAll(Rule rule) {
    WarnOfDeletion();
    OnStorageChanged();
    return storage_detail::RemoveWhere(items_, walks_, [&](const Value& v) { return rule(Item::Look(v)); });
  }
  void RemoveAt(size_t index) { RemoveRange(index, 1); }
  void RemoveRange(size_t index, size_t count) {
    WarnOfDeletion();
    storage_detail::CheckRange(index, count, items_.size());
    auto first = items_.begin() + ptrdiff_t(index);
    items_.erase(first, first + ptrdiff_t(count));
    for (size_t i = 0; i < count; ++i) walks_.Removed(index);
    OnStorageChanged();
  }
  void Reverse() {
    WarnOfChangedStructure();
    std::reverse(items_.begin(), items_.end());
    OnStorageChanged();
  }
  // `before` returns true if its first argument belongs before its second.
  template <class Before>
  void Sort(Before before) {
    WarnOfChangedStructure();
    engine::StableSort(items_, [&](const Value& a, const Value& b) { return before(Item::Look(a), Item::Look(b)); });
    OnStorageChanged();
  }
  void Clear() {
    WarnOfDeletion();
    items_.clear();
    OnStorageChanged();
  }

  void Read(engine::JsonReader& in) {
    items_.clear();
    if (in.BeginArray())
      while (in.NextItem())
        if (!in.Null()) items_.push_back(Item::Read(in));
  }
  void Write(engine::JsonWriter& out) const {
    out.BeginArray();
    for (auto& item : items_) Item::Write(item, out);
    out.EndArray();
  }

 private:
  std::vector<Value> items_;
};

template <class T>
concept StoredMember = requires(T& t, engine::JsonReader& in, engine::JsonWriter& out) {
  t.Read(in);
  t.Write(out);
  t.Clear();
};

template <ARecord T>
constexpr bool engine::kIsPlain<T> = false;
template <ARecord T>
constexpr bool engine::kDeclaresItself<T> = true;
template <StoredMember T>
constexpr bool engine::kDeclaresItself<T> = true;

template <StoredMember T>
inline const engine::Codec engine::kCodec<T>{
    [](void* p, JsonReader& in) { static_cast<T*>(p)->Read(in); },
    [](const void* p, JsonWriter& out) { static_cast<const T*>(p)->Write(out); },
    [](void* p) { static_cast<T*>(p)->Clear(); }};
template <ARecord T>
inline const engine::Codec engine::kCodec<T>{[](void* p, JsonReader& in) { ReadFields(p, FieldsOf<T>(), in); },
                                             [](const void* p, JsonWriter& out) { WriteFields(p, FieldsOf<T>(), out); },
                                             [](void* p) { ::Clear(*static_cast<T*>(p)); }};
