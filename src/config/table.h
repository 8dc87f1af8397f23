#pragma once
#include <string>
#include <vector>
#include "engine/data/fields.h"
#include "engine/data/type_name.h"
#include "engine/object/missing_reference.h"

// A reference to a row of a table, or null. Dereferencing null throws, which ends only the current call chain. Rows
// live as long as the game.
template <class Row>
class RowRef {
 public:
  RowRef(const Row* row = nullptr) : row_(row) {}
  explicit operator bool() const { return row_; }
  const Row* get() const { return row_; }
  const Row& operator*() const {
    if (!row_) throw engine::MissingReference("no such row of " + std::string(engine::detail::TypeName<Row>()));
    return *row_;
  }
  const Row* operator->() const { return &**this; }
  bool operator==(const RowRef&) const = default;

 private:
  const Row* row_;
};

// The part of a table that doesn't depend on the type of its rows.
class TableBase {
 public:
  const std::string& Address() const { return address_; }

 protected:
  explicit TableBase(std::string address) : address_(std::move(address)) {}

  // Appends an empty row and returns its address.
  using AddRow = void* (*)(void* rows);
  // Reads all rows that it can, and logs each error with table, row and column. Returns false if there is no table at
  // all.
  bool Read(const engine::Fields&, void* rows, AddRow);

  struct Rows {
    const char* first;
    size_t count, size;
  };
  // Returns the first row with this key, or null. The column is given by its offset in bytes within a row.
  const void* FindRow(const Rows&, ptrdiff_t column, int32_t key);
  void ForgetIndexes() { indexes_.clear(); }

  std::string address_, fallbackAddress_;
  bool read_ = false;

 private:
  struct Index {
    ptrdiff_t column;
    std::vector<std::pair<int32_t, uint32_t>> places;  // key and row index, sorted
  };
  std::vector<Index> indexes_;
  bool missingLogged_ = false;
};

// A table from the game's content, such as "Configs/Game/shop". It is read when its rows are first needed, and then
// kept until the game ends. If the file is missing, the table is empty and every access tries again.
template <class Row>
class Table : TableBase {
 public:
  explicit Table(std::string address) : TableBase(std::move(address)) {}
  using TableBase::Address;
  bool IsRead() const { return read_; }

  // In the order of the file.
  const std::vector<Row>& Rows() {
    if (!read_)
      read_ = Read(engine::FieldsOf<Row>(), &rows_,
                   [](void* rows) -> void* { return &static_cast<std::vector<Row>*>(rows)->emplace_back(); });
    return rows_;
  }
  // For tables with a single row. If it is missing, all columns are 0 or empty.
  const Row& First() {
    static const Row nothing;
    return Rows().empty() ? nothing : rows_.front();
  }
  RowRef<Row> At(size_t place) { return place < Rows().size() ? &rows_[place] : nullptr; }
  RowRef<Row> AtOrLast(int place) {  // counted from 0
    if (Rows().empty() || place < 0) return nullptr;
    return &rows_[std::min(size_t(place), rows_.size() - 1)];
  }
  // Returns the first row with this key in the column, or null.
  RowRef<Row> Find(int32_t Row::* column, int32_t key) {
    if (Rows().empty()) return nullptr;
    auto first = reinterpret_cast<const char*>(rows_.data());
    auto offset = reinterpret_cast<const char*>(&(rows_.front().*column)) - first;
    return static_cast<const Row*>(FindRow({first, rows_.size(), sizeof(Row)}, offset, key));
  }
  RowRef<Row> Find(std::string Row::* column, std::string_view key) {
    return FindIf([&](const Row& row) { return row.*column == key; });
  }
  template <class Fits>
  RowRef<Row> FindIf(Fits fits) {
    for (const Row& row : Rows())
      if (fits(row)) return &row;
    return nullptr;
  }
  template <class Fits>
  std::vector<RowRef<Row>> AllIf(Fits fits) {
    std::vector<RowRef<Row>> found;
    for (const Row& row : Rows())
      if (fits(row)) found.push_back(&row);
    return found;
  }
  std::vector<RowRef<Row>> All(int32_t Row::* column, int32_t key) {
    return AllIf([&](const Row& row) { return row.*column == key; });
  }

  // Makes the table be read from another address or, if there is nothing, from the original one. Rows that were handed
  // out stay valid and unchanged.
  void MoveTo(std::string address) {
    if (fallbackAddress_.empty()) fallbackAddress_ = address_;
    address_ = std::move(address);
    if (!rows_.empty()) earlier_.push_back(std::move(rows_));
    rows_.clear();
    read_ = false;
    ForgetIndexes();
  }

 private:
  std::vector<Row> rows_;
  std::vector<std::vector<Row>> earlier_;
};
